#include "portal/testing.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "portal/calendar.h"

namespace plazio {

PortalTest::PortalTest(const std::string& databaseFile)
    : portal({.databaseFile = databaseFile,
              .randomSeed = 1,
              .clock = [this] { return now; },
              .startUnixTime = TodaysVietnamNoonForTests()}) {
  // The reply for RequestDeliveryConfirmation. The real app never sends this message.
  portal.server.AddHandler<Common::ChannelListToS>(Needs::Nothing,
                                                   [](Call& call, auto&) { call.Reply(Common::ChannelListToC()); });
}

void PortalTest::RunFrame() {
  portal.Poll();
  for (TestClient* client : clients) client->Update();
}

void PortalTest::ChangeAccountExceptBalances(int64_t id, const std::function<void(Account&)>& change) {
  Account account = portal.server.accounts.Find(id).value();
  change(account);
  portal.server.accounts.SaveExceptBalances(account);
}

void PortalTest::DeliverAllMessages() {
  for (TestClient* client : clients) client->RequestDeliveryConfirmation();
  RunFrame();
  EXPECT_TRUE(
      WaitUntil([this] { return std::ranges::none_of(clients, &TestClient::IsWaitingForDeliveryConfirmation); }));
}

int OpenConnectedSocket(int port, const std::string& clientAddress) {
  const int fd = socket(AF_INET, SOCK_STREAM, 0);
  const sockaddr_in client{AF_INET, 0, {inet_addr(clientAddress.c_str())}, {}};
  bind(fd, reinterpret_cast<const sockaddr*>(&client), sizeof client);
  const sockaddr_in server{AF_INET, htons(static_cast<uint16_t>(port)), {htonl(INADDR_LOOPBACK)}, {}};
  if (fd >= 0) {
    EXPECT_EQ(connect(fd, reinterpret_cast<const sockaddr*>(&server), sizeof server), 0);
  }
  return fd;
}

HttpResponse PortalTest::SendHttpRequest(const std::string& method, const std::string& target, const std::string& body,
                                         const std::vector<std::pair<std::string, std::string>>& headers) {
  const int fd = OpenConnectedSocket(portal.HttpPort(), httpClientBindAddress);
  std::string request = method + ' ' + target + " HTTP/1.1\r\nHost: portal\r\nConnection: close\r\n";
  for (auto& [name, value] : headers) request += name + ": " + value + "\r\n";
  request += "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
  EXPECT_EQ(send(fd, request.data(), request.size(), 0), ssize_t(request.size()));
  std::string received;
  EXPECT_TRUE(WaitUntil([&] {
    char bytes[4096];
    const ssize_t size = recv(fd, bytes, sizeof bytes, MSG_DONTWAIT);
    if (size > 0) received.append(bytes, size);
    return size == 0;
  }));
  close(fd);

  constexpr size_t statusStart = 9;  // after "HTTP/1.1 "
  const size_t headersEnd = received.find("\r\n\r\n");
  if (headersEnd == received.npos) return {.status = 0, .body = ""};
  HttpResponse response{std::stoi(received.substr(statusStart, 3)), received.substr(headersEnd + 4)};
  size_t lineStart = received.find("\r\n") + 2;
  while (lineStart < headersEnd) {
    const size_t nameEnd = received.find(": ", lineStart), lineEnd = received.find("\r\n", lineStart);
    response.headers.emplace_back(received.substr(lineStart, nameEnd - lineStart),
                                  received.substr(nameEnd + 2, lineEnd - nameEnd - 2));
    lineStart = lineEnd + 2;
  }
  return response;
}

std::vector<std::pair<std::string, std::string>> PortalTest::FetchProfileCookieHeader(const std::string& bearerToken) {
  std::vector<std::pair<std::string, std::string>> cookies;
  for (auto& [name, value] : SendHttpRequest("GET", "/page/profile?t=" + bearerToken).headers) {
    if (name == "Set-Cookie") cookies.emplace_back("Cookie", value.substr(0, value.find(';')));
  }
  return cookies;
}

}  // namespace plazio
