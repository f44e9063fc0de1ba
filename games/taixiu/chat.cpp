#include "games/taixiu/chat.h"

#include <ranges>

#include "core/popup_util.h"
#include "session/network.h"

namespace plazio {

COMPONENT(TaiXiuChatManager)

void TaiXiuChatManager::OnActive() {
  ListenUntilInactive(ClientNetwork::AddHandler(this, &TaiXiuChatManager::RcvChatMiniMessage));
  ShowLastMessages();
}

void TaiXiuChatManager::OnInactive() {
  chattingList_.clear();
  if (popup_) popup_->Hide();  // the popup gets its messages from this component
}

void TaiXiuChatManager::RcvChatMiniMessage(const Overunder::ChatMiniMessageToC& chat) {
  if (chat.service_id() == openedTaiXiuVersion) Add({chat.nickname(), chat.message()});
}

void TaiXiuChatManager::ReqChatMiniMessage(const std::string& message) {
  Overunder::ChatMiniMessageToS request;
  request.set_service_id(openedTaiXiuVersion);
  request.set_message(message);
  BrovikNetworkSender::Send(request);
}

void TaiXiuChatManager::AddMessageResult(int sum, int64_t gameNo) {
  Add({/*nickname=*/"RESULT#" + std::to_string(gameNo), Format("{0} Points {1}", sum, IsTai(sum) ? "TAI" : "XIU")});
}

void TaiXiuChatManager::Add(const ChattingInfo& message) {
  chattingList_.push_back(message);
  ShowLastMessages();
  if (popup_) popup_->AddResultTaiXiu(message.nickname, message.message);  // despite its name, adds any message
}

void TaiXiuChatManager::ClearChatMessage() {
  chattingList_.clear();
  ShowLastMessages();
}

void TaiXiuChatManager::OnBtnChatting() {
  popup_ = PopupUtil::ShowPopup<PopupChatting>("PopupChattingTaiXiu");
  if (!popup_) return;
  popup_->sendMessage = ReqChatMiniMessage;
  popup_->SetPopupInfo(chattingList_);
}

// Shows up to three messages in one line, the newest at the end. If the line is too short, the older ones are left out.
void TaiXiuChatManager::ShowLastMessages() {
  constexpr size_t maxMessages = 3;
  const std::string separator(5, ' ');
  std::string text;
  float remainingWidth = chatMessage_->size.x;
  for (const auto& [nickname, message] : chattingList_ | std::views::reverse | std::views::take(maxMessages)) {
    remainingWidth -= chatMessage_->WidthInOneLine(nickname.raw + " : " + message.raw + separator);
    if (remainingWidth < 0 && !text.empty()) break;
    if (!text.empty()) text.insert(0, separator);
    const std::string colourTag = GetChatMessageColor(nickname);  // "[-]" ends the colour
    text.insert(0, Format("{0}{1} : {2}[-]", colourTag, nickname, message));
  }
  chatMessage_->text = text;
}

}  // namespace plazio
