/*
 * Reads a binding path into steps and finds the controls that it means. The first step is compared
 * with devices, the others one by one with the parts of a control's name, which slashes separate
 * as well. Find() picks the devices first and then looks through the controls of each.
 */
#include "engine/input/ControlPath.h"

#include <algorithm>

#include "engine/text/Texts.h"

namespace engine {
namespace {

// With any characters in the place of each star.
bool MatchesPattern(std::string_view text, std::string_view pattern) {
  const auto star = pattern.find('*');
  if (star == std::string_view::npos) return SameName(text, pattern);
  if (text.size() < star || !SameName(text.substr(0, star), pattern.substr(0, star))) {
    return false;
  }
  const auto rest = pattern.substr(star + 1);
  // Tries each possible length for the star, also none: "touch*" takes "touch" as well as
  // "touch3". The rest may hold further stars, hence the recursion.
  for (std::size_t at = star; at <= text.size(); ++at) {
    if (MatchesPattern(text.substr(at), rest)) return true;
  }
  return false;
}

}  // namespace

ControlPath::ControlPath(std::string_view text) {
  for (const auto& step : Split(text, "/")) steps_.push_back(ReadStep(step));
}

// Cuts off one piece per round: "<XRController>{RightHand}" gives the layout XRController, then
// the usage RightHand. Usages add up, while a later layout or name replaces an earlier one.
ControlPath::Step ControlPath::ReadStep(std::string_view text) {
  Step step;
  while (!text.empty()) {
    const bool isLayout = text.front() == '<', isUsage = text.front() == '{';
    const auto end =
        isLayout || isUsage ? text.find(isLayout ? '>' : '}') : text.find_first_of("<{");
    if (isLayout) {
      step.layout = text.substr(1, end - 1);
    } else if (isUsage) {
      step.usages.emplace_back(text.substr(1, end - 1));
    } else {
      step.name = text.substr(0, end);
    }
    // Without a closing bracket the piece has taken all that was left. It must stop here, as end +
    // 1 would wrap round to 0 and nothing would ever be removed.
    if (end == std::string_view::npos) break;
    text.remove_prefix(isLayout || isUsage ? end + 1 : end);
  }
  return step;
}

// Each part that the step gives must fit, and a part left out allows anything; but a step with no
// part at all means no device.
bool ControlPath::Matches(const InputDevice& device) const {
  const Step& step = steps_.front();
  const auto hasUsage = [&](const std::string& usage) { return device.HasUsage(usage); };
  return (step.layout.empty() || device.Layout().Is(step.layout)) &&
         (step.name.empty() || MatchesPattern(device.Layout().name, step.name)) &&
         std::ranges::all_of(step.usages, hasUsage) &&
         !(step.layout.empty() && step.name.empty() && step.usages.empty());
}

// Name and path must end together. For "leftStick/up", the path "<Gamepad>/leftStick/up" fits, but
// "<Gamepad>/leftStick" leaves "up" over and doesn't. Counting starts at 1 because step 0 is the
// device's. A star stays within its step, since the name is cut at each slash too.
bool ControlPath::Matches(const InputControl& control) const {
  std::string_view rest = control.Name();
  for (std::size_t i = 1; i < steps_.size(); ++i) {
    if (rest.empty()) return false;
    const auto slash = rest.find('/');
    const bool isLast = slash == std::string_view::npos;
    // What this step of the name stands for: the control itself, or the vector whose part it is.
    const InputControl* meant = isLast ? &control : control.vector_;
    if (!Matches(steps_[i], rest.substr(0, slash), meant)) return false;
    rest = isLast ? "" : rest.substr(slash + 1);
  }
  return rest.empty();
}

// The control may be none, when a part of the name has no vector behind it. Then its name can
// still match, but a step that asks for a usage fails.
bool ControlPath::Matches(const Step& step, std::string_view name, const InputControl* control) {
  if (step.name.empty() && step.usages.empty()) return false;
  const bool hasOtherName = control && !control->layout_.otherName.empty() &&
                            MatchesPattern(control->layout_.otherName, step.name);
  if (!step.name.empty() && !MatchesPattern(name, step.name) && !hasOtherName) return false;
  return std::ranges::all_of(step.usages, [control](const std::string& usage) {
    const auto isIt = [&usage](const std::string& each) { return SameName(each, usage); };
    return control && std::ranges::any_of(control->layout_.usages, isIt);
  });
}

std::vector<const InputControl*> ControlPath::Find(const std::vector<InputDevice*>& devices) const {
  std::vector<const InputControl*> found;
  for (const InputDevice* device : devices) {
    // Has to come first: the test of a control skips the first step and would accept controls of
    // the wrong device.
    if (!Matches(*device)) continue;
    for (const auto& control : device->Controls()) {
      if (Matches(control)) found.push_back(&control);
    }
  }
  return found;
}

}  // namespace engine
