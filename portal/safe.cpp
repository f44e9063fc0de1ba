// The safe: stores a player's gold behind a password of its own. The player must enter it once per run of the app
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
  int64_t capacity;                           // in gold
  int durationDays;                           // after each purchase; 0: unlimited
  int transfersPerDay;                        // in and out together
  int transferFeePercent, storageFeePercent;  // the storage fee is charged every month on all gold in the safe
};
constexpr TierTerms tierTerms[] = {{SafeInfo::FREE, 20'000'000, 0, 5, 2, 1},
                                   {SafeInfo::SILVER, 100'000'000, 30, 20, 1, 0},
                                   {SafeInfo::PREMIUM, 1'000'000'000'000, 30, 100, 0, 0}};
constexpr std::pair<int64_t, SafeInfo::eUpgradePackType> amountButtons[] = {
    {1'000'000, SafeInfo::FREE},
    {5'000'000, SafeInfo::FREE},
    {10'000'000, SafeInfo::FREE},
    {50'000'000, SafeInfo::SILVER},
    {100'000'000, SafeInfo::PREMIUM},
    {500'000'000, SafeInfo::PREMIUM},
    {-1, SafeInfo::FREE}};  // -1: typed by the player

constexpr int64_t monthMilliseconds = 30 * dayMilliseconds;
constexpr int maxPasswordCharacters = 6;  // the client's input field takes no more
constexpr int maxPasswordMailsPerDay = 3;
constexpr double minSafeLevel = 1;

struct Safe {
  int64_t account = 0;
  std::string passwordHash;   // a slow salted hash; empty: none set yet
  std::string unlockedRunId;  // the run of the app in which the password was entered
  int wrongAttempts = 0;
  int64_t lockedUntil = 0;  // ms since 1970, like the other times
  int tier = SafeInfo::FREE;
  int64_t tierEndsAt = 0;  // 0: never
  int countersDay = 0, transfersToday = 0, passwordMailsToday = 0;
  int64_t feesPaidUntil = 0;
};

const TierTerms& TermsOf(const Safe& safe) { return tierTerms[std::clamp(safe.tier, 1, 3) - 1]; }

Safe LoadSafe(Server& server, int64_t account) {
  Safe safe;
  safe.account = account;
  safe.countersDay = Today(server);
  safe.feesPaidUntil = UnixMilliseconds(server);
  auto row = server.database.Query(
      "SELECT password, run, wrong, closed_until, grade, until, today, moves, letters, fees_since FROM safes "
      "WHERE account = ?",
      account);
  if (!row.executeStep()) return safe;
  safe.passwordHash = row.getColumn(0).getString();
  safe.unlockedRunId = row.getColumn(1).getString();
  safe.wrongAttempts = row.getColumn(2);
  safe.lockedUntil = row.getColumn(3);
  safe.tier = row.getColumn(4);
  safe.tierEndsAt = row.getColumn(5);
  if (row.getColumn(6).getInt() == safe.countersDay) {
    safe.transfersToday = row.getColumn(7);
    safe.passwordMailsToday = row.getColumn(8);
  }
  safe.feesPaidUntil = row.getColumn(9);
  return safe;
}

void SaveSafe(Server& server, const Safe& safe) {
  server.database.Run("INSERT OR REPLACE INTO safes VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)", safe.account,
                      safe.passwordHash, safe.unlockedRunId, safe.wrongAttempts, safe.lockedUntil, safe.tier,
                      safe.tierEndsAt, safe.countersDay, safe.transfersToday, safe.passwordMailsToday,
                      safe.feesPaidUntil);
}

int64_t CapacityOf(Server& server, const TierTerms& grade, int64_t account) {
  return grade.capacity + VipBenefitsOf(VipLevelOf(server, account)).extraSafeCapacity;
}

