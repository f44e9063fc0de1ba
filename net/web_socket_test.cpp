#include <gtest/gtest.h>
#include <openssl/x509v3.h>
#include <unistd.h>

#include <boost/asio/ssl.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <cstdlib>

#include "net/testing.h"

namespace plazio {
namespace {

namespace ssl = boost::asio::ssl;
namespace websocket = boost::beast::websocket;
using boost::asio::ip::tcp;

// Returns the TLS settings of a server called "localhost". Creates its certificate, which this process then trusts.
ssl::context& LocalhostTlsContext() {
  static ssl::context context = [] {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    X509_set_version(certificate, X509_VERSION_3);
    // Valid from a minute ago until an hour from now.
    X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_NAME* name = X509_get_subject_name(certificate);
    constexpr int upToNul = -1, atEnd = -1, asNewEntry = 0;
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("localhost"), upToNul,
                               atEnd, asNewEntry);
    X509_set_issuer_name(certificate, name);
    X509_EXTENSION* hosts = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost,IP:::1");
    X509_add_ext(certificate, hosts, atEnd);
    X509_EXTENSION_free(hosts);
    X509_set_pubkey(certificate, key);
    X509_sign(certificate, key, EVP_sha256());

    static const struct TemporaryCertificateFile {
      std::string path = testing::TempDir() + "localhost-" + std::to_string(getpid()) + ".pem";
      ~TemporaryCertificateFile() { std::remove(path.c_str()); }
    } trustedFile;
    FILE* file = std::fopen(trustedFile.path.c_str(), "w");
    PEM_write_X509(file, certificate);
    std::fclose(file);
    setenv("SSL_CERT_FILE", trustedFile.path.c_str(), /*overwrite=*/1);

    ssl::context result(ssl::context::tls_server);
    SSL_CTX_use_certificate(result.native_handle(), certificate);
    SSL_CTX_use_PrivateKey(result.native_handle(), key);
    X509_free(certificate);
    EVP_PKEY_free(key);
    return result;
  }();
  return context;
}

// The types of server that WebSocketTest runs with. OpenStream returns the stream of an accepted connection, after the
// TLS handshake if the server is secure. The WebSocket handshake follows.
struct PlainServerType {
  static constexpr const char* scheme = "ws://";
  using Stream = tcp::socket;
  static Stream OpenStream(tcp::socket accepted) { return accepted; }
};
struct SecureServerType {
  static constexpr const char* scheme = "wss://";
  using Stream = ssl::stream<tcp::socket>;
  static Stream OpenStream(tcp::socket accepted) {
    Stream stream(std::move(accepted), LocalhostTlsContext());
    stream.handshake(ssl::stream_base::server);
    return stream;
  }
};

template <class ServerType> class WebSocketTest : public testing::Test {
 protected:
  static void SetUpTestSuite() { LocalhostTlsContext(); }  // before any client loads the trusted certificates

  // Only starts to connect. The test accepts the connection.
  void Connect(const std::string& host) {
    client.session->Connect(ServerType::scheme + host, acceptor.local_endpoint().port());
  }
  // Also accepts the connection, and returns the server's end of it.
  websocket::stream<typename ServerType::Stream> ConnectAndAccept() {
    Connect("localhost");
    websocket::stream<typename ServerType::Stream> server(ServerType::OpenStream(acceptor.accept()));
    server.accept();
    client.ExpectNextEvents({"connect ok"});
    return server;
  }

  boost::asio::io_context syncServerIo;
  tcp::acceptor acceptor{syncServerIo, {boost::asio::ip::address_v4::loopback(), 0}};
  RecordingClient client;
};
using ServerTypes = testing::Types<PlainServerType, SecureServerType>;
TYPED_TEST_SUITE(WebSocketTest, ServerTypes);

}  // namespace

TYPED_TEST(WebSocketTest, ConnectsToThePathOfTheGameServer) {
  this->Connect("localhost");
  websocket::stream<typename TypeParam::Stream> server(TypeParam::OpenStream(this->acceptor.accept()));
  boost::beast::flat_buffer bytes;
  boost::beast::http::request<boost::beast::http::string_body> request;
  boost::beast::http::read(server.next_layer(), bytes, request);
  EXPECT_EQ(request.target(), "/nexlow");
  server.accept(request);
  this->client.ExpectNextEvents({"connect ok"});
}

TYPED_TEST(WebSocketTest, SendsFramesInBinaryMessages) {
  auto server = this->ConnectAndAccept();
  const std::string longToken(100'000, 't');  // so long that the frame is sent in several pieces
  this->client.session->Authenticate("device", "42", longToken);
  this->client.Update();
  boost::beast::flat_buffer bytes;
  server.read(bytes);
  EXPECT_TRUE(server.got_binary());
  PacketParser parser;
  parser.Receive({static_cast<const char*>(bytes.data().data()), bytes.size()});
  NexlowPacket frame;
  ASSERT_TRUE(parser.GetMessage(frame));
  EXPECT_EQ(Parse<Base::AuthenticationReq>(frame.packet.buf).password(), longToken);
}

// The frame is one of net/frame.h, not a WebSocket frame.
TYPED_TEST(WebSocketTest, AWebSocketMessageMayEndInTheMiddleOfAFrame) {
  auto server = this->ConnectAndAccept();
  const std::string infoFrame = EncodeFrame(NexlowPacket(Base::GetChannelInfoRes()).header, /*body=*/"");
  const std::string listFrame = EncodeFrame(NexlowPacket(Base::GetChannelListRes()).header, /*body=*/"");
  const size_t middle = listFrame.size() / 2;
  server.binary(true);
  server.write(boost::asio::buffer(infoFrame + listFrame.substr(0, middle)));
  server.write(boost::asio::buffer(listFrame.substr(middle)));
  this->client.ExpectNextEvents({"channel info ok []", "channel list ok []"});
}

TYPED_TEST(WebSocketTest, TellsTheServerThatItClosesTheConnection) {
  auto server = this->ConnectAndAccept();
  this->client.CloseSocket();
  this->client.ExpectNextEvents({"disconnect Disconnected"});
  boost::beast::flat_buffer bytes;
  boost::system::error_code end;
  while (!end) server.read(bytes, end);
  EXPECT_EQ(end, websocket::error::closed);
  EXPECT_EQ(server.reason().code, websocket::close_code::normal);
}

TYPED_TEST(WebSocketTest, ReportsThatTheServerClosedTheConnection) {
  auto server = this->ConnectAndAccept();
  server.close(websocket::close_code::normal);
  this->client.ExpectNextEvents({"disconnect Disconnected"});
}

TYPED_TEST(WebSocketTest, ConnectsToAnIPv6AddressInBrackets) {
  this->acceptor = tcp::acceptor(this->syncServerIo, {boost::asio::ip::address_v6::loopback(), 0});
  this->Connect("[::1]");
  websocket::stream<typename TypeParam::Stream> server(TypeParam::OpenStream(this->acceptor.accept()));
  server.accept();
  this->client.ExpectNextEvents({"connect ok"});
}

using SecureWebSocketTest = WebSocketTest<SecureServerType>;
TEST_F(SecureWebSocketTest, RefusesTheCertificateOfAnotherHost) {
  Connect("127.0.0.1");  // the certificate is only for "localhost" and ::1
  EXPECT_ANY_THROW({
    SecureServerType::Stream stream = SecureServerType::OpenStream(acceptor.accept());
    char byte;  // the server's part of the handshake may succeed; then reading fails
    stream.read_some(boost::asio::buffer(&byte, 1));
  });
  client.ExpectNextEvents({"connect failed"});
}

}  // namespace plazio
