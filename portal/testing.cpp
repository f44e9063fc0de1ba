#include "portal/testing.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include "portal/calendar.h"

namespace plazio {

PortalTest::PortalTest(const std::string& database)
    : portal({.databaseFile = database,
              .randomSeed = 1,
              .clock = [this] { return now; },
              .startUnixTime = NoonInVietnam()}) {
  // The echo for RequestEcho. The app never sends this message.
  portal.server.AddHandler<Common::ChannelListToS>(Needs::Nothing,
                                                   [](Call& call, auto&) { call.Reply(Common::ChannelListToC()); });
}

void PortalTest::RunFrame() {
  portal.Poll();
  for (TestClient* client : clients) client->Update();
}

void PortalTest::DeliverAllMessages() {
  for (TestClient* client : clients) client->RequestEcho();
  RunFrame();
  EXPECT_TRUE(WaitUntil([this] { return std::ranges::none_of(clients, &TestClient::IsWaitingForEcho); }));
}

int OpenSocket(int port, const std::string& from) {
  const int line = socket(AF_INET, SOCK_STREAM, 0);
  const sockaddr_in own{AF_INET, 0, {inet_addr(from.c_str())}, {}};
  bind(line, reinterpret_cast<const sockaddr*>(&own), sizeof own);
  const sockaddr_in address{AF_INET, htons(static_cast<uint16_t>(port)), {htonl(INADDR_LOOPBACK)}, {}};
  if (line >= 0) {
    EXPECT_EQ(connect(line, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
  }
  return line;
}

HttpResponse PortalTest::SendHttpRequest(const std::string& method, const std::string& target, const std::string& body,
                                         const std::vector<std::pair<std::string, std::string>>& headers) {
  const int line = OpenSocket(portal.HttpPort(), clientAddress);
  std::string request = method + ' ' + target + " HTTP/1.1\r\nHost: portal\r\nConnection: close\r\n";
  for (auto& [name, value] : headers) request += name + ": " + value + "\r\n";
  request += "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
  EXPECT_EQ(send(line, request.data(), request.size(), 0), ssize_t(request.size()));
  std::string answer;
  EXPECT_TRUE(WaitUntil([&] {
    char bytes[4096];
    const ssize_t size = recv(line, bytes, sizeof bytes, MSG_DONTWAIT);
    if (size > 0) answer.append(bytes, size);
    return size == 0;
  }));
  close(line);
  const size_t end = answer.find("\r\n\r\n");
  if (end == answer.npos) return {0, ""};
  HttpResponse read{std::stoi(answer.substr(9, 3)), answer.substr(end + 4)};
  for (size_t at = answer.find("\r\n") + 2; at < end; at = answer.find("\r\n", at) + 2) {
    const size_t mark = answer.find(": ", at);
    read.headers.emplace_back(answer.substr(at, mark - at),
                              answer.substr(mark + 2, answer.find("\r\n", at) - mark - 2));
  }
  return read;
}

std::vector<std::pair<std::string, std::string>> PortalTest::ProfileCookie(const std::string& bearer) {
  auto headers = SendHttpRequest("GET", "/page/profile?u=G100001&t=" + bearer).headers;
  std::erase_if(headers, [](auto& header) { return header.first != "Set-Cookie"; });
  for (auto& [name, cookie] : headers) name = "Cookie", cookie.resize(cookie.find(';'));
  return headers;
}

}  // namespace plazio
