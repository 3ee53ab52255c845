/*
 * Checks that web sockets and web requests accept an encrypted server only if its certificate is
 * trusted and names the host in the address. Identity makes self-signed certificates, and
 * EncryptedDoor decrypts what a client sends and passes it to a plain HttpServer, whose answers go
 * back encrypted. Two doors lead to the same server: one shows the certificate that is written to
 * the trusted file, the other a certificate that is not. The trusted file is written before the
 * first client connects.
 */
#include <gmock/gmock.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/asio/write.hpp>
#include <filesystem>

#include "engine/web/HttpServer.h"
#include "engine/web/NetworkThread.h"
#include "engine/web/WebRequest.h"
#include "engine/web/WebSocket.h"
#include "engine/web/tests/Pump.h"

namespace engine {
namespace {

namespace asio = boost::asio;
using asio::use_awaitable;
using asio::ip::tcp;

/// A key and a certificate for "localhost" that vouches for itself.
struct Identity {
  std::shared_ptr<EVP_PKEY> key{EVP_EC_gen("P-256"), EVP_PKEY_free};
  std::shared_ptr<X509> certificate{X509_new(), X509_free};

  Identity() {
    auto* x509 = certificate.get();
    ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
    X509_set_version(x509, X509_VERSION_3);
    X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x509), 3600);
    X509_set_pubkey(x509, key.get());
    auto* name = X509_get_subject_name(x509);
    const unsigned char host[] = "localhost";
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, host, -1, -1, 0);
    // A certificate that vouches for itself has the same name as subject and issuer.
    X509_set_issuer_name(x509, name);
    const std::unique_ptr<X509_EXTENSION, decltype(&X509_EXTENSION_free)> names(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost"),
        X509_EXTENSION_free);
    X509_add_ext(x509, names.get(), -1);
    // The signature covers all that is set above, so it has to come last.
    X509_sign(x509, key.get(), EVP_sha256());
  }

  // OpenSSL looks up SSL_CERT_FILE when default trust paths are loaded, so this file then stands
  // in for the system's list.
  void Trust(const std::filesystem::path& file) const {
    const std::unique_ptr<FILE, decltype(&fclose)> stream(fopen(file.c_str(), "w"), fclose);
    PEM_write_X509(stream.get(), certificate.get());
    setenv("SSL_CERT_FILE", file.c_str(), 1);
  }
};

// Copies in one direction until a read or write throws, which is also how the end of a connection
// shows. The first parameter is never used: it only keeps alive the streams that the two
// references point to.
template <class From, class To>
asio::awaitable<void> Pass(std::shared_ptr<void>, From& from, To& to) {
  std::array<char, 4096> data;
  for (;;) {
    const auto size = co_await from.async_read_some(asio::buffer(data), use_awaitable);
    co_await asio::async_write(to, asio::buffer(data, size), use_awaitable);
  }
}

/// Stands in front of a server and speaks for it in an encrypted way.
class EncryptedDoor {
 public:
  EncryptedDoor(const Identity& identity, std::uint16_t behind) : behind_(behind) {
    context_.set_verify_mode(asio::ssl::verify_none);
    SSL_CTX_use_certificate(context_.native_handle(), identity.certificate.get());
    SSL_CTX_use_PrivateKey(context_.native_handle(), identity.key.get());
    Spawn(Accept());
  }

  std::string Port() const { return std::to_string(acceptor_.local_endpoint().port()); }

 private:
  using Encrypted = asio::ssl::stream<tcp::socket>;

  // The handler drops the exception, so a broken connection or a refused handshake ends its own
  // coroutine and nothing else.
  static void Spawn(asio::awaitable<void> work) {
    asio::co_spawn(NetworkThread::Context(), std::move(work), [](std::exception_ptr) {});
  }

  asio::awaitable<void> Accept() {
    for (;;) Spawn(Serve(co_await acceptor_.async_accept(use_awaitable)));
  }

