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

struct Requester : Component {
  std::vector<WebResponse> responses;
  Routine SendRequest(WebRequest request) { responses.push_back(co_await std::move(request)); }
};

class WebTest : public SceneTest {
 public:
  WebResponse SendRequest(WebRequest request) {
    size_t before = requester->responses.size();
    requester->Start(requester->SendRequest(std::move(request)));
    RunUntil([&] { return requester->responses.size() > before; });
    return requester->responses.back();
  }
  void StartEndlessRequest() { requester->Start(requester->SendRequest(Web::Get(server.url + "/silent"))); }
  std::string Respond(const TestRequest& request) {
    lastRequest = request;
    std::string incomplete = TestWebServer::MakeResponse("hello");
    incomplete.resize(incomplete.size() - 3);  // only "he" is left of the body
    if (request.path == "/gone") return TestWebServer::MakeResponse("not here", "404 Not Found");
    if (request.path == "/empty") return TestWebServer::MakeResponse("", "204 No Content");
    if (request.path == "/moved") return TestWebServer::MakeResponse("", "302 Found", "Location: /new\r\n");
    if (request.path == "/loop") return TestWebServer::MakeResponse("", "302 Found", "Location: /loop\r\n");
    if (request.path == "/file")
      return TestWebServer::MakeResponse("", "302 Found", "Location: file:///etc/hostname\r\n");
    if (request.path == "/cut") return incomplete;
    // With keepOpenSuffix, the server sends nothing more, but keeps the connection open.
    if (request.path == "/half") return incomplete.append(TestWebServer::keepOpenSuffix);
    if (request.path == "/silent") return std::string(TestWebServer::keepOpenSuffix);
    if (request.path == "/nonsense") return "\1\2 what?\r\n\r\n";
    if (request.path == "/large") return TestWebServer::MakeResponse(std::string(100'000, 'x'));
    return TestWebServer::MakeResponse("hello");
  }

  TestRequest lastRequest;
  TestWebServer server{[this](const TestRequest& request) { return Respond(request); }};
  Requester* requester = &NewObject(stage.SceneRoot()).Add<Requester>();
};

TEST_F(WebTest, EachRequestReportsItsStatusBodyAndError) {
  struct Case {
    std::string path;
    int status;
    std::string bodyStart, errorPart;
  };
  for (auto& [path, status, bodyStart, errorPart] : std::vector<Case>{
           {"/", 200, "hello", ""},
           {"/gone", 404, "not here", ""},
           {"/empty", 204, "", ""},
           {"/moved", 200, "hello", ""},
           {"/loop", 302, "", "redirects"},
           {"/file", 302, "", "Unsupported protocol"},
           {"/cut", 200, "he", "partial"},
           {"/half", 200, "he", "Timeout"},
           {"/silent", 0, "", "Timeout"},
           {"/nonsense", 0, "", "Unsupported protocol"},  // without a status line, curl assumes HTTP/0.9
           {"/large", 200, "", "more than 99999 bytes"},
       }) {
    constexpr size_t maxBytes = 99'999;
    WebResponse response = SendRequest(Web::Get(server.url + path, 0.2s).MaxResponseBytes(maxBytes));
    EXPECT_EQ(response.status, status) << path;
    EXPECT_THAT(response.body, StartsWith(bodyStart)) << path;
    EXPECT_THAT(response.transferError, HasSubstr(errorPart)) << path;
    EXPECT_EQ(response.transferError.empty(), errorPart.empty()) << path << ": " << response.transferError;
    const bool isSuccess = path == "/" || path == "/moved" || path == "/empty";
    EXPECT_EQ(static_cast<bool>(response), isSuccess) << path;
  }
}

TEST_F(WebTest, ARequestThatCannotBeSentReportsAnError) {
  const std::string localFile = "file:///etc/hostname", portWithoutServer = "http://127.0.0.1:1/", noUrl;
  for (const std::string& url : {localFile, portWithoutServer, noUrl}) {
    EXPECT_NE(SendRequest(Web::Get(url)).transferError, "") << url;
  }
}

TEST_F(WebTest, AnUntrustedCertificateIsRejected) {
  TestWebServer untrustedServer([](const TestRequest&) { return TestWebServer::MakeResponse("trust me"); },
                                TestWebServer::UntrustedHttps);
  EXPECT_THAT(SendRequest(Web::Get(untrustedServer.url)).transferError, HasSubstr("certificate"));
}

TEST_F(WebTest, FormFieldsArriveUnchanged) {
  EXPECT_TRUE(
      SendRequest(Web::PostForm(server.url + "/form?a=1", {{"b", "Thu Hà & 1+1=2%"}, {"a", ""}, {"b", "\r\n"}})));
  EXPECT_EQ(lastRequest.method, "POST");
  EXPECT_EQ(lastRequest.path, "/form?a=1");
  EXPECT_EQ(lastRequest.body, "b=Thu%20H%C3%A0%20%26%201%2B1%3D2%25&a=&b=%0D%0A");
  EXPECT_THAT(lastRequest.head, EndsWith("Content-Type: application/x-www-form-urlencoded"));
}

TEST_F(WebTest, HeadersArriveUnchanged) {
  EXPECT_TRUE(
      SendRequest(Web::PostForm(server.url, {{"a", "1"}}).Header("Authorization", "Bearer token").Header("Empty", "")));
  EXPECT_THAT(lastRequest.head, HasSubstr("Authorization: Bearer token\r\n"));
  EXPECT_THAT(lastRequest.head, HasSubstr("\r\nEmpty:\r\n"));
}

TEST_F(WebTest, UploadedFilesArriveUnchanged) {
  std::string picture("\x89PNG\0\r\n--", 9);
  EXPECT_TRUE(
      SendRequest(Web::PostMultipartForm(server.url, {{"id", "42"}, {"photo", picture, "a\"b.png", "image/png"}})));
  std::string boundary = lastRequest.body.substr(0, lastRequest.body.find('\r'));  // begins with "--"
  EXPECT_THAT(lastRequest.head, HasSubstr("Content-Type: multipart/form-data; boundary=" + boundary.substr(2)));
  EXPECT_EQ(lastRequest.body, boundary + "\r\nContent-Disposition: form-data; name=\"id\"\r\n\r\n42\r\n" + boundary +
                                  "\r\nContent-Disposition: form-data; name=\"photo\"; filename=\"a%22b.png\"\r\n"
                                  "Content-Type: image/png\r\n\r\n" +
                                  picture + "\r\n" + boundary + "--");
}

TEST_F(WebTest, AHeaderWithALineBreakIsNotSent) {
  EXPECT_THAT(SendRequest(Web::Get(server.url).Header("Id", "1\r\nAuthorization: Bearer stolen")).transferError,
              HasSubstr("header Id"));
  EXPECT_EQ(lastRequest.method, "") << "a request with a forged header was sent";
}

TEST_F(WebTest, StopAllEndsTheRunningRequests) {
  for (int i = 0; i < 3; ++i) StartEndlessRequest();
  Web::StopAll();
  EXPECT_TRUE(requester->responses.empty());
  stage.Step();
  ASSERT_EQ(requester->responses.size(), 3u);
  EXPECT_EQ(requester->responses[0].transferError, "stopped");
  EXPECT_TRUE(SendRequest(Web::Get(server.url))) << "a request after StopAll fails";
}

TEST_F(WebTest, ARequestEndsWithItsComponent) {
  StartEndlessRequest();
  requester->object.DestroyNow();
  const auto before = std::chrono::steady_clock::now();
  Web::WaitUntilAnyRequestEnds(2s);  // returns immediately if no request is running
  EXPECT_LT(std::chrono::steady_clock::now() - before, 1s) << "the request of a destroyed component still runs";
  stage.Step();  // must not resume the destroyed component's routine
}

TEST_F(WebTest, ARunningRequestReportsItsProgressAndCanBeStopped) {
  auto request = Web::Get(server.url + "/half");
  request.Begin();
  RunUntil([&] { return request.DownloadProgress() > 0; });
  EXPECT_LT(request.DownloadProgress(), 1);
  EXPECT_FALSE(request.IsOver());
  request.Stop();
  EXPECT_TRUE(request.IsOver());
}

}  // namespace
}  // namespace engine
