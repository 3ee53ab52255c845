#include "engine/web/HttpServer.h"

#include <gmock/gmock.h>

#include <netinet/in.h>
#include <poll.h>
#include <unistd.h>
#include <fstream>

#include "engine/text/Encoding.h"
#include "engine/web/NetworkThread.h"
#include "engine/web/ServedFolder.h"
#include "engine/web/TransferThread.h"
#include "engine/web/WebRequest.h"

namespace engine {
namespace {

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
  EXPECT_EQ(Asked("HEAD", server.Address() + "/health").Status(), 404);
  EXPECT_EQ(Asked("GET", server.Address() + "/health/").Status(), 404);
  NetworkThread::Run([&] { visits = 9; });
  EXPECT_EQ(Asked("GET", server.Address() + "/health").Body(), "visit 10");
  server.Answer("/health", 503);
  EXPECT_EQ(Asked("GET", server.Address() + "/health").Status(), 503);
}

TEST(ServedFolder, GivesFilesAndRangesFromInsideAlone) {
  const auto root =
      std::filesystem::path(testing::TempDir()) / ("served-" + std::to_string(getpid()));
  std::filesystem::create_directories(root / "public");
  std::ofstream(root / "public" / "a b.txt") << "0123456789";
  std::ofstream(root / "secret.txt") << "secret";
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
  for (const auto* outside : {"", "missing", "..%2Fsecret.txt", "%2e%2e/secret.txt", "link.txt"}) {
    EXPECT_EQ(Asked("GET", address + outside).Status(), 404) << outside;
  }
  EXPECT_EQ(Asked("GET", address + PercentEncode((root / "secret.txt").string())).Status(), 404);
  std::filesystem::remove_all(root);
}

sockaddr_in LoopbackAt(std::uint16_t port) {
  return {.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
}

TEST(HttpServer, SilentConnectionsMakeWayForNewOnes) {
  HttpServer server;
  server.Answer("/", "here");
  const sockaddr_in place = LoopbackAt(server.Port());
  std::vector<pollfd> silent;
  for (int i = 0; i < 200; ++i) {
    silent.push_back({socket(AF_INET, SOCK_STREAM, 0), POLLIN});
    ASSERT_EQ(connect(silent.back().fd, reinterpret_cast<const sockaddr*>(&place), sizeof place),
              0);
  }
  EXPECT_EQ(Asked("GET", server.Address()).Body(), "here");
  EXPECT_EQ(poll(&silent.front(), 1, 10'000), 1) << "it has been hung up on";
  EXPECT_EQ(poll(&silent.back(), 1, 0), 0);
  for (const auto& each : silent) close(each.fd);
}

TEST(HttpServer, ReadsOnlySoManyFieldsOfAForm) {
  EXPECT_EQ(WebForm::DecodeQuery(std::string(1 << 20, '&') + "a=1&&").Fields().size(), 1u);
  std::string many;
  for (int i = 0; i < 5'000; ++i) many += "a&";
  EXPECT_EQ(WebForm::DecodeQuery(many).Fields().size(), 1'000u);
}

TEST(Transfers, OneThatIsAcceptedAndNeverAnsweredFails) {
  const int mute = socket(AF_INET, SOCK_STREAM, 0);
  sockaddr_in place = LoopbackAt(0);
  socklen_t size = sizeof place;
  ASSERT_EQ(bind(mute, reinterpret_cast<sockaddr*>(&place), size) + listen(mute, 1), 0);
  getsockname(mute, reinterpret_cast<sockaddr*>(&place), &size);
  TransferThread::patience = 1;
  const auto request = Asked("GET", "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)));
  EXPECT_EQ(request.Result(), WebResult::ConnectionError);
  close(mute);
}

}  // namespace
}  // namespace engine
