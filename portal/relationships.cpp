#include "portal/relationships.h"

#include <unicode/coll.h>

#include "portal/player_text.h"

namespace plazio {

static std::string SortKey(std::string_view name) {  // keys sort like the names in a Vietnamese dictionary
  static const std::unique_ptr<icu::Collator> dictionary = [] {
    UErrorCode error = U_ZERO_ERROR;
    return std::unique_ptr<icu::Collator>(icu::Collator::createInstance(icu::Locale("vi"), error));
  }();
  const auto text = icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())});
  std::string key(static_cast<size_t>(dictionary->getSortKey(text, nullptr, 0)), '\0');
  dictionary->getSortKey(text, reinterpret_cast<uint8_t*>(key.data()), static_cast<int32_t>(key.size()));
  return key;
}

void Relationships::EnsureTable() {
  server_.database.EnsureTable("ties", "account INTEGER, tie INTEGER, other INTEGER, UNIQUE(account, tie, other)");
  server_.database.Run("CREATE INDEX IF NOT EXISTS ties_to ON ties(other, tie)");
}

bool Relationships::Has(int64_t account, Relation tie, int64_t other) {
  return server_.database.QueryNumber("SELECT 1 FROM ties WHERE account = ? AND tie = ? AND other = ?", account, tie,
                                      other);
}

bool Relationships::Add(int64_t account, Relation tie, int64_t other) {
  return server_.database.Run("INSERT OR IGNORE INTO ties VALUES(?, ?, ?)", account, int(tie), other);
}

void Relationships::Remove(int64_t account, Relation tie, int64_t other) {
  server_.database.Run("DELETE FROM ties WHERE account = ? AND tie = ? AND other = ?", account, int(tie), other);
}

int Relationships::CountLikes(int64_t account) {
  return static_cast<int>(
      server_.database.QueryNumber("SELECT COUNT(*) FROM ties WHERE other = ? AND tie = ?", account, Liked));
}

Relationships::Page Relationships::ListPage(int64_t account, Relation tie, int page, int size) {
  std::vector<std::tuple<bool, std::string, int64_t>> all;  // is an offline friend, sort key of the name, account
  for (auto others = server_.database.Query(
           "SELECT other, nickname FROM ties JOIN accounts ON accounts.id = ties.other WHERE account = ?1 AND tie = ?2 "
           "AND (tie = 2 OR other NOT IN (SELECT other FROM ties WHERE account = ?1 AND tie = 2))",
           account, int(tie));
       others.executeStep();) {
    const int64_t other = others.getColumn(0).getInt64();
    const Session* session = server_.SessionOf(other);
    const bool isThere = session && session->connectionId;
    all.emplace_back(tie == Friend && !isThere, SortKey(others.getColumn(1).getString()), other);
  }
  std::ranges::sort(all);
  Page result{.total = int(all.size())};
  const size_t rows = size_t(std::clamp(size, 1, 1000)), from = size_t(std::clamp(page, 1, 10000) - 1) * rows;
  for (size_t i = from; i < std::min(all.size(), from + rows); ++i) {
    result.players.push_back(server_.accounts.Find(std::get<int64_t>(all[i])).value());
  }
  return result;
}

std::optional<Account> Relationships::FindByPlazioId(const std::string& plazioId) {
  return server_.accounts.Find(
      server_.database.QueryNumber("SELECT id FROM accounts WHERE plazio_id = ? AND nickname <> ''", plazioId));
}

std::optional<Account> Relationships::FindByNickname(const std::string& nickname) {
  // Two nicknames from earlier builds may count as the same today. An exact match comes first.
  return server_.accounts.Find(server_.database.QueryNumber(
      "SELECT id FROM accounts WHERE folded = ? AND nickname <> '' ORDER BY nickname = ? DESC, id",
      FoldCase(TidyName(nickname)), nickname));
}

}  // namespace plazio
