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
  constexpr float widest = 300;
  object.SetActive(true);
  TxtMessager_->object.SetActive(type == 0);
  IconImg_->object.SetActive(type != 0);
  if (type != 0) return IconImg_->Play(GetAllSprite("ani_emo" + TwoDigits(type) + "_"), 0.1f);
  TxtMessager_->text = PlayerText(text).Shown();
  TxtMessager_->size.x = widest;
  TxtMessager_->size.x = std::ceil(TxtMessager_->Measure().x) + 1;
}

void ChatBubbleView::PointFrom(Vec2 avatar) {
  object.turn = {avatar.y >= 0 ? 180.f : 0, avatar.x <= 0 ? 180.f : 0, 0};
  content_->object.turn = object.turn;
  object.SetWorldPosition(avatar);
}

void ChatBubbleView::UpdateInfoChatBubble(const std::string& content, int typeChat) {
  if (typeChat != 0) items_.AllEndUse();
  ChatBubbleItem& item = items_.GetFreeObject<ChatBubbleItem>(content_->object);
  item.object.SetSiblingIndex(static_cast<int>(content_->object.Children().size()) - 1);
  item.ShowMessage(content, typeChat);
  BgImg_->size = content_->Extent();
  content_->object.position = BgImg_->object.position + Vec3{-BgImg_->size.x / 2, BgImg_->size.y / 2};
}

void ChatBubbleView::EndUse() {
  items_.AllEndUse();
  RecycleMono::EndUse();
}

// ---- over all seats -----------------------------------------------------------------------------
void ChatBubbleManager::ShowChatBubble(int position, const std::string& message, int type) {
  if (position < 0 || position >= static_cast<int>(active_.size())) return;
  SoundManager::PlaySound("e_Chat");
  auto& bubble = active_[static_cast<size_t>(position)];
  if (!bubble) {
    bubble = bubbles_.GetFreeObject<ChatBubbleView>(object);
    bubble->object.SetActive(true);
    bubble->PointFrom(ChatSeat->GetPosAvatarBySeatIndex(position));
    CallLater(5s, &ChatBubbleManager::EndBubble, position);
  }
  bubble->UpdateInfoChatBubble(message, type);
}

void ChatBubbleManager::EndBubble(int seat) { std::exchange(active_[static_cast<size_t>(seat)], {})->EndUse(); }

void ChatBubbleManager::ShowEmoticonFeeling(int feelingType, int seatFrom, int seatTo) {
  const auto place = [this](int seat) { return object.ToWorld().Inverse() * ChatSeat->GetPosAvatarBySeatIndex(seat); };
  ThrowFeeling(*this, place(seatFrom), place(seatTo), feelingType);
}

}  // namespace plazio
