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

void TaiXiuChatManager::OnInactive() {
  chattingList_.clear();
  if (popup_) popup_->Hide();  // it would get no more messages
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
  popup_->sendMessage = ReqChatMiniMessage;
  popup_->SetPopupInfo(chattingList_);
}

// Shows the last messages side by side, the oldest first. Older ones are left out if there is no room for all.
void TaiXiuChatManager::Redraw() {
  constexpr size_t most = 3;
  const std::string apart(5, ' ');
  std::string text;
  float room = chatMessage_->size.x;
  for (const auto& [nickname, message] : chattingList_ | std::views::reverse | std::views::take(most)) {
    room -= chatMessage_->WidthOf(nickname.raw + " : " + message.raw + apart);
    if (room < 0 && !text.empty()) break;
    if (!text.empty()) text.insert(0, apart);
    text.insert(0, Format("{0}{1} : {2}[-]", GetChatMessageColor(nickname), nickname, message));
  }
  chatMessage_->text = text;
}

}  // namespace plazio
