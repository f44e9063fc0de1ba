#include "toolkit/config_loader.h"

#include "engine/run/test_web_server.h"
#include "engine/run/testing.h"
#include "platform/simulated/android.h"
#include "toolkit/android_preference.h"
#include "toolkit/server_info.h"

namespace plazio {
namespace {

class ConfigLoaderTest : public SceneTest {
 public:
  ConfigLoaderTest() {
    core->targetServer = TargetServer::LOCAL;
    core->localServer.configUrl = server.url;
  }
  ConfigLoaderResult Load(const std::string& document, const std::string& status = "200 OK") {
    response = TestWebServer::MakeResponse(document, status);
    std::optional<ConfigLoaderResult> result;
    ConfigLoader::Instance()->LoadStart([&](ConfigLoaderResult newResult) { result = newResult; });
    RunUntil(
        "the load ends", [&] { return result.has_value(); }, 20s);
    return result.value_or(ConfigLoaderResult::LoadError);
  }
  // Stores the settings as the configuration app does. The next Load reads them.
  void StoreDeveloperSettings(const std::string& settings) {
    AndroidPreference app;
    app.SetString("LASTEST_SELECTED_APP", "xito");
    app.SetString("LASTEST_SELECTED_ENV", "dev");
    app.SetString("xito_dev", settings);
  }

  std::string response;  // the server's next HTTP response, with its status line and headers
  std::string requestedPath;
  TestWebServer server{[this](const TestRequest& request) {
    requestedPath = request.path;
    return response;
  }};
  SimulatedAndroid phone;
  BrovikCoreInspector* core = &NewObject(stage.SceneRoot()).Add<BrovikCoreInspector>();
};

TEST_F(ConfigLoaderTest, ServersAreReadFromBothFormats) {
  struct Case {
    std::string serversAsJson;
    std::vector<BrovikServerData> servers;
    bool isListValid = true;
  };
  auto readyServer = [](const std::string& address) {
    return R"({"name":"a","sessionCount":1,"state":"ready",)" + address + "}";
  };
  const std::string validServer = readyServer(R"("ip":"1.1.1.1","portNo":12)");
  const std::string serverWithoutPort = readyServer(R"("ip":"1.1.1.1")");
  const Case cases[] = {
      // The current format. `ip` counts, and not `ipAddress` of the older format.
      {readyServer(R"("ip":"1.1.1.1","ipAddress":"2.2.2.2","portNo":12)"), {{.ip = "1.1.1.1", .dns = "", .port = 12}}},
      // The older format.
      {R"({"name":"a","ipAddress":"2.2.2.2","userCount":3,"blocking":false,"dns":"a.b",
           "connectInfoGroups":{"TCP_SOCKET":{"port":13,"secure":true}}})",
       {{.ip = "2.2.2.2", .dns = "a.b", .port = 13, .secure = true}}},
      // Accepts no players: `state` counts, and not `blocking` of the older format.
      {R"({"name":"a","ip":"1.1.1.1","portNo":12,"userCount":3,"state":"FULL","blocking":false})", {}},
      {validServer + "," + serverWithoutPort, {}, /*isListValid=*/false},
      {validServer + ",7", {}, /*isListValid=*/false},
  };
  for (auto& [serversAsJson, servers, isListValid] : cases) {
    if (!isListValid) ExpectError("list of game servers");
    EXPECT_EQ(Load(R"({"session_server":[)" + serversAsJson + "]}"), ConfigLoaderResult::Success);
    EXPECT_EQ(*BrovikServerInfo::servers, servers) << serversAsJson;
  }
}

TEST_F(ConfigLoaderTest, OnlyAJsonObjectCanBeLoaded) {
  for (auto page : {"[]", "\"please sign in\"", "null"}) {
    ExpectError("Load json from web failed");
    EXPECT_EQ(Load(page), ConfigLoaderResult::LoadError) << page;
  }
}

TEST_F(ConfigLoaderTest, OnlyStatuses404And500RejectAConfiguration) {
  const std::string document = R"({"session_server":[]})";
  for (auto status : {"404 Not Found", "500 Internal Server Error"}) {
    ExpectError("Load json from web failed");
    EXPECT_EQ(Load(document, status), ConfigLoaderResult::LoadError) << status;
  }
  EXPECT_EQ(Load(document, "403 Forbidden"), ConfigLoaderResult::Success);
}

TEST_F(ConfigLoaderTest, ADevelopersSettingsReplaceThoseOfTheServer) {
  core->alphaServer.configUrl = server.url + "/alpha";
  StoreDeveloperSettings(R"({"Environment":"alpha","ForceUseServer":true,"ServerIp":"10.0.0.7","ServerPort":"4000",
                             "DebugInfoMode":"3","CustomField":[
                             {"KEY":"abc","VALUE":200},{"KEY":"odd"},{"KEY":"half","VALUE":1.5},
                             {"KEY":"path","VALUE":"a\\b"}]})");
  EXPECT_EQ(Load(R"({"abc":"web","kept":"yes","ServerIp":"6.6.6.6","DebugInfoMode":"1",
                     "session_server":[{"name":"a","ip":"1.1.1.1","portNo":12,"userCount":3,"state":"READY"}]})"),
            ConfigLoaderResult::Success);
  EXPECT_TRUE(requestedPath.starts_with("/alpha")) << requestedPath;
  EXPECT_EQ(ConfigLoader::GetValue("abc"), "200");
  EXPECT_EQ(ConfigLoader::GetValue("half"), "1.5");
  EXPECT_EQ(ConfigLoader::GetValue("path"), "a\\b");
  EXPECT_EQ(ConfigLoader::GetValue("kept"), "yes");
  EXPECT_EQ(core->networkLogLevel, 3);
  EXPECT_EQ(*BrovikServerInfo::servers, (std::vector<BrovikServerData>{{.ip = "10.0.0.7", .dns = "", .port = 4000}}));
}

TEST_F(ConfigLoaderTest, InvalidDeveloperSettingsAreIgnored) {
  struct InvalidSettings {
    std::string text;
    bool isReported;  // whether an error is logged
  };
  const InvalidSettings invalidSettings[] = {
      {"{\"Environment\":", true},
      {"7", true},
      {R"({"ForceUseServer":1,"ServerIp":2,"CustomField":"x"})", false},
      {"", false},
  };
  for (auto& [text, isReported] : invalidSettings) {
    if (isReported) {
      ExpectError("settings of the developer app");  // read to select the configuration server
      ExpectError("settings of the developer app");  // read again to merge the settings
    }
    StoreDeveloperSettings(text);
    EXPECT_EQ(Load(R"({"ServerIp":"6.6.6.6","ServerPort":"1"})"), ConfigLoaderResult::Success) << text;
    EXPECT_TRUE(BrovikServerInfo::servers->empty()) << "a server was added that no setting forces";
    EXPECT_EQ(ConfigLoader::GetValue("ServerPort", "none"), "none") << "a port without ForceUseServer was stored";
  }
}

TEST_F(ConfigLoaderTest, OnlyADeveloperCanForceAServer) {
  Load(R"({"ForceUseServer":true,"ServerIp":"6.6.6.6","ServerPort":"1"})");
  EXPECT_TRUE(BrovikServerInfo::servers->empty());
}

}  // namespace
}  // namespace plazio
