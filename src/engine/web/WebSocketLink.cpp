/*
 * Runs the network side of web sockets as coroutines and callbacks on the stream's executor, where
 * the link's flags and queue are used. Start spawns Run, which opens the connection and then reads
 * messages until an error; Send, Close and Cut pass their work to the same executor. WriteNext
 * sends the queue one message at a time and the closing words after it. End closes the socket and,
 * unless the link was cut, tells the listener; only its first call counts. ClientLink and
 * ServerLink add how a connection is opened.
 */
#include "engine/web/WebSocketLink.h"

#include <netinet/tcp.h>

#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/connect.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/dispatch.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/post.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>

#include "engine/core/Guard.h"
#include "engine/web/Address.h"
#include "engine/web/NetworkThread.h"
#include "engine/web/WebSocketPatience.h"

namespace engine {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::use_awaitable;
using asio::ip::tcp;
using Done = std::function<void(beast::error_code, std::size_t)>;
using Encryption = asio::ssl::stream<tcp::socket&>;

constexpr auto kOpening = std::chrono::seconds(30);
constexpr auto kClosing = std::chrono::seconds(5);
constexpr auto kPause = std::chrono::milliseconds(10);
constexpr std::size_t kMaximumUnread = 32 << 20;
constexpr std::size_t kMaximumUnsent = 64 << 20;

/// A connection, encrypted or not. The library's templates see this one type and simple buffers:
/// left to themselves they take minutes to compile.
class Connection {
 public:
  using executor_type = tcp::socket::executor_type;

  explicit Connection(tcp::socket socket) : socket_(std::move(socket)) {}

  executor_type get_executor() { return socket_.get_executor(); }
  tcp::socket& Socket() { return socket_; }

  /// Whether the other end's system owes an answer, and has said nothing for so long.
  bool IsUnanswered(std::chrono::milliseconds time) {
    tcp_info info{};
    socklen_t size = sizeof info;
    getsockopt(socket_.native_handle(), IPPROTO_TCP, TCP_INFO, &info, &size);
    // The last acknowledgement is also old on an idle connection, so something sent must be
    // outstanding as well. The system gives this time in milliseconds, like the parameter.
    return info.tcpi_unacked > 0 && info.tcpi_last_ack_recv >= time.count();
  }

  /// Lets the system find out by itself when nobody is there any more, also while nothing is sent.
  void StayInTouch() {
    // After 30 seconds of silence a probe goes out every 10 seconds, and four without an answer
    // break the connection: about 30 + 4 * 10 = 70 seconds in all.
    const auto set = [&](int option, int value) {
      setsockopt(socket_.native_handle(), IPPROTO_TCP, option, &value, sizeof value);
    };
    set(TCP_KEEPIDLE, 30);  // seconds
    set(TCP_KEEPINTVL, 10);
    set(TCP_KEEPCNT, 4);
    socket_.set_option(tcp::socket::keep_alive(true));
  }

  // From emplace on, Read and Write go through the encryption. The host name is sent so that the
  // server can choose its certificate, and is checked against that certificate; the verify mode
  // set in Trusted would by itself accept a valid certificate of another host.
  asio::awaitable<void> Encrypt(const std::string& host) {
    encryption_.emplace(socket_, Trusted());
    if (!SSL_set_tlsext_host_name(encryption_->native_handle(), host.c_str())) {
      throw std::invalid_argument("Malformed host");
    }
    encryption_->set_verify_callback(asio::ssl::host_name_verification(host));
    co_await encryption_->async_handshake(asio::ssl::stream_base::client, use_awaitable);
  }

  // Reads into the first buffer that is not empty and ignores the others. A call of this kind may
  // move less than was asked, and the library calls again for the rest.
  template <class Buffers, class Token>
  auto async_read_some(const Buffers& buffers, Token&& token) {
    return Begin(&Connection::Read, First<asio::mutable_buffer>(buffers), token);
  }

  template <class Buffers, class Token>
  auto async_write_some(const Buffers& buffers, Token&& token) {
    return Begin(&Connection::Write, First<asio::const_buffer>(buffers), token);
  }

