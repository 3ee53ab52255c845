#pragma once

namespace engine {

/// While it lives, the frame counts as having lasted that long: for somebody who has sat out the
/// frames before. Clock::Delta() and Clock::UnscaledDelta() say so; no clock moves.
class LongFrame {
 public:
  LongFrame(double seconds, double unscaledSeconds);
  ~LongFrame();
  LongFrame(const LongFrame&) = delete;
  LongFrame& operator=(const LongFrame&) = delete;

 private:
  double usual_, usualUnscaled_;
};

}  // namespace engine
