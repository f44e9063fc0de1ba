// Requests to a local server that replies correctly, wrongly, slowly or not at all.
#include "engine/services/web.h"

#include <gmock/gmock.h>

#include "engine/run/test_web_server.h"
#include "engine/run/testing.h"

namespace engine {
namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

struct Asker : Component {
  std::vector<WebResponse> replies;
  Routine Ask(WebRequest request) { replies.push_back(co_await std::move(request)); }
};

class WebTest : public SceneTest {
 public:
  WebResponse Ask(WebRequest request) {
    size_t before = asker->replies.size();
    asker->Start(asker->Ask(std::move(request)));
    Await([&] { return asker->replies.size() > before; });
    return asker->replies.back();
  }
  void Await(const std::function<bool()>& happens) {
    for (int i = 0; i < 100 && !happens(); ++i) {
      Web::WaitForResponse(0.1s);
      stage.Step();
    }
    ASSERT_TRUE(happens());
  }
  std::string Answer(const TestRequest& request) {
    asked = request;
    std::string half = TestWebServer::MakeResponse("hello");
    half.resize(half.size() - 3);
    if (request.path == "/gone") return TestWebServer::MakeResponse("not here", "404 Not Found");
    if (request.path == "/empty") return TestWebServer::MakeResponse("", "204 No Content");
    if (request.path == "/moved") return TestWebServer::MakeResponse("", "302 Found", "Location: /new\r\n");
    if (request.path == "/round") return TestWebServer::MakeResponse("", "302 Found", "Location: /round\r\n");
    if (request.path == "/file")
      return TestWebServer::MakeResponse("", "302 Found", "Location: file:///etc/hostname\r\n");
    if (request.path == "/cut") return half;
    if (request.path == "/half") return half.append(TestWebServer::keepOpen);
    if (request.path == "/silent") return std::string(TestWebServer::keepOpen);
    if (request.path == "/nonsense") return "\1\2 what?\r\n\r\n";
    if (request.path == "/large") return TestWebServer::MakeResponse(std::string(100'000, 'x'));
    return TestWebServer::MakeResponse("hello");
  }

  TestRequest asked;
  TestWebServer server{[this](const TestRequest& request) { return Answer(request); }};
  Asker* asker = &NewObject(stage.SceneRoot()).Add<Asker>();
};

TEST_F(WebTest, EachRequestReportsItsStatusBodyAndError) {
  struct Case {
    std::string path;
    int status;
    std::string body, error;
  };
  for (auto& [path, status, body, error] : std::vector<Case>{
           {"/", 200, "hello", ""},
           {"/gone", 404, "not here", ""},
           {"/empty", 204, "", ""},
           {"/moved", 200, "hello", ""},
           {"/round", 302, "", "redirects"},
           {"/file", 302, "", "rotocol"},
           {"/cut", 200, "he", "partial"},
           {"/half", 200, "he", "imeout"},
           {"/silent", 0, "", "imeout"},
           {"/nonsense", 0, "", "rotocol"},
           {"/large", 200, "", "more than 99999 bytes"},
       }) {
    WebResponse reply = Ask(Web::Get(server.url + path, 0.2s).MaxBodyBytes(99'999));
    EXPECT_EQ(reply.status, status) << path;
    EXPECT_THAT(reply.body, StartsWith(body)) << path;
    EXPECT_THAT(reply.error, HasSubstr(error)) << path;
    EXPECT_EQ(reply.error.empty(), error.empty()) << path << ": " << reply.error;
    EXPECT_EQ(static_cast<bool>(reply), path == "/" || path == "/moved" || path == "/empty") << path;
  }
  EXPECT_NE(Ask(Web::Get("file:///etc/hostname")).error, "");
  EXPECT_NE(Ask(Web::Get("http://127.0.0.1:1/")).error, "");
  EXPECT_NE(Ask(Web::Get("")).error, "");
  TestWebServer stranger([](const TestRequest&) { return TestWebServer::MakeResponse("trust me"); },
                         TestWebServer::Secure);
  EXPECT_THAT(Ask(Web::Get(stranger.url)).error, HasSubstr("certificate"));
}

TEST_F(WebTest, FormFieldsArriveUnchanged) {
  EXPECT_TRUE(Ask(Web::PostForm(server.url + "/form?a=1", {{"b", "Thu Hà & 1+1=2%"}, {"a", ""}, {"b", "\r\n"}})
                      .Header("Authorization", "Bearer token")
                      .Header("Empty", "")));
  EXPECT_EQ(asked.method, "POST");
  EXPECT_EQ(asked.path, "/form?a=1");
  EXPECT_EQ(asked.body, "b=Thu%20H%C3%A0%20%26%201%2B1%3D2%25&a=&b=%0D%0A");
  EXPECT_THAT(asked.head, EndsWith("Content-Type: application/x-www-form-urlencoded"));
  EXPECT_THAT(asked.head, HasSubstr("Authorization: Bearer token\r\n"));
  EXPECT_THAT(asked.head, HasSubstr("\r\nEmpty:\r\n"));

  std::string picture("\x89PNG\0\r\n--", 9);
  EXPECT_TRUE(Ask(Web::PostParts(server.url, {{"id", "42"}, {"photo", picture, "a\"b.png", "image/png"}})));
  std::string border = asked.body.substr(0, asked.body.find('\r'));
  EXPECT_THAT(asked.head, HasSubstr("Content-Type: multipart/form-data; boundary=" + border.substr(2)));
  EXPECT_EQ(asked.body, border + "\r\nContent-Disposition: form-data; name=\"id\"\r\n\r\n42\r\n" + border +
                            "\r\nContent-Disposition: form-data; name=\"photo\"; filename=\"a%22b.png\"\r\n"
                            "Content-Type: image/png\r\n\r\n" +
                            picture + "\r\n" + border + "--");

  asked = {};
  EXPECT_THAT(Ask(Web::Get(server.url).Header("Id", "1\r\nAuthorization: Bearer stolen")).error,
              HasSubstr("header Id"));
  EXPECT_EQ(asked.method, "") << "a request with a forged header was sent";
}

TEST_F(WebTest, ARequestEndsWithItsComponent) {
  auto ask = [&] { asker->Start(asker->Ask(Web::Get(server.url + "/silent"))); };
  for (int i = 0; i < 3; ++i) ask();
  Web::StopAll();
  EXPECT_TRUE(asker->replies.empty());
  stage.Step();
  ASSERT_EQ(asker->replies.size(), 3u);
  EXPECT_EQ(asker->replies[0].error, "stopped");
  EXPECT_TRUE(Ask(Web::Get(server.url))) << "no request can begin after StopAll";

  ask();
  asker->object.DestroyNow();
  Web::WaitForResponse(0s);  // no request is running
  stage.Step();
}

TEST_F(WebTest, ARunningRequestReportsItsProgress) {
  auto request = Web::Get(server.url + "/half");
  request.Begin();
  Await([&] { return request.Progress() > 0; });
  EXPECT_LT(request.Progress(), 1);
  EXPECT_FALSE(request.IsOver());
  request.Stop();
  EXPECT_TRUE(request.IsOver());
}

}  // namespace
}  // namespace engine
