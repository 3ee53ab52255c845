#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "quellin/bindings/Binding.h"
#include "quellin/core/IClient.h"
#include "quellin/foundation/ComponentUpdates.h"

namespace quellin::sync {

class QuellinSync;

/// Carries a networked object's values between its bindings and the network. Lives as long as the
/// object takes part.
class QuellinSyncUpdater {
 public:
  QuellinSyncUpdater(QuellinSync& sync, core::IClient& client);

  /// The entity is being ended by the network. Nothing is done any more.
  bool taggedForNetworkedDestruction = false;

  // Once a frame for the loops that the object interpolates in. Times are of the network clock.
  void InterpolateBindings();
  void InvokeCallbacks();
  void SampleBindings(double time);
  /// Once a frame.
  void SyncAndSend(double time, AbsoluteSimulationFrame frame);

  // What has arrived.
  void ApplyComponentDestroys(std::span<const std::uint32_t> componentTypes);
  void ApplyComponentUpdates(const ComponentUpdates& updates);
  void ApplyConnectedEntityChanges();
  /// A new parent has arrived that the object does not have yet.
  bool HasPendingParent() const { return connectedEntityChanged_; }

  /// Sends now what has changed, or the position in any case.
  void ManuallySendAllChanges(bool sampleValuesBeforeSending);
  void TryFlushPosition(bool sampleValueBeforeSending);
  void SendTag();

  void PerformInterpolationOnAllBindings();
  void OnConnectedEntityChanged();

 private:
  QuellinSync& sync_;
  core::IClient& client_;
  bool connectedEntityChanged_ = false;
};

}  // namespace quellin::sync
