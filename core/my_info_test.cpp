#include "core/my_info.h"

#include "core/testing.h"
#include "engine/services/device.h"
#include "toolkit/preferences.h"

namespace plazio {
namespace {

TEST_SCENE(AnUpdateKeepsTheBalancesThatItDoesNotMention) {
  MyInfo me;
  EXPECT_EQ(me.UserID(), "Player") << "a scene that is tried without a server has no player";
  EXPECT_GE(me.GameMoney(), 1'000'000);
  EXPECT_EQ(me.GetGoldBoxMaxGold(), 200'000'000);

  Common::UserInfo info;
  info.set_comment("Chào bạn!");
  me.SetUserInfo(info);
  me.SetSafeMoney(5);
  EXPECT_FALSE(me.GetUserInfo()->has_currency_info())
      << "setting the safe's money created balances that the server never sent";
  info.mutable_currency_info()->set_safe_money(900);
  me.SetUserInfo(info);

  Common::UserCurrencyInfo news;
  news.set_game_money(70);
  me.UpdateUserCurrencyInfo(news);
  EXPECT_EQ(me.GameMoney(), 70);
  EXPECT_EQ(me.SafeMoney(), 900) << "an update of the wallet changed the safe";
  info.clear_currency_info();
  me.SetUserInfo(info);
  EXPECT_EQ(me.GameMoney(), 70) << "a record without balances changed the balance";
  me.SetComment("");
  EXPECT_TRUE(me.Comment().empty()) << "the player cannot clear their comment";

  PlayerPrefs::Set("Option_DownloadPhoto", 0);
  Device::networkOverride = NetworkKind::Mobile;
  EXPECT_FALSE(me.IsDownloadPhoto());
  Device::networkOverride = NetworkKind::Local;
  EXPECT_TRUE(me.IsDownloadPhoto());
}

}  // namespace
}  // namespace plazio