// ---- messages to the client ------------------------------------------------------------------------
SafeInfo ToSafeInfo(Server& server, const Safe& safe) {
  SafeInfo info;
  info.set_safemoney(server.accounts.Find(safe.account)->safeGold);
  info.set_today_max_count(TermsOf(safe).transfersPerDay);
  info.set_today_use_count(safe.transfersToday);
  info.set_current_safe_type(TermsOf(safe).type);
  for (auto [gold, least] : amountButtons) {
    auto& button = *info.add_denominationitems();
    button.set_id(info.denominationitems_size());
    button.set_gold_value(gold);
    button.set_safe_type(least);
    button.set_order(info.denominationitems_size());
  }
  for (const Product& product : Products()) {
    if (product.goods != Product::SilverSafe && product.goods != Product::PremiumSafe) continue;
    auto& upgrade = *info.add_upgradeitems();
    *upgrade.mutable_item() = ToProductInfo(product);
    upgrade.set_safe_type(product.goods == Product::SilverSafe ? SafeInfo::SILVER : SafeInfo::PREMIUM);
  }
  for (const TierTerms& one : tierTerms) {
    auto& terms = *info.add_default_grades();
    terms.set_safe_type(one.type);
    terms.set_balance_gold_allow(CapacityOf(server, one, safe.account));
    terms.set_duration(one.durationDays);
    terms.set_transaction_allow(one.transfersPerDay);
    terms.set_transaction_fee(one.transferFeePercent);
    terms.set_maintain_fee(one.storageFeePercent);
  }
  return info;
}

void PushSafeNotice(Server& server, const Safe& safe, Common::NoticeSafeMoneyUpdateToC& notice) {
  *notice.mutable_info() = ToSafeInfo(server, safe);
  *notice.mutable_user_info()->mutable_currency_info() = ToCurrencyInfo(*server.accounts.Find(safe.account));
  server.Push(safe.account, notice);
}

// ---- the password ----------------------------------------------------------------------------------
bool IsValidNewPassword(const std::string& word) {
  return !word.empty() && CountCharacters(word) <= maxPasswordCharacters;
}

// Checks the password in the background, then calls `then`. If too much background work is waiting, the reply has no
// result code, and the player may try again.
using OnPasswordChecked = std::function<void(Call&, Safe& safe, bool isRight)>;
template <class Reply> void CheckPasswordThen(Call& call, const std::string& password, OnPasswordChecked then) {
  Safe safe = LoadSafe(call.server, call.connection.account);
  const std::string hash = SafePasswordHash(call.server, call.connection.account);
  if (hash.empty()) return then(call, safe, false);
  auto fits = std::make_shared<bool>();
  auto next = [fits, then, hash](Call& call) {
    const bool isRight = RecordSafePasswordAttempt(call.server, call.connection.account, hash, *fits);
    Safe safe = LoadSafe(call.server, call.connection.account);
    then(call, safe, isRight);
  };
  const bool isTaken =
      call.RunInBackground([fits, password, hash] { *fits = IsCorrectPassword(password, hash); }, next);
  if (!isTaken) call.Reply(Reply());
}

// Hashes the password in the background, then calls `then` with the hash and the current state of the safe.
template <class Reply>
void HashPasswordThen(Call& call, const std::string& password,
                      std::function<void(Call&, Safe& safe, const std::string& hash)> then) {
  auto hash = std::make_shared<std::string>();
  auto next = [hash, then](Call& call) {
    Safe safe = LoadSafe(call.server, call.connection.account);
    then(call, safe, *hash);
  };
  if (!call.RunInBackground([hash, password] { *hash = HashPassword(password); }, next)) call.Reply(Reply());
}

bool IsUnlocked(Call& call, const Safe& safe) {
  return !safe.unlockedRunId.empty() && safe.unlockedRunId == call.session().clientRunId;
}

void EnterSafe(Call& call, const Common::EnterSafeMoneyServiceRequest&) {
  using Reply = Common::EnterSafeMoneyServiceReply;
  Reply answer;
  const bool isYoung = CallerAccount(call).level < minSafeLevel;
  const bool isNew = LoadSafe(call.server, call.connection.account).passwordHash.empty();
  answer.set_ret_code(isYoung ? Reply::LEVEL_ERROR : isNew ? Reply::CREATE_PASSWORD : Reply::SUCCESS);
  answer.set_limit_level(int(minSafeLevel));
  call.Reply(answer);
}

