#include "engine/run/test_web_server.h"

#include <arpa/inet.h>
#include <openssl/ssl.h>
#include <sys/socket.h>
#include <unistd.h>

#include <mutex>
#include <stdexcept>
#include <thread>

namespace engine {

namespace {

std::shared_ptr<SSL_CTX> SelfSignedContext() {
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

size_t ContentLength(std::string head) {
  for (char& letter : head) letter = static_cast<char>(std::tolower(static_cast<unsigned char>(letter)));
  size_t at = head.find("content-length: ");
  return at == head.npos ? 0 : std::stoul(head.substr(at + 16));
}

}  // namespace

struct TestWebServer::Impl {
  Handler handler;
  std::shared_ptr<SSL_CTX> certificate;
  int listeningSocket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  std::mutex handlerMutex;
  std::vector<int> connections;
  std::vector<std::thread> connectionThreads;
  std::thread acceptThread;

  void Accept() {
    for (int client; (client = accept4(listeningSocket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
      connections.push_back(client);
      connectionThreads.emplace_back([this, client] { Serve(client); });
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
    while ((head = bytes.find("\r\n\r\n")) == bytes.npos ||
           bytes.size() < head + 4 + ContentLength(bytes.substr(0, head))) {
      char piece[4096];
      int size =
          secure ? SSL_read(secure.get(), piece, sizeof piece) : static_cast<int>(recv(client, piece, sizeof piece, 0));
      if (size <= 0) return End(client);
      bytes.append(piece, size);
    }
    std::string reply;
    {
      std::lock_guard lock(handlerMutex);
      reply = handler(Parse(bytes, head));
    }
    bool holds = reply.ends_with(keepOpen);
    if (holds) reply.resize(reply.size() - keepOpen.size());
    for (size_t sent = 0; sent < reply.size();) {
      int size = secure ? SSL_write(secure.get(), reply.data() + sent, static_cast<int>(reply.size() - sent))
                        : static_cast<int>(send(client, reply.data() + sent, reply.size() - sent, MSG_NOSIGNAL));
      if (size <= 0) break;
      sent += size;
    }
    if (!holds) End(client);
  }
  // Only the destructor closes the sockets, so that their numbers are not reused before.
  static void End(int client) { shutdown(client, SHUT_RDWR); }
};

TestWebServer::TestWebServer(Handler answer, Kind kind) : impl_(std::make_unique<Impl>()) {
  impl_->handler = std::move(answer);
  if (kind == Secure) impl_->certificate = SelfSignedContext();
  sockaddr_in place{};
  place.sin_family = AF_INET;
  place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof place;
  auto* address = reinterpret_cast<sockaddr*>(&place);
  if (bind(impl_->listeningSocket, address, size) || listen(impl_->listeningSocket, 64) ||
      getsockname(impl_->listeningSocket, address, &size)) {
    throw std::runtime_error("the test server finds no port");
  }
  url = (kind == Secure ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(ntohs(place.sin_port));
  impl_->acceptThread = std::thread([line = impl_.get()] { line->Accept(); });
}

TestWebServer::~TestWebServer() {
  shutdown(impl_->listeningSocket, SHUT_RDWR);
  impl_->acceptThread.join();
  for (int client : impl_->connections) Impl::End(client);
  for (auto& thread : impl_->connectionThreads) thread.join();
  for (int client : impl_->connections) close(client);
  close(impl_->listeningSocket);
}

std::string TestWebServer::MakeResponse(const std::string& body, const std::string& status, const std::string& head) {
  return "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" +
         head + "\r\n" + body;
}

}  // namespace engine
