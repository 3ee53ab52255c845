/*
 * Serves HTTP and hands web sockets over, with coroutines on the network thread. Accept() starts
 * one Serve() for each connection, which reads a request, finds its handler, writes the answer and
 * begins again until the connection is to end. The routes and the lists of clients belong to that
 * thread, so HttpServer's methods reach them through NetworkThread::Run() and no locks are needed.
 * Handlers run there as well and hold up all others while they do; only an answer's `later` gets a
 * thread of its own.
 */
#include "engine/web/HttpServer.h"

#include <boost/asio/as_tuple.hpp>
#include <boost/asio/awaitable.hpp>
#include <boost/asio/co_spawn.hpp>
#include <boost/asio/detached.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/asio/use_awaitable.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket/rfc6455.hpp>
#include <future>
#include <ranges>
#include <set>
#include <sstream>

#include "engine/core/Guard.h"
#include "engine/text/DateFormat.h"
#include "engine/web/NetworkThread.h"
#include "engine/web/Routes.h"
#include "engine/web/Sockets.h"

namespace engine {
namespace {

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
using asio::use_awaitable;
using asio::ip::tcp;
using Parser = http::request_parser<http::string_body>;

constexpr auto kIdle = std::chrono::seconds(60);
constexpr auto kToAsk = std::chrono::seconds(3);  // on a slow line, although others wait
constexpr std::size_t kAtOnce = 64 << 10;         // octets that are read or sent
constexpr std::size_t kProgress = 1 << 10;        // less doesn't keep the place of a slow upload
constexpr std::uint32_t kMaximumHeaders = 64 << 10;
constexpr std::uint64_t kMaximumBody = 64 << 20;
// Several servers share the 1024 descriptors that a process usually has.
constexpr std::size_t kMostClients = 128;
constexpr auto kRestAfterFailure = std::chrono::milliseconds(100);
constexpr auto kRestWhilePaused = std::chrono::milliseconds(5);
constexpr auto kRestWhileFull = std::chrono::milliseconds(5);
constexpr auto kRestWhileMade = std::chrono::milliseconds(2);
// The server writes it into each request from another machine, over whatever the client says.
constexpr std::string_view kOriginHeader = "From-Afar";

/// A client's connection. Its requests come one after another.
struct Client {
  // Asks while a request is awaited or coming in, IsAnswered from its last octet until the answer
  // is out, Rests between two requests. A new connection starts with Asks.
  enum class Stage { Asks, IsAnswered, Rests };

  explicit Client(tcp::socket socket) : socket(std::move(socket)) {}

  tcp::socket socket;
  // Its expiry also tells when the client last showed life, which is kIdle earlier.
  asio::steady_timer idle{socket.get_executor()};
  beast::flat_buffer buffer;
  Stage stage = Stage::Asks;

  /// Whether it loses nothing, or has sent nothing for some seconds.
  bool MakesWay() const {
    // An expiry 57 seconds ahead was set 3 seconds ago, just enough to make way.
    const auto silent = asio::steady_timer::clock_type::now() - (idle.expiry() - kIdle);
    return stage == Stage::Rests || (stage == Stage::Asks && silent >= kToAsk);
  }

  bool IsOnThisMachine() const {
    beast::error_code error;
    const auto address = socket.remote_endpoint(error).address();
    // If the other end can't be told any more, it counts as another machine.
    return !error && address.is_loopback();
  }

