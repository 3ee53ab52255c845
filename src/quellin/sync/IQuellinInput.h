#pragma once
#include <memory>

#include "quellin/foundation/EntityMessages.h"
#include "quellin/sync/IInputBuffer.h"

namespace quellin::sync {

/// The component of a networked object that a player steers.
class IQuellinInput {
 public:
  virtual bool IsServerSimulated() const = 0;
  virtual bool IsReadyToProcessInputs() const = 0;
  virtual bool IsProducer() const = 0;  // here is where the inputs are made
  /// Inputs that count in fixed frames are not sent with the object's state.
  virtual bool UseFixedSimulationFrames() const = 0;

  virtual IInputBuffer* Buffer() = 0;  // none while nothing is known of the object's inputs
  virtual AbsoluteSimulationFrame CurrentSimulationFrame() const = 0;
  virtual bool ShouldPause(AbsoluteSimulationFrame commonReceivedFrame) const = 0;

  virtual void HandleInputReceived(const std::shared_ptr<IEntityInput>& input) = 0;
  virtual void SendInputState() = 0;

 protected:
  ~IQuellinInput() = default;
};

/// What all inputs of a bridge have in common: how far they have arrived, and whether the game must
/// wait for them.
class IQuellinInputManager {
 public:
  virtual ~IQuellinInputManager() = default;
  virtual void AddInput(IQuellinInput& input) = 0;
  virtual void RemoveInput(IQuellinInput& input) = 0;
  virtual void UpdateAfterReceive() = 0;
  virtual void Reset() = 0;  // the connection has ended
};

}  // namespace quellin::sync
