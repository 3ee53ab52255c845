#pragma once
#include <exception>
#include <string_view>

#include "engine/core/Console.h"

namespace engine {

/// Writes the one error line of a call that failed.
void ReportFailure(std::string_view what, std::exception_ptr failure,
                   const Object* context = nullptr);

/// Runs one call of the frame. An exception ends that call alone and is written as an error line.
template <class Call>
bool Guarded(std::string_view what, const Object* context, Call&& call) {
  try {
    call();
    return true;
  } catch (...) {
    ReportFailure(what, std::current_exception(), context);
    return false;
  }
}

}  // namespace engine
