/*
 * Checks that CommonClock works out the time from the Date header of a few answers, even of a 404,
 * and gives up when there is none.
 */
#include "session/CommonClock.h"

#include <gtest/gtest.h>

#include "engine/loop/Clock.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/DateFormat.h"
#include "engine/web/FakeWeb.h"

namespace zevrin::session {
namespace {

using namespace engine;
using namespace std::chrono_literals;

TEST(CommonClock, FewQuestionsTellTheTimeToATwentiethOfASecond) {
  FakeWeb web;
  TestWorld world;
  FrameClock::SetUtc(std::chrono::sys_days(std::chrono::May / 6 / 2030));
  const auto truth = [] { return DateTime(Clock::Utc()) + TimeSpan(1234567ms); };
  // The header has whole seconds, so one answer leaves up to a second open. Halving that five
  // times gives 1/32, about 0.03, which is within the limit below.
  web.Answer("HEAD /", [=](const HttpRequest&) {
    HttpResponse answer(404);
    answer.headers.Add("Date", FormatDate(truth(), "ddd, dd MMM yyyy HH:mm:ss 'GMT'"));
    return answer;
  });
  // Asking twice must not double the questions: both calls share the limit of seven.
  CommonClock::Sharpen().Forget();
  CommonClock::Sharpen().Forget();
  world.Seconds(12);
  const std::chrono::duration<double> ahead = CommonClock::Now() - truth();
  EXPECT_GE(ahead.count(), 0);
  EXPECT_LE(ahead.count(), 0.05);
  EXPECT_LE(web.Requests().size(), 7u);
}

TEST(CommonClock, AsksNoFurtherWhereNobodyTellsTheTime) {
  FakeWeb web;
  TestWorld world;
  CommonClock::Sharpen().Forget();
  world.Seconds(12);
  EXPECT_EQ(web.Requests().size(), 1u);
}

}  // namespace
}  // namespace zevrin::session
