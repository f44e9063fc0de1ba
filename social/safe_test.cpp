// Tests whose names end in Preview only open a popup, so that ./dev scene can show it.
#include "social/safe.h"

#include "core/popup_util.h"
#include "lobby/testing.h"
#include "social/safe_password.h"

namespace plazio {
namespace {

using SafeInfo = Common::SafeMoneyInfo;

// The gold of the test's player outside the safe (ScriptedLobbyServer::TestPlayer), and how the safe shows it.
constexpr int64_t ownGold = 1'284'000;
constexpr const char* ownGoldText = "1,284K";
constexpr int64_t goldInSafe = 12'000'000;

// The safe's buttons, from the first to the last. The last one lets the player type the amount.
enum AmountIndex { oneMillion, fiveMillion, tenMillion, fiftyMillion, hundredMillion, fiveHundredMillion, typedAmount };

SafeInfo MakeSafeInfo(SafeInfo::eUpgradePackType tier, int64_t gold) {
  SafeInfo info;
  info.set_safemoney(gold);
  info.set_today_max_count(5);
  info.set_today_use_count(2);
  info.set_current_safe_type(tier);
  constexpr int64_t typedByPlayer = -1;
  const std::pair<int64_t, SafeInfo::eUpgradePackType> buttons[] = {
      {typedByPlayer, SafeInfo::FREE}, {1'000'000, SafeInfo::FREE},    {5'000'000, SafeInfo::FREE},
      {10'000'000, SafeInfo::FREE},    {50'000'000, SafeInfo::SILVER}, {100'000'000, SafeInfo::PREMIUM},
      {500'000'000, SafeInfo::PREMIUM}};
  for (auto [amount, requiredTier] : buttons) {
    auto& button = *info.add_denominationitems();
    button.set_gold_value(amount);
    button.set_safe_type(requiredTier);
    // The typed amount comes first in this message, but `order` makes its button the last one.
    button.set_order(amount == typedByPlayer ? int(std::size(buttons)) : info.denominationitems_size() - 1);
  }
  // 0 days mean that the tier has no end.
  for (auto [type, price, days, maxGold] :
       {std::tuple{SafeInfo::FREE, 0, 0, 20'000'000LL}, std::tuple{SafeInfo::SILVER, 22'000, 30, 100'000'000LL},
        std::tuple{SafeInfo::PREMIUM, 99'000, 30, 1'000'000'000'000LL}}) {
    auto& tierInfo = *info.add_default_grades();
    tierInfo.set_safe_type(type);
    tierInfo.set_duration(days);
    tierInfo.set_balance_gold_allow(maxGold);
    tierInfo.set_transaction_fee(2);
    tierInfo.set_maintain_fee(type == SafeInfo::FREE ? 1 : 0);
    if (!price) continue;
    auto& upgrade = *info.add_upgradeitems();
    upgrade.set_safe_type(type);
    upgrade.mutable_item()->set_pay_type(Common::ShopEnum::ePayType_DOLLAR_CARD);
    upgrade.mutable_item()->set_pay_price(price * 100);  // in hundredths of VND
  }
  return info;
}

struct SafeFixture {  // opens the safe in a lobby
  ScriptedLobbyServer lobby;
  SceneTest& test;
  PopupSafe* safe;
  SafeFixture(SceneTest& test, const SafeInfo& info) : lobby(test), test(test) {
    lobby.OpenLobbyInChannel();
    safe = PopupUtil::ShowPopup<PopupSafe>();
    safe->SetPopupInfo(info);
    test.stage.RunFor(popupTime);
  }
  std::string LabelText(const char* name) { return test.stage.Find(name).Get<Label>()->text; }
  const Object& AmountButton(AmountIndex index) {
    return *safe->object.FindDescendant("items")->Children()[static_cast<size_t>(index)];
  }
  void TapAmount(AmountIndex index) { test.finger.Tap(AmountButton(index)); }
  Common::UpdateSafeMoneyRequest ConfirmTransfer() {  // returns the request that the client sends
    PopupUtil::FindPopup<PopupSafeConfirm>()->OnBtnOK();
    return lobby.ExpectNextMessage<Common::UpdateSafeMoneyRequest>();
  }
};

// ---- deposits and withdrawals ----------------------------------------------------------------------
TEST_SCENE(AnAmountAboveTheBalanceSelectsTheWholeBalance) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::FREE, goldInSafe));
  EXPECT_EQ(fixture.LabelText("lbFund"), ownGoldText);
  fixture.TapAmount(fiveMillion);
  EXPECT_EQ(fixture.LabelText("lbMoney"), ownGoldText);
}

TEST_SCENE(ADoubleTapSelectsAnAmountAndALaterTapDeselectsIt) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::FREE, goldInSafe));
  fixture.TapAmount(fiveMillion);
  finger.TapImmediately(fixture.AmountButton(fiveMillion));
  EXPECT_NE(fixture.LabelText("lbMoney"), "0") << "a double tap counted twice";
  fixture.TapAmount(fiveMillion);
  EXPECT_EQ(fixture.LabelText("lbMoney"), "0");
}

