/*
 * Makes a scene active for a test and then runs the engine's frames only when the test asks for
 * them.
 */
#include "engine/testing/TestWorld.h"

#include "engine/loop/Background.h"
#include "engine/loop/Clock.h"
#include "engine/loop/Frame.h"
#include "engine/loop/MainThread.h"
#include "engine/scene/SceneTypes.h"

namespace engine {

TestWorld::TestWorld() {
  MainThread::Adopt();
  Background::DoInPlace();
  RegisterSceneTypes();
  Scenes::SetActive(Scenes::Make("Test"));
}

TestWorld::~TestWorld() {
  Scenes::EndAll();
}

void TestWorld::Frames(int count, double seconds) {
  for (int i = 0; i < count; ++i) Frame::Run(seconds);
}

void TestWorld::Seconds(double seconds) {
  // The tiny allowance keeps rounding in the summed frame times from costing an extra frame.
  const double end = Clock::UnscaledNow() + seconds - 1e-9;
  while (Clock::UnscaledNow() < end) Frames();
}

}  // namespace engine
