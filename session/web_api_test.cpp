#include "session/web_api.h"

#include "core/grades.h"
#include "engine/run/test_web_server.h"
#include "session/testing.h"
#include "toolkit/brovik_core_inspector.h"

namespace plazio {
namespace {

struct WebApiTest : SceneTest {
  WebApiTest() {
    Show(R"(<BrovikCoreInspector serviceId="game" targetServer="LOCAL"/>)");
    BrovikCoreInspector::Instance()->localServer.configUrl = server.url + "/config";
    LoadConfig(*this);
  }
  // Returns what the callback gets if the server sends this response: "null", or the gold of each friend.
  std::string RequestFriends(const std::string& serverResponse) {
    response = serverResponse;
    std::optional<std::string> result;
    WebAPIManager::Instance()->GetFriendStatusList("a", [&](const FriendStatusInfo* list) {
      EXPECT_FALSE(result) << "the callback was called twice";
      result = list ? "" : "null";
      if (!list) return;
      for (auto& item : list->friendList) *result += std::to_string(item.gold) + ' ';
    });
    RunUntil([&] { return result.has_value(); });
    return result.value_or("no callback");
  }

  SignedInTavenrix sdk{"token"};
  std::string response;
  // Sends the configuration if the client requests it, and `response` to all other requests.
  TestWebServer server{[this](const TestRequest& request) {
    const std::string settings = R"({"wepApiURL":")" + server.url + R"("})";
    const std::string config = R"({"channelList":[],"gameInfo":[],"client_setting":)" + settings + "}";
    return TestWebServer::MakeResponse(request.path.starts_with("/config") ? config : response);
  }};
};

const std::string successBegin = R"({"status":"SUCCESS","data":{"friendList":[{"gold":5},)";

TEST_F(WebApiTest, MembersOfARecordMayBeMissingOrUnknown) {
  EXPECT_EQ(RequestFriends(successBegin + R"({"gold":null,"unknown":1},{}]}})"), "5 0 0 ");
}

TEST_F(WebApiTest, ACallbackGetsNullForAnInvalidResponse) {
  for (const char* invalidGold : {R"("5")", "12.5", "{}", "1e30"}) {
    ExpectError("WebAPIManager response");
    EXPECT_EQ(RequestFriends(successBegin + R"({"gold":)" + invalidGold + "}]}}"), "null") << invalidGold;
  }
  for (const char* errorResponse :
       {R"({"status":"fail","errorMessage":"who?"})", R"({"status":7})", "[]", "<html>", ""}) {
    ExpectError("/ errorMessage = ");
    EXPECT_EQ(RequestFriends(errorResponse), "null") << errorResponse;
  }
}

// An empty record would look like a result.
TEST_F(WebApiTest, ACallbackGetsNullForAResponseWithoutData) {
  for (const char* emptyResponse : {R"({"status":"success"})", R"({"status":"success","data":null})"}) {
    EXPECT_EQ(RequestFriends(emptyResponse), "null") << emptyResponse;
  }
}

TEST_F(WebApiTest, AFriendCheckNeedsNoData) {
  response = R"({"status":"success"})";
  std::optional<bool> isFriend;
  WebAPIManager::Instance()->CheckUserFriend("b", [&](const std::string* answer) { isFriend = answer != nullptr; });
  RunUntil([&] { return isFriend.has_value(); });
  EXPECT_EQ(isFriend, true);
}

struct ClassInfoTest : WebApiTest {
  ClassInfoTest() {
    response = R"({"status":"success","data":[{"id":3,"classNumber":1,"className":"A","maxGold":9},)"
               R"({"classNumber":2,"minGold":10,"maxGold":99}]})";
    WebAPIManager::Instance()->GetClassInfo();
  }
};

TEST_F(ClassInfoTest, AClassWithoutAMinimumBeginsAtZeroGold) {
  RunUntil([] { return !listClassInfo->empty(); });
  EXPECT_EQ(GetClassLevelFromMoney(0), 1);
  EXPECT_EQ(GetClassLevelFromMoney(10), 2);
}

TEST_F(ClassInfoTest, AChangeOfSceneRepeatsTheRequest) {
  stage.buildScene = [](const std::string&, Object&) {};
  stage.LoadScene("lobby");  // cancels all requests
  stage.Step();
  RunUntil([] { return !listClassInfo->empty(); });
}

}  // namespace
}  // namespace plazio
