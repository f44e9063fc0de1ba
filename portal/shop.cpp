// The shop: purchases and their delivery, top-up cards, and the gold jar. The jar fills with the gold that the player
// loses at tables. When it is full, the player can buy it.
#include "portal/calendar.h"
#include "portal/gold.h"
#include "portal/player_text.h"
#include "portal/sdk.h"
#include "protocol/PlazioUnifiedProto.pb.h"

namespace plazio {

namespace json = boost::json;

namespace {

enum StoreError { cancelled = 4002, NotEnoughZirbel = 4004, ItemNotAvailable = 4001 };
constexpr int maxWrongTopUpCards = 5;  // in a row; then cards are refused for a while
constexpr int64_t topUpLockMilliseconds = 600'000;

const char* StoreCodeOf(const Product& product) {  // the SDK's code of the store that sells it; empty: none does
  switch (product.payType) {
    case Common::ShopEnum::ePayType_DOLLAR_CARD: return "GG";
    case Common::ShopEnum::ePayType_ZIRBEL: return "Varnok";
    default: return "";
  }
}

class ShopApi : public std::enable_shared_from_this<ShopApi> {
 public:
  explicit ShopApi(Server& server) : server_(server), database_(server.database) {
    database_.EnsureTable("receipts",
                          "id INTEGER PRIMARY KEY, token TEXT UNIQUE, account INTEGER, store TEXT, product INTEGER, "
                          "credited INTEGER DEFAULT 0");
    database_.Run("CREATE INDEX IF NOT EXISTS receipts_of ON receipts(account, store)");
    database_.EnsureTable("cards",
                          "kind TEXT, serial TEXT, code TEXT, zirbel INTEGER, account INTEGER DEFAULT 0, "
                          "PRIMARY KEY(kind, serial)");
    database_.EnsureTable("card_tries", "account INTEGER PRIMARY KEY, wrong INTEGER, until INTEGER DEFAULT 0");
    database_.EnsureTable("jars", "account INTEGER PRIMARY KEY, emptied INTEGER");
  }

  // ---- store calls of the platform's SDK
  json::object ListItems(int64_t, const std::string& store, const json::object&) {
    json::array items;
    for (const Product& product : Products()) {
      if (StoreCodeOf(product) != store) continue;
      items.push_back({{"itemSeq", product.id},
                       {"price", double(product.price)},
                       {"currency", "VND"},
                       {"itemName", product.englishName},
                       {"marketItemId", "item_" + std::to_string(product.id)}});
    }
    return {{"items", items}};
  }

  json::object Purchase(int64_t account, const std::string& store, const json::object& request) {
    const Product* product = FindProduct(request.at("itemSeq").to_number<int64_t>());
    if (!product || store.empty() || StoreCodeOf(*product) != store)
      return ToErrorJson(ItemNotAvailable, "There is no such item.");
    if (product->goods == Product::SilverSafe && SafeTierOf(server_, account) > Common::SafeMoneyInfo::SILVER) {
      return ToErrorJson(ItemNotAvailable, "His safe is larger already.");
    }
    const bool isJar = product->goods == Product::GoldJar;
    if (isJar && ToGoldJarInfo(account).gold() < product->gold)
      return ToErrorJson(ItemNotAvailable, "The jar is not full.");
    const std::string token = MakeToken();
    const bool isPaid = database_.InTransaction([&] {
      const bool isZirbel = product->payType == Common::ShopEnum::ePayType_ZIRBEL;
      if (isZirbel &&
          !server_.accounts.TransferFunds("purchase", {{account, -product->price, BalanceKind::Zirbel},
                                                       {houseAccount, product->price, BalanceKind::Zirbel}})) {
        return false;
      }
      // The jar is emptied now, not at delivery, so that it can't be bought twice.
      if (isJar) database_.Run("INSERT OR REPLACE INTO jars SELECT ?, max(id) FROM ledger", account);
      database_.Run("INSERT INTO receipts(token, account, store, product) VALUES(?, ?, ?, ?)", token, account, store,
                    product->id);
      return true;
    });
    return isPaid ? json::object{{"receipt", ToReceiptJson(database_.LastRowId(), token, *product)}}
                  : ToErrorJson(NotEnoughZirbel, "Not enough Zirbel.");
  }

