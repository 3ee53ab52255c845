#pragma once
#include <string>
#include <vector>

#include "engine/animation/AnimatorController.h"

namespace engine {

enum class ParameterKind { Float, Integer, Bool, Trigger };

struct AnimatorParameter {
  std::string name;
  NameHash hash;
  ParameterKind kind;
  double value;  // flags and triggers: 0 or 1
};

/// The parameters of one animator.
class AnimatorParameters {
 public:
  /// Takes on what a controller declares.
  void Reset(const AnimatorController& controller);

  const std::vector<AnimatorParameter>& All() const { return all_; }
  double Get(NameHash name) const;
  void Set(NameHash name, double value);

  bool Hold(const std::vector<AnimatorCondition>& conditions) const;
  void UseUpTriggers(const std::vector<AnimatorCondition>& conditions);

 private:
  std::vector<AnimatorParameter> all_;
};

}  // namespace engine
