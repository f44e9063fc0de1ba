#include "protocol/message.h"

#include <gtest/gtest.h>

#include <cmath>

// All schema files. This program does not build, or it aborts, if two of them declare the same name in one package.
#include "protocol/KimboRoomProto.pb.h"
#include "protocol/OverUnderMiniGameProto.pb.h"
#include "protocol/PlazioGameProto.pb.h"
#include "protocol/PlazioServerProto.pb.h"
#include "protocol/RoomCommonProto.pb.h"
#include "protocol/ServerProto.pb.h"
#include "protocol/TienLenRoomProto.pb.h"
#include "protocol/TuvoRoomProto.pb.h"
#include "protocol/XitoRoomProto.pb.h"
#include "protocol/base.pb.h"

namespace plazio {
namespace {

template <class M, class Fill> M MakeMessage(Fill fill) {
  M message;
  fill(message);
  return message;
}

std::string ToHex(std::string_view bytes) {
  std::string result;
  for (const unsigned char byte : bytes) {
    char digits[4];
    std::snprintf(digits, sizeof digits, "%02X ", byte);
    result += digits;
  }
  return result.substr(0, result.empty() ? 0 : result.size() - 1);
}

}  // namespace

TEST(Message, EachSchemaFileHasAllItsMessageTypes) {
  struct {
    const google::protobuf::Descriptor* anyTypeInFile;  // any message type of the file
    int expectedTypeCount;
  } const files[] = {
      {Common::LoginResult::descriptor(), 47},    {Common::EventInfoReply::descriptor(), 8},
      {Common::AuthInfo::descriptor(), 2},        {Common::EnterGameReq::descriptor(), 4},
      {Common::Card::descriptor(), 137},          {Aiocommon::AIOStartGameToS::descriptor(), 7},
      {Tienlen::RoomInfoReply::descriptor(), 19}, {Tienlen::BombInfo::descriptor(), 10},
      {Xito::RoomInfoReply::descriptor(), 24},    {Common::RoomInfoReply::descriptor(), 21},
      {Kimbo::RummyCard::descriptor(), 40},       {Overunder::GameRule::descriptor(), 42},
  };
  for (const auto& file : files) {
    EXPECT_EQ(file.anyTypeInFile->file()->message_type_count(), file.expectedTypeCount)
        << file.anyTypeInFile->file()->name();
  }
}

TEST(Message, TheWireNameDoesNotContainThePackage) {
  EXPECT_EQ(WireName<Common::JoinRoomInfo>(), WireName<Xito::JoinRoomInfo>());
}

TEST(Message, HasTheBytesThatTheServerExpects) {
  const std::pair<std::string, std::string> cases[] = {
      {MakeMessage<Common::UserLoginInfo>([](auto& m) {
         m.set_game_type(Common::TIENLEN);
         m.set_is_private_game(true);
       }).SerializeAsString(),
       "08 02 18 01"},
      {MakeMessage<Common::UserInfo>([](auto& m) { m.set_level(1.5); }).SerializeAsString(), "25 00 00 C0 3F"},
      {MakeMessage<Common::UserCurrencyInfo>([](auto& m) { m.set_game_money(1000000); }).SerializeAsString(),
       "10 C0 84 3D"},
      {MakeMessage<Common::UserCurrencyInfoReply>([](auto& m) { m.mutable_user_currency_info(); }).SerializeAsString(),
       "0A 00"},
      {MakeMessage<Common::SafeMoneyInfo::DefaultGrade>([](auto& m) { m.set_transaction_fee(5); }).SerializeAsString(),
       "30 05"},
      {MakeMessage<Xito::OpenCardToC>([](auto& m) {
         for (const int card : {3, 17, 40}) m.add_cards(card);
         m.set_timer_count(2);
       }).SerializeAsString(),
       "0A 03 03 11 28 10 02"},
      {MakeMessage<Kimbo::RummyCard>([](auto& m) {
         m.mutable_card()->set_cardrank(Common::ACE);
         m.mutable_card()->set_cardsuit(Common::SPADES);
         m.set_isstolencard(true);
       }).SerializeAsString(),
       "0A 04 08 01 10 01 10 01"},
      {MakeMessage<Kimbo::RummyMoneyChangeInfo>([](auto& m) { m.set_changeamount(-1000); }).SerializeAsString(),
       "10 98 F8 FF FF FF FF FF FF FF 01"},
      {MakeMessage<Overunder::MyBettingToS>([](auto& m) {
         m.set_bet_money(100000);
         m.set_choose(Overunder::OVER);
         m.set_service_id(Overunder::OVER_UNDER_V2);
       }).SerializeAsString(),
       "08 A0 8D 06 10 01 18 01"},
  };
  for (const auto& [bytes, expectedHex] : cases) EXPECT_EQ(ToHex(bytes), expectedHex);
}

TEST(Message, ParsingDropsUnknownFields) {
  const std::string bytes = MakeMessage<Base::Header>([](auto& m) { m.set_msg_name("Ping"); }).SerializeAsString();
  const std::string unknownField = "\xa0\x06\x01";  // field 100 with the value 1
  EXPECT_EQ(Parse<Base::Header>(bytes + unknownField).SerializeAsString(), bytes);
  const std::string textAsBodySize = "\x0a\x01x";  // The field body_size is a number, so text in it counts as unknown.
  EXPECT_EQ(Parse<Base::Header>(bytes + textAsBodySize).SerializeAsString(), bytes);

  // The unknown field can also be at the end of a nested message, which begins with 0x0a and its length.
  const std::string nickname = "\x1a\x03Lan";
  Common::UserInfoReply reply;
  reply.mutable_user_info()->set_nickname("Lan");
  EXPECT_EQ(Parse<Common::UserInfoReply>("\x0a\x08" + nickname + unknownField).SerializeAsString(),
            reply.SerializeAsString());
  const std::string emptyMail("\x0a\x00", 2);
  Common::MailBoxReply twoEmptyMails;
  twoEmptyMails.add_mail_infos();
  twoEmptyMails.add_mail_infos();
  EXPECT_TRUE(Equals(Parse<Common::MailBoxReply>(emptyMail + "\x0a\x03" + unknownField), twoEmptyMails));
}

TEST(Message, ParsingRejectsInvalidMessages) {
  const std::string bytes = MakeMessage<Base::Header>([](auto& m) { m.set_msg_name("Ping"); }).SerializeAsString();
  const std::string incompleteBytes = bytes.substr(0, 3);
  EXPECT_THROW(Parse<Base::Header>(incompleteBytes), ParseError);
  const std::string invalidUtf8AsName = "\x12\x01\xff";
  EXPECT_THROW(Parse<Base::Header>(invalidUtf8AsName), ParseError);
}

TEST(Message, IsComparedByValue) {
  Common::RoomPlayerInfo player;
  player.set_nickname("Lan");
  player.add_hand_cards(3);
  player.add_hand_cards(5);
  const std::pair<const char*, void (*)(Common::RoomPlayerInfo&)> changes[] = {
      {"another letter case", [](auto& m) { m.set_nickname("lan"); }},
      {"another order", [](auto& m) { m.mutable_hand_cards()->SwapElements(0, 1); }},
      {"one element more", [](auto& m) { m.add_hand_cards(5); }},
      {"an empty nested message instead of a missing one", [](auto& m) { m.mutable_handstrength_info(); }},
      {"NaN instead of 0", [](auto& m) { m.set_level(NAN); }},
  };
  EXPECT_TRUE(Equals(player, Common::RoomPlayerInfo(player)));
  for (const auto& [what, change] : changes) {
    Common::RoomPlayerInfo other = player;
    change(other);
    EXPECT_FALSE(Equals(player, other)) << what;
  }
  EXPECT_FALSE(Equals(Common::EnterAppReq(), Common::ExitLobbyReq()));
}

TEST(Message, PrintsAsJson) {
  EXPECT_EQ(ToLogText(Common::EnterAppReq()), "{ }");
  EXPECT_EQ(ToLogText(MakeMessage<Common::LoginResult>([](auto& m) {
              m.set_ret_code(Common::LoginResult::RET_BANNED);
              m.set_reason("\"Cấm\"\n");
              m.mutable_location_info()->set_roomno(-7);
            })),
            R"({ "retCode": "RET_BANNED", "reason": "\"Cấm\"\u000a", "locationInfo": { "roomNo": -7 } })");
  EXPECT_EQ(ToLogText(MakeMessage<Common::EventLoginBonusNoti>([](auto& m) {
              m.add_rewards(10000000000);
              m.add_rewards(5);
              m.set_show_popup(true);
            })),
            R"({ "rewards": [ "10000000000", "5" ], "showPopup": true })");
  EXPECT_EQ(ToLogText(MakeMessage<Common::UserInfo>([](auto& m) {
              m.set_level(12.75);
              m.set_game_type(static_cast<Common::GameType>(9));
            })),
            R"({ "level": 12.75, "gameType": 9 })");
}

