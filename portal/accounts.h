// Stores accounts, their gold and Zirbel (the premium currency), and login tokens. The database has only digests of
// tokens and salted hashes of passwords.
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
  int64_t id = 0;                              // 0 for a bot
  std::string plazioId;                        // the id that players see, such as "G100001"
  std::string nickname;                        // empty until the player chooses one
  int sex = 0;                                 // 1 man, 2 woman, 0 not chosen yet
  int64_t gold = 0, zirbel = 0, safeGold = 0;  // read only; call Accounts::TransferFunds to change them
  double level = 1;                            // the fraction is the progress to the next level
  // A reconnect also counts as a login.
  std::string previousLoginTime, lastLoginTime;  // in Vietnam's time: "2025-01-01 10:00:00"; empty if none
  std::string lastChannelId;                     // empty until the player first enters a channel
  std::string banReason;                         // empty if the player is not banned
  std::string selfDescription;                   // shown in the profile
  bool allowsFriendRequests = true, allowsMessages = true, allowsInvitations = true;
};

enum class BalanceKind { Gold, SafeGold, Zirbel };
// The portal's own account. It pays rewards and receives fees. Bots also have this id, so they play with its gold. Its
// balance is not stored, so it can always pay.
constexpr int64_t houseAccount = 0;

struct BalanceChange {
  int64_t account, amount;
  BalanceKind balanceKind = BalanceKind::Gold;
};

// Slow on purpose: takes about 0.1 s. Run it in the background, for example as HttpResponse::backgroundWork.
std::string HashPassword(const std::string& password);
bool CheckPassword(const std::string& password, const std::string& hash);  // as slow as HashPassword

std::string MakeRandomToken();  // 48 hexadecimal digits
// Only for text that can't be guessed, such as tokens. Passwords need HashPassword.
std::string Blake2bHexDigest(std::string_view text);

class Accounts {
 public:
  explicit Accounts(
      Database& database, std::function<bool(int64_t account)> isInHand = [](int64_t) { return false; });

  // Finds the account of a guest or Facebook user. For the provider "guest", `externalId` is the digest of the device's
  // serial number. For "facebook", it is the Facebook name.
  Account FindOrCreate(std::string_view provider, std::string_view externalId);
  std::optional<Account> SignUp(std::string_view userName, std::string_view passwordHash);  // none if the name is taken
  void SavePasswordHash(int64_t account, std::string_view passwordHash);
  struct IdAndPasswordHash {
    int64_t account;
    std::string passwordHash;
  };
  std::optional<IdAndPasswordHash> FindCredentials(std::string_view userName) const;  // ignores upper and lower case
  std::optional<Account> Find(int64_t id) const;
  std::vector<Account> RichestPlayers(int count) const;             // without players who have no nickname yet
  bool IsNicknameTaken(std::string_view normalizedNickname) const;  // also true if another nickname looks the same
  void SaveExceptBalances(const Account& account);

  // Moves gold or Zirbel between accounts, or between a player's balances:
  //   TransferFunds("free gold", {{account, 500}, {houseAccount, -500}})
  // The amounts must sum to zero. If an account has too little, the function changes nothing and returns false. The
  // ledger records each change with its reason and the new balance.
  // Only ApplyHandResult can take gold from a player who is in a hand. Otherwise, the player might be unable to pay
  // what they lose.
  [[nodiscard]] bool TransferFunds(std::string_view reason, const std::vector<BalanceChange>& changes);
  void TransferFundsOrThrow(std::string_view reason, const std::vector<BalanceChange>& changes);
  [[nodiscard]] bool ApplyHandResult(const std::string& roomId, const std::vector<BalanceChange>& changes);

  // Called for each increase of a player's gold, including withdrawals from the safe. The transaction may still be
  // rolled back.
  std::function<void(int64_t account, int64_t gold)> onGoldAddedBeforeCommit;

  enum class TokenKind {
    WebApi,         // bearer token of the web API. URLs of pages contain it, so it can't start a login.
    Login,          // one per login; the game server accepts it as the client's password
    ProfilePage,    // opens the player's profile page, nothing else
    SdkLoginTicket  // from the identity service; starts one login
  };
  // A WebApi token ends with the login of `loginToken`. A Login token replaces `loginToken` when the client first
  // uses the new one. Until then, both are valid, because the response with the new one may be lost.
  std::string IssueToken(int64_t account, TokenKind kind, std::string_view loginToken = "");
  // Issues a ProfilePage token that ends with the same login as the WebApi token. Returns an empty string if the WebApi
  // token is not valid.
  std::string IssueProfilePageToken(std::string_view bearerToken);
  // Returns the token's account, or nothing if the token is invalid. The first use of a new Login token ends the login
  // that it replaces. A SdkLoginTicket stays valid until the caller revokes it.
  std::optional<int64_t> Authenticate(std::string_view token, TokenKind kind);
  bool IsTokenDigestValid(std::string_view digest) const;
  // Also revokes the tokens that belong to this one or would replace it.
  void RevokeToken(std::string_view token) { DeleteTokenWithDependents(Blake2bHexDigest(token)); }
  // Also ends the logins that replaced this one or were replaced by it. Returns the account, or nothing if the login
  // already ended.
  std::optional<int64_t> EndLogin(std::string_view loginToken);
  // Ends all logins of the account. Server::CloseSignedOutConnections closes the connections that are still open.
  void RevokeAllTokens(int64_t account);

 private:
  void DeleteTokenWithDependents(const std::string& digest);
  std::optional<Account> ReadAccount(SQLite::Statement query) const;
  Account CreateAccount(std::string_view provider, std::string_view externalId, std::string_view passwordHash);
  // Like TransferFunds, but can also take gold from a player who is in a hand.
  bool TransferEvenDuringHand(std::string_view reason, const std::vector<BalanceChange>& changes);
  Database& database_;
  const std::function<bool(int64_t account)> isInHand_;
};

}  // namespace plazio
