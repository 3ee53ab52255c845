#include "engine/input/PlayerInput.h"
#include "engine/input/TestDevices.h"
#include "rooms/HandAnimNetSync.h"
#include "rooms/RPMHandDriverNetSync.h"
#include "rooms/tests/Meeting.h"

namespace zevrin::rooms {
namespace {

using avatar::HandAnim, avatar::RpmHandDriver;
using engine::Animator, engine::SceneObject, engine::Transform;
using testing::ElementsAre;

struct HandsTest : testing::Test {
  HandsTest() { Meeting::RegisterTypes(); }

  static const Transform& HandOf(const QuellinPawn& player, const std::string& side) {
    const std::string arm = side + "UpperArm/" + side + "LowerArm/";
    return *engine::Ref(
        player.GetTransform().Find("Zev Character Model/Hips/Spine/Chest/" + arm + side + "Hand"));
  }
};

TEST_F(HandsTest, AJointTakesAnOctetForEachNumber) {
  engine::TestWorld world;
  auto& hand = SceneObject::Make("LeftHand");
  Transform* bone = &hand.GetTransform();
  for (const auto* name : {"LeftHandThumb1", "LeftHandThumb2", "LeftHandThumb3"}) {
    bone = &SceneObject::Make(name, bone).GetTransform();
  }
  auto& animator = hand.Add<Animator>();
  auto& driver = hand.Add<RpmHandDriver>();
  driver.SetupFromBone(&hand.GetTransform());
  auto& sync = hand.Add<RPMHandDriverNetSync>();
  sync.SetHandDriver(&driver);
  driver.JointLocalPoses[1] = {{0.01f, -0.05f, 0.07f}, engine::Quaternion::Euler(0, 180, 90)};
  DestroyNow(&bone->Owner());
  Bytes data;
  sync.OnSerialize(data);
  EXPECT_THAT(data, ElementsAre(1, 3, 0, 0, 0,           //
                                0, 0, 0, 127, 127, 127,  //
                                0, 127, 63, 153, 0, 255));

  data[0] = 0;  // tracked
  data.resize(data.size() - 1);
  sync.OnDeserialize(data);
  EXPECT_FALSE(animator.IsEnabled());
  EXPECT_NEAR(driver.JointLocalPoses[0].position.x, -0.0001, 1e-5);
  EXPECT_EQ(driver.JointLocalPoses[1].position, engine::Vector3());  // was cut off
  sync.OnDeserialize({1});
  EXPECT_TRUE(animator.IsEnabled());
}

TEST_F(HandsTest, TheControllersFingersAreFourNumbers) {
  engine::TestWorld world;
  auto& hand = SceneObject::Make("LeftHand");
  auto& sync = hand.Add<HandAnimNetSync>();
  auto& anim = *hand.Get<HandAnim>();
  anim._gripTarget = 0.5;
  anim._triggerTarget = 1;
  anim._pointTarget = 0.25;
  Bytes data;
  sync.OnSerialize(data);
  EXPECT_THAT(data, ElementsAre(0, 0, 0, 0x3f, 0, 0, 0x80, 0x3f, 0, 0, 0, 0, 0, 0, 0x80, 0x3e));
}

TEST_F(HandsTest, AFistThatSomebodyHasComeWithOpensAgain) {
  engine::TestWorld world;
  const auto& player = *engine::Copy(*engine::Template("templates/Avatar")).Get<QuellinPawn>();
  const Transform& hand = HandOf(player, "Right");
  auto& driver = *hand.Owner().Get<RpmHandDriver>();
  for (auto& pose : driver.JointLocalPoses) pose.rotation = engine::Quaternion::Euler(0, 0, 80);
  auto& sync = *hand.Owner().Get<RPMHandDriverNetSync>();
  Bytes data;
  sync.OnSerialize(data);
  data[0] = 0;  // tracked
  const auto bend = [&] {
    return Angle(hand.Find("RightHandMiddle1")->LocalRotation(), engine::Quaternion::identity);
  };
  for (int i = 0; i < 8; ++i) {
    sync.OnDeserialize(data);
    world.Frames(i);
  }
  EXPECT_GT(bend(), 70);
  sync.OnDeserialize({1});
  world.Seconds(1);
  EXPECT_LT(bend(), 10);
}

TEST_F(HandsTest, OthersSeeHowSomebodyMovesHisHands) {
  Meeting meeting;
  engine::TestDevices devices;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  ann.avatar->GetTransform().Find("Controls/Local Input")->Owner().SetActive(true);
  const auto& seen = *engine::Ref(ben.Sees("Ann"));
  const auto bendOf = [&](const std::string& side) {
    const auto& finger = *HandOf(seen, side).Find(side + "HandMiddle1");
    return engine::Angle(finger.LocalRotation(), engine::Quaternion::identity);
  };

  const auto& actions = ann.avatar->Owner().GetDownwards<engine::PlayerInput>()->actions;
  auto& hand = *HandOf(*ann.avatar, "Left").Owner().Get<HandAnim>();
  hand.gripAction = actions->FindAction("Sprint");  // in place of a controller
  devices.keyboard.Press(engine::Key::LeftShift);
  meeting.Pass(1);
  EXPECT_GT(bendOf("Left"), 60);
  EXPECT_LT(bendOf("Right"), 10);
  devices.keyboard.Release(engine::Key::LeftShift);
  meeting.Pass(1);
  EXPECT_LT(bendOf("Left"), 10);

  auto& driver = *HandOf(*ann.avatar, "Right").Owner().Get<RpmHandDriver>();
  driver.OnEnableOverride();
  driver.JointLocalPoses[2] = {{0, 0, 0.03f}, engine::Quaternion::Euler(40, 0, 0)};
  meeting.Pass(1.5);
  const auto& joint =
      *HandOf(seen, "Right").Find("RightHandThumb1/RightHandThumb2/RightHandThumb3");
  EXPECT_NEAR(joint.LocalPosition().z, 0.03, 0.001);
  EXPECT_NEAR(joint.LocalAngles().x, 40, 1.5);
  const auto knuckle = [](const QuellinPawn& player) {
    return HandOf(player, "Right").Find("RightHandMiddle1")->LocalPosition();
  };
  EXPECT_LT(Distance(knuckle(seen), knuckle(*ann.avatar)), 0.002f);
}

}  // namespace
}  // namespace zevrin::rooms
