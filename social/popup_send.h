// Popups that send gold or a message to another player. They close without waiting for the reply. MailAndGiftRequests
// shows the result.
#pragma once
#include "core/popup_button.h"
#include "session/web_api.h"
#include "social/gold_field.h"
#include "toolkit/popup_base.h"
#include "widgets/profile_photo.h"

namespace plazio {

class PopupSendGold : public PopupBase {
 public:
  static constexpr int64_t MAX_SEND_MONEY = 1'000'000'000;  // gold in one gift

  void SetPopupInfo(const UserDetailInfo& receiver);
  void OnBtnGold(size_t button);             // adds the button's amount to the gift, or lets the player type an amount
  void UpdateChangeGold(int64_t moneySend);  // sets the amount to send; only the server checks whether it is too much
  void OnBtnSend();  // sends the gold, or shows an alert if it is less than 1,000,000; then closes the popup
  void OnActive() override;

 private:
  using State = PopupButton::State;
  void RefreshBalance();
  void OnMyInfoChanged();
  void RefreshAmount();  // also enables or disables the send button
  void DisableAmountsThatCannotBeAdded();
  static constexpr int64_t typedByPlayer = 0;
  // The amount of each button. The first is also the smallest gift.
  static constexpr int64_t moneyData[] = {1'000'000, 10'000'000, typedByPlayer};

  UserDetailInfo userInfo_;  // the receiver
  int64_t myMoney_ = 0;      // the sender's balance
  int64_t sendMoney_ = 0;
  Ref<Label> presentGoldText_;  // shows myMoney_
  Ref<Label> receiveNicknameText_, sendGoldText_;
  Ref<Label> giftCountText_;  // gifts sent today, and the daily limit
  Ref<Label> tipLabel_;       // the fee for a gift
  Ref<PopupButton> sendButton_;
  std::vector<Ref<PopupButton>> goldButtonList_;  // for the amounts in moneyData
  FIELDS(PopupSendGold, PopupBase, presentGoldText_, receiveNicknameText_, sendGoldText_, giftCountText_, tipLabel_,
         sendButton_, goldButtonList_, OnBtnSend)
};

class PopupSendGoldInput : public PopupBase {  // opens above PopupSendGold, to type the amount
 public:
  void ChangeValueInput();  // called after each change of the text; shows whether the amount is allowed
  void OnBtnOk();           // passes the amount to PopupSendGold, even if it is not allowed; sends nothing yet
  void OnBtnCancel();       // works like OnBtnOk; the player sees the amount in PopupSendGold before sending it
  void OnActive() override;
  void OnFirstFrame() override { InputGold_->Focus(); }

 private:
  int64_t goldValueChange_ = 0;  // the last amount that was typed, or 0; stays if the field is emptied
  Ref<GoldField> field_;
  Ref<TextInput> InputGold_;  // the text field in field_
  FIELDS(PopupSendGoldInput, PopupBase, field_, InputGold_, OnBtnOk, OnBtnCancel)
};

class PopupSendMessage : public PopupBase {  // the form for a mail to another player
 public:
  // Shows `defaultMessage` as the hint of the text field. The standard request for gold is also filled in as the text,
  // so that the player can send it unchanged.
  void SetPopupInfo(const UserDetailInfo& receiver, const std::string& defaultMessage, ProfilePhotoComponent& profile);
  void OnBtnSend();  // sends the mail, or shows a notice if the field is empty

 private:
  UserDetailInfo userInfo_;  // the receiver
  Ref<ProfilePhotoComponent> profilePhoto_;
  Ref<TextInput> input_;
  Ref<Label> nicknameText_;
  FIELDS(PopupSendMessage, PopupBase, profilePhoto_, input_, nicknameText_, OnBtnSend)
};

}  // namespace plazio
