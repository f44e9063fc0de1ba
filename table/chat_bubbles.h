// Chat bubbles beside the avatars, and thrown emoticons, for tables that have no PlayerManager. Other tables use
// bubbles.h.
#pragma once
#include <array>

#include "toolkit/singleton.h"
#include "widgets/picture_animations.h"
#include "widgets/recycle_mono.h"

namespace plazio {

// The table implements this interface to provide the positions of the avatars.
class IChatSeat {
 public:
  virtual Vec2 GetPosAvatarBySeatIndex(int seatIndex) = 0;  // in world coordinates

 protected:
  ~IChatSeat() = default;
};

// A message or an animated emoticon in a bubble, shown for five seconds.
class ChatBubbleItem : public RecycleMono {
 public:
  void ShowMessage(const std::string& text, int emoticonOrZero);

 private:
  void RemoveFromBubble();  // also lays out the bubble again
  Ref<Label> TxtMessager_;
  Ref<ImageAnimation> IconImg_;  // the emoticon
  FIELDS(ChatBubbleItem, RecycleMono, TxtMessager_, IconImg_)
};

// The bubble of one seat, with its latest messages.
class ChatBubbleView : public Component {
 public:
  // Moves the bubble to the side of the avatar that faces the centre of the table. The bubble is mirrored for this, but
  // not its content. `avatar` is in world coordinates.
  void MoveBesideAvatar(Vec2 avatar);
  // Adds a message, or replaces all messages by an emoticon.
  void UpdateInfoChatBubble(const std::string& text, int emoticonOrZero);
  // Fits the bubble to its messages, or hides it if there are none. If the bubble would be too tall, removes the oldest
  // messages, but never the newest one.
  void LayOut();

 private:
  RecycleMono::Manager items_;
  Ref<Sprite> BgImg_;
  Ref<Rows> content_;
  FIELDS(ChatBubbleView, Component, items_, BgImg_, content_)
};

// The bubbles of all seats in Mau binh and rummy.
class ChatBubbleManager : public Component {
 public:
  Ref<IChatSeat> ChatSeat;  // the table; has to be set before a bubble is shown

  void ShowChatBubble(int seatIndex, const std::string& text, int emoticonOrZero);  // also plays a sound
  // Throws an emoticon from one player to another. `feeling` is its number in feelings.h.
  void ShowEmoticonFeeling(int feeling, int fromSeatIndex, int toSeatIndex);

 private:
  std::array<Ref<ChatBubbleView>, 4> bubbles_;  // by seat index; null until the seat's first message
  FIELDS(ChatBubbleManager, Component)
};

}  // namespace plazio
