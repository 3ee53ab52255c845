/*
 * Keeps nested groups as a stack: each one remembers the outer group and hands back to it in
 * Finish() or, if that wasn't reached, in the destructor.
 */
#include "engine/scene/Building.h"

#include <algorithm>

#include "engine/scene/Component.h"
#include "engine/scene/ComponentSteps.h"

namespace engine {

Building* Building::current = nullptr;

Building::Building() : outer_(std::exchange(current, this)) {}

Building::~Building() {
  if (current == this) current = outer_;
}

void Building::Finish() {
  current = outer_;
  // All flags fall before the first refresh, since a callback may refresh another component of the
  // group, which would be ignored while its flag is set.
  for (const auto& waiting : waiting_) waiting.component->building_ = false;
  Refresh(waiting_);
}

void Building::Refresh(std::vector<Waiting>& components) {
  std::ranges::stable_sort(components, {}, [](const Waiting& waiting) {
    return ComponentSteps::OrderOf(*waiting.component);
  });
  for (const auto& waiting : components) waiting.component->Refresh();
}

}  // namespace engine
