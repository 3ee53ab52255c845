/*
 * Treats a screen as open while its object is active, which makes OpenScreen::All() the shared
 * record of open screens. Enabling one closes the others that may be closed, and takes the
 * player's input if it holds him. ScreenWatcher, BesideScreens and KeyHints read that record late
 * in the frame, to announce changes, to move or hide panels and to hide hints. StepBack uses it to
 * choose what a step back leaves.
 */
#include "app/Screens.h"

#include <array>

#include "app/PlayerAvatar.h"
#include "app/PlayerControls.h"
#include "app/Presence.h"
#include "engine/input/Cursor.h"
#include "engine/input/Input.h"
#include "engine/input/Mouse.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Device.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/PersonsAct.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/Label.h"
#include "engine/ui/LayoutPart.h"
#include "engine/ui/PanelFitter.h"
#include "engine/ui/ScreenBoard.h"
#include "engine/xr/XRDevices.h"
#include "player/interaction/InputLocks.h"
#include "player/interaction/Steerable.h"

namespace zevrin::app {

using player::interaction::LockInputManager;

void OpenScreen::WhenEnabled() {
  if (holdsPlayer) LockInputManager::Register(&Owner());
  engine::Cursor::SetNeeded(*this, holdsPlayer);
  CloseAllBut(this);
}

// Unregisters without asking holdsPlayer, so the lock also goes if that field was changed while
// the screen was open.
void OpenScreen::WhenDisabled() {
  LockInputManager::Unregister(&Owner());
  engine::Cursor::SetNeeded(*this, false);
}

void OpenScreen::Toggle() {
  Owner().SetActive(!Owner().IsActive());
}

/// A space leaves the program's screens alone. Only where the person himself uses something there,
/// those that have left him free for it make room; for what is lent to the space all do.
bool OpenScreen::MayClose(const OpenScreen& screen) {
  if (!engine::Foreign::Acts() || engine::Foreign::Is(screen)) return true;
  const bool isLent = engine::Acting::Now() == engine::Actor::Lent;
  return engine::PersonsAct::IsHandled() && (isLent || !screen.holdsPlayer);
}

void OpenScreen::CloseAllBut(const OpenScreen* kept) {
  // Closing a screen takes it out of All(), so the loop runs over a copy. The references are
  // tested again because closing one screen may destroy another.
  const std::vector<engine::Ref<OpenScreen>> open(All().begin(), All().end());
  for (const auto& screen : open) {
    if (screen && screen.Get() != kept && MayClose(*screen)) screen->Owner().SetActive(false);
  }
}

// Only the state at the end of the frame counts: when one screen replaces another of its kind
// within a frame, neither event is raised.
void ScreenWatcher::EachFrameLate() {
  const bool areAllClosed = !OpenScreen::IsAnyOpen();
  const bool isPlayerFree = !OpenScreen::IsPlayerHeld();
  if (std::exchange(areAllClosed_, areAllClosed) != areAllClosed) OnAllClosed.Raise(areAllClosed);
  if (std::exchange(isPlayerFree_, isPlayerFree) != isPlayerFree) OnPlayerFree.Raise(isPlayerFree);
}

namespace {

constexpr engine::Vector2 kLeast{240, 160};  // for a panel that gives way

/// The largest part of a room that lies to one side of a thing.
engine::Rect LargestBeside(const engine::Rect& room, const engine::Rect& thing) {
  // In a room of 1000 by 600, a thing that covers x from 600 to 1000 at full height leaves 600 by
  // 600 on its left, and that is returned. A side where the thing reaches past the room's edge has
  // a negative size and counts as zero.
  const engine::Vector2 low = room.Min(), high = room.Max();
  const std::array sides{
      engine::Rect{low.x, low.y, thing.x - low.x, room.height},
      engine::Rect{thing.Max().x, low.y, high.x - thing.Max().x, room.height},
      engine::Rect{low.x, low.y, room.width, thing.y - low.y},
      engine::Rect{low.x, thing.Max().y, room.width, high.y - thing.Max().y},
  };
  return *std::ranges::max_element(sides, {}, [](const engine::Rect& side) {
    return std::max(side.width, 0.0f) * std::max(side.height, 0.0f);
  });
}

}  // namespace

void BesideScreens::EachFrameLate() {
  auto& fitter = Owner().Need<engine::PanelFitter>();
  const engine::Ref above = GetTransform().Parent();
  auto& parent = dynamic_cast<engine::RectTransform&>(*above);
  // Each frame begins from the usual place. If last frame's area stayed, the panel would no longer
  // overlap the screen and would jump back and forth.
  fitter.area.reset();
  if (!BuildMode::IsOn()) KeepFromBelow(fitter, parent.LocalRect());
  StayBelowCorner(fitter);
  auto& group = Owner().Need<engine::CanvasGroup>();
  group.Show(true);
  if (!OpenScreen::IsAnyOpen()) return;
  // The reset area has to reach the actual corners before they are measured below.
  engine::RebuildLayout(parent);
  // Takes two opposite corners into the parent's coordinates, so that panels from different
  // canvases can be compared.
  const auto placeOf = [&parent](const engine::Component& part) {
    const auto corners = part.Owner().Need<engine::RectTransform>().WorldCorners();
    const engine::Vector3 low = parent.ToLocalPoint(corners[0]);
    const engine::Vector3 size = parent.ToLocalPoint(corners[2]) - low;
    return engine::Rect{low.x, low.y, size.x, size.y};
  };
  const engine::Rect usual = placeOf(*this);
  for (const auto* screen : OpenScreen::All()) {
    for (const auto* panel : screen->Owner().GetAllDownwards<engine::PanelFitter>()) {
      if (!placeOf(*panel).Overlaps(usual)) continue;
      const engine::Rect room = LargestBeside(parent.LocalRect(), placeOf(*panel));
      if (moves && room.width >= kLeast.x && room.height >= kLeast.y) {
        fitter.area = room;
      } else {
        // Nothing later in the loop shows it again, so one panel without enough room beside it is
        // enough to hide it for this frame.
        group.Show(false);
      }
    }
  }
  if (BuildMode::IsOn()) KeepFromMiddle(fitter, parent.LocalRect());
}

void BesideScreens::StayBelowCorner(engine::PanelFitter& fitter) {
  constexpr float kGap = 8;
  if (!belowCorner) return;
  // The original height is kept once, as fitter.freeCorner.y is overwritten below; otherwise the
  // addition would grow from frame to frame. With 10 at first and a part 50 high, the result stays
  // 10 + 50 + 8 = 68.
  if (!freeCorner_) freeCorner_ = fitter.freeCorner.y;
  const float height = OpenScreen::IsPlayerHeld() ? 0 : belowCorner->Size().y;
  fitter.freeCorner.y = *freeCorner_ + (height > 0 ? height + kGap : 0);
}

/// It gets narrower, or goes above that where it would get too narrow.
void BesideScreens::KeepFromBelow(engine::PanelFitter& fitter, const engine::Rect& screen) const {
  const bool isBelow = fitter.alignment == engine::Alignment::LowerLeft;
  // On a screen 1000 wide with freeBelow.x = 400, 300 are left at the side. A panel 320 wide with
  // a margin of 10 needs 340, so its area is narrowed to 300, which is still at least 240 + 20.
  // With freeBelow.x = 600 only 200 are left, and the area is raised by freeBelow.y instead.
  const float left = (screen.width - freeBelow.x) / 2, margins = 2 * fitter.margin;
  if (!isBelow || freeBelow.x == 0 || left >= fitter.width + margins) return;
  fitter.area = screen;
  if (left >= kLeast.x + margins) {
    fitter.area->width = left;
  } else {
    fitter.area->y += freeBelow.y;
    fitter.area->height -= freeBelow.y;
  }
}

/// There the player aims at what he takes and where he puts it.
void BesideScreens::KeepFromMiddle(engine::PanelFitter& fitter, const engine::Rect& screen) {
  constexpr float kAround = 20;
  const engine::Vector2 middle = screen.Center();
  const engine::Rect cross{middle.x - kAround, middle.y - kAround, 2 * kAround, 2 * kAround};
  // Starts from an area that was already chosen, so the way around the middle stays inside it.
  const engine::Rect room = fitter.area.value_or(screen);
  const float left = room.x + fitter.margin;
  const bool isAcross = left < cross.Max().x && left + fitter.width > cross.x;
  if (isAcross) fitter.area = LargestBeside(room, cross);
}

void WayBack::Return() {
  Presence::Return();
}

// Each call takes one step only: the first of these that applies ends it, and OnNothingOpen is
// raised when none did.
void StepBack::GoBack() {
  const bool hasPointer =
      engine::Input::Current<engine::Mouse>() && !engine::ScreenBoard::Current();
  if (hasPointer && engine::Cursor::TakeFromSpace()) return;
  if (OpenScreen::IsAnyOpen()) return OpenScreen::CloseAny();
  if (!WayBack::All().empty()) return WayBack::All().back()->Return();
  if (!player::interaction::Steerable::GoBackFromAny()) OnNothingOpen.Raise();
}

void OptionTexts::EachFrameLate() {
  auto& dropdown = Owner().Need<engine::Dropdown>();
  // The dropdown holds keys when somebody has filled it and texts once this has run. Options that
  // differ from the texts written last must therefore be new keys.
  if (dropdown.options != shown_) {  // somebody has filled it
    // Unknown keys are dropped from the end only, so the options before them keep their index, and
    // a chosen value keeps its meaning.
    keys_ = dropdown.options;
    while (!keys_.empty() && !table->texts.contains(keys_.back())) keys_.pop_back();
  }
  shown_.clear();
  // Looked up in each frame, so changed texts in the table appear without refilling the dropdown.
  for (const auto& key : keys_) shown_.push_back(table->Find(key));
  if (dropdown.options == shown_) return;
  dropdown.options = shown_;
  dropdown.SetSilently(dropdown.Value());
}

void KeyHints::EachFrameLate() {
  constexpr float kEnough = 3;     // metres
  constexpr float kFading = 0.4f;  // seconds
  CountSteps();
  const bool hasHeadset = engine::XRDevices::At(engine::XRNode::Head) ||
                          engine::Device::Profile() == engine::Platform::Headset;
  const bool canBuild = !hasHeadset && !BuildMode::All().empty();
  label->Need<engine::Label>().text =
      (hasHeadset ? headsetKeys : keys).Text() + (canBuild ? "    " + buildKey.Text() : "");
  float& alpha = Owner().Need<engine::CanvasGroup>().alpha;
  const float step = static_cast<float>(engine::Clock::UnscaledDelta()) / kFading;
  // An open screen hides the hints at once, and afterwards they fade in again if he has not walked
  // 3 metres. A frame of 0.1 seconds changes alpha by 0.25.
  alpha = OpenScreen::IsAnyOpen() ? 0 : engine::Clamp01(alpha + (walked_ < kEnough ? step : -step));
}

void KeyHints::CountSteps() {
  constexpr float kLongestStep = 1.5f;  // whoever gets further in a frame has not walked
  // Forgetting the place keeps the distance between an old avatar and the next one from counting
  // as a step.
  if (!PlayerAvatar::Current) return place_.reset();
  // Height is left out, so jumping or falling on the spot is not walking.
  const engine::Vector3 now =
      engine::Scale(PlayerAvatar::Current->GetTransform().Position(), {1, 0, 1});
  // Without an earlier place the step is measured from now to now, which is 0.
  const float step = Distance(std::exchange(place_, now).value_or(now), now);
  if (step < kLongestStep) walked_ += step;
}

void RegisterScreens() {
  using engine::Types;
  Types::Add<OptionTexts>().Requires<engine::Dropdown>();
  Types::Add<BesideScreens>().Requires<engine::PanelFitter>().Requires<engine::CanvasGroup>();
  Types::Add<WayBack>();
  Types::Add<StepBack>();
  Types::Add<KeyHints>().Requires<engine::CanvasGroup>();

  // This object lives until the function returns, so moving a registration across this line
  // changes whether it falls under ForSpaces.
  const engine::ForSpaces rest;
  Types::Add<OpenScreen>();
  Types::Add<ScreenWatcher>().OnlyLent();
}

}  // namespace zevrin::app