  // Delivers the product that a text message names. The sender has paid for it with their phone bill.
  json::object BuyByTextMessage(int64_t account, const std::string&, const json::object& request) {
    const std::string text(request.at("text").as_string());
    const std::string player = " Korvex." + server_.accounts.Find(account)->plazioId;
    const auto product = std::ranges::find_if(Products(), [&](const Product& one) {
      const std::string id = std::to_string(one.id);
      return one.payType == Common::ShopEnum::ePayType_SMS && text == "DT " + id + ' ' + id + player;
    });
    if (product == Products().end()) return ToErrorJson(ItemNotAvailable, "It names nothing that he can buy.");
    database_.InTransaction([&] {
      database_.Run("INSERT INTO receipts(token, account, store, product, credited) VALUES(?, ?, 'SMS', ?, 1)",
                    MakeToken(), account, product->id);
      DeliverProduct(account, *product);
    });
    server_.PushBalances(account);
    Common::BroadcastNoticeToC notice;
    const std::string gold = std::to_string(product->GoldWithBonus() / 1000) + "K";
    notice.set_message("Bạn nhận " + gold + " vàng · You got " + gold + " gold");
    server_.Push(account, notice);
    return {};
  }

  json::object ListUndeliveredReceipts(int64_t account, const std::string& store, const json::object&) {
    json::array receipts;
    for (auto open = QueryUndeliveredReceipts(account, store); open.executeStep();) {
      if (const Product* product = FindProduct(open.getColumn(2))) {
        receipts.push_back(ToReceiptJson(open.getColumn(0), open.getColumn(1), *product));
      }
    }
    return {{"receipts", receipts}};
  }

  // ---- delivery: each receipt once, even if several devices ask for it
  void DeliverPurchases(Call& call, const Common::ConsumeRequest& request) {
    const int64_t account = call.connection.account;
    database_.InTransaction([&] {
      std::vector<std::pair<int64_t, const Product*>> due;
      for (auto open = QueryUndeliveredReceipts(account, request.storetype()); open.executeStep();) {
        due.emplace_back(open.getColumn(0), FindProduct(open.getColumn(2)));
      }
      for (auto [receipt, product] : due) {
        if (!product) continue;  // not sold any more; the receipt stays open
        database_.Run("UPDATE receipts SET credited = 1 WHERE id = ?", receipt);
        DeliverProduct(account, *product);
      }
    });
    Common::ConsumeReply answer;
    *answer.mutable_user_currency_info() = ToCurrencyInfo(*server_.accounts.Find(account));
    call.Reply(answer);
  }

  void DeliverProduct(int64_t account, const Product& product) {
    const int64_t gold = product.GoldWithBonus();
    if (product.goods == Product::SilverSafe) UpgradeSafe(server_, account, Common::SafeMoneyInfo::SILVER);
    if (product.goods == Product::PremiumSafe) UpgradeSafe(server_, account, Common::SafeMoneyInfo::PREMIUM);
    if (gold) GrantGold(server_, account, gold, "shop");
    AddMissionProgress(server_, account, MissionGoal::ExchangeGold, gold);
    AddVipPoints(server_, account, product.PriceInVnd() / 250);
  }

  // ---- top-up cards
  Common::ChargeZirbelReply::eRes RedeemTopUpCard(int64_t account, const Common::ChargeZirbelRequest& card) {
    using Reply = Common::ChargeZirbelReply;
    auto tries = database_.Query("SELECT wrong, until FROM card_tries WHERE account = ?", account);
    const bool hasTried = tries.executeStep();
    const int64_t left = hasTried ? tries.getColumn(1).getInt64() - UnixMilliseconds(server_) : 0;
    // A lock that lasts longer than topUpLockMilliseconds was set while the clock was ahead, and is ignored.
    if (left > 0 && left <= topUpLockMilliseconds) return Reply::ERROR;
    const int wrong = hasTried ? tries.getColumn(0).getInt() : 0;
    return database_.InTransaction([&] {
      auto known = database_.Query("SELECT zirbel, account FROM cards WHERE kind = ? AND serial = ? AND code = ?",
                                   card.card_type(), card.card_serial(),
                                   Blake2bDigest(card.card_serial() + card.card_pin_code()));
      if (!known.executeStep()) {
        const bool isTooMuch = wrong + 1 >= maxWrongTopUpCards;
        database_.Run("INSERT OR REPLACE INTO card_tries VALUES(?, ?, ?)", account, isTooMuch ? 0 : wrong + 1,
                      isTooMuch ? UnixMilliseconds(server_) + topUpLockMilliseconds : 0);
        return Reply::WRONG_NUMBER;
      }
      database_.Run("DELETE FROM card_tries WHERE account = ?", account);
      if (known.getColumn(1).getInt64()) return Reply::CONSUMED_NUMBER;
      const int64_t zirbel = known.getColumn(0);
      known.reset();
      database_.Run("UPDATE cards SET account = ? WHERE kind = ? AND serial = ?", account, card.card_type(),
                    card.card_serial());
      server_.accounts.TransferFundsOrThrow(
          "card", {{account, zirbel, BalanceKind::Zirbel}, {houseAccount, -zirbel, BalanceKind::Zirbel}});
      return Reply::SUCCESS;
    });
  }

