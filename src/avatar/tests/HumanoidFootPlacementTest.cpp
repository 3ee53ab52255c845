/*
 * Stands the figure on boxes and ramps and measures where its feet and body come to rest. The
 * fixture adds the component to the inactive model, then wakes the figure and reports it as
 * grounded, since messages turn the placement on and off. The tests let seconds pass before they
 * measure, because feet and body need time to settle. The last two tests look at the switching
 * itself and at a model that isn't human.
 */
#include "avatar/HumanoidFootPlacement.h"

#include "avatar/tests/FigureTest.h"

namespace zevrin::avatar {
namespace {

using ::testing::ElementsAre;

struct HumanoidFootPlacementTest : FigureTest {
  HumanoidFootPlacementTest() {
    placement = &model->Add<HumanoidFootPlacement>();
    placement->collisionMask = LayerMask::all;
    figure->SetActive(true);
    model->Send("OnGrounded", {true});
  }
  // The foot bone lies above the sole, so the tests compare this height with one taken at the
  // start and not with the ground.
  float FootHeight(const char* side) const {
    return animator->Bone(std::string(side) + "Foot")->Position().y;
  }

  Ref<HumanoidFootPlacement> placement;
};

TEST_F(HumanoidFootPlacementTest, PutsEachFootOnItsGround) {
  const float ankle = FootHeight("Left");
  const struct {
    float left, right;      // heights of the ground
    float leftIs, rightIs;  // of the feet above it
  } cases[] = {
      {0, 0, 0, 0}, {0, 0.2f, 0, 0.2f}, {-0.25f, 0, -0.25f, 0}, {-0.3f, -0.2f, -0.3f, -0.2f}};
  for (const auto& each : cases) {
    // A box is 1 m high and its centre lies 0.5 m below the wanted height, so its top is the
    // ground. The two leave a gap of 0.1 m around x = 0.
    auto& left = Box({-0.55f, each.left - 0.5f, 0}, {1, 1, 1});
    auto& right = Box({0.55f, each.right - 0.5f, 0}, {1, 1, 1});
    world.Seconds(3);
    EXPECT_NEAR(FootHeight("Left") - ankle, each.leftIs, 0.02) << each.left;
    EXPECT_NEAR(FootHeight("Right") - ankle, each.rightIs, 0.02) << each.right;
    // A box left behind would hold up a foot in the next case, such as the right one at 0.2 when
    // the ground should be at 0.
    DestroyNow(&left.Owner());
    DestroyNow(&right.Owner());
  }
}

TEST_F(HumanoidFootPlacementTest, TheBodySinksOnlySoFar) {
  // The tops lie at -0.5 and -0.25. The body would have to sink 0.5 to reach the lower one but
  // stops at 0.4.
  Box({-0.55f, -1, 0}, {1, 1, 1});
  Box({0.55f, -0.75f, 0}, {1, 1, 1});
  world.Seconds(3);
  EXPECT_NEAR(model->GetTransform().LocalPosition().y, -0.4, 0.01);
  model->Send("OnGrounded", {false});
  world.Seconds(3);
  EXPECT_NEAR(model->GetTransform().LocalPosition().y, 0, 0.01) << "in the air";
}

TEST_F(HumanoidFootPlacementTest, TiltsFeetWithTheSlope) {
  for (const auto& [slope, tilt] : {std::pair{20.f, 20.f}, {40.f, 30.f}}) {
    auto& ramp = Box({}, {10, 1, 10});
    const Quaternion lean = Quaternion::Euler(-slope, 0, 0);
    // Turning the centre along with the box keeps its top face going through the origin, where the
    // figure stands. The 40 degree ramp shows the limit of 30.
    ramp.GetTransform().SetPositionAndRotation(lean * Vector3{0, -0.5f, 0}, lean);
    world.Seconds(4);
    const Vector3 up = animator->Bone("LeftFoot")->Up();
    EXPECT_NEAR(Angle(up, Vector3::up), tilt, 1);
    EXPECT_LT(up.z, 0) << "the toes go up";
    DestroyNow(&ramp.Owner());
  }
}

TEST_F(HumanoidFootPlacementTest, GoesOnAndOffByMessages) {
  model->Send("OnJump");
  EXPECT_FALSE(placement->active);
  model->Send("OnClimbing", {true});
  model->Send("OnGrounded", {true});
  EXPECT_FALSE(placement->active) << "hands and feet are busy";
  model->Send("OnClimbing", {false});
  model->Send("OnGrounded", {true});
  EXPECT_TRUE(placement->active);
  placement->SwitchFootPlacement();
  EXPECT_FALSE(placement->active);
  model->Send("OnExitLanding");
  EXPECT_TRUE(placement->active);

  placement->leftFootDistance = 0.5f;
  placement->SetLeftFootDown(true);
  // The second call changes nothing, so one line is written and not two.
  placement->SetLeftFootDown(true);
  EXPECT_THAT(world.lines.Texts(), ElementsAre("Left foot down: True, distance: 0.5"));
}

TEST_F(HumanoidFootPlacementTest, LeavesOtherModelsAlone) {
  auto& thing = SceneObject::Make("Thing");
  thing.Add<Animator>();
  auto& feet = thing.Add<HumanoidFootPlacement>();
  world.Frames();
  EXPECT_FALSE(feet.IsEnabled());
  EXPECT_THAT(
      world.lines.Texts(),
      ElementsAre("Thing (Animator) is not Humanoid! Disable Thing (HumanoidFootPlacement)"));
}

}  // namespace
}  // namespace zevrin::avatar