  // The handshake comes first: if the client breaks it off, the exception ends this coroutine
  // before the server behind is contacted.
  asio::awaitable<void> Serve(tcp::socket socket) {
    const auto client = std::make_shared<Encrypted>(std::move(socket), context_);
    co_await client->async_handshake(asio::ssl::stream_base::server, use_awaitable);
    const auto server = std::make_shared<tcp::socket>(NetworkThread::Context());
    co_await server->async_connect({asio::ip::address_v4::loopback(), behind_}, use_awaitable);
    // Each direction uses both streams, so each holds this pair. The sockets close once both
    // directions have ended.
    const auto both =
        std::make_shared<std::pair<std::shared_ptr<void>, std::shared_ptr<void>>>(client, server);
    Spawn(Pass(both, *client, *server));
    Spawn(Pass(both, *server, *client));
  }

  std::uint16_t behind_;
  asio::ssl::context context_{asio::ssl::context::tls_server};
  // Port 0 lets the system choose a free one, which Port() then reports.
  tcp::acceptor acceptor_{NetworkThread::Context(), {asio::ip::address_v4::loopback(), 0}};
};

TEST(Encryption, TrustsNobodyButWhoProvesToBeTheHost) {
  const Identity known, stranger;
  const auto file =
      std::filesystem::path(testing::TempDir()) / ("known-" + std::to_string(getpid()));
  known.Trust(file);
  HttpServer server;
  server.AnswerSockets("/", [](const HttpRequest&, const auto& link) {
    WebSocketListener listener;
    listener.received = [link](const WebSocketMessage& message) { link->Send(message); };
    return listener;
  });
  server.Answer("GET /greeting", [](const HttpRequest&) { return "hello"; });
  // They last until the end of the program, since the network thread goes on with them.
  auto& door = *new EncryptedDoor(known, server.Port());
  auto& strange = *new EncryptedDoor(stranger, server.Port());

  std::string heard;
  WebSocketListener listener;
  listener.received = [&](const WebSocketMessage& message) { heard = message.data; };
  // Failures go into the same string as messages, so a wait for it ends either way and a mismatch
  // shows the error text.
  listener.failed = [&](WebSocketFault, const std::string& text) { heard = text; };
  WebSocket socket("wss://localhost:" + door.Port(), listener);
  ASSERT_TRUE(Pump([&] { return socket.State() != WebSocketState::Connecting; }));
  // Longer than one step anywhere on the way: Pass needs at least 25 rounds of 4096 octets for it,
  // and TLS at least 7 records of 16384.
  socket.Send(std::string(100'000, 'x')).Forget();
  ASSERT_TRUE(Pump([&] { return !heard.empty(); }));
  EXPECT_EQ(heard, std::string(100'000, 'x'));

  // The first address meets the trusted certificate under a name it does not list, the second
  // meets the right name on a certificate nobody trusts.
  for (const auto& address :
       {"wss://127.0.0.1:" + door.Port(), "wss://localhost:" + strange.Port()}) {
    heard.clear();
    const WebSocket refused(address, listener);
    ASSERT_TRUE(Pump([&] { return refused.State() == WebSocketState::Closed; }));
    EXPECT_THAT(heard, testing::HasSubstr("certificate verify failed")) << address;
  }
  const auto ask = [](const std::string& address) {
    WebRequest request("GET", address + "/greeting");
    request.Send();
    request.Await();
    return request.Result();
  };
  // The success shows that the two refusals below come from the certificates and not from the way
  // through the door.
  EXPECT_EQ(ask("https://localhost:" + door.Port()), WebResult::Success);
  EXPECT_EQ(ask("https://127.0.0.1:" + door.Port()), WebResult::ConnectionError);
  EXPECT_EQ(ask("https://localhost:" + strange.Port()), WebResult::ConnectionError);
  std::filesystem::remove(file);
}

}  // namespace
}  // namespace engine
