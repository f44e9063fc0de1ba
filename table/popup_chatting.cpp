#include "table/popup_chatting.h"

#include "core/localizing.h"
#include "core/my_info.h"
#include "core/remote_config.h"
#include "protocol/limits.h"
#include "session/network.h"
#include "toolkit/logger.h"

namespace plazio {

COMPONENT(ChatLine)
COMPONENT(PopupChatting)

static bool IsDiceResult(const PlayerText& nickname) { return nickname.raw.find("RESULT#") != std::string::npos; }
static bool IsOwn(const PlayerText& nickname) { return nickname == MyInfo::Instance().NIckname(); }

std::string GetChatMessageColor(const PlayerText& nickname) {
  if (IsDiceResult(nickname)) return "[EFF200FF]";
  return IsOwn(nickname) ? "[dddddd]" : "[999999]";
}

void ChatLine::Set(const ChattingInfo& line) {
  constexpr float gap = 14, verticalPadding = 12;
  constexpr float minHeight = 45;  // height of a message with one line
  constexpr Colour ownColour{0xf7, 0xdf, 0xa8}, resultColour{0xEF, 0xF2, 0x00, 255};
  nickname_->text = line.nickname.EscapedForMarkup();
  message_->text = line.message.EscapedForMarkup();
  if (IsDiceResult(line.nickname)) {
    nickname_->colour = resultColour;
    message_->colour = resultColour;
  }
  const bool isOwn = IsOwn(line.nickname);
  own_->SetActive(isOwn);
  if (isOwn) nickname_->colour = ownColour;

  const float nicknameLeft = nickname_->object.position.x;
  const float messageLeft = nicknameLeft + nickname_->MeasureText().x + gap;
  const float messageRight = -nicknameLeft;  // the row's centre is at 0, so both margins are equal
  message_->object.position.x = messageLeft;
  message_->size.x = messageRight - messageLeft;
  const float height = std::max(minHeight, message_->MeasureText().y + verticalPadding);
  nickname_->object.position.y += (height - minHeight) / 2;  // beside the first line of the message
  object.Get<Widget>()->size.y = height;
}

void PopupChatting::OnActive() {
  PopupBase::OnActive();
  if (MyInfo::Instance().Level() <= maxLevelMutedInChannels) {  // such a player's messages are not sent
    hint_->text = Format(Translate("@PopupChatting_SilentLevel"), maxLevelMutedInChannels);
  }
  ListenUntilInactive(input_->changedByPlayer, &PopupChatting::TextChanged);
  ListenUntilInactive(ClientNetwork::AddHandler(this, &PopupChatting::RcvChatMessage));
}

void PopupChatting::SetPopupInfo(const std::vector<ChattingInfo>& list, const std::string& chatName) {
  textList_->Clear();
  sendButton_->SetState(GameButton::State::Disable);
  for (const auto& line : list) Add(line);
  place_->text = chatName;
}

void PopupChatting::TextChanged() { sendButton_->Enable(!input_->value.empty()); }

void PopupChatting::OnBtnSend() {
  // Only logged: the message is sent even if IsCanSend returns false.
  Logger::Info(Format("OnBtnSend: {0}", IsCanSend() ? "true" : "false"));
  if (input_->value.empty()) return;
  const std::string message = QuenvarConfigData::Instance().CheckForbiddenWords(input_->value);
  if (MyInfo::Instance().Level() > maxLevelMutedInChannels) {
    if (sendMessage) {
      sendMessage(message);
    } else {
      ReqChatMessage(message);
    }
  }
  input_->value.clear();
  TextChanged();
  input_->Focus();
}

bool PopupChatting::IsCanSend() {
  constexpr double TapSendInterVal = 3;  // seconds
  const double now = RealTime();
  const double lastTime = std::exchange(*lastTimeSend_, now);
  return now - lastTime >= TapSendInterVal;
}

void PopupChatting::ReqChatMessage(const std::string& message) {
  if (*isTestMode) {
    Common::ChannelChatMessageToC ownMessage;
    ownMessage.set_nickname(MyInfo::Instance().NIckname().raw);
    ownMessage.set_message(message);
    return RcvChatMessage(ownMessage);
  }
  Common::ChannelChatMessageToS request;
  request.set_message(message);
  BrovikNetworkSender::Send(request);
}

void PopupChatting::RcvChatMessage(const Common::ChannelChatMessageToC& message) {
  const bool isChannelChat = !sendMessage;
  if (isChannelChat) Add({message.nickname(), message.message()});
}

}  // namespace plazio
