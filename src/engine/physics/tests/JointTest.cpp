/*
 * Checks where a joint's drive takes a body in a second, by the space it is set in, the side that
 * is swapped and the force it may use.
 */
#include "engine/physics/ConfigurableJoint.h"
#include "engine/physics/tests/PhysicsTest.h"

namespace engine {
namespace {

using JointTest = PhysicsTest;

// The target is 1 on all axes, but x alone has a drive. Turned by 90 degrees, the joint's own x
// lies along the world's z. A force of 0.5 on 1 kg gets 0.5 * 0.5 * 1² = 0.25 far.
TEST_F(JointTest, PullsAlongTheAxesThatHaveADriveAndNoHarderThanItMay) {
  const struct {
    bool inWorld, swapBodies;
    float maximumForce;
    Vector3 reached;
  } cases[] = {{true, true, 1e6f, {6, 0, 0}},
               {true, false, 1e6f, {4, 0, 0}},
               {false, true, 1e6f, {5, 0, 1}},
               {true, true, 0.5f, {5.25f, 0, 0}}};
  for (const auto& [inWorld, swapBodies, maximumForce, reached] : cases) {
    auto& body = Body(Ball({5, 0, 0}));
    body.useGravity = false;
    body.GetTransform().Turn({0, 90, 0});
    auto& joint = body.Owner().Add<ConfigurableJoint>();
    joint.configuredInWorldSpace = inWorld;
    joint.swapBodies = swapBodies;
    joint.xDrive = {1000, 50, maximumForce};
    joint.targetPosition = Vector3::one;
    world.Seconds(1);
    EXPECT_THAT(body.Position(), IsNear(reached, 0.02f));
    DestroyNow(&body.Owner());
  }
}

}  // namespace
}  // namespace engine
