#include "engine/run/test_server.h"

#include <arpa/inet.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <mutex>
#include <stdexcept>
#include <thread>

namespace engine {

namespace {

std::shared_ptr<SSL_CTX> OwnCertificate() {
  std::shared_ptr<SSL_CTX> context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
  std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
  std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), X509_free);
  X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -60);
  X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
  X509_set_pubkey(certificate.get(), key.get());
  X509_sign(certificate.get(), key.get(), EVP_sha256());
  SSL_CTX_use_certificate(context.get(), certificate.get());
  SSL_CTX_use_PrivateKey(context.get(), key.get());
  return context;
}

TestRequest Parse(const std::string& bytes, size_t head) {
  size_t blank = bytes.find(' '), end = bytes.find(' ', blank + 1);
  return {bytes.substr(0, blank), bytes.substr(blank + 1, end - blank - 1), bytes.substr(0, head),
          bytes.substr(head + 4)};
}

size_t BodySize(std::string head) {
  for (char& letter : head) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
  size_t at = head.find("content-length: ");
  return at == head.npos ? 0 : std::stoul(head.substr(at + 16));
}

}  // namespace

struct TestServer::Line {
  Answer answer;
  std::shared_ptr<SSL_CTX> certificate;
  int door = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  std::mutex answering;
  std::vector<int> clients;
  std::vector<std::thread> serving;
  std::thread accepting;

  void Accept() {
    for (int client; (client = accept4(door, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
      clients.push_back(client);
      serving.emplace_back([this, client] { Serve(client); });
    }
  }

  void Serve(int client) {
    std::unique_ptr<SSL, decltype(&SSL_free)> secure(certificate ? SSL_new(certificate.get()) : nullptr, SSL_free);
    if (secure) {
      SSL_set_fd(secure.get(), client);
      if (SSL_accept(secure.get()) != 1) return End(client);
    }
    std::string bytes;
    size_t head;
    while ((head = bytes.find("\r\n\r\n")) == bytes.npos || bytes.size() < head + 4 + BodySize(bytes.substr(0, head))) {
      char piece[4096];
      int size =
          secure ? SSL_read(secure.get(), piece, sizeof piece) : static_cast<int>(recv(client, piece, sizeof piece, 0));
      if (size <= 0) return End(client);
      bytes.append(piece, size);
    }
    std::string reply;
    {
      std::lock_guard lock(answering);
      reply = answer(Parse(bytes, head));
    }
    bool holds = reply.ends_with(hold);
    if (holds) reply.resize(reply.size() - hold.size());
    for (size_t sent = 0; sent < reply.size();) {
      int size = secure ? SSL_write(secure.get(), reply.data() + sent, static_cast<int>(reply.size() - sent))
                        : static_cast<int>(send(client, reply.data() + sent, reply.size() - sent, MSG_NOSIGNAL));
      if (size <= 0) break;
      sent += size;
    }
    if (!holds) End(client);
  }
  static void End(int client) { shutdown(client, SHUT_RDWR); }  // closed at the end, so that no number is used twice
};

TestServer::TestServer(Answer answer, Kind kind) : line_(std::make_unique<Line>()) {
  line_->answer = std::move(answer);
  if (kind == Secure) line_->certificate = OwnCertificate();
  sockaddr_in place{};
  place.sin_family = AF_INET;
  place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof place;
  auto* address = reinterpret_cast<sockaddr*>(&place);
  if (bind(line_->door, address, size) || listen(line_->door, 64) || getsockname(line_->door, address, &size)) {
    throw std::runtime_error("the test server finds no port");
  }
  url = (kind == Secure ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(ntohs(place.sin_port));
  line_->accepting = std::thread([line = line_.get()] { line->Accept(); });
}

TestServer::~TestServer() {
  shutdown(line_->door, SHUT_RDWR);
  line_->accepting.join();
  for (int client : line_->clients) Line::End(client);
  for (auto& thread : line_->serving) thread.join();
  for (int client : line_->clients) close(client);
  close(line_->door);
}

std::string TestServer::Page(const std::string& body, const std::string& status, const std::string& head) {
  return "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" +
         head + "\r\n" + body;
}

}  // namespace engine
