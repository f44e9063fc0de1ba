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

class ChatBubbleItem : public RecycleMono {  // a text, or a mask that moves until it is used again
 public:
  void ShowMessage(const std::string& text, int type);

 private:
  Ref<Label> TxtMessager_;
  Ref<ImageAnimation> IconImg_;
  FIELDS(ChatBubbleItem, RecycleMono, TxtMessager_, IconImg_)
};

class ChatBubbleView : public RecycleMono {  // lines stack up in it, and a mask takes their place
 public:
  // Towards the middle of the table. Only the bubble is mirrored, never what stands in it.
  void PointFrom(Vec2 avatar);
  void UpdateInfoChatBubble(const std::string& content, int typeChat);
  void EndUse() override;

 private:
  RecycleMono::Manager items_;
  Ref<Sprite> BgImg_;
  Ref<Rows> content_;
  FIELDS(ChatBubbleView, RecycleMono, items_, BgImg_, content_)
};

class ChatBubbleManager : public Component {
 public:
  Ref<IChatSeat> ChatSeat;

  void ShowChatBubble(int position, const std::string& message, int type);  // type: 0 for words, or the mask 1 to 12
  void ShowEmoticonFeeling(int feelingType, int seatFrom, int seatTo);

 private:
  void EndBubble(int seat);
  std::array<Ref<ChatBubbleView>, 4> active_;  // by seat
  RecycleMono::Manager bubbles_;
  FIELDS(ChatBubbleManager, Component, bubbles_)
};

}  // namespace plazio
