/*
 * Builds maps and actions from the data of an input asset, finds them by name or id, and connects
 * them to the devices. Each living asset stands in one shared list, through which a changed
 * control reaches the sources that use it and through which time steps and device changes reach
 * the actions. A binding mask and a device list narrow what the bindings find, and changing either
 * makes the actions look for their sources again. Listeners run inside these walks, so whatever
 * they could alter is copied or collected beforehand.
 */
#include "engine/input/InputAsset.h"

#include <algorithm>
#include <stdexcept>

#include "engine/input/ActionSource.h"
#include "engine/input/ControlPath.h"
#include "engine/input/Input.h"
#include "engine/json/JsonForm.h"
#include "engine/text/Texts.h"

namespace engine {
namespace {

std::vector<InputAsset*>& All() {
  static auto* assets = new std::vector<InputAsset*>;
  return *assets;
}

// "Pad;Touch" and "Keys;Touch" share "Touch". Empty pieces, as after a trailing ";", match
// nothing.
bool ShareGroup(std::string_view some, std::string_view others) {
  const auto wanted = Split(others, ";");
  return std::ranges::any_of(Split(some, ";"), [&](const std::string& group) {
    return !group.empty() && std::ranges::find(wanted, group) != wanted.end();
  });
}

}  // namespace

InputAction* InputMap::FindAction(std::string_view nameOrId) const {
  const auto found = std::ranges::find_if(actions_, [&](const InputAction* action) {
    return action->Name() == nameOrId || action->Id() == nameOrId;
  });
  return found == actions_.end() ? nullptr : *found;
}

// Does not mark the actions as enabled by themselves, so DisableWithMap() can switch them off
// again.
void InputMap::Enable() {
  for (InputAction* action : actions_) action->EnableWithMap();
}
void InputMap::Disable() {
  for (InputAction* action : actions_) action->Disable();
}
bool InputMap::IsEnabled() const {
  return std::ranges::any_of(actions_, &InputAction::IsEnabled);
}

bool BindingMask::Matches(const InputBinding& binding) const {
  return (!name || binding.name == *name) && (!path || binding.path == *path) &&
         (!action || binding.action == *action) && (!groups || ShareGroup(binding.groups, *groups));
}

InputAsset& InputAsset::Make(const Json& json) {
  auto data = FromJson<InputAssetData>(json);
  // The struct starts out with version 1 and no maps, so the JSON itself is asked whether it has a
  // list of maps.
  if (!json["maps"].IsList() || data.version != 1) {
    throw std::invalid_argument("this is no input asset of version 1");
  }
  return *new InputAsset(std::move(data));
}

// Maps and actions refer into data_, which is therefore const and declared before them, so that it
// is destroyed after them.
InputAsset::InputAsset(InputAssetData data) : data_(std::move(data)) {
  name = data_.name;
  for (const auto& map : data_.maps) {
    maps_.emplace_back(new InputMap(map));
    for (const auto& action : map.actions) {
      actions_.emplace_back(new InputAction(*this, map, action));
      maps_.back()->actions_.push_back(actions_.back().get());
    }
  }
  // Comes last because an action of unknown type throws above. The destructor does not run then,
  // and an earlier entry would be left pointing at freed memory.
  All().push_back(this);
}

InputAsset::~InputAsset() {
  std::erase(All(), this);
}

std::vector<InputMap*> InputAsset::Maps() const {
  std::vector<InputMap*> maps;
  for (const auto& map : maps_) maps.push_back(map.get());
  return maps;
}
std::vector<InputAction*> InputAsset::Actions() const {
  std::vector<InputAction*> actions;
  for (const auto& action : actions_) actions.push_back(action.get());
  return actions;
}
std::vector<const InputBinding*> InputAsset::Bindings() const {
  std::vector<const InputBinding*> bindings;
  for (const auto& map : data_.maps) {
    for (const auto& binding : map.bindings) bindings.push_back(&binding);
  }
  return bindings;
}

InputMap* InputAsset::FindMap(std::string_view nameOrId) const {
  const auto found = std::ranges::find_if(
      maps_, [&](const auto& map) { return map->Name() == nameOrId || map->Id() == nameOrId; });
  return found == maps_.end() ? nullptr : found->get();
}

InputAction* InputAsset::FindAction(std::string_view nameOrId, bool throwIfNotFound) const {
  for (const auto& map : maps_) {
    if (InputAction* action = map->FindAction(nameOrId)) return action;
  }
  // Reached only when no action has the whole text as its name or id, so an action that is itself
  // called "A/B" comes first. "Player/Move" splits at the first slash into the map "Player" and
  // the action "Move".
  const auto slash = nameOrId.find('/');
  const InputMap* map = slash == nameOrId.npos ? nullptr : FindMap(nameOrId.substr(0, slash));
  InputAction* action = map ? map->FindAction(nameOrId.substr(slash + 1)) : nullptr;
  if (!action && throwIfNotFound) {
    throw std::invalid_argument(name + " has no action " + std::string(nameOrId));
  }
  return action;
}

// Goes action by action, not in the order of the file. The result counts within that action's
// Bindings(), not within those of the asset, and the out pointer must not be null because it is
// written in either case.
int InputAsset::FindBinding(const BindingMask& mask, InputAction** action) const {
  for (const auto& each : actions_) {
    const auto bindings = each->Bindings();
    const auto found = std::ranges::find_if(
        bindings, [&](const InputBinding* binding) { return mask.Matches(*binding); });
    if (found == bindings.end()) continue;
    *action = each.get();
    return static_cast<int>(found - bindings.begin());
  }
  *action = nullptr;
  return -1;
}

void InputAsset::Enable() {
  for (const auto& map : maps_) map->Enable();
}
void InputAsset::Disable() {
  for (const auto& map : maps_) map->Disable();
}

void InputAsset::SetBindingMask(std::optional<BindingMask> mask) {
  mask_ = std::move(mask);
  FindSourcesAgain();
}
// An empty list is not the same as none: it leaves the actions without devices. Either way enabled
// actions search again at once, and one that was held on a device now shut out is cancelled.
void InputAsset::SetDevices(std::optional<std::vector<Ref<InputDevice>>> devices) {
  devices_ = std::move(devices);
  FindSourcesAgain();
}

std::vector<const InputControl*> InputAsset::FindControls(const InputBinding& binding) const {
  // The parts of a composite are asked one by one, so each must match the mask itself. With the
  // groups "Pad", a part that is only in "Keys" adds no control to its role.
  if (mask_ && !mask_->Matches(binding)) return {};
  if (!devices_) return ControlPath(binding.path).Find(Input::Devices());
  std::vector<InputDevice*> devices;
  for (const auto& device : *devices_) {
    if (device) devices.push_back(device.Get());
  }
  return ControlPath(binding.path).Find(devices);
}

void InputAsset::FindSourcesAgain() {
  // Searching again can cancel actions, and their listeners might release this asset.
  const Hold memory(this);
  for (const auto& action : actions_) action->WhenDevicesChanged();
}

void InputAsset::WhenDevicesChanged() {
  const HoldAll memory;
  for (InputAsset* asset : std::vector(All())) asset->FindSourcesAgain();
}

void InputAsset::WhenChanged(const InputControl& control) {
  // Collects first and tells afterwards, since a listener may rebuild the very lists walked here.
  // The shared pointers keep a dropped source alive, and InputAction::WhenChanged() ignores one
  // that no longer belongs to it.
  std::vector<std::pair<InputAction*, std::shared_ptr<ActionSource>>> touched;
  for (InputAsset* asset : All()) {
    for (const auto& action : asset->actions_) {
      for (const auto& source : action->sources_) {
        if (source->Uses(control)) touched.emplace_back(action.get(), source);
      }
    }
  }
  for (const auto& [action, source] : touched) action->WhenChanged(source);
}

void InputAsset::StepAll() {
  // Walks a copy, as listeners may load or release assets; an asset's own list of actions stays as
  // its constructor made it.
  for (InputAsset* asset : std::vector(All())) {
    for (const auto& action : asset->actions_) action->StepTime();
  }
}

}  // namespace engine