  void Close() {
    beast::error_code ignored;
    socket.close(ignored);
  }
};

void CloseWhenIdle(const std::shared_ptr<Client>& client) {
  client->idle.expires_after(kIdle);
  // Setting a new expiry aborts the wait before it, so one wait at most is in force.
  client->idle.async_wait([client](beast::error_code error) {
    // A wait that had run out just before the expiry was moved still arrives without an error, and
    // must not close a client that is alive.
    const bool isStill = client->idle.expiry() <= asio::steady_timer::clock_type::now();
    if (!error && isStill) client->Close();
  });
}

// Done by hand: the library's own ways to read and write take a minute to compile.
asio::awaitable<void> Read(const std::shared_ptr<Client>& client, Parser& parser) {
  // Otherwise the parser would stop after the headers and leave the body.
  parser.eager(true);
  parser.header_limit(kMaximumHeaders);
  parser.body_limit(kMaximumBody);
  // The first octet restarts the idle clock, after that only each further 1024 do. Who sends a
  // single octet now and then is thus closed after a minute.
  std::size_t toCome = 1;  // before it counts as alive again
  while (!parser.is_done()) {
    beast::error_code error;
    client->buffer.consume(parser.put(client->buffer.data(), error));
    if (error && error != http::error::need_more) throw beast::system_error(error);
    // What is in the buffer is parsed to its end before more is awaited. Octets of a following
    // request stay there for the next Read().
    if (parser.is_done() || (!error && client->buffer.size() > 0)) continue;
    const auto space = client->buffer.prepare(kAtOnce);
    const auto size = co_await client->socket.async_read_some(space, use_awaitable);
    client->buffer.commit(size);
    client->stage = Client::Stage::Asks;
    toCome -= std::min(size, toCome);
    if (toCome > 0) continue;
    CloseWhenIdle(client);
    toCome = kProgress;
  }
}

std::string HeadOf(const HttpResponse& answer) {
  auto text =
      "HTTP/1.1 " + std::to_string(answer.status) + ' ' + StatusText(answer.status) + "\r\n";
  for (const auto& [name, value] : answer.headers) text += name + ": " + value + "\r\n";
  const DateTime now(std::chrono::system_clock::now());  // somebody's clock may be wrong
  text += "Date: " + FormatDate(now, "ddd, dd MMM yyyy HH:mm:ss 'GMT'") + "\r\n";
  // The full size, even if cutAfter or HEAD means that less is sent: so a client can tell that an
  // answer was cut off.
  return text + "Content-Length: " + std::to_string(answer.Size()) + "\r\n\r\n";
}

// However long a slow line takes: only a client that takes nothing any more is idle. In parts, as
// there is no room for all that many clients ask for, and others want to be answered meanwhile.
// False when he hasn't got all.
asio::awaitable<bool> Write(const std::shared_ptr<Client>& client, const HttpResponse& answer,
                            bool withBody) {
  std::uint64_t left = withBody ? answer.Size() : 0;
  if (answer.cutAfter) left = std::min<std::uint64_t>(left, *answer.cutAfter);
  std::string text = HeadOf(answer);
  std::uint64_t sent = 0;
  // Runs once even without a body, since the head goes out with the first part. A body of 150000
  // octets goes in parts of 65536, 65536 and 18928.
  do {
    std::string part;
    const bool isThere = Guarded("An answer was cut off", nullptr, [&] {
      part = answer.Part(sent, std::min<std::uint64_t>(left, kAtOnce));
    });
    // A file that has changed throws while it is read. The status may be out already, so ending
    // the connection is all that can still tell the client.
    if (!isThere) co_return false;
    sent += part.size();
    left -= part.size();
    text += part;
    for (std::string_view rest = text; !rest.empty();) {
      CloseWhenIdle(client);
      rest.remove_prefix(
          co_await client->socket.async_write_some(asio::buffer(rest), use_awaitable));
    }
    text.clear();
  } while (left > 0);
  co_return !answer.cutAfter;
}

HttpRequest Taken(const Parser::value_type& message) {
  HttpRequest request{message.method_string(), message.target(), {}, message.body(), {}};
  for (const auto& field : message) request.headers.Add(field.name_string(), field.value());
  return request;
}

}  // namespace

/// The part of a server that the network thread knows. It lasts until its last client has gone.
class HttpServer::Listener : public std::enable_shared_from_this<Listener> {
 public:
  explicit Listener(const tcp::endpoint& endpoint)
      : acceptor_(Listen<tcp::acceptor>(NetworkThread::Context(), endpoint)) {}

  std::uint16_t Port() const { return acceptor_.local_endpoint().port(); }

  // Apart from the constructor, because shared_from_this() needs an owner first.
  void Start() { Spawn(Accept(shared_from_this())); }

