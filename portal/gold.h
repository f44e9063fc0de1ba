// Declarations for the services that handle gold: rewards, shop, safe, VIP and missions. Each service is implemented in
// a file of its own.
#pragma once
#include <span>

#include "portal/server.h"
#include "protocol/PlazioGameProto.pb.h"

namespace plazio {

// Pays gold from the portal to a player, for example a bonus or a purchase. Call it in the transaction that records
// what the gold is for, so that neither is saved without the other. Does not send the new balance to the client.
void GrantGoldSilently(Server& server, int64_t account, int64_t gold, std::string_view reason);

// How often a player received one kind of reward today, such as "free gold". Each day is stored separately. So if the
// server's clock is corrected, players neither get a reward twice nor miss one.
struct DailyRewardUsage {
  int timesToday = 0;
  int64_t nextAvailableAtMs = 0;  // since 1970
};
DailyRewardUsage LoadDailyRewardUsage(Server& server, int64_t account, std::string_view kind);
void SaveDailyRewardUsage(Server& server, int64_t account, std::string_view kind, const DailyRewardUsage& usage);

// ---- the shop ----
struct Product {
  enum Goods {
    Gold,
    SilverSafe,   // for 30 days
    PremiumSafe,  // for 30 days
    GoldJar       // the gold that the player lost at tables
  };
  int64_t id;
  Common::ShopEnum::ePayType payType;  // ePayType_DOLLAR_CARD: at the phone's store
  int64_t price;                       // in Zirbel for ePayType_ZIRBEL, otherwise in VND
  Goods goods = Gold;
  int64_t baseGold = 0;  // without the bonus; for the gold jar, the size of the full jar
  int bonusPercent = 0;
  int imageId = 0;  // the client's number for the picture
  const char *vietnameseName = "", *englishName = "";
  int shopRowType = 1;      // how the shop's list shows the product: 1 pack, 2 subscription, 3 ticket
  bool isFeatured = false;  // in the list of featured packs, with the text "Best value"

  int64_t GoldWithBonus() const { return baseGold + baseGold * bonusPercent / 100; }
  int64_t PriceInVnd() const;
};
std::span<const Product> Products();
const Product* FindProduct(int64_t id);
// The client sorts the shop's list by `shopListPosition`.
Common::ShopProductInfo ToProductInfo(const Product& product, int shopListPosition = 0);

// ---- the safe ----
// Adds 30 days of the tier. If the player has a higher tier, they keep it, for at least 30 days from now. The player is
// notified later, so the function can be called inside a transaction.
void GrantSafeTierMonth(Server& server, int64_t account, Common::SafeMoneyInfo::eUpgradePackType tier);
// Returns FREE if the player bought none. An expired tier counts until the player is in the lobby.
Common::SafeMoneyInfo::eUpgradePackType SafeTierOf(Server& server, int64_t account);
// Returns the address to which a new safe password is sent, or an empty string if the player entered none.
std::string EmailOf(Server& server, int64_t account);

// ---- VIP ----
struct VipBenefits {  // amounts of gold
  int64_t dailyGold, extraGoldPerLoginBonus, extraGoldPerVideoReward, extraSafeCapacity;
};
// Returns 0 if the player has no VIP level. An expired level drops by one when the player next enters the app or a
// lobby.
int VipLevelOf(Server& server, int64_t account);
VipBenefits VipBenefitsOf(int vipLevel);
// If the points suffice, raises the level and pays its gift of gold. Does not send the new balance.
void AddVipPointsAndRewards(Server& server, int64_t account, int64_t points);

// ---- missions ----
// Numbered like the client's texts. No mission uses the goals marked "not counted".
enum class MissionGoal {
  WinAnyGame = 1,
  PlayAnyGame,
  BuyGold,  // in the shop; the amount is counted
  WatchVideo,
  ReachLevel,  // read from the account; AddMissionProgress has no effect
  OwnGold,     // read from the account, without the safe; AddMissionProgress has no effect
  WinInStreetChannel,
  WinInFreeChannel,
  WinInAmateurChannel,
  WinInProChannel,
  WinInOpenChannel,
  WinInAnyChannel,  // counts the same as WinAnyGame
  SendGift,
  ReceiveGift,  // not counted
  MakeFriend,
  MaubinhWinAllThreeHands,  // not counted
  MaubinhHaveAce,           // not counted
  MaubinhOutrightWin,
  RummyFirstPlace,
  RummyTakeDiscard,
  RummyFewPoints,          // fewer than ten points in the hand at the end
  XitoPlayInFiveCardRoom,  // also counts if the player folds
  XitoWinInSevenCardRoom,
  XitoAllIn,                    // bet all their gold
  TienlenWinWithThreeOfSpades,  // not counted
  TienlenBomb,
  TienlenFirstPlace
};
// Adds to the progress of today and to the total of all days. `times` is an amount of gold for BuyGold. Pays nothing:
// players claim the rewards themselves.
void AddMissionProgress(Server& server, int64_t account, MissionGoal goal, int64_t times = 1);
// Call this for each player after each hand of any game. Counts the mission goals that all games share. Also raises the
// player's experience level, and a win raises it more than a loss.
void UpdateLevelAndMissions(Server& server, int64_t account, int channelType, bool isWin);

}  // namespace plazio
