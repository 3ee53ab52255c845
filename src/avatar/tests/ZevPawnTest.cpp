/*
 * Plays the avatar from its template, with test devices for keyboard and mouse and a faked web,
 * and checks what can be seen: clips, positions, meshes and bones. Types and assets are registered
 * first, because the template is built from them. Enter() then copies it and switches on the
 * objects for local input and look, so a test builds its ground beforehand and presses keys
 * afterwards. The crowd test makes its own copies and does not switch those objects on.
 */
#include <gmock/gmock.h>

#include "avatar/AvatarTypes.h"
#include "avatar/CrowdMember.h"
#include "avatar/VariantSelector.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/animation/Animator.h"
#include "engine/input/InputTypes.h"
#include "engine/input/TestDevices.h"
#include "engine/media/MediaTypes.h"
#include "engine/physics/tests/PhysicsTest.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Camera.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/view/ViewTypes.h"
#include "engine/web/FakeWeb.h"
#include "player/PlayerTypes.h"
#include "player/SittingBehaviour.h"
#include "session/SessionTypes.h"
#include "session/ZevConfig.h"
#include "ui/UiTypes.h"

namespace zevrin::avatar {
namespace {

using namespace engine;
using ::testing::Contains;
using ::testing::HasSubstr;
using ::testing::IsEmpty;

/// The program's own avatar, with somebody at the keyboard.
struct ZevPawnTest : PhysicsTest {
  ZevPawnTest() {
    RegisterInputTypes();
    RegisterAnimationTypes();
    RegisterMediaTypes();
    engine::RegisterUiTypes();
    RegisterViewTypes();
    ui::RegisterUiTypes();
    session::RegisterSessionTypes();
    player::RegisterPlayerTypes();
    RegisterAvatarTypes();
    Assets::AddFolder(ASSETS);
    Floor();
  }

  void Enter() {
    avatar = &Copy(*Template("templates/ZevPawn"));
    Find("Controls/Local Input").SetActive(true);
    Find("Zev Character Model/Look").SetActive(true);
    animator = avatar->GetDownwards<Animator>();
    world.Seconds(0.5);
    EXPECT_THAT(world.lines.Texts(), Not(Contains(HasSubstr("ZevPawn.json"))));
  }

  SceneObject& Find(const char* path) const {
    return Ref(avatar->GetTransform().Find(path))->Owner();
  }
  Vector3 At() const { return avatar->GetTransform().Position(); }
  // The foot bone sits at the ankle; the sole is taken to be 9 cm below it.
  float Sole(const char* side) const { return animator->Bone(side)->Position().y - 0.09f; }

