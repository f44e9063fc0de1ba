#include "portal/accounts.h"

#include <sodium.h>
#include <sqlite3.h>

#include <stdexcept>

#include "portal/names.h"

namespace plazio {

namespace {

constexpr const char* tables = R"(
  CREATE TABLE IF NOT EXISTS accounts(
    id INTEGER PRIMARY KEY, provider TEXT, who TEXT, password TEXT, plazio_id TEXT, nickname TEXT, folded TEXT,
    sex INTEGER, gold INTEGER, zirbel INTEGER, safe_gold INTEGER, level REAL, previous_login TEXT, last_login TEXT,
    last_channel TEXT, ban_reason TEXT, UNIQUE(provider, who));
  CREATE TABLE IF NOT EXISTS tokens(digest TEXT PRIMARY KEY, account INTEGER, kind INTEGER);
)";
// Files of earlier builds lack them.
constexpr const char* laterColumns[] = {"comment TEXT DEFAULT ''", "takes_friends INTEGER DEFAULT 1",
                                        "takes_messages INTEGER DEFAULT 1", "takes_invitations INTEGER DEFAULT 1"};
constexpr const char* columns =
    "id, plazio_id, nickname, sex, gold, zirbel, safe_gold, level, previous_login, last_login, last_channel, "
    "ban_reason, comment, takes_friends, takes_messages, takes_invitations";

std::string ToHex(const unsigned char* bytes, size_t size) {
  std::string hex(size * 2 + 1, '\0');
  sodium_bin2hex(hex.data(), hex.size(), bytes, size);
  hex.pop_back();
  return hex;
}

}  // namespace

std::string MakeToken() {
  unsigned char bytes[24];
  randombytes_buf(bytes, sizeof bytes);
  return ToHex(bytes, sizeof bytes);
}

std::string DigestOf(std::string_view text) {
  unsigned char digest[crypto_generichash_BYTES];
  crypto_generichash(digest, sizeof digest, reinterpret_cast<const unsigned char*>(text.data()), text.size(), nullptr,
                     0);
  return ToHex(digest, sizeof digest);
}

// Every value is bound, none becomes part of the command.
class Accounts::Statement {
 public:
  Statement(const Accounts& accounts, const std::string& command) {
    sqlite3* database = accounts.database_.get();
    if (sqlite3_prepare_v2(database, command.c_str(), -1, &statement_, nullptr) != SQLITE_OK) Fail();
  }
  ~Statement() { sqlite3_finalize(statement_); }
  Statement& operator<<(std::string_view text) {
    sqlite3_bind_text(statement_, ++bound_, text.data(), static_cast<int>(text.size()), SQLITE_TRANSIENT);
    return *this;
  }
  Statement& operator<<(int64_t number) {
    sqlite3_bind_int64(statement_, ++bound_, number);
    return *this;
  }
  Statement& operator<<(double number) {
    sqlite3_bind_double(statement_, ++bound_, number);
    return *this;
  }
  bool Step() {  // whether there is another row
    read_ = 0;
    int result = sqlite3_step(statement_);
    if (result != SQLITE_ROW && result != SQLITE_DONE) Fail();
    return result == SQLITE_ROW;
  }
  int64_t Number() { return sqlite3_column_int64(statement_, read_++); }
  double Real() { return sqlite3_column_double(statement_, read_++); }
  std::string Text() {
    auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, read_));
    return {text, static_cast<size_t>(sqlite3_column_bytes(statement_, read_++))};
  }
  std::optional<Account> ReadAccount() {
    if (!Step()) return {};
    Account account;
    account.id = Number();
    account.plazioId = Text();
    account.nickname = Text();
    account.sex = static_cast<int>(Number());
    account.gold = Number();
    account.zirbel = Number();
    account.safeGold = Number();
    account.level = Real();
    account.previousLogin = Text();
    account.lastLogin = Text();
    account.lastChannel = Text();
    account.banReason = Text();
    account.comment = Text();
    account.takesFriends = Number();
    account.takesMessages = Number();
    account.takesInvitations = Number();
    return account;
  }

 private:
  [[noreturn]] void Fail() { throw std::runtime_error(std::string("database: ") + sqlite3_errmsg(Database())); }
  sqlite3* Database() { return sqlite3_db_handle(statement_); }
  sqlite3_stmt* statement_ = nullptr;
  int bound_ = 0, read_ = 0;
};

Accounts::Accounts(const std::string& file) : database_(nullptr, sqlite3_close) {
  if (sodium_init() < 0) throw std::runtime_error("no random numbers");
  sqlite3* opened = nullptr;
  int result = sqlite3_open(file.c_str(), &opened);
  database_.reset(opened);
  sqlite3_busy_timeout(opened, 2000);  // somebody may be looking at the file
  if (result != SQLITE_OK || sqlite3_exec(opened, tables, nullptr, nullptr, nullptr) != SQLITE_OK) {
    throw std::runtime_error("cannot open " + file + ": " + sqlite3_errmsg(opened));
  }
  for (std::string column : laterColumns) {  // fails where it is there already
    sqlite3_exec(opened, ("ALTER TABLE accounts ADD COLUMN " + column).c_str(), nullptr, nullptr, nullptr);
  }
}
Accounts::~Accounts() = default;

