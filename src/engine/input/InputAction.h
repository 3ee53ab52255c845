#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/input/InputAssetData.h"
#include "engine/input/InputDevice.h"
#include "engine/input/InputModifiers.h"
#include "engine/scene/Event.h"
#include "engine/text/Enumeration.h"

namespace engine {

class ActionSource;
class InputAction;
class InputAsset;

/// Value: follows its controls; of several that are moved, the strongest counts. Button: happens
/// once for each press. PassThrough: tells each change of each control.
enum class ActionType { Value, Button, PassThrough };
BOOST_DESCRIBE_ENUM(ActionType, Value, Button, PassThrough)

/// Disabled; enabled and idle; begun; happening. Canceled is only ever told, not kept.
enum class ActionPhase { Disabled, Waiting, Started, Performed, Canceled };
BOOST_DESCRIBE_ENUM(ActionPhase, Disabled, Waiting, Started, Performed, Canceled)

/// What an action tells its listeners.
struct ActionContext {
  Ref<InputAction> action;
  ActionPhase phase;
  InputKind kind;  // of the value
  InputValue value;

  template <class T>
  T Read() const {
    return value.As<T>();
  }
};

/// Something that a person can mean to do, whatever he does it with: "Move", "Jump". It belongs to
/// an InputAsset. Nothing comes from an action that is not enabled.
class InputAction : public Object {
 public:
  Event<ActionContext> OnStarted;
  Event<ActionContext> OnPerformed;
  Event<ActionContext> OnCanceled;

  const std::string& Name() const { return data_.name; }
  const std::string& Id() const { return data_.id; }
  const InputActionData& Data() const { return data_; }
  ActionType Type() const { return type_; }
  InputAsset& Owner() const { return asset_; }
  const std::string& MapName() const { return map_.name; }

  /// An action with `initialStateCheck` takes what its controls say when it is enabled; others wait
  /// for the next change. Disabling one that is under way cancels it.
  void Enable();
  void Disable();
  /// For whoever switches all of its map: what the program has enabled by itself stays on.
  void EnableWithMap();
  void DisableWithMap();
  bool IsEnabled() const { return phase_ != ActionPhase::Disabled; }
  ActionPhase Phase() const { return phase_; }

  /// Its value now; zero while nothing happens.
  template <class T>
  T Read() const {
    return value_.As<T>();
  }
  /// By how much to turn or move something in this frame: what a mouse did since the last one, or
  /// the value of a stick for each 60th of a second that it is held.
  Vector2 ReadMotion() const;
  /// Whether it was performed in this frame.
  bool WasPerformed() const;
  /// What drives it; none while nothing happens.
  const InputControl* ActiveControl() const;
  std::optional<InputKind> ActiveKind() const;

  /// Its bindings in order, composites before their parts.
  std::vector<const InputBinding*> Bindings() const;
  /// Replaces the processors of one binding for this run.
  void OverrideProcessors(const InputBinding& binding, std::string processors);

  /// "Player/Move".
  std::string Describe() const override { return map_.name + '/' + data_.name; }

 private:
  friend class InputAsset;
  using Source = std::shared_ptr<ActionSource>;

  InputAction(InputAsset& asset, const InputMapData& map, const InputActionData& data);
  ~InputAction() override = default;

  void FindSources();
  void WhenDevicesChanged();
  Source SourceOf(const InputBinding& binding, Source source) const;
  void ReadAll();
  void WhenChanged(const Source& source);
  void Take(const Source& source);
  void Pass(const Source& source);
  void Decide(const Source& changed);
  void Perform();
  void Rest();
  void Tell(Event<ActionContext>& event, ActionPhase phase);
  void StepTime();

  InputAsset& asset_;
  const InputMapData& map_;
  const InputActionData& data_;
  const ActionType type_;
  const std::vector<InputProcessor> processors_;
  std::map<const InputBinding*, std::string> overrides_;

  std::vector<Source> sources_;
  Source driver_;
  ActionPhase phase_ = ActionPhase::Disabled;
  bool isOnByItself_ = false;
  InputValue value_;
  std::int64_t performed_ = 0;
};

}  // namespace engine