  TestDevices devices;
  FakeWeb web;
  Ref<SceneObject> avatar;
  Ref<Animator> animator;
};

TEST_F(ZevPawnTest, WalksSprintsJumpsAndClimbsAsThePlayerWants) {
  // The steps have their tops at 0.2, 0.4, 0.6 and 0.8 and end at z 13.75, where the landing of
  // height 0.8 begins; it reaches to 18.25, so z 15 below is well on it.
  for (int i = 0; i < 4; ++i) Box({0, 0.1f + 0.2f * i, 12 + 0.5f * i}, {4, 0.2f, 0.5f});
  Box({0, 0.4f, 16}, {4, 0.8f, 4.5f});
  Enter();
  EXPECT_EQ(animator->CurrentClip(), "Idle");
  devices.keyboard.Press(Key::W);
  world.Seconds(0.6);
  EXPECT_EQ(animator->CurrentClip(), "Run");
  EXPECT_TRUE(animator->CurrentState().IsTag("WalkRun"));
  devices.keyboard.Press(Key::LeftShift);
  world.Seconds(0.3);
  // Measured only after 0.3 s, when the sprint is at full speed: 0.5 s at 8.8 m/s are 4.4 m. The
  // clip's 1.6 is 8.8 / 5.5, the sprint over the usual run.
  const float before = At().z;
  world.Seconds(0.5);
  EXPECT_NEAR(At().z - before, 4.4, 0.1) << "8.8 m/s";
  EXPECT_NEAR(animator->speed, 1.6, 0.1) << "the feet keep pace";
  devices.keyboard.Release(Key::LeftShift);

  EXPECT_TRUE(world.Until([&] { return At().z > 15; }, 3));
  EXPECT_NEAR(At().y, 0.8, 0.02) << "up the stairs";
  devices.keyboard.Release(Key::W);
  world.Seconds(0.5);
  devices.keyboard.Press(Key::Space);
  world.Seconds(0.3);
  EXPECT_GT(At().y, 1.5f);
  EXPECT_EQ(animator->CurrentClip(), "Jump");
  EXPECT_TRUE(world.Until([&] { return animator->CurrentState().IsTag("Landing"); }, 1));
  world.Seconds(0.7);
  EXPECT_EQ(animator->CurrentClip(), "Idle");
}

TEST_F(ZevPawnTest, TurnsOnTheSpotAfterThePlayersView) {
  Enter();
  // The view turns by 0.1 degrees per unit of mouse movement, so 700 become 70.
  devices.mouse.MoveBy({700, 0});
  world.Seconds(0.2);
  EXPECT_EQ(animator->CurrentClip(), "Turn");
  world.Seconds(2);
  EXPECT_EQ(animator->CurrentClip(), "Idle");
  EXPECT_NEAR(avatar->GetTransform().LocalAngles().y, 70, 1);
}

TEST_F(ZevPawnTest, SitsDownAndStandsUp) {
  Enter();
  avatar->Get<player::SittingBehaviour>()->SetIsSitting(true, player::SittingMode::SittingOnChair);
  world.Seconds(1);
  EXPECT_EQ(animator->CurrentClip(), "SitChair");
  EXPECT_NEAR(animator->Bone("Hips")->Position().y, 0.54, 0.03);
  // Nobody calls SetIsSitting(false): the key to walk is enough to stand up.
  devices.keyboard.Press(Key::W);
  world.Seconds(0.6);
  EXPECT_EQ(animator->CurrentClip(), "Run");
  EXPECT_GT(At().z, 1);
}

TEST_F(ZevPawnTest, StandsWithBothFeetOnASlope) {
  auto& ramp = Box({}, {10, 1, 10});
  const Quaternion lean = Quaternion::Euler(0, 0, 20);
  // The centre goes half the box's thickness down along its own tilted axis, which puts the middle
  // of the upper face at exactly height 2.
  ramp.GetTransform().SetPositionAndRotation(lean * Vector3{0, -0.5f, 0} + Vector3{0, 2, 0}, lean);
  Enter();
  avatar->GetTransform().SetPosition({0, 2.2f, 0});
  world.Seconds(3);
  for (const char* side : {"LeftFoot", "RightFoot"}) {
    // The surface rises by tan 20°, about 0.36, per metre of x. Feet 0.2 m apart thus differ by
    // some 7 cm in height, more than the tolerance lets two level feet get away with.
    const float ground = 2 + animator->Bone(side)->Position().x * std::tan(20 * kDegreesToRadians);
    EXPECT_NEAR(Sole(side), ground, 0.04) << side;
  }
}

TEST_F(ZevPawnTest, WearsWhatWasSavedOnceThePlayerSignsIn) {
  Copy(*Template("templates/AvatarState"));
  Enter();
  const auto& body = *Find("Zev Character Model/Body").Get<SkinnedMeshRenderer>();
  EXPECT_EQ(body.sharedMesh->name, "Woman");
  web.Answer("GET /api/v1/avatar/state/get", R"({"data": {"data_state": {"Body": 1, "BodS": 0}}})");
  // The profile sets off the loading; until then the avatar wears what it came with.
  session::ZevConfig::SetProfile({.user_id = 7, .name = "Bob"});
  world.Frames(3);
  EXPECT_EQ(body.sharedMesh->name, "Man");
  EXPECT_EQ(Preferences::Int("BodyVariant"), 1);
  // The new mesh must hang on this avatar's own bones, or it would not follow the animator.
  EXPECT_EQ(body.bones.at(4), animator->Bone("Head"));

  Assets::Load<SharedInt>("variables/TopColorVariant")->Set(2);
  EXPECT_EQ(body.sharedMaterials.at(1)->name, "Amber");
  Assets::Load<SharedInt>("variables/HairVariant")->Set(-1);
  EXPECT_FALSE(animator->Bone("HairShort")->Owner().IsActive());
}

TEST_F(ZevPawnTest, InACrowdTheNearestAndThePlayerLiveInEachFrame) {
  // At() of this fixture hides the base's template of the same name, so the base has to be named.
  auto& camera = PhysicsTest::At<Camera>({0, 1, -3});
  camera.Owner().tag = "MainCamera";
  const auto enter = [&](float z, bool isOther) -> CrowdMember& {
    auto& person = Copy(*Template("templates/ZevPawn"), {0, 0, z}, Quaternion::identity);
    person.Get<player::GlidelCapsulePawn>()->SetKinematic(isOther);
    return *person.Get<CrowdMember>();
  };
  std::vector<CrowdMember*> queue;
  for (int i = 0; i < 10; ++i) queue.push_back(&enter(2.f * i, true));
  const CrowdMember& own = enter(30, false);
  world.Seconds(0.6);
  // A stride of 1 means each frame, 2 every second one. Seen from z -3, person 7 is 17 m away and
  // person 9 is 21 m. The player, at 33 m, is farther than both and still gets 1.
  EXPECT_EQ(own.pace->stride, 1);
  EXPECT_EQ(queue[7]->pace->stride, 1);
  EXPECT_EQ(queue[9]->pace->stride, 2);
  EXPECT_EQ(queue[9]->fingers.at(1)->stride, 0);
  EXPECT_TRUE(queue[9]->pawn->IsGrounded());

  // From z 22, looking back, person 9 is 4 m away and person 0 is 22 m, so the two change places.
  camera.GetTransform().SetPositionAndRotation({0, 1, 22}, Quaternion::Euler(0, 180, 0));
  queue[0]->GetTransform().Move({0, 1, 0});
  world.Seconds(0.6);
  EXPECT_EQ(queue[9]->pace->stride, 1);
  EXPECT_EQ(queue[9]->fingers.at(1)->stride, 1);
  EXPECT_EQ(queue[0]->pace->stride, 2);
  EXPECT_FALSE(queue[0]->pawn->IsGrounded()) << "who jumps far away is seen to";
}

}  // namespace
}  // namespace zevrin::avatar
