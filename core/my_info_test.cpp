#include "core/my_info.h"

#include "core/testing.h"
#include "engine/services/device.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

TEST_SCENE(WhatIsKnownOfThePlayer) {
  MyInfo me;
  EXPECT_EQ(me.UserID(), "Player") << "a screen can be tried without a server";
  EXPECT_GE(me.GameMoney(), 1'000'000);
  EXPECT_EQ(me.GetGoldBoxMaxGold(), 200'000'000);

  Common::UserInfo info;
  info.set_comment("Chào bạn!");
  me.SetUserInfo(info);
  me.SetSafeMoney(5);
  EXPECT_FALSE(me.GetUserInfo()->has_currency_info()) << "nothing is known of a safe";
  info.mutable_currency_info()->set_safe_money(900);
  me.SetUserInfo(info);

  Common::UserCurrencyInfo news;
  news.set_game_money(70);
  me.UpdateUserCurrencyInfo(news);
  EXPECT_EQ(me.GameMoney(), 70);
  EXPECT_EQ(me.SafeMoney(), 900) << "news of the wallet say nothing of the safe";
  info.clear_currency_info();
  me.SetUserInfo(info);
  EXPECT_EQ(me.GameMoney(), 70) << "a record without balances says nothing of them";
  me.SetComment("");
  EXPECT_TRUE(me.Comment().empty()) << "he may take back what he said of himself";

  PlayerPrefs::Set("Option_DownloadPhoto", 0);
  Device::networkOverride = NetworkKind::Mobile;
  EXPECT_FALSE(me.IsDownloadPhoto());
  Device::networkOverride = NetworkKind::Local;
  EXPECT_TRUE(me.IsDownloadPhoto());
}

}  // namespace
}  // namespace plazio
