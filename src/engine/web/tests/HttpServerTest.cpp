/*
 * Tests HttpServer, ServedFolder and the client's transfers over real loopback connections. Plain
 * cases go through Asked, which waits for a WebRequest to end. Cases about slow, silent or
 * vanished peers use raw sockets, so that a test decides which octets are sent and when they are
 * read. The last fixture plays the server itself and drops packets with a socket filter to see
 * when a transfer tries a new connection.
 */
#include "engine/web/HttpServer.h"

#include <gmock/gmock.h>

#include <linux/filter.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <unistd.h>
#include <fstream>
#include <future>

#include "engine/text/Encoding.h"
#include "engine/web/NetworkThread.h"
#include "engine/web/ServedFolder.h"
#include "engine/web/TransferThread.h"
#include "engine/web/WebRequest.h"

namespace engine {
namespace {

// Returns only when the request is done, whether it succeeded or failed. An empty range sends no
// Range header.
WebRequest Asked(const std::string& method, const std::string& address,
                 const std::string& range = {}) {
  WebRequest request(method, address);
  if (!range.empty()) request.SetHeader("Range", range);
  request.Send();
  request.Await();
  return request;
}

TEST(HttpServer, FreesItsPortAtOnceAndRefusesOneThatIsTaken) {
  auto server = std::make_unique<HttpServer>();
  server->Answer("/", "first");
  const auto port = server->Port();
  const auto address = server->Address();
  EXPECT_EQ(Asked("GET", address).Body(), "first");
  EXPECT_THROW(HttpServer second(port), std::exception);
  server.reset();  // although the client keeps its connection
  // The old server hung up first, which can leave its port in TIME_WAIT. Taking the port again
  // must work all the same.
  HttpServer again(port);
  again.Answer("/", "again");
  EXPECT_EQ(Asked("GET", address).Body(), "again");
}

TEST(HttpServer, AnswersByMethodAndPathAndLetsALaterAnswerReplaceOne) {
  HttpServer server;
  int visits = 0;
  server.Answer("GET /health", [&](const HttpRequest&) {
    HttpResponse response("visit " + std::to_string(++visits));
    response.headers.Set("Cache-Control", "no-store");
    return response;
  });
  const auto health = Asked("GET", server.Address() + "/health?x=1");
  EXPECT_EQ(health.Body(), "visit 1");
  EXPECT_EQ(health.Header("cache-control"), "no-store");
  // An answer for GET does not cover HEAD, and a slash at the end makes another path.
  EXPECT_EQ(Asked("HEAD", server.Address() + "/health").Status(), 404);
  EXPECT_EQ(Asked("GET", server.Address() + "/health/").Status(), 404);
  // The handler counts up before it answers, so 9 becomes "visit 10".
  NetworkThread::Run([&] { visits = 9; });
  EXPECT_EQ(Asked("GET", server.Address() + "/health").Body(), "visit 10");
  // Without a method this takes the place of the answer set for "GET /health" as well.
  server.Answer("/health", 503);
  EXPECT_EQ(Asked("GET", server.Address() + "/health").Status(), 503);
}

TEST(HttpServer, AnswersNobodyWhileItIsPaused) {
  HttpServer server;
  server.Answer("/", "here");
  server.SetPaused(true);
  WebRequest hasty("GET", server.Address()), patient("GET", server.Address());
  hasty.SetTimeout(0.1);
  hasty.Send();
  patient.Send();
  hasty.Await();
  EXPECT_EQ(hasty.Error(), "Timeout was reached");
  // Both were sent during the pause. This one has no short limit, so it is held back and answered
  // later, not dropped.
  EXPECT_FALSE(patient.IsDone());
  server.SetPaused(false);
  patient.Await();
  EXPECT_EQ(patient.Body(), "here");
}

TEST(HttpServer, AnswersOthersWhileItMakesWhatTakesLong) {
  HttpServer server;
  std::promise<void> isDone;
  HttpResponse slow;
  // Blocks until the test has seen another answer, so it must not run where requests are answered.
  // A promise gives its future only once, so "/slow" can be asked for a single time.
  slow.later = [&] {
    isDone.get_future().wait();
    return HttpResponse("slow");
  };
  server.Answer("/slow", slow);
  server.Answer("/", "here");
  WebRequest request("GET", server.Address() + "/slow");
  request.Send();
  EXPECT_EQ(Asked("GET", server.Address()).Body(), "here");
  EXPECT_FALSE(request.IsDone());
  isDone.set_value();
  request.Await();
  EXPECT_EQ(request.Body(), "slow");
}

TEST(ServedFolder, GivesFilesAndRangesFromInsideAlone) {
  const auto root =
      std::filesystem::path(testing::TempDir()) / ("served-" + std::to_string(getpid()));
  std::filesystem::create_directories(root / "public");
  std::ofstream(root / "public" / "a b.txt") << "0123456789";
  std::ofstream(root / "secret.txt") << "secret";
  // The link lies inside the served folder but leads out of it.
  std::filesystem::create_symlink(root / "secret.txt", root / "public" / "link.txt");
  HttpServer server;
  server.Answer("/files/**", ServedFolder(root / "public"));
  const auto address = server.Address() + "/files/";

  EXPECT_EQ(Asked("GET", address + "a b.txt").Body(), "0123456789");
  const auto head = Asked("HEAD", address + "a b.txt");
  EXPECT_EQ(head.Result(), WebResult::Success);
  EXPECT_EQ(head.Header("Content-Length"), "10");

  struct Case {
    const char *range, *body, *answered;
    int status;
  };
  // The file has ten octets, at 0 to 9, and both ends of a range count: 2-4 gives three. An end of
  // 99 is cut to 9, and "-2" means the last two, from 10 - 2 = 8. A start at 10 is past the end,
  // so 416 tells just the size. An unknown unit is ignored and the whole file comes with 200.
  for (const auto& [range, body, answered, status] : {
           Case{"bytes=2-4", "234", "bytes 2-4/10", 206},
           Case{"bytes=7-", "789", "bytes 7-9/10", 206},
           Case{"bytes=7-99", "789", "bytes 7-9/10", 206},
           Case{"bytes=-2", "89", "bytes 8-9/10", 206},
           Case{"bytes=10-", "", "bytes */10", 416},
           Case{"lines=1-2", "0123456789", "", 200},
       }) {
    const auto part = Asked("GET", address + "a b.txt", range);
    EXPECT_EQ(part.Status(), status) << range;
    EXPECT_EQ(part.Body(), body) << range;
    EXPECT_EQ(part.Header("Content-Range"), answered) << range;
  }
  // In turn: the folder itself, a file that does not exist, a way up with an encoded slash, one
  // with encoded dots, and the link.
  for (const auto* outside : {"", "missing", "..%2Fsecret.txt", "%2e%2e/secret.txt", "link.txt"}) {
    EXPECT_EQ(Asked("GET", address + outside).Status(), 404) << outside;
  }
  // Joining an absolute path to a folder with std::filesystem drops the folder, so an absolute
  // path is a way out of its own.
  EXPECT_EQ(Asked("GET", address + PercentEncode((root / "secret.txt").string())).Status(), 404);
  std::filesystem::remove_all(root);
}

sockaddr_in LoopbackAt(std::uint16_t port) {
  return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
}

/// A connection, and what it asks for.
int Connected(const HttpServer& server, const std::string& request = {}) {
  const sockaddr_in place = LoopbackAt(server.Port());
  const int connection = socket(AF_INET, SOCK_STREAM, 0);
  EXPECT_EQ(connect(connection, reinterpret_cast<const sockaddr*>(&place), sizeof place), 0);
  EXPECT_EQ(write(connection, request.data(), request.size()), std::ssize(request));
  return connection;
}

TEST(HttpServer, SilentConnectionsMakeWayForNewOnesButNotWhoStillReadsHisAnswer) {
  // 32 MiB are more than socket buffers usually hold, so the server is still sending while the
  // silent connections arrive.
  const std::string film(32 << 20, 'x');
  HttpServer server;
  server.Answer("/", "here");
  server.Answer("/film", film);
  const int reader = Connected(server, "GET /film HTTP/1.1\r\n\r\n");
  std::vector<char> answer(1 << 20);
  // One octet shows that the answer has begun before the others connect.
  ssize_t size = read(reader, answer.data(), 1);
  std::vector<pollfd> silent;
  for (int i = 0; i < 200; ++i) silent.push_back({Connected(server), POLLIN});
  EXPECT_EQ(Asked("GET", server.Address()).Body(), "here");
  // A hang-up makes a socket readable, so poll reports the oldest silent connection. The newest
  // must still be open, hence the zero below.
  EXPECT_EQ(poll(&silent.front(), 1, 10'000), 1) << "it has been hung up on";
  EXPECT_EQ(poll(&silent.back(), 1, 0), 0);
  for (const auto& each : silent) close(each.fd);
  // The headers are counted too, so the loop may stop slightly before the end of the film. A read
  // of 0 or less means that the reader was cut off.
  while (size < std::ssize(film)) {
    const ssize_t more = read(reader, answer.data(), answer.size());
    ASSERT_GT(more, 0) << "after " << size;
    size += more;
  }
  close(reader);
}

TEST(HttpServer, AnUploadOnASlowLineKeepsItsPlaceBesideSilentConnections) {
  HttpServer server;
  server.Answer("/", "taken");
  constexpr int kParts = 5, kPart = 1500;
  // Opened before the silent ones, so by age alone it would be the first to go. The 7500 octets
  // come in five parts over about four seconds.
  const int upload = Connected(
      server, "POST / HTTP/1.1\r\nContent-Length: " + std::to_string(kParts * kPart) + "\r\n\r\n");
  std::vector<int> silent;
  for (int i = 0; i < 200; ++i) silent.push_back(Connected(server));
  for (int i = 0; i < kParts; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(800));
    // MSG_NOSIGNAL turns a closed connection into a failed expectation instead of a SIGPIPE that
    // ends the program.
    EXPECT_EQ(send(upload, std::string(kPart, 'x').data(), kPart, MSG_NOSIGNAL), kPart);
  }
  char first = 0;
  EXPECT_EQ(read(upload, &first, 1), 1);
  for (const int each : silent) close(each);
  close(upload);
}

/// Films that nobody has memory for, on a disk that they hardly touch.
class ServedFilms : public testing::Test {
 protected:
  ServedFilms() {
    std::filesystem::create_directories(folder_);
    for (const auto* name : {"film", "changed", "gone"}) {
      // The stream is a temporary and closes at the end of this statement, so the file is written
      // before it grows. Growing it leaves a hole: 1 TiB in size with six octets of content.
      std::ofstream(folder_ / name) << "begins";
      std::filesystem::resize_file(folder_ / name, kSize);
    }
    server.Answer("/films/*", ServedFolder(folder_));
    server.Answer("/", "here");
  }
  ~ServedFilms() override { std::filesystem::remove_all(folder_); }

  /// Somebody who has got the beginning.
  int Reader(const std::string& name, const std::string& header = {}) {
    const int reader = Connected(server, "GET /films/" + name + " HTTP/1.1\r\n" + header + "\r\n");
    // Ten characters are read, up to the first digit of the status, so 200 and 206 both pass. All
    // that follows stays unread in the connection.
    char status[] = "HTTP/1.1 2";
    EXPECT_EQ(read(reader, status, sizeof status - 1), std::ssize(status) - 1);
    EXPECT_STREQ(status, "HTTP/1.1 2");
    return reader;
  }

  /// How much more comes until the connection ends.
  static std::uint64_t Rest(int reader) {
    std::vector<char> answer(1 << 20);
    std::uint64_t size = 0;
    // A failed read gives -1, which becomes 0 and ends the loop like a regular end of the
    // connection.
    while (const auto more = std::max<ssize_t>(read(reader, answer.data(), answer.size()), 0)) {
      size += static_cast<std::uint64_t>(more);
    }
    close(reader);
    return size;
  }

  static constexpr std::uint64_t kSize = 1ull << 40, kPart = 64 << 20;
  const std::filesystem::path folder_ =
      std::filesystem::path(testing::TempDir()) / ("films-" + std::to_string(getpid()));
  HttpServer server;
};

TEST_F(ServedFilms, ComeInPartsWhileOthersAreAnswered) {
  std::vector<int> readers;
  // With the two below there are 129 connections at once, and 127 of them are in the middle of an
  // answer.
  for (int i = 0; i < 127; ++i) readers.push_back(Reader("film"));
  const int slow = Connected(server);  // his request is still on its way
  const int next = Connected(server, "GET / HTTP/1.1\r\n\r\n");
  pollfd hasBeenHungUpOn{slow, POLLIN, 0};
  // Zero means that nothing came within 200 ms, neither data nor a hang-up, although another
  // connection came after this one.
  EXPECT_EQ(poll(&hasBeenHungUpOn, 1, 200), 0);
  const std::string request = "GET / HTTP/1.1\r\n\r\n";
  EXPECT_EQ(write(slow, request.data(), request.size()), std::ssize(request));
  for (const int each : {slow, next}) {
    char first;
    EXPECT_EQ(read(each, &first, 1), 1);
    close(each);
  }
  for (const int each : readers) close(each);
}

TEST_F(ServedFilms, AreNeverMadeOfTwoVersions) {
  // "Connection: close" makes the server hang up after the part, which is how Rest finds its end.
  const std::string part =
      "Connection: close\r\nRange: bytes=0-" + std::to_string(kPart - 1) + "\r\n";
  const int changed = Reader("changed", part), gone = Reader("gone", part);
  // Opening with in and out does not shorten the file, so its size stays the same and only the
  // content changes.
  std::fstream(folder_ / "changed", std::ios::in | std::ios::out) << "begins anew";
  // Removing takes away the name, but a file that is already open keeps its content. So this
  // reader gets his whole part from the old film, though the name now leads to another.
  std::filesystem::remove(folder_ / "gone");
  std::ofstream(folder_ / "gone") << "another";
  EXPECT_LT(Rest(changed), kPart);
  EXPECT_GT(Rest(gone), kPart) << "with its headers";
}

TEST(HttpServer, ReadsOnlySoManyFieldsOfAForm) {
  // Empty pieces between the "&" are not fields, however many there are, so only "a=1" counts.
  // Below, 5,000 real fields are cut to 1,000.
  EXPECT_EQ(WebForm::DecodeQuery(std::string(1 << 20, '&') + "a=1&&").Fields().size(), 1u);
  std::string many;
  for (int i = 0; i < 5'000; ++i) many += "a&";
  EXPECT_EQ(WebForm::DecodeQuery(many).Fields().size(), 1'000u);
}

TEST(Transfers, OneThatIsAcceptedAndNeverAnsweredFails) {
  const int mute = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in place = LoopbackAt(0);
  socklen_t size = sizeof place;
  // Each call gives 0 or -1, so the sum is 0 only if both succeed. The system completes
  // connections to a listening socket by itself, so the client is connected though nobody calls
  // accept.
  ASSERT_EQ(bind(mute, reinterpret_cast<sockaddr*>(&place), size) + listen(mute, 1), 0);
  getsockname(mute, reinterpret_cast<sockaddr*>(&place), &size);
  TransferThread::patience = 1;
  const auto request = Asked("GET", "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)));
  EXPECT_EQ(request.Result(), WebResult::ConnectionError);
  close(mute);
}

/// A server by hand. What comes to it can be lost on the way.
class LostOnTheWay : public testing::Test {
 protected:
  LostOnTheWay() {
    auto* const address = reinterpret_cast<sockaddr*>(&place_);
    socklen_t size = sizeof place_;
    EXPECT_EQ(bind(server_, address, size) + listen(server_, 1), 0);
    getsockname(server_, address, &size);
  }
  ~LostOnTheWay() override {
    for (const int each : sockets_) close(each);
  }

  /// With a limit, since no test should wait for what never comes.
  WebRequest Ask(const std::string& method = "GET") const {
    WebRequest request(method, "http://127.0.0.1:" + std::to_string(ntohs(place_.sin_port)));
    request.SetTimeout(15);
    request.Send();
    return request;
  }

  // Waits up to 15 seconds for a connection and gives -1 if none comes. The answer is written
  // without reading the request, and the connection stays open so that the client can use it
  // again. The destructor closes it.
  int AnswerNext() {
    pollfd next{server_, POLLIN, 0};
    if (poll(&next, 1, 15'000) != 1) return -1;
    const int client = accept(server_, nullptr, nullptr);
    sockets_.push_back(client);
    const std::string answer = "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\nhere";
    EXPECT_EQ(write(client, answer.data(), answer.size()), std::ssize(answer));
    return client;
  }

  /// All that comes to the socket, or all from one port.
  static void Lose(int socket, std::optional<std::uint16_t> port = {}) {
    // For a TCP socket the filter sees the packet from the TCP header on, which begins with the
    // sender's port. If that equals the given port, the next step drops the packet; otherwise that
    // step is skipped and up to 65535 octets are kept. Without a port both ends drop. A filter set
    // later replaces the earlier one.
    std::array steps{sock_filter BPF_STMT(BPF_LD | BPF_H | BPF_ABS, 0),
                     sock_filter BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, port.value_or(0), 0, 1),
                     sock_filter BPF_STMT(BPF_RET | BPF_K, 0),
                     sock_filter BPF_STMT(BPF_RET | BPF_K, port ? 0xFFFFu : 0u)};
    const sock_fprog program{steps.size(), steps.data()};
    EXPECT_EQ(setsockopt(socket, SOL_SOCKET, SO_ATTACH_FILTER, &program, sizeof program), 0);
  }

  /// That of a transfer to which nobody has answered yet.
  static std::uint16_t AskingPort() {
    // The client's socket is out of reach, so this goes through the descriptors of the process.
    // Those that are no TCP sockets fail in getsockopt; the first that still waits for an answer
    // to its SYN is taken. 0 means there is none.
    for (int each = 0; each < 1024; ++each) {
      tcp_info state{};
      sockaddr_in own{};
      socklen_t size = sizeof state, ownSize = sizeof own;
      if (getsockopt(each, IPPROTO_TCP, TCP_INFO, &state, &size) != 0) continue;
      if (state.tcpi_state != TCP_SYN_SENT) continue;
      getsockname(each, reinterpret_cast<sockaddr*>(&own), &ownSize);
      return ntohs(own.sin_port);
    }
    return 0;
  }

  const int server_ = socket(AF_INET, SOCK_STREAM, 0);

 private:
  sockaddr_in place_ = LoopbackAt(0);
  // Starts with server_, which must be declared earlier since members are initialised in that
  // order.
  std::vector<int> sockets_{server_};
};

TEST_F(LostOnTheWay, ATransferThatNobodyHearsBeginsAnew) {
  for (const auto* method : {"GET", "POST"}) {
    // With everything dropped, the connection attempt stays unanswered long enough for its port to
    // be found.
    Lose(server_);
    auto request = Ask(method);
    std::uint16_t port = 0;
    while (!port && !request.IsDone()) port = AskingPort();
    // From here only the first attempt is lost. Its repeats come from the same port, so an answer
    // proves that a new connection was made.
    Lose(server_, port);
    AnswerNext();
    request.Await();
    EXPECT_EQ(request.Body(), "here") << method;
    EXPECT_TRUE(request.WasSent()) << "or an order that is paid counts as never placed";
  }
}

TEST_F(LostOnTheWay, AKeptConnectionThatLeadsNowhereIsLeftSoon) {
  auto first = Ask();
  const int kept = AnswerNext();
  first.Await();
  // The server's end stays open but hears nothing more, so a request sent on the kept connection
  // gets no reply. AnswerNext then waits for a new connection, which must come within the 15
  // seconds that the request has.
  Lose(kept);
  auto second = Ask();
  AnswerNext();
  second.Await();
  EXPECT_EQ(second.Body(), "here");
}

}  // namespace
}  // namespace engine