TEST(Message, PrintsNoSecrets) {
  const std::string texts[] = {
      ToLogText(MakeMessage<Common::UpdateSafeMoneyPasswordRequest>([](auto& m) {
        m.set_currentpassword("secret");
        m.set_newpassword("secret");
        m.set_newpassword_check("secret");
      })),
      ToLogText(MakeMessage<Common::ChargeZirbelRequest>([](auto& m) {
        m.set_card_serial("secret");
        m.set_card_pin_code("secret");
      })),
      ToLogText(MakeMessage<Common::RoomInfoReply>([](auto& m) { m.mutable_room_info()->set_password("secret"); })),
      ToLogText(MakeMessage<Common::GeneralMsgToS>([](auto& m) { m.set_payload("secret"); })),
      ToLogText(MakeMessage<Common::EnterGameRes>([](auto& m) { m.add_user_info_list()->set_photo_auth("secret"); })),
      ToLogText(MakeMessage<Common::AuthInfo>([](auto& m) { m.set_auth_info("secret"); })),
  };
  for (const std::string& text : texts) {
    EXPECT_EQ(text.find("secret"), text.npos) << text;
    EXPECT_NE(text.find("***"), text.npos) << text;
  }
  EXPECT_EQ(texts[0], R"({ "CurrentPassword": "***", "newPassword": "***", "newPasswordCheck": "***" })");
}

