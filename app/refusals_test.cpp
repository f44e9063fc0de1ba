// The server refuses each request with each of its error codes. Every time the player reads the reason in plain words,
// can try again at once, and has paid nothing.
#include <gtest/gtest.h>

#include "app/portal_testing.h"
#include "lobby/gold_ranking.h"
#include "lobby/lobby_scene.h"
#include "lobby/missions.h"
#include "portal/gold.h"
#include "portal/mail.h"
#include "portal/relationships.h"
#include "portal/rooms.h"
#include "shop/popup_shop.h"
#include "social/friend_popups.h"
#include "social/popup_invite_facebook.h"
#include "social/popup_player_info.h"
#include "social/popup_send.h"
#include "social/safe.h"
#include "social/safe_password.h"
#include "social/safe_pin.h"
#include "widgets/notice.h"

namespace plazio {
namespace {

using Replies = std::vector<std::shared_ptr<const Message>>;
using google::protobuf::FieldDescriptor;

const FieldDescriptor& ResultCodeField(const Message& answer) {
  for (const char* name : {"ret_code", "result", "res", "status"}) {
    if (auto* field = answer.GetDescriptor()->FindFieldByName(name)) return *field;
  }
  throw std::logic_error(WireName(answer) + " has no code");
}

Replies AllRefusals(const Message& answer) {
  static const std::set<std::string> yes{"SUCCESS", "RET_OK", "OK", "CREATE_PASSWORD"};
  const FieldDescriptor& code = ResultCodeField(answer);
  std::vector<int> numbers;
  if (auto* type = code.enum_type()) {
    for (int i = 0; i < type->value_count(); ++i) {
      if (!yes.contains(type->value(i)->name())) numbers.push_back(type->value(i)->number());
    }
  } else {
    for (int number = 1; number <= 6; ++number) numbers.push_back(number);
  }
  Replies all;
  for (int number : numbers) {
    std::shared_ptr<Message> no(answer.New());
    no->CopyFrom(answer);
    const auto& fields = *no->GetReflection();
    if (code.is_repeated()) {
      fields.AddEnumValue(no.get(), &code, number);
    } else if (code.enum_type()) {
      fields.SetEnumValue(no.get(), &code, number);
    } else {
      fields.SetInt32(no.get(), &code, number);
    }
    all.push_back(no);
  }
  return all;
}

template <class M> Replies WrapRefusals(const Message& result, M answer = {}) {  // refusals inside a reply about a room
  Replies all;
  for (auto& no : AllRefusals(result)) {
    auto whole = std::make_shared<M>(answer);
    whole->set_result_code(Base::FALSE);
    *whole->add_payload() = ToPayloadEntry(Packet(*no));
    all.push_back(whole);
  }
  return all;
}

template <class M> Replies SingleReply(const M& answer) { return {std::make_shared<M>(answer)}; }

struct RefusalTest : testing::Test, AppWithPortal {
  void StartAndSignIn(const std::string& game = "Tienlen") {
    app = StartApp(game);
    app->SignInAsGuest("Minh Anh");
    playerId = Relationships(portal.server).FindByNickname("Minh Anh")->id;
    Account account = portal.server.accounts.Find(playerId).value();
    account.level = 12;
    portal.server.accounts.SaveExceptBalances(account);
    portal.SetGold(playerId, 10'000'000);
    Relationships(portal.server).Add(playerId, Relationships::Friend, lanId);
    app->WaitForLobby("lobby");
  }

  // ---- what the player reads
  static std::string ShownMessages() {
    std::string all;
    Stage::current->ForEach<PopupMessage>(
        [&](PopupMessage& popup) { all += popup.object.FindDescendant("message")->Get<Label>()->text + '\n'; });
    Stage::current->ForEach<NoticeZelto>([&](NoticeZelto& notice) {
      if (auto* text = notice.object.GetInChildren<Label>()) all += text->text + '\n';
    });
    return all;
  }

