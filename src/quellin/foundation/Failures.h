#pragma once
#include <exception>

#include "engine/loop/Task.h"

namespace quellin {

/// What a failure was caused by; none if it says nothing about that.
std::exception_ptr InnerException(const std::exception_ptr& failure);

/// Looks for a kind of failure in one, or in what caused it. The result lives as long as the
/// failure.
template <class Exception>
const Exception* TryExtract(std::exception_ptr failure) {
  for (; failure; failure = InnerException(failure)) {
    try {
      std::rethrow_exception(failure);
    } catch (const Exception& found) {
      return &found;
    } catch (...) {
    }
  }
  return nullptr;
}

inline bool WasCanceled(const std::exception_ptr& failure) {
  return TryExtract<engine::Cancelled>(failure) != nullptr;
}

}  // namespace quellin
