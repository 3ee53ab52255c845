/*
 * Picks the headset, controllers and bare hands out of the engine's input devices by layout, and
 * tells the hands apart by usage. Lookups read the current device list on each call, so they hold
 * no state; OnConnected alone keeps the previous list, to find newcomers by comparison. A button
 * is read by turning it into a control name and asking the device for that control.
 */
#include "engine/xr/XRDevices.h"

#include <map>

#include "engine/input/Input.h"

namespace engine {
namespace {

constexpr char kHeadset[] = "XRHMD";
constexpr char kController[] = "XRController";
constexpr char kBareHand[] = "MetaAimHand";

// Any node but LeftHand counts as the right hand, so IsAt deals with Head before it asks.
const char* UsageOf(XRNode node) {
  return node == XRNode::LeftHand ? "LeftHand" : "RightHand";
}

const char* ControlOf(XRButton button) {
  using enum XRButton;
  static const std::map<XRButton, const char*> kControls{
      {MenuButton, "menu"},
      {Trigger, "trigger"},
      {Grip, "grip"},
      {TriggerButton, "triggerPressed"},
      {GripButton, "gripPressed"},
      {PrimaryButton, "primaryButton"},
      {PrimaryTouch, "primaryTouched"},
      {SecondaryButton, "secondaryButton"},
      {SecondaryTouch, "secondaryTouched"},
      {Primary2DAxisTouch, "thumbstickTouched"},
      {Primary2DAxisClick, "thumbstickClicked"},
      {PrimaryAxis2DUp, "primary2DAxis/up"},
      {PrimaryAxis2DDown, "primary2DAxis/down"},
      {PrimaryAxis2DLeft, "primary2DAxis/left"},
      {PrimaryAxis2DRight, "primary2DAxis/right"}};
  const auto found = kControls.find(button);
  // None isn't in the table and gives nullptr, which IsPressed takes as not pressed.
  return found == kControls.end() ? nullptr : found->second;
}

std::vector<Ref<InputDevice>> Present() {
  const auto all = XRDevices::All();
  return {all.begin(), all.end()};
}

}  // namespace

std::vector<InputDevice*> XRDevices::All() {
  auto devices = Input::Devices();
  std::erase_if(devices, [](const InputDevice* device) {
    return !device->Layout().Is(kHeadset) && !device->Layout().Is(kController);
  });
  return devices;
}

Event<Ref<InputDevice>>& XRDevices::OnConnected() {
  static auto* event = [] {
    // Devices present at this first call only form the starting list and aren't reported.
    Input::DevicesChanged().Add([known = Present()]() mutable {
      // The new list is stored before any listener runs, so a change made by one is compared with
      // it. From {head} to {head, left}, left alone is raised.
      const auto before = std::exchange(known, Present());
      for (const auto& device : Present()) {
        if (device && std::ranges::count(before, device) == 0) OnConnected().Raise(device);
      }
    });
    return new Event<Ref<InputDevice>>;
  }();
  return *event;
}

bool XRDevices::IsAt(const InputDevice& device, XRNode node) {
  if (node == XRNode::Head) return device.Layout().Is(kHeadset);
  return device.Layout().Is(kController) && device.HasUsage(UsageOf(node));
}

InputDevice* XRDevices::At(XRNode node) {
  InputDevice* last = nullptr;
  for (InputDevice* device : Input::Devices()) {
    // The search goes on after a match: of two left controllers the later in the list wins.
    if (IsAt(*device, node)) last = device;
  }
  return last;
}

InputDevice* XRDevices::BareHandAt(XRNode node) {
  const auto all = Input::Devices();
  const auto found = std::ranges::find_if(all, [node](const InputDevice* device) {
    return device->Layout().Is(kBareHand) && device->HasUsage(UsageOf(node));
  });
  return found == all.end() ? nullptr : *found;
}

XRHand& XRDevices::Hand(XRNode node) {
  static std::array<XRHand, 2> hands;
  return hands[node == XRNode::LeftHand ? 0 : 1];
}

bool XRDevices::IsPressed(const InputDevice* device, XRButton button) {
  const char* name = ControlOf(button);
  const InputControl* control = device && name ? device->Find(name) : nullptr;
  return control && control->IsPressed();
}

}  // namespace engine
