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

constexpr int maxWrongTopUpCardsInRow = 5;  // then cards are refused for a while
constexpr int64_t redeemLockMilliseconds = 600'000;

// Returns the SDK's code of the store that sells the product, or an empty string if no store does.
const char* SellingStoreCode(const Product& product) {
  switch (product.payType) {
    case Common::ShopEnum::ePayType_DOLLAR_CARD: return "GG";
    case Common::ShopEnum::ePayType_ZIRBEL: return "Varnok";
    default: return "";
  }
}

class Shop {
 public:
  explicit Shop(Server& server) : server_(server), database_(server.database) {
    // `credited` is 1 if the product was delivered.
    database_.EnsureTable("receipts",
                          "id INTEGER PRIMARY KEY, token TEXT UNIQUE, account INTEGER, store TEXT, product INTEGER, "
                          "credited INTEGER DEFAULT 0");
    database_.Run("CREATE INDEX IF NOT EXISTS receipts_of ON receipts(account, store)");
    // Top-up cards. `code` is a digest. `account` is the player who used the card, or 0.
    database_.EnsureTable("cards",
                          "kind TEXT, serial TEXT, code TEXT, zirbel INTEGER, account INTEGER DEFAULT 0, "
                          "PRIMARY KEY(kind, serial)");
    // `wrong` is the number of wrong codes in a row. `until` is when the player may try again.
    database_.EnsureTable("card_tries", "account INTEGER PRIMARY KEY, wrong INTEGER, until INTEGER DEFAULT 0");
    // `emptied` is the ledger's last row at the time when the player bought the jar.
    database_.EnsureTable("jars", "account INTEGER PRIMARY KEY, emptied INTEGER");
  }

  // ---- store calls of the platform's SDK
  json::object ListItems(int64_t, const std::string& store, const json::object&) {
    json::array items;
    for (const Product& product : Products()) {
      if (SellingStoreCode(product) != store) continue;
      items.push_back({{"itemSeq", product.id},
                       {"price", double(product.price)},
                       {"currency", "VND"},  // also for the store "Varnok", whose prices are in Zirbel
                       {"itemName", product.englishName},
                       {"marketItemId", "item_" + std::to_string(product.id)}});
    }
    return {{"items", items}};
  }

  // Records the purchase of a product and returns a receipt. Charges the price if it is in Zirbel. DeliverPaidProducts
  // delivers the product later.
  json::object PurchaseItem(int64_t account, const std::string& store, const json::object& request) {
    const Product* product = FindProduct(request.at("itemSeq").to_number<int64_t>());
    if (!product || store.empty() || SellingStoreCode(*product) != store)
      return ToErrorJson(SdkErrorCode::ItemNotAvailable, "There is no such item.");
    if (product->goods == Product::SilverSafe && SafeTierOf(server_, account) > Common::SafeMoneyInfo::SILVER) {
      return ToErrorJson(SdkErrorCode::ItemNotAvailable, "The player already has a larger safe.");
    }
    const bool isJar = product->goods == Product::GoldJar;
    if (isJar && ToGoldJarInfo(account).gold() < product->baseGold)
      return ToErrorJson(SdkErrorCode::ItemNotAvailable, "The jar is not full.");
    const std::string token = MakeRandomToken();
    const bool isPaid = database_.InTransaction([&] {
      const bool isZirbel = product->payType == Common::ShopEnum::ePayType_ZIRBEL;
      if (isZirbel &&
          !server_.accounts.TransferFunds("purchase", {{account, -product->price, BalanceKind::Zirbel},
                                                       {houseAccount, product->price, BalanceKind::Zirbel}})) {
        return false;
      }
      // The jar is emptied when it is paid, not at delivery, so that it can't be bought twice.
      if (isJar) database_.Run("INSERT OR REPLACE INTO jars SELECT ?, max(id) FROM ledger", account);
      database_.Run("INSERT INTO receipts(token, account, store, product) VALUES(?, ?, ?, ?)", token, account, store,
                    product->id);
      return true;
    });
    return isPaid ? json::object{{"receipt", ToReceiptJson(database_.LastInsertedRowId(), token, *product)}}
                  : ToErrorJson(SdkErrorCode::NotEnoughZirbel, "Not enough Zirbel.");
  }

