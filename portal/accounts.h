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
  std::string plazioId;                          // the id that players see, such as "G100001"
  std::string nickname;                          // empty until the player has chosen one
  int sex = 0;                                   // 1 man, 2 woman, 0 not chosen yet
  int64_t gold = 0, zirbel = 0, safeGold = 0;    // read only; call Accounts::TransferFunds to change them
  double level = 1;                              // the fraction is the progress to the next level
  std::string previousLoginTime, lastLoginTime;  // in Vietnam's time: "2025-01-01 10:00:00"
  // The channel to which the player returns. Empty before they have entered one.
  std::string lastChannelId;
  std::string banReason;        // empty if the player is not banned
  std::string selfDescription;  // shown in the profile
  bool allowsFriendRequests = true, allowsMessages = true, allowsInvitations = true;
};

enum class BalanceKind { Gold, SafeGold, Zirbel };
// The portal itself, which pays gifts and receives fees. Bots also play with its gold. It has no balance, so it can
// always pay.
constexpr int64_t houseAccount = 0;

struct BalanceChange {
  int64_t account, amount;
  BalanceKind balanceKind = BalanceKind::Gold;
};

// Each of the two takes about 0.1 s. Call them in the background, as HttpResponse::backgroundWorkBeforeResponse does.
std::string HashPasswordSlowly(const std::string& password);
bool CheckPasswordSlowly(const std::string& password, const std::string& hash);

std::string MakeRandomToken();  // 48 hexadecimal digits
// Use it only for text that can't be guessed, such as tokens. Passwords need HashPasswordSlowly.
std::string Blake2bHexDigest(std::string_view text);

class Accounts {
 public:
  explicit Accounts(
      Database& database, std::function<bool(int64_t account)> isInHand = [](int64_t) { return false; });

  // Returns the account of a guest or Facebook user, and creates it if there is none. For the provider "guest",
  // `externalId` is the digest of the device's serial number; for "facebook", it is the Facebook name.
  Account FindOrCreate(std::string_view provider, std::string_view externalId);
  std::optional<Account> SignUp(std::string_view userName, std::string_view passwordHash);  // none if the name is taken
  void SavePasswordHash(int64_t account, std::string_view passwordHash);
  struct Credentials {
    int64_t account;
    std::string passwordHash;
  };
  std::optional<Credentials> FindCredentials(std::string_view userName) const;
  std::optional<Account> Find(int64_t id) const;
  std::vector<Account> RichestPlayersWithNickname(int count) const;
  bool IsLookalikeNicknameTaken(std::string_view nickname) const;
  void SaveExceptBalances(const Account& account);

  // Moves gold or Zirbel between accounts, or between a player's balances:
  //   TransferFunds("daily gift", {{account, 500}, {houseAccount, -500}})
  // The amounts must sum to zero. If somebody has too little, nothing changes and the function returns false. The
  // ledger records each change with its reason and the new balance.
  // Gold can't be taken from a player who is in a hand, because they might then be unable to pay what they lose. Only
  // ApplyHandResult, which settles the hand, can do that.
  [[nodiscard]] bool TransferFunds(std::string_view reason, const std::vector<BalanceChange>& changes);
  // Throws where TransferFunds returns false.
  void TransferFundsOrThrow(std::string_view reason, const std::vector<BalanceChange>& changes);
  [[nodiscard]] bool ApplyHandResult(const std::string& roomId, const std::vector<BalanceChange>& changes);

  // Called for each increase of a player's gold, also for gold that comes from their safe. The transaction may still be
  // rolled back.
  std::function<void(int64_t account, int64_t gold)> onGoldReceivedBeforeCommit;

  enum class TokenKind {
    WebApi,       // bearer token of the web API. URLs of pages contain it, so it can't start a login.
    Login,        // stands for one login. The client sends it to the game server as its password.
    ProfilePage,  // opens the player's profile page, nothing else
    SignInTicket  // from the identity service; starts one login
  };
  // `loginToken` is the Login token of an earlier login, if there is one. A new WebApi token belongs to that login and
  // ends with it. A new Login token replaces the earlier one, but only when the new one is first used, because the
  // response that contains it may be lost.
  std::string IssueToken(int64_t account, TokenKind kind, std::string_view loginToken = "");
  // Issues a ProfilePage token that ends with the same login as the WebApi token. Returns an empty string if the WebApi
  // token is not valid.
  std::string IssueProfilePageToken(std::string_view bearerToken);
  // Returns the token's account, or nothing if the token is not valid. The first use of a new Login token ends the
  // login that it replaces. A SignInTicket stays valid until the caller revokes it.
  std::optional<int64_t> AuthenticateAndEndReplacedLogin(std::string_view token, TokenKind kind);
  bool IsTokenDigestValid(std::string_view digest) const;
  // Also ends the tokens that belong to this one.
  void RevokeTokenAndDependents(std::string_view token) { DeleteTokenAndDependents(Blake2bHexDigest(token)); }
  // Ends the login, and those that have replaced it or were replaced by it. Returns the account, or nothing if the
  // login has ended already.
  std::optional<int64_t> EndLoginAndItsReplacements(std::string_view loginToken);
  void RevokeAllTokens(int64_t account);  // signs the player out on every device

 private:
  void DeleteTokenAndDependents(const std::string& digest);
  std::optional<Account> ReadAccount(SQLite::Statement query) const;
  Account CreateAccountWithWelcomeGold(std::string_view provider, std::string_view externalId,
                                       std::string_view passwordHash);
  // Like TransferFunds, but can also take gold from a player who is in a hand.
  bool TransferFundsEvenInHand(std::string_view reason, const std::vector<BalanceChange>& changes);
  Database& database_;
  const std::function<bool(int64_t account)> isInHand_;
};

}  // namespace plazio