 private:
  static asio::ssl::context& Trusted() {
    static auto* context = [] {
      auto* trusted = new asio::ssl::context(asio::ssl::context::tls_client);
      trusted->set_default_verify_paths();
      trusted->set_verify_mode(asio::ssl::verify_peer);
      return trusted;
    }();
    return *context;
  }

  template <class Buffer, class Buffers>
  static Buffer First(const Buffers& buffers) {
    for (auto at = asio::buffer_sequence_begin(buffers); at != asio::buffer_sequence_end(buffers);
         ++at) {
      if (const Buffer buffer = *at; buffer.size() > 0) return buffer;
    }
    return {};
  }

  template <class Operation, class Buffer, class Token>
  auto Begin(Operation operation, Buffer buffer, Token& token) {
    return asio::async_initiate<Token, void(beast::error_code, std::size_t)>(
        [this, operation, buffer](auto handler) {
          // The handler may be movable only, while std::function needs something that can be
          // copied; so Done copies a pointer to it.
          const auto kept = std::make_shared<decltype(handler)>(std::move(handler));
          (this->*operation)(
              buffer, [kept](beast::error_code error, std::size_t size) { (*kept)(error, size); });
        },
        token);
  }

  void Read(asio::mutable_buffer buffer, Done done) {
    if (encryption_) return encryption_->async_read_some(buffer, std::move(done));
    socket_.async_read_some(buffer, std::move(done));
  }

  void Write(asio::const_buffer buffer, Done done) {
    if (encryption_) return encryption_->async_write_some(buffer, std::move(done));
    socket_.async_write_some(buffer, std::move(done));
  }

  tcp::socket socket_;
  std::optional<Encryption> encryption_;
};

// Found by the library, to end a connection after the closing words and on a time-out.
template <class Handler>
void async_teardown(beast::role_type, Connection& connection, Handler&& handler) {
  beast::error_code ignored;  // the other end may have gone first
  connection.Socket().shutdown(tcp::socket::shutdown_both, ignored);
  asio::post(connection.get_executor(),
             beast::bind_front_handler(std::move(handler), beast::error_code()));
}
void beast_close_socket(Connection& connection) {
  beast::error_code ignored;
  connection.Socket().close(ignored);
}

// Cuts a reason to the 123 octets a close frame has room for, without splitting a UTF-8 letter. If
// a letter fills octets 122 and 123 of a longer text, counted from 0, size goes from 123 back to
// 122 and the letter is dropped whole.
std::string Shortened(std::string reason) {
  const auto startsLetter = [](char octet) { return (octet & 0xC0) != 0x80; };
  auto size = std::min<std::size_t>(reason.size(), websocket::reason_string::static_capacity);
  while (size < reason.size() && !startsLetter(reason[size])) --size;
  reason.resize(size);
  return reason;
}

/// All that both ends do alike once they are connected.
class Link : public WebSocketLink, public std::enable_shared_from_this<Link> {
 public:
  void Start(WebSocketListener listener) final {
    listener_ = std::make_shared<WebSocketListener>(std::move(listener));
    asio::co_spawn(stream_.get_executor(), Run(shared_from_this()), asio::detached);
  }

  void Send(WebSocketMessage message, std::function<void(bool)> sent) final {
    Post([this, outgoing = Outgoing{std::move(message), std::move(sent)}]() mutable {
      const auto size = outgoing.message.data.size();
      // Refused messages are answered with false at once: with 60 MiB unsent, one of 5 MiB does
      // not fit any more. Before the opening they are accepted, and wait in the queue until Run
      // calls WriteNext.
      if (ended_ || closing_ || unsent_ + size > kMaximumUnsent) return Tell(outgoing, false);
      unsent_ += size;
      queue_.push_back(std::move(outgoing));
      WriteNext();
    });
  }

