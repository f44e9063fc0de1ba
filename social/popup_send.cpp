#include "social/popup_send.h"

#include "core/money.h"
#include "core/my_info.h"
#include "core/popup_util.h"
#include "core/remote_config.h"
#include "social/mail_and_gift_requests.h"
#include "toolkit/logger.h"
#include "widgets/notice.h"

namespace plazio {

COMPONENT(PopupSendGold)
COMPONENT(PopupSendGoldInput)
COMPONENT(PopupSendMessage)

// ---- gold ------------------------------------------------------------------------------------------
void PopupSendGold::OnActive() {
  PopupBase::OnActive();
  for (size_t i = 0; i < goldButtonList_.size(); ++i) {
    ListenUntilInactive(goldButtonList_[i]->clicked.Add([this, i] { OnBtnGold(i); }));
  }
  ListenUntilInactive(MyInfo::Instance().changed, &PopupSendGold::OnMyInfoChanged);
}

void PopupSendGold::SetPopupInfo(const UserDetailInfo& receiver) {
  const MyInfo& me = MyInfo::Instance();
  userInfo_ = receiver;
  receiveNicknameText_->text = receiver.nickName.EscapedForMarkup();
  giftCountText_->text = Format(Translate("@PopupGift_GiftCount"), me.SendGiftCount(), me.MaxSendGiftCount());
  const auto& config = QuenvarConfigData::Instance();
  if (!config.GetClientSetting("sendgoldCommission")) Logger::Warning("Get Tip_Fee Fail");
  tipLabel_->text = Format(Translate("@PopupGift_Tip"), config.GetClientNumber("sendgoldCommission"));
  sendMoney_ = 0;
  RefreshBalance();
}

void PopupSendGold::OnMyInfoChanged() {
  if (myMoney_ != MyInfo::Instance().GameMoney()) RefreshBalance();
}

void PopupSendGold::RefreshBalance() {
  myMoney_ = MyInfo::Instance().GameMoney();
  presentGoldText_->text = ToMoneyString(myMoney_);
  UpdateChangeGold(sendMoney_);
}

void PopupSendGold::RefreshAmount() {
  sendGoldText_->text = ToMoneyString(sendMoney_);
  sendButton_->Enable(sendMoney_ > 0);
}

void PopupSendGold::DisableAmountsThatCannotBeAdded() {
  for (size_t i = 0; i < goldButtonList_.size(); ++i) {
    if (moneyData[i] == typedByPlayer) continue;  // this button replaces the amount, so it stays enabled
    const bool isTooMuch = sendMoney_ >= MAX_SEND_MONEY || moneyData[i] > myMoney_ - sendMoney_;
    if (isTooMuch) goldButtonList_[i]->SetState(State::Disable);
  }
}

void PopupSendGold::OnBtnGold(size_t button) {
  for (size_t i = 0; i < goldButtonList_.size(); ++i) {
    goldButtonList_[i]->SetState(i == button ? State::Select : State::Normal);
  }
  if (moneyData[button] == typedByPlayer) {
    PopupUtil::ShowPopup<PopupSendGoldInput>();
  } else {
    sendMoney_ = std::min({sendMoney_ + moneyData[button], myMoney_, MAX_SEND_MONEY});
  }
  DisableAmountsThatCannotBeAdded();
  RefreshAmount();
}

void PopupSendGold::UpdateChangeGold(int64_t moneySend) {
  sendMoney_ = moneySend;
  RefreshAmount();
  for (auto& button : goldButtonList_) button->SetState(State::Normal);
  DisableAmountsThatCannotBeAdded();
}

void PopupSendGold::OnBtnSend() {
  const int64_t minGift = moneyData[0];
  if (sendMoney_ < minGift) {
    PopupUtil::ShowAlert(Translate("@PopupSendGold_LimitMinimumGold"));
  } else {
    MailAndGiftRequests::ReqSendGoldGift(userInfo_, sendMoney_);
  }
  Hide();
}

void PopupSendGoldInput::OnActive() {
  PopupBase::OnActive();
  ListenUntilInactive(InputGold_->changedByPlayer, &PopupSendGoldInput::ChangeValueInput);
}

void PopupSendGoldInput::ChangeValueInput() {
  if (InputGold_->value.empty()) return;
  goldValueChange_ = field_->FormatAndReadAmount();
  if (goldValueChange_ > MyInfo::Instance().GameMoney()) {
    field_->ShowError("@PopupSafe_TipEnterGoldError");
  } else if (goldValueChange_ > PopupSendGold::MAX_SEND_MONEY) {
    field_->ShowError("@PopupSafe_TipEnterGoldLimit");
  } else {
    field_->ShowTip("@PopupSafe_TipEnterGold");
  }
}

void PopupSendGoldInput::OnBtnOk() {
  if (auto* gift = PopupUtil::FindPopup<PopupSendGold>()) gift->UpdateChangeGold(goldValueChange_);
  Hide();
}

void PopupSendGoldInput::OnBtnCancel() {
  InputGold_->value.clear();
  OnBtnOk();  // Cancel also sets the last typed amount.
}

// ---- messages --------------------------------------------------------------------------------------
void PopupSendMessage::SetPopupInfo(const UserDetailInfo& receiver, const std::string& defaultMessage,
                                    ProfilePhotoComponent& profile) {
  userInfo_ = receiver;
  nicknameText_->text = receiver.nickName.EscapedForMarkup();
  input_->hint->text = defaultMessage;
  profilePhoto_->CopyProfile(profile);
  if (defaultMessage == Translate("@PopupSendMessage_RequestGold")) input_->value = defaultMessage;
  input_->Focus();
}

void PopupSendMessage::OnBtnSend() {
  if (input_->value.empty()) return NoticeManager::ShowNotice<NoticeZelto>(Translate("@PopupSendMessage_InputMessage"));
  MailAndGiftRequests::ReqSendMail(userInfo_, Common::MailInfo::SEND_MESSAGE, input_->value);
  Hide();
}

}  // namespace plazio
