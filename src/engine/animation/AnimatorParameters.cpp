#include "engine/animation/AnimatorParameters.h"

#include <algorithm>

namespace engine {

void AnimatorParameters::Reset(const AnimatorController& controller) {
  all_.clear();
  const auto add = [this](const std::string& name, ParameterKind kind, double value) {
    all_.push_back({name, name, kind, value});
  };
  for (const auto& [name, value] : controller.floats) add(name, ParameterKind::Float, value);
  for (const auto& [name, value] : controller.integers) add(name, ParameterKind::Integer, value);
  for (const auto& [name, value] : controller.bools) add(name, ParameterKind::Bool, value);
  for (const auto& name : controller.triggers) add(name, ParameterKind::Trigger, 0);
}

double AnimatorParameters::Get(NameHash name) const {
  const auto found = std::ranges::find(all_, name, &AnimatorParameter::hash);
  return found == all_.end() ? 0 : found->value;
}

void AnimatorParameters::Set(NameHash name, double value) {
  const auto found = std::ranges::find(all_, name, &AnimatorParameter::hash);
  if (found != all_.end()) found->value = value;
}

bool AnimatorParameters::Hold(const std::vector<AnimatorCondition>& conditions) const {
  return std::ranges::all_of(conditions, [this](const AnimatorCondition& condition) {
    return condition.Holds(Get(condition.parameter));
  });
}

void AnimatorParameters::UseUpTriggers(const std::vector<AnimatorCondition>& conditions) {
  for (auto& parameter : all_) {
    if (parameter.kind != ParameterKind::Trigger) continue;
    const auto asks = [&](const auto& each) { return each.parameter == parameter.hash; };
    if (std::ranges::any_of(conditions, asks)) parameter.value = 0;
  }
}

}  // namespace engine
