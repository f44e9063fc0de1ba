#include "portal/friends.h"

#include <unicode/coll.h>

#include "portal/names.h"

namespace plazio {

static std::string SortKey(std::string_view name) {  // its bytes come in the order of a Vietnamese dictionary
  static const std::unique_ptr<icu::Collator> dictionary = [] {
    UErrorCode error = U_ZERO_ERROR;
    return std::unique_ptr<icu::Collator>(icu::Collator::createInstance(icu::Locale("vi"), error));
  }();
  const auto text = icu::UnicodeString::fromUTF8({name.data(), static_cast<int32_t>(name.size())});
  std::string key(static_cast<size_t>(dictionary->getSortKey(text, nullptr, 0)), '\0');
  dictionary->getSortKey(text, reinterpret_cast<uint8_t*>(key.data()), static_cast<int32_t>(key.size()));
  return key;
}

void Friends::MakeTable() {
  hall_.database.Table("ties", "account INTEGER, tie INTEGER, other INTEGER, UNIQUE(account, tie, other)");
  hall_.database.Run("CREATE INDEX IF NOT EXISTS ties_to ON ties(other, tie)");
}

bool Friends::Has(int64_t account, Tie tie, int64_t other) {
  return hall_.database.Number("SELECT 1 FROM ties WHERE account = ? AND tie = ? AND other = ?", account, tie, other);
}

bool Friends::Add(int64_t account, Tie tie, int64_t other) {
  return hall_.database.Run("INSERT OR IGNORE INTO ties VALUES(?, ?, ?)", account, int(tie), other);
}

void Friends::End(int64_t account, Tie tie, int64_t other) {
  hall_.database.Run("DELETE FROM ties WHERE account = ? AND tie = ? AND other = ?", account, int(tie), other);
}

int Friends::CountLikes(int64_t account) {
  return static_cast<int>(
      hall_.database.Number("SELECT COUNT(*) FROM ties WHERE other = ? AND tie = ?", account, Liked));
}

Friends::Page Friends::Of(int64_t account, Tie tie, int page, int size) {
  std::vector<std::tuple<bool, std::string, int64_t>> all;  // whether he is away, and his name
  for (auto others = hall_.database.Ask(
           "SELECT other, nickname FROM ties JOIN accounts ON accounts.id = ties.other WHERE account = ?1 AND tie = ?2 "
           "AND (tie = 2 OR other NOT IN (SELECT other FROM ties WHERE account = ?1 AND tie = 2))",
           account, int(tie));
       others.executeStep();) {
    const int64_t other = others.getColumn(0).getInt64();
    const Session* session = hall_.SessionOf(other);
    const bool isThere = session && session->line;
    all.emplace_back(tie == Friend && !isThere, SortKey(others.getColumn(1).getString()), other);
  }
  std::ranges::sort(all);
  Page result{.total = int(all.size())};
  const size_t rows = size_t(std::clamp(size, 1, 1000)), from = size_t(std::clamp(page, 1, 10000) - 1) * rows;
  for (size_t i = from; i < std::min(all.size(), from + rows); ++i) {
    result.players.push_back(hall_.accounts.Find(std::get<int64_t>(all[i])).value());
  }
  return result;
}

std::optional<Account> Friends::Find(const std::string& plazioId) {
  return hall_.accounts.Find(
      hall_.database.Number("SELECT id FROM accounts WHERE plazio_id = ? AND nickname <> ''", plazioId));
}

std::optional<Account> Friends::FindNamed(const std::string& nickname) {
  return hall_.accounts.Find(hall_.database.Number(  // older names may differ in letters only that are the same now
      "SELECT id FROM accounts WHERE folded = ? AND nickname <> '' ORDER BY nickname = ? DESC, id",
      Fold(TidyName(nickname)), nickname));
}

}  // namespace plazio
