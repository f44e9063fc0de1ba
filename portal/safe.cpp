// The safe: gold behind a password of its own. Whoever has not given it in this run of the app moves nothing.
#include <sodium.h>

#include "portal/calendar.h"
#include "portal/gold.h"
#include "portal/names.h"
#include "portal/safe_password.h"

namespace plazio {

namespace {

using Info = Common::SafeMoneyInfo;
using Common::UpdateSafeMoneyReply;

struct Grade {
  Info::eUpgradePackType type;
  int64_t room;          // gold
  int days;              // that it lasts once bought
  int moves;             // a day, in and out together
  int moveFee, keepFee;  // percent; the second of all that lies there, every month
};
constexpr Grade grades[] = {{Info::FREE, 20'000'000, 0, 5, 2, 1},
                            {Info::SILVER, 100'000'000, 30, 20, 1, 0},
                            {Info::PREMIUM, 1'000'000'000'000, 30, 100, 0, 0}};
constexpr std::pair<int64_t, Info::eUpgradePackType> buttons[] = {
    {1'000'000, Info::FREE},      {5'000'000, Info::FREE},      {10'000'000, Info::FREE}, {50'000'000, Info::SILVER},
    {100'000'000, Info::PREMIUM}, {500'000'000, Info::PREMIUM}, {-1, Info::FREE}};  // -1: he types it

constexpr int64_t month = 30 * oneDay;
constexpr int mostLetters = 6;      // the client's entry takes no more
constexpr int mostLettersSent = 3;  // a day, with a new password
constexpr double leastLevel = 1;

struct Safe {
  int64_t account = 0;
  std::string password;  // as a slow salted hash; empty: there is none yet
  std::string run;       // of the app, in which the password was given
  int wrong = 0;
  int64_t closedUntil = 0;  // after too many wrong ones
  int grade = Info::FREE;
  int64_t until = 0;  // of a bought grade
  int today = 0, moves = 0, letters = 0;
  int64_t feesSince = 0;
};

const Grade& GradeOf(const Safe& safe) { return grades[std::clamp(safe.grade, 1, 3) - 1]; }

Safe Load(Hall& hall, int64_t account) {
  Safe safe;
  safe.account = account;
  safe.today = Today(hall);
  safe.feesSince = WallClock(hall);
  auto row = hall.database.Ask(
      "SELECT password, run, wrong, closed_until, grade, until, today, moves, letters, fees_since FROM safes "
      "WHERE account = ?",
      account);
  if (!row.executeStep()) return safe;
  safe.password = row.getColumn(0).getString();
  safe.run = row.getColumn(1).getString();
  safe.wrong = row.getColumn(2);
  safe.closedUntil = row.getColumn(3);
  safe.grade = row.getColumn(4);
  safe.until = row.getColumn(5);
  if (row.getColumn(6).getInt() == safe.today) {
    safe.moves = row.getColumn(7);
    safe.letters = row.getColumn(8);
  }
  safe.feesSince = row.getColumn(9);
  return safe;
}

void Save(Hall& hall, const Safe& safe) {
  hall.database.Run("INSERT OR REPLACE INTO safes VALUES(?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)", safe.account, safe.password,
                    safe.run, safe.wrong, safe.closedUntil, safe.grade, safe.until, safe.today, safe.moves,
                    safe.letters, safe.feesSince);
}

int64_t RoomOf(Hall& hall, const Grade& grade, int64_t account) {
  return grade.room + BenefitsOf(VipLevelOf(hall, account)).safeRoom;
}

// ---- what the client shows of it -------------------------------------------------------------------
Info Describe(Hall& hall, const Safe& safe) {
  Info info;
  info.set_safemoney(hall.accounts.Find(safe.account)->safeGold);
  info.set_today_max_count(GradeOf(safe).moves);
  info.set_today_use_count(safe.moves);
  info.set_current_safe_type(GradeOf(safe).type);
  for (auto [gold, least] : buttons) {
    auto& button = *info.add_denominationitems();
    button.set_id(info.denominationitems_size());
    button.set_gold_value(gold);
    button.set_safe_type(least);
    button.set_order(info.denominationitems_size());
  }
  for (const Product& product : Products()) {
    if (product.gives != Product::SilverSafe && product.gives != Product::PremiumSafe) continue;
    auto& upgrade = *info.add_upgradeitems();
    *upgrade.mutable_item() = Describe(product);
    upgrade.set_safe_type(product.gives == Product::SilverSafe ? Info::SILVER : Info::PREMIUM);
  }
  for (const Grade& one : grades) {
    auto& terms = *info.add_default_grades();
    terms.set_safe_type(one.type);
    terms.set_balance_gold_allow(RoomOf(hall, one, safe.account));
    terms.set_duration(one.days);
    terms.set_transaction_allow(one.moves);
    terms.set_transaction_fee(one.moveFee);
    terms.set_maintain_fee(one.keepFee);
  }
  return info;
}

void Tell(Hall& hall, const Safe& safe, Common::NoticeSafeMoneyUpdateToC& notice) {
  *notice.mutable_info() = Describe(hall, safe);
  *notice.mutable_user_info()->mutable_currency_info() = DescribePurses(*hall.accounts.Find(safe.account));
  hall.Push(safe.account, notice);
}

// ---- the password ----------------------------------------------------------------------------------
bool CanBePassword(const std::string& word) { return !word.empty() && CountLetters(word) <= mostLetters; }

// Where too much waits to be weighed already, neither yes nor no is the answer, and he may try again.
using Weighed = std::function<void(Call&, Safe& safe, bool isRight)>;
template <class Reply> void Weigh(Call& call, const std::string& password, Weighed then) {
  Safe safe = Load(call.hall, call.visit.account);
  const std::string hash = SafeHashToWeigh(call.hall, call.visit.account);
  if (hash.empty()) return then(call, safe, false);
  auto fits = std::make_shared<bool>();
  auto next = [fits, then, hash](Call& call) {
    const bool isRight = CountSafeTry(call.hall, call.visit.account, hash, *fits);
    Safe safe = Load(call.hall, call.visit.account);
    then(call, safe, isRight);
  };
  const bool isTaken = call.Beside([fits, password, hash] { *fits = IsPassword(password, hash); }, next);
  if (!isTaken) call.Reply(Reply());
}

// What follows finds the safe as it is then, and the new password's hash.
template <class Reply>
void Hash(Call& call, const std::string& password,
          std::function<void(Call&, Safe& safe, const std::string& hash)> then) {
  auto hash = std::make_shared<std::string>();
  auto next = [hash, then](Call& call) {
    Safe safe = Load(call.hall, call.visit.account);
    then(call, safe, *hash);
  };
  if (!call.Beside([hash, password] { *hash = HashPassword(password); }, next)) call.Reply(Reply());
}

bool IsOpen(Call& call, const Safe& safe) { return !safe.run.empty() && safe.run == call.session().id; }

void EnterSafe(Call& call, const Common::EnterSafeMoneyServiceRequest&) {
  using Reply = Common::EnterSafeMoneyServiceReply;
  Reply answer;
  const bool isYoung = Who(call).level < leastLevel;
  const bool isNew = Load(call.hall, call.visit.account).password.empty();
  answer.set_ret_code(isYoung ? Reply::LEVEL_ERROR : isNew ? Reply::CREATE_PASSWORD : Reply::SUCCESS);
  answer.set_limit_level(int(leastLevel));
  call.Reply(answer);
}

template <class Reply> void Open(Call& call, Safe& safe, bool isRight) {
  Reply answer;
  answer.set_ret_code(isRight ? Reply::SUCCESS : Reply::FAIL);
  if (isRight) {
    safe.run = call.session().id;
    Save(call.hall, safe);
    *answer.mutable_safe_money_info() = Describe(call.hall, safe);
  }
  call.Reply(answer);
}

void CreatePassword(Call& call, const Common::CreateSafeMoneyServicePasswordRequest& request) {
  using Reply = Common::CreateSafeMoneyServicePasswordReply;
  Safe safe = Load(call.hall, call.visit.account);
  if (!safe.password.empty() || !CanBePassword(request.password())) return Open<Reply>(call, safe, false);
  Hash<Reply>(call, request.password(), [](Call& call, Safe& safe, const std::string& hash) {
    const bool isNew = safe.password.empty();
    if (isNew) safe.password = hash;
    Open<Reply>(call, safe, isNew);
  });
}

void CheckPassword(Call& call, const Common::CheckSafeMoneyServicePasswordRequest& request) {
  using Reply = Common::CheckSafeMoneyServicePasswordReply;
  Weigh<Reply>(call, request.password(), Open<Reply>);
}

template <class Reply> void Answer(Call& call, typename Reply::eRetCode code) {
  Reply answer;
  answer.set_ret_code(code);
  call.Reply(answer);
}

void ChangePassword(Call& call, const Common::UpdateSafeMoneyPasswordRequest& wish) {
  using Reply = Common::UpdateSafeMoneyPasswordReply;
  if (!IsOpen(call, Load(call.hall, call.visit.account)) || !CanBePassword(wish.newpassword())) {
    return Answer<Reply>(call, Reply::RET_FAIL);
  }
  Weigh<Reply>(call, wish.currentpassword(), [wish](Call& call, Safe&, bool isRight) {
    if (!isRight) return Answer<Reply>(call, Reply::RET_PASSWORD_WRONG);
    if (wish.newpassword() != wish.newpassword_check()) return Answer<Reply>(call, Reply::RET_NEW_PASSWORD_DIFF);
    if (wish.newpassword() == wish.currentpassword()) return Answer<Reply>(call, Reply::RET_NEW_PASSWORD_SAME);
    Hash<Reply>(call, wish.newpassword(), [](Call& call, Safe& safe, const std::string& hash) {
      safe.password = hash;
      Save(call.hall, safe);
      Answer<Reply>(call, Reply::RET_OK);
    });
  });
}

// A forgotten one cannot be read, so he gets another. The letter goes to his own address only.
void SendPassword(Call& call, const Common::FindSafeMoneyPasswordRequest& request) {
  using Reply = Common::FindSafeMoneyPasswordReply;
  const std::string address = EmailOf(call.hall, call.visit.account);
  if (address.empty() || Fold(address) != Fold(request.email())) {
    return Answer<Reply>(call, Reply::RET_EMAIL_ADDRESS_ERROR);
  }
  const bool isOwn = Who(call).plazioId == request.plazio_id();
  if (!isOwn) return Answer<Reply>(call, Reply::RET_FAIL);
  std::string password;
  for (int i = 0; i < mostLetters; ++i) password += char('0' + randombytes_uniform(10));
  Hash<Reply>(call, password, [address, password](Call& call, Safe& safe, const std::string& hash) {
    if (safe.password.empty() || safe.letters >= mostLettersSent) return Answer<Reply>(call, Reply::RET_FAIL);
    safe.password = hash;
    safe.run.clear();
    safe.closedUntil = 0;
    ++safe.letters;
    Save(call.hall, safe);
    call.hall.options.mail(address, "Mật khẩu két vàng mới của bạn · Your new safe password: " + password);
    Answer<Reply>(call, Reply::RET_OK);
  });
}

// ---- gold in and out -------------------------------------------------------------------------------
UpdateSafeMoneyReply::eRetCode MoveGold(Call& call, const Common::UpdateSafeMoneyRequest& wish) {
  Hall& hall = call.hall;
  const int64_t account = call.visit.account, gold = wish.change_money();
  const bool isOut = wish.safe_type();
  Safe safe = Load(hall, account);
  if (!IsOpen(call, safe) || gold < 1 || call.session().place.IsTable()) return UpdateSafeMoneyReply::RET_FAIL;
  const Account owner = *hall.accounts.Find(account);
  if (gold > (isOut ? owner.safeGold : owner.gold)) return UpdateSafeMoneyReply::RET_NOT_ENOUGH;
  if (safe.moves >= GradeOf(safe).moves) return UpdateSafeMoneyReply::RET_MAX_USE_COUNT;
  const int64_t fee = gold / 100 * GradeOf(safe).moveFee + gold % 100 * GradeOf(safe).moveFee / 100;
  if (!isOut && owner.safeGold + gold - fee > RoomOf(hall, GradeOf(safe), account)) {
    return UpdateSafeMoneyReply::RET_MAX_GOLD_BALANCE_ALLOW;
  }
  if (!owner.safeGold) safe.feesSince = WallClock(hall);
  ++safe.moves;
  const auto [from, to] = isOut ? std::pair{Purse::Safe, Purse::Gold} : std::pair{Purse::Gold, Purse::Safe};
  hall.database.Whole([&] {
    Save(hall, safe);
    hall.accounts.MustMove(isOut ? "from the safe" : "to the safe",
                           {{account, -gold, from}, {account, gold - fee, to}, {house, fee}});
  });
  return UpdateSafeMoneyReply::RET_OK;
}

// What time has brought: the end of a bought grade, whose gold goes back to the wallet, or the fee of a free one.
void Settle(Hall& hall, int64_t account) {
  if (hall.SessionOf(account)->place.IsTable()) return;  // only a lobby can tell him of it
  Safe safe = Load(hall, account);
  const int64_t now = WallClock(hall), gold = hall.accounts.Find(account)->safeGold;
  if (safe.until && safe.until <= now) {
    Common::WarningSafeMoneyServiceExpiredToC notice;
    notice.set_withdraw_gold(gold);
    notice.set_pre_safe_type(GradeOf(safe).type);
    safe.grade = Info::FREE;
    safe.until = 0;
    hall.database.Whole([&] {
      Save(hall, safe);
      hall.accounts.MustMove("end of the safe", {{account, -gold, Purse::Safe}, {account, gold}});
    });
    return hall.Push(account, notice);
  }
  const int64_t months = (now - safe.feesSince) / month;
  if (!gold || !GradeOf(safe).keepFee || months < 1) return;
  int64_t left = gold;
  for (int64_t i = 0; i < std::min<int64_t>(months, 12); ++i) left -= left / 100 * GradeOf(safe).keepFee;
  safe.feesSince += months * month;
  hall.database.Whole([&] {
    Save(hall, safe);
    hall.accounts.MustMove("safe-keeping", {{account, left - gold, Purse::Safe}, {house, gold - left}});
  });
  Common::NoticeSafeMoneyUpdateToC notice;
  notice.set_maintain_fee_gold(gold - left);
  notice.set_maintain_fee_charge_times(static_cast<int>(months));
  Tell(hall, safe, notice);
}

void SettleAll(Hall& hall) {                     // of those who are here
  hall.After(60, [&hall] { SettleAll(hall); });  // also if this time something fails
  for (auto& [account, session] : hall.sessions) {
    if (session.line) Settle(hall, account);
  }
}

}  // namespace

int SafeGradeOf(Hall& hall, int64_t account) { return Load(hall, account).grade; }

std::string EmailOf(Hall& hall, int64_t account) {
  auto known = hall.database.Ask("SELECT address FROM emails WHERE account = ?", account);
  return known.executeStep() ? known.getColumn(0).getString() : "";
}

void UpgradeSafe(Hall& hall, int64_t account, Info::eUpgradePackType grade) {
  Safe safe = Load(hall, account);
  const int64_t now = WallClock(hall);
  if (grade >= safe.grade) {
    safe.until = (safe.grade == grade ? std::max(safe.until, now) : now) + month;
    safe.grade = grade;
  } else {  // a smaller one that was paid for before: it takes nothing from the larger
    safe.until = std::max(safe.until, now + month);
  }
  Save(hall, safe);
  hall.After(0, [&hall, account] {  // once it is written for good
    Common::NoticeSafeMoneyUpdateToC notice;
    notice.set_notice_type(Common::NoticeSafeMoneyUpdateToC::COMPLETE_PURCHASE);
    Tell(hall, Load(hall, account), notice);
  });
}

const Service safe([](Hall& hall) {
  hall.database.Table(
      "safes",
      "account INTEGER PRIMARY KEY, password TEXT, run TEXT, wrong INTEGER, closed_until INTEGER, "
      "grade INTEGER, until INTEGER, today INTEGER, moves INTEGER, letters INTEGER, fees_since INTEGER");
  hall.database.Table("emails", "account INTEGER PRIMARY KEY, address TEXT");
  hall.On<Common::EnterSafeMoneyServiceRequest>(Needs::Name, EnterSafe);
  hall.On<Common::CreateSafeMoneyServicePasswordRequest>(Needs::Name, CreatePassword);
  hall.On<Common::CheckSafeMoneyServicePasswordRequest>(Needs::Name, CheckPassword);
  hall.On<Common::UpdateSafeMoneyPasswordRequest>(Needs::Name, ChangePassword);
  hall.On<Common::FindSafeMoneyPasswordRequest>(Needs::Name, SendPassword);
  hall.On<Common::UpdateSafeMoneyRequest>(Needs::Name, [](Call& call, const Common::UpdateSafeMoneyRequest& wish) {
    UpdateSafeMoneyReply answer;
    answer.set_ret_code(MoveGold(call, wish));
    answer.set_safe_type(wish.safe_type());
    answer.set_change_money(wish.change_money());
    *answer.mutable_user_currency_info() = DescribePurses(Who(call));
    *answer.mutable_safe_money_info() = Describe(call.hall, Load(call.hall, call.visit.account));
    call.Reply(answer);
  });
  hall.arrived.push_back([](Call& call) { Settle(call.hall, call.visit.account); });
  hall.After(60, [&hall] { SettleAll(hall); });
});

}  // namespace plazio
