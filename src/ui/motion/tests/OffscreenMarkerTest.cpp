/*
 * Moves a target about before a camera and checks where the marker that points to it comes to rest
 * and which events it raises. The fixture writes five events into one log of words, and reading
 * that log empties it, so a check sees just what came since the reading before.
 */
#include "ui/motion/OffscreenMarker.h"

#include "ui/motion/tests/MotionTest.h"

namespace zevrin::ui::motion {
namespace {

using namespace engine;

struct Marker : MotionTest {
  Marker() {
    marker.target = &target;
    Listen(marker.AppearedOnScreen, "seen");
    Listen(marker.DisappearedFromScreen, "gone");
    Listen(marker.OnLeftSide, "left");
    Listen(marker.OnRightSide, "right");
    Listen(marker.OnReached, "reached");
    // Comes last, so that the marker wakes with its target and its listeners already in place.
    marker.Owner().SetActive(true);
  }

  /// Where the marker comes to rest.
  Vector3 For(const Vector3& place) {
    target.SetPosition(place);
    world.Frames(20, 0.25);
    return marker.GetTransform().Position();
  }

  Camera& camera = MainCamera();
  Transform& target = Place({0, 0, 10});
  OffscreenMarker& marker = Asleep<OffscreenMarker>();
};

TEST_F(Marker, KeepsToTheLineOfSightOrToTheEdge) {
  // The edge lies at nine tenths of the half height at depth 1: 0.9 * tan 30° is about 0.52, and
  // the width follows from the aspect.
  const float top = 0.9f * std::tan(30 * kDegreesToRadians), side = top * camera.Aspect();
  // On the line of sight at depth 1: (-1, 2, 10) divided by 10 is (-0.1, 0.2, 1).
  EXPECT_THAT(For({-1, 2, 10}), IsAt(-0.1f, 0.2f, 1));
  EXPECT_EQ(Heard(), "seen left left ");
  EXPECT_THAT(For({0, 0, 200}), IsAt(0, 0, 2));
  EXPECT_EQ(Heard(), "right ");
  EXPECT_THAT(For({10, 0, 1}), IsAt(side, 0, 1));
  // A target behind the camera sends the marker to the lower edge. This move and the one before it
  // bring a single "gone " between them.
  EXPECT_THAT(For({3, 0, -10}), IsAt(side, -top, 1));
  EXPECT_EQ(Heard(), "gone ");
  marker.allowOffScreen = true;
  EXPECT_THAT(For({10, 0, 1}), IsAt(10, 0, 1));
}

TEST_F(Marker, TellsEverySecondFrameThatTheTargetIsReached) {
  target.SetPosition({0, 0, 0.9f});
  world.Frames(4);
  EXPECT_EQ(Heard(), "seen right reached reached ");
}

TEST_F(Marker, GoesAndComesWithItsTarget) {
  world.Frames();
  target.Owner().SetActive(false);
  world.Frames(3);
  EXPECT_FALSE(marker.Owner().IsActiveInHierarchy());
  target.Owner().SetActive(true);
  world.Frames(3);
  EXPECT_EQ(marker.GetTransform().Parent(), &camera.GetTransform());
  EXPECT_EQ(target.Children().size(), 1u);
  DestroyNow(&target.Owner());
  world.Frames(3);
  const std::string lost = "[OffscreenMarker] proxyTarget was destroyed";
  EXPECT_THAT(Warnings(),
              testing::ElementsAre("[OffscreenMarker] proxyTarget disabled", lost, lost));
}

TEST_F(Marker, WithoutATargetPointsToWhereItStood) {
  // No target is given, so the marker makes one where it stands and names it after its own object.
  const auto& flag = Place({1, 2, 3}, "Flag").Owner().Add<OffscreenMarker>();
  world.Frames(3);
  EXPECT_EQ(flag.target->Owner().name, "Flag_target");
  EXPECT_THAT(flag.target->Position(), IsAt(1, 2, 3));
}

}  // namespace
}  // namespace zevrin::ui::motion
