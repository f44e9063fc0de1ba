// The portal's SQLite database. Each service creates its own tables when it is registered.
//   server.database.EnsureTable("notes", "account INTEGER, text TEXT");
//   server.database.Run("INSERT INTO notes VALUES(?, ?)", account, text);
//   const int64_t count = server.database.QueryNumberOrZero("SELECT count(*) FROM notes");
//   for (auto notes = server.database.Query("SELECT text FROM notes WHERE account = ?", account); notes.executeStep();)
//     list.push_back(notes.getColumn(0).getString());
#pragma once
#include <SQLiteCpp/SQLiteCpp.h>

#include <chrono>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

#include "portal/file_lock.h"

namespace plazio {

class Database {
 public:
  explicit Database(const std::string& file);  // throws if another portal is using the file

  // Creates the table if it is missing. `newColumns` are definitions such as "comment TEXT" of columns that earlier
  // builds did not have. They are added to an existing table.
  void EnsureTable(const std::string& name, const std::string& columns,
                   std::initializer_list<std::string> newColumns = {});

  // Binds each value to a "?". Never insert values into the SQL text itself.
  template <class... Values> SQLite::Statement Query(const std::string& sql, const Values&... values) {
    SQLite::Statement statement(sqlite_, sql);
    int index = 0;
    (Bind(statement, ++index, values), ...);
    return statement;
  }
  // Returns the number of changed rows.
  template <class... Values> int Run(const std::string& sql, const Values&... values) {
    return Query(sql, values...).exec();
  }
  // Returns the first column of the first row.
  template <class... Values> int64_t QueryNumberOrZero(const std::string& sql, const Values&... values) {
    auto row = Query(sql, values...);
    return row.executeStep() ? row.getColumn(0).getInt64() : 0;
  }
  int64_t LastInsertedRowId() const { return sqlite_.getLastInsertRowid(); }

  // Runs the action and returns its result. If the action throws, everything that it wrote is undone. Transactions can
  // be nested. If the outer action catches an exception of the inner action, only the inner action is undone.
  template <class Action> auto InTransaction(Action action) {
    Transaction transaction(*this);
    if constexpr (std::is_void_v<decltype(action())>) {
      action();
      transaction.Commit();
    } else {
      auto result = action();
      transaction.Commit();
      return result;
    }
  }

 private:
  // SQLite calls this repeatedly while another program locks the file. Returns whether to try the command again.
  bool WaitForLock(bool isFirstCall);
  class Transaction {
   public:
    explicit Transaction(Database& database);
    ~Transaction();
    void Commit();

   private:
    Database& database_;
    const bool isNested_;
    bool isCommitted_ = false;
  };
  template <class Value> static void Bind(SQLite::Statement& statement, int index, const Value& value) {
    if constexpr (std::is_floating_point_v<Value>) {
      statement.bind(index, double(value));
    } else if constexpr (std::is_convertible_v<Value, std::string_view>) {
      statement.bind(index, std::string(std::string_view(value)));
    } else {
      statement.bind(index, static_cast<int64_t>(value));
    }
  }
  // Keeps other portals from using the file. Other programs can still use it. Empty for a database in memory.
  std::optional<FileLock> singlePortalLock_;
  SQLite::Database sqlite_;
  int transactionDepth_ = 0;
  std::chrono::steady_clock::time_point lockTimeoutAt_{};            // for the command that waits now
  std::chrono::steady_clock::time_point failWithoutWaitingUntil_{};  // set when a command times out
};

}  // namespace plazio
