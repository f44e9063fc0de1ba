#include "games/taixiu/chat.h"

#include "core/popup_util.h"
#include "session/network.h"

namespace plazio {

COMPONENT(TaiXiuChatManager)

void TaiXiuChatManager::OnActive() {
  Listen(ClientNetwork::AddHandler(this, &TaiXiuChatManager::RcvChatMiniMessage));
  Redraw();
}

void TaiXiuChatManager::RcvChatMiniMessage(const Overunder::ChatMiniMessageToC& said) {
  if (said.service_id() != versionTaiXiu) return;
  chattingList_.push_back({said.nickname(), said.message()});
  Redraw();
}

void TaiXiuChatManager::AddMessageResult(int sum, int64_t gameId) {
  const ChattingInfo line{"RESULT#" + std::to_string(gameId),
                          Format("{0} Points {1}", sum, IsTai(sum) ? "TAI" : "XIU")};
  chattingList_.push_back(line);
  Redraw();
  if (auto* popup = PopupUtil::FindPopup<PopupChatting>()) popup->AddResultTaiXiu(line.nickname, line.message);
}

void TaiXiuChatManager::ClearChatMessage() {
  chattingList_.clear();
  Redraw();
}

void TaiXiuChatManager::OnBtnChatting() {
  if (auto* popup = PopupUtil::ShowPopup<PopupChatting>("PopupChattingTaiXiu")) popup->SetPopupInfo(chattingList_);
}

void TaiXiuChatManager::Redraw() {
  constexpr size_t shown = 3;
  const size_t first = chattingList_.size() - std::min(chattingList_.size(), shown);
  chatMessage_->text.clear();
  for (size_t i = first; i < chattingList_.size(); ++i) {
    const auto& [nickname, message] = chattingList_[i];
    chatMessage_->text +=
        Format("{0}{1}{2} : {3}[-]", i > first ? "\n" : "", GetChatMessageColor(nickname), nickname, message);
  }
}

}  // namespace plazio
