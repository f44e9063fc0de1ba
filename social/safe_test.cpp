#include "social/safe.h"

#include "core/popup_util.h"
#include "lobby/testing.h"
#include "social/safe_password.h"

namespace plazio {
namespace {

using SafeInfo = Common::SafeMoneyInfo;

SafeInfo MakeSafeInfo(SafeInfo::eUpgradePackType grade, int64_t gold) {
  SafeInfo info;
  info.set_safemoney(gold);
  info.set_today_max_count(5);
  info.set_today_use_count(2);
  info.set_current_safe_type(grade);
  const std::pair<int64_t, SafeInfo::eUpgradePackType> buttons[] = {{-1, SafeInfo::FREE},
                                                                    {1'000'000, SafeInfo::FREE},
                                                                    {5'000'000, SafeInfo::FREE},
                                                                    {10'000'000, SafeInfo::FREE},
                                                                    {50'000'000, SafeInfo::SILVER},
                                                                    {100'000'000, SafeInfo::PREMIUM},
                                                                    {500'000'000, SafeInfo::PREMIUM}};
  for (auto [amount, least] : buttons) {
    auto& button = *info.add_denominationitems();
    button.set_gold_value(amount);
    button.set_safe_type(least);
    button.set_order(amount < 0 ? 7 : info.denominationitems_size() - 1);
  }
  for (auto [type, price, days, room] :
       {std::tuple{SafeInfo::FREE, 0, 0, 20'000'000LL}, std::tuple{SafeInfo::SILVER, 22'000, 30, 100'000'000LL},
        std::tuple{SafeInfo::PREMIUM, 99'000, 30, 0LL}}) {
    auto& terms = *info.add_default_grades();
    terms.set_safe_type(type);
    terms.set_duration(days);
    terms.set_balance_gold_allow(room);
    terms.set_transaction_fee(2);
    terms.set_maintain_fee(1);
    if (!price) continue;
    auto& upgrade = *info.add_upgradeitems();
    upgrade.set_safe_type(type);
    upgrade.mutable_item()->set_pay_type(Common::ShopEnum::ePayType_DOLLAR_CARD);
    upgrade.mutable_item()->set_pay_price(price * 100);
  }
  return info;
}

struct OpenSafe {  // a lobby in which the safe is open
  ScriptedLobbyServer lobby;
  SceneTest& test;
  PopupSafe* safe;
  OpenSafe(SceneTest& test, const SafeInfo& info) : lobby(test), test(test) {
    lobby.ReturnFromTable({});
    safe = PopupUtil::ShowPopup<PopupSafe>();
    safe->SetPopupInfo(info);
    test.stage.Advance(0.3s);
  }
  std::string Text(const char* name) { return test.stage.Find(name).Get<Label>()->text; }
  const Object& Item(int number) {
    return *safe->object.FindDescendant("items")->Children()[static_cast<size_t>(number)];
  }
  void Tap(int item) { test.finger.Tap(Item(item)); }
  PopupMessage& TopMessage() { return *PopupUtil::FindPopup<PopupMessage>(); }
};

TEST_SCENE(SafeMovesGold) {
  OpenSafe online(*this, MakeSafeInfo(SafeInfo::FREE, 12'000'000));
  auto& lobby = online.lobby;
  EXPECT_EQ(online.Text("lbFund"), "1,284K");
  online.Tap(1);  // more than the player has
  EXPECT_EQ(online.Text("lbMoney"), "1,284K");
  finger.TapWithoutWaiting(online.Item(1));
  EXPECT_EQ(online.Text("lbMoney"), "1,284K") << "a double tap counted twice";
  online.Tap(1);
  EXPECT_EQ(online.Text("lbMoney"), "0") << "a second tap did not take the amount back";
  online.Tap(3);
  EXPECT_EQ(online.Text("lbMoney"), "0") << "an amount that needs a better safe can be chosen";
  online.Tap(0);
  online.safe->OnBtnMoney();
  PopupUtil::FindPopup<PopupSafeConfirm>()->OnBtnOK();
  const auto request = lobby.ExpectMessage<Common::UpdateSafeMoneyRequest>();
  EXPECT_EQ(request.safe_type(), 0);
  EXPECT_EQ(request.change_money(), 1'000'000);

  Common::UpdateSafeMoneyReply moved;
  moved.set_ret_code(moved.RET_OK);
  moved.set_change_money(1'000'000);
  moved.mutable_user_currency_info()->set_game_money(284'000);
  moved.mutable_safe_money_info()->set_safemoney(12'980'000);  // without the terms of the safe
  lobby.Reply(moved);
  EXPECT_EQ(MyInfo::Instance().GameMoney(), 284'000);
  EXPECT_EQ(online.Text("lbFund"), "1,284K") << "the gold moved before the player closed the notice";
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupSafe_SuccessDeposit"));
  stage.Advance(0.1s);
  EXPECT_NE(online.Text("lbFund"), "1,284K");
  stage.Advance(1s);
  EXPECT_EQ(online.Text("lbFund"), "284,000");
  EXPECT_EQ(online.Text("lbDeposit"), "12,980K");
  EXPECT_EQ(online.Text("lbGoldBalanceAllowed"), Format(Translate("@Ui_SafeLimit"), "20,000K"));
}

TEST_SCENE(EveryReplyOfTheSafeHasItsText) {
  using Reply = Common::UpdateSafeMoneyReply;
  OpenSafe online(*this, MakeSafeInfo(SafeInfo::PREMIUM, 5'000'000));
  ExpectError("UpdateSafeMoneyReply RetCode = RetFail");
  const std::tuple<Reply::eRetCode, int, const char*> answers[] = {
      {Reply::RET_NOT_ENOUGH, 0, "@PopupSafe_NotEnoughMoneyDeposit"},
      {Reply::RET_NOT_ENOUGH, 1, "@PopupSafe_NotEnoughMoneyWithdraw"},
      {Reply::RET_MAX_USE_COUNT, 0, "@PopupSafe_MaxUseCount"},
      {Reply::RET_MAX_GOLD_BALANCE_ALLOW, 0, "@PopupSafeBox_MaxGoldBalanceAllowNoice"},
      {Reply::RET_FAIL, 0, "@Lobby_CommonErrorMessage"},
      {Reply::RET_OK, 1, "@PopupSafe_SuccessWithdraw"}};  // without the new balance
  for (auto [code, type, text] : answers) {
    if (type) {
      online.safe->OnBtnWithdrawal();
    } else {
      online.safe->OnBtnDeposit();
    }
    online.safe->OnBtnMoneyAll();
    PopupUtil::FindPopup<PopupSafeConfirm>()->OnBtnOK();
    EXPECT_EQ(online.lobby.ExpectMessage<Common::UpdateSafeMoneyRequest>().change_money(),
              type ? 5'000'000 : 1'284'000);
    Reply reply;
    reply.set_ret_code(code);
    reply.set_safe_type(type);
    online.lobby.Reply(reply);
    EXPECT_EQ(ReadAndCloseMessage(finger), Translate(text));
  }
}

TEST_SCENE(SafePassword) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  Show("<LobbySafe/>");
  Common::EnterSafeMoneyServiceReply enter;
  enter.set_ret_code(enter.SUCCESS);
  for (int i = 0; i < 2; ++i) lobby.Push(enter);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 1) << "a second reply opened a second popup";
  auto& popup = *PopupUtil::FindPopup<PopupSafePassword>();
  auto type = [&](const char* keys) {
    for (const char* next = keys; *next; ++next) {
      popup.object.ForEachInChildren<PinKey>([&](PinKey& key) {
        if (key.key != *next - '0') return;
        // The player looks for the first key, then types quickly.
        next == keys ? finger.Tap(key) : finger.TapWithoutWaiting(key.object);
      });
    }
  };
  type("1134567");
  EXPECT_EQ(stage.Find("inputPassword").Get<PinField>()->value, "113456") << "more than six digits are accepted";
  popup.OnBtnOK();
  EXPECT_EQ(lobby.ExpectMessage<Common::CheckSafeMoneyServicePasswordRequest>().password(), "113456");
  Common::CheckSafeMoneyServicePasswordReply wrong;
  wrong.set_ret_code(wrong.FAIL);
  lobby.Reply(wrong);
  EXPECT_EQ(stage.Find("inputPassword").Get<PinField>()->value, "");
  type("1234");
}

TEST_SCENE(ASafePasswordCanBeCreatedWithoutSafeInfo) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  auto& popup = *PopupUtil::ShowPopup<PopupSafePassword>();
  popup.SetDataSetPassword();
  for (int i = 0; i < 12; ++i) popup.object.Get<PinPad>()->Press(1);
  popup.OnBtnOK();
  lobby.ExpectMessage<Common::CreateSafeMoneyServicePasswordRequest>();
  Common::CreateSafeMoneyServicePasswordReply made;
  made.set_ret_code(made.SUCCESS);
  lobby.Reply(made);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@PopupSafe_SuccessCreatePassword"));
}

TEST_SCENE(SafeNewPassword) {
  auto& popup = *PopupUtil::ShowPopup<PopupSafePassword>();
  popup.SetDataSetPassword();
  for (int key : {1, 2, 3, 4, 5, 6, 1, 2, 3}) popup.object.Get<PinPad>()->Press(key);
  EXPECT_EQ(stage.Find("inputNewPasswordAgain").Get<PinField>()->value, "123")
      << "typing does not go on in the next field";
  popup.object.Get<PinPad>()->Press(PinKey::erase);
}

TEST_SCENE(SafeChangePassword) { PopupUtil::ShowPopup<PopupSafeChangePassword>(); }

TEST_SCENE(SafeForgotPassword) { PopupUtil::ShowPopup<PopupSafeForgotPassword>(); }

TEST_SCENE(SafeForgotPasswordWithoutEmail) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  auto& popup = *PopupUtil::ShowPopup<PopupSafeForgotPassword>();
  stage.Find("inputEmail").Get<TextInput>()->value = "lan@mail.vn";
  popup.OnBtnOK();
  lobby.ExpectMessage<Common::FindSafeMoneyPasswordRequest>();
  Common::FindSafeMoneyPasswordReply wrong;
  wrong.set_ret_code(wrong.RET_EMAIL_ADDRESS_ERROR);
  lobby.Reply(wrong);
  lobby.ExpectMessage<Common::UserInfoRequest>();
  Common::UserInfoReply record;
  *record.mutable_user_info() = *MyInfo::Instance().GetUserInfo();
  record.mutable_user_info()->set_email_verified("N");
  lobby.Reply(record);
  EXPECT_EQ(stage.Find("message").Get<Label>()->text, Translate("@PopupSafe_NoEmail"));
  stage.Advance(0.4s);
}

TEST_SCENE(SafeTypedAmount) {
  OpenSafe online(*this, MakeSafeInfo(SafeInfo::FREE, 12'000'000));
  online.Tap(6);
  auto& popup = *PopupUtil::FindPopup<PopupSafeInputGold>();
  auto& input = *popup.object.GetInChildren<TextInput>();
  auto tip = [&](const char* typed) {
    input.value = typed;
    popup.ChangeValueInput();
    return online.Text("lbTip");
  };
  EXPECT_EQ(tip("1284000"), Translate("@PopupSafe_TipEnterGold"));
  EXPECT_EQ(tip("1284001"), Translate("@PopupSafe_TipEnterGoldError"));
  EXPECT_EQ(tip("99999999999999999999"), Translate("@PopupSafe_TipEnterGoldError"))
      << "an amount that is too large for any number is accepted";
  tip("8000000");
}

TEST_SCENE(AnOpenSafeShowsEveryChange) {
  OpenSafe online(*this, MakeSafeInfo(SafeInfo::FREE, 12'000'000));
  if (!Stage::current->SceneRoot().GetInChildren<LobbySafe>()) Show("<LobbySafe/>");
  Common::UserCurrencyInfoReply won;
  won.mutable_user_currency_info()->set_game_money(3'000'000);
  online.lobby.Push(won);
  EXPECT_EQ(online.Text("lbFund"), "3,000K");

  online.safe->OnBtnWithdrawal();
  online.safe->SetTransferAmount(12'000'000);
  Common::NoticeSafeMoneyUpdateToC notice;
  notice.set_maintain_fee_gold(120'000);
  *notice.mutable_info() = MakeSafeInfo(SafeInfo::FREE, 11'880'000);
  online.lobby.Push(notice);
  EXPECT_EQ(online.Text("lbDeposit"), "11,880K");
  EXPECT_EQ(online.Text("lbMoney"), "11,880K") << "the amount is more than the safe holds";
  PopupUtil::FindPopup<PopupSafeNotiyMaintainFee>()->Hide();
  notice.set_notice_type(notice.COMPLETE_PURCHASE);
  *notice.mutable_info() = MakeSafeInfo(SafeInfo::PREMIUM, 11'880'000);
  online.lobby.Push(notice);
  EXPECT_EQ(online.Text("lbGoldBalanceAllowed"), Translate("@PopupSafeBox_Unlimited"));
  EXPECT_FALSE(online.safe->IsDeposit()) << "the safe switched from withdrawing to depositing";

  online.lobby.ExpectMessage<Common::UserInfoRefreshRequest>();
  online.safe->OnBtnMoneyAll();
  PopupUtil::FindPopup<PopupSafeConfirm>()->OnBtnOK();
  online.lobby.ExpectMessage<Common::UpdateSafeMoneyRequest>();
  online.lobby.Push(notice);  // the player has bought another month
  Common::UpdateSafeMoneyReply refused;
  refused.set_ret_code(refused.RET_MAX_USE_COUNT);
  online.lobby.Reply(refused);
  EXPECT_TRUE(stage.Find("btnMoneyAll").Get<Button>()->enabled) << "the player can't go on";
}

TEST_SCENE(ALostReplyIsReportedToItsPlayerOnly) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  if (!Stage::current->SceneRoot().GetInChildren<LobbySafe>()) Show("<LobbySafe/>");
  const auto lose = LobbySafe::MessageAfterReconnect("@Popup_LookAtWallet");
  Common::UserInfoReply record;
  *record.mutable_user_info() = ScriptedLobbyServer::TestPlayer();
  lose();
  lobby.Push(record);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Popup_LookAtWallet"));
  stage.Advance(0.5s);
  lose();
  record.mutable_user_info()->set_plazio_id("lan");
  lobby.Push(record);
  EXPECT_EQ(ReadAndCloseMessage(finger), "");
  *record.mutable_user_info() = ScriptedLobbyServer::TestPlayer();
  lobby.Push(record);
  EXPECT_EQ(ReadAndCloseMessage(finger), Translate("@Popup_LookAtWallet"))
      << "the notice is lost when another player has signed in meanwhile";
  lose();
  LobbySafe::MessageAfterReconnect("@PopupSendMessage_MayBeLost")();
  lobby.Push(record);
  EXPECT_EQ(PopupManager::Instance()->Showing().size(), 2) << "one notice replaced the other";
}

TEST_SCENE(TheSafeAsksBeforeItMovesGold) {
  OpenSafe online(*this, MakeSafeInfo(SafeInfo::SILVER, 12'000'000));
  online.Tap(0);
  online.safe->OnBtnMoney();
  EXPECT_TRUE(PopupUtil::FindPopup<PopupSafeConfirm>());
}

TEST_SCENE(SafeFeeNotice) {
  Common::NoticeSafeMoneyUpdateToC notice;
  *notice.mutable_info() = MakeSafeInfo(SafeInfo::FREE, 999'999'000'000);
  notice.set_maintain_fee_gold(1'234'567'000);
  notice.set_maintain_fee_charge_times(12);
  PopupUtil::ShowPopup<PopupSafeNotiyMaintainFee>()->SetData(notice);
}

TEST_SCENE(SafeEndNotice) {
  ScriptedLobbyServer lobby(*this);
  lobby.ReturnFromTable({});
  if (!Stage::current->SceneRoot().GetInChildren<LobbySafe>()) Show("<LobbySafe/>");
  Common::WarningSafeMoneyServiceExpiredToC notice;
  notice.set_pre_safe_type(SafeInfo::PREMIUM);
  notice.set_withdraw_gold(999'999'000'000);
  auto* busy = PopupUtil::ShowPopup<>("PopupVipInfo");
  lobby.Push(notice);
  EXPECT_EQ(MyInfo::Instance().SafeMoney(), 0);
  EXPECT_FALSE(PopupUtil::FindPopup<PopupSafeNotifyExpirated>()) << "the notice interrupts what the player is doing";
  lobby.ExpectMessage<Common::UserInfoRefreshRequest>();
  busy->Hide();
  lobby.Push(notice);
  EXPECT_TRUE(PopupUtil::FindPopup<PopupSafeNotifyExpirated>());
  lobby.ExpectMessage<Common::UserInfoRefreshRequest>();
}

}  // namespace
}  // namespace plazio
