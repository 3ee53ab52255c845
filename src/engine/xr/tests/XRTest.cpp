/*
 * Puts a simulated headset on a rig and checks what loaders, interactors and teleportation make of
 * it. The fixture leaves the headset unstarted, so each test calls PutOn before it checks
 * anything. Poses and buttons are set on the simulated devices and take effect in the frames that
 * follow.
 */
#include "engine/xr/tests/XRTest.h"

#include "engine/view/LineRenderer.h"

namespace engine {
namespace {

using ::testing::ElementsAre;

// The null loader and the unplugged one are passed over, and the spare behind the working one
// stays unused. A second PutOn must not add the devices again: head and two hands make 3.
TEST_F(XRTest, TheFirstLoaderThatWorksBringsTheDevices) {
  auto& absent = Assets::Make<SimulatedHeadset>("Absent");
  absent.isPluggedIn = false;
  manager.loaders = {nullptr, &absent, &headset, &Assets::Make<SimulatedHeadset>("Spare")};
  PutOn();
  PutOn();
  EXPECT_EQ(manager.ActiveLoader(), &headset);
  EXPECT_EQ(XRDevices::All().size(), 3u);
  EXPECT_EQ(XRDevices::At(XRNode::LeftHand), headset.left.Get());
  manager.DeinitializeLoader();
  EXPECT_EQ(XRDevices::At(XRNode::Head), nullptr);
}

TEST_F(XRTest, ARayEndsAtWhatItMeetsAndCarriesIt) {
  PutOn();
  auto& ray = Hand<XRRayInteractor>();
  auto& line = ray.Owner().Add<LineRenderer>();
  auto& visual = ray.Owner().Add<XRLineVisual>();
  auto& thing = Thing({0, 0, 2});
  auto& body = thing.Owner().Add<Rigidbody>();
  body.useGravity = false;
  world.Frames();
  EXPECT_TRUE(thing.IsHovered());
  // The ball's centre lies 2 ahead and its radius is 0.2, so the line ends at 1.8.
  EXPECT_THAT(line.points, ElementsAre(Vector3::zero, IsNear(Vector3{0, 0, 1.8f}, 0.01f)));

  Do(headset.right, "grip", 1);
  // Turned by 90 degrees about y, the hand points along x, so the ball held 2 ahead of it ends at
  // (2, 1, 0).
  headset.Place(headset.right, {0, 1, 0}, Quaternion::Euler(0, 90, 0));
  world.Frames(3);
  EXPECT_THAT(body.Position(), IsNear(Vector3{2, 1, 0}, 0.01f));
  EXPECT_TRUE(body.isKinematic);

  ray.SetEnabled(false);
  visual.SetEnabled(false);
  EXPECT_FALSE(thing.IsSelected() || thing.IsHovered() || body.isKinematic);
  EXPECT_TRUE(line.points.empty());
}

TEST_F(XRTest, AThingStaysHeldByTheOtherHandUntilItIsSwitchedOff) {
  PutOn();
  auto& left = Hand<XRDirectInteractor>(XRNode::LeftHand);
  Hand<XRDirectInteractor>();
  auto& further = Thing({0.28f, 0, 0});
  // Its surface is 0.02 from the rig's origin, that of the other ball 0.08, so this one is nearer.
  auto& thing = Thing({0, 0, 0.22f});
  Do(headset.left, "grip", 1);
  Do(headset.right, "grip", 1);
  Do(headset.right, "grip", 0);
  EXPECT_TRUE(thing.IsSelected());
  EXPECT_FALSE(further.IsHovered());
  thing.Owner().SetActive(false);
  world.Frames();
  EXPECT_FALSE(left.HasSelection()) << "a hand that is closed takes nothing new";
}

TEST_F(XRTest, ATeleportPutsTheFloorUnderTheHeadAtTheDestination) {
  PutOn();
  headset.Place(headset.head, {1, 1.7f, 0}, Quaternion::Euler(20, 30, 0));
  auto& provider = origin->Owner().Add<TeleportationProvider>();
  provider.QueueTeleportRequest(
      {{5, 1, 5}, Quaternion::Euler(0, 90, 0), 0, MatchOrientation::TargetUpAndForward});
  world.Frames();
  // The eye keeps its height above the floor, 1 + 1.7 = 2.7, while x and z become those of the
  // destination.
  EXPECT_THAT(Eye(), IsNear(Vector3{5, 2.7f, 5}, 0.001f));
  EXPECT_NEAR(origin->camera->GetTransform().Angles().y, 90, 0.1);
}

}  // namespace
}  // namespace engine
