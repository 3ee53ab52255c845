#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/scene/Pace.h"
#include "quellin/bindings/Binding.h"
#include "quellin/core/IClient.h"
#include "quellin/foundation/ComponentUpdates.h"

namespace quellin::sync {

class IQuellinBridge;
class QuellinSync;

/// Carries a networked object's values between its bindings and the network: from whoever decides
/// over the object to all others. Lives as long as the object takes part.
///
/// Values and listeners may take the object out of the network meanwhile: whoever calls this keeps
/// a HoldAll.
class QuellinSyncUpdater : public engine::Object {
 public:
  QuellinSyncUpdater(QuellinSync& sync, IQuellinBridge& bridge);

  /// The object has another entity, which knows nothing yet.
  void Restart();

  /// The network is ending the entity. Nothing is done any more.
  bool taggedForNetworkedDestruction = false;

  // In the loops of the frame that the object chooses. Times are of the network clock.
  void InterpolateBindings();
  void InvokeCallbacks();
  void SampleBindings(double time);
  /// Once a frame.
  void SyncAndSend(double time, AbsoluteSimulationFrame frame);

  // What has arrived.
  void ApplyComponentDestroys(std::span<const std::uint32_t> componentTypes);
  void ApplyComponentUpdates(const ComponentUpdates& updates);
  void ApplyConnectedEntityChanges();
  /// A parent that has arrived and that the object does not hang on yet. Invalid: none.
  const std::optional<Entity>& PendingParent() const { return newParent_; }

  /// Sends at once what has changed; or the position, whether it has changed or not.
  void ManuallySendAllChanges(bool sampleValuesBeforeSending);
  void TryFlushPosition(bool sampleValueBeforeSending);
  void SendTag();
  /// All that there is to say of the object, as it is now.
  ComponentUpdates Values();

  void PerformInterpolationOnAllBindings() { Interpolate(values_); }
  void OnConnectedEntityChanged();

  // A member or a listener may do these in the midst of a step: they count from the next
  // SyncAndSend() on.
  void BindingAdded() { hasOtherBindings_ = true; }
  void BindingRemoved(std::unique_ptr<bindings::Binding> binding);

 private:
  using Binding = bindings::Binding;
  /// Says where a binding stands in the schema without a look at it: a crowd's bindings fill more
  /// than the processor's caches.
  struct Value {
    std::uint32_t component;
    std::uint32_t fieldMask;
    Binding* binding;
  };

  void UpdateValueBindings();
  bool IsBetweenBeats() const;
  void Interpolate(std::span<const Value> values);
  void SampleAllBindings(double time);
  void QueueUpdates(double time, AbsoluteSimulationFrame frame, bool forceSerialize);
  void SendComponentUpdates(double time, AbsoluteSimulationFrame frame, bool forceSerialize);
  ComponentData ChangesOf(std::span<const Value> values, double time, AbsoluteSimulationFrame frame,
                          bool forceSerialize);
  Binding::Change CheckDirty(Binding& binding, AbsoluteSimulationFrame frame);
  bool Serialize(Binding& binding, IQuellinComponentData& record, AbsoluteSimulationFrame frame);
  void TakeOver();

  engine::Vector3 DeltaTo(const Vector3d& receivedOrigin) const;
  bool ApplyBuiltIn(const ComponentData& record);

  QuellinSync& sync_;
  IQuellinBridge& bridge_;
  core::IClient& client_;
  engine::Ref<engine::Pace> pace_;

  std::vector<Value> values_;  // all that replicate now, those of a component side by side
  std::vector<Value> place_;   // those of them that say where the object is
  std::vector<Binding*> interpolated_, withCallbacks_;
  Binding* position_ = nullptr;
  bool isPlaceInterpolated_ = false;  // the parent is then sent with the samples of the place
  bool hasBrokenBinding_ = false;
  bool hasOtherBindings_ = false;
  std::vector<std::unique_ptr<Binding>> removed_;  // that the lists above may still name

  bool initialSampleDone_ = false;
  bool initialSyncDone_ = false;
  std::string lastSerializedUUID_, lastSerializedTag_;  // sent or received
  std::optional<Entity> newParent_;                     // invalid: none
  bool hasParentChanged_ = false;                       // and nobody has been told
  std::vector<ComponentData> queuedUpdates_;            // keeps its memory
};

}  // namespace quellin::sync
