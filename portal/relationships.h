// Stores friendships, blocks and likes between players. Friendship is mutual and stored once for each of the two
// players; blocks and likes go one way.
#pragma once
#include "portal/server.h"

namespace plazio {

class Relationships {
 public:
  // The database contains these numbers. HasEverLiked is kept when a player takes a like back, so that the other player
  // is only notified of the first like.
  enum Relation { Friend = 1, Blocked = 2, Liked = 3, HasEverLiked = 4 };

  explicit Relationships(Server& server) : server_(server) {}
  void EnsureTable();
  // The relation is always that of `account` to `other`, for example that `account` has blocked `other`.
  bool Has(int64_t account, Relation relation, int64_t other);
  bool AddOneWay(int64_t account, Relation relation, int64_t other);  // returns false if the relation already exists
  void RemoveOneWay(int64_t account, Relation relation, int64_t other);
  bool HasBlockBetween(int64_t account, int64_t other) {
    return Has(account, Blocked, other) || Has(other, Blocked, account);
  }
  int CountReceivedLikes(int64_t account);

  struct Page {
    int total = 0;  // players on all pages
    std::vector<Account> players;
  };
  // Returns players sorted by name, with friends who are online first. Friends whom the player blocked are listed only
  // as blocked. The first page is 1.
  Page ListPage(int64_t account, Relation relation, int page = 1, int playersPerPage = 1000);

  std::optional<Account> FindByPlazioId(const std::string& plazioId);  // only players who have a nickname; no bots
  std::optional<Account> FindByNickname(const std::string& nickname);  // ignores case, but prefers an exact match

 private:
  Server& server_;
};

}  // namespace plazio
