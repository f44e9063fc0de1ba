#include "core/my_info.h"

#include "core/options.h"
#include "core/testing.h"
#include "engine/services/device.h"

namespace plazio {
namespace {

TEST_SCENE(AScreenWithoutAServerShowsAnExamplePlayer) {
  MyInfo me;
  EXPECT_EQ(me.UserID(), "Player");
  EXPECT_GE(me.GameMoney(), 1'000'000);
  EXPECT_EQ(me.GetGoldBoxMaxGold(), 200'000'000);
}

TEST_SCENE(OnlyTheServerCreatesBalances) {
  MyInfo me;
  me.SetUserInfo({});
  me.SetSafeMoneyLocally(5);
  EXPECT_FALSE(me.GetUserInfo()->has_currency_info());
}

TEST_SCENE(AnUpdateKeepsTheBalancesThatItDoesNotContain) {
  MyInfo me;
  Common::UserInfo info;
  info.mutable_currency_info()->set_safe_money(900);
  me.SetUserInfo(info);

  Common::UserCurrencyInfo update;
  update.set_game_money(70);
  me.UpdateUserCurrencyInfo(update);
  EXPECT_EQ(me.GameMoney(), 70);
  EXPECT_EQ(me.SafeMoney(), 900) << "an update of the player's gold changed the gold in the safe";
  info.clear_currency_info();
  me.SetUserInfo(info);
  EXPECT_EQ(me.GameMoney(), 70) << "a record without balances changed the balance";
}

TEST_SCENE(ThePlayerCanClearTheirComment) {
  MyInfo me;
  Common::UserInfo info;
  info.set_comment("Chào bạn!");
  me.SetUserInfo(info);
  me.SetCommentLocally("");
  EXPECT_TRUE(me.Comment().empty());
}

TEST_SCENE(PhotosAreAlwaysDownloadedIfTheNetworkCostsNothing) {
  MyInfo me;
  photosOnMobileDataOption.Set(false);
  Device::networkOverride = NetworkKind::Mobile;
  EXPECT_FALSE(me.IsDownloadPhoto());
  Device::networkOverride = NetworkKind::WifiOrCable;
  EXPECT_TRUE(me.IsDownloadPhoto());
}

}  // namespace
}  // namespace plazio
