// The portal's SQLite database. Each service creates its own tables when it is registered.
//   server.database.EnsureTable("notes", "account INTEGER, text TEXT");
//   server.database.Run("INSERT INTO notes VALUES(?, ?)", account, text);
//   const int64_t count = server.database.Number("SELECT count(*) FROM notes");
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
  explicit Database(const std::string& file);  // throws while another portal uses it

  // Creates the table if it is missing. `later` lists the columns that earlier builds did not have; they are added to
  // tables that lack them.
  void EnsureTable(const std::string& name, const std::string& columns, std::initializer_list<std::string> later = {});

  // Binds each value to a "?". Never insert values into the SQL text itself.
  template <class... Values> SQLite::Statement Query(const std::string& question, const Values&... values) {
    SQLite::Statement statement(sqlite_, question);
    int at = 0;
    (Bind(statement, ++at, values), ...);
    return statement;
  }
  template <class... Values> int Run(const std::string& command, const Values&... values) {  // number of rows changed
    return Query(command, values...).exec();
  }
  template <class... Values>
  int64_t QueryNumber(const std::string& question, const Values&... values) {  // 0: no such row
    auto answer = Query(question, values...);
    return answer.executeStep() ? answer.getColumn(0).getInt64() : 0;
  }
  int64_t LastRowId() const { return sqlite_.getLastInsertRowid(); }

  // Saves everything that the action writes, or nothing if it throws. Transactions can be nested.
  template <class Action> auto InTransaction(Action act) {
    Transaction all(*this);
    if constexpr (std::is_void_v<decltype(act())>) {
      act();
      all.Commit();
    } else {
      auto result = act();
      all.Commit();
      return result;
    }
  }

 private:
  bool WaitForLock(bool isFirst);  // called while another program locks the file; false: the command fails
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
  template <class Value> static void Bind(SQLite::Statement& statement, int at, const Value& value) {
    if constexpr (std::is_floating_point_v<Value>) {
      statement.bind(at, double(value));
    } else if constexpr (std::is_convertible_v<Value, std::string_view>) {
      statement.bind(at, std::string(std::string_view(value)));
    } else {
      statement.bind(at, static_cast<int64_t>(value));
    }
  }
  std::optional<FileLock> fileLock_;  // keeps a second portal out; other programs can still read the file
  SQLite::Database sqlite_;
  int transactionDepth_ = 0;
  std::chrono::steady_clock::time_point waitForLockUntil_{}, failAtOnceUntil_{};
};

}  // namespace plazio
