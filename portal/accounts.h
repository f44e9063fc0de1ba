// Stores the players' accounts, balances and login tokens. Tokens are stored as digests, passwords as slow salted
// hashes.
#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "portal/database.h"

namespace plazio {

constexpr int64_t firstAccountId = 100001;
constexpr int64_t welcomeGold = 100000;  // the client's welcome text names the same amount

struct Account {
  int64_t id = 0;
  std::string plazioId;                        // "G100001"
  std::string nickname;                        // empty until the player has chosen one
  int sex = 0;                                 // 1 man, 2 woman
  int64_t gold = 0, zirbel = 0, safeGold = 0;  // read only: Accounts::TransferFunds changes them, Save does not
  double level = 1;
  std::string previousLoginTime, lastLoginTime;  // "2025-01-01 10:00:00"
  std::string lastChannelId;
  std::string banReason;
  std::string comment;  // the player's text about themselves
  bool allowsFriendRequests = true, allowsMessages = true, allowsInvitations = true;
};

enum class BalanceKind { Gold, Safe, Zirbel };
constexpr int64_t houseAccount = 0;  // the other side of gifts, purchases and fees, and all bots; it has no balance

struct BalanceChange {
  int64_t account, amount;
  BalanceKind balanceKind = BalanceKind::Gold;
};

// Both take about 0.1 s. Call them in the background, see HttpResponse::backgroundWork.
std::string HashPassword(const std::string& password);
bool IsCorrectPassword(const std::string& password, const std::string& hash);

std::string MakeToken();  // from the system's random source
std::string Blake2bDigest(std::string_view text);

class Accounts {
 public:
  explicit Accounts(
      Database& database, std::function<bool(int64_t account)> isInHand = [](int64_t) { return false; });

  // Returns the account of a guest or Facebook user, and creates it if there is none. `who` is the digest of the
  // device's serial number for "guest", the Facebook name for "facebook".
  Account FindOrCreate(std::string_view provider, std::string_view who);
  std::optional<Account> SignUp(std::string_view userName, std::string_view passwordHash);  // none if the name is taken
  void SetPassword(int64_t account, std::string_view passwordHash);
  struct Credentials {
    int64_t account;
    std::string passwordHash;
  };
  std::optional<Credentials> FindCredentials(std::string_view userName) const;
  std::optional<Account> Find(int64_t id) const;
  std::vector<Account> Richest(int count) const;          // richest first, without players who have no nickname yet
  bool IsNicknameTaken(std::string_view nickname) const;  // also true if a taken one looks the same
  void Save(const Account& account);                      // everything except the balances

  // Moves gold between accounts. Applies all changes, or none and returns false if somebody has too little. The amounts
  // must sum to zero: TransferFunds("daily gift", {{account, 500}, {houseAccount, -500}}). The ledger records each
  // change with its reason and the new balance. Gold can't be taken from a player who is in a hand, because they might
  // then be unable to pay what they lose. Only ApplyHandResult, which settles the hand, can do that.
  [[nodiscard]] bool TransferFunds(std::string_view reason, const std::vector<BalanceChange>& changes);
  void TransferFundsOrThrow(std::string_view reason, const std::vector<BalanceChange>& changes);
  [[nodiscard]] bool ApplyHandResult(const std::string& room, const std::vector<BalanceChange>& changes);

  // Called inside the transaction, which may still be rolled back.
  std::function<void(int64_t account, int64_t gold)> onGoldReceived;

  enum class TokenKind {
    WebApi,       // bearer token of the web API. URLs of pages contain it, so it can't start a login.
    Login,        // stands for one login; the game server asks for it as the password
    ProfilePage,  // opens the player's profile page, nothing else
    SignInTicket  // starts one login, once
  };
  // `login` is the Platform token of an earlier login. Identity and Profile tokens belong to it and end with it. A new
  // Platform token replaces it, but only when the new one is first used, because the reply with it may be lost.
  std::string IssueToken(int64_t account, TokenKind kind, std::string_view login = "");
  std::string IssueProfileToken(std::string_view bearer);  // for the bearer's login; empty if the bearer is not valid
  std::optional<int64_t> AuthenticateToken(std::string_view token,
                                           TokenKind kind) const;  // its account; none if not valid
  bool IsTokenDigestValid(std::string_view digest) const;
  void RevokeToken(std::string_view token) { DeleteTokenByDigest(Blake2bDigest(token)); }
  std::optional<int64_t> SignOut(std::string_view login);  // also ends logins that replaced it; returns the account
  void RevokeAllTokens(int64_t account);                   // signs the player out on every device

 private:
  void DeleteTokenByDigest(const std::string& digest) const;
  std::optional<Account> ReadAccount(SQLite::Statement query) const;
  Account CreateAccount(std::string_view provider, std::string_view who, std::string_view passwordHash);
  bool ApplyChanges(std::string_view reason, const std::vector<BalanceChange>& changes);
  Database& database_;
  const std::function<bool(int64_t account)> isInHand_;
};

}  // namespace plazio
