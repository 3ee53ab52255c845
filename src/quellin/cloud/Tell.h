#pragma once
#include "engine/core/Guard.h"
#include "quellin/foundation/Signal.h"

namespace quellin::cloud {

/// Raises a signal in the midst of something that must go on, whatever a listener throws.
template <class... Args, class... Values>
void Tell(const Signal<Args...>& signal, const Values&... values) {
  engine::Guarded("A listener to the cloud client failed", nullptr,
                  [&] { signal.Raise(values...); });
}

}  // namespace quellin::cloud