TEST_SCENE(AnAmountThatNeedsABetterSafeCannotBeSelected) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::FREE, goldInSafe));
  fixture.TapAmount(fiftyMillion);
  EXPECT_EQ(fixture.LabelText("lbMoney"), "0");
}

TEST_SCENE(ADepositRequestsTheSelectedAmount) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::FREE, goldInSafe));
  fixture.TapAmount(oneMillion);
  fixture.safe->OnBtnMoney();
  const auto request = fixture.ConfirmTransfer();
  constexpr int deposit = 0;
  EXPECT_EQ(request.safe_type(), deposit);
  EXPECT_EQ(request.change_money(), 1'000'000);
}

TEST_SCENE(TheSafeShowsTheNewBalancesAfterTheAlert) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::FREE, goldInSafe));
  fixture.TapAmount(oneMillion);
  fixture.safe->OnBtnMoney();
  fixture.ConfirmTransfer();
  Common::UpdateSafeMoneyReply reply;
  reply.set_ret_code(reply.RET_OK);
  reply.set_change_money(1'000'000);
  reply.mutable_user_currency_info()->set_game_money(284'000);
  // The server kept a fee of 2 %. The reply has no data about the tiers.
  reply.mutable_safe_money_info()->set_safemoney(12'980'000);
  fixture.lobby.Reply(reply);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 284'000);
  EXPECT_EQ(fixture.LabelText("lbFund"), ownGoldText) << "the balances changed before the player closed the alert";
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupSafe_SuccessDeposit"));
  stage.RunFor(0.1s);
  EXPECT_NE(fixture.LabelText("lbFund"), ownGoldText) << "the balances don't change although the alert is closed";
  stage.RunFor(1s);  // until the end of the animation
  EXPECT_EQ(fixture.LabelText("lbFund"), "284,000");
  EXPECT_EQ(fixture.LabelText("lbDeposit"), "12,980K");
  EXPECT_EQ(fixture.LabelText("lbGoldBalanceAllowed"), Format(Translate("@Ui_SafeLimit"), "20,000K"))
      << "the reply without tiers removed the limit";
}

TEST_SCENE(EveryReplyAboutATransferHasItsText) {
  using Reply = Common::UpdateSafeMoneyReply;
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::PREMIUM, goldInSafe));
  for (int i = 0; i < 2; ++i) ExpectError("UpdateSafeMoneyReply RetCode");  // for NONE and RET_FAIL
  constexpr bool deposit = false, withdrawal = true;
  const std::tuple<Reply::eRetCode, bool, const char*> replies[] = {
      {Reply::NONE, deposit, "@Lobby_CommonErrorMessage"},
      {Reply::RET_NOT_ENOUGH, deposit, "@PopupSafe_NotEnoughMoneyDeposit"},
      {Reply::RET_NOT_ENOUGH, withdrawal, "@PopupSafe_NotEnoughMoneyWithdraw"},
      {Reply::RET_MAX_USE_COUNT, deposit, "@PopupSafe_MaxUseCount"},
      {Reply::RET_MAX_GOLD_BALANCE_ALLOW, deposit, "@PopupSafeBox_MaxGoldBalanceAllowNoice"},
      {Reply::RET_FAIL, deposit, "@Lobby_CommonErrorMessage"},
      {Reply::RET_OK, withdrawal, "@PopupSafe_SuccessWithdraw"}};  // even if the reply lacks the new balances
  for (auto [code, isWithdrawal, textKey] : replies) {
    if (isWithdrawal) {
      fixture.safe->OnBtnWithdrawal();
    } else {
      fixture.safe->OnBtnDeposit();
    }
    fixture.safe->OnBtnMoneyAll();
    EXPECT_EQ(fixture.ConfirmTransfer().change_money(), isWithdrawal ? goldInSafe : ownGold);
    Reply reply;
    reply.set_ret_code(code);
    reply.set_safe_type(isWithdrawal ? 1 : 0);  // the direction, not the tier
    fixture.lobby.Reply(reply);
    EXPECT_EQ(CloseAlert(finger), Translate(textKey));
  }
}

