#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/InputDevice.h"
#include "engine/input/InputModifiers.h"

namespace engine {

/// One way to drive an action: a control, or several that a composite makes one value of.
class ActionSource {
 public:
  using Controls = std::vector<const InputControl*>;
  /// The controls of a composite that play one part in it: "up".
  struct Role {
    std::string name;
    Controls controls;
  };

  explicit ActionSource(const InputControl& control);

  /// None when controls are missing that it can't do without, and, with a warning, when there is no
  /// such kind of composite.
  static std::shared_ptr<ActionSource> Composite(std::string_view kind,
                                                 const std::vector<Role>& roles);

  std::vector<InputProcessor> processors;
  std::vector<std::unique_ptr<InputInteraction>> interactions;
  bool isButton = false;  // does nothing until it is pressed far enough

  bool Uses(const InputControl& control) const;
  InputKind Kind() const { return kind_; }

  /// Takes what the controls say now.
  void Read();
  const InputValue& Value() const { return value_; }
  float Strength() const { return strength_; }
  InputProgress Progress() const { return progress_; }

  /// The control that contributes most.
  const InputControl& Active() const;

 private:
  using Combine = InputValue (*)(const std::vector<Controls>& roles);
  struct CompositeKind;
  ActionSource(Combine combine, std::vector<Controls> roles, InputKind kind);
  InputProgress Judge();

  Combine combine_;
  std::vector<Controls> roles_;
  Controls all_;
  InputKind kind_;
  InputValue value_;
  float strength_ = 0;
  InputProgress progress_ = InputProgress::Idle;
};

}  // namespace engine
