/*
 * Runs web requests against a real HTTP server on this machine and checks both what arrived there
 * and how each request ended. The fixture's server records every request that falls to its general
 * route and sends the body back; tests add routes for answers that are refused, cut short, wrongly
 * packed, slow or too large. A test sends, then either waits in place with Await or runs frames
 * with Pump, and only then reads result, status, error and body. Handlers run beside the test, so
 * what they record is read after the answer has come.
 */
#include "engine/web/WebRequest.h"

#include <gmock/gmock.h>
#include <netinet/in.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>
#include <future>

#include "engine/core/Acting.h"
#include "engine/core/CaughtLines.h"
#include "engine/loop/Frame.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/web/DiskRoom.h"
#include "engine/web/HttpServer.h"
#include "engine/web/ServedFolder.h"
#include "engine/web/tests/Pump.h"

namespace engine {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::IsEmpty;
using testing::Not;
using testing::Pair;

class WebRequestTest : public testing::Test {
 protected:
  WebRequestTest() {
    // Sending the body back lets a test see from the answer alone what arrived. Routes that a test
    // adds later for single paths go before this one.
    server.Answer("**", [this](const HttpRequest& request) {
      asked.push_back(request);
      return request.body;
    });
  }

  // Returns while the request is still under way, so that the caller can await it, abort it or let
  // go of it.
  WebRequest Sent(const std::string& path, const std::string& method = "GET") {
    WebRequest request(method, server.Address() + path);
    request.Send();
    return request;
  }

