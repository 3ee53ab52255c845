#include "engine/web/TransferThread.h"

#include <curl/curl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>

#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/core/Console.h"
#include "engine/text/Texts.h"
#include "engine/web/Address.h"

namespace engine {
namespace {

constexpr long kMaximumRedirects = 10;
constexpr std::size_t kMaximumAnswerHeaders = 256 << 10;
// A connection takes a file of the system, of which a program may often have no more than 1024.
constexpr int kMostForSpaces = 200;
constexpr long kMostConnectionsKept = 300;
constexpr int kIdleMilliseconds = 60'000;
constexpr double kFirstPatience = 3;  // seconds

/// How many times a header says that the answer is packed.
int LayersOf(std::string_view name, std::string_view value) {
  const auto header = ToLower(name);
  const bool isOfTransfer = header == "transfer-encoding";
  if (!isOfTransfer && header != "content-encoding") return 0;
  return static_cast<int>(std::ranges::count_if(Split(ToLower(value), ","), [&](const auto& part) {
    const auto layer = Trim(part);
    return !layer.empty() && layer != "identity" && !(isOfTransfer && layer == "chunked");
  }));
}

}  // namespace

/// One transfer in the hands of the library.
struct TransferThread::Exchange {
  std::shared_ptr<Transfer> transfer;
  CURL* handle = curl_easy_init();
  curl_slist* headers = nullptr;
  std::size_t headerSize = 0;
  char problem[CURL_ERROR_SIZE] = "";  // what the library says of its last failure

  explicit Exchange(std::shared_ptr<Transfer> transfer) : transfer(std::move(transfer)) {}
  Exchange(const Exchange&) = delete;
  Exchange& operator=(const Exchange&) = delete;
  ~Exchange() {
    curl_easy_cleanup(handle);
    curl_slist_free_all(headers);
  }

  bool Prepare();  // false when the request cannot be sent at all
  /// Whether it begins anew, since the line is away and nobody can have heard of it, or hearing it
  /// twice does no harm. By itself the system would ask more and more rarely.
  bool TriesAgain(bool wasSent);

 private:
  using Clock = std::chrono::steady_clock;
  static double Since(Clock::time_point time) {
    return std::chrono::duration<double>(Clock::now() - time).count();
  }

  template <class Value>
  void Set(CURLoption option, Value value) {
    curl_easy_setopt(handle, option, value);
  }
  void AddHeader(const std::string& line) { headers = curl_slist_append(headers, line.c_str()); }
  void SetPatience();
  void SetTrust();
  void SetMethodAndBody();
  void SetHeaders();
  void SetCallbacks();

  bool RefusePacked();

  static std::size_t TakeHeader(char* data, std::size_t, std::size_t size, void* exchange);
  static std::size_t TakeBody(char* data, std::size_t, std::size_t size, void* exchange);
  static int TakeProgress(void* exchange, curl_off_t expected, curl_off_t, curl_off_t, curl_off_t);
  static int TakeSocket(void* exchange, curl_socket_t socket, curlsocktype);

