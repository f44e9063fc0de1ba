#include "portal/relationships.h"

#include <unicode/coll.h>

#include "portal/player_text.h"

namespace plazio {

// Returns bytes that sort like the names in a Vietnamese dictionary.
static std::string VietnameseSortKey(std::string_view name) {
  static const std::unique_ptr<icu::Collator> collator = [] {
    UErrorCode error = U_ZERO_ERROR;
    return std::unique_ptr<icu::Collator>(icu::Collator::createInstance(icu::Locale("vi"), error));
  }();
  const auto text = icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())});
  std::string key(static_cast<size_t>(collator->getSortKey(text, nullptr, 0)), '\0');
  collator->getSortKey(text, reinterpret_cast<uint8_t*>(key.data()), static_cast<int32_t>(key.size()));
  return key;
}

// In the table `ties`, the column `tie` is the Relation that `account` has to `other`.
void Relationships::EnsureTable() {
  server_.database.EnsureTable("ties", "account INTEGER, tie INTEGER, other INTEGER, UNIQUE(account, tie, other)");
  server_.database.Run("CREATE INDEX IF NOT EXISTS ties_to ON ties(other, tie)");
}

bool Relationships::Has(int64_t account, Relation relation, int64_t other) {
  return server_.database.QueryNumberOrZero("SELECT 1 FROM ties WHERE account = ? AND tie = ? AND other = ?", account,
                                            relation, other);
}

bool Relationships::AddOneWay(int64_t account, Relation relation, int64_t other) {
  return server_.database.Run("INSERT OR IGNORE INTO ties VALUES(?, ?, ?)", account, int(relation), other);
}

void Relationships::RemoveOneWay(int64_t account, Relation relation, int64_t other) {
  server_.database.Run("DELETE FROM ties WHERE account = ? AND tie = ? AND other = ?", account, int(relation), other);
}

int Relationships::CountReceivedLikes(int64_t account) {
  return static_cast<int>(
      server_.database.QueryNumberOrZero("SELECT COUNT(*) FROM ties WHERE other = ? AND tie = ?", account, Liked));
}

Relationships::Page Relationships::ListPage(int64_t account, Relation relation, int page, int playersPerPage) {
  struct Entry {  // sorted by its fields in this order
    bool isOfflineFriend;
    std::string nicknameSortKey;
    int64_t account;
    auto operator<=>(const Entry&) const = default;
  };
  std::vector<Entry> entries;
  // Players who are blocked are only in the list of blocked players.
  auto rows = server_.database.Query(
      "SELECT other, nickname FROM ties JOIN accounts ON accounts.id = ties.other WHERE account = ?1 AND tie = ?2 "
      "AND (tie = ?3 OR other NOT IN (SELECT other FROM ties WHERE account = ?1 AND tie = ?3))",
      account, int(relation), int(Blocked));
  while (rows.executeStep()) {
    const int64_t other = rows.getColumn(0).getInt64();
    const Session* session = server_.FindSession(other);
    const bool isOnline = session && session->connectionId;
    entries.push_back({relation == Friend && !isOnline, VietnameseSortKey(rows.getColumn(1).getString()), other});
  }
  std::ranges::sort(entries);
  Page result{.total = int(entries.size())};
  // Clients may request any numbers.
  const size_t count = size_t(std::clamp(playersPerPage, 1, 1000));
  const size_t first = size_t(std::clamp(page, 1, 10000) - 1) * count;
  for (size_t i = first; i < std::min(entries.size(), first + count); ++i) {
    result.players.push_back(server_.accounts.Find(entries[i].account).value());
  }
  return result;
}

std::optional<Account> Relationships::FindByPlazioId(const std::string& plazioId) {
  return server_.accounts.Find(
      server_.database.QueryNumberOrZero("SELECT id FROM accounts WHERE plazio_id = ? AND nickname <> ''", plazioId));
}

std::optional<Account> Relationships::FindByNickname(const std::string& nickname) {
  // Earlier builds allowed nicknames that now count as the same. So the exact match comes first.
  return server_.accounts.Find(server_.database.QueryNumberOrZero(
      "SELECT id FROM accounts WHERE folded = ? AND nickname <> '' ORDER BY nickname = ? DESC, id",
      FoldCase(NormalizeNickname(nickname)), nickname));
}

}  // namespace plazio