TEST_SCENE(ATypedDepositAboveTheBalanceIsMarked) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::FREE, goldInSafe));
  fixture.TapAmount(typedAmount);
  auto& popup = *PopupUtil::FindPopup<PopupSafeInputGold>();
  auto& input = *popup.object.GetInTree<TextInput>();
  auto tipFor = [&](const std::string& amount) {
    input.value = amount;
    popup.ChangeValueInput();
    return fixture.LabelText("lbTip");
  };
  EXPECT_EQ(tipFor(std::to_string(ownGold)), Translate("@PopupSafe_TipEnterGold"));
  EXPECT_EQ(tipFor(std::to_string(ownGold + 1)), Translate("@PopupSafe_TipEnterGoldError"));
  EXPECT_EQ(tipFor("99999999999999999999"), Translate("@PopupSafe_TipEnterGoldError"))
      << "an amount that is too large for int64_t is accepted";
  tipFor("8000000");  // for the screenshot
}

TEST_SCENE(TheSafeAsksBeforeItMovesGold) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::SILVER, goldInSafe));
  fixture.TapAmount(oneMillion);
  fixture.safe->OnBtnMoney();
  EXPECT_TRUE(PopupUtil::FindPopup<PopupSafeConfirm>());
}

// ---- the password ----------------------------------------------------------------------------------
struct SafePasswordFixture {  // opens the password popup in a lobby
  ScriptedLobbyServer lobby;
  SceneTest& test;
  PopupSafePassword* popup;
  explicit SafePasswordFixture(SceneTest& test) : lobby(test), test(test) {
    lobby.OpenLobbyInChannel();
    AskForPassword();
    popup = PopupUtil::FindPopup<PopupSafePassword>();
  }
  void AskForPassword() {  // as after a tap on the safe
    Common::EnterSafeMoneyServiceReply enter;
    enter.set_ret_code(enter.SUCCESS);
    lobby.Push(enter);
  }
  void Type(const std::string& digits) {
    for (size_t i = 0; i < digits.size(); ++i) {
      popup->object.ForEachInTree<PinKey>([&](PinKey& key) {
        if (key.key != digits[i] - '0') return;
        if (i == 0) {
          test.finger.Tap(key);  // The player looks for the first key, and then types quickly.
        } else {
          test.finger.TapImmediately(key.object);
        }
      });
    }
  }
  std::string TypedPassword() { return test.stage.Find("inputPassword").Get<PinField>()->value; }
};

TEST_SCENE(ASecondReplyOpensNoSecondPasswordPopup) {
  SafePasswordFixture fixture(*this);
  fixture.AskForPassword();
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1);
}

TEST_SCENE(TheSafePasswordHasSixDigits) {
  SafePasswordFixture fixture(*this);
  fixture.Type("1134567");  // the same digit twice, because quick taps on one key must all count
  EXPECT_EQ(fixture.TypedPassword(), "113456");
}

TEST_SCENE(AWrongSafePasswordIsCleared) {
  SafePasswordFixture fixture(*this);
  fixture.Type("123456");
  fixture.popup->OnBtnOK();
  EXPECT_EQ(fixture.lobby.ExpectNextMessage<Common::CheckSafeMoneyServicePasswordRequest>().password(), "123456");
  Common::CheckSafeMoneyServicePasswordReply wrong;
  wrong.set_ret_code(wrong.FAIL);
  fixture.lobby.Reply(wrong);
  EXPECT_EQ(fixture.TypedPassword(), "");
  fixture.Type("1234");  // for the screenshot
}

