/*
 * Checks how the player's rig and the bodies tied to it follow a head, a hand or a target. The
 * tests place a transform or a device, let frames or seconds pass and compare where the eye or the
 * body has come to. The mover tests share a fixture in which one point is both the pivot and the
 * wanted place of the camera; the others set up their own followers.
 */
#include "player/xr/ControllerInput.h"
#include "player/xr/Followers.h"
#include "player/xr/RigAlignment.h"
#include "player/xr/tests/HeadsetTest.h"

namespace zevrin::player::xr {
namespace {

/// The head should be in the middle of the world, and is there.
struct MoverTest : HeadsetTest {
  MoverTest() {
    PutOn();
    mover.cameraDesiredTransform = mover.pivotTransform = &Point({});
  }

  void MoveHead(const Vector3& to, float yaw = 0) {
    headset.Place(headset.head, to, Quaternion::Euler(0, yaw, 0));
    world.Frames();
  }
  bool IsLimited() const { return mover.CurrentRadius() < mover.radiusThreshold; }

  // Being a member initialiser, this adds the component after the base fixture is built, but
  // before the constructor's body puts the headset on and sets the transforms.
  XROriginMover& mover = origin->Owner().Add<XROriginMover>();
};

TEST_F(MoverTest, TheLimitBeginsByHowFarTheHeadIsOffToASide) {
  // Ahead, 0.051 is still free and 0.06 is limited; behind, 0.049 already is. Height alone does
  // not count, not even 0.5.
  const std::pair<Vector3, bool> cases[] = {{{0, 0, 0.06f}, true},
                                            {{0, 0, 0.051f}, false},
                                            {{0, 0, -0.049f}, true},
                                            {{0.04f, 0, 0}, false},
                                            {{0, 0.5f, 0}, false}};
  for (const auto& [offset, isLimited] : cases) {
    MoveHead(offset);
    EXPECT_EQ(IsLimited(), isLimited) << ToText(offset);
    // Back to the middle, so that no case starts from the limit of the one before.
    MoveHead({});
  }
  MoveHead({0.7f, 0, 0});
  EXPECT_THAT(Eye(), IsNear(Vector3{0.6f, 0, 0}, 1e-4f)) << "on the shell";
}

TEST_F(MoverTest, WhileLimitedItTellsTheOffsetAndMayHoldTheOrigin) {
  mover.freezeOnLimit = mover.convertToLocalSpace = true;
  auto& offsets = Hear(mover.onExcessiveOffsetUpdate);
  auto& tolerable = Hear(mover.onExessiveOffsetTolerable);
  auto& intolerable = Hear(mover.onExessiveOffsetIntolerable);
  MoveHead({0.3f, 0, 0}, 90);
  EXPECT_THAT(offsets, IsEmpty());
  EXPECT_THAT(mover.GetCameraExcessiveOffset(), IsNear(Vector3{0.25f, 0, 0}, 1e-4f));
  origin->GetTransform().Move({0, 0, 1});
  world.Frames();
  EXPECT_EQ(origin->GetTransform().Position(), Vector3::zero);
  MoveHead({});
  world.Frames(3);
  // World x is straight ahead for a head turned by 90 degrees, so the offset arrives as local
  // forward, and with a length of 1 though the excess is 0.25. The zero comes when the head is
  // back.
  EXPECT_THAT(offsets, ElementsAre(IsNear(Vector3::forward, 1e-4f), Vector3::zero));
  EXPECT_EQ(intolerable.size(), 1u);
  EXPECT_EQ(tolerable.size(), 1u);
}

TEST_F(MoverTest, ASecondAfterEachEnablingItMatchesAHeight) {
  origin->GetTransform().SetPosition({0, 0.2f, 0});
  MoveHead({0, 0.3f, 0});
  world.Seconds(1.1);
  // The eye began at 0.2 + 0.3 = 0.5; the origin has since gone down to 0, which leaves the head's
  // own 0.3. With characterHeightMatching, below, the eye itself comes to the wanted height of 0.
  EXPECT_NEAR(Eye().y, 0.3, 1e-4);
  mover.SetEnabled(false);
  mover.characterHeightMatching = true;
  mover.SetEnabled(true);
  world.Seconds(1.1);
  EXPECT_NEAR(Eye().y, 0, 1e-4);

  origin->camera = nullptr;
  world.Frames();
  EXPECT_THAT(world.lines.Texts(), ElementsAre("[XROriginMover] xrOrigin.Camera == null"));
}

TEST_F(MoverTest, TheLimitIsWideAheadAndNarrowBehindAndAbove) {
  // Below the middle the limit ahead is round: at a height of -0.18 it lies at the square root of
  // 0.3 * 0.3 - 0.18 * 0.18, which is 0.24. A point keeps its height, and the excess is what is
  // cut off, 1 - 0.3 = 0.7 in the first case.
  const std::pair<Vector3, Vector3> cases[] = {{{0, 0, 1}, {0, 0, 0.3f}},
                                               {{0, 0, -1}, {0, 0, -0.06f}},
                                               {{0, -0.18f, 1}, {0, -0.18f, 0.24f}},
                                               {{0, 2, 1}, {0, 2, 0.1f}}};
  for (const auto& [point, onLimit] : cases) {
    Vector3 excess;
    EXPECT_THAT(mover.ProjectPointOnLimit(excess, point, {}, Vector3::up), IsNear(onLimit, 1e-4f));
    EXPECT_THAT(excess, IsNear(point - onLimit, 1e-4f));
  }
}

TEST_F(HeadsetTest, TheCameraSnapsToAHeadThatHasDriftedAndTheBodyIsAsTall) {
  Transform& head = Point({0, 0.3f, 0});
  origin->Owner().Add<XROriginOffset>().headTransform = &head;
  auto& height = world.Add<XRHeightFloorAdjustment>();
  height.characterController = &At<CharacterController>({5, 0, 0});
  height.head = &head;
  height.floor = &Point({0, 0.5f, 0});
  const auto& capsule = *height.characterController->Owner().Get<CapsuleCollider>();
  world.Frames();
  EXPECT_EQ(Eye(), Vector3::zero);
  // The head is 0.2 below the floor here, so the capsule keeps a least height of 0.1. Later the
  // head is 2 - 0.5 = 1.5 above the floor, and the capsule's centre is at half of that, 0.75.
  EXPECT_FLOAT_EQ(capsule.Height(), 0.1f);
  head.SetPosition({0, 2, 0});
  world.Frames();
  EXPECT_EQ(Eye(), head.Position());
  EXPECT_FLOAT_EQ(capsule.Center().y, 0.75f);
}

TEST_F(HeadsetTest, ASceneTeleportsToWhereTheTargetWasAtTheCall) {
  auto& helper = world.Add<TeleportationProviderHelper>();
  helper.teleportationProvider = &origin->Owner().Add<TeleportationProvider>();
  Transform& target = Point({4, 0, 2});
  target.Turn({0, 90, 0});
  Types::Call(helper, "TeleportTo", {&target});
  // Moved before a frame has run, so the teleport must use the place that the target had at the
  // call.
  target.SetPosition({});
  world.Frames();
  EXPECT_EQ(Eye(), (Vector3{4, 0, 2}));
  EXPECT_TRUE(Same(origin->GetTransform().Rotation(), Quaternion::identity));
}

TEST_F(HeadsetTest, SpringsPullABodyAfterItsTargetButNotThroughWalls) {
  Floor();
  for (const char* type : {"RigidbodyFollowTarget", "RigidbodyFollowTargetJoint"}) {
    SCOPED_TRACE(type);
    Transform& rig = Point({});
    rig.Turn({0, 40, 0});
    auto& body = Body(Ball({5, 1, 0}, 0.1f));
    body.GetTransform().SetParent(&rig, false);
    auto& follower = dynamic_cast<RigidbodyFollowTarget&>(body.Owner().Add(type));
    const Vector3 start = body.Position();
    world.Seconds(0.2);
    EXPECT_THAT(body.Position(), IsNear(start, 0.01f)) << "without a target";

    follower.targetTransform = &Point({4, 2, 1});
    follower.targetTransform->Turn({30, 200, 0});
    world.Seconds(0.5);
    EXPECT_THAT(body.Position(), IsNear(Vector3{4, 2, 1}, 0.01f));
    EXPECT_LT(Angle(body.Rotation(), follower.targetTransform->Rotation()), 1);
    follower.targetTransform->SetPosition({4, -0.3f, 1});
    world.Seconds(0.5);
    // The target is under the floor, and the ball is stopped by it at its own radius of 0.1.
    EXPECT_NEAR(body.Position().y, 0.1, 0.05);

    follower.SetEnabled(false);
    follower.SetEnabled(true);
    follower.targetTransform->SetPosition({4, 2, 1});
    world.Seconds(0.5);
    EXPECT_LT(body.Position().y, 0.2) << "it stays limp";
    DestroyNow(&rig.Owner());
  }
}

TEST_F(HeadsetTest, ABodyGetsTheSpeedsThatTakeItToItsTargetTheShortWay) {
  auto& body = Body(Ball({}));
  body.useGravity = false;
  auto& follower = body.Owner().Add<VelocityFollowTarget>();
  follower.targetTransform = &Point({});
  follower.targetTransform->SetRotation(Quaternion::AngleAxis(270, Vector3::up));
  body.SetVelocity({1, 0, 0});
  ASSERT_TRUE(world.Until([&] { return body.Velocity().x < 1; }));
  EXPECT_NEAR(body.Velocity().x, 0.6, 1e-3);
  // A turn of 270 degrees one way is 90 the other way, so the body must turn backwards.
  EXPECT_LT(body.AngularVelocity().y, 0);

  follower.targetTransform->SetPosition({0, 1, 0});
  world.Seconds(1.5);
  EXPECT_THAT(body.Position(), IsNear(Vector3::up, 0.01f));
  EXPECT_LT(Angle(body.Rotation(), follower.targetTransform->Rotation()), 1);
}

TEST_F(HeadsetTest, AHandleJumpsBackWhenItIsLetGo) {
  PutOn();
  Hand<XRDirectInteractor>();
  auto& handle = Thing({0, 0, 0.1f});
  auto& spring = AddTo<XRGrabInteractableSpring>(
      handle.Owner(), [&](auto& added) { added.grabInteractable = &handle; });
  auto &taken = Hear(spring.onSelectEntered), &dropped = Hear(spring.onSelectExited);
  Do(headset.right, "grip", 1);
  headset.Place(headset.right, {1, 0, 0});
  world.Frames();
  EXPECT_NEAR(handle.GetTransform().Position().x, 1, 1e-4);
  Do(headset.right, "grip", 0);
  // The hand is still at x = 1, so the handle has left it and gone back at once.
  EXPECT_EQ(handle.GetTransform().Position(), (Vector3{0, 0, 0.1f}));
  EXPECT_EQ(taken.size(), 1u);
  ASSERT_EQ(dropped.size(), 1u);
  EXPECT_EQ(dropped[0].interactable.Get(), &handle);
}

}  // namespace
}  // namespace zevrin::player::xr
