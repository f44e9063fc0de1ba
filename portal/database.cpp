#include "portal/database.h"

#include <sqlite3.h>

#include <thread>

namespace plazio {

using namespace std::chrono_literals;

Database::Database(const std::string& file) : sqlite_(file, SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE) {
  constexpr auto onBusy = [](void* self, int previousCalls) -> int {
    return static_cast<Database*>(self)->WaitForLock(previousCalls == 0);
  };
  sqlite3_busy_handler(sqlite_.getHandle(), onBusy, this);
  // Two portals with the same database would both pay the same bets.
  if (file != ":memory:") {
    singlePortalLock_.emplace(file);
    if (!singlePortalLock_->TryLock()) throw std::runtime_error(file + " is in use by another portal");
  }
  // With these settings, SQLite does not wait for the disk at each change, which would delay all players. If the
  // program crashes, every finished transaction is kept. Only a power cut may lose the last ones.
  sqlite_.exec("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL");
}

// The whole server waits for the lock, so the command fails after 500 ms. For the next second, commands that find the
// database locked fail immediately. Otherwise, the server would wait again for each message.
bool Database::WaitForLock(bool isFirstCall) {
  const auto now = std::chrono::steady_clock::now();
  if (isFirstCall && now >= failWithoutWaitingUntil_) lockTimeoutAt_ = now + 500ms;
  if (now < lockTimeoutAt_) {
    std::this_thread::sleep_for(2ms);
    return true;
  }
  if (!isFirstCall) failWithoutWaitingUntil_ = now + 1s;  // this command timed out
  return false;
}

void Database::EnsureTable(const std::string& name, const std::string& columns,
                           std::initializer_list<std::string> newColumns) {
  InTransaction([&] {
    Run("CREATE TABLE IF NOT EXISTS " + name + '(' + columns + ')');
    for (const std::string& column : newColumns) {
      const std::string columnName = column.substr(0, column.find(' '));
      const bool exists = QueryNumberOrZero("SELECT 1 FROM pragma_table_info(?) WHERE name = ?", name, columnName);
      if (!exists) Run("ALTER TABLE " + name + " ADD COLUMN " + column);
    }
  });
}

Database::Transaction::Transaction(Database& database) : database_(database), isNested_(database.transactionDepth_) {
  database_.Run(isNested_ ? "SAVEPOINT nested" : "BEGIN IMMEDIATE");
  ++database_.transactionDepth_;
}

void Database::Transaction::Commit() {
  database_.Run(isNested_ ? "RELEASE nested" : "COMMIT");
  isCommitted_ = true;
}

Database::Transaction::~Transaction() {
  --database_.transactionDepth_;
  if (isCommitted_) return;
  try {
    database_.Run(isNested_ ? "ROLLBACK TO nested" : "ROLLBACK");
    // ROLLBACK TO keeps the savepoint.
    if (isNested_) database_.Run("RELEASE nested");
  } catch (const SQLite::Exception&) {  // after some errors, SQLite has already rolled back
  }
}

}  // namespace plazio
