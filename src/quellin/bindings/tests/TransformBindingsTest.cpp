/*
 * Checks what transform bindings do with the samples they keep when the frame of reference
 * changes, be it through a shifted origin or another parent. The fixture binds members of one
 * avatar with default interpolation. BindMoving fills a position binding's interpolator by hand,
 * so that the tests can work out where samples, virtual samples, last value and velocity must end
 * up.
 */
#include "quellin/bindings/TransformBindings.h"

#include <gmock/gmock.h>

#include "engine/testing/TestWorld.h"
#include "quellin/bindings/tests/Avatar.h"

namespace quellin::bindings {
namespace {

using engine::Matrix4x4, engine::Quaternion, engine::Vector3;
using interpolation::InterpolationSettings;
using testing::ElementsAre;

struct TransformBindingsTest : testing::Test {
  template <class Bound>
  Bound& Bind(const Descriptor& member) {
    BindingSettings settings;
    settings.interpolationSettings = &InterpolationSettings::CreateDefault();
    // The cast is unchecked, so Bound has to be the binding class that the member's descriptor
    // makes.
    return static_cast<Bound&>(avatar.Bind(member, settings));
  }

  /// With samples at (1, 0, 0), (2, 0, 0) and (3, 0, 0), and virtual ones up to the last.
  PositionBinding& BindMoving() {
    auto& binding = Bind<PositionBinding>(Position());
    auto& interpolator = binding.interpolator;
    for (const float x : {1, 2, 3}) interpolator.AppendSample({x, 0, 0}, false, true, x, x);
    interpolator.buffer.virtualSamples = {{{1.5f, 0, 0}, false, 1.5}, {{3, 0, 0}, false, 3}};
    interpolator.lastInterpolatedValue = {1.5f, 0, 0};
    interpolator.smoothing.SetCurrentVelocity({1, 0, 0});
    return binding;
  }

  engine::TestWorld world;
  Avatar& avatar = world.Add<Avatar>("Avatar");
};

std::vector<Vector3> ValuesOf(const PositionBinding& binding) {
  std::vector<Vector3> values;
  for (const auto& sample : binding.interpolator.buffer) values.push_back(sample.value);
  return values;
}

TEST_F(TransformBindingsTest, ReceivedPositionsCountFromThisClientsOrigin) {
  auto& binding = Bind<PositionBinding>(Position());
  Record record(0);
  record.Fields()[0] = {Vector3{1, 2, 3}, 60};
  binding.ReceiveComponentData(record, 60, {100, 0, 0});
  EXPECT_EQ(binding.interpolator.GetLastSample()->value, (Vector3{101, 2, 3}));
  // With a parent the position counts from that parent, so the origin's offset is left out.
  avatar.hasParent = true;
  binding.ReceiveComponentData(record, 60, {100, 0, 0});
  EXPECT_EQ(binding.interpolator.GetLastSample()->value, (Vector3{1, 2, 3}));
}

TEST_F(TransformBindingsTest, AShiftedOriginMovesAllThatIsKept) {
  auto& binding = BindMoving();
  binding.ShiftSamples({10, 0, 0});
  EXPECT_THAT(ValuesOf(binding),
              ElementsAre(Vector3{-9, 0, 0}, Vector3{-8, 0, 0}, Vector3{-7, 0, 0}));
  EXPECT_EQ(binding.interpolator.buffer.virtualSamples->second.value, (Vector3{-7, 0, 0}));
  EXPECT_EQ(binding.interpolator.lastInterpolatedValue, (Vector3{-8.5f, 0, 0}));
  // A velocity is a difference of positions, in which a shift cancels out.
  EXPECT_EQ(binding.interpolator.smoothing.CurrentVelocity(), (Vector3{1, 0, 0}));
}

TEST_F(TransformBindingsTest, AnotherParentMovesAllButWhatAlreadyCountsFromIt) {
  // Doubles x and adds 5 to y, so (1, 0, 0) becomes (2, 5, 0).
  const auto intoParent = Matrix4x4::Place({0, 5, 0}, Quaternion::identity, Vector3{2, 1, 1});
  auto& received = BindMoving();
  // With false the newest sample stays as it is, since it already counts from the new parent, and
  // so does the virtual sample that equals it. The velocity is scaled to 2 but does not take on
  // the 5, being a direction and not a place.
  received.TransformSamples(intoParent, false);
  EXPECT_THAT(ValuesOf(received),
              ElementsAre(Vector3{2, 5, 0}, Vector3{4, 5, 0}, Vector3{3, 0, 0}));
  const auto& [first, second] = *received.interpolator.buffer.virtualSamples;
  EXPECT_EQ(first.value, (Vector3{3, 5, 0}));
  EXPECT_EQ(second.value, (Vector3{3, 0, 0}));
  EXPECT_EQ(received.interpolator.smoothing.CurrentVelocity(), (Vector3{2, 0, 0}));

  auto& sent = BindMoving();
  // With true the newest sample still counts from the old parent and moves with the rest: 3
  // becomes 6.
  sent.TransformSamples(intoParent, true);
  EXPECT_EQ(ValuesOf(sent).back(), (Vector3{6, 5, 0}));

  auto& turned = Bind<RotationBinding>(Rotation());
  const Quaternion quarter = Quaternion::Euler(0, 90, 0);
  turned.interpolator.AppendSample(quarter, false, true, 1, 1);
  turned.RotateSamples(quarter, true);
  EXPECT_TRUE(Same(turned.interpolator.GetLastSample()->value, Quaternion::Euler(0, 180, 0)));

  auto& empty = Bind<ScaleBinding>(Scale());
  // Leaving out the newest sample must also work where there is none.
  empty.ScaleSamples({2, 1, 1}, false);
  EXPECT_EQ(empty.interpolator.buffer.Count(), 0);
}

TEST_F(TransformBindingsTest, AnotherParentHasThePlaceSentAgain) {
  auto& binding = Bind<PositionBinding>(Position());
  // An interpolated binding has nothing to report until it has taken a sample.
  binding.SampleValue(1);
  EXPECT_TRUE(binding.IsDirty(60).isDirty);
  binding.OnConnectedEntityChanged();
  // The place is the same and has been reported above, so IsDirty alone would say no. The change
  // of entity has to make the binding both ready and dirty again.
  EXPECT_TRUE(binding.IsReadyToSample(0));
  EXPECT_TRUE(binding.IsDirty(60).isDirty);
}

}  // namespace
}  // namespace quellin::bindings
