#include "avatar/AvatarTypes.h"
#include "engine/animation/AnimationTypes.h"
#include "rooms/HandAnimNetSync.h"
#include "rooms/RPMHandDriverNetSync.h"
#include "rooms/tests/Meeting.h"

namespace zevrin::rooms {
namespace {

using avatar::HandAnim, avatar::RpmHandDriver;
using engine::Animator, engine::SceneObject, engine::Transform;
using testing::ElementsAre;

/// A left hand with a thumb, and what replicates it.
struct Hand {
  explicit Hand(Transform* parent = nullptr) {
    bone = &SceneObject::Make("LeftHand", parent).GetTransform();
    bone->Owner().Add<Animator>();
    Transform* at = bone.Get();
    for (const auto* name : {"LeftHandThumb1", "LeftHandThumb2", "LeftHandThumb3"}) {
      at = &SceneObject::Make(name, at).GetTransform();
    }
    bone->Owner().Add<HandAnimNetSync>();
    auto& object = SceneObject::Make("Driver", parent);
    object.Add<RpmHandDriver>().handBone = bone;
    object.Add<RPMHandDriverNetSync>().SetEnabled(false);
    Find(object);
  }
  explicit Hand(const QuellinPawn& player) : bone(player.GetTransform().Find("LeftHand")) {
    Find(player.GetTransform().Find("Driver")->Owner());
    driver->SetupFromCurrentBone();
    sync->SetHandDriver(driver);
  }
  void Find(const SceneObject& object) {
    driver = object.Get<RpmHandDriver>();
    sync = object.Get<RPMHandDriverNetSync>();
  }

  engine::Ref<Transform> bone;
  engine::Ref<RpmHandDriver> driver;
  engine::Ref<RPMHandDriverNetSync> sync;
};

struct HandsTest : testing::Test {
  HandsTest() {
    engine::RegisterAnimationTypes();
    avatar::RegisterAvatarTypes();
    Meeting::RegisterTypes();
  }
};

TEST_F(HandsTest, AJointTakesAnOctetForEachNumber) {
  engine::TestWorld world;
  Hand hand;
  hand.driver->SetupFromCurrentBone();
  hand.sync->handDriver = hand.driver;
  hand.driver->JointLocalPoses[1] = {{0.01f, -0.05f, 0.07f}, engine::Quaternion::Euler(0, 180, 90)};
  DestroyNow(&hand.bone->Find("LeftHandThumb1/LeftHandThumb2/LeftHandThumb3")->Owner());
  Bytes data;
  hand.sync->OnSerialize(data);
  EXPECT_THAT(data, ElementsAre(1, 3, 0, 0, 0,           //
                                0, 0, 0, 127, 127, 127,  //
                                0, 127, 63, 153, 0, 255));

  data[0] = 0;  // tracked
  data.resize(data.size() - 1);
  hand.sync->OnDeserialize(data);
  EXPECT_FALSE(hand.bone->Owner().Get<Animator>()->IsEnabled());
  EXPECT_NEAR(hand.driver->JointLocalPoses[0].position.x, -0.0001, 1e-5);
  EXPECT_EQ(hand.driver->JointLocalPoses[1].position, engine::Vector3());  // was cut off
  hand.sync->OnDeserialize({1});
  EXPECT_TRUE(hand.bone->Owner().Get<Animator>()->IsEnabled());
}

TEST_F(HandsTest, OthersSeeHowSomebodyMovesHisHands) {
  Hand(&engine::Template("templates/Avatar")->GetTransform());
  Meeting meeting;
  const auto ann = meeting.Enter("Ann");
  const auto ben = meeting.Enter("Ben");
  const Hand here(*ann.avatar);
  const Hand there(*engine::Ref(ben.Sees("Ann")));

  auto& anim = *here.bone->Owner().Get<HandAnim>();
  meeting.Pass(0.5);
  const auto& seen = *there.bone->Owner().Get<HandAnim>();
  EXPECT_TRUE(anim.readInput);
  EXPECT_FALSE(seen.readInput);

  here.driver->OnEnableOverride();
  here.driver->JointLocalPoses[2] = {{0, 0, 0.03f}, engine::Quaternion::Euler(40, 0, 0)};
  meeting.Pass(1.5);
  const auto& tip = *there.bone->Find("LeftHandThumb1/LeftHandThumb2/LeftHandThumb3");
  EXPECT_NEAR(tip.LocalPosition().z, 0.03, 0.001);
  EXPECT_NEAR(tip.LocalAngles().x, 40, 1.5);
}

TEST_F(HandsTest, TheControllersFingersReplicate) {
  engine::TestWorld world;
  Hand here, there;
  auto& anim = *here.bone->Owner().Get<HandAnim>();
  anim._gripTarget = 0.5;
  anim._triggerTarget = 1;
  anim._pointTarget = 0.25;
  Bytes data;
  here.bone->Owner().Get<HandAnimNetSync>()->OnSerialize(data);
  EXPECT_EQ(data.size(), 16);
  there.bone->Owner().Get<HandAnimNetSync>()->OnDeserialize(data);
  const auto& seen = *there.bone->Owner().Get<HandAnim>();
  EXPECT_EQ(seen._gripTarget, 0.5);
  EXPECT_EQ(seen._triggerTarget, 1);
  EXPECT_EQ(seen._pointTarget, 0.25);
}

}  // namespace
}  // namespace zevrin::rooms
