/*
 * Tries out FakeWeb, which answers web requests from set patterns instead of the network. Requests
 * are sent first and get their answers when posted work runs on the main thread, so the tests
 * decide when that happens by calling RunPosted. Timeouts follow FrameClock, which the tests move
 * by hand.
 */
#include "engine/web/FakeWeb.h"

#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "engine/loop/Clock.h"
#include "engine/loop/MainThread.h"
#include "engine/web/WebRequest.h"

namespace engine {
namespace {

WebRequest Sent(const std::string& method, const std::string& address) {
  WebRequest request(method, address);
  request.Send();
  return request;
}

TEST(FakeWeb, AnswersInTheNextFrameAndRemembersWhatWasAsked) {
  FakeWeb web;
  // Without a host the pattern fits any, and the query "?x=1" does not count. The next one has a
  // host but no method, so it fits a POST too.
  web.Answer("GET /profile", "Ada");
  web.Answer("https://shop.test/**", 404);
  WebRequest profile("GET", "https://api.test/profile?x=1");
  profile.SetHeader("Authorization", "Bearer t");
  profile.Send();
  const auto order = Sent("POST", "https://shop.test/orders/1");
  EXPECT_FALSE(profile.IsDone());
  MainThread::RunPosted();
  EXPECT_EQ(profile.Body(), "Ada");
  EXPECT_EQ(order.Error(), "HTTP/1.1 404 Not Found");
  ASSERT_EQ(web.Requests().size(), 2u);
  EXPECT_EQ(web.Requests()[0].headers.Get("Authorization"), "Bearer t");

  const CaughtLines lines;
  auto unknown = Sent("GET", "https://other.test/a?token=1");
  unknown.Await();
  EXPECT_EQ(unknown.Result(), WebResult::ConnectionError);
  // The logged address ends before the query, which keeps the token out of the log.
  EXPECT_THAT(lines.Texts(), testing::ElementsAre("No answer is set for GET https://other.test/a"));
}

TEST(FakeWeb, LetsRequestsWaitAndTimeOutByTheSetClock) {
  FakeWeb web;
  web.Answer("**", "late");
  web.paused = true;
  const auto patient = Sent("GET", "https://a.test/");
  WebRequest hasty("GET", "https://a.test/");
  hasty.SetTimeout(15);
  hasty.Send();
  // The steps add up: after 14 seconds the limit of 15 is not reached, and one more reaches it.
  FrameClock::BeginFrame(14);
  MainThread::RunPosted();
  EXPECT_FALSE(hasty.IsDone());
  FrameClock::BeginFrame(1);
  MainThread::RunPosted();
  EXPECT_EQ(hasty.Error(), "Timeout was reached");
  web.paused = false;
  MainThread::RunPosted();
  EXPECT_EQ(patient.Body(), "late");
}

}  // namespace
}  // namespace engine
