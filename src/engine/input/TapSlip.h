#pragma once

namespace engine {

/// Units of a canvas on the shorter side of a phone: there a button is as large as a thumb.
constexpr float kPhoneSide = 420;

/// So many pixels a finger may move and still taps: as far on every phone.
float TapSlip();

}  // namespace engine
