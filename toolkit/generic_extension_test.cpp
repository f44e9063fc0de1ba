#include "toolkit/generic_extension.h"

#include "engine/run/testing.h"
#include "toolkit/config_records.h"
#include "toolkit/json_records.h"

namespace plazio {
namespace {

using namespace std::chrono;

TEST(GenericExtension, CleanInputKeepsLettersOfAllLanguages) {
  EXPECT_EQ(GenericExtension::CleanInput("+84 nguyễn_văn-a@mail.vn (Hà Nội)\xff!"), "84nguyễn_văn-a@mail.vnHàNội");
}

TEST(GenericExtension, PrintPrettyWritesOneLinePerValue) {
  EXPECT_EQ(GenericExtension::PrintPretty({}), "");
  EXPECT_EQ(GenericExtension::PrintPretty({{"a", "1"}, {"b", "2"}}), "a : 1\nb : 2\n");
}

TEST(GenericExtension, TimesAreWholeSecondsSince2015) {
  EXPECT_EQ(GenericExtension::FromUnixTime(0), sys_days(2015y / 1 / 1));  // in spite of the name
  const sys_days secondDay = 2015y / 1 / 2;
  const int secondsPerDay = 24 * 60 * 60;
  EXPECT_EQ(GenericExtension::ToUnixTime(secondDay), secondsPerDay);
  // Half a second is rounded to the nearest even number.
  EXPECT_EQ(GenericExtension::ToUnixTime(secondDay + 500ms), secondsPerDay);
  EXPECT_EQ(GenericExtension::ToUnixTime(secondDay + 1500ms), secondsPerDay + 2);
}

TEST(JsonHelper, ListsOfIdsAreWrittenAndRead) {
  EXPECT_EQ(JsonHelper::ToJson({3, 7}), R"({"Items":[3,7]})");
  EXPECT_EQ(JsonHelper::ListFromJson(R"({"Items":[3,7]})"), (std::vector{3, 7}));
  for (auto* invalid : {"", "{}", R"({"Items":["a"]})"}) EXPECT_ANY_THROW(JsonHelper::ListFromJson(invalid)) << invalid;
}

TEST(JSONDotNetHelper, RecordsAreWrittenAndRead) {
  AIOChannelData channel;
  channel.channelID = "TIENLEN:FREE-1";
  channel.seedMoneyList = {500, 1000};
  channel.isLobby = true;
  const std::string text = JSONDotNetHelper::SerializeObject(channel);
  EXPECT_EQ(text.find("channelName"), text.npos) << "an empty member was written";
  EXPECT_NE(text.find("\n  \"seedMoneyList\": [\n    500,\n    1000\n  ]"), text.npos) << text;
  const auto read = JSONDotNetHelper::DeserializeObject<AIOChannelData>(text);
  ASSERT_TRUE(read);
  EXPECT_EQ(read->channelID, channel.channelID);
  EXPECT_EQ(read->seedMoneyList, channel.seedMoneyList);
  EXPECT_TRUE(read->isLobby);
  EXPECT_FALSE(JSONDotNetHelper::DeserializeObject<AIOChannelData>("<html>"));
}

}  // namespace
}  // namespace plazio
