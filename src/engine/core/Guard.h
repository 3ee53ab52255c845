#pragma once
#include <exception>
#include <optional>
#include <string_view>

#include "engine/core/Console.h"

namespace engine {

/// Writes the one error line of a call that failed.
void ReportFailure(std::string_view what, std::exception_ptr failure,
                   const Object* context = nullptr);

/// Runs one call of the frame, for its owner if it has one, or else for whoever acts. An exception
/// ends that call alone and is written as an error line.
template <class Call>
bool Guarded(std::string_view what, const Object* whose, Call&& call) {
  std::optional<Acting> as;  // it is of the main thread
  if (whose) as.emplace(whose->ActsFor());
  try {
    call();
    return true;
  } catch (...) {
    ReportFailure(what, std::current_exception(), whose);
    return false;
  }
}

/// The same for somebody else than the object that it is about.
template <class Call>
bool GuardedFor(Actor actor, std::string_view what, const Object* about, Call&& call) {
  return Guarded(what, about, [&] {
    const Acting as(actor);
    call();
  });
}

}  // namespace engine