template <class Reply> void ReplyToUnlock(Call& call, Safe& safe, bool isRight) {
  Reply answer;
  answer.set_ret_code(isRight ? Reply::SUCCESS : Reply::FAIL);
  if (isRight) {
    safe.unlockedRunId = call.session().clientRunId;
    SaveSafe(call.server, safe);
    *answer.mutable_safe_money_info() = ToSafeInfo(call.server, safe);
  }
  call.Reply(answer);
}

void CreatePassword(Call& call, const Common::CreateSafeMoneyServicePasswordRequest& request) {
  using Reply = Common::CreateSafeMoneyServicePasswordReply;
  Safe safe = LoadSafe(call.server, call.connection.account);
  if (!safe.passwordHash.empty() || !IsValidNewPassword(request.password()))
    return ReplyToUnlock<Reply>(call, safe, false);
  HashPasswordThen<Reply>(call, request.password(), [](Call& call, Safe& safe, const std::string& hash) {
    const bool isNew = safe.passwordHash.empty();
    if (isNew) safe.passwordHash = hash;
    ReplyToUnlock<Reply>(call, safe, isNew);
  });
}

void CheckPassword(Call& call, const Common::CheckSafeMoneyServicePasswordRequest& request) {
  using Reply = Common::CheckSafeMoneyServicePasswordReply;
  CheckPasswordThen<Reply>(call, request.password(), ReplyToUnlock<Reply>);
}

template <class Reply> void ReplyWithCode(Call& call, typename Reply::eRetCode code) {
  Reply answer;
  answer.set_ret_code(code);
  call.Reply(answer);
}

void ChangePassword(Call& call, const Common::UpdateSafeMoneyPasswordRequest& wish) {
  using Reply = Common::UpdateSafeMoneyPasswordReply;
  if (!IsUnlocked(call, LoadSafe(call.server, call.connection.account)) || !IsValidNewPassword(wish.newpassword())) {
    return ReplyWithCode<Reply>(call, Reply::RET_FAIL);
  }
  CheckPasswordThen<Reply>(call, wish.currentpassword(), [wish](Call& call, Safe&, bool isRight) {
    if (!isRight) return ReplyWithCode<Reply>(call, Reply::RET_PASSWORD_WRONG);
    if (wish.newpassword() != wish.newpassword_check()) return ReplyWithCode<Reply>(call, Reply::RET_NEW_PASSWORD_DIFF);
    if (wish.newpassword() == wish.currentpassword()) return ReplyWithCode<Reply>(call, Reply::RET_NEW_PASSWORD_SAME);
    HashPasswordThen<Reply>(call, wish.newpassword(), [](Call& call, Safe& safe, const std::string& hash) {
      safe.passwordHash = hash;
      SaveSafe(call.server, safe);
      ReplyWithCode<Reply>(call, Reply::RET_OK);
    });
  });
}

// Replaces a forgotten password by a random one, since only its hash is stored. It is mailed to the address that the
// player gave earlier, and only if the request names the same one.
void SendNewPassword(Call& call, const Common::FindSafeMoneyPasswordRequest& request) {
  using Reply = Common::FindSafeMoneyPasswordReply;
  const std::string address = EmailOf(call.server, call.connection.account);
  if (address.empty() || FoldCase(address) != FoldCase(request.email())) {
    return ReplyWithCode<Reply>(call, Reply::RET_EMAIL_ADDRESS_ERROR);
  }
  const bool isOwn = CallerAccount(call).plazioId == request.plazio_id();
  if (!isOwn) return ReplyWithCode<Reply>(call, Reply::RET_FAIL);
  std::string password;
  for (int i = 0; i < maxPasswordCharacters; ++i) password += char('0' + randombytes_uniform(10));
  HashPasswordThen<Reply>(call, password, [address, password](Call& call, Safe& safe, const std::string& hash) {
    if (safe.passwordHash.empty() || safe.passwordMailsToday >= maxPasswordMailsPerDay)
      return ReplyWithCode<Reply>(call, Reply::RET_FAIL);
    safe.passwordHash = hash;
    safe.unlockedRunId.clear();
    safe.lockedUntil = 0;
    ++safe.passwordMailsToday;
    SaveSafe(call.server, safe);
    call.server.options.sendEmail(address, "Mật khẩu két vàng mới của bạn · Your new safe password: " + password);
    ReplyWithCode<Reply>(call, Reply::RET_OK);
  });
}

