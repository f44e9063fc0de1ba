// Stores friendships, blocks and likes between players. Friendship is mutual and stored once for each of the two
// players; blocks and likes go one way.
#pragma once
#include "portal/server.h"

namespace plazio {

class Relationships {
 public:
  // HasEverLiked stays when a like is taken back, so that the other player is notified of the first like only.
  enum Relation { Friend = 1, Blocked = 2, Liked = 3, HasEverLiked = 4 };

  explicit Relationships(Server& server) : server_(server) {}
  void EnsureTable();
  bool Has(int64_t account, Relation tie, int64_t other);
  bool Add(int64_t account, Relation tie, int64_t other);  // false: it existed already
  void Remove(int64_t account, Relation tie, int64_t other);
  bool HasBlockBetween(int64_t one, int64_t other) { return Has(one, Blocked, other) || Has(other, Blocked, one); }
  int CountLikes(int64_t account);

  // Sorted by name, with friends who are online first. Friends whom the player has blocked are listed only as blocked.
  struct Page {
    int total = 0;
    std::vector<Account> players;
  };
  Page ListPage(int64_t account, Relation tie, int page = 1, int size = 1000);  // the first page is 1

  std::optional<Account> FindByPlazioId(const std::string& plazioId);
  std::optional<Account> FindByNickname(const std::string& nickname);

 private:
  Server& server_;
};

}  // namespace plazio
