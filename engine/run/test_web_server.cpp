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

std::shared_ptr<SSL_CTX> MakeSelfSignedTlsContext() {
  std::shared_ptr<SSL_CTX> context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
  std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
  std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), X509_free);
  X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -60);  // seconds from now
  X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 3600);
  X509_set_pubkey(certificate.get(), key.get());
  X509_sign(certificate.get(), key.get(), EVP_sha256());
  SSL_CTX_use_certificate(context.get(), certificate.get());
  SSL_CTX_use_PrivateKey(context.get(), key.get());
  return context;
}

constexpr std::string_view emptyLine = "\r\n\r\n";  // separates the headers from the body

// `headLength` does not include the empty line after the headers.
TestRequest ParseRequest(const std::string& bytes, size_t headLength) {
  const size_t methodEnd = bytes.find(' '), pathEnd = bytes.find(' ', methodEnd + 1);
  return {.method = bytes.substr(0, methodEnd),
          .path = bytes.substr(methodEnd + 1, pathEnd - methodEnd - 1),
          .head = bytes.substr(0, headLength),
          .body = bytes.substr(headLength + emptyLine.size())};
}

size_t ContentLength(std::string head) {
  for (char& c : head) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
  constexpr std::string_view name = "content-length: ";
  const size_t at = head.find(name);
  return at == head.npos ? 0 : std::stoul(head.substr(at + name.size()));
}

}  // namespace

struct TestWebServer::Impl {
  Handler handler;
  std::shared_ptr<SSL_CTX> tlsContext;  // null without TLS
  int listeningSocket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  std::mutex handlerMutex;  // locked while `handler` runs, so that its calls never overlap
  // One for each connection, even if it has ended:
  std::vector<int> socketsSinceStart;
  std::vector<std::thread> threadsSinceStart;
  std::thread acceptThread;

  void AcceptConnections() {  // until the destructor shuts the listening socket down
    while (true) {
      const int client = accept4(listeningSocket, nullptr, nullptr, SOCK_CLOEXEC);
      if (client < 0) return;
      socketsSinceStart.push_back(client);
      threadsSinceStart.emplace_back([this, client] { ServeOneRequest(client); });
    }
  }

  void ServeOneRequest(int client) {
    std::unique_ptr<SSL, decltype(&SSL_free)> secure(tlsContext ? SSL_new(tlsContext.get()) : nullptr, SSL_free);
    if (secure) {
      SSL_set_fd(secure.get(), client);
      if (SSL_accept(secure.get()) != 1) return ShutDownConnection(client);
    }
    std::string bytes;
    size_t headLength = bytes.npos;  // length of the request line and the headers; npos until they are complete
    const auto isComplete = [&] {
      if (headLength == bytes.npos) return false;
      return bytes.size() >= headLength + emptyLine.size() + ContentLength(bytes.substr(0, headLength));
    };
    while (!isComplete()) {
      char buffer[4096];
      const auto size = secure ? SSL_read(secure.get(), buffer, sizeof buffer)
                               : static_cast<int>(recv(client, buffer, sizeof buffer, 0));
      if (size <= 0) return ShutDownConnection(client);
      bytes.append(buffer, size);
      headLength = bytes.find(emptyLine);
    }
    std::string response;
    {
      std::lock_guard lock(handlerMutex);
      response = handler(ParseRequest(bytes, headLength));
    }
    bool staysOpen = response.ends_with(keepOpenSuffix);
    if (staysOpen) response.resize(response.size() - keepOpenSuffix.size());
    for (size_t sent = 0; sent < response.size();) {
      int size = secure ? SSL_write(secure.get(), response.data() + sent, static_cast<int>(response.size() - sent))
                        : static_cast<int>(send(client, response.data() + sent, response.size() - sent, MSG_NOSIGNAL));
      if (size <= 0) break;
      sent += size;
    }
    if (!staysOpen) ShutDownConnection(client);
  }
  // Leaves the socket open until the destructor runs, so that no new connection gets the same number.
  static void ShutDownConnection(int client) { shutdown(client, SHUT_RDWR); }
};

TestWebServer::TestWebServer(Handler handler, Protocol protocol) : impl_(std::make_unique<Impl>()) {
  impl_->handler = std::move(handler);
  if (protocol == UntrustedHttps) impl_->tlsContext = MakeSelfSignedTlsContext();
  sockaddr_in socketAddress{};
  socketAddress.sin_family = AF_INET;
  socketAddress.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  socklen_t size = sizeof socketAddress;
  auto* address = reinterpret_cast<sockaddr*>(&socketAddress);
  constexpr int maxWaitingConnections = 64;
  if (bind(impl_->listeningSocket, address, size) || listen(impl_->listeningSocket, maxWaitingConnections) ||
      getsockname(impl_->listeningSocket, address, &size)) {
    throw std::runtime_error("the test server finds no port");
  }
  const std::string scheme = protocol == UntrustedHttps ? "https" : "http";
  url = scheme + "://127.0.0.1:" + std::to_string(ntohs(socketAddress.sin_port));
  impl_->acceptThread = std::thread([server = impl_.get()] { server->AcceptConnections(); });
}

TestWebServer::~TestWebServer() {
  shutdown(impl_->listeningSocket, SHUT_RDWR);
  impl_->acceptThread.join();
  for (int client : impl_->socketsSinceStart) Impl::ShutDownConnection(client);
  for (auto& thread : impl_->threadsSinceStart) thread.join();
  for (int client : impl_->socketsSinceStart) close(client);
  close(impl_->listeningSocket);
}

std::string TestWebServer::MakeResponse(const std::string& body, const std::string& status,
                                        const std::string& headerLines) {
  return "HTTP/1.1 " + status + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n" +
         headerLines + "\r\n" + body;
}

}  // namespace engine
