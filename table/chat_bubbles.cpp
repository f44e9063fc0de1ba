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
void ChatBubbleItem::ShowMessage(const std::string& text, int type) {
  constexpr float maxTextWidth = 320;
  CancelCalls(&ChatBubbleItem::RemoveFromBubble);
  CallLater(5s, &ChatBubbleItem::RemoveFromBubble);
  object.SetActive(true);
  TxtMessager_->object.SetActive(type == 0);
  IconImg_->object.SetActive(type != 0);
  if (type != 0) return IconImg_->Play(GetAllSprite("ani_emo" + TwoDigits(type) + "_"), 0.1f);
  TxtMessager_->text = PlayerText(text).EscapedForMarkup();
  TxtMessager_->size.x = maxTextWidth;                                  // a longer text wraps here
  TxtMessager_->size.x = std::ceil(TxtMessager_->MeasureText().x) + 1;  // the width of the longest line
}

void ChatBubbleItem::RemoveFromBubble() {
  EndUse();
  object.GetInSelfOrAncestors<ChatBubbleView>()->LayOut();
}

void ChatBubbleView::MoveBesideAvatar(Vec2 avatar) {
  // An avatar at least this far from the table's centre has cards or a timer beside it, so its bubble opens upwards.
  constexpr float sideSeatDistance = 400;
  const Vec2 position = Stage::current->SceneRoot().ToWorld().Inverse() * avatar;
  const bool isBelow = position.y >= 0 && std::abs(position.x) < sideSeatDistance;
  object.rotation = {isBelow ? 180.f : 0, position.x <= 0 ? 180.f : 0, 0};  // mirrors the bubble
  content_->object.rotation = object.rotation;  // mirrors the content back, so that texts are readable
  object.SetWorldPosition(avatar);
}

void ChatBubbleView::UpdateInfoChatBubble(const std::string& content, int typeChat) {
  object.SetActive(true);
  if (typeChat != 0) items_.AllEndUse();
  ChatBubbleItem& item = items_.GetFreeObject<ChatBubbleItem>(content_->object);
  item.object.SetSiblingIndex(static_cast<int>(content_->object.Children().size()) - 1);
  item.ShowMessage(content, typeChat);
  LayOut();
}

void ChatBubbleView::LayOut() {
  constexpr float twoLines = 70, threeLines = 98;  // heights
  // Below an avatar, a third line would be hidden by the local player's cards.
  const bool isBelow = object.rotation.x != 0;
  const float maxHeight = isBelow ? twoLines : threeLines;
  const auto messages = content_->object.Children();
  for (size_t oldest = 0; oldest + 1 < messages.size() && content_->Extent().y > maxHeight; ++oldest) {
    messages[oldest]->Get<ChatBubbleItem>()->EndUse();
  }
  if (!content_->object.GetInTree<ChatBubbleItem>(/*includeInactive=*/false)) return object.SetActive(false);
  BgImg_->size = content_->Extent();
  content_->object.position = BgImg_->object.position + Vec3{-BgImg_->size.x / 2, BgImg_->size.y / 2};
}

// ---- all seats ----------------------------------------------------------------------------------
void ChatBubbleManager::ShowChatBubble(int seat, const std::string& message, int type) {
  if (seat < 0 || seat >= static_cast<int>(bubbles_.size())) return;
  SoundManager::PlaySound("e_Chat");
  auto& bubble = bubbles_[static_cast<size_t>(seat)];
  if (!bubble) bubble = CreateFromTemplate<ChatBubbleView>(object);
  bubble->MoveBesideAvatar(ChatSeat->GetPosAvatarBySeatIndex(seat));
  bubble->UpdateInfoChatBubble(message, type);
}

void ChatBubbleManager::ShowEmoticonFeeling(int feelingType, int seatFrom, int seatTo) {
  const auto avatarPosition = [this](int seat) {
    return object.ToWorld().Inverse() * ChatSeat->GetPosAvatarBySeatIndex(seat);
  };
  ThrowFeeling(*this, avatarPosition(seatFrom), avatarPosition(seatTo), feelingType);
}

}  // namespace plazio
