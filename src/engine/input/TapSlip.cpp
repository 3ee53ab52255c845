#include "engine/input/TapSlip.h"

#include <algorithm>

#include "engine/platform/Device.h"
#include "engine/platform/PixelDensity.h"
#include "engine/platform/Screen.h"

namespace engine {
namespace {

float ShorterSide() {
  return static_cast<float>(std::min(Screen::Width(), Screen::Height()));
}

/// In inches. Where the screen doesn't say what it measures, its shape does: no phone is as broad
/// as a tablet. Desktops claim 96 or 100 pixels an inch, whatever they have.
float ShorterSideInHand() {
  constexpr float kLeastBelievable = 110, kTablet = 6, kPhone = 2.7f, kBroadest = 1.7f;
  if (PixelDensity::PerInch() > kLeastBelievable) return ShorterSide() / PixelDensity::PerInch();
  const auto longer = static_cast<float>(std::max(Screen::Width(), Screen::Height()));
  return longer < kBroadest * ShorterSide() ? kTablet : kPhone;
}

}  // namespace

float UnitsForFingers() {
  constexpr float kOnPhone = 420, kOnInch = 132;
  return std::max(kOnPhone, kOnInch * ShorterSideInHand());
}

float TapSlip() {
  constexpr float kUnits = 10, kOtherSide = 720;
  return kUnits *
         std::max(1.0f, ShorterSide() / (Device::IsPhone() ? UnitsForFingers() : kOtherSide));
}

}  // namespace engine
