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

const AnimatorParameter* AnimatorParameters::Find(NameHash name) const {
  const auto found = std::ranges::find(all_, name, &AnimatorParameter::hash);
  return found == all_.end() ? nullptr : &*found;
}

double AnimatorParameters::Get(NameHash name) const {
  const auto* parameter = Find(name);
  return parameter ? parameter->value : 0;
}

void AnimatorParameters::Set(NameHash name, double value) {
  if (const auto* parameter = Find(name)) const_cast<AnimatorParameter*>(parameter)->value = value;
}

bool AnimatorParameters::Hold(const std::vector<AnimatorCondition>& conditions) const {
  return std::ranges::all_of(conditions, [this](const AnimatorCondition& condition) {
    return condition.Holds(Get(condition.parameter));
  });
}

void AnimatorParameters::UseUpTriggers(const std::vector<AnimatorCondition>& conditions) {
  for (const auto& condition : conditions) {
    const auto* parameter = Find(condition.parameter);
    if (parameter && parameter->kind == ParameterKind::Trigger) Set(condition.parameter, 0);
  }
}

}  // namespace engine
