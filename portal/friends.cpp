#include "portal/friends.h"

#include "portal/names.h"

namespace plazio {

void Friends::MakeTable() {
  hall_.database.Table("ties", "account INTEGER, tie INTEGER, other INTEGER, UNIQUE(account, tie, other)");
}

bool Friends::Has(int64_t account, Tie tie, int64_t other) {
  return hall_.database.Ask("SELECT 1 FROM ties WHERE account = ? AND tie = ? AND other = ?", account, int(tie), other)
      .executeStep();
}

bool Friends::Add(int64_t account, Tie tie, int64_t other) {
  return hall_.database.Run("INSERT OR IGNORE INTO ties VALUES(?, ?, ?)", account, int(tie), other);
}

void Friends::End(int64_t account, Tie tie, int64_t other) {
  hall_.database.Run("DELETE FROM ties WHERE account = ? AND tie = ? AND other = ?", account, int(tie), other);
}

int Friends::CountLikes(int64_t account) {
  auto answer = hall_.database.Ask("SELECT COUNT(*) FROM ties WHERE other = ? AND tie = ?", account, int(Liked));
  answer.executeStep();
  return answer.getColumn(0).getInt();
}

Friends::Page Friends::Of(int64_t account, Tie tie, int page, int size) {
  auto ask = [&](const std::string& what, int from, int count) {
    return hall_.database.Ask(
        "SELECT " + what +
            " FROM ties JOIN accounts ON accounts.id = ties.other WHERE account = ?1 AND tie = ?2 "
            "AND (tie = 2 OR other NOT IN (SELECT other FROM ties WHERE account = ?1 AND tie = 2)) "
            "ORDER BY folded LIMIT ?3, ?4",
        account, int(tie), from, count);
  };
  Page result;
  if (auto total = ask("COUNT(*)", 0, 1); total.executeStep()) result.total = total.getColumn(0).getInt();
  size = std::clamp(size, 1, 1000);
  for (auto all = ask("other", (std::clamp(page, 1, 10000) - 1) * size, size); all.executeStep();) {
    result.players.push_back(hall_.accounts.Find(all.getColumn(0).getInt64()).value());
  }
  return result;
}

std::optional<Account> Friends::Find(const std::string& plazioId) {
  auto answer = hall_.database.Ask("SELECT id FROM accounts WHERE plazio_id = ? AND nickname <> ''", plazioId);
  if (!answer.executeStep()) return {};
  return hall_.accounts.Find(answer.getColumn(0).getInt64());
}

std::optional<Account> Friends::FindNamed(const std::string& nickname) {
  auto answer =
      hall_.database.Ask("SELECT id FROM accounts WHERE folded = ? AND nickname <> ''", Fold(Compose(nickname)));
  if (!answer.executeStep()) return {};
  return hall_.accounts.Find(answer.getColumn(0).getInt64());
}

}  // namespace plazio
