/*
 * Works out one state of the mouse pointer from what the program wants, what the space wants,
 * whether the person has taken it back, and which screens need it. Nothing stores the outcome:
 * Present() derives it each time. The setters go through Change(), which raises Changed() only if
 * the outcome differs, so a wish that is overruled is kept silently.
 */
#include "engine/input/Cursor.h"

#include <algorithm>
#include <vector>

#include "engine/core/Acting.h"
#include "engine/core/Ref.h"

namespace engine {
namespace {

struct PointerState {
  Cursor::Wish ofProgram, ofSpace;
  bool isTaken = false;                // from the space
  std::vector<Ref<Object>> screens{};  // that need it
};

PointerState& ThePointer() {
  static auto* state = new PointerState;
  return *state;
}

Cursor::Wish Present() {
  const auto& [ofProgram, ofSpace, isTaken, screens] = ThePointer();
  // A living screen overrules all else; a Ref whose screen has gone no longer counts.
  if (std::ranges::any_of(screens, [](const auto& screen) { return !!screen; })) return {};
  if (isTaken) return ofProgram;
  // The program's lock goes first, but either side can hide the pointer: Confined by the program
  // and Locked and hidden by the space make it confined and hidden.
  return {ofProgram.lock == CursorLock::None ? ofSpace.lock : ofProgram.lock,
          ofProgram.isVisible && ofSpace.isVisible};
}

Cursor::Wish& OfWhoeverActs() {
  return Acting::Now() == Actor::Stranger ? ThePointer().ofSpace : ThePointer().ofProgram;
}

// The part must lie within ThePointer(), or the two calls of Present() could not differ.
template <class T>
void Change(T& part, const T& value) {
  const Cursor::Wish before = Present();
  part = value;
  if (Present() != before) Cursor::Changed().Raise();
}

}  // namespace

CursorLock Cursor::Lock() {
  return Present().lock;
}
bool Cursor::IsVisible() {
  return Present().isVisible;
}

const Cursor::Wish& Cursor::Wanted() {
  return OfWhoeverActs();
}
void Cursor::SetLock(CursorLock lock) {
  Change(OfWhoeverActs().lock, lock);
}
void Cursor::SetVisible(bool visible) {
  Change(OfWhoeverActs().isVisible, visible);
}

void Cursor::SetNeeded(Object& screen, bool isNeeded) {
  // Works on a copy, so that Change() still sees the old list when it asks for the state before.
  auto screens = ThePointer().screens;
  // Takes the screen itself out too, so that asking twice doesn't list it twice.
  std::erase_if(screens, [&](const auto& each) { return !each || each == &screen; });
  if (isNeeded) screens.emplace_back(&screen);
  Change(ThePointer().screens, screens);
}

bool Cursor::TakeFromSpace() {
  // The space must want something that also makes a difference: if both sides want the same lock
  // and a visible pointer, there is nothing to take and the answer is false.
  const bool isHeld = ThePointer().ofSpace != Wish() && Present() != ThePointer().ofProgram;
  if (isHeld) Change(ThePointer().isTaken, true);
  return isHeld;
}
void Cursor::ReturnToSpace() {
  Change(ThePointer().isTaken, false);
}

void Cursor::Free() {
  // Both wishes and isTaken fall back to their defaults in one change, so Changed() is raised once
  // at most; open screens stay.
  Change(ThePointer(), {.screens = ThePointer().screens});
}

Notice<>& Cursor::Changed() {
  static auto* notice = new Notice<>("When the cursor changed");
  return *notice;
}

}  // namespace engine
