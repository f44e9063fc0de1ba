// What players are to each other. A player's friends count him among theirs; all else goes one way.
#pragma once
#include "portal/server.h"

namespace plazio {

class Relationships {
 public:
  enum Relation { Friend = 1, Blocked = 2, Liked = 3, HasEverLiked = 4 };

  explicit Relationships(Server& server) : server_(server) {}
  void EnsureTable();
  bool Has(int64_t account, Relation tie, int64_t other);
  bool Add(int64_t account, Relation tie, int64_t other);  // false: it has been so already
  void Remove(int64_t account, Relation tie, int64_t other);
  bool IsBlocked(int64_t one, int64_t other) { return Has(one, Blocked, other) || Has(other, Blocked, one); }
  int CountLikes(int64_t account);

  // Friends who are there stand first, and names in order. Friends that he has blocked are among the blocked ones only.
  struct Page {
    int total = 0;
    std::vector<Account> players;
  };
  Page Of(int64_t account, Relation tie, int page = 1, int size = 1000);  // pages begin with 1

  std::optional<Account> FindByPlazioId(const std::string& plazioId);
  std::optional<Account> FindByNickname(const std::string& nickname);

 private:
  Server& server_;
};

}  // namespace plazio