  void Stop() {
    // Set before anything is closed, so that the coroutines find it when their broken-off
    // operations wake them.
    stopped_ = true;
    acceptor_.close();
    // The clients stay in the set here, as each Serve() removes its own when it resumes.
    for (const auto& client : clients_) client->Close();
    for (const auto& socket : sockets_) {
      if (const auto link = socket.lock()) link->Cut();
    }
    // Frees what the handlers have captured, though the listener may live on until its last
    // coroutine ends.
    routes = {};
    socketRoutes = {};
  }

  HttpResponse AnswerTo(HttpRequest& request) const {
    const auto handler = routes.Find(request);
    return handler ? engine::Respond(handler, request) : HttpResponse(404);
  }

  Routes<HttpHandler> routes;
  Routes<SocketHandler> socketRoutes;
  bool isPaused = false;

 private:
  void Spawn(asio::awaitable<void> work) {
    asio::co_spawn(acceptor_.get_executor(), std::move(work), asio::detached);
  }

  // The coroutines keep the listener by their first parameter.
  asio::awaitable<void> Accept(std::shared_ptr<Listener> self) {
    while (!stopped_) {
      auto [error, socket] = co_await acceptor_.async_accept(asio::as_tuple(use_awaitable));
      if (!error) {
        // The new connection is already accepted and waits here, unread, until another makes way.
        while (clients_.size() >= kMostClients && !CloseLongestIdle()) {
          co_await Rest(kRestWhileFull);
        }
        // Stop() may have run during the rest, and would have missed this client.
        if (stopped_) co_return;
        socket.set_option(tcp::no_delay(true), error);  // the end of an answer doesn't wait
        const auto client = std::make_shared<Client>(std::move(socket));
        CloseWhenIdle(client);
        clients_.insert(client);
        Spawn(Serve(self, client));
      } else if (!stopped_) {  // most likely there are no descriptors left
        // Gives back a descriptor, with which the next attempt can succeed.
        CloseLongestIdle();
        co_await Rest(kRestAfterFailure);
      }
    }
  }

  asio::awaitable<void> Rest(std::chrono::milliseconds time) {
    asio::steady_timer rest(acceptor_.get_executor(), time);
    co_await rest.async_wait(asio::as_tuple(use_awaitable));
  }

  // False when all are being answered or have just come.
  bool CloseLongestIdle() {
    auto idle = clients_ | std::views::filter(&Client::MakesWay);
    // The earliest expiry belongs to whoever has been silent longest.
    const auto longest = std::ranges::min_element(
        idle, {}, [](const auto& client) { return client->idle.expiry(); });
    if (longest == idle.end()) return false;
    // A copy, as erasing destroys the pointer in the set.
    const auto client = *longest;
    client->Close();
    // Done at once so that the count drops now. Serve() erases again later and finds nothing.
    clients_.erase(client);
    return true;
  }

  asio::awaitable<void> Serve([[maybe_unused]] std::shared_ptr<Listener> self,
                              std::shared_ptr<Client> client) {
    try {
      while (co_await AnswerNext(client)) {
        client->stage = Client::Stage::Rests;
        CloseWhenIdle(client);
      }
    } catch (const std::exception&) {
      // The client went away, was silent for too long or did not speak HTTP.
    }
    // The waiting timer holds the client and would keep it for up to a minute.
    client->idle.cancel();
    client->Close();
    clients_.erase(client);
  }

