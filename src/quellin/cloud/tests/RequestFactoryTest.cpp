/*
 * Checks how a request reaches the cloud and what comes back, against the local cloud of
 * CloudWorld. A RequestFactory sends over its WebSocket while that is usable and over HTTPS
 * otherwise, holds back requests that come too early, and turns refusals into RequestExceptions.
 * The tests let time pass through the world, so timeouts, cooldowns and reconnecting can be
 * followed step by step. One test drives a WebSocketManager directly, without a factory around it.
 */
#include "quellin/cloud/RequestFactory.h"

#include <gmock/gmock.h>

#include "engine/web/FakeWeb.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/cloud/tests/CloudWorld.h"

namespace quellin::cloud {
namespace {

using engine::HttpRequest;
using engine::HttpResponse;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

// Turns the exception that Result() throws into a value that can be compared. A task that succeeds
// gives status 0, which equals none of the expected status codes. Other exceptions, such as one
// for a cancelled task, are not caught here.
RequestException FailureOf(const engine::Task<std::string>& task) {
  try {
    task.Result();
  } catch (const RequestException& error) {
    return error;
  }
  return {0, "it did not fail"};
}

struct RequestFactoryTest : testing::Test {
  RequestFactoryTest() {
    // Tells by which way it was asked.
    world.cloud.Answer("/way", [](const HttpRequest& request) {
      // Only a request over HTTPS carries the runtime key in its own headers, so a missing key
      // reveals the WebSocket.
      return request.headers.Get("X-Quellin-Runtime-Key").empty() ? "socket" : "https";
    });
  }

  // Waits until the factory is ready, which does not promise an open WebSocket: where sockets are
  // not admitted it becomes ready too and uses HTTPS.
  std::shared_ptr<RequestFactory> Connected() {
    auto factory = std::make_shared<RequestFactory>(world.settings, true);
    EXPECT_TRUE(world.Live([&] { return factory->IsReady(); }));
    return factory;
  }