  int CountRequests(const std::string& request) {
    const std::string begin = "> " + request + ' ';
    return int(std::ranges::count_if(portal.Trace(), [&](auto& line) { return line.starts_with(begin); }));
  }
  template <class Holds> bool RunUntil(Holds holds, double seconds = 8) {
    for (const double end = RealTime() + seconds; RealTime() < end; app->RunFrame()) {
      if (holds()) return true;
    }
    return false;
  }
  void ExpectRefusalsExplained(const std::string& request, const Replies& answers, const std::function<void()>& ask) {
    for (auto& answer : answers) {
      SCOPED_TRACE(request + ": " + WireName(*answer) + ' ' + ToLogText(*answer));
      const int64_t gold = portal.server.accounts.Find(playerId)->gold;
      const int asked = CountRequests(request);
      portal.InjectFault({.kind = "answer", .name = request, .reply = answer});
      ask();
      ASSERT_TRUE(RunUntil([&] { return CountRequests(request) > asked; })) << "the request was not sent";
      EXPECT_TRUE(RunUntil([] { return !ShownMessages().empty(); }, 4)) << "the player is not told the reason";
      app->RunFor(0.6);
      Stage::current->ForEach<Label>([](Label& label) { EXPECT_TRUE(IsReadableText(label.text)) << label.text; });
      while (AppDriver::TopMessage()) {
        app->finger.Tap(*AppDriver::TopMessage()->object.FindDescendant("btnOK"));
        app->RunFor(0.6);
      }
      EXPECT_TRUE(RunUntil([] { return !AppDriver::IsBusy(); })) << "the overlay still blocks the screen";
      EXPECT_TRUE(RunUntil([&] { return MyInfo::Instance().GameMoney() == gold; })) << MyInfo::Instance().GameMoney();
    }
  }

  // ---- what the player does
  template <class Popup> Popup& OpenPopup(const std::function<void()>& way) {
    if (!PopupUtil::FindPopup<Popup>()) way();
    app->RunUntil("a popup", [] { return PopupUtil::FindPopup<Popup>(); });
    app->RunFor(0.6);
    app->RunUntil("what it shows", [] { return !AppDriver::IsBusy(); });  // until then, the overlay takes every tap
    return *PopupUtil::FindPopup<Popup>();
  }
  void CloseAllPopups() {
    while (PopupUtil::FindPopup<PopupBase>()) {
      PopupManager::Instance()->HideHighestOne();
      app->RunFor(0.6);
    }
  }
  void Type(const std::string& text) {
    app->RunUntil("a field", [] { return TextInput::Focused(); });
    TextInput::Focused()->InsertTypedText(text);
    app->RunFor(0.2);
  }
  static void PressPinKeys(Component& popup, int count) {
    for (int key = 0; key < count; ++key) popup.object.Get<PinPad>()->Press(key % 6 + 1);
  }

