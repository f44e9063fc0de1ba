#include "table/chat_bubbles.h"

#include "core/sound_manager.h"
#include "core/sprite_frames.h"
#include "core/times.h"
#include "table/feelings.h"

namespace plazio {

COMPONENT(ChatBubbleItem)
COMPONENT(ChatBubbleView)
COMPONENT(ChatBubbleManager)

// ---- a bubble -----------------------------------------------------------------------------------
void ChatBubbleItem::ShowMessage(const std::string& text, int emoticonOrZero) {
  constexpr float maxTextWidth = 320, timePerPicture = 0.1f;
  CancelCalls(&ChatBubbleItem::RemoveFromBubble);
  CallLater(5s, &ChatBubbleItem::RemoveFromBubble);
  object.SetActive(true);
  TxtMessager_->object.SetActive(emoticonOrZero == 0);
  IconImg_->object.SetActive(emoticonOrZero != 0);
  if (emoticonOrZero != 0)
    return IconImg_->Play(GetAllSprite("ani_emo" + TwoDigits(emoticonOrZero) + "_"), timePerPicture);
  TxtMessager_->text = PlayerText(text).EscapedForMarkup();
  TxtMessager_->size.x = maxTextWidth;                                  // a longer text wraps here
  TxtMessager_->size.x = std::ceil(TxtMessager_->MeasureText().x) + 1;  // the width of the longest line
}

void ChatBubbleItem::RemoveFromBubble() {
  EndUse();
  object.GetInSelfOrAncestors<ChatBubbleView>()->LayOut();
}

void ChatBubbleView::MoveBesideAvatar(Vec2 avatar) {
  // An avatar at least this far left or right of the table's centre has cards or a timer beside it, so its bubble opens
  // upwards.
  constexpr float sideSeatDistance = 400;
  const Vec2 position = Stage::current->SceneRoot().ToWorld().Inverse() * avatar;
  const bool isBelowAvatar = position.y >= 0 && std::abs(position.x) < sideSeatDistance;
  object.rotation = {isBelowAvatar ? 180.f : 0, position.x <= 0 ? 180.f : 0, 0};  // mirrors the bubble
  content_->object.rotation = object.rotation;  // mirrors the content back, so that texts are readable
  object.SetWorldPosition(avatar);
}

void ChatBubbleView::UpdateInfoChatBubble(const std::string& text, int emoticonOrZero) {
  object.SetActive(true);
  if (emoticonOrZero != 0) items_.AllEndUse();
  ChatBubbleItem& item = items_.GetFreeObject<ChatBubbleItem>(content_->object);
  item.object.SetSiblingIndex(static_cast<int>(content_->object.Children().size()) - 1);
  item.ShowMessage(text, emoticonOrZero);
  LayOut();
}

void ChatBubbleView::LayOut() {
  constexpr float twoLines = 70, threeLines = 98;  // heights
  // Below an avatar, a third line would be hidden by the local player's cards.
  const bool isBelowAvatar = object.rotation.x != 0;  // see MoveBesideAvatar
  const float maxHeight = isBelowAvatar ? twoLines : threeLines;
  const auto messages = content_->object.Children();
  for (size_t oldest = 0; oldest + 1 < messages.size() && content_->Extent().y > maxHeight; ++oldest) {
    messages[oldest]->Get<ChatBubbleItem>()->EndUse();
  }
  if (!content_->object.GetInTree<ChatBubbleItem>(/*includeInactive=*/false)) return object.SetActive(false);
  BgImg_->size = content_->Extent();
  content_->object.position = BgImg_->object.position + Vec3{-BgImg_->size.x / 2, BgImg_->size.y / 2};
}

// ---- all seats ----------------------------------------------------------------------------------
void ChatBubbleManager::ShowChatBubble(int seatIndex, const std::string& text, int emoticonOrZero) {
  if (seatIndex < 0 || seatIndex >= static_cast<int>(bubbles_.size())) return;
  SoundManager::PlaySound("e_Chat");
  auto& bubble = bubbles_[static_cast<size_t>(seatIndex)];
  if (!bubble) bubble = CreateFromTemplate<ChatBubbleView>(object);
  bubble->MoveBesideAvatar(ChatSeat->GetPosAvatarBySeatIndex(seatIndex));
  bubble->UpdateInfoChatBubble(text, emoticonOrZero);
}

void ChatBubbleManager::ShowEmoticonFeeling(int feeling, int fromSeatIndex, int toSeatIndex) {
  const auto avatarPosition = [this](int seatIndex) {
    return object.ToWorld().Inverse() * ChatSeat->GetPosAvatarBySeatIndex(seatIndex);
  };
  ThrowFeeling(*this, avatarPosition(fromSeatIndex), avatarPosition(toSeatIndex), feeling);
}

}  // namespace plazio
