/*
 * Ties shared numbers to other places: to the stored preferences, to calls from events, and to a
 * second reference. Saving and following both hang on the variable's OnChanged and last only while
 * the component is enabled.
 */
#include "games/course/Counters.h"

#include "engine/core/Console.h"
#include "engine/math/Scalar.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneKey.h"

namespace zevrin::games::course {

using engine::Preferences, engine::SceneKey;

void SaveLoadIntAtom::WhenEnabled() {
  atomVariable->OnChanged.Add(this, &SaveLoadIntAtom::Save);
}

void SaveLoadIntAtom::WhenStarted() {
  const int value = Preferences::Int(SceneKey(*this, atomVariable->name).Text());
  atomVariable->Set(value);
  engine::LogInfo("[SaveLoadAtom] " + atomVariable->name + " loaded " + std::to_string(value));
}

void SaveLoadIntAtom::WhenDisabled() {
  if (atomVariable) atomVariable->OnChanged.Remove(this, &SaveLoadIntAtom::Save);
}

void SaveLoadIntAtom::Save(int value) {
  const SceneKey key(*this, atomVariable->name);
  // If either check fails, the new value stays in the variable alone, and no line in the log
  // claims that it was saved.
  if (!key.IsFree() || !key.HasRoom()) return;
  Preferences::Set(key.Text(), value);
  engine::LogInfo("[SaveLoadAtom] " + atomVariable->name + " saved " + std::to_string(value));
}

void IntReferenceHelper::Add(int more) {
  // The sum is made in double, where two ints can't overflow: 2147483647 + 1 is exactly 2147483648
  // there.
  Set(engine::ToInteger<int>(static_cast<double>(intReference.Get()) + more));
}

void IntVariableSyncValue::WhenEnabled() {
  intVariable_local->OnChanged.Add(this, &IntVariableSyncValue::SyncValue);
  // Changes made while this was disabled were not heard, so the reference catches up here.
  if (trigerInitialEvents) SyncValue(intVariable_local->Get());
}

void IntVariableSyncValue::WhenDisabled() {
  if (!intVariable_local) return;
  intVariable_local->OnChanged.Remove(this, &IntVariableSyncValue::SyncValue);
}

}  // namespace zevrin::games::course
