#include "portal/accounts.h"

#include <sodium.h>

#include <algorithm>
#include <array>
#include <stdexcept>

#include "portal/digest.h"
#include "portal/player_text.h"

namespace plazio {

namespace {

constexpr const char* selectAccounts =
    "SELECT id, plazio_id, nickname, sex, gold, zirbel, safe_gold, level, previous_login, last_login, last_channel, "
    "ban_reason, comment, takes_friends, takes_messages, takes_invitations FROM accounts ";

// A Login token has two such parts, any other token has one.
constexpr size_t tokenPartBytes = 24, tokenPartDigits = 2 * tokenPartBytes;
constexpr std::array columnsByBalanceKind{"gold", "safe_gold", "zirbel"};

// Returns the first part of the Login token. All Login tokens that replace each other have it in common, so signing out
// with one of them ends them all.
std::string TokenFamilyPrefix(std::string_view loginToken) {
  return std::string(loginToken.substr(0, tokenPartDigits));
}

std::string PlazioIdPrefix(std::string_view provider) {
  if (provider == "plazio") return "P";
  if (provider == "facebook") return "F";
  return "G";  // guests
}

void CreateAccountsTable(Database& database) {
  // `who` is the user name, or FindOrCreate's externalId. Nicknames are compared by two more columns: `folded` is the
  // normalized nickname after FoldCase, and `look` is its LookalikeKey.
  database.EnsureTable(
      "accounts",
      "id INTEGER PRIMARY KEY, provider TEXT, who TEXT, password TEXT, plazio_id TEXT, nickname TEXT, "
      "folded TEXT, sex INTEGER, gold INTEGER, zirbel INTEGER, safe_gold INTEGER, level REAL, "
      "previous_login TEXT, last_login TEXT, last_channel TEXT, ban_reason TEXT, UNIQUE(provider, who)",
      {"comment TEXT DEFAULT ''", "takes_friends INTEGER DEFAULT 1", "takes_messages INTEGER DEFAULT 1",
       "takes_invitations INTEGER DEFAULT 1", "look TEXT DEFAULT ''"});
  database.Run("CREATE INDEX IF NOT EXISTS accounts_by_id ON accounts(plazio_id)");
  database.Run("CREATE INDEX IF NOT EXISTS accounts_by_name ON accounts(folded)");
  database.Run("CREATE INDEX IF NOT EXISTS accounts_by_look ON accounts(look)");
  // Increase this when FoldCase, NormalizeNickname or LookalikeKey change their results.
  constexpr int comparisonVersion = 1;
  if (database.QueryNumberOrZero("PRAGMA user_version") < comparisonVersion) {
    database.InTransaction([&] {
      for (auto rows = database.Query("SELECT id, nickname FROM accounts WHERE nickname != ''"); rows.executeStep();) {
        const std::string nickname = rows.getColumn(1).getString();
        database.Run("UPDATE accounts SET folded = ?, look = ? WHERE id = ?", FoldCase(NormalizeNickname(nickname)),
                     LookalikeKey(nickname), rows.getColumn(0).getInt64());
      }
      database.Run("PRAGMA user_version = " + std::to_string(comparisonVersion));
    });
  }
  database.Run("CREATE INDEX IF NOT EXISTS richest_accounts ON accounts(gold DESC, id) WHERE nickname != ''");
}

void CreateTokensTable(Database& database) {
  // `login` is the digest of the Login token that a token belongs to, or that a new Login token will replace. `origin`
  // is the digest of TokenFamilyPrefix.
  database.EnsureTable("tokens", "digest TEXT PRIMARY KEY, account INTEGER, kind INTEGER",
                       {"login TEXT DEFAULT ''", "origin TEXT DEFAULT ''"});
  database.Run("CREATE INDEX IF NOT EXISTS tokens_of_login ON tokens(login)");
  database.Run("CREATE INDEX IF NOT EXISTS tokens_of_account ON tokens(account)");
  database.Run("CREATE INDEX IF NOT EXISTS tokens_of_origin ON tokens(origin)");
  // Deleting a token also deletes the tokens that belong to it, and those that belong to them.
  database.Run("PRAGMA recursive_triggers = ON");
  database.Run(
      "CREATE TRIGGER IF NOT EXISTS ended_tokens AFTER DELETE ON tokens BEGIN "
      "DELETE FROM tokens WHERE login = OLD.digest; END");
  // Each start of the app and each opening of the profile page issues tokens, so only the newest 20 are kept. The limit
  // applies to each login and kind separately. Otherwise somebody with a copied token could end the owner's login by
  // issuing many tokens.
  database.Run("DROP TRIGGER IF EXISTS newest_tokens");  // earlier builds had another limit
  database.Run(
      "CREATE TRIGGER newest_tokens AFTER INSERT ON tokens BEGIN DELETE FROM tokens WHERE rowid IN "
      "(SELECT rowid FROM tokens WHERE account = NEW.account AND login = NEW.login AND kind = NEW.kind "
      "ORDER BY rowid DESC LIMIT -1 OFFSET 20); END");
}

void CreateLedger(Database& database) {
  // `purse` is the number of the BalanceKind.
  database.EnsureTable("ledger",
                       "id INTEGER PRIMARY KEY, at INTEGER DEFAULT (unixepoch()), account INTEGER, purse INTEGER, "
                       "amount INTEGER, balance INTEGER, reason TEXT");
  database.Run("CREATE INDEX IF NOT EXISTS ledger_by_reason ON ledger(account, reason, amount)");
}

}  // namespace

std::string MakeRandomToken() {
  unsigned char bytes[tokenPartBytes];
  randombytes_buf(bytes, sizeof bytes);
  return ToHex(bytes);
}

std::string Blake2bHexDigest(std::string_view text) {
  unsigned char digest[crypto_generichash_BYTES];
  crypto_generichash(digest, sizeof digest, reinterpret_cast<const unsigned char*>(text.data()), text.size(),
                     /*key=*/nullptr, /*keyLength=*/0);
  return ToHex(digest);
}

std::string HashPassword(const std::string& password) {
  char hash[crypto_pwhash_STRBYTES];
  if (crypto_pwhash_str(hash, password.data(), password.size(), crypto_pwhash_OPSLIMIT_INTERACTIVE,
                        crypto_pwhash_MEMLIMIT_INTERACTIVE)) {
    throw std::runtime_error("no memory for a password hash");
  }
  return hash;
}

bool CheckPassword(const std::string& password, const std::string& hash) {
  return !crypto_pwhash_str_verify(hash.c_str(), password.data(), password.size());
}

Accounts::Accounts(Database& database, std::function<bool(int64_t account)> isInHand)
    : database_(database), isInHand_(std::move(isInHand)) {
  if (sodium_init() < 0) throw std::runtime_error("no random numbers");
  CreateAccountsTable(database);
  CreateTokensTable(database);
  CreateLedger(database);
}

std::optional<Account> Accounts::ReadAccount(SQLite::Statement row) const {
  if (!row.executeStep()) return {};
  Account account;
  account.id = row.getColumn(0);
  account.plazioId = row.getColumn(1).getString();
  account.nickname = row.getColumn(2).getString();
  account.sex = row.getColumn(3);
  account.gold = row.getColumn(4);
  account.zirbel = row.getColumn(5);
  account.safeGold = row.getColumn(6);
  account.level = row.getColumn(7);
  account.previousLoginTime = row.getColumn(8).getString();
  account.lastLoginTime = row.getColumn(9).getString();
  account.lastChannelId = row.getColumn(10).getString();
  account.banReason = row.getColumn(11).getString();
  account.selfDescription = row.getColumn(12).getString();
  account.allowsFriendRequests = row.getColumn(13).getInt();
  account.allowsMessages = row.getColumn(14).getInt();
  account.allowsInvitations = row.getColumn(15).getInt();
  return account;
}

Account Accounts::CreateAccount(std::string_view provider, std::string_view externalId, std::string_view passwordHash) {
  return database_.InTransaction([&] {
    Account account;
    account.id = std::max(database_.QueryNumberOrZero("SELECT max(id) FROM accounts") + 1, firstAccountId);
    account.plazioId = PlazioIdPrefix(provider) + std::to_string(account.id);
    database_.Run(
        "INSERT INTO accounts(id, provider, who, password, plazio_id, gold, zirbel, safe_gold) "
        "VALUES(?, ?, ?, ?, ?, 0, 0, 0)",
        account.id, provider, externalId, passwordHash, account.plazioId);
    SaveExceptBalances(account);  // stores the defaults of Account in the other columns
    TransferFundsOrThrow("welcome", {{account.id, welcomeGold}, {houseAccount, -welcomeGold}});
    return Find(account.id).value();
  });
}

Account Accounts::FindOrCreate(std::string_view provider, std::string_view externalId) {
  auto account = ReadAccount(
      database_.Query(std::string(selectAccounts) + "WHERE provider = ? AND who = ?", provider, externalId));
  return account ? *account : CreateAccount(provider, externalId, "");
}

std::optional<Account> Accounts::SignUp(std::string_view userName, std::string_view passwordHash) {
  if (FindCredentials(userName)) return {};
  return CreateAccount("plazio", FoldCase(userName), passwordHash);
}

void Accounts::SavePasswordHash(int64_t account, std::string_view passwordHash) {
  database_.Run("UPDATE accounts SET password = ? WHERE id = ?", passwordHash, account);
}

std::optional<Accounts::IdAndPasswordHash> Accounts::FindCredentials(std::string_view userName) const {
  auto row =
      database_.Query("SELECT id, password FROM accounts WHERE provider = 'plazio' AND who = ?", FoldCase(userName));
  if (!row.executeStep()) return {};
  return IdAndPasswordHash{row.getColumn(0), row.getColumn(1).getString()};
}

std::optional<Account> Accounts::Find(int64_t id) const {
  return ReadAccount(database_.Query(std::string(selectAccounts) + "WHERE id = ?", id));
}

std::vector<Account> Accounts::RichestPlayers(int count) const {
  auto rows = database_.Query("SELECT id FROM accounts WHERE nickname != '' ORDER BY gold DESC, id LIMIT ?", count);
  std::vector<Account> players;
  while (rows.executeStep()) players.push_back(Find(rows.getColumn(0)).value());
  return players;
}

bool Accounts::IsNicknameTaken(std::string_view normalizedNickname) const {
  return database_.QueryNumberOrZero("SELECT 1 FROM accounts WHERE folded = ? OR look = ?",
                                     FoldCase(normalizedNickname), LookalikeKey(normalizedNickname));
}

void Accounts::SaveExceptBalances(const Account& account) {
  database_.Run(
      "UPDATE accounts SET nickname = ?, folded = ?, look = ?, sex = ?, level = ?, previous_login = ?, last_login = ?, "
      "last_channel = ?, ban_reason = ?, comment = ?, takes_friends = ?, takes_messages = ?, takes_invitations = ? "
      "WHERE id = ?",
      account.nickname, FoldCase(NormalizeNickname(account.nickname)), LookalikeKey(account.nickname), account.sex,
      account.level, account.previousLoginTime, account.lastLoginTime, account.lastChannelId, account.banReason,
      account.selfDescription, account.allowsFriendRequests, account.allowsMessages, account.allowsInvitations,
      account.id);
}

bool Accounts::TransferFunds(std::string_view reason, const std::vector<BalanceChange>& changes) {
  const bool takesFromPlayerInHand = std::ranges::any_of(changes, [this](const BalanceChange& change) {
    return change.account != houseAccount && change.balanceKind == BalanceKind::Gold && change.amount < 0 &&
           isInHand_(change.account);
  });
  return !takesFromPlayerInHand && TransferEvenDuringHand(reason, changes);
}

void Accounts::TransferFundsOrThrow(std::string_view reason, const std::vector<BalanceChange>& changes) {
  if (!TransferFunds(reason, changes)) throw std::runtime_error(std::string(reason) + ": the transfer was refused");
}

bool Accounts::ApplyHandResult(const std::string& roomId, const std::vector<BalanceChange>& changes) {
  return TransferEvenDuringHand("hand " + roomId, changes);
}

bool Accounts::TransferEvenDuringHand(std::string_view reason, const std::vector<BalanceChange>& changes) {
  int64_t goldSum = 0, zirbelSum = 0;
  for (const BalanceChange& change : changes) {
    int64_t& sum = change.balanceKind == BalanceKind::Zirbel ? zirbelSum : goldSum;
    sum += change.amount;
  }
  if (goldSum || zirbelSum) throw std::logic_error(std::string(reason) + ": the amounts must sum to zero");

  // Thrown to undo the changes made so far, if an account does not exist, has too little, or would have too much.
  struct RollBackTransferException {};
  try {
    database_.InTransaction([&] {
      for (const auto& [account, amount, balanceKind] : changes) {
        if (account == houseAccount) continue;
        const std::string column = columnsByBalanceKind.at(int(balanceKind));
        // The upper limit is just below the largest integer that the database can store.
        const bool isApplied =
            database_.Run("UPDATE accounts SET " + column + " = " + column + " + ?1 WHERE id = ?2 AND " + column +
                              " + ?1 BETWEEN 0 AND 9000000000000000000",
                          amount, account);
        if (!isApplied) throw RollBackTransferException();
        database_.Run("INSERT INTO ledger(account, purse, amount, balance, reason) SELECT id, ?, ?, " + column +
                          ", ? FROM accounts WHERE id = ?",
                      balanceKind, amount, reason, account);
        if (onGoldAddedBeforeCommit && balanceKind == BalanceKind::Gold && amount > 0)
          onGoldAddedBeforeCommit(account, amount);
      }
    });
  } catch (const RollBackTransferException&) {
    return false;
  }
  return true;
}

std::string Accounts::IssueToken(int64_t account, TokenKind kind, std::string_view loginToken) {
  std::string familyPrefix;
  if (kind == TokenKind::Login) familyPrefix = loginToken.empty() ? MakeRandomToken() : TokenFamilyPrefix(loginToken);
  std::string token = familyPrefix + MakeRandomToken();
  database_.Run("INSERT INTO tokens(digest, account, kind, login, origin) VALUES(?, ?, ?, ?, ?)",
                Blake2bHexDigest(token), account, kind, loginToken.empty() ? "" : Blake2bHexDigest(loginToken),
                Blake2bHexDigest(familyPrefix));
  return token;
}

std::optional<int64_t> Accounts::EndLogin(std::string_view loginToken) {
  // Earlier builds stored no origin, so the digest is also compared.
  auto deleted =
      database_.Query("DELETE FROM tokens WHERE kind = ? AND (digest = ? OR origin = ?) RETURNING account",
                      TokenKind::Login, Blake2bHexDigest(loginToken), Blake2bHexDigest(TokenFamilyPrefix(loginToken)));
  std::optional<int64_t> owner;
  while (deleted.executeStep()) owner = deleted.getColumn(0).getInt64();
  return owner;
}

std::string Accounts::IssueProfilePageToken(std::string_view bearerToken) {
  std::string profileToken = MakeRandomToken();
  const bool isIssued = database_.Run(
      "INSERT INTO tokens(digest, account, kind, login) SELECT ?, account, ?, login FROM tokens "
      "WHERE digest = ? AND kind = ?",
      Blake2bHexDigest(profileToken), TokenKind::ProfilePage, Blake2bHexDigest(bearerToken), TokenKind::WebApi);
  return isIssued ? profileToken : "";
}

std::optional<int64_t> Accounts::Authenticate(std::string_view token, TokenKind kind) {
  const std::string digest = Blake2bHexDigest(token);
  auto row = database_.Query("SELECT account, login FROM tokens WHERE digest = ? AND kind = ?", digest, kind);
  if (!row.executeStep()) return {};
  const int64_t owner = row.getColumn(0);
  const std::string replacedDigest = row.getColumn(1);
  if (kind == TokenKind::Login && !replacedDigest.empty()) {
    // Clears `login` first. Otherwise, deleting the replaced token would also delete this one.
    database_.Run("UPDATE tokens SET login = '' WHERE digest = ?", digest);
    DeleteTokenWithDependents(replacedDigest);
  }
  return owner;
}

bool Accounts::IsTokenDigestValid(std::string_view digest) const {
  return database_.QueryNumberOrZero("SELECT 1 FROM tokens WHERE digest = ?", digest);
}

void Accounts::RevokeAllTokens(int64_t account) { database_.Run("DELETE FROM tokens WHERE account = ?", account); }

// The trigger `ended_tokens` then deletes the tokens that belong to this one.
void Accounts::DeleteTokenWithDependents(const std::string& digest) {
  database_.Run("DELETE FROM tokens WHERE digest = ?", digest);
}

}  // namespace plazio