TEST(Message, EnumValuesHaveReadableNames) {
  const std::pair<std::string, std::string> cases[] = {
      {PascalCaseEnumName(Common::LoginResult::RET_OK), "RetOk"},
      {PascalCaseEnumName(Common::TIENLEN_1_1), "Tienlen11"},
      {PascalCaseEnumName(Common::ShopEnum::ePayType_VND_CARD), "VndCard"},
      {PascalCaseEnumName(Common::DeviceInfo::DEVICE_TYPE_NONE), "None"},
      {PascalCaseEnumName(Common::MB_PLAYER_STATE_NONE), "None"},
      {PascalCaseEnumName(Common::ChannelInfo::CHANNEL_FRIEND), "ChannelFriend"},
      {PascalCaseEnumName(Common::NONE_CARDRANK), "NoneCardrank"},
      {PascalCaseEnumName(Common::ROOM_STATE_NONE), "RoomStateNone"},  // the prefix is not the enum's name, eRoomState
      {PascalCaseEnumName(Kimbo::PERFECT_RUMMY), "PerfectRummy"},
      {PascalCaseEnumName(static_cast<Common::GameType>(-3)), "-3"},
  };
  for (const auto& [name, expected] : cases) EXPECT_EQ(name, expected);
}

}  // namespace plazio
