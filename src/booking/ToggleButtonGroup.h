#pragma once
#include <vector>

#include "booking/ToggleButton.h"

namespace zevrin::booking {

/// Hours of which only one can be chosen.
class ToggleButtonGroup : public engine::Component {
 public:
  std::vector<engine::Ref<ToggleButton>> toggles;

  void RegisterToggle(engine::Ref<ToggleButton> toggle) { toggles.push_back(toggle); }

  /// Gives up the others when this one has been chosen.
  void HandleCheckedChanged(engine::Ref<ToggleButton> toggle) {
    if (!toggle->Checked()) return;
    for (const auto& other : std::vector(toggles)) {
      if (other != toggle) other->SetChecked(false);
    }
  }
};
BOOST_DESCRIBE_STRUCT(ToggleButtonGroup, (), (RegisterToggle, HandleCheckedChanged))

}  // namespace zevrin::booking
