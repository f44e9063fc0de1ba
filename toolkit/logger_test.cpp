#include "toolkit/logger.h"

#include "engine/run/testing.h"
#include "toolkit/logger_data.h"

namespace plazio {
namespace {

struct LoggerTest : StageTest {
  ~LoggerTest() override { Logger::EnableDebugLog(false); }

  std::vector<std::string> logged, printed;
  ScopedSubscription logSubscription = Logger::OnLog().Add([this](const LogMessage& message) {
    logged.push_back(message.categoryName + ": " + message.text);
    const int64_t september2020 = 1'600'000'000'000;
    EXPECT_GT(message.unixMilliseconds, september2020);
    EXPECT_EQ(message.stackTrace.empty(), message.logType == LogType::Log || message.logType == LogType::Warning);
  });
  ScopedSubscription printSubscription =
      LogLinePrinted().Add([this](const LogLine& line) { printed.push_back(line.text); });
};

TEST_F(LoggerTest, OnLogGetsEveryLineButAssertsAreNotPrinted) {
  ExpectError("[Error] [Network] down");
  ExpectError("[Exception] [] broken");
  Logger::Info("a");
  Logger::Log("b");
  Logger::Warning("c", LogCat::Tracking);
  for (int level : {0, 3, 5}) Logger::LvNetwork("d", level);  // 0 and 5 are no valid levels, and count as 1
  Logger::Error("down", LogCat::Network);
  Logger::Assert("wrong");
  Logger::Exception("broken");
  EXPECT_EQ(logged,
            (std::vector<std::string>{": a", "EngineConsole: b", "Tracking: c", "Network_LV:1: d", "Network_LV:3: d",
                                      "Network_LV:1: d", "Network: down", ": wrong", ": broken"}));
  EXPECT_EQ(printed.size(), logged.size() - 1) << "an assert was printed";
  EXPECT_EQ(printed[2], "[Warning] [Tracking] c");
}

TEST_F(LoggerTest, OnLogGetsEngineLinesWhileTheDebugLogIsOn) {
  Print(LogType::Log, "early");
  Logger::EnableDebugLog(true);
  Logger::EnableDebugLog(true);  // must not pass on each line twice
  Print(LogType::Log, "engine");
  Logger::Info("own");
  Logger::EnableDebugLog(false);
  Print(LogType::Log, "late");
  EXPECT_EQ(logged, (std::vector<std::string>{"EngineConsole: engine", ": own"}));
}

TEST_F(LoggerTest, OnLogStillWorksAfterASubscriberLogsOrThrows) {
  for (int line = 0; line < 2; ++line) ExpectError("no connection");  // once for "a" and once for "b"
  const ScopedSubscription failingSubscription = Logger::OnLog().Add([](const LogMessage&) {
    Logger::Info("sending");
    throw std::runtime_error("no connection");
  });
  Logger::Info("a");
  Logger::Info("b");
  // OnLog does not pass on "sending", because a subscriber logged it.
  EXPECT_EQ(logged, (std::vector<std::string>{": a", ": b"}));
}

struct LogViewerDataTest : testing::Test {
  LogViewerDataTest() {  // adds 33 categories, one more than the mask has bits
    Log("EngineConsole");
    for (int i = 1; i <= 32; ++i) Log("category " + std::to_string(i));
  }
  void Log(const std::string& category, LogType type = LogType::Log) {
    data.Log({.unixMilliseconds = 0, .categoryName = category, .text = "", .logType = type, .stackTrace = ""});
  }
  LoggerData data;
};

TEST_F(LogViewerDataTest, ShowsOnlyTheCategoriesOfItsMask) {
  Log("category 1", LogType::Error);
  EXPECT_EQ(data.GetMaskedLogMessages().size(), 34u);  // all lines
  data.currentCategoryMask = 0b01;                     // EngineConsole
  EXPECT_EQ(data.GetMaskedLogMessages().size(), 2u) << "the 33rd category does not share the bit of the first";
  data.currentCategoryMask = 0b10;  // "category 1"
  // The numbers of errors, asserts, warnings, normal lines and exceptions.
  EXPECT_EQ(data.CountShownByType(), (std::array{1, 0, 0, 1, 0})) << "not one error and one normal line";
  data.currentCategoryMask = 0;
  EXPECT_TRUE(data.GetMaskedLogMessages().empty());
}

TEST_F(LogViewerDataTest, EachCategoryHasAColour) {
  EXPECT_EQ(data.GetCategoryColor("EngineConsole"), Colour());  // white
  EXPECT_EQ(data.GetCategoryColor("category 11"), data.GetCategoryColor("category 1"))
      << "the ten colours are not used again for the next ten categories";
  EXPECT_EQ(data.GetCategoryColor("unknown"), (Colour{0, 0, 0, 255}));
}

TEST_F(LogViewerDataTest, StoresTheColoursOfCategoriesWithoutEntries) {
  data.Clear();
  LoggerData stored;
  stored.OnAfterDeserialize(data.OnBeforeSerialize());
  EXPECT_EQ(stored.GetCategoryColor("category 2"), data.GetCategoryColor("category 2"));
}

}  // namespace
}  // namespace plazio
