// How the portal behaves when the database is large, or locked by another program.
#include <sqlite3.h>

#include "portal/gambler_testing.h"
#include "protocol/OverUnderMiniGameProto.pb.h"

namespace plazio {
namespace {

struct RecordedQuery {
  int steps = 0;  // instructions that SQLite's virtual machine ran
  std::string sql;
};

// Records the query with the most steps. Unlike the duration, the number of steps is the same on every machine.
struct CostliestQueryRecorder {
  // Records only queries to databases that are opened later.
  CostliestQueryRecorder() { sqlite3_auto_extension(reinterpret_cast<void (*)()>(TraceConnection)); }
  ~CostliestQueryRecorder() { sqlite3_cancel_auto_extension(reinterpret_cast<void (*)()>(TraceConnection)); }
  static int TraceConnection(sqlite3* database, char**, const void*) {
    return sqlite3_trace_v2(database, SQLITE_TRACE_PROFILE, RecordQuery, nullptr);
  }
  static int RecordQuery(unsigned, void*, void* query, void*) {
    auto* statement = static_cast<sqlite3_stmt*>(query);
    const int steps = sqlite3_stmt_status(statement, SQLITE_STMTSTATUS_VM_STEP, /*resetFlg=*/true);
    if (steps > costliest.steps) costliest = {steps, sqlite3_sql(statement)};
    return 0;
  }
  static inline RecordedQuery costliest;
};

struct FullDatabaseTest : CostliestQueryRecorder, PortalTest {
  // Adds 20,000 rows. `values` is SQL, in which n is the number of the row.
  void FillTable(const std::string& table, const std::string& values) {
    portal.server.database.Run(
        "WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 20000) "
        "INSERT INTO " +
        table + " SELECT " + values + " FROM numbers");
  }
  int64_t minh = portal.MakeAccount("Minh"), lan = portal.MakeAccount("Lan");
};

TEST_F(FullDatabaseTest, CommonRequestsReadFewRows) {
  // Only the number of rows and their accounts matter. The ledger's rows belong to Minh, all others to other players.
  FillTable("accounts(id, provider, who, plazio_id, nickname, folded, sex, gold, zirbel, safe_gold, level)",
            "200000 + n, 'guest', 'device ' || n, 'G' || (200000 + n), 'P' || n, 'p' || n, 1, n, 0, 0, 1");
  FillTable("ledger(account, purse, amount, balance, reason)", std::to_string(minh) + ", 0, -1, 0, 'tai xiu, bet'");
  FillTable("taixiu_bets", "0, n, 200000 + n, 1, 1, 0, 2");
  FillTable("ties", "200000 + n, 3, 200001 + n");
  FillTable("gifts", "200000 + n, 200001 + n, 1, 1000, 1");
  FillTable("reports", "200000 + n, 200001 + n, 1, 1");
  FillTable("receipts(token, account, store, product)", "n, 200000 + n, 'GG', 1");
  FillTable("mails(receiver, sender, category, text, reason, gold, at)", "200000 + n, 200001 + n, 3, '!', '', 0, 0");
  TestClient phone(*this, "phone");
  CostliestQueryRecorder::costliest = {};  // without the queries that filled the tables

  phone.ConnectAndLogin(minh);
  phone.Ask<Common::UserInfoReply>(Common::EnterAppReq());
  phone.Ask<Common::ConsumeReply>(Common::ConsumeRequest());
  phone.Ask<Common::MailBoxReply>(Common::MailBoxRequest());
  Common::ReportUserRequest report;
  report.set_target_id(PlazioIdOf(lan));
  phone.Ask<Common::ReportUserReply>(report);
  phone.Ask<Common::SendGoldGiftReply>(Common::SendGoldGiftRequest());
  phone.Ask<Overunder::GameInfoReply>(Overunder::GameInfoToS());
  phone.Ask<Overunder::TopRankToC>(Overunder::TopRankToS());
  phone.Ask<Overunder::MyHistoryBetToC>(Overunder::MyHistoryBetToS());
  EXPECT_EQ(SendHttpRequest("GET", "/page/leadboard/index").status, 200);
  constexpr int maxSteps = 5000;  // Reading 20,000 rows takes far more.
  EXPECT_LT(CostliestQueryRecorder::costliest.steps, maxSteps) << CostliestQueryRecorder::costliest.sql;
}

TEST(DatabaseFileTest, TwoPortalsCannotUseTheSameFile) {
  const TemporaryDatabaseFile file;
  const Database database(file.path);
  EXPECT_THROW(Database(file.path), std::runtime_error);
}

TEST(DatabaseFileTest, ALockedFileDelaysAtMostOneMessagePerSecond) {
  const TemporaryDatabaseFile file;
  Database database(file.path);
  database.EnsureTable("notes", "text TEXT");
  SQLite::Database otherProgram(file.path, SQLite::OPEN_READWRITE);
  const auto startedAt = std::chrono::steady_clock::now();
  otherProgram.exec("BEGIN IMMEDIATE");
  // Like 20 messages that the server handles while the file is locked. Only the first waits for the lock, for 0.5 s. If
  // all messages waited, the loop would take 10 s.
  for (int i = 0; i < 20; ++i) EXPECT_THROW(database.Run("INSERT INTO notes VALUES('!')"), SQLite::Exception);
  EXPECT_LT(std::chrono::steady_clock::now() - startedAt, std::chrono::seconds(4))
      << "the server waited for the lock more than once per second";
  otherProgram.exec("COMMIT");
  EXPECT_EQ(database.Run("INSERT INTO notes VALUES('!')"), 1);
}

}  // namespace
}  // namespace plazio
