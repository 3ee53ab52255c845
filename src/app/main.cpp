#include <chrono>
#include <cstring>
#include <string>
#include <thread>

#include "app/FirstComponents.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/loop/Frame.h"
#include "engine/scene/Asset.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"

int main(int count, char** arguments) {
  double seconds = 1e9;
  for (int i = 1; i + 1 < count; ++i) {
    if (std::strcmp(arguments[i], "--seconds") == 0) seconds = std::stod(arguments[i + 1]);
  }

  engine::RegisterSceneTypes();
  zevrin::app::RegisterFirstComponents();
  engine::Assets::AddFolder(ASSETS);
  const auto loading = engine::OpenScene("scenes/First");

  using Steady = std::chrono::steady_clock;
  auto last = Steady::now();
  while (engine::Clock::UnscaledNow() < seconds) {
    std::this_thread::sleep_until(last + std::chrono::microseconds(16'667));
    const auto now = Steady::now();
    engine::Frame::Run(std::chrono::duration<double>(now - last).count());
    last = now;
    if (loading.WhenOpen().Status() == engine::TaskStatus::Failed) return 1;
  }
  engine::Scenes::EndAll();
  engine::LogInfo("Ended after " + std::to_string(engine::Clock::Frame()) + " frames");
  return 0;
}
