// What players are to each other. A player's friends count him among theirs; all else goes one way.
#pragma once
#include "portal/hall.h"

namespace plazio {

class Friends {
 public:
  enum Tie { Friend = 1, Blocked = 2, Liked = 3, HasEverLiked = 4 };

  explicit Friends(Hall& hall) : hall_(hall) {}
  void MakeTable();
  bool Has(int64_t account, Tie tie, int64_t other);
  bool Add(int64_t account, Tie tie, int64_t other);  // false: it has been so already
  void End(int64_t account, Tie tie, int64_t other);
  bool IsBlocked(int64_t one, int64_t other) { return Has(one, Blocked, other) || Has(other, Blocked, one); }
  int CountLikes(int64_t account);

  // Friends who are there stand first, and names in order. Friends that he has blocked are among the blocked ones only.
  struct Page {
    int total = 0;
    std::vector<Account> players;
  };
  Page Of(int64_t account, Tie tie, int page = 1, int size = 1000);  // pages begin with 1

  std::optional<Account> Find(const std::string& plazioId);
  std::optional<Account> FindNamed(const std::string& nickname);

 private:
  Hall& hall_;
};

}  // namespace plazio
