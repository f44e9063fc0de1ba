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

static bool IsResult(const PlayerText& nickname) { return nickname.raw.find("RESULT#") != std::string::npos; }
static bool IsOwn(const PlayerText& nickname) { return nickname == MyInfo::Instance().NIckname(); }

std::string GetChatMessageColor(const PlayerText& nickname) {
  return IsResult(nickname) ? "[EFF200FF]" : IsOwn(nickname) ? "[dddddd]" : "[999999]";
}

void ChatLine::Set(const ChattingInfo& said) {
  constexpr float gap = 14, least = 45, air = 12;  // least: height of a message with one line
  constexpr Colour own{0xf7, 0xdf, 0xa8}, result{0xEF, 0xF2, 0x00, 255};
  nickname_->text = said.nickname.Escaped();
  message_->text = said.message.Escaped();
  if (IsResult(said.nickname)) nickname_->colour = message_->colour = result;
  own_->SetActive(IsOwn(said.nickname));
  if (own_->IsActive()) nickname_->colour = own;

  const float left = nickname_->object.position.x, begin = left + nickname_->Measure().x + gap;
  message_->object.position.x = begin;
  message_->size = {-left - begin, 0};  // the same margin on both sides
  const float height = std::max(least, message_->Measure().y + air);
  const float down = (height - least) / 2;  // the first line stays at the same height as in a message with one line
  nickname_->object.position.y += down;
  object.Get<Widget>()->size.y = height;
}

void PopupChatting::OnActive() {
  PopupBase::OnActive();
  if (MyInfo::Instance().Level() <= maxSilentLevel) {  // such a player's messages are not sent; the hint says so
    hint_->text = Format(Translate("@PopupChatting_SilentLevel"), maxSilentLevel);
  }
  Listen(input_->changed, &PopupChatting::TextChanged);
  Listen(ClientNetwork::AddHandler(this, &PopupChatting::RcvChatMessage));
}

void PopupChatting::SetPopupInfo(const std::vector<ChattingInfo>& list, const std::string& place) {
  textList_->Clear();
  sendButton_->SetState(GameButton::State::Disable);
  for (const auto& said : list) Add(said);
  place_->text = place;
}

void PopupChatting::TextChanged() { sendButton_->Enable(!input_->value.empty()); }

void PopupChatting::OnBtnSend() {
  Logger::Info(Format("OnBtnSend: {0}", IsCanSend() ? "true" : "false"));
  if (input_->value.empty()) return;
  const std::string message = QuenvarConfigData::Instance().CheckForbiddenWords(input_->value);
  if (MyInfo::Instance().Level() > maxSilentLevel) {
    sendMessage ? sendMessage(message) : ReqChatMessage(message);
  }
  input_->value.clear();
  TextChanged();
  input_->Focus();
}

bool PopupChatting::IsCanSend() {
  constexpr double TapSendInterVal = 3;  // seconds
  return RealTime() - std::exchange(*lastTimeSend_, RealTime()) >= TapSendInterVal;
}

void PopupChatting::ReqChatMessage(const std::string& message) {
  if (*isTestMode) {
    Common::ChannelChatMessageToC said;
    said.set_nickname(MyInfo::Instance().NIckname().raw);
    said.set_message(message);
    return RcvChatMessage(said);
  }
  Common::ChannelChatMessageToS request;
  request.set_message(message);
  BrovikNetworkSender::Send(request);
}

void PopupChatting::RcvChatMessage(const Common::ChannelChatMessageToC& said) {
  if (!sendMessage) Add({said.nickname(), said.message()});
}

}  // namespace plazio
