#include "engine/web/HttpServer.h"

#include <gmock/gmock.h>

#include <fstream>

#include "engine/text/Encoding.h"
#include "engine/web/NetworkThread.h"
#include "engine/web/ServedFolder.h"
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

}  // namespace
}  // namespace engine
