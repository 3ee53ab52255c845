#include "engine/input/TapSlip.h"

#include <algorithm>

#include "engine/platform/Device.h"
#include "engine/platform/Screen.h"

namespace engine {

float TapSlip() {
  constexpr float kUnits = 10, kOtherSide = 720;
  const auto side = static_cast<float>(std::min(Screen::Width(), Screen::Height()));
  return kUnits * std::max(1.0f, side / (Device::IsPhone() ? kPhoneSide : kOtherSide));
}

}  // namespace engine
