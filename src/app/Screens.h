#pragma once
#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Listed.h"
#include "engine/scene/Transform.h"
#include "engine/scene/Types.h"
#include "engine/ui/PanelFitter.h"
#include "engine/ui/StringTable.h"

// How the program's screens open and close: one at a time, and each of them by Escape.

namespace zevrin::app {

/// Makes a screen of its object, which is open while it is active. Opening one closes the other.
class OpenScreen : public engine::Listed<OpenScreen> {
 public:
  /// Mouse and keys are for the screen alone, and the player stands still.
  bool holdsPlayer = true;

  static bool IsAnyOpen() { return !All().empty(); }
  static bool IsPlayerHeld() { return std::ranges::any_of(All(), &OpenScreen::holdsPlayer); }
  static void CloseAny() { CloseAllBut(nullptr); }
  void Toggle();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  static bool MayClose(const OpenScreen& screen);
  static void CloseAllBut(const OpenScreen* kept);
};
BOOST_DESCRIBE_STRUCT(OpenScreen, (), (holdsPlayer, Toggle))

/// Says what the dropdown on its object offers in the words of a table, whose keys its options are.
/// The last ones are left out if the table doesn't know them.
class OptionTexts : public engine::Component {
 public:
  engine::Ref<engine::StringTable> table;

 protected:
  void EachFrameLate() override;

 private:
  std::vector<std::string> keys_, shown_;
};
BOOST_DESCRIBE_STRUCT(OptionTexts, (), (table))

/// For what has to wait, or to step back, while a screen is open.
class ScreenWatcher : public engine::Component {
 public:
  // At the end of a frame that has changed it: whether they are, and whether the player can move.
  engine::Event<bool> OnAllClosed;
  engine::Event<bool> OnPlayerFree;

  void CloseScreen() { OpenScreen::CloseAny(); }

 protected:
  void EachFrameLate() override;

 private:
  bool areAllClosed_ = true;
  bool isPlayerFree_ = true;
};
BOOST_DESCRIBE_STRUCT(ScreenWatcher, (), (OnAllClosed, OnPlayerFree, CloseScreen))

/// Moves what a PanelFitter places aside when a panel of the open screen would lie on it, and hides
/// it where there is no room for both: it may lie above a space's screens. Also moves it out of the
/// middle while the player aims there to build.
class BesideScreens : public engine::Component {
 public:
  bool moves = true;  // otherwise it is hidden at once
  /// So much around the middle of the lower edge is left to others, unless it is aligned above.
  engine::Vector2 freeBelow;
  /// Hangs below the free corner, and is left free, too, while the player can move.
  engine::Ref<engine::RectTransform> belowCorner;

 protected:
  void EachFrameLate() override;

 private:
  void KeepFromBelow(engine::PanelFitter& fitter, const engine::Rect& screen) const;
  void StayBelowCorner(engine::PanelFitter& fitter);
  static void KeepFromMiddle(engine::PanelFitter& fitter, const engine::Rect& screen);

  std::optional<float> freeCorner_;  // its height without what hangs below
};
BOOST_DESCRIBE_STRUCT(BesideScreens, (), (moves, freeBelow, belowCorner))

/// Leads back to the space that the person was in, from a scene that is no space.
class WayBack : public engine::Listed<WayBack> {
 public:
  void Return();
};
BOOST_DESCRIBE_STRUCT(WayBack, (), (Return))

/// Goes one step back: out of the open screen, or else along a WayBack or to the own avatar.
class StepBack : public engine::Component {
 public:
  engine::Event<> OnNothingOpen;

  void GoBack();
};
BOOST_DESCRIBE_STRUCT(StepBack, (), (OnNothingOpen, GoBack))

/// Writes the keys on a label, and fades the canvas group on its object out once the player has
/// walked some steps.
class KeyHints : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> label;
  engine::LocalizedString keys;
  engine::LocalizedString headsetKeys;  // in their place, with a headset
  engine::LocalizedString buildKey;     // follows them where one can build

  /// Until he has walked again.
  void ShowAgain() { walked_ = 0; }

 protected:
  void EachFrameLate() override;

 private:
  void CountSteps();

  std::optional<engine::Vector3> place_;
  float walked_ = 0;  // metres
};
BOOST_DESCRIBE_STRUCT(KeyHints, (), (label, keys, headsetKeys, buildKey, ShowAgain))

void RegisterScreens();

}  // namespace zevrin::app