  void Close(WebSocketCode code, std::string reason) final {
    Post([this, code, reason = Shortened(std::move(reason))] {
      if (ended_ || closing_) return;
      // From here Send refuses, and Fail passes over errors other than an agreed close. Messages
      // already queued still go out before the closing words, if the deadline allows.
      closing_ = websocket::close_reason(static_cast<websocket::close_code>(code), reason);
      EndAfter(kClosing);
      WriteNext();
    });
  }

  void Cut() final {
    // Dispatch runs this at once when already on the executor. cut_ is set before End, so neither
    // senders nor the listener hear of it.
    asio::dispatch(stream_.get_executor(), [this, self = shared_from_this()] {
      cut_ = true;
      End(WebSocketCode::Abnormal, {});
    });
  }

 protected:
  explicit Link(tcp::socket socket) : stream_(std::move(socket)) {}

  virtual asio::awaitable<void> Open() = 0;

  bool HasEnded() const { return ended_; }

  /// A connection that has merely paused is found alive: after an outage the system tries again
  /// within as long as that took.
  asio::awaitable<void> EndIfUnanswered([[maybe_unused]] std::shared_ptr<Link> self) {
    constexpr int kLooks = 8;
    // With a patience of 40 seconds there is a look every 5 seconds. Eight silent looks in a row
    // end the link; one that is not silent starts the count again.
    const auto pause = webSocketPatience / kLooks;
    asio::steady_timer timer(stream_.get_executor());
    for (int unanswered = 0; !ended_ && unanswered < kLooks;) {
      timer.expires_after(pause);
      co_await timer.async_wait(use_awaitable);
      const bool isSilent = !ended_ && stream_.next_layer().IsUnanswered(pause);
      unanswered = isSilent ? unanswered + 1 : 0;
    }
    if (!ended_) Fail(asio::error::timed_out);
  }

  // The false leaves out the library's support for compressed messages.
  websocket::stream<Connection, false> stream_;
  WebSocketCode failedOpening_ = WebSocketCode::Abnormal;  // what it ends with if it never opens

 private:
  struct Outgoing {
    WebSocketMessage message;
    std::function<void(bool)> sent;
  };

  void Tell(const Outgoing& outgoing, bool sent) {
    if (!outgoing.sent || cut_) return;
    Guarded("A web socket's sender failed", nullptr, [&] { outgoing.sent(sent); });
  }

  template <class Notice, class... Args>
  void Tell(Notice notice, const Args&... args) {
    const auto listener = listener_;  // stays while it is called
    if (!listener || !((*listener).*notice) || cut_) return;
    Guarded("A web socket's listener failed", nullptr, [&] { ((*listener).*notice)(args...); });
  }

  template <class Call>
  void Post(Call call) {
    // The share in the handler keeps the link alive, so that calls may use a plain this.
    asio::post(stream_.get_executor(),
               [self = shared_from_this(), call = std::move(call)]() mutable { call(); });
  }

  asio::awaitable<void> Run([[maybe_unused]] std::shared_ptr<Link> self) {
    try {
      EndAfter(kOpening);
      co_await Open();
      if (ended_) co_return;
      open_ = true;
      // If Close was called during the opening, the deadline is already that of the closing and
      // must stay, and the listener is not told of an opening.
      if (!closing_) {
        deadline_.cancel();
        Tell(&WebSocketListener::opened);
      }
      WriteNext();
      // While too much is unread nothing is taken from the socket, and TCP's flow control slows
      // the other end down. The buffer is emptied after each message, since async_read appends to
      // it.
      for (beast::flat_buffer buffer;; buffer.clear()) {
        while (unread > kMaximumUnread && !ended_) co_await Pause();
        co_await stream_.async_read(buffer, use_awaitable);
        if (ended_) co_return;
        Tell(&WebSocketListener::received,
             WebSocketMessage{beast::buffers_to_string(buffer.data()), stream_.got_binary()});
      }
    } catch (const beast::system_error& error) {
      // This handler must stand before the next one, since system_error is a std::exception too.
      // What gets there is, for one, the invalid_argument of a malformed address.
      Fail(error.code());
    } catch (const std::exception& error) {
      Fail(WebSocketFault::Address, error.what(), WebSocketCode::Abnormal);
    }
  }

