#pragma once
#include <cstdint>
#include <optional>

#include "quellin/foundation/SimulationFrame.h"

namespace quellin::sync {

/// The inputs of one networked object, frame by frame. Frame -1 is none.
class IInputBuffer {
 public:
  virtual ~IInputBuffer() = default;

  virtual int Size() const = 0;  // frames
  /// From setting an input to its frame.
  virtual int Delay() const = 0;
  virtual void SetDelay(int frames) = 0;

  virtual AbsoluteSimulationFrame LastFrame() const = 0;
  virtual AbsoluteSimulationFrame LastSentFrame() const = 0;
  virtual AbsoluteSimulationFrame LastReceivedFrame() const = 0;
  virtual AbsoluteSimulationFrame LastAcknowledgedFrame() const = 0;
  virtual AbsoluteSimulationFrame LastConsumedFrame() const = 0;
  /// The first one whose input came out different from what was assumed.
  virtual std::optional<AbsoluteSimulationFrame> MispredictionFrame() const = 0;
  virtual int QueueCount() const = 0;

  virtual bool ShouldPause(AbsoluteSimulationFrame currentFrame,
                           AbsoluteSimulationFrame commonReceivedFrame) const = 0;
  virtual void Reset() = 0;
};

}  // namespace quellin::sync