Account Accounts::Make(std::string_view provider, std::string_view who, std::string_view passwordHash) {
  Statement highest(*this, "SELECT max(id) FROM accounts");
  highest.Step();
  Account account;
  account.id = std::max(highest.Number() + 1, firstAccount);
  account.plazioId = (provider == "plazio" ? "P" : provider == "facebook" ? "F" : "G") + std::to_string(account.id);
  Statement insert(*this, "INSERT INTO accounts(id, provider, who, password, plazio_id) VALUES(?, ?, ?, ?, ?)");
  (insert << account.id << provider << who << passwordHash << account.plazioId).Step();
  Save(account);
  return account;
}

Account Accounts::Of(std::string_view provider, std::string_view who) {
  Statement known(*this, std::string("SELECT ") + columns + " FROM accounts WHERE provider = ? AND who = ?");
  if (auto account = (known << provider << who).ReadAccount()) return *account;
  return Make(provider, who, "");
}

std::optional<Account> Accounts::SignUp(std::string_view userName, std::string_view password) {
  Statement known(*this, "SELECT 1 FROM accounts WHERE provider = 'plazio' AND who = ?");
  if ((known << std::string_view(Fold(userName))).Step()) return {};
  char hash[crypto_pwhash_STRBYTES];
  if (crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                        crypto_pwhash_MEMLIMIT_INTERACTIVE)) {
    throw std::runtime_error("no memory for a password hash");
  }
  return Make("plazio", Fold(userName), hash);
}

std::optional<Account> Accounts::SignIn(std::string_view userName, std::string_view password) const {
  Statement known(*this, "SELECT id, password FROM accounts WHERE provider = 'plazio' AND who = ?");
  if (!(known << std::string_view(Fold(userName))).Step()) return {};
  const int64_t id = known.Number();
  if (crypto_pwhash_str_verify(known.Text().c_str(), password.data(), password.size())) return {};
  return Find(id);
}

std::optional<Account> Accounts::Find(int64_t id) const {
  Statement known(*this, std::string("SELECT ") + columns + " FROM accounts WHERE id = ?");
  return (known << id).ReadAccount();
}

std::vector<Account> Accounts::Richest(int count) const {
  Statement named(
      *this, std::string("SELECT ") + columns + " FROM accounts WHERE nickname != '' ORDER BY gold DESC, id LIMIT ?");
  named << int64_t(count);
  std::vector<Account> players;
  while (auto account = named.ReadAccount()) players.push_back(*account);
  return players;
}

bool Accounts::IsNicknameTaken(std::string_view nickname) const {
  Statement known(*this, "SELECT 1 FROM accounts WHERE folded = ?");
  return (known << std::string_view(Fold(nickname))).Step();
}

void Accounts::Save(const Account& account) {
  Statement update(*this,
                   "UPDATE accounts SET nickname = ?, folded = ?, sex = ?, gold = ?, zirbel = ?, safe_gold = ?, "
                   "level = ?, previous_login = ?, last_login = ?, last_channel = ?, ban_reason = ?, comment = ?, "
                   "takes_friends = ?, takes_messages = ?, takes_invitations = ? WHERE id = ?");
  update << std::string_view(account.nickname) << std::string_view(Fold(account.nickname)) << int64_t(account.sex)
         << account.gold << account.zirbel << account.safeGold << account.level
         << std::string_view(account.previousLogin) << std::string_view(account.lastLogin)
         << std::string_view(account.lastChannel) << std::string_view(account.banReason)
         << std::string_view(account.comment) << int64_t(account.takesFriends) << int64_t(account.takesMessages)
         << int64_t(account.takesInvitations) << account.id;
  update.Step();
}

void Accounts::Settle(const std::vector<std::pair<int64_t, int64_t>>& changes) {
  Statement(*this, "BEGIN IMMEDIATE").Step();
  try {
    for (auto [account, amount] : changes) {
      Statement add(*this, "UPDATE accounts SET gold = gold + ? WHERE id = ?");
      (add << amount << account).Step();
    }
    Statement(*this, "COMMIT").Step();
  } catch (...) {
    Statement(*this, "ROLLBACK").Step();
    throw;
  }
}

std::string Accounts::Issue(int64_t account, Token kind) {
  std::string token = MakeToken();
  Statement insert(*this, "INSERT INTO tokens(digest, account, kind) VALUES(?, ?, ?)");
  (insert << std::string_view(DigestOf(token)) << account << int64_t(kind)).Step();
  return token;
}

std::optional<int64_t> Accounts::Owner(std::string_view token, Token kind) const {
  Statement known(*this, "SELECT account FROM tokens WHERE digest = ? AND kind = ?");
  if (!(known << std::string_view(DigestOf(token)) << int64_t(kind)).Step()) return {};
  return known.Number();
}

bool Accounts::IsLive(std::string_view digest) const {
  Statement known(*this, "SELECT 1 FROM tokens WHERE digest = ?");
  return (known << digest).Step();
}

void Accounts::End(std::string_view token) {
  Statement remove(*this, "DELETE FROM tokens WHERE digest = ?");
  (remove << std::string_view(DigestOf(token))).Step();
}

}  // namespace plazio
