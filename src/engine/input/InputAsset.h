#pragma once
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/InputAction.h"
#include "engine/json/Json.h"
#include "engine/scene/Asset.h"

namespace engine {

/// Actions that are switched on and off together, "Player" or "UI".
class InputMap {
 public:
  const std::string& Name() const { return data_.name; }
  const std::string& Id() const { return data_.id; }
  const std::vector<InputAction*>& Actions() const { return actions_; }
  /// By exact name or id; none when there is none.
  InputAction* FindAction(std::string_view nameOrId) const;

  void Enable();
  void Disable();
  bool IsEnabled() const;  // any of its actions

 private:
  friend class InputAsset;
  explicit InputMap(const InputMapData& data) : data_(data) {}

  const InputMapData& data_;
  std::vector<InputAction*> actions_;
};

/// Chooses bindings: those that agree with every field that is set. A binding agrees in its groups
/// when it is in one of those named.
struct BindingMask {
  std::optional<std::string> name, path, action, groups;

  bool Matches(const InputBinding& binding) const;
};

/// What people can do, by map and action, and what they do it with. Loaded from a file
/// "*.actions.json"; all who load it share it. `docs/input.md` shows the format.
class InputAsset : public Asset {
 public:
  /// Throws std::invalid_argument for what is no input asset of version 1. Ends with
  /// Assets::Release().
  static InputAsset& Make(const Json& json);
  ~InputAsset() override;

  /// As it was read.
  const InputAssetData& Data() const { return data_; }
  const std::vector<InputScheme>& Schemes() const { return data_.controlSchemes; }
  std::vector<InputMap*> Maps() const;
  std::vector<InputAction*> Actions() const;
  std::vector<const InputBinding*> Bindings() const;

  /// By exact name or id; none when there is none.
  InputMap* FindMap(std::string_view nameOrId) const;
  /// "Move" is the first action of that name, map by map; "Player/Move" that of one map. None when
  /// there is none, or std::invalid_argument if that is asked for.
  InputAction* FindAction(std::string_view nameOrId, bool throwIfNotFound = false) const;
  /// The first binding that the mask chooses: its place among its action's bindings, and the
  /// action. -1 when there is none.
  int FindBinding(const BindingMask& mask, InputAction** action) const;
  bool Contains(const InputAction& action) const { return &action.Owner() == this; }

  void Enable();
  void Disable();

  /// Lets only some bindings take part, or only some devices. None: all.
  void SetBindingMask(std::optional<BindingMask> mask);
  const std::optional<BindingMask>& GetBindingMask() const { return mask_; }
  void SetDevices(std::optional<std::vector<Ref<InputDevice>>> devices);
  const std::optional<std::vector<Ref<InputDevice>>>& GetDevices() const { return devices_; }

  Object* Part(std::string_view name) override { return FindAction(name); }
  /// Whoever locks the person's keys must find what a space listens to.
  bool IsForAll() const override { return true; }

 private:
  friend class Input;
  friend class InputAction;
  friend class InputDevice;
  explicit InputAsset(InputAssetData data);

  // The frame's side.
  static void WhenChanged(const InputControl& control);
  static void StepAll();
  static void WhenDevicesChanged();

  std::vector<const InputControl*> FindControls(const InputBinding& binding) const;
  void FindSourcesAgain();

  const InputAssetData data_;
  std::vector<std::unique_ptr<InputMap>> maps_;
  std::vector<std::unique_ptr<InputAction, Expiring>> actions_;
  std::optional<BindingMask> mask_;
  std::optional<std::vector<Ref<InputDevice>>> devices_;
};

}  // namespace engine
