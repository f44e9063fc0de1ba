// The accounts and their gold. Tokens are kept as digests, passwords as slow salted hashes.
#pragma once
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "portal/database.h"

namespace plazio {

constexpr int64_t firstAccount = 100001;
constexpr int64_t welcomeGold = 100000;  // the sum that the welcome text names

struct Account {
  int64_t id = 0;
  std::string plazioId;                        // "G100001"
  std::string nickname;                        // empty until the player has chosen one
  int sex = 0;                                 // 1 man, 2 woman
  int64_t gold = 0, zirbel = 0, safeGold = 0;  // changed by Accounts::Move only
  double level = 1;
  std::string previousLogin, lastLogin;  // "2025-01-01 10:00:00"
  std::string lastChannel;
  std::string banReason;
  std::string comment;  // what he says of himself
  bool allowsFriendRequests = true, allowsMessages = true, allowsInvitations = true;
};

enum class BalanceKind { Gold, Safe, Zirbel };
constexpr int64_t houseAccount = 0;  // the bots, and whoever sells, gives and takes: its gold is not counted

struct BalanceChange {
  int64_t account, amount;
  BalanceKind balanceKind = BalanceKind::Gold;
};

// Each takes a tenth of a second and belongs beside the loop, see HttpAnswer.
std::string HashPassword(const std::string& password);
bool IsCorrectPassword(const std::string& password, const std::string& hash);

std::string MakeToken();  // from the system's random source
std::string DigestOf(std::string_view text);

class Accounts {
 public:
  explicit Accounts(
      Database& database, std::function<bool(int64_t account)> isInHand = [](int64_t) { return false; });

  // The account behind a sign-in: "guest" with the digest of a device's number, "facebook" with a name there. Made when
  // there is none.
  Account Of(std::string_view provider, std::string_view who);
  std::optional<Account> SignUp(std::string_view userName, std::string_view passwordHash);  // none: the name is taken
  void SetPassword(int64_t account, std::string_view passwordHash);
  struct Credentials {
    int64_t account;
    std::string passwordHash;
  };
  std::optional<Credentials> FindCredentials(std::string_view userName) const;
  std::optional<Account> Find(int64_t id) const;
  std::vector<Account> Richest(int count) const;          // that have a name, the richest first
  bool IsNicknameTaken(std::string_view nickname) const;  // or one that looks like it
  void Save(const Account& account);                      // all but what is in his purses

  // Nothing else moves gold: all of the changes, or none when somebody has too little. What one gets another gives, so
  // the amounts sum to zero: Move("daily gift", {{account, 500}, {house, -500}}). The ledger keeps each with its reason
  // and the balance after it.
  // Whoever is in a hand takes no gold out of his purse meanwhile, or he would pay less than he loses: that does the
  // hand alone, by PayHand.
  [[nodiscard]] bool Move(std::string_view reason, const std::vector<BalanceChange>& changes);
  void MoveOrThrow(std::string_view reason,
                   const std::vector<BalanceChange>& changes);  // throws where Move would say no
  [[nodiscard]] bool PayHand(const std::string& room, const std::vector<BalanceChange>& changes);

  std::function<void(int64_t account, int64_t gold)>
      goldReceived;  // for whoever follows purses; it may still be taken back

  // The web API's bearer; what the game server asks for as a password; what opens his profile's page alone; and what
  // begins one login, once. A bearer begins none: addresses of pages hold it.
  enum class TokenKind { Identity, Platform, Profile, Ticket };
  // A login is known by its platform token. What belongs to it ends with it: the bearer, and the keys to his profile.
  // A login that follows another belongs to that one until it is used, and then ends it: its answer may have been lost.
  std::string Issue(int64_t account, TokenKind kind, std::string_view login = "");
  std::string IssueProfileToken(std::string_view bearer);  // for the same login; empty: it is none
  std::optional<int64_t> UseToken(std::string_view token, TokenKind kind) const;
  bool IsTokenValid(std::string_view digest) const;  // of a token; until End
  void RevokeToken(std::string_view token) { DeleteToken(DigestOf(token)); }
  std::optional<int64_t> SignOut(std::string_view login);  // and from all that has followed it: whose it was
  void RevokeAllTokens(int64_t account);                   // all that he has, on every device

 private:
  void DeleteToken(const std::string& digest) const;
  std::optional<Account> Read(SQLite::Statement query) const;
  Account Make(std::string_view provider, std::string_view who, std::string_view passwordHash);
  bool ApplyChanges(std::string_view reason, const std::vector<BalanceChange>& changes);
  Database& database_;
  const std::function<bool(int64_t account)> isInHand_;
};

}  // namespace plazio
