/*
 * Checks two components that sit beside the pawn and react to it. Sitting and gestures take away
 * its rotation mode and give it back afterwards, and sprinting shows or hides a sign. Some calls
 * go through Send() by method name, as a caller without the type would make them, so names and
 * argument conversions are tested as well.
 */
#include "player/SittingBehaviour.h"

#include "player/SprintHelper.h"
#include "player/tests/PawnTest.h"

namespace zevrin::player {
namespace {

using ::testing::ElementsAre;

// Keeps the order of the values, so that a repeated one would show.
struct Diary : Component {
  std::vector<bool> entries;
  void Write(bool entry) { entries.push_back(entry); }
};

using SittingBehaviourTest = PawnTest;

TEST_F(SittingBehaviourTest, SitsStillUntilThePlayerWantsToGo) {
  auto& sitting = pawn->Owner().Add<SittingBehaviour>();
  auto& diary = world.Add<Diary>();
  sitting.OnSittingChanged.Add(&diary, &Diary::Write);
  pawn->Owner().Send("SetIsSitting", {true});
  pawn->Owner().Send("SetSittingMode", {2});
  EXPECT_EQ(sitting.sittingMode, SittingMode::SittingOnChair);
  // Sitting down anew sets the mode back to the ground, but he sat already, so the event isn't
  // raised a second time: the diary below holds a single true.
  sitting.SetIsSitting(true);
  EXPECT_EQ(sitting.sittingMode, SittingMode::SittingOnGround);
  pawn->SetLookRotation(Quaternion::Euler(0, 120, 0));
  world.Seconds(1);
  EXPECT_NEAR(Yaw(), 0, 8) << "only the frame before it sat counts";
  EXPECT_EQ(pawn->rotationMode, PawnRotationMode::None);

  // Wanting to go is enough to make him stand up; nobody calls SetIsSitting(false).
  pawn->SetMoveDirection({0, 0, 1});
  world.Frames(2);
  EXPECT_THAT(diary.entries, ElementsAre(true, false));
  EXPECT_EQ(pawn->rotationMode, PawnRotationMode::RotateAlongLookDirectionOnGround);

  pawn->SetMoveDirection({});
  pawn->actionId = 4;
  world.Frames();
  EXPECT_EQ(pawn->rotationMode, PawnRotationMode::None) << "gestures hold it, too";
  pawn->actionId = 0;
  world.Frames();
  EXPECT_EQ(pawn->rotationMode, PawnRotationMode::RotateAlongLookDirectionOnGround);
}

TEST_F(SittingBehaviourTest, ASprintShows) {
  auto& sign = SceneObject::Make("Sign");
  auto& holder = SceneObject::Make("Helper");
  // The helper reads its fields on waking, so they have to be set before that.
  holder.SetActive(false);
  auto& helper = holder.Add<SprintHelper>();
  helper.avatar = pawn;
  helper.showSprintModeTestObject = &sign;
  holder.SetActive(true);
  EXPECT_FALSE(sign.IsActive());
  pawn->Owner().Send("Sprint", {true});
  EXPECT_TRUE(sign.IsActive());
  // The same method gets a bool first and then a number, and zero has to count as false.
  pawn->Owner().Send("Sprint", {0.f});
  EXPECT_FALSE(sign.IsActive());
}

}  // namespace
}  // namespace zevrin::player