  // Delivers the product that a text message names. The message itself put the price on the player's phone bill.
  json::object DeliverTextMessagePurchase(int64_t account, const std::string&, const json::object& request) {
    const std::string text(request.at("text").as_string());
    // The app writes the text, such as "DT 1201 1201 Korvex.G1": the product's id twice, then the player's Plazio id.
    const std::string ending = " Korvex." + server_.accounts.Find(account)->plazioId;
    const auto product = std::ranges::find_if(Products(), [&](const Product& candidate) {
      const std::string id = std::to_string(candidate.id);
      return candidate.payType == Common::ShopEnum::ePayType_SMS && text == "DT " + id + ' ' + id + ending;
    });
    if (product == Products().end())
      return ToErrorJson(SdkErrorCode::ItemNotAvailable, "The message names no product.");
    database_.InTransaction([&] {
      database_.Run("INSERT INTO receipts(token, account, store, product, credited) VALUES(?, ?, 'SMS', ?, 1)",
                    MakeRandomToken(), account, product->id);
      GrantProductAndVipPoints(account, *product);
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
    for (auto rows = QueryUndeliveredReceipts(account, store); rows.executeStep();) {
      if (const Product* product = FindProduct(rows.getColumn(2))) {
        receipts.push_back(ToReceiptJson(rows.getColumn(0), rows.getColumn(1), *product));
      }
    }
    return {{"receipts", receipts}};
  }

  // ---- delivery
  // The transaction ensures that each receipt is delivered once, even if several devices request it.
  void DeliverPaidProducts(Call& call, const Common::ConsumeRequest& request) {
    const int64_t account = call.connection.authenticatedAccount;
    database_.InTransaction([&] {
      std::vector<std::pair<int64_t, const Product*>> undelivered;  // receipt and product
      for (auto rows = QueryUndeliveredReceipts(account, request.storetype()); rows.executeStep();) {
        undelivered.emplace_back(rows.getColumn(0), FindProduct(rows.getColumn(2)));
      }
      for (auto [receipt, product] : undelivered) {
        if (!product) continue;  // the product is no longer sold; the receipt stays undelivered
        database_.Run("UPDATE receipts SET credited = 1 WHERE id = ?", receipt);
        GrantProductAndVipPoints(account, *product);
      }
    });
    Common::ConsumeReply reply;
    *reply.mutable_user_currency_info() = ToCurrencyInfo(*server_.accounts.Find(account));
    call.Reply(reply);
  }

  // Also counts the gold for missions. Does not send the new balance.
  void GrantProductAndVipPoints(int64_t account, const Product& product) {
    const int64_t gold = product.GoldWithBonus();
    if (product.goods == Product::SilverSafe) GrantSafeTierMonth(server_, account, Common::SafeMoneyInfo::SILVER);
    if (product.goods == Product::PremiumSafe) GrantSafeTierMonth(server_, account, Common::SafeMoneyInfo::PREMIUM);
    if (gold) GrantGoldSilently(server_, account, gold, "shop");
    AddMissionProgress(server_, account, MissionGoal::BuyGold, gold);
    constexpr int64_t vndPerVipPoint = 250;
    AddVipPointsAndRewards(server_, account, product.PriceInVnd() / vndPerVipPoint);
  }

  // ---- top-up cards
  Common::ChargeZirbelReply::eRes RedeemTopUpCard(int64_t account, const Common::ChargeZirbelRequest& card) {
    using Reply = Common::ChargeZirbelReply;
    auto attempts = database_.Query("SELECT wrong, until FROM card_tries WHERE account = ?", account);
    const bool hasAttempts = attempts.executeStep();
    const int64_t lockedUntil = hasAttempts ? attempts.getColumn(1).getInt64() : 0;
    const int64_t lockedMilliseconds = lockedUntil - UnixMilliseconds(server_);
    // A lock that lasts longer than redeemLockMilliseconds was set while the clock was ahead, and is ignored.
    if (lockedMilliseconds > 0 && lockedMilliseconds <= redeemLockMilliseconds) return Reply::ERROR;
    const int wrongBefore = hasAttempts ? attempts.getColumn(0).getInt() : 0;
    return database_.InTransaction([&] {
      auto found = database_.Query("SELECT zirbel, account FROM cards WHERE kind = ? AND serial = ? AND code = ?",
                                   card.card_type(), card.card_serial(),
                                   Blake2bHexDigest(card.card_serial() + card.card_pin_code()));
      if (!found.executeStep()) {
        const bool isLocked = wrongBefore + 1 >= maxWrongTopUpCardsInRow;
        database_.Run("INSERT OR REPLACE INTO card_tries VALUES(?, ?, ?)", account, isLocked ? 0 : wrongBefore + 1,
                      isLocked ? UnixMilliseconds(server_) + redeemLockMilliseconds : 0);
        return Reply::WRONG_NUMBER;
      }
      if (found.getColumn(1).getInt64()) return Reply::CONSUMED_NUMBER;  // does not reset the count of wrong codes
      database_.Run("DELETE FROM card_tries WHERE account = ?", account);
      const int64_t zirbel = found.getColumn(0);
      database_.Run("UPDATE cards SET account = ? WHERE kind = ? AND serial = ?", account, card.card_type(),
                    card.card_serial());
      server_.accounts.TransferFundsOrThrow(
          "card", {{account, zirbel, BalanceKind::Zirbel}, {houseAccount, -zirbel, BalanceKind::Zirbel}});
      return Reply::SUCCESS;
    });
  }

  // ---- the gold jar
  // The jar contains the gold that the player lost at tables since they last bought the jar, up to its size. In the
  // ledger, the reason for a hand is "hand " and the room's id.
  Common::GoldBoxInfoReply ToGoldJarInfo(int64_t account) {
    const Product& product = *std::ranges::find(Products(), Product::GoldJar, &Product::goods);
    auto lost = database_.Query(
        "SELECT -total(amount) FROM ledger WHERE account = ?1 AND reason GLOB 'hand *' AND amount < 0 "
        "AND id > coalesce((SELECT emptied FROM jars WHERE account = ?1), 0)",
        account);
    lost.executeStep();
    Common::GoldBoxInfoReply jar;
    jar.set_gold(std::min<int64_t>(int64_t(lost.getColumn(0).getDouble()), product.baseGold));
    jar.set_max_gold(product.baseGold);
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

const ServiceRegistration shopService([](Server& server) {
  auto shop = std::make_shared<Shop>(server);
  using Handler = json::object (Shop::*)(int64_t account, const std::string& store, const json::object& request);
  const auto registerCall = [&](const std::string& name, Handler handler) {
    RegisterSdkCall(server, name, [&server, shop, handler](auto& request, auto&) {
      const auto account = AuthenticateAccessToken(server, request);
      if (!account) return SdkErrorResponse(SdkErrorCode::LoginEnded, "This login has ended.");
      return SdkResponse(((*shop).*handler)(*account, StringField(request, "store"), request));
    });
  };
  registerCall("items", &Shop::ListItems);
  registerCall("purchase", &Shop::PurchaseItem);
  registerCall("notconsumed", &Shop::ListUndeliveredReceipts);
  registerCall("message", &Shop::DeliverTextMessagePurchase);

  server.AddHandler<Common::ConsumeRequest>(
      Needs::Nickname, [shop](Call& call, auto& request) { shop->DeliverPaidProducts(call, request); });
  server.AddHandler<Common::EnterShopRequest>(Needs::Nickname, [](Call& call, auto&) {
    call.Reply(Common::EnterShopReply());
    Common::ProductListInfoReply list;
    for (const Product& product : Products()) {
      if (product.goods != Product::Gold) continue;
      const int position = list.productlist_size();
      *list.add_productlist() = ToProductInfo(product, position);
    }
    call.server.Push(call.connection, list);
  });
  server.AddHandler<Common::ChargeZirbelRequest>(Needs::Nickname, [shop](Call& call, auto& request) {
    Common::ChargeZirbelReply reply;
    reply.set_res(shop->RedeemTopUpCard(call.connection.authenticatedAccount, request));
    *reply.mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
    call.Reply(reply);
  });
  server.AddHandler<Common::EnterSaveGoldBoxRequest>(Needs::Nickname, [shop](Call& call, auto&) {
    const auto jar = shop->ToGoldJarInfo(call.connection.authenticatedAccount);
    Common::EnterSaveGoldBoxReply reply;
    reply.set_enable(jar.gold() >= jar.max_gold());
    reply.set_current_save_gold_box(jar.gold());
    call.Reply(reply);
  });
  server.lobbyDataSenders.push_back(
      [&server, shop](int64_t account) { server.Push(account, shop->ToGoldJarInfo(account)); });
  // The lobby's shop button shows the bonus of the best pack, in percent.
  server.clientSettings["shopBonusGold"] =
      std::to_string(std::ranges::max(Products(), {}, &Product::bonusPercent).bonusPercent);
});

}  // namespace plazio