  // ---- the jar
  Common::GoldBoxInfoReply ToGoldJarInfo(int64_t account) {
    const Product& product = *std::ranges::find(Products(), Product::GoldJar, &Product::goods);
    auto lost = database_.Query(
        "SELECT -total(amount) FROM ledger WHERE account = ?1 AND reason GLOB 'hand *' AND amount < 0 "
        "AND id > coalesce((SELECT emptied FROM jars WHERE account = ?1), 0)",
        account);
    lost.executeStep();
    Common::GoldBoxInfoReply jar;
    jar.set_gold(std::min<int64_t>(int64_t(lost.getColumn(0).getDouble()), product.gold));
    jar.set_max_gold(product.gold);
    *jar.add_productlist() = ToProductInfo(product);
    return jar;
  }

 private:
  SQLite::Statement QueryUndeliveredReceipts(int64_t account, const std::string& store) {
    return database_.Query("SELECT id, token, product FROM receipts WHERE account = ? AND store = ? AND credited = 0",
                           account, store);
  }
  static json::object ToReceiptJson(int64_t id, const std::string& token, const Product& product) {
    return {{"itemSeq", product.id},
            {"price", double(product.price)},
            {"currency", "VND"},
            {"paymentSeq", std::to_string(id)},
            {"purchaseToken", token}};
  }
  static json::object ToErrorJson(int code, const char* message) {
    return {{"error", {{"code", code}, {"message", message}}}};
  }
  Server& server_;
  Database& database_;
};

}  // namespace

const Service shopService([](Server& server) {
  auto shop = std::make_shared<ShopApi>(server);
  using Answer = json::object (ShopApi::*)(int64_t account, const std::string& store, const json::object& request);
  auto offerStore = [&](const std::string& name, Answer answer) {
    RegisterSdkCall(server, name, [&server, shop, answer](auto& request, auto&) {
      const auto account = AccessTokenAccount(server, request);
      if (!account) return SdkError(loginEndedError, "This login has ended.");
      return SdkReply(((*shop).*answer)(*account, StringField(request, "store"), request));
    });
  };
  offerStore("items", &ShopApi::ListItems);
  offerStore("purchase", &ShopApi::Purchase);
  offerStore("notconsumed", &ShopApi::ListUndeliveredReceipts);
  offerStore("message", &ShopApi::BuyByTextMessage);

  server.AddHandler<Common::ConsumeRequest>(
      Needs::Nickname, [shop](Call& call, auto& request) { shop->DeliverPurchases(call, request); });
  server.AddHandler<Common::EnterShopRequest>(Needs::Nickname, [](Call& call, auto&) {
    call.Reply(Common::EnterShopReply());
    Common::ProductListInfoReply list;
    for (const Product& product : Products()) {
      if (product.goods == Product::Gold) *list.add_productlist() = ToProductInfo(product, list.productlist_size());
    }
    call.server.Push(call.connection, list);
  });
  server.AddHandler<Common::ChargeZirbelRequest>(Needs::Nickname, [shop](Call& call, auto& request) {
    Common::ChargeZirbelReply answer;
    answer.set_res(shop->RedeemTopUpCard(call.connection.account, request));
    *answer.mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
    call.Reply(answer);
  });
  server.AddHandler<Common::EnterSaveGoldBoxRequest>(Needs::Nickname, [shop](Call& call, auto&) {
    const auto jar = shop->ToGoldJarInfo(call.connection.account);
    Common::EnterSaveGoldBoxReply answer;
    answer.set_enable(jar.gold() >= jar.max_gold());
    answer.set_current_save_gold_box(jar.gold());
    call.Reply(answer);
  });
  server.onLobbyRefresh.push_back(
      [&server, shop](int64_t account) { server.Push(account, shop->ToGoldJarInfo(account)); });
  // Percentage on the lobby's shop button: the bonus of the best pack.
  server.clientSettings["shopBonusGold"] =
      std::to_string(std::ranges::max(Products(), {}, &Product::bonusPercent).bonusPercent);
});

}  // namespace plazio