  // For opening and closing, which the other end must not draw out.
  void EndAfter(std::chrono::seconds time) {
    // Setting a new time breaks off the wait before it, whose handler then gets an error and
    // returns. So Close replaces the 30 seconds for opening with 5 for closing.
    deadline_.expires_after(time);
    deadline_.async_wait([self = shared_from_this()](beast::error_code error) {
      if (error || (self->open_ && !self->closing_)) return;
      if (self->closing_) return self->End(WebSocketCode::Abnormal, {});
      self->Fail(asio::error::timed_out);
    });
  }

  asio::awaitable<void> Pause() {
    asio::steady_timer timer(stream_.get_executor(), kPause);
    co_await timer.async_wait(use_awaitable);
  }

  void Fail(beast::error_code error) {
    // The order matters: the other end's closing words count as an agreed end even while this end
    // is closing, and an error before the opening is told as Connect, whatever its kind.
    if (error == websocket::error::closed) return EndAsAgreed();
    if (closing_) return;  // which ends by itself
    if (!open_) return Fail(WebSocketFault::Connect, error.message(), failedOpening_);
    if (error == websocket::error::message_too_big) {
      return Fail(WebSocketFault::Message, error.message(), WebSocketCode::TooBig);
    }
    if (error == websocket::condition::protocol_violation) {
      return Fail(WebSocketFault::Message, error.message(), WebSocketCode::ProtocolError);
    }
    Fail(WebSocketFault::CutOff, error.message(), WebSocketCode::Abnormal);
  }

  void Fail(WebSocketFault fault, const std::string& text, WebSocketCode code) {
    if (!ended_) Tell(&WebSocketListener::failed, fault, text);
    End(code, {});
  }

  // With the closing words of the other end.
  void EndAsAgreed() {
    const auto code = static_cast<WebSocketCode>(stream_.reason().code);
    End(code == WebSocketCode::NotSet ? WebSocketCode::NoStatus : code,
        stream_.reason().reason.c_str());
  }

  // The listener goes afterwards, since it may hold this link.
  void End(WebSocketCode code, const std::string& reason) {
    // Read and write handlers may still come in after the end; this lets only the first call
    // through.
    if (std::exchange(ended_, true)) return;
    deadline_.cancel();
    // Breaks off the read and write under way. A message being written is no longer in the queue,
    // so its own handler tells the sender.
    beast_close_socket(stream_.next_layer());
    for (const auto& outgoing : std::exchange(queue_, {})) Tell(outgoing, false);
    Tell(&WebSocketListener::closed, code, reason);
    listener_ = nullptr;
  }

  void WriteNext() {
    // The library allows one write at a time. The handler calls this again when its message is
    // out, so the queue empties itself.
    if (writing_ || !open_ || ended_) return;
    if (queue_.empty()) {
      if (!closing_) return;
      writing_ = true;
      stream_.async_close(*closing_, [self = shared_from_this()](beast::error_code error) {
        if (!error) return self->EndAsAgreed();
        self->End(WebSocketCode::Abnormal, {});
      });
      return;
    }
    writing_ = true;
    // Shared with the handler, because asio::buffer only refers to the data, which must stay until
    // the write is over.
    const auto outgoing = std::make_shared<Outgoing>(std::move(queue_.front()));
    queue_.pop_front();
    stream_.binary(outgoing->message.binary);
    stream_.async_write(
        asio::buffer(outgoing->message.data),
        [this, self = shared_from_this(), outgoing](beast::error_code error, std::size_t) {
          writing_ = false;
          unsent_ -= outgoing->message.data.size();
          Tell(*outgoing, !error);
          WriteNext();
        });
  }

  std::shared_ptr<const WebSocketListener> listener_;
  std::deque<Outgoing> queue_;
  std::size_t unsent_ = 0;
  asio::steady_timer deadline_{stream_.get_executor()};
  std::optional<websocket::close_reason> closing_;
  bool open_ = false, writing_ = false, ended_ = false, cut_ = false;
};

class ClientLink final : public Link {
 public:
  ClientLink(std::optional<WebAddress> address, WebSocketOptions options)
      : Link(tcp::socket(NetworkThread::Context())),
        address_(std::move(address)),
        options_(std::move(options)) {}

