// Where gold comes from and where it rests. Each service stands in a file of its own; here is what they tell each
// other.
#pragma once
#include <span>

#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

// Of the house: a gift, a delivery, a bonus. It belongs into the transaction that writes down why.
void GrantGold(Server& server, int64_t account, int64_t gold, std::string_view reason);

// What he has had of one kind today, and when there may be more. Each day counts by itself, so a clock that was wrong
// for a while neither pays one twice nor takes one away.
struct DailyUsage {
  int times = 0;
  int64_t next = 0;
};
DailyUsage LoadDailyUsage(Server& server, int64_t account, std::string_view kind);
void SaveDailyUsage(Server& server, int64_t account, std::string_view kind, const DailyUsage& today);

// ---- the shop ----
struct Product {
  enum Goods { Gold, SilverSafe, PremiumSafe, Jar };
  int64_t id;
  Common::ShopEnum::ePayType payType;
  int64_t price;  // in VND, or in Zirbel
  Goods goods = Gold;
  int64_t gold = 0;
  int bonusPercent = 0;  // percent
  int image = 0;
  const char *vietnamese = "", *english = "";
  int rowType = 1;  // of the row that shows it: 1 a pack, 2 a subscription, 3 a ticket
  bool isFeatured = false;

  int64_t Total() const { return gold + gold * bonusPercent / 100; }
  int64_t PriceInVnd() const;
};
std::span<const Product> Products();
const Product* FindProduct(int64_t id);
Common::ShopProductInfo ToProductInfo(const Product& product, int order = 0);

// ---- the safe: both inside the caller's transaction, or after it ----
void UpgradeSafe(Server& server, int64_t account, Common::SafeMoneyInfo::eUpgradePackType grade);
int SafeTierOf(Server& server, int64_t account);
std::string EmailOf(Server& server, int64_t account);  // where a forgotten password is sent; empty: he has told none

// ---- VIP ----
struct VipBenefits {
  int64_t dailyGold, loginBonus, videoBonus, extraSafeCapacity;
};
int VipLevelOf(Server& server, int64_t account);
VipBenefits BenefitsOf(int vipLevel);
void AddVipPoints(Server& server, int64_t account, int64_t points);

// ---- missions: what players do, numbered as the client's texts are ----
enum class MissionGoal {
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
  MaubinhAce,
  MaubinhOutright,
  RummyFirst,
  RummyTake,
  RummyFewPoints,
  XitoFiveCards,
  XitoWinSevenCards,
  XitoAllIn,
  TienlenThreeOfSpades,
  TienlenBomb,
  TienlenFirst
};
void AddMissionProgress(Server& server, int64_t account, MissionGoal deed, int64_t times = 1);
void RecordPlayedHand(Server& server, int64_t account, int channelType, bool isWin);  // of any game

}  // namespace plazio
