#pragma once

namespace engine {

/// Units of a canvas on the shorter side of a phone's or tablet's screen. A button is as large as a
/// thumb on each.
float UnitsForFingers();

/// So many pixels a finger may move and still taps: as far on every such screen.
float TapSlip();

}  // namespace engine
