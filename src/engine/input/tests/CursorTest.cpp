/*
 * Checks who decides about the cursor when a space, open screens and the program itself want
 * different things. The space's last wish is remembered while others overrule it, and it counts
 * again when they let go.
 */
#include "engine/input/Cursor.h"

#include <gtest/gtest.h>

#include "engine/core/Acting.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

struct CursorTest : testing::Test {
  // Acting as a stranger is what makes these calls the space's wishes; the same calls outside it
  // are the program's own.
  static void SpaceHolds(bool holds) {
    const Acting space(Actor::Stranger);
    Cursor::SetLock(holds ? CursorLock::Locked : CursorLock::None);
    Cursor::SetVisible(!holds);
  }
  static bool IsFree() { return Cursor::Lock() == CursorLock::None && Cursor::IsVisible(); }

  TestWorld world;
};

TEST_F(CursorTest, IsFreeWhileAScreenIsOpenAndThenAsTheSpaceHadIt) {
  auto &menu = SceneObject::Make("Menu"), &question = SceneObject::Make("Question");
  SpaceHolds(true);
  Cursor::SetNeeded(menu, true);
  SpaceHolds(true);
  EXPECT_TRUE(IsFree());
  Cursor::SetNeeded(question, true);
  // The question still needs the cursor, so closing the menu alone changes nothing.
  Cursor::SetNeeded(menu, false);
  EXPECT_TRUE(IsFree());
  Cursor::SetNeeded(question, false);
  EXPECT_FALSE(IsFree());
  Cursor::SetNeeded(menu, true);
  // Said while the menu is open, this decides what holds after it closes.
  SpaceHolds(false);
  Cursor::SetNeeded(menu, false);
  EXPECT_TRUE(IsFree());
}

TEST_F(CursorTest, BelongsToWhoeverTakesItFromTheSpaceUntilHeReturnsIt) {
  EXPECT_FALSE(Cursor::TakeFromSpace());
  SpaceHolds(true);
  EXPECT_TRUE(Cursor::TakeFromSpace());
  EXPECT_FALSE(Cursor::TakeFromSpace()) << "he has it";
  SpaceHolds(false);
  SpaceHolds(true);
  EXPECT_TRUE(IsFree());
  Cursor::SetLock(CursorLock::Locked);
  EXPECT_EQ(Cursor::Lock(), CursorLock::Locked) << "he drags the picture";
  Cursor::SetLock(CursorLock::None);
  EXPECT_TRUE(IsFree());
  // The space last asked to hold the cursor, so it is held again at once.
  Cursor::ReturnToSpace();
  EXPECT_FALSE(IsFree());
  Cursor::Free();
  EXPECT_TRUE(IsFree());
}

}  // namespace
}  // namespace engine
