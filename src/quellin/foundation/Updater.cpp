/*
 * Keeps one list for each of the two interfaces and steps its entries from last to first. The
 * first RegisterForUpdate() puts UpdateAll() into the frame, ahead of the component steps;
 * LateUpdateAll() is not put there by this code. Each entry pairs the plain pointer with a
 * reference that tells whether a scene object still exists.
 */
#include "quellin/foundation/Updater.h"

#include "engine/core/Guard.h"
#include "engine/core/Ref.h"
#include "engine/loop/Frame.h"
#include "quellin/foundation/Values.h"

namespace quellin {
namespace {

template <class Item>
struct Entry {
  explicit Entry(Item* item) : item(item), sceneObject(dynamic_cast<engine::Object*>(item)) {}

  // A plain object has no id and so does not count as gone; it must deregister while it is alive.
  bool IsGone() const { return sceneObject.Id() && !sceneObject; }
  // The id is compared too, because a new object may get the address of one that is gone.
  friend bool operator==(const Entry& a, const Entry& b) {
    return a.item == b.item && a.sceneObject.Id() == b.sceneObject.Id();
  }

  Item* item;
  engine::Ref<engine::Object> sceneObject;  // the same, if it is one
};

template <class Item>
Values<Entry<Item>>& Entries() {
  static auto* entries = new Values<Entry<Item>>;
  return *entries;
}

template <class Item>
void StepAll(void (Item::*step)()) {
  for (const auto& entry : Entries<Item>()) {
    if (entry.IsGone()) {
      // Safe for the loop: the entry is a copy, and the list corrects the positions of running
      // loops.
      Entries<Item>().Remove(entry);
      continue;
    }
    // Held for the whole step, since the step may let go of its own object.
    const engine::Hold hold(entry.sceneObject.Get());
    engine::Guarded("A step failed", entry.sceneObject.Get(), [&] { (entry.item->*step)(); });
  }
}

}  // namespace

void Updater::RegisterForUpdate(IUpdatable* item) {
  static bool isInFrame = false;
  if (!std::exchange(isInFrame, true)) {
    engine::Frame::InsertBefore("Update", "ComponentSteps", {"Updater", UpdateAll});
  }
  Entries<IUpdatable>().Add(Entry(item));
}
void Updater::DeregisterForUpdate(IUpdatable* item) {
  // Builds a new entry to compare with, and its cast reads the object, so the item must still
  // exist here.
  Entries<IUpdatable>().Remove(Entry(item));
}
void Updater::RegisterForLateUpdate(ILateUpdatable* item) {
  Entries<ILateUpdatable>().Add(Entry(item));
}
void Updater::DeregisterForLateUpdate(ILateUpdatable* item) {
  Entries<ILateUpdatable>().Remove(Entry(item));
}

void Updater::UpdateAll() {
  StepAll(&IUpdatable::Update);
}
void Updater::LateUpdateAll() {
  StepAll(&ILateUpdatable::LateUpdate);
}

}  // namespace quellin