TEST_SCENE(SavingANewPasswordShowsAnAlertEvenWithoutSafeInfo) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  auto& popup = *PopupUtil::ShowPopup<PopupSafePassword>();
  popup.SetDataSetPassword();
  const size_t digitsOfBothFields = 2 * PinField::maxDigits;
  for (size_t i = 0; i < digitsOfBothFields; ++i) popup.object.Get<PinPad>()->Press(1);
  popup.OnBtnOK();
  lobby.ExpectNextMessage<Common::CreateSafeMoneyServicePasswordRequest>();
  Common::CreateSafeMoneyServicePasswordReply reply;
  reply.set_ret_code(reply.SUCCESS);
  lobby.Reply(reply);
  EXPECT_EQ(CloseAlert(finger), Translate("@PopupSafe_SuccessCreatePassword"));
}

TEST_SCENE(TypingContinuesInTheNextPasswordField) {
  auto& popup = *PopupUtil::ShowPopup<PopupSafePassword>();
  popup.SetDataSetPassword();
  for (int key : {1, 2, 3, 4, 5, 6, 1, 2, 3}) popup.object.Get<PinPad>()->Press(key);
  const std::string& secondField = stage.Find("inputNewPasswordAgain").Get<PinField>()->value;
  EXPECT_EQ(secondField, "123") << "the digits after the sixth are missing in the next field";
  popup.object.Get<PinPad>()->Press(PinKey::erase);
  EXPECT_EQ(secondField, "12");
}

TEST_SCENE(ChangeSafePasswordPreview) { PopupUtil::ShowPopup<PopupSafeChangePassword>(); }

TEST_SCENE(ForgotSafePasswordPreview) { PopupUtil::ShowPopup<PopupSafeForgotPassword>(); }

TEST_SCENE(ASafePasswordCannotBeRecoveredIfTheAccountHasNoEmail) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  auto& popup = *PopupUtil::ShowPopup<PopupSafeForgotPassword>();
  stage.Find("inputEmail").Get<TextInput>()->value = "lan@mail.vn";
  popup.OnBtnOK();
  lobby.ExpectNextMessage<Common::FindSafeMoneyPasswordRequest>();
  Common::FindSafeMoneyPasswordReply reply;
  reply.set_ret_code(reply.RET_EMAIL_ADDRESS_ERROR);
  lobby.Reply(reply);
  lobby.ExpectNextMessage<Common::UserInfoRequest>();
  Common::UserInfoReply record;
  *record.mutable_user_info() = *MyInfo::Instance().GetUserInfo();
  record.mutable_user_info()->set_email_verified("N");  // the account has no address
  lobby.Reply(record);
  EXPECT_EQ(stage.Find("message").Get<Label>()->text, Translate("@PopupSafe_NoEmail"));
  stage.RunFor(popupTime);  // for the screenshot
}

// ---- changes while the safe is open ----------------------------------------------------------------
TEST_SCENE(AnOpenSafeShowsTheNewBalance) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::FREE, goldInSafe));
  fixture.lobby.PushGold(3'000'000, goldInSafe);
  EXPECT_EQ(fixture.LabelText("lbFund"), "3,000K");
}

TEST_SCENE(TheMaintenanceFeeReducesTheSelectedAmount) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::FREE, goldInSafe));
  fixture.safe->OnBtnWithdrawal();
  fixture.safe->SetTransferAmount(goldInSafe);
  constexpr int64_t fee = 120'000;
  Common::NoticeSafeMoneyUpdateToC notice;
  notice.set_maintain_fee_gold(fee);
  *notice.mutable_info() = MakeSafeInfo(SafeInfo::FREE, goldInSafe - fee);
  fixture.lobby.Push(notice);
  EXPECT_EQ(fixture.LabelText("lbDeposit"), "11,880K");
  EXPECT_EQ(fixture.LabelText("lbMoney"), "11,880K") << "the selected amount is more than the safe contains";
}

Common::NoticeSafeMoneyUpdateToC PremiumPurchaseNotice() {
  Common::NoticeSafeMoneyUpdateToC notice;
  notice.set_notice_type(notice.COMPLETE_PURCHASE);
  *notice.mutable_info() = MakeSafeInfo(SafeInfo::PREMIUM, goldInSafe);
  return notice;
}

TEST_SCENE(AnOpenSafeShowsABoughtTier) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::FREE, goldInSafe));
  fixture.safe->OnBtnWithdrawal();
  fixture.lobby.Push(PremiumPurchaseNotice());
  EXPECT_EQ(fixture.LabelText("lbGoldBalanceAllowed"), Translate("@PopupSafeBox_Unlimited"));
  EXPECT_FALSE(fixture.safe->IsDeposit()) << "the safe switched from withdrawing to depositing";
}

