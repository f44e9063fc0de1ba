// Bubbles beside the avatars of a table that keeps its seats itself, and what players throw at each other. Seats are
// counted as the server does.
#pragma once
#include <array>

#include "toolkit/singleton.h"
#include "widgets/picture_animations.h"
#include "widgets/recycle_mono.h"

namespace plazio {

class IChatSeat {
 public:
  virtual Vec2 GetPosAvatarBySeatIndex(int seatIndex) = 0;  // in the world

 protected:
  ~IChatSeat() = default;
};

class ChatBubbleItem : public RecycleMono {  // a text, or a mask that moves, for five seconds
 public:
  void ShowMessage(const std::string& text, int type);

 private:
  void RemoveFromBubble();
  Ref<Label> TxtMessager_;
  Ref<ImageAnimation> IconImg_;
  FIELDS(ChatBubbleItem, RecycleMono, TxtMessager_, IconImg_)
};

class ChatBubbleView : public Component {  // lines stack up in it, and a mask takes their place
 public:
  // Towards the middle of the table. Only the bubble is mirrored, never what stands in it.
  void MoveBesideAvatar(Vec2 avatar);
  void UpdateInfoChatBubble(const std::string& content, int typeChat);
  void ResizeToContent();  // to its lines; without any it hides

 private:
  RecycleMono::Manager items_;
  Ref<Sprite> BgImg_;
  Ref<Rows> content_;
  FIELDS(ChatBubbleView, Component, items_, BgImg_, content_)
};

class ChatBubbleManager : public Component {
 public:
  Ref<IChatSeat> ChatSeat;

  void ShowChatBubble(int position, const std::string& message, int type);  // type: 0 for words, or the mask 1 to 12
  void ShowEmoticonFeeling(int feelingType, int seatFrom, int seatTo);

 private:
  std::array<Ref<ChatBubbleView>, 4> bubbles_;  // by seat, once somebody there has said something
  FIELDS(ChatBubbleManager, Component)
};

}  // namespace plazio