// ---- gold in and out -------------------------------------------------------------------------------
UpdateSafeMoneyReply::eRetCode MoveGold(Call& call, const Common::UpdateSafeMoneyRequest& wish) {
  Server& server = call.server;
  const int64_t account = call.connection.account, gold = wish.change_money();
  const bool isOut = wish.safe_type();
  Safe safe = LoadSafe(server, account);
  if (!IsUnlocked(call, safe) || gold < 1 || call.session().location.IsTable()) return UpdateSafeMoneyReply::RET_FAIL;
  const Account owner = *server.accounts.Find(account);
  if (gold > (isOut ? owner.safeGold : owner.gold)) return UpdateSafeMoneyReply::RET_NOT_ENOUGH;
  if (safe.transfersToday >= TermsOf(safe).transfersPerDay) return UpdateSafeMoneyReply::RET_MAX_USE_COUNT;
  const int64_t fee =
      gold / 100 * TermsOf(safe).transferFeePercent + gold % 100 * TermsOf(safe).transferFeePercent / 100;
  if (!isOut && owner.safeGold + gold - fee > CapacityOf(server, TermsOf(safe), account)) {
    return UpdateSafeMoneyReply::RET_MAX_GOLD_BALANCE_ALLOW;
  }
  if (!owner.safeGold) safe.feesPaidUntil = UnixMilliseconds(server);
  ++safe.transfersToday;
  const auto [from, to] =
      isOut ? std::pair{BalanceKind::Safe, BalanceKind::Gold} : std::pair{BalanceKind::Gold, BalanceKind::Safe};
  server.database.InTransaction([&] {
    SaveSafe(server, safe);
    server.accounts.TransferFundsOrThrow(isOut ? "from the safe" : "to the safe",
                                         {{account, -gold, from}, {account, gold - fee, to}, {houseAccount, fee}});
  });
  return UpdateSafeMoneyReply::RET_OK;
}

// If a bought tier has ended, moves all gold from the safe back to the player's balance. Otherwise charges the storage
// fee for each month since the last one, 12 at most.
void ApplyFeesAndExpiry(Server& server, int64_t account) {
  if (server.SessionOf(account)->location.IsTable()) return;  // the client shows this only in the lobby
  Safe safe = LoadSafe(server, account);
  const int64_t now = UnixMilliseconds(server), gold = server.accounts.Find(account)->safeGold;
  if (safe.tierEndsAt && safe.tierEndsAt <= now) {
    Common::WarningSafeMoneyServiceExpiredToC notice;
    notice.set_withdraw_gold(gold);
    notice.set_pre_safe_type(TermsOf(safe).type);
    safe.tier = SafeInfo::FREE;
    safe.tierEndsAt = 0;
    server.database.InTransaction([&] {
      SaveSafe(server, safe);
      server.accounts.TransferFundsOrThrow("end of the safe", {{account, -gold, BalanceKind::Safe}, {account, gold}});
    });
    return server.Push(account, notice);
  }
  const int64_t months = (now - safe.feesPaidUntil) / monthMilliseconds;
  if (!gold || !TermsOf(safe).storageFeePercent || months < 1) return;
  int64_t left = gold;
  for (int64_t i = 0; i < std::min<int64_t>(months, 12); ++i) left -= left / 100 * TermsOf(safe).storageFeePercent;
  safe.feesPaidUntil += months * monthMilliseconds;
  server.database.InTransaction([&] {
    SaveSafe(server, safe);
    server.accounts.TransferFundsOrThrow("safe-keeping",
                                         {{account, left - gold, BalanceKind::Safe}, {houseAccount, gold - left}});
  });
  Common::NoticeSafeMoneyUpdateToC notice;
  notice.set_maintain_fee_gold(gold - left);
  notice.set_maintain_fee_charge_times(static_cast<int>(months));
  PushSafeNotice(server, safe, notice);
}