TEST_SCENE(APurchaseDuringARefusedTransferDoesNotDisableTheButtons) {
  SafeFixture fixture(*this, MakeSafeInfo(SafeInfo::PREMIUM, goldInSafe));
  fixture.safe->OnBtnMoneyAll();
  fixture.ConfirmTransfer();
  fixture.lobby.Push(PremiumPurchaseNotice());  // The player bought another month.
  Common::UpdateSafeMoneyReply refusal;
  refusal.set_ret_code(refusal.RET_MAX_USE_COUNT);
  fixture.lobby.Reply(refusal);
  EXPECT_TRUE(stage.Find("btnMoneyAll").Get<Button>()->enabled);
}

// ---- replies that were lost ------------------------------------------------------------------------
struct LostReplyFixture {  // a lobby where a test reports a lost reply, and then signs the player in again
  ScriptedLobbyServer lobby;
  explicit LostReplyFixture(SceneTest& test) : lobby(test) { lobby.OpenLobbyInChannel(); }
  void SignIn(Common::UserInfo player = ScriptedLobbyServer::TestPlayer()) {
    Common::UserInfoReply record;
    *record.mutable_user_info() = std::move(player);
    lobby.Push(record);
  }
  const std::function<void()> onReplyLost = AlertAfterReconnect("@Popup_LookAtWallet");
};

TEST_SCENE(ALostReplyIsReportedAfterTheReconnect) {
  LostReplyFixture fixture(*this);
  fixture.onReplyLost();
  fixture.SignIn();
  EXPECT_EQ(CloseAlert(finger), Translate("@Popup_LookAtWallet"));
}

TEST_SCENE(ALostReplyIsReportedOnlyToThePlayerWhoSentTheRequest) {
  LostReplyFixture fixture(*this);
  fixture.onReplyLost();
  Common::UserInfo otherPlayer = ScriptedLobbyServer::TestPlayer();
  otherPlayer.set_plazio_id("lan");
  fixture.SignIn(otherPlayer);
  EXPECT_EQ(CloseAlert(finger), "") << "another player sees the alert";
  fixture.SignIn();
  EXPECT_EQ(CloseAlert(finger), Translate("@Popup_LookAtWallet"))
      << "the alert was lost when another player signed in before it was shown";
}

TEST_SCENE(EachKindOfLostReplyHasItsAlert) {
  LostReplyFixture fixture(*this);
  fixture.onReplyLost();
  const auto onMailReplyLost = AlertAfterReconnect("@PopupSendMessage_MayBeLost");
  onMailReplyLost();
  fixture.SignIn();
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 2) << "one alert replaced the other";
}

// ---- notices ---------------------------------------------------------------------------------------
// Shows the notice with the longest possible numbers.
TEST_SCENE(SafeFeeNoticePreview) {
  Common::NoticeSafeMoneyUpdateToC notice;
  *notice.mutable_info() = MakeSafeInfo(SafeInfo::FREE, 999'999'000'000);
  notice.set_maintain_fee_gold(1'234'567'000);
  notice.set_maintain_fee_charge_times(12);
  PopupUtil::ShowPopup<PopupSafeNotiyMaintainFee>()->SetData(notice);
}

TEST_SCENE(TheNoticeAboutAnExpiredSafeDoesNotInterruptThePlayer) {
  ScriptedLobbyServer lobby(*this);
  lobby.OpenLobbyInChannel();
  MyInfo::Instance().SetSafeMoneyLocally(goldInSafe);
  Common::WarningSafeMoneyServiceExpiredToC notice;
  notice.set_pre_safe_type(SafeInfo::PREMIUM);
  notice.set_withdraw_gold(999'999'000'000);  // the longest number, for the screenshot
  auto* popupInUse = PopupUtil::ShowPopup<>("PopupVipInfo");
  lobby.Push(notice);
  EXPECT_EQ(MyInfo::Instance().SafeMoney(), 0);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSafeNotifyExpirated>()) << "the notice interrupts what the player is doing";
  lobby.ExpectNextMessage<Common::UserInfoRefreshRequest>();
  popupInUse->Hide();
  lobby.Push(notice);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupSafeNotifyExpirated>());
  lobby.ExpectNextMessage<Common::UserInfoRefreshRequest>();
}

}  // namespace
}  // namespace plazio
