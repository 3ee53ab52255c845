/*
 * Passes the local time and the scene's name on through events, and writes the graphics device's
 * name into a label, when the components are enabled or started.
 */
#include "ui/widgets/Readouts.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/MainScene.h"
#include "engine/text/DateFormat.h"
#include "engine/ui/Label.h"
#include "engine/view/Graphics.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

void Clock::WhenEnabled() {
  // Ends the loop of an earlier enabling, so that two don't run side by side.
  StopRoutines();
  StartRoutine(Run());
}

engine::Routine Clock::Run() {
  for (;;) {
    const auto now = engine::DateTime(engine::Clock::Utc()).ToLocal();
    const std::string text = engine::FormatDate(now, "h:mm tt");
    OnTimeSet.Raise(text);
    engine::LogInfo("Current time: " + text);
    // Sleeps for the rest of the minute: at 3:07:42 for 18 seconds, at 3:07:00 for 60.
    co_await engine::RealDelay(60 - now.Split().second);
  }
}

void GetSceneName::WhenEnabled() {
  OnSceneNameGet.Raise(engine::MainScene().Name());
}

void DeviceTypeUI::WhenStarted() {
  Beside<engine::Label>(*this).text =
      engine::GraphicsDeviceName() + '\n' + engine::kGraphicsInterface;
}

}  // namespace zevrin::ui::widgets
