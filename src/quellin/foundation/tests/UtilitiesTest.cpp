/*
 * Exercises small helpers one by one: errors that log themselves, continuations of tasks, failure
 * chains, bounds checks, tolerant comparison, versions, schema texts and hashes. Where a helper
 * reports through the log, an engine::CaughtLines object gathers the lines, so their number, order
 * and wording can be compared.
 */
#include <gmock/gmock.h>

#include "engine/core/CaughtLines.h"
#include "engine/loop/Clock.h"
#include "quellin/foundation/Bounds.h"
#include "quellin/foundation/ConnectionException.h"
#include "quellin/foundation/DiffingExtensions.h"
#include "quellin/foundation/Failures.h"
#include "quellin/foundation/HashCalc.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/QuellinError.h"
#include "quellin/foundation/SchemaAsset.h"
#include "quellin/foundation/SemVersion.h"
#include "quellin/foundation/Then.h"

namespace quellin {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::MatchesRegex;

constexpr float kInfinity = std::numeric_limits<float>::infinity();
constexpr float kNan = std::numeric_limits<float>::quiet_NaN();

enum class Kind { None, NotFound };
BOOST_DESCRIBE_ENUM(Kind, None, NotFound)

struct QuellinErrorTest : testing::Test {
  QuellinErrorTest() { Log::SetSettings({.watermark = ""}); }
  engine::CaughtLines lines;
};

TEST_F(QuellinErrorTest, LogsItselfWhenNobodyHasLooked) {
  engine::FrameClock::SetUtc(UtcTime());
  const auto dropAfter = [](double seconds) {
    const QuellinErrorOf<Kind> error(Kind::NotFound, "no such room",
                                     log::Error::RuntimeServerError);
    // Moves the clock on by this many seconds while the error is still alive. The error logs when
    // it dies at the end of the lambda, so this is the age it reports.
    engine::FrameClock::BeginFrame(seconds);
  };
  dropAfter(2);
  dropAfter(10);
  dropAfter(100);
  // An age of 2 seconds is left out, 10 is given in seconds, and 100 is rounded to 2 minutes.
  EXPECT_THAT(
      lines.Texts(),
      ElementsAre(
          "An unhandled error occurred:\nNotFound: no such room\nlogId=RuntimeServerError",
          MatchesRegex("An unhandled error occurred 10 seconds ago \\(at ..:..:..\\):\n.*"),
          MatchesRegex("An unhandled error occurred 2 minutes ago \\(at ..:..:..\\):\n.*")));
}

TEST_F(QuellinErrorTest, EveryLookCounts) {
  // Gives a fresh error that dies at the end of the statement using it, so each kind of look is
  // tried by itself. Comparing, reading the message, turning into text and ignoring must each keep
  // it from logging.
  const auto make = [] {
    return std::make_shared<QuellinErrorOf<Kind>>(Kind::NotFound, log::Error::CodeGenError);
  };
  EXPECT_TRUE(*make() == Kind::NotFound);
  EXPECT_TRUE(*make() != Kind::None);
  EXPECT_TRUE(*make() == *make());
  EXPECT_EQ(make()->Message(), "");
  EXPECT_EQ(make()->ToString(), "NotFound");
  EXPECT_EQ(QuellinError(log::Error::RuntimeNotLoggedIn).ToString(),
            "QuellinError: Operation failed because the user is not logged in.");
  make()->Ignore();
  EXPECT_THAT(lines.Texts(), IsEmpty());
}

struct ThenTest : testing::Test {
  engine::TaskSource<int> source;
  std::vector<std::string> steps;
};

TEST_F(ThenTest, ContinuesWithThePostedWork) {
  const auto doubled =
      Then(source.Get(), [](const engine::Task<int>& task) { return 2 * task.Result(); });
  const auto noted = Then(source.Get(), [&] { steps.push_back("done"); });
  source.Succeed(21);
  // Success merely posts the continuation; it runs when the main thread works off what was posted.
  EXPECT_FALSE(doubled.IsDone());
  engine::MainThread::RunPosted();
  EXPECT_EQ(doubled.Result(), 42);
  EXPECT_TRUE(noted.IsDone());
  EXPECT_THAT(steps, ElementsAre("done"));
}

TEST_F(ThenTest, RunsOnlyForTheWantedOutcome) {
  const auto note = [&](const char* text) { return [this, text] { steps.push_back(text); }; };
  const auto onFailure = Then(source.Get(), note("on failure"), ContinueWhen::OnlyOnFaulted);
  const auto unlessCancelled =
      Then(source.Get(), note("unless cancelled"), ContinueWhen::NotOnCanceled);
  engine::CancelSource cancel;
  const auto cancelled =
      Then(source.Get(), note("cancelled"), ContinueWhen::Always, cancel.Token());
  // Cancelling the token settles the continuation at once, with no posted work run, and the later
  // success must not start it.
  cancel.Cancel();
  EXPECT_EQ(cancelled.Status(), engine::TaskStatus::Cancelled);
  source.Succeed(1);
  engine::MainThread::RunPosted();
  EXPECT_THAT(steps, ElementsAre("unless cancelled"));
  // A continuation whose outcome did not come about ends as cancelled, so nobody waits for it
  // forever.
  EXPECT_EQ(onFailure.Status(), engine::TaskStatus::Cancelled);
}

TEST(Failures, FindsACancellationInWhatCausedAFailure) {
  const auto cancelled = std::make_exception_ptr(engine::Cancelled());
  // The cancellation lies two causes deep, lost, then closed, then cancelled, so looking at the
  // outermost exception or its direct cause would not find it.
  const ConnectionException lost(
      "lost", std::make_exception_ptr(ConnectionClosedException("closed", cancelled)));
  EXPECT_TRUE(WasCanceled(std::make_exception_ptr(lost)));
  EXPECT_FALSE(WasCanceled(std::make_exception_ptr(ConnectionException("lost"))));
  // A null exception pointer counts as not cancelled.
  EXPECT_FALSE(WasCanceled({}));
}

TEST(Bounds, ChecksWithAToleranceAndRepairsPositions) {
  Log::SetSettings({.watermark = ""});
  const auto logger = Log::GetLogger<Kind>();
  const engine::CaughtLines lines;
  // Exceeding the limit by 0.0005 is borne and so is NaN on the next line, while exceeding it by
  // 0.01 is logged. The unsigned 3 above 2 is logged as well.
  bounds::Check(10.0005f, 0.f, 10.f, "x", logger);
  bounds::Check(kNan, 0.f, 10.f, "x", logger);
  bounds::Check(10.01f, 0.f, 10.f, "x", logger);
  bounds::Check(3u, 0u, 2u, "y", logger);
  engine::Vector3 position{kNan, kInfinity, 1};
  // NaN becomes 0, infinity the largest float, and the finite 1 stays. The second call finds the
  // position repaired and adds no line, hence a single one at the end.
  bounds::CheckPositionForNanAndInfinity(position, logger);
  EXPECT_EQ(position, (engine::Vector3{0, std::numeric_limits<float>::max(), 1}));
  bounds::CheckPositionForNanAndInfinity(position, logger);
  EXPECT_THAT(
      lines.Texts(),
      ElementsAre(
          "Variable out of bounds.\nname=x allowed=[0, 10] actual=10.01 logId=BoundsVariable",
          HasSubstr("name=y allowed=[0, 2] actual=3"), HasSubstr("logId=BoundsPositionInvalid")));
  // With crossed limits the last argument wins: the result is 8, not 10.
  EXPECT_EQ(bounds::Clamp(5, 10, 8), 8);
}

TEST(DiffersFrom, BearsAThousandth) {
  EXPECT_FALSE(DiffersFrom(1.0f, 1.0005f));
  EXPECT_TRUE(DiffersFrom(1.0f, 1.002f));
  // A difference of a thousandth itself is still borne.
  EXPECT_FALSE(DiffersFrom(0.0f, 0.001f));
  // NaN against zero counts as no difference, and so does infinity against itself, where a
  // subtraction would give NaN too.
  EXPECT_FALSE(DiffersFrom(kNan, 0.0f));
  EXPECT_FALSE(DiffersFrom(kInfinity, kInfinity));
  // These two describe the same rotation, yet they differ, since the components are compared and
  // not the rotations.
  EXPECT_TRUE(DiffersFrom(engine::Quaternion{0, 0, 0, 1}, engine::Quaternion{0, 0, 0, -1}));
}

TEST(SemVersion, ReadsLeniently) {
  EXPECT_EQ(SemVersion::Parse("1.2.3-rc.1+b5").ToString(), "1.2.3-rc.1+b5");
  // Missing numbers become 0, while a fourth number or letters straight after the third are
  // dropped.
  EXPECT_EQ(SemVersion::Parse("1").ToString(), "1.0.0");
  EXPECT_EQ(SemVersion::Parse("1.2.3.4").ToString(), "1.2.3");
  EXPECT_EQ(SemVersion::Parse("1.2.3abc").ToString(), "1.2.3");
  // Leniency ends at a dot with no number after it, a leading letter, or a number too large for 32
  // bits.
  for (const auto* bad : {"1.", "v0.0.0", "", "99999999999"}) {
    EXPECT_FALSE(SemVersion::TryParse(bad)) << bad;
  }
  EXPECT_THAT([] { SemVersion::Parse("v1"); },
              testing::ThrowsMessage<std::invalid_argument>("v1 is not valid Semantic Version"));
}

TEST(SemVersion, OrdersReleasesAboveTheirPrereleases) {
  // Each entry is compared with its neighbour. Numbers in a prerelease rank below words and
  // compare as numbers, so beta.2 comes before beta.11, just as 2.0.0 comes before 10.0.0.
  const char* ascending[] = {"1.0.0-alpha",  "1.0.0-alpha.1", "1.0.0-alpha.beta", "1.0.0-beta",
                             "1.0.0-beta.2", "1.0.0-beta.11", "1.0.0-rc.1",       "1.0.0",
                             "2.0.0",        "10.0.0"};
  for (std::size_t i = 1; i < std::size(ascending); ++i) {
    const auto lower = SemVersion::Parse(ascending[i - 1]),
               higher = SemVersion::Parse(ascending[i]);
    EXPECT_TRUE(lower < higher && higher > lower) << ascending[i];
  }
  // Build metadata after the plus sign has no say in equality.
  EXPECT_EQ(SemVersion::Parse("1.0.0+a"), SemVersion::Parse("1.0.0+b"));
}

TEST(SchemaAsset, DerivesTexts) {
  // 5 is 101 in binary, filled up with 29 zeros to 32 digits.
  EXPECT_EQ(SyncedComponent{.fieldMasks = 5}.FieldMasksString(), std::string(29, '0') + "101");
  EXPECT_EQ(
      (CommandDescription{.parametersInfo = {{.type = "Int32"}, {.type = "String"}}}.Signature()),
      "(Int32String)");
  EXPECT_LT(SchemaAsset{.identifier = "a"}, SchemaAsset{.identifier = "b"});
}

TEST(HashCalc, GivesDigitsForAnyTextButTheEmptyOne) {
  // The digest's 20 bytes are written as 40 lower-case hexadecimal digits.
  EXPECT_EQ(HashCalc::SHA1Hash("abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
  EXPECT_EQ(HashCalc::SHA1Hash(""), "");
}

}  // namespace
}  // namespace quellin