  // Whether the client may ask for more.
  asio::awaitable<bool> AnswerNext(const std::shared_ptr<Client>& client) {
    Parser parser;
    co_await Read(client, parser);
    client->stage = Client::Stage::IsAnswered;
    const auto& message = parser.get();
    while (isPaused && !stopped_) co_await Rest(kRestWhilePaused);
    auto request = Taken(message);
    // Set() replaces a value that the client sent itself. From this machine such a header is kept,
    // and then counts as from afar.
    if (!client->IsOnThisMachine()) request.headers.Set(kOriginHeader, "True");
    // When no socket route fits or there are too many sockets, the request goes on as an ordinary
    // one.
    if (beast::websocket::is_upgrade(message) && Upgrade(*client, message, request)) {
      co_return false;
    }

    auto answer = AnswerTo(request);
    if (answer.later) {
      // The thread works on the coroutine's own answer and request, so neither may be touched
      // until the future is ready.
      auto made = std::async(std::launch::async, [&] { return Made(answer, request); });
      // Polled with rests between, as a blocking wait would stop the network thread for all
      // clients.
      while (made.wait_for(std::chrono::seconds(0)) != std::future_status::ready) {
        co_await Rest(kRestWhileMade);
      }
      answer = made.get();
    }
    // Asked after the waits, for the server may have stopped in the meantime. Status 0 hangs up
    // without a word.
    if (answer.status == 0 || stopped_) co_return false;
    const bool isWhole = co_await Write(client, answer, request.method != "HEAD");
    // After a cut answer the client still expects octets, so another answer can't follow on this
    // connection.
    co_return message.keep_alive() && isWhole;
  }

  bool Upgrade(Client& client, const Parser::value_type& message, HttpRequest& request) {
    const auto handler = socketRoutes.Find(request);
    // Links that are gone must not count towards the limit.
    std::erase_if(sockets_, [](const auto& socket) { return socket.expired(); });
    if (!handler || sockets_.size() >= kMostClients) return false;
    std::ostringstream text;
    // The request has been read from the socket already, so the link gets its head as text.
    text << message.base();
    const auto offered = request.headers.Get("Sec-WebSocket-Protocol");
    const auto link = WebSocketLink::Upgrade(client.socket.release(), text.str(),
                                             offered.substr(0, offered.find(',')));
    sockets_.push_back(link);
    // If the handler throws, the link is never started. The result is still true, since the client
    // no longer has its socket.
    Guarded("A web socket was refused", nullptr, [&] { link->Start(handler(request, link)); });
    return true;
  }

  tcp::acceptor acceptor_;
  std::set<std::shared_ptr<Client>> clients_;
  // Weak, so that this list doesn't keep links alive. It serves to count them and to cut them in
  // Stop().
  std::vector<std::weak_ptr<WebSocketLink>> sockets_;
  bool stopped_ = false;
};

HttpServer::HttpServer(std::uint16_t port, const std::string& host) {
  NetworkThread::Run([&] {
    // The host must be a numeric address, as names are not looked up here.
    listener_ = std::make_shared<Listener>(tcp::endpoint(asio::ip::make_address(host), port));
    // Asked of the socket, since port 0 lets the system choose.
    port_ = listener_->Port();
    listener_->Start();
  });
}

HttpServer::~HttpServer() {
  // Doesn't wait for a `later` that is still running on its thread, so what that uses must outlive
  // the server.
  NetworkThread::Run([this] { listener_->Stop(); });
}

std::string HttpServer::Address() const {
  return "http://127.0.0.1:" + std::to_string(port_);
}
std::string HttpServer::SocketAddress() const {
  return "ws://127.0.0.1:" + std::to_string(port_);
}

bool HttpServer::IsFromThisMachine(const HttpRequest& request) {
  // A request made within the program has no such header either, and so counts as from here.
  return request.headers.Get(kOriginHeader).empty();
}

void HttpServer::Answer(std::string_view pattern, HttpHandler handler) {
  NetworkThread::Run([&] { listener_->routes.Add(pattern, std::move(handler)); });
}

void HttpServer::Answer(std::string_view pattern, HttpResponse response) {
  // Each request gets its own copy of the response.
  Answer(pattern, [response = std::move(response)](const HttpRequest&) { return response; });
}

void HttpServer::SetPaused(bool isPaused) {
  NetworkThread::Run([&] { listener_->isPaused = isPaused; });
}

HttpResponse HttpServer::Respond(HttpRequest request) const {
  HttpResponse answer;
  // Runs the handler without a connection. A `later` in the answer is left for the caller to run.
  NetworkThread::Run([&] { answer = listener_->AnswerTo(request); });
  return answer;
}

void HttpServer::AnswerSockets(std::string_view pattern, SocketHandler handler) {
  NetworkThread::Run([&] { listener_->socketRoutes.Add(pattern, std::move(handler)); });
}

}  // namespace engine
