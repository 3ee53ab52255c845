/*
 * Keeps, for each changed thing, the function that restores it, under the thing's address; End()
 * runs them all and starts afresh.
 */
#include "engine/core/Visit.h"

#include <map>

#include "engine/core/Guard.h"

namespace engine {
namespace {

std::map<const void*, std::function<void()>>& Changed() {
  static auto* changed = new std::map<const void*, std::function<void()>>;
  return *changed;
}

}  // namespace

void Visit::Changes(const void* what, std::function<void()> putBack) {
  if (Acting::Now() != Actor::Program) Changed().try_emplace(what, std::move(putBack));
}

void Visit::End() {
  // As the program, so that a function that itself calls Changes() records nothing for the next
  // visit.
  const Acting program(Actor::Program);
  for (const auto& [what, putBack] : std::exchange(Changed(), {})) {
    Guarded("Putting back what a space has changed", nullptr, putBack);
  }
}

}  // namespace engine
