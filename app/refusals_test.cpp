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

using Answers = std::vector<std::shared_ptr<const Message>>;
using google::protobuf::FieldDescriptor;

const FieldDescriptor& CodeOf(const Message& answer) {
  for (const char* name : {"ret_code", "result", "res", "status"}) {
    if (auto* field = answer.GetDescriptor()->FindFieldByName(name)) return *field;
  }
  throw std::logic_error(WireName(answer) + " has no code");
}

Answers EachNo(const Message& answer) {
  static const std::set<std::string> yes{"SUCCESS", "RET_OK", "OK", "CREATE_PASSWORD"};
  const FieldDescriptor& code = CodeOf(answer);
  std::vector<int> numbers;
  if (auto* type = code.enum_type()) {
    for (int i = 0; i < type->value_count(); ++i) {
      if (!yes.contains(type->value(i)->name())) numbers.push_back(type->value(i)->number());
    }
  } else {
    for (int number = 1; number <= 6; ++number) numbers.push_back(number);
  }
  Answers all;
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

template <class M> Answers InAnswer(const Message& result, M answer = {}) {  // refusals inside a reply about a room
  Answers all;
  for (auto& no : EachNo(result)) {
    auto whole = std::make_shared<M>(answer);
    whole->set_result_code(Base::FALSE);
    *whole->add_payload() = ToPayloadEntry(Packet(*no));
    all.push_back(whole);
  }
  return all;
}

template <class M> Answers Only(const M& answer) { return {std::make_shared<M>(answer)}; }

struct RefusalTest : testing::Test, AppWithPortal {
  void Start(const std::string& game = "Tienlen") {
    app = StartApp(game);
    app->SignInAsGuest("Minh Anh");
    minh = Relationships(portal.server).FindByNickname("Minh Anh")->id;
    Account account = portal.server.accounts.Find(minh).value();
    account.level = 12;
    portal.server.accounts.Save(account);
    portal.SetGold(minh, 10'000'000);
    Relationships(portal.server).Add(minh, Relationships::Friend, lan);
    app->ReachLobby("lobby");
  }

  // ---- what the player reads
  static std::string Told() {
    std::string all;
    Stage::current->ForEach<PopupMessage>(
        [&](PopupMessage& popup) { all += popup.object.FindDescendant("message")->Get<Label>()->text + '\n'; });
    Stage::current->ForEach<NoticeZelto>([&](NoticeZelto& notice) {
      if (auto* text = notice.object.GetInChildren<Label>()) all += text->text + '\n';
    });
    return all;
  }

  int CountAsked(const std::string& request) {
    const std::string begin = "> " + request + ' ';
    return int(std::ranges::count_if(portal.Trace(), [&](auto& line) { return line.starts_with(begin); }));
  }
  template <class Holds> bool Until(Holds holds, double seconds = 8) {
    for (const double end = RealTime() + seconds; RealTime() < end; app->RunFrame()) {
      if (holds()) return true;
    }
    return false;
  }
  void Refuse(const std::string& request, const Answers& answers, const std::function<void()>& ask) {
    for (auto& answer : answers) {
      SCOPED_TRACE(request + ": " + WireName(*answer) + ' ' + ToLogText(*answer));
      const int64_t gold = portal.server.accounts.Find(minh)->gold;
      const int asked = CountAsked(request);
      portal.Fail({.kind = "answer", .name = request, .answer = answer});
      ask();
      ASSERT_TRUE(Until([&] { return CountAsked(request) > asked; })) << "the request was not sent";
      EXPECT_TRUE(Until([] { return !Told().empty(); }, 4)) << "the player is not told the reason";
      app->RunFor(0.6);
      Stage::current->ForEach<Label>([](Label& label) { EXPECT_TRUE(IsReadableText(label.text)) << label.text; });
      while (AppDriver::TopMessage()) {
        app->finger.Tap(*AppDriver::TopMessage()->object.FindDescendant("btnOK"));
        app->RunFor(0.6);
      }
      EXPECT_TRUE(Until([] { return !AppDriver::IsBusy(); })) << "the overlay still blocks the screen";
      EXPECT_TRUE(Until([&] { return MyInfo::Instance().GameMoney() == gold; })) << MyInfo::Instance().GameMoney();
    }
  }

  // ---- what the player does
  template <class Popup> Popup& Open(const std::function<void()>& way) {
    if (!PopupUtil::FindPopup<Popup>()) way();
    app->Wait("a popup", [] { return PopupUtil::FindPopup<Popup>(); });
    app->RunFor(0.6);
    app->Wait("what it shows", [] { return !AppDriver::IsBusy(); });  // until then, the overlay takes every tap
    return *PopupUtil::FindPopup<Popup>();
  }
  void CloseAll() {
    while (PopupUtil::FindPopup<PopupBase>()) {
      PopupManager::Instance()->HideHighestOne();
      app->RunFor(0.6);
    }
  }
  void Type(const std::string& text) {
    app->Wait("a field", [] { return TextInput::Focused(); });
    TextInput::Focused()->Type(text);
    app->RunFor(0.2);
  }
  static void PressKeys(Component& popup, int count) {
    for (int key = 0; key < count; ++key) popup.object.Get<PinPad>()->Press(key % 6 + 1);
  }

  int64_t lan = portal.MakeAccount("Lan"), tu = portal.MakeAccount("Tú"), minh = 0;
  std::unique_ptr<AppDriver> app;
};

TEST_F(RefusalTest, EachRefusedRewardIsExplained) {
  Start();
  app->finger.Tap(*AppDriver::Find("tienlen").FindDescendant("play"));
  Refuse("FreeGoldToS", EachNo(Common::FreeGoldToC()), [&] { app->Tap("gameButton"); });

  Common::SendGoldGiftReply gift;
  gift.set_gift_type(1);
  Refuse("SendGoldGiftRequest", EachNo(gift), [&] { app->TapButtonOf("OnBtnSendGold"); });

  Mailboxes(portal.server).SendMail(minh, {.gold = 5'000, .reason = "VIDEO"});
  LobbyGoldTabs::Instance()->OnBtnGiftBoxTab();
  Refuse("ReceiveMailItemRequest", Only(Common::ReceiveMailItemReply()), [&] { app->Tap("receive"); });

  AddMissionProgress(portal.server, minh, MissionGoal::WinAnyGame, 5);
  auto missions = [&] { app->Tap("mission"); };
  Refuse("ClaimPlazioMissionBonusRequest", EachNo(Common::ClaimPlazioMissionBonusResponse()), [&] {
    Open<PopupMission>(missions);
    app->TapButtonOf("BtnClaim");
  });
  Common::ClaimMultiPlazioMissionBonusResponse all;
  all.add_claimed_missions();
  Refuse("ClaimMultiPlazioMissionBonusRequest", EachNo(all), [&] {
    Open<PopupMission>(missions);
    app->Tap("GoClaimAll");
  });
}

TEST_F(RefusalTest, EachRefusalOfTheSafeIsExplained) {
  Start();
  auto enter = [&] { app->Tap("safe"); };
  Refuse("EnterSafeMoneyServiceRequest", EachNo(Common::EnterSafeMoneyServiceReply()), enter);
  auto create = [&] {
    auto& popup = Open<PopupSafePassword>(enter);
    PressKeys(popup, 12);
    popup.OnBtnOK();
  };
  Refuse("CreateSafeMoneyServicePasswordRequest", EachNo(Common::CreateSafeMoneyServicePasswordReply()), create);
  create();
  app->Wait("its notice", [] { return AppDriver::TopMessage(); });
  app->Tap("btnOK");

  auto move = [&] {
    auto& safe = Open<PopupSafe>(enter);
    safe.SetTransferAmount(50'000);
    app->Tap("btnMoney");
    Open<PopupSafeConfirm>([] {}).OnBtnOK();
  };
  Refuse("UpdateSafeMoneyRequest", EachNo(Common::UpdateSafeMoneyReply()), move);
  auto change = [&] {
    auto& popup = Open<PopupSafeChangePassword>([&] { app->TapButtonOf("OnBtnChangePassword"); });
    popup.object.ForEachInChildren<PinField>([](PinField& field) { field.value = "123456"; });
    popup.OnBtnOK();
  };
  Refuse("UpdateSafeMoneyPasswordRequest", EachNo(Common::UpdateSafeMoneyPasswordReply()), change);
  CloseAll();

  auto check = [&] {
    auto& popup = Open<PopupSafePassword>(enter);
    PressKeys(popup, 6);
    popup.OnBtnOK();
  };
  Refuse("CheckSafeMoneyServicePasswordRequest", EachNo(Common::CheckSafeMoneyServicePasswordReply()), check);
  auto forget = [&] {
    Open<PopupSafeForgotPassword>([&] {
      Open<PopupSafePassword>(enter);
      app->TapButtonOf("OnBtnForgotPassword");
    });
    AppDriver::Find("inputEmail").Get<TextInput>()->value = "minh@anh.vn";
    PopupUtil::FindPopup<PopupSafeForgotPassword>()->OnBtnOK();
  };
  Refuse("FindSafeMoneyPasswordRequest", EachNo(Common::FindSafeMoneyPasswordReply()), forget);
}

TEST_F(RefusalTest, EachRefusalAboutFriendsIsExplained) {
  Start();
  Mailboxes(portal.server).SendMail(minh, {.category = Common::MailInfo::FRIEND_REQUEST, .sender = tu});
  auto friends = [&] { app->Tap("friends"); };
  auto openTab = [&](int tab) {
    auto& popup = Open<PopupFriend>(friends);
    app->finger.Tap(*popup.object.FindDescendant("tabs")->Children()[tab]);
    app->RunFor(1);
  };
  Refuse("AddGameFriendRequest", EachNo(Common::AddGameFriendReply()), [&] {
    openTab(1);
    app->TapButtonOf("OnBtnAccept");
  });
  Refuse("DeleteMailRequest", Only(Common::DeleteMailReply()), [&] { app->TapButtonOf("OnBtnRefuse"); });
  Refuse("UpdateFriendBlockStateRequest", EachNo(Common::UpdateFriendBlockStateReply()), [&] {
    openTab(0);
    app->TapButtonOf("OnBtnBlock");
    app->TapButtonOf("OnBtnOK");
  });

  auto player = [&] {
    Open<PopupFriend>(friends);
    app->TapButtonOf("OnBtnFind");
    Type("Tú");
    app->TapButtonOf("OnBtnFind");
  };
  Refuse("UpdateFriendLikeStateRequest", EachNo(Common::UpdateFriendLikeStateReply()), [&] {
    Open<PopupPlayerInfo>(player);
    app->TapButtonOf("OnBtnUpdateUserLike");
  });
  Refuse("SendMailRequest", EachNo(Common::SendMailReply()), [&] {
    Open<PopupPlayerInfo>(player);
    app->TapButtonOf("OnBtnAddFriend");
  });
  Refuse("SendMailRequest", EachNo(Common::SendMailReply()), [&] {
    Open<PopupPlayerInfo>(player);
    app->TapButtonOf("OnBtnMessage");
    Type("Chào bạn");
    app->TapButtonOf("OnBtnSend");
  });
  Common::SendGoldGiftReply gift;
  gift.set_gift_type(2);
  Refuse("SendGoldGiftRequest", EachNo(gift), [&] {
    Open<PopupPlayerInfo>(player);
    app->TapButtonOf("OnBtnGift");
    app->RunFor(0.6);
    app->finger.Tap(*PopupUtil::FindPopup<PopupSendGold>()->object.FindDescendant("goldButtonList")->Children()[0]);
    app->TapButtonOf("OnBtnSend");
  });
  CloseAll();

  auto invite = [&] {
    Open<PopupFriend>(friends);
    app->TapButtonOf("OnBtnInviteFacebookFriend");
  };
  Refuse("EnterFacebookFriendInvitationRequest", EachNo(Common::EnterFacebookFriendInvitationReply()), invite);
  Open<PopupInviteFacebookFriends>(invite);
  for (int invited : {3, 6}) {
    app->TapButtonOf("OnBtnInvite");
    app->Wait("the answer", [&] {
      return AppDriver::Find("inviteCountText").Get<Label>()->text == Format(Translate("@Ui_InvitedToday"), invited);
    });
  }
  Refuse("RecvFacebookFriendInvitationRewardRequest", EachNo(Common::RecvFacebookFriendInvitationRewardReply()),
         [&] { app->TapButtonOf("OnBtnGetReward"); });
}

TEST_F(RefusalTest, EachRefusalOfTheShopIsExplained) {
  Start();
  auto open = [&] { app->Tap("shop"); };
  Refuse("ConsumeRequest", EachNo(Common::ConsumeReply()), [&] {
    Open<PopupShop>(open);
    app->Tap("priceButton");
    app->Tap("btnOK");
  });
  Refuse("ChargeZirbelRequest", EachNo(Common::ChargeZirbelReply()), [&] {
    auto& shop = Open<PopupShop>(open);
    shop.SetZirbelOpen();
    AppDriver::Find("serialNumberInput").Get<TextInput>()->value = "42";
    AppDriver::Find("cardNumberInput").Get<TextInput>()->value = "secret";
    shop.OnBtnBuy();
  });
}

TEST_F(RefusalTest, EachRefusalOnTheWayToATableIsExplained) {
  Start();
  app->ReachChannels();
  auto enter = [&] {
    if (app->IsShown("createRoom")) app->Tap("backButton");
    app->Wait("the channels", AppDriver::FirstChannel);
    app->RunFor(1);
    app->finger.Tap(AppDriver::FirstChannel()->object);
  };
  Refuse("EnterChannelToS", EachNo(Common::EnterChannelToC()), enter);
  Refuse("AutoJoinRoomReq", InAnswer<Base::AutoJoinRoomRes>(Common::JoinRoomResult()), enter);
  Refuse("CreateRoomReq", InAnswer<Base::CreateRoomRes>(Common::CreateRoomResult()), [&] {
    Open<PopupCreateRoom>([&] { app->Tap("createRoom"); });
    app->Tap("btnOK");
  });
  CloseAll();
  const Channel& channel = *FindChannel(portal.server.SessionOf(minh)->location.channelId);
  const Room& room = portal.server.rooms->Make(channel, 0, channel.stakes.front(), 4, "");
  Refuse("JoinRoomReq", InAnswer<Base::JoinRoomRes>(Common::JoinRoomResult()),
         [&] { LobbySceneManager::Instance()->ReqJoinRoom(room.Id(), ""); });
  Refuse("ExitChannelToS", EachNo(Common::ExitChannelToC()), [&] { app->Tap("backButton"); });
}

TEST_F(RefusalTest, EachRefusalOnTheWayToAGameIsExplained) {
  Start("AIO");
  app->ChooseGame(GameType::Tienlen);  // downloads its content
  auto channel = [&] {
    Object* card = nullptr;
    app->Wait("a channel", [&] {
      Stage::current->ForEach<AIOLobbyChannelItem>([&](AIOLobbyChannelItem& one) {
        if (!card && one.object.FindDescendant("playNow")->IsActive()) card = &one.object;
      });
      return card;
    });
    app->RunFor(1);
    app->finger.Tap(*card);
  };
  Refuse("EnterChannelToS", EachNo(Common::EnterChannelToC()), channel);
  Base::AutoJoinRoomRes found;
  found.set_resulttype(Base::JOIN);
  Refuse("AutoJoinRoomReq", InAnswer(Common::JoinRoomResult(), found), channel);
  Refuse("ExitLobbyReq", EachNo(Common::ExitLobbyRes()),
         [&] { app->finger.Tap(*app->Find("gameTypeButtonsTienlen").Children()[2]); });
  app->Tap("backButton");
  Refuse("EnterLobbyReq", EachNo(Common::EnterLobbyRes()), [&] {
    app->RunFor(1);
    Stage::current->ForEach<AIOGameItem>([&](AIOGameItem& tile) {
      if (tile.GetGameType() == GameType::Tienlen) app->finger.Tap(*tile.object.FindDescendant("btnJoinGame"));
    });
  });
}

}  // namespace
}  // namespace plazio