  const Clock::time_point start_ = Clock::now();
  const double limit_ = transfer->timeout > 0 ? transfer->timeout : double(patience);
  Clock::time_point asked_;  // the other side, for the last time
  double patience_ = 0;      // with a line that doesn't answer
  int attempts_ = 0;
  bool mayBegin_ = true;  // a further answer, as after a redirect
  int layers_ = 0;        // of packing
  bool reads_ = false;
};

bool TransferThread::Exchange::Prepare() {
  const auto& request = transfer->request;
  const auto address = WebAddress::Parse(request.address);
  if (!address || (address->scheme != "http" && address->scheme != "https")) return false;
  if (!request.headers.AreSound()) return false;

  Set(CURLOPT_URL, address->text.c_str());
  Set(CURLOPT_ERRORBUFFER, problem);
  Set(CURLOPT_PROTOCOLS_STR, "http,https");
  Set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
  if (address->host == "localhost" || address->host == "127.0.0.1" || address->host == "::1") {
    Set(CURLOPT_NOPROXY, "*");
  }
  Set(CURLOPT_NOSIGNAL, 1L);
  Set(CURLOPT_QUICK_EXIT, 1L);  // a name look-up that hangs holds up nobody else
  Set(CURLOPT_TCP_KEEPALIVE, 1L);
  Set(CURLOPT_ACCEPT_ENCODING, "");  // all that the library can read
  if (transfer->timeout <= 0) {
    Set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    Set(CURLOPT_LOW_SPEED_TIME, std::lround(limit_));
    // Files come over many lines, and in another network it takes long to see that all are dead.
    Set(CURLOPT_MAXAGE_CONN, 10L);
  }
  SetPatience();
  SetTrust();
  SetMethodAndBody();
  SetHeaders();
  SetCallbacks();
  return true;
}

// 3, 3, 6, 6, 12 seconds: on some lines an answer takes long.
void TransferThread::Exchange::SetPatience() {
  asked_ = Clock::now();
  patience_ = kFirstPatience * (1 << (attempts_++ / 2));
  Set(transfer->timeout > 0 ? CURLOPT_TIMEOUT_MS : CURLOPT_CONNECTTIMEOUT_MS,
      std::lround((limit_ - Since(start_)) * 1000));
}

bool TransferThread::Exchange::TriesAgain(bool wasSent) {
  constexpr double kLeast = 0.1;  // seconds
  const bool isLineAway = headerSize == 0 && Since(asked_) > patience_ - kLeast;
  if (!isLineAway || (wasSent && !reads_) || transfer->unwanted) return false;
  if (Since(start_) > limit_ - kLeast) return false;
  SetPatience();
  return true;
}

// Web sockets heed these variables by themselves; this library leaves that to the program.
void TransferThread::Exchange::SetTrust() {
  const auto use = [this](CURLoption option, const char* variable) {
    const char* path = std::getenv(variable);
    if (path && *path) Set(option, path);
  };
  use(CURLOPT_CAINFO, "SSL_CERT_FILE");
  use(CURLOPT_CAPATH, "SSL_CERT_DIR");
}

void TransferThread::Exchange::SetMethodAndBody() {
  const auto& request = transfer->request;
  reads_ = request.method == "GET" || request.method == "HEAD";
  if (reads_ && request.body.empty()) {
    Set(CURLOPT_NOBODY, long{request.method == "HEAD"});
    Set(CURLOPT_FOLLOWLOCATION, 1L);
    Set(CURLOPT_MAXREDIRS, kMaximumRedirects);
    return;
  }
  if (!request.body.empty() || request.method == "POST") {
    Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
    Set(CURLOPT_POSTFIELDS, request.body.data());
  }
  Set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
  // When a kept connection breaks, the library sends the request a second time over a new one.
  // An order must not be placed twice. Nor is its connection kept: it would be left too late when
  // its network has gone.
  if (reads_) return;
  Set(CURLOPT_FRESH_CONNECT, 1L);
  Set(CURLOPT_FORBID_REUSE, 1L);
}

// The request's own headers in their order, and none that the library would add to them.
void TransferThread::Exchange::SetHeaders() {
  const auto& wanted = transfer->request.headers;
  for (const auto& [name, value] : wanted) {
    AddHeader(value.empty() ? name + ";" : name + ": " + value);
  }
  if (wanted.Get("Content-Type").empty()) AddHeader("Content-Type:");
  AddHeader("Expect:");
  Set(CURLOPT_HTTPHEADER, headers);
}

void TransferThread::Exchange::SetCallbacks() {
  Set(CURLOPT_HEADERFUNCTION, &TakeHeader);
  Set(CURLOPT_HEADERDATA, this);
  Set(CURLOPT_WRITEFUNCTION, &TakeBody);
  Set(CURLOPT_WRITEDATA, this);
  Set(CURLOPT_XFERINFOFUNCTION, &TakeProgress);
  Set(CURLOPT_XFERINFODATA, this);
  Set(CURLOPT_NOPROGRESS, 0L);
  Set(CURLOPT_SOCKOPTFUNCTION, &TakeSocket);
  Set(CURLOPT_SOCKOPTDATA, this);
}

std::size_t TransferThread::Exchange::TakeHeader(char* data, std::size_t, std::size_t size,
                                                 void* exchange) {
  auto& self = *static_cast<Exchange*>(exchange);
  self.headerSize += size;
  if (self.headerSize > kMaximumAnswerHeaders) return 0;
  std::string_view line(data, size);
  line = line.substr(0, line.find_last_not_of("\r\n") + 1);
  if (line.empty()) {
    self.mayBegin_ = true;
  } else if (line.starts_with("HTTP/") && std::exchange(self.mayBegin_, false)) {
    self.layers_ = 0;
    self.transfer->BeginAnswer(std::atoi(data + std::min(line.size(), line.find(' '))));
  } else if (const auto colon = line.find(':'); colon != line.npos) {
    const auto name = line.substr(0, colon);
    const auto value = line.substr(std::min(line.size(), line.find_first_not_of(" \t", colon + 1)));
    self.transfer->answer.headers.Add(name, value);
    // Each further layer can make the work a thousand times as much, and all others wait for it.
    self.layers_ += LayersOf(name, value);
    if (self.layers_ > 1) return self.RefusePacked();
  }
  return size;
}

bool TransferThread::Exchange::RefusePacked() {
  constexpr auto kWhy = "The answer is packed several times";
  LogWarning(std::string(WithoutQuery(transfer->request.address)) + ": " + kWhy);
  return transfer->Refuse(kWhy);
}

std::size_t TransferThread::Exchange::TakeBody(char* data, std::size_t, std::size_t size,
                                               void* exchange) {
  auto& transfer = *static_cast<Exchange*>(exchange)->transfer;
  return !transfer.unwanted && transfer.Receive({data, size}) ? size : 0;
}

int TransferThread::Exchange::TakeProgress(void* exchange, curl_off_t expected, curl_off_t,
                                           curl_off_t, curl_off_t) {
  auto& transfer = *static_cast<Exchange*>(exchange)->transfer;
  transfer.expected = static_cast<std::uint64_t>(expected);
  return transfer.unwanted;  // true ends it
}

// The host's name is found now, which may have taken long as well. The socket gives up by itself:
// an order only while it connects, what reads also later, as a kept connection may lead through a
// network that has gone.
int TransferThread::Exchange::TakeSocket(void* exchange, curl_socket_t socket, curlsocktype) {
  auto& self = *static_cast<Exchange*>(exchange);
  self.asked_ = Clock::now();
  const int milliseconds = static_cast<int>(self.patience_ * 1000);
  const int repetitions = (self.attempts_ + 1) / 2;  // of the first packet: 3 seconds, 7, 15
  setsockopt(socket, IPPROTO_TCP, self.reads_ ? TCP_USER_TIMEOUT : TCP_SYNCNT,
             self.reads_ ? &milliseconds : &repetitions, sizeof milliseconds);
  return CURL_SOCKOPT_OK;
}

TransferThread& TransferThread::Shared() {
  static TransferThread thread;
  return thread;
}

TransferThread::TransferThread() {
  curl_global_init(CURL_GLOBAL_DEFAULT);
  library_ = curl_multi_init();
  curl_multi_setopt(library_, CURLMOPT_MAXCONNECTS, kMostConnectionsKept);
  thread_ = std::thread([this] { Run(); });
}

TransferThread::~TransferThread() {
  stopping_ = true;
  Wake();
  thread_.join();
  curl_multi_cleanup(library_);
}

void TransferThread::Start(std::shared_ptr<Transfer> transfer) {
  {
    const std::lock_guard lock(mutex_);
    started_.push_back(std::move(transfer));
  }
  Wake();
}

void TransferThread::Wake() {
  curl_multi_wakeup(library_);
}

void TransferThread::Run() {
  while (!stopping_) {
    BeginNew();
    int running;
    curl_multi_perform(library_, &running);
    EndFinished();
    curl_multi_poll(library_, nullptr, 0, kIdleMilliseconds, nullptr);
  }
  EndAll();
}

void TransferThread::BeginNew() {
  std::vector<std::shared_ptr<Transfer>> started;
  {
    const std::lock_guard lock(mutex_);
    started.swap(started_);
  }
  for (auto& transfer : started) {
    if (transfer->isForSpace) {
      waiting_.push_back(std::move(transfer));
    } else {
      Begin(transfer);
    }
  }
  std::erase_if(waiting_, [](const auto& transfer) {
    if (transfer->unwanted) transfer->Fail(WebResult::ConnectionError, "Nobody waits any more");
    return transfer->unwanted.load();
  });
  while (!waiting_.empty() && forSpaces_ < kMostForSpaces) {
    Begin(waiting_.front());
    waiting_.pop_front();
  }
}

void TransferThread::Begin(const std::shared_ptr<Transfer>& transfer) {
  auto exchange = std::make_unique<Exchange>(transfer);
  if (!exchange->Prepare()) {
    transfer->wasSent = false;
    return transfer->Fail(WebResult::ConnectionError, "Malformed address or header");
  }
  forSpaces_ += transfer->isForSpace;
  curl_multi_add_handle(library_, exchange->handle);
  running_.emplace(exchange->handle, std::move(exchange));
}

void TransferThread::EndFinished() {
  int left;
  while (const CURLMsg* message = curl_multi_info_read(library_, &left)) {
    const CURLcode code = message->data.result;
    auto exchange = std::move(running_.extract(message->easy_handle).mapped());
    curl_multi_remove_handle(library_, exchange->handle);
    if (code == CURLE_OK) {
      LeaveRoom(*exchange->transfer);
      exchange->transfer->Finish();
      continue;
    }
    long sent = 0;  // octets
    curl_easy_getinfo(exchange->handle, CURLINFO_REQUEST_SIZE, &sent);
    if (exchange->TriesAgain(sent > 0)) {
      curl_multi_add_handle(library_, exchange->handle);
      running_.emplace(exchange->handle, std::move(exchange));
      continue;
    }
    exchange->transfer->wasSent = sent > 0;
    LeaveRoom(*exchange->transfer);
    const bool unreadable = code == CURLE_BAD_CONTENT_ENCODING;
    // Only that text tells whether a certificate has expired, or what else is wrong with it.
    const bool isDistrusted = code == CURLE_PEER_FAILED_VERIFICATION && *exchange->problem;
    exchange->transfer->Fail(
        unreadable ? WebResult::DataProcessingError : WebResult::ConnectionError,
        isDistrusted ? exchange->problem : curl_easy_strerror(code));
  }
}

void TransferThread::LeaveRoom(const Transfer& transfer) {
  if (!transfer.isForSpace) return;
  --forSpaces_;
  if (!waiting_.empty()) Wake();
}

void TransferThread::EndAll() {
  BeginNew();
  for (const auto& transfer : waiting_) {
    transfer->Fail(WebResult::ConnectionError, "The program ends");
  }
  waiting_.clear();
  for (const auto& [handle, exchange] : running_) {
    curl_multi_remove_handle(library_, handle);
    exchange->transfer->Fail(WebResult::ConnectionError, "The program ends");
  }
  running_.clear();
}

}  // namespace engine
