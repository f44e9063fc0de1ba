#include "games/taixiu/chat.h"

#include <ranges>

#include "core/popup_util.h"
#include "session/network.h"

namespace plazio {

COMPONENT(TaiXiuChatManager)

void TaiXiuChatManager::OnActive() {
  Listen(ClientNetwork::AddHandler(this, &TaiXiuChatManager::RcvChatMiniMessage));
  Redraw();
}

void TaiXiuChatManager::RcvChatMiniMessage(const Overunder::ChatMiniMessageToC& said) {
  if (said.service_id() == versionTaiXiu) Add({said.nickname(), said.message()});
}

void TaiXiuChatManager::ReqChatMiniMessage(const std::string& message) {
  Overunder::ChatMiniMessageToS request;
  request.set_service_id(versionTaiXiu);
  request.set_message(message);
  BrovikNetworkSender::Send(request);
}

void TaiXiuChatManager::AddMessageResult(int sum, int64_t gameId) {
  Add({"RESULT#" + std::to_string(gameId), Format("{0} Points {1}", sum, IsTai(sum) ? "TAI" : "XIU")});
}

void TaiXiuChatManager::Add(const ChattingInfo& line) {
  chattingList_.push_back(line);
  Redraw();
  if (popup_) popup_->AddResultTaiXiu(line.nickname, line.message);
}

void TaiXiuChatManager::ClearChatMessage() {
  chattingList_.clear();
  Redraw();
}

void TaiXiuChatManager::OnBtnChatting() {
  popup_ = PopupUtil::ShowPopup<PopupChatting>("PopupChattingTaiXiu");
  if (!popup_) return;
  popup_->say = ReqChatMiniMessage;
  popup_->SetPopupInfo(chattingList_);
}

void TaiXiuChatManager::Redraw() {  // beside each other, the newest first
  constexpr size_t shown = 3;
  chatMessage_->text.clear();
  for (const auto& [nickname, message] : chattingList_ | std::views::reverse | std::views::take(shown)) {
    chatMessage_->text += Format("{0}{1}{2} : {3}[-]", chatMessage_->text.empty() ? "" : "     ",
                                 GetChatMessageColor(nickname), nickname, message);
  }
}

}  // namespace plazio
