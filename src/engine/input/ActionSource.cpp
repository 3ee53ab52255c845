/*
 * Turns the controls behind one binding into a value, a strength and a progress. A composite is a
 * function that combines controls sorted by role; a single control is treated as a fallback with
 * one role. Composite() looks up the kind, fills the roles and refuses those that can't work, so
 * that the combining functions may rely on what they index. After that each Read() combines,
 * processes and judges, building on the result of the read before.
 */
#include "engine/input/ActionSource.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"

namespace engine {
namespace {

using Controls = ActionSource::Controls;
using Roles = std::vector<Controls>;

// None for an empty list. Among equally strong controls the first one listed wins, so at rest it
// is the first of all.
const InputControl* Strongest(const Controls& controls) {
  const auto found = std::ranges::max_element(
      controls, {}, [](const InputControl* control) { return control->Value().Strength(); });
  return found == controls.end() ? nullptr : *found;
}

InputValue ValueOf(const Controls& controls) {
  const InputControl* control = Strongest(controls);
  return control ? control->Value() : InputValue();
}

// A number rather than a bool, so that Directions can subtract: both keys down give 1 - 1 = 0.
int IsPressed(const Controls& controls) {
  return std::ranges::any_of(controls, &InputControl::IsPressed);
}

// Opposite keys cancel each other, and a slant goes no further than one.
InputValue Directions(const Roles& roles) {
  // The places follow kDirections: up 0, down 1, left 2, right 3. Up and right together give (1,
  // 1), which is shortened to about (0.71, 0.71).
  const Vector2 v{static_cast<float>(IsPressed(roles[3]) - IsPressed(roles[2])),
                  static_cast<float>(IsPressed(roles[0]) - IsPressed(roles[1]))};
  return v.x != 0 && v.y != 0 ? v * std::sqrt(0.5f) : v;
}

// Role 0 is the negative side, role 1 the positive: 0.25 against 1 gives 0.75. A side without
// controls counts with the default value.
InputValue BothWays(const Roles& roles) {
  return ValueOf(roles[1]).As<float>() - ValueOf(roles[0]).As<float>();
}

InputValue WhileHeld(const Roles& roles) {
  return IsPressed(roles[0]) ? ValueOf(roles[1]) : InputValue();
}

InputValue FirstPresent(const Roles& roles) {
  // Goes by which controls exist, not by which are in use: while "first" has a control, "second"
  // is not read, even if only that one is pressed. At least one role must be filled, which
  // KindOf() checks for composites.
  const auto found = std::ranges::find_if_not(roles, &Controls::empty);
  return ValueOf(*found);
}

}  // namespace

struct ActionSource::CompositeKind {
  const char* name;
  std::vector<const char*> roles;
  Combine combine;

  // Also decides whether the composite can work at all. Directions and BothWays get by with a
  // single filled role, such as only "up".
  std::optional<InputKind> KindOf(const Roles& given) const {
    const auto first = std::ranges::find_if_not(given, &Controls::empty);
    if (first == given.end()) return std::nullopt;
    if (combine == Directions) return InputKind::Vector2;
    if (combine == BothWays) return InputKind::Axis;
    if (combine == FirstPresent) return first->front()->Kind();
    // Only WhileHeld gets here. It needs both the modifier and the binding, and its kind is that
    // of the binding.
    if (given[0].empty() || given[1].empty()) return std::nullopt;
    return given[1].front()->Kind();
  }

  static const CompositeKind* Find(std::string_view name) {
    static const std::vector<const char*> kDirections{"up", "down", "left", "right"};
    static const std::vector<const char*> kOrder{"first", "second", "third"};
    static const std::vector<CompositeKind> kKinds{
        {"Dpad", kDirections, Directions},
        {"2DVector", kDirections, Directions},
        {"1DAxis", {"negative", "positive"}, BothWays},
        {"OneModifier", {"modifier", "binding"}, WhileHeld},
        {"Vector3Fallback", kOrder, FirstPresent},
        {"QuaternionFallback", kOrder, FirstPresent},
        {"IntegerFallback", kOrder, FirstPresent},
        {"ButtonFallback", kOrder, FirstPresent},
    };
    const auto found =
        std::ranges::find_if(kKinds, [&](const auto& kind) { return SameName(kind.name, name); });
    return found == kKinds.end() ? nullptr : &*found;
  }
};

ActionSource::ActionSource(Combine combine, std::vector<Controls> roles, InputKind kind)
    : combine_(combine), roles_(std::move(roles)), kind_(kind) {
  // Flattened once in the order of the roles, for Uses() and Active().
  for (const auto& role : roles_) all_.insert(all_.end(), role.begin(), role.end());
}

ActionSource::ActionSource(const InputControl& control)
    : ActionSource(FirstPresent, {{&control}}, control.Kind()) {}

std::shared_ptr<ActionSource> ActionSource::Composite(std::string_view name,
                                                      const std::vector<Role>& given) {
  const CompositeKind* composite = CompositeKind::Find(name);
  if (!composite) {
    LogWarning("There is no input composite " + std::string(name));
    return nullptr;
  }
  Roles roles(composite->roles.size());
  for (const auto& [role, controls] : given) {
    const auto found = std::ranges::find_if(composite->roles,
                                            [&](const char* each) { return SameName(each, role); });
    // A role that the composite doesn't know is passed over; one that is given twice gets the
    // controls of both.
    if (found == composite->roles.end()) continue;
    auto& all = roles[static_cast<std::size_t>(found - composite->roles.begin())];
    all.insert(all.end(), controls.begin(), controls.end());
  }
  const auto kind = composite->KindOf(roles);
  if (!kind) return nullptr;
  return std::shared_ptr<ActionSource>(
      new ActionSource(composite->combine, std::move(roles), *kind));
}

bool ActionSource::Uses(const InputControl& control) const {
  return std::ranges::find(all_, &control) != all_.end();
}

// The order matters: processors work on the combined value, and Judge() needs the new value and
// strength but the progress of the last read, which is overwritten only when it returns.
void ActionSource::Read() {
  const InputValue before = value_;
  value_ = combine_(roles_);
  for (const auto& process : processors) value_ = process(value_);
  strength_ = value_.Strength();
  progress_ = Judge();
  // What was tapped is where the finger was, not the nothing that it left behind.
  if (progress_ == InputProgress::Done) value_ = before;
}

InputProgress ActionSource::Judge() {
  auto progress = InputProgress::Idle;
  for (const auto& interaction : interactions) {
    // No early way out: every interaction follows every read, even when another has already got
    // further. The greatest progress counts.
    progress = std::max(progress, interaction->Follow(value_, Clock::UnscaledNow()));
  }
  if (!interactions.empty()) return progress;
  const bool isUnderWay = progress_ == InputProgress::Performed;
  // A button has to reach kPressed to start, but then only has to stay at kReleased or above, so
  // the two limits and not one decide when it flips. Anything else is performed as soon as its
  // strength is above zero, for which min(), the smallest normal positive float, stands.
  const float least = !isButton    ? std::numeric_limits<float>::min()
                      : isUnderWay ? InputValue::kReleased
                                   : InputValue::kPressed;
  return strength_ >= least ? InputProgress::Performed : InputProgress::Idle;
}

// Needs at least one control in all_; Composite() makes no source without one.
const InputControl& ActionSource::Active() const {
  return *Strongest(all_);
}

}  // namespace engine
