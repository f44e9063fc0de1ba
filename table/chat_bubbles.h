// Chat bubbles beside the avatars, and thrown emoticons, for tables that have no PlayerManager. All seat numbers are
// the server's.
#pragma once
#include <array>

#include "toolkit/singleton.h"
#include "widgets/picture_animations.h"
#include "widgets/recycle_mono.h"

namespace plazio {

// The table implements this interface, to say where the avatars are.
class IChatSeat {
 public:
  virtual Vec2 GetPosAvatarBySeatIndex(int seatIndex) = 0;  // world position; seatIndex: the server's number

 protected:
  ~IChatSeat() = default;
};

// A text or an animated emoticon in a bubble, shown for five seconds.
class ChatBubbleItem : public RecycleMono {
 public:
  void ShowMessage(const std::string& text, int type);  // type: 0 for the text, 1 to 12 for an emoticon

 private:
  void RemoveFromBubble();  // also makes the bubble smaller, or hides it if it is empty
  Ref<Label> TxtMessager_;
  Ref<ImageAnimation> IconImg_;  // the emoticon
  FIELDS(ChatBubbleItem, RecycleMono, TxtMessager_, IconImg_)
};

// The bubble of one seat. It lists several texts below each other; an emoticon replaces them.
class ChatBubbleView : public Component {
 public:
  // Moves the bubble to the side of the avatar that faces the middle of the table. The bubble is mirrored for this, but
  // not its content. `avatar`: world position.
  void MoveBesideAvatar(Vec2 avatar);
  // Adds a text, or replaces all texts by an emoticon. typeChat: 0 for a text, 1 to 12 for an emoticon.
  void UpdateInfoChatBubble(const std::string& content, int typeChat);
  // Removes the oldest messages until the bubble is low enough; the newest one always stays. Then fits the bubble to
  // its content, or hides it if it is empty.
  void TrimAndResize();

 private:
  RecycleMono::Manager items_;
  Ref<Sprite> BgImg_;
  Ref<Rows> content_;
  FIELDS(ChatBubbleView, Component, items_, BgImg_, content_)
};

// The bubbles of all seats.
class ChatBubbleManager : public Component {
 public:
  Ref<IChatSeat> ChatSeat;  // the table; has to be set before a bubble is shown

  // Also plays a sound. seat: the server's number. type: 0 for a text, 1 to 12 for an emoticon.
  void ShowChatBubble(int seat, const std::string& message, int type);
  // Throws an emoticon from one player to another. feelings.h lists them.
  void ShowEmoticonFeeling(int feelingType, int seatFrom, int seatTo);

 private:
  std::array<Ref<ChatBubbleView>, 4> bubbles_;  // by seat; null until the first message from there
  FIELDS(ChatBubbleManager, Component)
};

}  // namespace plazio
