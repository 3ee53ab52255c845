/*
 * Keeps the mark in step with the state before listeners hear of a change.
 */
#include "engine/ui/Toggle.h"

namespace engine {

void Toggle::SetIsOn(bool on) {
  if (on == isOn_) return;
  SetSilently(on);
  OnValueChanged.Raise(on);
}

void Toggle::SetSilently(bool on) {
  isOn_ = on;
  if (mark) mark->SetEnabled(on);
}

}  // namespace engine