  int64_t lanId = portal.MakeAccount("Lan"), tuId = portal.MakeAccount("Tú"), playerId = 0;
  std::unique_ptr<AppDriver> app;
};

TEST_F(RefusalTest, EachRefusedRewardIsExplained) {
  StartAndSignIn();
  app->finger.Tap(*AppDriver::Find("tienlen").FindDescendant("play"));
  ExpectRefusalsExplained("FreeGoldToS", AllRefusals(Common::FreeGoldToC()), [&] { app->Tap("gameButton"); });

  Common::SendGoldGiftReply gift;
  gift.set_gift_type(1);
  ExpectRefusalsExplained("SendGoldGiftRequest", AllRefusals(gift), [&] { app->TapButtonCalling("OnBtnSendGold"); });

  Mailboxes(portal.server).SendMail(playerId, {.gold = 5'000, .reason = "VIDEO"});
  RankingGiftTabs::Instance()->OnBtnGiftBoxTab();
  ExpectRefusalsExplained("ReceiveMailItemRequest", SingleReply(Common::ReceiveMailItemReply()),
                          [&] { app->Tap("receive"); });

  AddMissionProgress(portal.server, playerId, MissionGoal::WinAnyGame, 5);
  auto missions = [&] { app->Tap("mission"); };
  ExpectRefusalsExplained("ClaimPlazioMissionBonusRequest", AllRefusals(Common::ClaimPlazioMissionBonusResponse()),
                          [&] {
                            OpenPopup<PopupMission>(missions);
                            app->TapButtonCalling("BtnClaim");
                          });
  Common::ClaimMultiPlazioMissionBonusResponse all;
  all.add_claimed_missions();
  ExpectRefusalsExplained("ClaimMultiPlazioMissionBonusRequest", AllRefusals(all), [&] {
    OpenPopup<PopupMission>(missions);
    app->Tap("GoClaimAll");
  });
}

TEST_F(RefusalTest, EachRefusalOfTheSafeIsExplained) {
  StartAndSignIn();
  auto enter = [&] { app->Tap("safe"); };
  ExpectRefusalsExplained("EnterSafeMoneyServiceRequest", AllRefusals(Common::EnterSafeMoneyServiceReply()), enter);
  auto create = [&] {
    auto& popup = OpenPopup<PopupSafePassword>(enter);
    PressPinKeys(popup, 12);
    popup.OnBtnOK();
  };
  ExpectRefusalsExplained("CreateSafeMoneyServicePasswordRequest",
                          AllRefusals(Common::CreateSafeMoneyServicePasswordReply()), create);
  create();
  app->RunUntil("its notice", [] { return AppDriver::TopMessage(); });
  app->Tap("btnOK");

  auto move = [&] {
    auto& safe = OpenPopup<PopupSafe>(enter);
    safe.SetTransferAmount(50'000);
    app->Tap("btnMoney");
    OpenPopup<PopupSafeConfirm>([] {}).OnBtnOK();
  };
  ExpectRefusalsExplained("UpdateSafeMoneyRequest", AllRefusals(Common::UpdateSafeMoneyReply()), move);
  auto change = [&] {
    auto& popup = OpenPopup<PopupSafeChangePassword>([&] { app->TapButtonCalling("OnBtnChangePassword"); });
    popup.object.ForEachInChildren<PinField>([](PinField& field) { field.value = "123456"; });
    popup.OnBtnOK();
  };
  ExpectRefusalsExplained("UpdateSafeMoneyPasswordRequest", AllRefusals(Common::UpdateSafeMoneyPasswordReply()),
                          change);
  CloseAllPopups();

  auto check = [&] {
    auto& popup = OpenPopup<PopupSafePassword>(enter);
    PressPinKeys(popup, 6);
    popup.OnBtnOK();
  };
  ExpectRefusalsExplained("CheckSafeMoneyServicePasswordRequest",
                          AllRefusals(Common::CheckSafeMoneyServicePasswordReply()), check);
  auto forget = [&] {
    OpenPopup<PopupSafeForgotPassword>([&] {
      OpenPopup<PopupSafePassword>(enter);
      app->TapButtonCalling("OnBtnForgotPassword");
    });
    AppDriver::Find("inputEmail").Get<TextInput>()->value = "minh@anh.vn";
    PopupUtil::FindPopup<PopupSafeForgotPassword>()->OnBtnOK();
  };
  ExpectRefusalsExplained("FindSafeMoneyPasswordRequest", AllRefusals(Common::FindSafeMoneyPasswordReply()), forget);
}

TEST_F(RefusalTest, EachRefusalAboutFriendsIsExplained) {
  StartAndSignIn();
  Mailboxes(portal.server).SendMail(playerId, {.category = Common::MailInfo::FRIEND_REQUEST, .sender = tuId});
  auto friends = [&] { app->Tap("friends"); };
  auto openTab = [&](int tab) {
    auto& popup = OpenPopup<PopupFriend>(friends);
    app->finger.Tap(*popup.object.FindDescendant("tabs")->Children()[tab]);
    app->RunFor(1);
  };
  ExpectRefusalsExplained("AddGameFriendRequest", AllRefusals(Common::AddGameFriendReply()), [&] {
    openTab(1);
    app->TapButtonCalling("OnBtnAccept");
  });
  ExpectRefusalsExplained("DeleteMailRequest", SingleReply(Common::DeleteMailReply()),
                          [&] { app->TapButtonCalling("OnBtnRefuse"); });
  ExpectRefusalsExplained("UpdateFriendBlockStateRequest", AllRefusals(Common::UpdateFriendBlockStateReply()), [&] {
    openTab(0);
    app->TapButtonCalling("OnBtnBlock");
    app->TapButtonCalling("OnBtnOK");
  });

  auto player = [&] {
    OpenPopup<PopupFriend>(friends);
    app->TapButtonCalling("OnBtnFind");
    Type("Tú");
    app->TapButtonCalling("OnBtnFind");
  };
  ExpectRefusalsExplained("UpdateFriendLikeStateRequest", AllRefusals(Common::UpdateFriendLikeStateReply()), [&] {
    OpenPopup<PopupPlayerInfo>(player);
    app->TapButtonCalling("OnBtnUpdateUserLike");
  });
  ExpectRefusalsExplained("SendMailRequest", AllRefusals(Common::SendMailReply()), [&] {
    OpenPopup<PopupPlayerInfo>(player);
    app->TapButtonCalling("OnBtnAddFriend");
  });
  ExpectRefusalsExplained("SendMailRequest", AllRefusals(Common::SendMailReply()), [&] {
    OpenPopup<PopupPlayerInfo>(player);
    app->TapButtonCalling("OnBtnMessage");
    Type("Chào bạn");
    app->TapButtonCalling("OnBtnSend");
  });
  Common::SendGoldGiftReply gift;
  gift.set_gift_type(2);
  ExpectRefusalsExplained("SendGoldGiftRequest", AllRefusals(gift), [&] {
    OpenPopup<PopupPlayerInfo>(player);
    app->TapButtonCalling("OnBtnGift");
    app->RunFor(0.6);
    app->finger.Tap(*PopupUtil::FindPopup<PopupSendGold>()->object.FindDescendant("goldButtonList")->Children()[0]);
    app->TapButtonCalling("OnBtnSend");
  });
  CloseAllPopups();

  auto invite = [&] {
    OpenPopup<PopupFriend>(friends);
    app->TapButtonCalling("OnBtnInviteFacebookFriend");
  };
  ExpectRefusalsExplained("EnterFacebookFriendInvitationRequest",
                          AllRefusals(Common::EnterFacebookFriendInvitationReply()), invite);
  OpenPopup<PopupInviteFacebookFriends>(invite);
  for (int invited : {3, 6}) {
    app->TapButtonCalling("OnBtnInvite");
    app->RunUntil("the answer", [&] {
      return AppDriver::Find("inviteCountText").Get<Label>()->text == Format(Translate("@Ui_InvitedToday"), invited);
    });
  }
  ExpectRefusalsExplained("RecvFacebookFriendInvitationRewardRequest",
                          AllRefusals(Common::RecvFacebookFriendInvitationRewardReply()),
                          [&] { app->TapButtonCalling("OnBtnGetReward"); });
}

TEST_F(RefusalTest, EachRefusalOfTheShopIsExplained) {
  StartAndSignIn();
  auto open = [&] { app->Tap("shop"); };
  ExpectRefusalsExplained("ConsumeRequest", AllRefusals(Common::ConsumeReply()), [&] {
    OpenPopup<PopupShop>(open);
    app->Tap("priceButton");
    app->Tap("btnOK");
  });
  ExpectRefusalsExplained("ChargeZirbelRequest", AllRefusals(Common::ChargeZirbelReply()), [&] {
    auto& shop = OpenPopup<PopupShop>(open);
    shop.SetZirbelOpen();
    AppDriver::Find("serialNumberInput").Get<TextInput>()->value = "42";
    AppDriver::Find("cardNumberInput").Get<TextInput>()->value = "secret";
    shop.OnBtnBuy();
  });
}

TEST_F(RefusalTest, EachRefusalOnTheWayToATableIsExplained) {
  StartAndSignIn();
  app->ReachChannels();
  auto enter = [&] {
    if (app->IsShown("createRoom")) app->Tap("backButton");
    app->RunUntil("the channels", AppDriver::FirstChannel);
    app->RunFor(1);
    app->finger.Tap(AppDriver::FirstChannel()->object);
  };
  ExpectRefusalsExplained("EnterChannelToS", AllRefusals(Common::EnterChannelToC()), enter);
  ExpectRefusalsExplained("AutoJoinRoomReq", WrapRefusals<Base::AutoJoinRoomRes>(Common::JoinRoomResult()), enter);
  ExpectRefusalsExplained("CreateRoomReq", WrapRefusals<Base::CreateRoomRes>(Common::CreateRoomResult()), [&] {
    OpenPopup<PopupCreateRoom>([&] { app->Tap("createRoom"); });
    app->Tap("btnOK");
  });
  CloseAllPopups();
  const Channel& channel = *FindChannel(portal.server.SessionOf(playerId)->location.channelId);
  const Room& room = portal.server.rooms->CreateRoom(channel, 0, channel.stakes.front(), 4, "");
  ExpectRefusalsExplained("JoinRoomReq", WrapRefusals<Base::JoinRoomRes>(Common::JoinRoomResult()),
                          [&] { LobbySceneManager::Instance()->ReqJoinRoom(room.Id(), ""); });
  ExpectRefusalsExplained("ExitChannelToS", AllRefusals(Common::ExitChannelToC()), [&] { app->Tap("backButton"); });
}

TEST_F(RefusalTest, EachRefusalOnTheWayToAGameIsExplained) {
  StartAndSignIn("AIO");
  app->ChooseGame(GameType::Tienlen);  // downloads its content
  auto channel = [&] {
    Object* card = nullptr;
    app->RunUntil("a channel", [&] {
      Stage::current->ForEach<AIOLobbyChannelItem>([&](AIOLobbyChannelItem& one) {
        if (!card && one.object.FindDescendant("playNow")->IsActive()) card = &one.object;
      });
      return card;
    });
    app->RunFor(1);
    app->finger.Tap(*card);
  };
  ExpectRefusalsExplained("EnterChannelToS", AllRefusals(Common::EnterChannelToC()), channel);
  Base::AutoJoinRoomRes found;
  found.set_resulttype(Base::JOIN);
  ExpectRefusalsExplained("AutoJoinRoomReq", WrapRefusals(Common::JoinRoomResult(), found), channel);
  ExpectRefusalsExplained("ExitLobbyReq", AllRefusals(Common::ExitLobbyRes()),
                          [&] { app->finger.Tap(*app->Find("gameTypeButtonsTienlen").Children()[2]); });
  app->Tap("backButton");
  ExpectRefusalsExplained("EnterLobbyReq", AllRefusals(Common::EnterLobbyRes()), [&] {
    app->RunFor(1);
    Stage::current->ForEach<AIOGameItem>([&](AIOGameItem& tile) {
      if (tile.GetGameType() == GameType::Tienlen) app->finger.Tap(*tile.object.FindDescendant("btnJoinGame"));
    });
  });
}

}  // namespace
}  // namespace plazio
