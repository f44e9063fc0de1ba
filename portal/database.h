// The portal's one database. Each service makes tables of its own in it when it is offered.
//   hall.database.Table("notes", "account INTEGER, text TEXT");
//   hall.database.Run("INSERT INTO notes VALUES(?, ?)", account, text);
//   const int64_t count = hall.database.Number("SELECT count(*) FROM notes");
//   for (auto notes = hall.database.Ask("SELECT text FROM notes WHERE account = ?", account); notes.executeStep();)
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

  // Makes the table when it is missing. Files of earlier builds lack the later columns, and get them.
  void EnsureTable(const std::string& name, const std::string& columns, std::initializer_list<std::string> later = {});

  // Every value is bound to a "?", none becomes part of the command.
  template <class... Values> SQLite::Statement Query(const std::string& question, const Values&... values) {
    SQLite::Statement statement(base_, question);
    int at = 0;
    (Bind(statement, ++at, values), ...);
    return statement;
  }
  template <class... Values> int Run(const std::string& command, const Values&... values) {  // number of rows changed
    return Query(command, values...).exec();
  }
  template <class... Values> int64_t Number(const std::string& question, const Values&... values) {  // 0: none is found
    auto answer = Query(question, values...);
    return answer.executeStep() ? answer.getColumn(0).getInt64() : 0;
  }
  int64_t LastRowId() const { return base_.getLastInsertRowid(); }  // id of the row that was added last

  // All that the action writes, or nothing if it throws; the same holds for one inside another.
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
  bool WaitForLock(bool isFirst);  // whoever finds the file locked; false: no longer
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
  std::optional<FileLock> fileLock_;  // others may look at the file meanwhile
  SQLite::Database base_;
  int transactionDepth_ = 0;  // one inside the other
  std::chrono::steady_clock::time_point waitUntil_{}, failAtOnceUntil_{};
};

}  // namespace plazio
