// Declarations for the services that handle gold: rewards, shop, safe, VIP and missions. Each service is implemented in
// a file of its own.
#pragma once
#include <span>

#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

// Gives the player gold from the house: a gift, a purchase or a bonus. Call it in the transaction that records what the
// gold is for, so that neither is saved without the other.
void GrantGold(Server& server, int64_t account, int64_t gold, std::string_view reason);

// How often a player has received one kind of reward today. Each day is stored separately, so a clock that was wrong
// for a while neither pays a reward twice nor withholds one.
struct DailyRewardUsage {
  int times = 0;
  int64_t nextAvailableAt = 0;  // when the next one is available; ms since 1970
};
DailyRewardUsage LoadDailyRewardUsage(Server& server, int64_t account, std::string_view kind);
void SaveDailyRewardUsage(Server& server, int64_t account, std::string_view kind, const DailyRewardUsage& today);

// ---- the shop ----
struct Product {
  enum Goods { Gold, SilverSafe, PremiumSafe, GoldJar };
  int64_t id;
  Common::ShopEnum::ePayType payType;
  int64_t price;  // in Zirbel for ePayType_ZIRBEL, else in VND
  Goods goods = Gold;
  int64_t gold = 0;
  int bonusPercent = 0;
  int imageId = 0;
  const char *vietnameseName = "", *englishName = "";
  int rowType = 1;  // how the shop's list shows it: 1 pack, 2 subscription, 3 ticket
  bool isFeatured = false;

  int64_t GoldWithBonus() const { return gold + gold * bonusPercent / 100; }
  int64_t PriceInVnd() const;
};
std::span<const Product> Products();
const Product* FindProduct(int64_t id);
Common::ShopProductInfo ToProductInfo(const Product& product, int order = 0);

// ---- the safe ----
// Adds 30 days of the tier. It can be called inside a transaction: the player is notified after it.
void UpgradeSafe(Server& server, int64_t account, Common::SafeMoneyInfo::eUpgradePackType grade);
int SafeTierOf(Server& server, int64_t account);
// Where a new safe password is sent if the player has forgotten theirs. Empty if they have given no address.
std::string EmailOf(Server& server, int64_t account);

// ---- VIP ----
struct VipBenefits {
  int64_t dailyGold, loginBonus, videoBonus, extraSafeCapacity;
};
int VipLevelOf(Server& server, int64_t account);
VipBenefits VipBenefitsOf(int vipLevel);
void AddVipPoints(Server& server, int64_t account, int64_t points);

// ---- missions ----
enum class MissionGoal {  // numbered like the client's texts
  WinAnyGame = 1,
  PlayAnyGame,
  ExchangeGold,
  WatchVideo,
  LevelUp,
  OwnGold,
  WinStreet,
  WinFree,
  WinAmateur,
  WinPro,
  WinOpen,
  WinAnyChannel,
  SendGift,
  ReceiveGift,
  MakeFriend,
  MaubinhThreeHands,
  MaubinhHaveAce,
  MaubinhOutrightWin,
  RummyFirstPlace,
  RummyStealCard,
  RummyFewPoints,
  XitoPlayFiveCards,
  XitoWinSevenCards,
  XitoAllIn,
  TienlenWinWithThreeOfSpades,
  TienlenBomb,
  TienlenFirstPlace
};
void AddMissionProgress(Server& server, int64_t account, MissionGoal deed, int64_t times = 1);
// Counts a finished hand of any game for the player's missions and level.
void RecordPlayedHand(Server& server, int64_t account, int channelType, bool isWin);

}  // namespace plazio
