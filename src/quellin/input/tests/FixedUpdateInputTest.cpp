/*
 * Checks how FixedUpdateInput carries key and button presses from rendered frames over to fixed
 * steps, which may be rarer or more frequent. The fixture presses simulated devices, samples them
 * with Frame and lets Steps write down what each fixed step sees as one character.
 */
#include "quellin/input/FixedUpdateInput.h"

#include <gmock/gmock.h>

#include "engine/input/InputTypes.h"
#include "engine/input/TestDevices.h"
#include "engine/testing/TestWorld.h"

namespace quellin::input {
namespace {

using engine::Key, engine::KeyCode;

struct FixedUpdateInputTest : testing::Test {
  FixedUpdateInputTest() { engine::RegisterInputTypes(); }
  void Frame() {
    world.Frames();
    input.SampleFrame();
  }
  /// What so many fixed steps see of the space bar.
  std::string Steps(int count) {
    std::string seen;
    // The first match wins, so the step of the press shows v and not =, although the key is held
    // by then.
    while (count-- > 0) {
      input.AdvanceFixedStep(true);
      seen += input.GetKeyDown(KeyCode::Space) ? 'v'
              : input.GetKeyUp("SPACE")        ? '^'
              : input.GetButton("Jump")        ? '='
                                               : '.';
    }
    return seen;
  }

  engine::TestWorld world;
  engine::TestDevices devices;
  FixedUpdateInput input;
};

TEST_F(FixedUpdateInputTest, EachPressGetsItsStepsHoweverShortItWas) {
  EXPECT_EQ(Steps(1), ".");
  const IInput& source = FixedUpdateInput::Shared();
  EXPECT_FALSE(source.AnyKey() || source.AnyKeyDown());
  for (int presses = 0; presses < 2; ++presses) {
    devices.keyboard.Press(Key::Space);
    Frame();
    EXPECT_TRUE(source.AnyKey() && source.AnyKeyDown());
    devices.keyboard.Release(Key::Space);
    Frame();
  }
  Frame();
  // No step ran during the presses, yet both are queued: each gets one step for down and one for
  // up, and the fifth step finds nothing left.
  EXPECT_EQ(Steps(5), "v^v^.");

  devices.keyboard.Press(Key::Space);
  Frame();
  EXPECT_EQ(Steps(3), "v==");
  devices.keyboard.Release(Key::Space);
  Frame();
  EXPECT_EQ(Steps(1), "^");
}

TEST_F(FixedUpdateInputTest, CountsAPressOfTheFrameInWhichItIsFirstAskedAndAStepOnce) {
  devices.mouse.Press(engine::MouseButton::Right);
  Frame();
  devices.mouse.Press(engine::MouseButton::Left);
  Frame();
  // Asking is what starts the watch. The left answer is false, so || goes on to ask for the right
  // button too.
  EXPECT_FALSE(input.GetMouseButton(0) || input.GetMouseButton(1));
  input.AdvanceFixedStep();
  // The second call must not use up the press, which still counts as down afterwards.
  input.AdvanceFixedStep();
  EXPECT_TRUE(input.GetMouseButtonDown(0));
  EXPECT_FALSE(input.GetMouseButton(1)) << "it was down before anybody watched it";
}

TEST_F(FixedUpdateInputTest, RefusesWhatNoDeviceHas) {
  // Unknown names, codes and button numbers throw instead of counting as not pressed.
  EXPECT_THROW(input.GetKey("any"), std::out_of_range);
  for (const int code : {-1, 328}) EXPECT_THROW(input.GetKey(KeyCode{code}), std::out_of_range);
  for (const int button : {-1, 3}) EXPECT_THROW(input.GetMouseButton(button), std::out_of_range);
}

}  // namespace
}  // namespace quellin::input
