/*
 * Adjusts at the start how touches and the wheel are read. Two components each apply their own
 * setting once, when they start. The correction for macOS instead goes through all event systems
 * of the open scenes, and does so again whenever a scene has loaded.
 */
#include "player/touch/PointerSettings.h"

#include "engine/core/Console.h"
#include "engine/input/LegacyInput.h"
#include "engine/platform/Host.h"
#include "engine/scene/Asset.h"
#include "engine/text/Numbers.h"
#include "engine/ui/EventSystem.h"

namespace zevrin::player::touch {

using namespace engine;

namespace {

/// An asset, so that it hears of scenes for the whole run.
class ScrollFixer : public Asset {
 public:
  void FixAll() {
    auto scenes = Scenes::All();
    // Objects kept across scenes have a scene of their own, which is added here so their event
    // systems are reached too.
    scenes.push_back(Scenes::Kept());
    for (const Scene& scene : scenes) {
      for (const SceneObject* root : scene.Roots()) {
        for (EventSystem* system : root->GetAllDownwards<EventSystem>()) Fix(*system);
      }
    }
  }

 private:
  static void Fix(EventSystem& system) {
    LogInfo("[EventSystemScrollDeltaFix] Found " + system.Owner().name, &system);
    if (hostSystem != HostSystem::MacOs) return;
    // Sets a fixed value rather than scaling the present one, so going over the same system at
    // each load changes nothing more.
    system.scrollDeltaPerTick = InputSystemUIScrollDeltaFix::MacOSScrollDeltaPerTick;
    LogInfo("[EventSystemScrollDeltaFix] Setting scrollDeltaPerTick to " +
                ToText(system.scrollDeltaPerTick),
            &system);
  }
};

}  // namespace

void SimulatePointerSetting::WhenStarted() {
  if (LegacyInput::SimulatesMouseWithTouches() == simulateMouseWithTouches) return;
  LogInfo("[SimulatePointerSetting] simulateMouseWithTouches = " + ToText(simulateMouseWithTouches),
          this);
  LegacyInput::SimulateMouseWithTouches(simulateMouseWithTouches);
}

void WebGLScrollSpeedFix::WhenStarted() {
  if (hostSystem != HostSystem::Web) return;
  LogInfo("WebGLScrollSpeedFix: Setting scrollDeltaPerTick to " + ToText(scrollDeltaPerTick), this);
  // The event system has to be on the same object as this component.
  Ref(Owner().Get<EventSystem>())->scrollDeltaPerTick = scrollDeltaPerTick;
}

void InputSystemUIScrollDeltaFix::Begin() {
  // A second fixer would listen to the same loads and repeat the work.
  if (Assets::First<ScrollFixer>()) return;
  auto& fixer = Assets::Make<ScrollFixer>("Scroll fixer");
  Scenes::OnLoaded().Add(&fixer, &ScrollFixer::FixAll);
  // Scenes that are already open won't be told of again, so they are done now.
  fixer.FixAll();
}

}  // namespace zevrin::player::touch
