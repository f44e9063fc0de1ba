// The safe, in which players keep gold. It has its own password, which players enter once after each start of the app,
// before they can move gold.
#include <sodium.h>

#include "portal/calendar.h"
#include "portal/gold.h"
#include "portal/player_text.h"
#include "portal/safe_password.h"

namespace plazio {

namespace {

using SafeInfo = Common::SafeMoneyInfo;
using Common::UpdateSafeMoneyReply;

struct TierTerms {
  SafeInfo::eUpgradePackType type;
  int64_t capacity;            // in gold
  int shownDurationDays = 0;   // after each purchase; 0 if unlimited
  int transfersPerDay;         // in and out together
  int transferFeePercent = 0;  // share of the moved gold
  int monthlyFeePercent = 0;   // share of all gold in the safe
};
constexpr TierTerms tierTerms[] = {
    {.type = SafeInfo::FREE,
     .capacity = 20'000'000,
     .transfersPerDay = 5,
     .transferFeePercent = 2,
     .monthlyFeePercent = 1},
    {.type = SafeInfo::SILVER,
     .capacity = 100'000'000,
     .shownDurationDays = 30,
     .transfersPerDay = 20,
     .transferFeePercent = 1},
    {.type = SafeInfo::PREMIUM, .capacity = 1'000'000'000'000, .shownDurationDays = 30, .transfersPerDay = 100}};
// The amounts of gold that the client offers as buttons, with the tier that each needs. For -1, the player types the
// amount.
constexpr std::pair<int64_t, SafeInfo::eUpgradePackType> amountButtons[] = {{1'000'000, SafeInfo::FREE},
                                                                            {5'000'000, SafeInfo::FREE},
                                                                            {10'000'000, SafeInfo::FREE},
                                                                            {50'000'000, SafeInfo::SILVER},
                                                                            {100'000'000, SafeInfo::PREMIUM},
                                                                            {500'000'000, SafeInfo::PREMIUM},
                                                                            {-1, SafeInfo::FREE}};

constexpr int64_t monthMilliseconds = 30 * dayMilliseconds;
constexpr int maxPasswordCharacters = 6;  // the client's input field takes no more
constexpr int maxPasswordEmailsPerDay = 3;
constexpr double minPlayerLevelForSafe = 1;

// The state of a player's safe, without the gold in it, which is Account::safeGold.
struct Safe {
  int64_t account = 0;
  std::string passwordHash;         // empty until the player sets a password
  std::string unlockedClientRunId;  // the clientRunId of the session in which the password was entered last
  int wrongAttempts = 0;            // in a row
  int64_t lockedUntilMs = 0;        // since 1970
  int tier = SafeInfo::FREE;
  int64_t tierEndsAtMs = 0;  // since 1970; 0 if it never ends
  int dailyCountersDay = 0;  // the day of transfersToday and passwordEmailsToday
  int transfersToday = 0, passwordEmailsToday = 0;
  int64_t monthlyFeesPaidUntilMs = 0;  // since 1970
};

// Tiers are numbered from 1 to 3.
const TierTerms& TermsOf(const Safe& safe) { return tierTerms[std::clamp(safe.tier, 1, 3) - 1]; }

Safe LoadSafe(Server& server, int64_t account) {
  Safe safe;
  safe.account = account;
  safe.dailyCountersDay = VietnamToday(server);
  safe.monthlyFeesPaidUntilMs = UnixMilliseconds(server);
  auto row = server.database.Query(
      "SELECT password, run, wrong, closed_until, grade, until, today, moves, letters, fees_since FROM safes "
      "WHERE account = ?",
      account);
  if (!row.executeStep()) return safe;
  safe.passwordHash = row.getColumn(0).getString();
  safe.unlockedClientRunId = row.getColumn(1).getString();
  safe.wrongAttempts = row.getColumn(2);
  safe.lockedUntilMs = row.getColumn(3);
  safe.tier = row.getColumn(4);
  safe.tierEndsAtMs = row.getColumn(5);
  if (row.getColumn(6).getInt() == safe.dailyCountersDay) {
    safe.transfersToday = row.getColumn(7);
    safe.passwordEmailsToday = row.getColumn(8);
  }
  safe.monthlyFeesPaidUntilMs = row.getColumn(9);
  return safe;
}

void SaveSafe(Server& server, const Safe& safe) {
  server.database.Run("INSERT OR REPLACE INTO safes VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)", safe.account,
                      safe.passwordHash, safe.unlockedClientRunId, safe.wrongAttempts, safe.lockedUntilMs, safe.tier,
                      safe.tierEndsAtMs, safe.dailyCountersDay, safe.transfersToday, safe.passwordEmailsToday,
                      safe.monthlyFeesPaidUntilMs);
}

int64_t CapacityWithVipBonus(Server& server, const TierTerms& tier, int64_t account) {
  return tier.capacity + VipBenefitsOf(VipLevelOf(server, account)).extraSafeCapacity;
}

// ---- messages to the client ------------------------------------------------------------------------
SafeInfo ToSafeInfo(Server& server, const Safe& safe) {
  SafeInfo info;
  info.set_safemoney(server.accounts.Find(safe.account)->safeGold);
  info.set_today_max_count(TermsOf(safe).transfersPerDay);
  info.set_today_use_count(safe.transfersToday);
  info.set_current_safe_type(TermsOf(safe).type);
  for (auto [gold, minTier] : amountButtons) {
    auto& button = *info.add_denominationitems();
    button.set_id(info.denominationitems_size());
    button.set_gold_value(gold);
    button.set_safe_type(minTier);
    button.set_order(info.denominationitems_size());
  }
  for (const Product& product : Products()) {
    if (product.goods != Product::SilverSafe && product.goods != Product::PremiumSafe) continue;
    auto& upgrade = *info.add_upgradeitems();
    *upgrade.mutable_item() = ToProductInfo(product);
    upgrade.set_safe_type(product.goods == Product::SilverSafe ? SafeInfo::SILVER : SafeInfo::PREMIUM);
  }
  for (const TierTerms& terms : tierTerms) {
    auto& tier = *info.add_default_grades();
    tier.set_safe_type(terms.type);
    tier.set_balance_gold_allow(CapacityWithVipBonus(server, terms, safe.account));
    tier.set_duration(terms.shownDurationDays);
    tier.set_transaction_allow(terms.transfersPerDay);
    tier.set_transaction_fee(terms.transferFeePercent);
    tier.set_maintain_fee(terms.monthlyFeePercent);
  }
  return info;
}

void PushSafeNotice(Server& server, const Safe& safe, Common::NoticeSafeMoneyUpdateToC& notice) {
  *notice.mutable_info() = ToSafeInfo(server, safe);
  *notice.mutable_user_info()->mutable_currency_info() = ToCurrencyInfo(*server.accounts.Find(safe.account));
  server.Push(safe.account, notice);
}

// ---- the password ----------------------------------------------------------------------------------
bool IsValidNewPassword(const std::string& password) {
  return !password.empty() && CountCharacters(password) <= maxPasswordCharacters;
}

using OnPasswordChecked = std::function<void(Call&, Safe& safe, bool isCorrect)>;
// Checks the password in the background, then calls `onChecked`, which has to reply. While the safe is locked, every
// password counts as wrong. If too much background work is waiting, sends an empty reply, and the player may try again.
template <class Reply>
void CheckSafePasswordInBackground(Call& call, const std::string& password, OnPasswordChecked onChecked) {
  Safe safe = LoadSafe(call.server, call.connection.authenticatedAccount);
  const std::string hash = SafePasswordHashUnlessLockedOut(call.server, call.connection.authenticatedAccount);
  if (hash.empty()) return onChecked(call, safe, /*isCorrect=*/false);  // no password yet, or the safe is locked
  auto isMatch = std::make_shared<bool>();
  const auto onDone = [isMatch, onChecked, hash](Call& call) {
    const bool isCorrect = RecordSafePasswordAttempt(call.server, call.connection.authenticatedAccount, hash, *isMatch);
    Safe safe = LoadSafe(call.server, call.connection.authenticatedAccount);
    onChecked(call, safe, isCorrect);
  };
  const bool isAccepted =
      call.TryRunInBackground([isMatch, password, hash] { *isMatch = CheckPassword(password, hash); }, onDone);
  if (!isAccepted) call.Reply(Reply());
}

// Hashes the password in the background, then calls `onHashed` with the hash and the current safe. If too much
// background work is waiting, sends an empty reply instead.
template <class Reply>
void HashPasswordInBackground(Call& call, const std::string& password,
                              std::function<void(Call&, Safe& safe, const std::string& hash)> onHashed) {
  auto hash = std::make_shared<std::string>();
  const auto onDone = [hash, onHashed](Call& call) {
    Safe safe = LoadSafe(call.server, call.connection.authenticatedAccount);
    onHashed(call, safe, *hash);
  };
  const bool isAccepted = call.TryRunInBackground([hash, password] { *hash = HashPassword(password); }, onDone);
  if (!isAccepted) call.Reply(Reply());
}

// The safe is locked again when the app restarts.
bool IsUnlocked(Call& call, const Safe& safe) {
  return !safe.unlockedClientRunId.empty() && safe.unlockedClientRunId == call.session().clientRunId;
}

// Only tells the client whether the player can enter, and whether they have to create a password first.
void CheckSafeEntry(Call& call, const Common::EnterSafeMoneyServiceRequest&) {
  using Reply = Common::EnterSafeMoneyServiceReply;
  Reply reply;
  const bool hasPassword = !LoadSafe(call.server, call.connection.authenticatedAccount).passwordHash.empty();
  reply.set_ret_code(hasPassword ? Reply::SUCCESS : Reply::CREATE_PASSWORD);
  if (CallerAccount(call).level < minPlayerLevelForSafe) reply.set_ret_code(Reply::LEVEL_ERROR);
  reply.set_limit_level(int(minPlayerLevelForSafe));
  call.Reply(reply);
}

// Unlocks the safe for this run of the app if `isAllowed` is true. Replies in any case.
template <class Reply> void UnlockIfAllowed(Call& call, Safe& safe, bool isAllowed) {
  Reply reply;
  reply.set_ret_code(isAllowed ? Reply::SUCCESS : Reply::FAIL);
  if (isAllowed) {
    safe.unlockedClientRunId = call.session().clientRunId;
    SaveSafe(call.server, safe);
    *reply.mutable_safe_money_info() = ToSafeInfo(call.server, safe);
  }
  call.Reply(reply);
}

template <class Reply> void ReplyWithCode(Call& call, typename Reply::eRetCode code) {
  Reply reply;
  reply.set_ret_code(code);
  call.Reply(reply);
}

// Also unlocks the safe.
void CreateSafePassword(Call& call, const Common::CreateSafeMoneyServicePasswordRequest& request) {
  using Reply = Common::CreateSafeMoneyServicePasswordReply;
  const Safe safe = LoadSafe(call.server, call.connection.authenticatedAccount);
  if (!safe.passwordHash.empty() || !IsValidNewPassword(request.password()))
    return ReplyWithCode<Reply>(call, Reply::FAIL);
  HashPasswordInBackground<Reply>(call, request.password(), [](Call& call, Safe& safe, const std::string& hash) {
    const bool isNew = safe.passwordHash.empty();  // false if another request created a password in the meantime
    if (isNew) safe.passwordHash = hash;
    UnlockIfAllowed<Reply>(call, safe, isNew);
  });
}

void UnlockSafe(Call& call, const Common::CheckSafeMoneyServicePasswordRequest& request) {
  using Reply = Common::CheckSafeMoneyServicePasswordReply;
  CheckSafePasswordInBackground<Reply>(call, request.password(), UnlockIfAllowed<Reply>);
}

void ChangeSafePassword(Call& call, const Common::UpdateSafeMoneyPasswordRequest& request) {
  using Reply = Common::UpdateSafeMoneyPasswordReply;
  if (!IsUnlocked(call, LoadSafe(call.server, call.connection.authenticatedAccount)) ||
      !IsValidNewPassword(request.newpassword())) {
    return ReplyWithCode<Reply>(call, Reply::RET_FAIL);
  }
  CheckSafePasswordInBackground<Reply>(call, request.currentpassword(), [request](Call& call, Safe&, bool isCorrect) {
    if (!isCorrect) return ReplyWithCode<Reply>(call, Reply::RET_PASSWORD_WRONG);
    if (request.newpassword() != request.newpassword_check())
      return ReplyWithCode<Reply>(call, Reply::RET_NEW_PASSWORD_DIFF);
    if (request.newpassword() == request.currentpassword())
      return ReplyWithCode<Reply>(call, Reply::RET_NEW_PASSWORD_SAME);
    HashPasswordInBackground<Reply>(call, request.newpassword(), [](Call& call, Safe& safe, const std::string& hash) {
      safe.passwordHash = hash;
      SaveSafe(call.server, safe);
      ReplyWithCode<Reply>(call, Reply::RET_OK);
    });
  });
}

// Replaces a forgotten password by a random one, because only the hash of the old one is stored. The new password is
// sent by email to the address in the player's profile, but only if the request names the same address.
void ResetSafePassword(Call& call, const Common::FindSafeMoneyPasswordRequest& request) {
  using Reply = Common::FindSafeMoneyPasswordReply;
  const std::string address = EmailOf(call.server, call.connection.authenticatedAccount);
  if (address.empty() || FoldCase(address) != FoldCase(request.email())) {
    return ReplyWithCode<Reply>(call, Reply::RET_EMAIL_ADDRESS_ERROR);
  }
  if (CallerAccount(call).plazioId != request.plazio_id()) return ReplyWithCode<Reply>(call, Reply::RET_FAIL);
  std::string password;
  for (int i = 0; i < maxPasswordCharacters; ++i) password += char('0' + randombytes_uniform(10));
  HashPasswordInBackground<Reply>(call, password, [address, password](Call& call, Safe& safe, const std::string& hash) {
    if (safe.passwordHash.empty() || safe.passwordEmailsToday >= maxPasswordEmailsPerDay)
      return ReplyWithCode<Reply>(call, Reply::RET_FAIL);
    safe.passwordHash = hash;
    safe.unlockedClientRunId.clear();
    safe.wrongAttempts = 0;
    safe.lockedUntilMs = 0;
    ++safe.passwordEmailsToday;
    SaveSafe(call.server, safe);
    call.server.options.sendEmail(address, "Mật khẩu két vàng mới của bạn · Your new safe password: " + password);
    ReplyWithCode<Reply>(call, Reply::RET_OK);
  });
}

// ---- gold in and out -------------------------------------------------------------------------------
// Moves gold between the player's balance and the safe. The safe must be unlocked, and the player must not be at a
// table. The fee is taken from the moved gold.
UpdateSafeMoneyReply::eRetCode TransferSafeGold(Call& call, const Common::UpdateSafeMoneyRequest& request) {
  Server& server = call.server;
  const int64_t account = call.connection.authenticatedAccount, gold = request.change_money();
  const bool isWithdrawal = request.safe_type();  // true: from the safe to the player's balance
  Safe safe = LoadSafe(server, account);
  if (!IsUnlocked(call, safe) || gold < 1 || call.session().location.IsAtTable()) return UpdateSafeMoneyReply::RET_FAIL;
  const Account owner = *server.accounts.Find(account);
  if (gold > (isWithdrawal ? owner.safeGold : owner.gold)) return UpdateSafeMoneyReply::RET_NOT_ENOUGH;
  if (safe.transfersToday >= TermsOf(safe).transfersPerDay) return UpdateSafeMoneyReply::RET_MAX_USE_COUNT;
  // In two steps, because gold * percent could exceed 64 bits.
  const int64_t fee =
      gold / 100 * TermsOf(safe).transferFeePercent + gold % 100 * TermsOf(safe).transferFeePercent / 100;
  if (!isWithdrawal && owner.safeGold + gold - fee > CapacityWithVipBonus(server, TermsOf(safe), account)) {
    return UpdateSafeMoneyReply::RET_MAX_GOLD_BALANCE_ALLOW;
  }
  // An empty safe costs nothing, so its first month starts now.
  if (!owner.safeGold) safe.monthlyFeesPaidUntilMs = UnixMilliseconds(server);
  ++safe.transfersToday;
  const auto [from, to] = isWithdrawal ? std::pair{BalanceKind::SafeGold, BalanceKind::Gold}
                                       : std::pair{BalanceKind::Gold, BalanceKind::SafeGold};
  server.database.InTransaction([&] {
    SaveSafe(server, safe);
    server.accounts.TransferFundsOrThrow(isWithdrawal ? "from the safe" : "to the safe",
                                         {{account, -gold, from}, {account, gold - fee, to}, {houseAccount, fee}});
  });
  return UpdateSafeMoneyReply::RET_OK;
}

// If a bought tier ended, moves all gold from the safe back to the player's balance. Otherwise charges the storage fee
// for each month since the last charge, but for 12 months at most. Does nothing while the player is at a table.
void ApplySafeTerms(Server& server, int64_t account) {
  if (server.FindSession(account)->location.IsAtTable()) return;  // the client shows the notices only in the lobby
  Safe safe = LoadSafe(server, account);
  const int64_t now = UnixMilliseconds(server), gold = server.accounts.Find(account)->safeGold;
  if (safe.tierEndsAtMs && safe.tierEndsAtMs <= now) {
    Common::WarningSafeMoneyServiceExpiredToC notice;
    notice.set_withdraw_gold(gold);
    notice.set_pre_safe_type(TermsOf(safe).type);
    safe.tier = SafeInfo::FREE;
    safe.tierEndsAtMs = 0;
    server.database.InTransaction([&] {
      SaveSafe(server, safe);
      server.accounts.TransferFundsOrThrow("end of the safe",
                                           {{account, -gold, BalanceKind::SafeGold}, {account, gold}});
    });
    return server.Push(account, notice);
  }
  const int64_t months = (now - safe.monthlyFeesPaidUntilMs) / monthMilliseconds;
  if (!gold || !TermsOf(safe).monthlyFeePercent || months < 1) return;
  const int64_t chargedMonths = std::min<int64_t>(months, 12);
  int64_t remaining = gold;
  for (int64_t i = 0; i < chargedMonths; ++i) {
    remaining -= remaining / 100 * TermsOf(safe).monthlyFeePercent;
  }
  const int64_t fee = gold - remaining;
  safe.monthlyFeesPaidUntilMs += months * monthMilliseconds;
  server.database.InTransaction([&] {
    SaveSafe(server, safe);
    server.accounts.TransferFundsOrThrow("safe-keeping", {{account, -fee, BalanceKind::SafeGold}, {houseAccount, fee}});
  });
  Common::NoticeSafeMoneyUpdateToC notice;
  notice.set_maintain_fee_gold(fee);
  notice.set_maintain_fee_charge_times(static_cast<int>(chargedMonths));
  PushSafeNotice(server, safe, notice);
}

constexpr double safeCheckIntervalSeconds = 60;

void ApplySafeTermsEveryMinute(Server& server) {
  // The next run is scheduled first, so that an exception in this one can't end the repetition.
  server.RunAfter(safeCheckIntervalSeconds, [&server] { ApplySafeTermsEveryMinute(server); });
  for (auto& [account, session] : server.sessions) {
    if (session.connectionId) ApplySafeTerms(server, account);
  }
}

}  // namespace

SafeInfo::eUpgradePackType SafeTierOf(Server& server, int64_t account) {
  return SafeInfo::eUpgradePackType(LoadSafe(server, account).tier);
}

std::string EmailOf(Server& server, int64_t account) {
  auto row = server.database.Query("SELECT address FROM emails WHERE account = ?", account);
  return row.executeStep() ? row.getColumn(0).getString() : "";
}

void GrantSafeTierMonth(Server& server, int64_t account, SafeInfo::eUpgradePackType tier) {
  Safe safe = LoadSafe(server, account);
  const int64_t now = UnixMilliseconds(server);
  if (tier > safe.tier) {
    safe.tier = tier;
    safe.tierEndsAtMs = now + monthMilliseconds;
  } else if (tier == safe.tier) {
    safe.tierEndsAtMs = std::max(safe.tierEndsAtMs, now) + monthMilliseconds;
  } else {  // A cheaper tier, paid before the upgrade. The current tier then lasts at least a month from now.
    safe.tierEndsAtMs = std::max(safe.tierEndsAtMs, now + monthMilliseconds);
  }
  SaveSafe(server, safe);
  server.RunAfter(0, [&server, account] {  // runs after the caller's transaction
    Common::NoticeSafeMoneyUpdateToC notice;
    notice.set_notice_type(Common::NoticeSafeMoneyUpdateToC::COMPLETE_PURCHASE);
    PushSafeNotice(server, LoadSafe(server, account), notice);
  });
}

const ServiceRegistration safeService([](Server& server) {
  // The columns have the order of SaveSafe. `grade` is the tier, `moves` are the transfers, `letters` the emails with
  // new passwords.
  server.database.EnsureTable(
      "safes",
      "account INTEGER PRIMARY KEY, password TEXT, run TEXT, wrong INTEGER, closed_until INTEGER, "
      "grade INTEGER, until INTEGER, today INTEGER, moves INTEGER, letters INTEGER, fees_since INTEGER");
  server.database.EnsureTable("emails", "account INTEGER PRIMARY KEY, address TEXT");
  server.AddHandler<Common::EnterSafeMoneyServiceRequest>(Needs::Nickname, CheckSafeEntry);
  server.AddHandler<Common::CreateSafeMoneyServicePasswordRequest>(Needs::Nickname, CreateSafePassword);
  server.AddHandler<Common::CheckSafeMoneyServicePasswordRequest>(Needs::Nickname, UnlockSafe);
  server.AddHandler<Common::UpdateSafeMoneyPasswordRequest>(Needs::Nickname, ChangeSafePassword);
  server.AddHandler<Common::FindSafeMoneyPasswordRequest>(Needs::Nickname, ResetSafePassword);
  server.AddHandler<Common::UpdateSafeMoneyRequest>(
      Needs::Nickname, [](Call& call, const Common::UpdateSafeMoneyRequest& request) {
        UpdateSafeMoneyReply reply;
        reply.set_ret_code(TransferSafeGold(call, request));
        reply.set_safe_type(request.safe_type());
        reply.set_change_money(request.change_money());
        *reply.mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
        *reply.mutable_safe_money_info() =
            ToSafeInfo(call.server, LoadSafe(call.server, call.connection.authenticatedAccount));
        call.Reply(reply);
      });
  server.onAppOrLobbyEntered.push_back(
      [](Call& call) { ApplySafeTerms(call.server, call.connection.authenticatedAccount); });
  server.RunAfter(safeCheckIntervalSeconds, [&server] { ApplySafeTermsEveryMinute(server); });
});

}  // namespace plazio
