/*
 * Fixes the rules and the printed texts of small value types: entities and their metadata, frames,
 * channels, authority, vectors, connection settings and errors, stopwatches and random numbers.
 * Each test builds the values it needs. Many expectations are exact texts, so a change in wording,
 * spacing or number format fails here as surely as a change in a rule.
 */
#include <gmock/gmock.h>

#include "quellin/foundation/AuthorityType.h"
#include "quellin/foundation/Channel.h"
#include "quellin/foundation/Connection.h"
#include "quellin/foundation/ConnectionException.h"
#include "quellin/foundation/EntityMeta.h"
#include "quellin/foundation/HostAuthority.h"
#include "quellin/foundation/MessageTypes.h"
#include "quellin/foundation/Random.h"
#include "quellin/foundation/SimulationFrame.h"
#include "quellin/foundation/Stopwatch.h"
#include "quellin/foundation/TypeName.h"
#include "quellin/foundation/Vector3d.h"
#include "quellin/foundation/Vector4d.h"

namespace quellin {
namespace {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::ThrowsMessage;

TEST(Entity, ComparingAcrossKindsIsAMistake) {
  const Entity relative{5}, absolute{5, 0, Entity::Absolute};
  // The operator throws on mixed kinds, whereas Equals below answers false.
  EXPECT_THAT([&] { return absolute == relative; },
              ThrowsMessage<std::logic_error>("expected absolute entityID, got relative 5"));
  EXPECT_FALSE(absolute.Equals(relative));
  EXPECT_TRUE(relative == Entity{5});
  // With equal indexes the version decides, and it is 0 when left out.
  EXPECT_TRUE((relative < Entity{5, 1}));
  // Versions run from 0 to 15 and then start again.
  EXPECT_EQ((Entity{5, 15}.NextVersion()), 0);
  // The border lies at the top bit of 16: 0x7FFF lacks it, 0x8000 has it.
  EXPECT_FALSE(Entity{0x7FFF}.IsClientCreated());
  EXPECT_TRUE(Entity{0x8000}.IsClientCreated());
  // By hand: ((2166136261 * 16777619 ^ 1) * 16777619 ^ 2) * 16777619 ^ 0, in 32 bits.
  EXPECT_EQ((Entity{1, 2}.GetHashCode()), 0x22AE7A28u);
}

TEST(EntityMeta, ACreationStaysOneUntilTheEntityIsDestroyed) {
  using enum EntityOperation;
  // The second argument is the later operation and wins in the other cases here, but an update
  // must not hide that the entity is new.
  EXPECT_EQ(Merge(Create, Update), Create);
  EXPECT_EQ(Merge(Create, Destroy), Destroy);
  EXPECT_EQ(Merge(Update, Create), Create);
  EXPECT_EQ(Merge(Destroy, Update), Update);
}

TEST(Texts, AreThoseThatLogsAndPeopleKnow) {
  EntityWithMeta meta{.entityId = {12, 3}, .isOrphan = true, .lod = 2};
  // Without hasMeta the other fields are not shown.
  EXPECT_EQ(meta.ToString(), "-");
  meta.hasMeta = true;
  meta.operation = EntityOperation::Update;
  EXPECT_EQ(
      meta.ToString(),
      "(Update) EntityId: 12(3), HasStateAuthority: False, HasInputAuthority: False, IsOrphan: "
      "True, LOD: 2");
  meta.operation = EntityOperation::Destroy;
  meta.destroyReason = DestroyReason::QueryMoved;
  // A destroyed entity gives its reason right after the input authority, where an updated one goes
  // on with IsOrphan.
  EXPECT_THAT(meta.ToString(), HasSubstr("HasInputAuthority: False, DestroyReason: QueryMoved"));

  // The number in brackets is the low byte of the frame: 300 - 256 = 44, and -1 gives 255.
  EXPECT_EQ(AbsoluteSimulationFrame(300).ToString(), "[simframe 300 (44)]");
  EXPECT_EQ(AbsoluteSimulationFrame(-1).ToString(), "[simframe -1 (255)]");
  EXPECT_EQ(Channel::Default.ToString(), "Default[1]");
  // The round trip is twice the one-way latency, 2 * 40.
  EXPECT_EQ((Ping{.averageLatencyMs = 40, .isStable = true}.ToString()),
            "AverageRoundTripMs: 80, IsStable: True");
  EXPECT_EQ((Vector3d{1, -2.5, 1e9}.ToString()), "(1.00, -2.50, 1000000000.00)");
  // A reason without a name is printed as its number.
  EXPECT_EQ(TextOf(ConnectionCloseReason::RoomFull, ' ', ConnectionCloseReason{99}), "RoomFull 99");
  // Namespaces and the defaulted template arguments of the map are left out.
  EXPECT_EQ((TypeName<std::map<int, Entity>>()), "map<int, Entity>");
}

TEST(SimulationFrame, LastsSixteenMilliseconds) {
  EXPECT_EQ(FramesOfElapsedMilliseconds(33), 2);
  // Rounds towards zero: -17 / 16 gives -1, not -2.
  EXPECT_EQ(FramesOfElapsedMilliseconds(-17), -1);
}

TEST(AuthorityType, SubtractsWhatWasGivenAway) {
  using enum AuthorityType;
  EXPECT_EQ(Subtract(Full, State), Input);
  EXPECT_EQ(Subtract(Full, Full), None);
  EXPECT_EQ(Subtract(State, Input), State);
  // With nothing to subtract from, the second value is not checked, so even 7 passes; the same 7
  // throws when taken from Full. A bad first value throws even if None is subtracted.
  EXPECT_EQ(Subtract(None, AuthorityType{7}), None);
  EXPECT_THROW(Subtract(Full, AuthorityType{7}), std::invalid_argument);
  EXPECT_THROW(Subtract(AuthorityType{4}, None), std::invalid_argument);

  // None is no part of Full, it is contained in None. Transferring None from Full is allowed all
  // the same, so CanTransfer is more than a call of Contains.
  EXPECT_FALSE(Contains(Full, None));
  EXPECT_TRUE(Contains(None, None));
  EXPECT_FALSE(CanTransfer(Input, State));
  EXPECT_TRUE(CanTransfer(Full, None));
}

TEST(Channel, IsFoundByExactNameOrId) {
  EXPECT_EQ(Channel::GetAll().size(), 4u);
  EXPECT_EQ(Channel::GetByName("Fragmented Ordered").id, ChannelID::FragmentedOrdered);
  // The name needs its space; the Try form answers null where nothing matches.
  EXPECT_EQ(Channel::TryGetByName("FragmentedOrdered"), nullptr);
  // Compares addresses: a lookup gives the shared channel object itself, not a copy.
  EXPECT_EQ(&Channel::GetByID(ChannelID(2)), &Channel::Ordered);
  EXPECT_THAT([] { Channel::GetByID(ChannelID::Voice); },
              ThrowsMessage<std::invalid_argument>("Channel with id 0 does not exist."));
  EXPECT_TRUE(ChannelID(14).IsValid());
  EXPECT_FALSE(ChannelID::EndOfChannels.IsValid());
}

TEST(HostAuthority, NamesItsFeaturesAsServersTakeThem) {
  using enum HostAuthority;
  EXPECT_EQ(GetCommaSeparatedFeatures({}), "");
  EXPECT_EQ(GetCommaSeparatedFeatures(ValidateConnection), "validate-connection");
  EXPECT_EQ(GetCommaSeparatedFeatures(CreateEntities | ValidateConnection),
            "create-entities,validate-connection");
}

TEST(Vector3d, ComparesPlacesWithAToleranceAndLengthsWithAFloor) {
  const Vector3d nearly{1e-11, 0, 0};
  // The operator bears a distance of 1e-11, while Equals is exact.
  EXPECT_TRUE(nearly == Vector3d::zero);
  EXPECT_FALSE(nearly.Equals(Vector3d::zero));
  // A vector this short normalizes to zero instead of being blown up to length 1.
  EXPECT_TRUE((Vector3d{1e-6, 0, 0}.Normalized().Equals(Vector3d::zero)));
  EXPECT_TRUE((Vector3d{0, 0, 3}.Normalized().Equals(Vector3d::forward)));
  // Each component is held against the range by itself: this vector has length 3 and is still
  // within 2, but -2.1 is not.
  EXPECT_TRUE((Vector3d{1, -2, 2}.IsWithinRange(2)));
  EXPECT_FALSE((Vector3d{1, -2.1, 2}.IsWithinRange(2)));
  // A float ends near 3.4e38, so both Y and Z are too large; the error names the first of them.
  const Vector3d large{0, 1e39, 1e39};
  EXPECT_THAT([&] { large.ToCoreVector3(); },
              ThrowsMessage<std::overflow_error>(HasSubstr("component Y is overflowing")));
  // The dot product 8 over the squared length 4 gives the factor 2, and 2 * 2 = 4.
  EXPECT_EQ(Vector4d::Project({1, 2, 3, 4}, {0, 0, 0, 2}).w, 4);
}

TEST(ConnectionSettings, ATimeoutIsNeverNegative) {
  ConnectionSettings settings;
  EXPECT_EQ(settings.DisconnectTimeout(), 5s);
  // A negative timeout is raised to 0 rather than refused.
  settings.SetDisconnectTimeoutMilliseconds(-3);
  EXPECT_EQ(settings.DisconnectTimeoutMilliseconds(), 0);
  settings.SetDisconnectTimeout(1500ms);
  EXPECT_EQ(settings.DisconnectTimeoutMilliseconds(), 1500);
}

TEST(ConnectionException, TellsPeopleWhatHappened) {
  const auto inner = std::make_exception_ptr(std::runtime_error("a"));
  // The text of the cause comes first, then the exception's own.
  EXPECT_STREQ(ConnectionException("b", inner).what(), "a: b");

  const ConnectionTimeoutException timeout(5s, "no answer");
  EXPECT_STREQ(timeout.what(), "no answer, Timeout: 0:00:05");
  EXPECT_EQ(timeout.GetPrettyMessage().text, "Connection timed out after 0:00:05.");

  const ConnectionDeniedException full(ConnectionCloseReason::RoomFull);
  EXPECT_EQ(full.GetPrettyMessage().title, "Connection denied");
  EXPECT_EQ(full.GetPrettyMessage().text, "DenyReason: RoomFull, HasPayload: False");

  // Being kicked has its own title, unlike the general denial above, and a payload turns
  // HasPayload to True.
  const ConnectionDeniedException kicked(ConnectionCloseReason::KickedByHost, CustomPayload("bye"),
                                         "m");
  EXPECT_STREQ(kicked.what(), "m, DenyReason: KickedByHost, HasPayload: True");
  EXPECT_EQ(kicked.GetPrettyMessage().title, "Kicked by host");
}

TEST(Stopwatch, AddsUpItsRuns) {
  ConcurrentStopwatch stopwatch(std::make_unique<SystemStopwatch>());
  EXPECT_EQ(stopwatch.Elapsed(), 0ns) << "stands until it is started";
  stopwatch.Start();
  // Waits until the clock has visibly moved, so that the first run is not zero and the comparisons
  // below mean something.
  while (stopwatch.Elapsed() == 0ns) {
  }
  stopwatch.Stop();
  const auto first = stopwatch.Elapsed();
  EXPECT_EQ(stopwatch.Elapsed(), first);
  stopwatch.Start();
  while (stopwatch.Elapsed() == first) {
  }
  // Comes while the stopwatch is running, so Reset has to stop it as well as clear it.
  stopwatch.Reset();
  EXPECT_EQ(stopwatch.Elapsed(), 0ns);
}

TEST(Random, NormalDistributionHasItsMeanAndDeviation) {
  // The fixed seed makes each run draw the same numbers.
  SystemRandom random(std::mt19937_64(1));
  // A deviation of 0 gives exactly the mean.
  EXPECT_EQ(random.NextNormalDistribution(5, 0), 5);
  double sum = 0, squares = 0;
  constexpr int kDraws = 20000;
  for (int i = 0; i < kDraws; ++i) {
    const double value = random.NextNormalDistribution(10, 2);
    sum += value;
    squares += (value - 10) * (value - 10);
  }
  // The mean of 20000 draws with deviation 2 strays by about 2 / 141 = 0.014, so 0.1 leaves ample
  // room.
  EXPECT_NEAR(sum / kDraws, 10, 0.1);
  EXPECT_NEAR(std::sqrt(squares / kDraws), 2, 0.1);
}

}  // namespace
}  // namespace quellin