 private:
  asio::awaitable<void> Open() override {
    // Thrown here rather than by the constructor, so that Run tells the listener of it as an
    // Address fault.
    if (!address_ || !options_.headers.AreSound()) {
      throw std::invalid_argument("Malformed address or header");
    }
    tcp::resolver resolver(stream_.get_executor());
    const auto found =
        co_await resolver.async_resolve(address_->host, address_->port, use_awaitable);
    // Otherwise async_connect would open the socket again that End has closed.
    if (HasEnded()) co_return;

    auto& connection = stream_.next_layer();
    co_await asio::async_connect(connection.Socket(), found, use_awaitable);
    connection.Socket().set_option(tcp::no_delay(true));
    if (address_->scheme == "wss") co_await connection.Encrypt(address_->host);

    stream_.read_message_max(options_.maximumMessage);
    stream_.set_option(websocket::stream_base::decorator(
        [this](websocket::request_type& request) { Decorate(request); }));
    // Outside the try block, so that a refusal's status can be read afterwards. 401 and 403 make
    // the closing code PolicyViolation; if no answer came, the status is the default 200 and the
    // code stays Abnormal.
    websocket::response_type answer;
    try {
      co_await stream_.async_handshake(answer, address_->authority, address_->target,
                                       use_awaitable);
    } catch (const beast::system_error&) {
      const auto status = answer.result();
      if (status == beast::http::status::unauthorized || status == beast::http::status::forbidden) {
        failedOpening_ = WebSocketCode::PolicyViolation;
      }
      throw;
    }
    connection.StayInTouch();
    asio::co_spawn(stream_.get_executor(), EndIfUnanswered(shared_from_this()), asio::detached);
  }

  void Decorate(websocket::request_type& request) const {
    for (const auto& [name, value] : options_.headers) request.insert(name, value);
    std::string subprotocols;
    for (const auto& subprotocol : options_.subprotocols) {
      subprotocols += (subprotocols.empty() ? "" : ", ") + subprotocol;
    }
    if (!subprotocols.empty()) request.set("Sec-WebSocket-Protocol", subprotocols);
  }

  std::optional<WebAddress> address_;
  WebSocketOptions options_;
};

// Takes over a connection on which the request has been read already, and hands that text to the
// library as the input that came first.
class ServerLink final : public Link {
 public:
  ServerLink(tcp::socket socket, std::string request, std::string subprotocol)
      : Link(std::move(socket)),
        request_(std::move(request)),
        subprotocol_(std::move(subprotocol)) {}

 private:
  asio::awaitable<void> Open() override {
    stream_.read_message_max(WebSocketOptions().maximumMessage);
    stream_.set_option(
        websocket::stream_base::decorator([this](websocket::response_type& response) {
          if (!subprotocol_.empty()) response.set("Sec-WebSocket-Protocol", subprotocol_);
        }));
    co_await stream_.async_accept(asio::buffer(request_), use_awaitable);
  }

  std::string request_, subprotocol_;
};

}  // namespace

std::shared_ptr<WebSocketLink> WebSocketLink::To(const std::string& address,
                                                 WebSocketOptions options) {
  auto parts = WebAddress::Parse(address);
  // Another scheme is treated like an address that could not be read: the link is made without one
  // and fails in Open, after Start.
  if (parts && parts->scheme != "ws" && parts->scheme != "wss") parts.reset();
  return std::make_shared<ClientLink>(std::move(parts), std::move(options));
}

std::shared_ptr<WebSocketLink> WebSocketLink::Upgrade(int connection, std::string request,
                                                      std::string subprotocol) {
  // The socket owns the descriptor from now on and closes it, so the caller must not.
  return std::make_shared<ServerLink>(tcp::socket(NetworkThread::Context(), tcp::v4(), connection),
                                      std::move(request), std::move(subprotocol));
}

}  // namespace engine
