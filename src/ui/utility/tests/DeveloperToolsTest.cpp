/*
 * Tests the developer components through the events they raise and the lines they log. Listen ties
 * an event to a word, and Heard returns the words in the order in which they came, so each
 * expected string checks order and number at once.
 */
#include "ui/utility/DeveloperTools.h"

#include "engine/platform/CommandLine.h"
#include "engine/platform/Preferences.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "ui/utility/tests/RelayTest.h"

namespace zevrin::ui::utility {
namespace {

using namespace engine;
using DeveloperTools = RelayTest;

TEST_F(DeveloperTools, DebuggingCountsFromTheNextEnabling) {
  auto& gate = world.Add<DebugOnlyEvent>();
  Listen(gate.onDebug, "debug");
  Listen(gate.onRelease, "release");
  const auto enable = [&] {
    gate.SetEnabled(false);
    gate.SetEnabled(true);
  };
  // A value other than 1 turns debugging on as well.
  Preferences::Set("DebugMode", 7);
  enable();
  // The toggle adds no word of its own; "release" comes with the next enabling.
  gate.ToggleDebug();
  enable();
  // The switch on the command line outweighs the preference that was just turned off.
  CommandLine::Set({"--development"});
  enable();
  EXPECT_EQ(Heard(), "debug release debug ");
}

TEST_F(DeveloperTools, AllHearOfAChangeOfTheSettingsAndOfANewcomer) {
  auto& first = world.Add<DeveloperSettingsEvent>();
  Listen(first.onDeveloperSettingsEnabled, "on");
  Listen(first.onDeveloperSettingsDisabled, "off");
  auto& second = world.Add<DeveloperSettingsEvent>();
  // The newcomer and this call together give a single "off".
  second.DisableDeveloperSettings();
  second.ToggleDeveloperSettings();
  EXPECT_EQ(Preferences::Int("DeveloperSettingsEnabled"), 1);
  // Once disabled, it misses the last toggle, so no second "off" follows.
  first.SetEnabled(false);
  second.ToggleDeveloperSettings();
  EXPECT_EQ(Heard(), "off on ");
}

TEST_F(DeveloperTools, EveryFifthTapShowsOrHidesTheMenu) {
  auto& menu = world.Add<HiddenMenuEvent>();
  Listen(menu.onToggle);
  Listen(menu.onActivated, "shown");
  // The fifth tap shows the menu and the tenth hides it, which onActivated doesn't tell. The last
  // four are too few for another change.
  for (int tap = 0; tap < 14; ++tap) menu.OnTap();
  EXPECT_EQ(Heard(), "True shown False ");
}

TEST_F(DeveloperTools, TheBuildDateIsShownForFiveSeconds) {
  const auto isShown = [] {
    for (const Canvas* canvas : Canvas::All()) {
      for (const auto& shown : canvas->Graphics()) {
        const auto* label = dynamic_cast<Label*>(shown.graphic);
        if (label && label->text == "BuildDate: Unknown") return true;
      }
    }
    return false;
  };
  world.Add<SceneBuildDate>().date.reset();
  // 19 frames of 0.25 s make 4.75 s, just under the five; three more make 5.5 s.
  world.Frames(19, 0.25);
  EXPECT_TRUE(isShown());
  world.Frames(3, 0.25);
  EXPECT_FALSE(isShown());
}

TEST_F(DeveloperTools, ASharedNumberIsLoggedWhileItIsWatched) {
  const std::unique_ptr<SharedInt, Expiring> score(new SharedInt);
  score->name = "Score";
  auto& watcher = Asleep<AtomIntListenerDebug>();
  // Set while the object is still asleep, since waking logs the current value, 0.
  watcher.testVariable = score.get();
  for (const bool active : {true, false}) {
    watcher.Owner().SetActive(active);
    // The first change is logged as 1. The second, to 2, comes when the object is inactive and
    // leaves no line.
    score->Set(score->Get() + 1);
  }
  EXPECT_THAT(world.lines.Texts(),
              testing::ElementsAre("[AtomDebug] atom Score = 0", "[AtomDebug] atom Score = 1"));
}

}  // namespace
}  // namespace zevrin::ui::utility