  std::vector<HttpRequest> asked;
  std::promise<void> answer;  // to "/slow", which the server may get to after a test's end
  // Stands last so that it is destroyed first: its handlers use the members above.
  HttpServer server;
};

TEST_F(WebRequestTest, SendsWhatItWasGivenAndNothingElse) {
  // The fields are deliberately not in alphabetical order: the body has to be "b=1&a=2", as they
  // were given. It also has to survive the change of method below.
  WebRequest request("POST", server.Address() + "/orders?room=Air Test", {{"b", "1"}, {"a", "2"}});
  request.SetMethod("PATCH");
  request.SetHeader("Authorization", "Bearer old");
  request.SetHeader("X-App-Lang", "en");
  // Replaces the earlier value despite the other letter case, and keeps the header's first place
  // and spelling. The space at the end does not arrive: the server reads "Bearer".
  request.SetHeader("authorization", "Bearer ");  // nobody is signed in
  request.Send();
  request.Await();
  ASSERT_EQ(request.Result(), WebResult::Success) << request.Error();
  EXPECT_EQ(request.Status(), 200);
  EXPECT_EQ(request.Error(), "");
  EXPECT_EQ(request.Body(), "b=1&a=2");

  ASSERT_EQ(asked.size(), 1u);
  EXPECT_EQ(asked[0].method, "PATCH");
  EXPECT_EQ(asked[0].Query().Get("room"), "Air Test");
  EXPECT_EQ(asked[0].headers.Get("Authorization"), "Bearer");
  std::vector<std::string> names;
  for (const auto& [name, value] : asked[0].headers) names.push_back(name);
  // Compares the whole list, so a header that the client adds by itself, such as a User-Agent,
  // fails the test.
  EXPECT_THAT(names, testing::ElementsAre("Host", "Accept", "Accept-Encoding", "Content-Type",
                                          "Authorization", "X-App-Lang", "Content-Length"));
}

TEST_F(WebRequestTest, SendsAnyMethodWithAnyBody) {
  // 3 << 20 is 3,145,728 octets, so the body has to travel in many pieces.
  const std::string large(3 << 20, 'x');
  for (const auto& [method, body] : std::vector<std::pair<std::string, std::string>>{
           {"GET", "{}"}, {"DELETE", "{}"}, {"DELETE", ""}, {"POST", ""}, {"PUT", large}}) {
    WebRequest request(method, server.Address());
    request.SetBody(body);
    request.Send();
    request.Await();
    EXPECT_EQ(request.Result(), WebResult::Success) << method << request.Error();
    EXPECT_EQ(asked.back().method, method);
    EXPECT_EQ(asked.back().body, body);
    // A body set as it is brings no content type, unlike one made from form fields.
    EXPECT_EQ(asked.back().headers.Get("Content-Type"), "") << method;
  }
}

TEST_F(WebRequestTest, TellsHowItEnded) {
  server.Answer("/refused", HttpResponse(400, "{\"why\": 1}"));
  server.Answer("/odd", HttpResponse(555));
  server.Answer("/silent", HttpResponse::HangUp());
  HttpResponse half("0123456789");
  // Five of the ten octets go out before the connection ends. The status line has arrived by then,
  // so the status is 200 although the result is a connection error, and the five octets are not
  // handed out as a body.
  half.cutAfter = 5;
  server.Answer("/half", half);
  HttpResponse garbled("not packed");
  // Promises gzip over plain text. The transfer itself is whole, so this counts as a failure of
  // processing and not of the connection.
  garbled.headers.Set("Content-Encoding", "gzip");
  server.Answer("/garbled", garbled);
  HttpResponse moved(302);
  moved.headers.Set("Location", "/new");
  server.Answer("/old", moved);
  server.Answer("/new", "here");
  // A redirect may not lead out of the web to a local file. The request ends at the redirect,
  // which is why 302 remains as its status.
  moved.headers.Set("Location", "file:///etc/hostname");
  server.Answer("/outside", moved);

  struct Case {
    std::string address;
    WebResult result;
    int status;
    std::string error, body;
  };
  // A complete answer keeps its body even when the status tells of a failure, so callers can read
  // the reason. 555 has no text of its own, and the error line ends after the number.
  const Case cases[] = {
      {"/refused", WebResult::ProtocolError, 400, "HTTP/1.1 400 Bad Request", "{\"why\": 1}"},
      {"/odd", WebResult::ProtocolError, 555, "HTTP/1.1 555", ""},
      {"/silent", WebResult::ConnectionError, 0, "Server returned nothing (no headers, no data)",
       ""},
      {"/half", WebResult::ConnectionError, 200, "Transferred a partial file", ""},
      {"/garbled", WebResult::DataProcessingError, 200,
       "Unrecognized or bad HTTP Content or Transfer-Encoding", ""},
      {"/old", WebResult::Success, 200, "", "here"},
      {"/outside", WebResult::ConnectionError, 302, "Unsupported protocol", ""},
  };
  for (const auto& expected : cases) {
    auto request = Sent(expected.address);
    request.Await();
    EXPECT_EQ(request.Result(), expected.result) << expected.address;
    EXPECT_EQ(request.Status(), expected.status) << expected.address;
    EXPECT_EQ(request.Error(), expected.error) << expected.address;
    EXPECT_EQ(request.Body(), expected.body) << expected.address;
  }
}

TEST_F(WebRequestTest, UnpacksAnAnswerOnceAtMost) {
  const CaughtLines lines;
  const std::string packed = *FromBase64("H4sIAAAAAAACA8tILUoFAJiHG7EEAAAA");
  // Gives the body on success and the error otherwise, so both loops below compare one string. The
  // redirect carries a Content-Encoding too: it belongs to another answer and must not be added to
  // that of /packed, or even a single gzip would count as two.
  const auto body = [&](const HttpHeaders& headers) {
    HttpResponse answer(packed);
    answer.headers = headers;
    server.Answer("/packed", answer);
    HttpResponse moved(302);
    moved.headers = {{"Content-Encoding", "gzip"}, {"Location", "/packed"}};
    server.Answer("/moved", moved);
    auto request = Sent("/moved");
    request.Await();
    return request.Result() == WebResult::Success ? request.Body() : request.Error();
  };
  // None of these counts as more than one packing: letter case does not matter, "identity" packs
  // nothing, and headers whose names merely resemble Content-Encoding say nothing about the body.
  for (const auto& once : {HttpHeaders{{"content-encoding", "GZip"}},
                           HttpHeaders{{"Content-Encoding", "identity, gzip"}},
                           HttpHeaders{{"x-stored-content-encoding", "gzip"},
                                       {"X-Content-Encoding", "gzip, br"},
                                       {"Accept-Encoding", "gzip, br"},
                                       {"Content-Encoding", "gzip"}}}) {
    EXPECT_EQ(body(once), "here");
  }
  EXPECT_THAT(lines.Texts(), IsEmpty());
  // Two packings may stand in one header, in two, or be divided between transfer and content. The
  // header "HTTP/x" looks like the status line of a new answer; a count that started afresh there
  // would miss the first gzip.
  for (const auto& often :
       {HttpHeaders{{"Content-Encoding", "gzip, gzip"}},
        HttpHeaders{{"Content-Encoding", "gzip"}, {"content-encoding", "br"}},
        HttpHeaders{{"Content-Encoding", "gzip"}, {"HTTP/x", "200"}, {"Content-Encoding", "gzip"}},
        HttpHeaders{{"Transfer-Encoding", "gzip"}, {"Content-Encoding", "gzip"}}}) {
    EXPECT_EQ(body(often), "The answer is packed several times");
  }
  // The line names the address that was asked for, not the one the redirect led to.
  EXPECT_THAT(lines.Texts(),
              Contains(server.Address() + "/moved: The answer is packed several times"));
}

TEST_F(WebRequestTest, EndsAsAConnectionErrorWhenItCannotBeSent) {
  std::string gone;
  // The temporary server ends with this statement, which leaves a well-formed address where nobody
  // listens any more.
  gone = HttpServer().Address();
  for (const auto& address :
       {std::string(), std::string("no address"), std::string("ftp://a.test/"),
        std::string("file:///etc/hostname"), gone}) {
    WebRequest request("GET", address);
    request.Send();
    // Even an address that can be refused at once ends the request later, so a caller is never
    // surprised by the completion in the middle of Send.
    EXPECT_FALSE(request.IsDone()) << "never inside the call";
    request.Await();
    EXPECT_EQ(request.Result(), WebResult::ConnectionError) << address;
    EXPECT_EQ(request.Status(), 0) << address;
    EXPECT_NE(request.Error(), "") << address;
    EXPECT_FALSE(request.WasSent()) << address;
  }
  WebRequest injected("GET", server.Address());
  // The line break would end this header and begin a second one, X-Admin. The request fails as a
  // whole instead of going out with either.
  injected.SetHeader("X-Name", "a\r\nX-Admin: yes");
  injected.Send();
  injected.Await();
  EXPECT_EQ(injected.Result(), WebResult::ConnectionError);
  // Covers the loop as well: none of the requests above reached the server.
  EXPECT_THAT(asked, IsEmpty());
}

TEST_F(WebRequestTest, CompletesOnceInTheFrameAlthoughNobodyKeepsIt) {
  int completions = 0;
  {
    // This handle goes at the end of the block, before any frame has run. The request has to live
    // on without it and still report its end.
    WebRequest request = Sent("/kept");
    request.Completion().WhenDone([&] {
      ++completions;
      EXPECT_TRUE(MainThread::IsCurrent());
    });
  }
  EXPECT_TRUE(Pump([&] { return completions > 0; }));
  // Another request and another round of posted work give a second completion the time to show
  // itself.
  Sent("/next").Await();
  MainThread::RunPosted();
  EXPECT_EQ(completions, 1);
}

TEST_F(WebRequestTest, RunsBesideOthersAndWaitsInPlaceForItselfAlone) {
  server.Answer("/slow", [&](const HttpRequest&) {
    // Holds the answer back until the test sets the promise, which needs no guessed sleep. A
    // promise gives out its future once, so a test may ask for "/slow" only once.
    answer.get_future().wait();
    return HttpResponse("slow");
  });
  HttpServer other;
  auto slow = Sent("/slow");
  WebRequest refused("GET", "http://127.0.0.1:1/");
  refused.Send();
  // Has to return while "/slow" is still held back; if requests waited for one another, the test
  // would stand still here.
  refused.Await();
  EXPECT_TRUE(refused.IsDone());
  EXPECT_FALSE(slow.IsDone());
  bool posted = false;
  // Await may bring only its own request to an end. If it ran everything that is posted, foreign
  // work would run in the middle of the waiting code.
  MainThread::Post([&] { posted = true; });
  // Has to come before the Await, which would otherwise wait for an answer that only this line
  // releases.
  answer.set_value();
  slow.Await();
  EXPECT_EQ(slow.Body(), "slow");
  EXPECT_FALSE(posted) << "other work waits for its frame";
  MainThread::RunPosted();
  EXPECT_TRUE(posted);
}

TEST_F(WebRequestTest, TimesOutOnlyWhenAskedTo) {
  server.Answer("/slow", [&](const HttpRequest&) {
    answer.get_future().wait();
    return HttpResponse("slow");
  });
  WebRequest request("GET", server.Address() + "/slow");
  // Fifty milliseconds. The handler waits for the promise, so the answer cannot win the race.
  request.SetTimeout(0.05);
  request.Send();
  request.Await();
  EXPECT_EQ(request.Result(), WebResult::ConnectionError);
  EXPECT_EQ(request.Error(), "Timeout was reached");
  // Releases the handler, which would otherwise wait for ever.
  answer.set_value();
}

TEST_F(WebRequestTest, AbortsAtOnceAndReportsNeitherSuccessNorFailure) {
  server.Answer("/slow", [&](const HttpRequest&) {
    answer.get_future().wait();
    return HttpResponse("slow");
  });
  auto request = Sent("/slow");
  const auto completion = request.Completion();
  request.Abort();
  // No frame has run since Abort, so the task has to be cancelled within that call.
  EXPECT_EQ(completion.Status(), TaskStatus::Cancelled);
  EXPECT_EQ(request.Result(), WebResult::ConnectionError);
  answer.set_value();
  // A whole further request and a round of posted work give the late answer time to arrive. It
  // must not change the aborted request.
  auto next = Sent("/next");
  next.Await();
  EXPECT_EQ(next.Result(), WebResult::Success);
  MainThread::RunPosted();
  EXPECT_EQ(request.Body(), "");
  EXPECT_EQ(request.Error(), "Request aborted");
}

TEST_F(WebRequestTest, PlacesAnOrderOnlyOnceWhenTheConnectionBreaks) {
  // Atomic because the handler counts on the server's side while the test reads here.
  std::atomic<int> orders = 0;
  server.Answer("POST /orders", [&](const HttpRequest&) {
    ++orders;
    return HttpResponse::HangUp();
  });
  // Leaves an open connection behind for the order to use again. A client that finds such a
  // connection broken may repeat the request on a new one, which here would place the order twice.
  Sent("/keeps/the/connection").Await();
  auto order = Sent("/orders", "POST");
  order.Await();
  EXPECT_EQ(order.Result(), WebResult::ConnectionError);
  EXPECT_EQ(orders, 1);
}

TEST_F(WebRequestTest, SavesAFileThatAppearsOnlyWhenItIsWhole) {
  // The process number keeps test runs that go on side by side out of each other's folder.
  const auto folder =
      std::filesystem::path(testing::TempDir()) / "saved" / std::to_string(getpid());
  const auto file = folder / "scene.json";
  const auto load = [&](const std::string& path, const std::string& sha256 = {}) {
    WebRequest request("GET", server.Address() + path);
    request.SaveTo(file, sha256);
    request.SetMaximumSize(10);
    request.Send();
    request.Await();
    return request;
  };
  HttpResponse half("0123456789");
  half.cutAfter = 5;
  server.Answer("/half", half);
  server.Answer("/missing", HttpResponse(404, "no such file"));
  // Eleven octets, one more than allowed. "/whole" has exactly ten and passes, so the maximum
  // itself is still permitted.
  server.Answer("/long", "0123456789+");
  server.Answer("/whole", "0123456789");

  EXPECT_EQ(load("/half").Result(), WebResult::ConnectionError);
  EXPECT_EQ(load("/long").Result(), WebResult::DataProcessingError);
  const auto announced = ToHex(Sha256("0123456789"));
  EXPECT_EQ(load("/whole", ToHex(Sha256("another"))).Error(),
            "The file is not the one that was announced");
  // Looks at the whole folder and not just at the file, so a partial file under another name would
  // be found too. The folder itself must exist, as is_empty throws otherwise: the requests have
  // made it.
  EXPECT_TRUE(std::filesystem::is_empty(folder));
  const auto whole = load("/whole", announced);
  EXPECT_EQ(whole.Result(), WebResult::Success);
  EXPECT_EQ(whole.ReceivedOctets(), 10u);
  EXPECT_EQ(std::filesystem::file_size(file), 10u);
  std::filesystem::remove_all(folder);
}

TEST_F(WebRequestTest, AFullDiskLeavesNoFile) {
  const auto folder = std::filesystem::path(testing::TempDir()) / std::to_string(getpid());
  server.Answer("/large", std::string(1 << 20, 'x'));
  // Writing beyond the limit raises SIGXFSZ, which ends the process by default. When it is
  // ignored, the write fails with EFBIG instead, the "File too large" expected below.
  std::signal(SIGXFSZ, SIG_IGN);
  // The answer has 1,048,576 octets, so writing breaks off after about a tenth. The hard limit is
  // lowered too, and an ordinary process cannot raise it again: tests that run later in this
  // process must keep their files within 100,000 octets.
  const rlimit full{100'000, 100'000};
  setrlimit(RLIMIT_FSIZE, &full);
  WebRequest request("GET", server.Address() + "/large");
  request.SaveTo(folder / "film.mp4");
  request.Send();
  request.Await();
  EXPECT_EQ(request.Error(), "The file cannot be written: File too large");
  EXPECT_TRUE(std::filesystem::is_empty(folder));
  std::filesystem::remove_all(folder);
}

TEST_F(WebRequestTest, WhatASpaceHasSavedLeavesRoomOnTheDisk) {
  const auto folder = std::filesystem::path(testing::TempDir()) / std::to_string(getpid());
  server.Answer("/film", std::string(100'000, 'x'));
  const auto load = [&](const std::string& name) {
    WebRequest request("GET", server.Address() + "/film");
    request.SaveTo(folder / name);
    request.Send();
    request.Await();
    return request.Error();
  };
  std::optional<Acting> as(Actor(Actor::Stranger));
  DiskRoom::SetFree(1'000'000);
  EXPECT_EQ(load("first"), "");
  // The file of 100,000 octets would fit into 130,000, but a stranger has to leave room on the
  // disk, and what it saved before counts against it.
  DiskRoom::SetFree(130'000);
  EXPECT_EQ(load("last"), DiskRoom::kNone) << "what is left counts from the first on";
  EXPECT_FALSE(exists(folder / "last"));
  // From here on the program acts for itself. The same free space is enough for it, so the refusal
  // depended on who was asking.
  as.reset();
  EXPECT_EQ(load("next"), "") << "whoever has little room still goes on";
  std::filesystem::remove_all(folder);
}

TEST_F(WebRequestTest, WhatASpaceReadsLeavesRoomForOthersAndEndsWithTheVisit) {
  // The iterator's own descriptor is counted as well, but in both counts, so it cancels out in the
  // difference.
  const auto openFiles = [] {
    const std::filesystem::directory_iterator files("/proc/self/fd");
    return std::distance(begin(files), end(files));
  };
  // Nothing ever calls accept: the kernel completes connections up to the backlog by itself, so
  // the requests stay open without an answer. The port is left at zero for the system to choose,
  // and getsockname tells which it became.
  const int silent = socket(AF_INET, SOCK_STREAM, 0);  // takes connections, and says nothing
  sockaddr_in place{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
  socklen_t size = sizeof place;
  bind(silent, reinterpret_cast<sockaddr*>(&place), size);
  listen(silent, 1000);
  getsockname(silent, reinterpret_cast<sockaddr*>(&place), &size);
  const auto address = "http://127.0.0.1:" + std::to_string(ntohs(place.sin_port)) + "/";

  const auto before = openFiles();
  Space visit, next;
  const auto read = [](Space& space, const std::string& from, const char* method = "GET") {
    // Acting ends with this call while the request goes on, so the request has to remember by
    // itself which space it belongs to.
    const Acting as(Actor(Actor::Stranger, space));
    WebRequest request(method, from);
    request.Send();
    return request;
  };
  std::vector<WebRequest> reads;
  for (int i = 0; i < 500; ++i) reads.push_back(read(visit, address));
  WebRequest question = read(visit, address, "HEAD");
  // The program's own request has to get through although 501 of the space are still waiting.
  auto ofProgram = Sent("/");
  ofProgram.Await();
  EXPECT_EQ(ofProgram.Result(), WebResult::Success);
  // 500 reads with fewer than 250 new descriptors: part of them must be waiting for their turn
  // without a connection.
  EXPECT_LT(openFiles() - before, 250);

  visit.isLeft = true;
  const auto ofNext = read(next, server.Address() + "/");
  EXPECT_TRUE(Pump([&] {
    // Pump by itself runs only posted work, so whole frames are run here too. All 500 reads have
    // to end, those still waiting for a connection included.
    Frame::Run(0.01);
    return ofNext.IsDone() && std::ranges::all_of(reads, &WebRequest::IsDone);
  }));
  EXPECT_EQ(ofNext.Result(), WebResult::Success);
  EXPECT_EQ(reads.front().Result(), WebResult::ConnectionError);
  EXPECT_FALSE(question.IsDone()) << "the whole program would take it that the host has gone";
  question.Abort();
  close(silent);
}

TEST_F(WebRequestTest, LeavesNoSecretInTheConsole) {
  const CaughtLines lines;
  // What the handler throws becomes an answer with status 500. Its text goes to the console but
  // not to the client, whose error is just the status line.
  server.Answer("/fails",
                [](const HttpRequest&) -> HttpResponse { throw std::runtime_error("broken"); });
  WebRequest request("POST", server.Address() + "/fails?token=secret");
  request.SetHeader("Authorization", "secret");
  request.SetBody("secret");
  request.Send();
  request.Await();
  EXPECT_EQ(request.Error(), "HTTP/1.1 500 Internal Server Error");
  // The exact list proves that the query, the header and the body are all left out: of the address
  // only the path remains.
  EXPECT_THAT(lines.Texts(), testing::ElementsAre("POST /fails failed: broken"));
}

}  // namespace
}  // namespace engine
