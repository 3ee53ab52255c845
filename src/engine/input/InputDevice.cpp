/*
 * Holds the controls of a device with their values and the updates in which they last changed,
 * were pressed and were released. Sent values pass through the queue of Input and come back to
 * Apply(), which stores them, brings a vector and its six parts into line with each other, and
 * then tells the input assets about each control that changed. Parts are found by their place
 * after the vector, so the controls must keep their order and addresses.
 */
#include "engine/input/InputDevice.h"

#include <stdexcept>

#include "engine/input/Input.h"
#include "engine/input/InputAsset.h"

namespace engine {
namespace {

// PartOf() and Joined() count on this order: first the two axes, then the four directions.
constexpr const char* kParts[] = {"x", "y", "up", "down", "left", "right"};
constexpr int kPartCount = 6;

// Directions show only their own half: (-0.5, 1) gives x -0.5, y 1, up 1, down 0, left 0.5 and
// right 0.
float PartOf(Vector2 v, int part) {
  const float parts[] = {v.x,
                         v.y,
                         std::max(v.y, 0.0f),
                         std::max(-v.y, 0.0f),
                         std::max(-v.x, 0.0f),
                         std::max(v.x, 0.0f)};
  return parts[part];
}

// What the parts make of the vector once one of them has changed. Pressing two directions of a
// cross goes no further than one.
Vector2 Joined(const InputControl* parts, std::ptrdiff_t changed) {
  const auto at = [parts](int part) { return parts[part].Read<float>(); };
  // A changed axis takes both axes as they are; a changed direction is worked out from all four.
  // Up and right at 1 make (1, 1), whose length of about 1.41 is brought back to 1, so about
  // (0.71, 0.71).
  if (changed < 2) return {at(0), at(1)};
  const Vector2 v{at(5) - at(4), at(2) - at(3)};
  const float length = Length(v);
  return length > 1 ? v / length : v;
}

}  // namespace

bool InputControl::WasPressed() const {
  return pressed_ == Input::UpdateNumber();
}
bool InputControl::WasReleased() const {
  return released_ == Input::UpdateNumber();
}
bool InputControl::HasChanged() const {
  return changed_ == Input::UpdateNumber();
}

bool InputControl::Store(const InputValue& value) {
  // The same motion again is another motion.
  if (value == value_ && (!layout_.isMotion || value == InputValue())) return false;
  value_ = value;
  changed_ = Input::UpdateNumber();
  const float strength = value.Strength();
  // A control that is down is measured against kReleased and one that is up against kPressed, so a
  // value wavering between the two does not press again and again.
  const bool isPressed = strength >= (isPressed_ ? InputValue::kReleased : InputValue::kPressed);
  if (isPressed != isPressed_) (isPressed ? pressed_ : released_) = changed_;
  isPressed_ = isPressed;
  return true;
}

InputDevice::InputDevice(const InputLayout& layout, std::vector<std::string> usages)
    : layout_(layout), usages_(std::move(usages)) {
  std::vector<const InputLayout*> all;
  for (const InputLayout* at = &layout_; at; at = InputLayout::Find(at->base)) all.push_back(at);
  std::size_t count = 0;
  // Reserves seven places for each control, as if all were vectors: 3 controls get 21. Parts point
  // to their vector and sources to controls, so the storage must never grow and move.
  for (const auto* each : all) count += each->controls.size() * (1 + kPartCount);
  controls_.reserve(count);
  for (const auto* each : all) {
    for (const auto& control : each->controls) AddControl(control);
  }
}

void InputDevice::AddControl(const ControlLayout& layout) {
  auto& control = controls_.emplace_back();
  control.layout_ = layout;
  control.device_ = this;
  if (layout.kind != InputKind::Vector2) return;
  control.hasParts_ = true;
  for (const char* part : kParts) {
    auto& added = controls_.emplace_back();
    added.layout_ = {layout.name + '/' + part, InputKind::Axis, {}, "", layout.isMotion};
    added.device_ = this;
    added.vector_ = &control;
  }
}

bool InputDevice::HasUsage(std::string_view usage) const {
  return std::ranges::any_of(usages_, [&](const auto& each) { return SameName(each, usage); });
}

const InputControl* InputDevice::Find(std::string_view name) const {
  for (const auto& control : controls_) {
    if (SameName(control.Name(), name)) return &control;
  }
  // Other names count only after all proper names have failed, so they cannot hide a control that
  // is really called so.
  for (const auto& control : controls_) {
    if (SameName(control.layout_.otherName, name)) return &control;
  }
  return nullptr;
}

const InputControl& InputDevice::Get(std::string_view name) const {
  if (const auto* control = Find(name)) return *control;
  throw std::invalid_argument("A " + layout_.name + " has no control " + std::string(name));
}

void InputDevice::Send(const InputControl& control, const InputValue& value) {
  Input::Queue(control, value);
}

void InputDevice::Apply(InputControl& control, const InputValue& value) {
  // Eight places are enough: at most a vector and its six parts change.
  std::array<const InputControl*, 2 + kPartCount> changed;
  std::size_t count = 0;
  const auto store = [&](InputControl& each, const InputValue& to) {
    if (each.Store(to)) changed[count++] = &each;
  };
  store(control, value);
  if (count == 0) return;
  lastUsed_ = Input::UpdateNumber();
  if (InputControl* vector = control.hasParts_ ? &control : control.vector_) {
    // The difference is the part's index: "left" stands five places after its vector, which gives
    // 4.
    if (vector != &control) store(*vector, Joined(vector + 1, &control - vector - 1));
    for (int part = 0; part < kPartCount; ++part) {
      InputControl& each = vector[1 + part];
      // The control that was sent keeps exactly its value; only the others are derived from the
      // vector.
      if (&each != &control) store(each, PartOf(vector->Read<Vector2>(), part));
    }
  }
  // Only now, so that who hears of one finds the others as they are.
  for (std::size_t i = 0; i < count; ++i) InputAsset::WhenChanged(*changed[i]);
}

}  // namespace engine