void ApplyAllFeesAndExpiry(Server& server) {
  server.RunAfter(60,
                  [&server] { ApplyAllFeesAndExpiry(server); });  // first, so that an error can't end the repetition
  for (auto& [account, session] : server.sessions) {
    if (session.connectionId) ApplyFeesAndExpiry(server, account);
  }
}

}  // namespace

int SafeTierOf(Server& server, int64_t account) { return LoadSafe(server, account).tier; }

std::string EmailOf(Server& server, int64_t account) {
  auto known = server.database.Query("SELECT address FROM emails WHERE account = ?", account);
  return known.executeStep() ? known.getColumn(0).getString() : "";
}

void UpgradeSafe(Server& server, int64_t account, SafeInfo::eUpgradePackType grade) {
  Safe safe = LoadSafe(server, account);
  const int64_t now = UnixMilliseconds(server);
  if (grade >= safe.tier) {
    safe.tierEndsAt = (safe.tier == grade ? std::max(safe.tierEndsAt, now) : now) + monthMilliseconds;
    safe.tier = grade;
  } else {  // a cheaper tier, paid for before the upgrade, must not shorten or downgrade the present one
    safe.tierEndsAt = std::max(safe.tierEndsAt, now + monthMilliseconds);
  }
  SaveSafe(server, safe);
  server.RunAfter(0, [&server, account] {  // after the caller's transaction
    Common::NoticeSafeMoneyUpdateToC notice;
    notice.set_notice_type(Common::NoticeSafeMoneyUpdateToC::COMPLETE_PURCHASE);
    PushSafeNotice(server, LoadSafe(server, account), notice);
  });
}

const Service safeService([](Server& server) {
  server.database.EnsureTable(
      "safes",
      "account INTEGER PRIMARY KEY, password TEXT, run TEXT, wrong INTEGER, closed_until INTEGER, "
      "grade INTEGER, until INTEGER, today INTEGER, moves INTEGER, letters INTEGER, fees_since INTEGER");
  server.database.EnsureTable("emails", "account INTEGER PRIMARY KEY, address TEXT");
  server.AddHandler<Common::EnterSafeMoneyServiceRequest>(Needs::Nickname, EnterSafe);
  server.AddHandler<Common::CreateSafeMoneyServicePasswordRequest>(Needs::Nickname, CreatePassword);
  server.AddHandler<Common::CheckSafeMoneyServicePasswordRequest>(Needs::Nickname, CheckPassword);
  server.AddHandler<Common::UpdateSafeMoneyPasswordRequest>(Needs::Nickname, ChangePassword);
  server.AddHandler<Common::FindSafeMoneyPasswordRequest>(Needs::Nickname, SendNewPassword);
  server.AddHandler<Common::UpdateSafeMoneyRequest>(
      Needs::Nickname, [](Call& call, const Common::UpdateSafeMoneyRequest& wish) {
        UpdateSafeMoneyReply answer;
        answer.set_ret_code(MoveGold(call, wish));
        answer.set_safe_type(wish.safe_type());
        answer.set_change_money(wish.change_money());
        *answer.mutable_user_currency_info() = ToCurrencyInfo(CallerAccount(call));
        *answer.mutable_safe_money_info() = ToSafeInfo(call.server, LoadSafe(call.server, call.connection.account));
        call.Reply(answer);
      });
  server.onLobbyEntered.push_back([](Call& call) { ApplyFeesAndExpiry(call.server, call.connection.account); });
  server.RunAfter(60, [&server] { ApplyAllFeesAndExpiry(server); });
});

}  // namespace plazio