  CloudWorld world;
};

TEST_F(RequestFactoryTest, AsksOverTheWebSocketWithTheSessionOfTheCaller) {
  std::string asked;
  world.cloud.Answer("PATCH /echo", [&](const HttpRequest& request) {
    asked = TextOf(request.address, " ", request.headers.Get(SessionTokenHeader));
    return request.body;
  });
  const auto factory = Connected();
  factory->throttle.requestInterval = 0;
  // An empty body and no body differ: "" arrives as it is, while a missing one arrives as "{}".
  // The line break shows that a body of several lines is not cut.
  const std::pair<std::optional<std::string>, const char*> bodies[] = {
      {"two\nlines", "two\nlines"}, {"", ""}, {std::nullopt, "{}"}};
  for (const auto& [body, arrived] : bodies) {
    const auto answer = world.Ended(factory->SendRequest({.method = "PATCH",
                                                          .basePath = "/echo",
                                                          .pathParams = "?a=1",
                                                          .body = body,
                                                          .sessionToken = "token"}));
    EXPECT_EQ(answer.Result(), arrived);
    EXPECT_EQ(asked, "/echo?a=1 token");
  }
}

TEST_F(RequestFactoryTest, GoesOverHttpsWithoutAWebSocketAndWhereItIsBlocked) {
  const Request way{.method = "POST", .basePath = "/way"};
  EXPECT_EQ(world.Ended(Connected()->SendRequest(way)).Result(), "socket");

  const auto plain = std::make_shared<RequestFactory>(world.settings, false);
  EXPECT_TRUE(plain->IsReady());
  EXPECT_EQ(world.Ended(plain->SendRequest(way)).Result(), "https");

  world.cloud.AdmitSockets(false);
  const auto blocked = Connected();
  EXPECT_EQ(world.Ended(blocked->SendRequest(way)).Result(), "https");

  world.cloud.AdmitSockets(true);
  bool isConnected = false;
  blocked->OnWebSocketEvent().Add(
      [&](WebSocketEvent event, auto&) { isConnected = event == WebSocketEvent::Connected; });
  // The blocked factory goes on trying in the background. After this pause it connects by itself,
  // and the same factory then changes from HTTPS to the WebSocket.
  world.Seconds(10);
  ASSERT_TRUE(world.Live([&] { return isConnected; }));
  EXPECT_EQ(world.Ended(blocked->SendRequest(way)).Result(), "socket");
}

TEST_F(RequestFactoryTest, ATooEarlyRequestIsRefusedButReadingGivesTheLastAnswer) {
  int count = 0;
  // The count rises only when the cloud is really asked, so a number that comes twice is a stored
  // answer.
  world.cloud.Answer("/count", [&](auto&) { return std::to_string(++count); });
  const auto factory = Connected();
  const auto send = [&](const char* method, const char* params = "") {
    return world.Ended(factory->SendRequest(
        {.name = "Counting", .method = method, .basePath = "/count", .pathParams = params}));
  };
  EXPECT_EQ(send("GET").Result(), "1");
  EXPECT_EQ(send("GET", "?other").Result(), "2") << "another request";
  // Too early, but reading may be answered with what was stored for this path with its parameters:
  // 1, and not the 2 that belongs to "?other".
  EXPECT_EQ(send("GET").Result(), "1") << "the last answer of the whole path";
  // The stored answer belongs to the session that fetched it. A caller with another token is
  // refused instead of being given it, and the cloud is not asked, which is why the next POST
  // yields 3.
  const Request ofAnother{.method = "GET", .basePath = "/count", .sessionToken = "another"};
  EXPECT_EQ(FailureOf(world.Ended(factory->SendRequest(ofAnother))).errorCode,
            ErrorCode::TooManyRequests);
  EXPECT_EQ(send("POST").Result(), "3");
  // A second POST is not answered from the store, since it would change something; it fails, and
  // the request's name appears in the message.
  const auto refused = FailureOf(send("POST"));
  EXPECT_EQ(refused.errorCode, ErrorCode::TooManyRequests);
  EXPECT_EQ(refused.userMessage, "Too many 'Counting' requests. Please try again in a moment.");
  // After the cooldown of this path and method the same request goes through again, and the count
  // moves on from 3 to 4.
  world.Ended(factory->WaitForCooldown("/count", "POST")).Result();
  EXPECT_EQ(send("POST").Result(), "4");
}

TEST_F(RequestFactoryTest, TellsWhyTheCloudRefused) {
  struct Case {
    HttpResponse answer;
    ErrorCode code;
    std::string message;
  };
  // A known code decides the message, and the hint is passed over. With an unknown or unreadable
  // code the hint is used, and without a hint, or where the body is no JSON at all, the text is
  // made from the status.
  const Case cases[] = {
      {{404, R"({"error_code": "ERR_ROOMS_NOT_FOUND", "hint": "gone"})"},
       ErrorCode::RoomsNotFound,
       "Room not found. Please refresh room list."},
      {{500, R"({"error_code": "ERR_NEW", "hint": "patience"})"}, ErrorCode::Unknown, "patience"},
      {{500, R"({"error_code": {}, "hint": "patience"})"}, ErrorCode::Unknown, "patience"},
      {{503, "{}"}, ErrorCode::Unknown, "Request failure, StatusCode: ServiceUnavailable (503)"},
      {{502, "<html>"}, ErrorCode::Unknown, "Request failure, StatusCode: BadGateway (502)"},
  };
  const auto factory = Connected();
  // Every case asks the same path, so the pause between requests has to be off.
  factory->throttle.requestInterval = 0;
  for (const auto& [answer, code, message] : cases) {
    world.cloud.Answer("/refused", [answer = answer](auto&) { return answer; });
    const auto failure =
        FailureOf(world.Ended(factory->SendRequest({.method = "GET", .basePath = "/refused"})));
    EXPECT_EQ(failure.httpStatusCode, answer.status);
    EXPECT_EQ(failure.errorCode, code) << message;
    EXPECT_EQ(failure.what(), message);
  }
}

TEST_F(RequestFactoryTest, ARequestEndsOnceWhateverBecomesOfTheWebSocket) {
  world.cloud.Answer("/silence/secret", [](auto&) { return HttpResponse::HangUp(); });
  const auto factory = Connected();
  factory->throttle.requestInterval = 0;
  const Request silence{.method = "POST", .basePath = "/silence", .pathParams = "/secret"};

  const auto unanswered = factory->SendRequest(silence);
  // The limit lies between 14 and 15.1 seconds: the request is still open at the first check and
  // has failed with 408 at the second.
  world.Seconds(14);
  EXPECT_FALSE(unanswered.IsDone());
  world.Seconds(1.1);
  EXPECT_EQ(FailureOf(unanswered).httpStatusCode, 408);

  const Request way{.method = "POST", .basePath = "/way"};
  // One unanswered request is enough to distrust the WebSocket, so the next goes over HTTPS
  // although the socket was never closed.
  EXPECT_EQ(world.Ended(factory->SendRequest(way)).Result(), "https") << "nobody is heard there";
  bool isHeard = false;
  factory->Pushes("/news").Add([&](auto&) { isHeard = true; });
  // Anything that arrives over the socket proves that it is alive. Once the push has been heard,
  // requests take that way again.
  world.cloud.Push("/news", "{}");
  ASSERT_TRUE(world.Live([&] { return isHeard; }));
  EXPECT_EQ(world.Ended(factory->SendRequest(way)).Result(), "socket");

  world.cloud.CloseConnections("");
  ASSERT_TRUE(world.Live([&] { return !factory->IsReady(); }));
  // Between the loss and the new connection a request ends with 503.
  EXPECT_EQ(FailureOf(factory->SendRequest(silence)).httpStatusCode, 503);
  ASSERT_TRUE(world.Live([&] { return factory->IsReady(); })) << "it connects again";

  const auto abandoned = factory->SendRequest(silence);
  // Dispose() has to end what is still under way, or whoever awaits the task would wait forever.
  // It is cancelled, not failed.
  factory->Dispose();
  EXPECT_EQ(abandoned.Status(), engine::TaskStatus::Cancelled);
  // "secret" was part of the pathParams of requests that failed in several ways; none of the
  // logged lines may repeat it.
  EXPECT_THAT(world.lines.Texts(), Not(Contains(HasSubstr("secret"))));
}

TEST_F(RequestFactoryTest, HearsWhatTheCloudSaysUnasked) {
  std::vector<std::string> heard;
  const auto factory = Connected();
  factory->Pushes("/connection/closed").Add([&](const std::string& body) {
    heard.push_back(body);
  });
  factory->OnWebSocketEvent().Add([&](WebSocketEvent event, const std::string& text) {
    if (event == WebSocketEvent::Disconnected) heard.push_back(text);
  });
  world.cloud.CloseConnections("maintenance");
  // Two things are expected in this order: first the push in which the cloud gives its reason,
  // then the event that the connection is lost.
  ASSERT_TRUE(world.Live([&] { return heard.size() == 2; }));
  EXPECT_THAT(heard, ElementsAre("maintenance", "WebSocket connection was lost."));
}

TEST_F(RequestFactoryTest, GivesUpWhenTheCloudDoesNotKnowTheProject) {
  world.cloud.AdmitSockets(false);
  world.cloud.Answer("/validate",
                     [](auto&) { return zevrin::local::CloudError(404, "ERR_PROJECT_NOT_FOUND"); });
  std::vector<WebSocketEvent> events;
  const auto factory = std::make_shared<RequestFactory>(world.settings, true);
  factory->OnWebSocketEvent().Add([&](WebSocketEvent event, auto&) { events.push_back(event); });
  ASSERT_TRUE(world.Live([&] { return !events.empty(); }));
  // Three times the pause after which a blocked factory connected above. No second event within it
  // shows that an unknown project ends the attempts.
  world.Seconds(30);
  EXPECT_THAT(events, ElementsAre(WebSocketEvent::ParametersNotValid));
}

TEST_F(RequestFactoryTest, WithoutARuntimeKeyNothingIsSent) {
  const engine::FakeWeb web;
  // Has to be emptied before the factory is made, since the factory is given these settings.
  world.settings.runtimeKey = "";
  const auto factory = std::make_shared<RequestFactory>(world.settings, true);
  const auto task = factory->SendRequest({.method = "GET", .basePath = "/rooms"});
  EXPECT_EQ(FailureOf(task).httpStatusCode, 503);
  // The task must fail, and the fake web must not have seen any request, not even one that tries
  // to connect.
  EXPECT_THAT(web.Requests(), ElementsAre());
}

TEST_F(RequestFactoryTest, SendsHeadersOfTheCallerOnBothWays) {
  world.cloud.Answer("/echo",
                     [](const HttpRequest& request) { return request.headers.Get("X-A"); });
  const Request echo{.method = "POST", .basePath = "/echo", .headers = {{"X-A", "b"}}};
  // The first factory uses the WebSocket and the second has none, so the header has to survive
  // both ways of sending.
  for (const auto& factory :
       {Connected(), std::make_shared<RequestFactory>(world.settings, false)}) {
    EXPECT_EQ(world.Ended(factory->SendRequest(echo)).Result(), "b");
  }
}

TEST_F(RequestFactoryTest, TheWebSocketCanBeClosedAndOpenedAgain) {
  const auto socket =
      std::make_shared<WebSocketManager>(world.settings, std::make_shared<RequestIdSource>());
  std::vector<WebSocketEvent> events;
  std::string heard;
  socket->OnEvent.Add([&](WebSocketEvent event, auto&) { events.push_back(event); });
  socket->OnReceive.Add([&](const std::string& body) { heard = body; });
  const auto connect = [&] {
    socket->Connect();
    ASSERT_TRUE(world.Live([&] { return socket->IsConnected(); }));
  };
  connect();
  socket->Disconnect();
  // Longer than the ten seconds given to a blocked factory above: a connection that was closed on
  // purpose is not opened again by itself.
  world.Seconds(11);
  EXPECT_FALSE(socket->IsConnected());
  connect();
  // This time Connect() follows at once, so what is left of the old connection must not disturb
  // the new one.
  socket->Disconnect();
  connect();

  world.Ended(socket->SendRequest({.method = "GET", .basePath = "/way"})).Result();
  // A push without a path is delivered through OnReceive.
  world.cloud.Push("", "to all");
  EXPECT_TRUE(world.Live([&] { return heard == "to all"; }));
  using enum WebSocketEvent;
  // Each Connect() and Disconnect() is told exactly once, in the order of the calls, also where
  // they follow each other closely.
  EXPECT_THAT(events, ElementsAre(Connected, Disconnected, Connected, Disconnected, Connected));
  socket->Dispose();
}

}  // namespace
}  // namespace quellin::cloud
