#pragma once
#include <exception>
#include <string_view>
#include <utility>

#include "quellin/foundation/Failures.h"
#include "quellin/foundation/Logger.h"
#include "quellin/foundation/Signal.h"

namespace quellin::core {

/// Raises an event. What a listener throws ends this event for those behind it, and is logged under
/// the given id; being cancelled is no failure.
template <class... Args, class... Values>
void RaiseGuarded(const Signal<Args...>& event, std::string_view name, log::Error id,
                  const Logger& logger, Values&&... values) {
  try {
    event.Raise(std::forward<Values>(values)...);
  } catch (...) {
    const auto failure = std::current_exception();
    if (!WasCanceled(failure)) logger.Error(id, {{"caller", name}, {"exception", failure}});
  }
}

}  // namespace quellin::core
