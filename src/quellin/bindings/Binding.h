#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/core/Guard.h"
#include "engine/core/Ref.h"
#include "engine/scene/Component.h"
#include "quellin/bindings/BindingArchetypeData.h"
#include "quellin/bindings/INetworkedObject.h"
#include "quellin/bindings/SchemaField.h"
#include "quellin/foundation/Signal.h"
#include "quellin/interpolation/InterpolationResult.h"
#include "quellin/interpolation/InterpolationSettings.h"

namespace quellin::bindings {

enum class SyncMode {
  Always,
  CreationOnly,  // with the first state of an entity alone
};
BOOST_DESCRIBE_ENUM(SyncMode, Always, CreationOnly)

/// When this client works a value out by itself, whatever arrives.
enum class PredictionMode { Never, Always, InputAuthority };
BOOST_DESCRIBE_ENUM(PredictionMode, Never, Always, InputAuthority)

/// What a template stores of a binding.
struct BindingSettings {
  engine::Ref<engine::Component> engineComponent;  // the one with the member, or one beside it
  SyncMode syncMode = SyncMode::Always;
  PredictionMode predictionMode = PredictionMode::Never;
  std::string guid;  // its row in the template's table
  engine::Ref<interpolation::InterpolationSettings> interpolationSettings;  // none: it jumps
  BindingArchetypeData archetypeData;
};
BOOST_DESCRIBE_STRUCT(BindingSettings, (),
                      (guid, engineComponent, interpolationSettings, syncMode, predictionMode,
                       archetypeData))

/// Finds the component with some member: the given one, or one beside it; or none.
using ComponentFinder = engine::Component* (*)(engine::Component& component);

/// The component that a binding is for. Throws std::invalid_argument when it can't be found.
engine::Component& BoundComponent(const BindingSettings& settings, ComponentFinder find,
                                  std::string_view member);

struct Descriptor;

/// What a binding is made of.
struct BindingParts {
  const Descriptor& member;
  const BindingSettings& settings;
  SchemaField field;
  INetworkedObject& object;
};

/// Keeps one member of a component the same for everybody. The client that decides over the object
/// samples the member and finds out when there is something to send; the others show what arrives.
///
/// A member that throws in a step of the frame is logged there, and the bindings after it go on.
/// Only IsDirty() and WriteComponentData() leave that to the caller, who must not send then. Times
/// are seconds of the network clock.
///
/// A crowd's bindings fill more than the processor's caches. So in each class, and in what it is
/// made of, those members lie together that every frame reads: they come first.
class Binding {
  bool isInterpolated_;
  INetworkedObject& object_;
  std::string_view name_;

 public:
  explicit Binding(const BindingParts& parts);
  virtual ~Binding() = default;
  Binding(const Binding&) = delete;
  Binding& operator=(const Binding&) = delete;

  BindingSettings settings;  // complete; the modes may change at any time

  std::string_view Name() const { return name_; }
  std::string FullName() const;  // with the class of the component
  INetworkedObject& QuellinSync() const { return object_; }
  const SchemaField& Field() const { return field_; }
  std::uint32_t FieldMask() const { return field_.Mask(); }

  /// Whether it binds this member of this component, or of the one beside it that has the member.
  bool IsFor(const Descriptor& member, engine::Component& component) const;

  /// Whether the component is still there.
  bool IsValid() const { return static_cast<bool>(settings.engineComponent); }
  bool IsInterpolated() const { return isInterpolated_; }
  bool IsCurrentlyPredicted() const;

  /// The member's value.
  virtual interpolation::UntypedValue GetUntypedValue() const = 0;
  /// Where one number of the value (see GetNumber) is on its way from sample to sample. None when
  /// it has no such number.
  virtual std::optional<interpolation::InterpolationResult<float>> GetInterpolation(
      std::string_view number) const = 0;

  // Sending.

  /// Whether it is time to look for a change. Saying yes uses the time up.
  bool IsReadyToSample(double time);
  void ClearSampleTime() { nextSampleTime_ = 0; }

  /// Interpolated values are sent as they were at an exact frame: for that they are sampled each
  /// frame.
  virtual void SampleValue(double time) = 0;

  struct Change {
    bool isDirty = false;         // it differs from what was sent last
    bool hasJustStopped = false;  // the others have to hear that it rests
  };
  virtual Change IsDirty(AbsoluteSimulationFrame frame) = 0;
  /// Sets value and frame of the record's field. The masks are the caller's.
  virtual void WriteComponentData(IQuellinComponentData& record, AbsoluteSimulationFrame frame) = 0;

  /// Has the value sent again, whatever it is.
  virtual void MarkAsReadyToSend() = 0;
  /// Takes what arrived last for sent: for a client that begins to decide.
  virtual void ResetLastSentData() = 0;
  /// This client has given the object another parent.
  virtual void OnConnectedEntityChanged() {}

  // Receiving.

  /// Takes in a record that carries the field. The delta leads from the sender's floating origin to
  /// this client's.
  virtual void ReceiveComponentData(const IQuellinComponentData& record,
                                    AbsoluteSimulationFrame clientFrame,
                                    const engine::Vector3& floatingOriginDelta) = 0;
  /// Each value that arrives, also while it is predicted: with whether it rests, and its frame.
  Signal<const interpolation::UntypedValue&, bool, AbsoluteSimulationFrame> OnNetworkSampleReceived;

  /// The same for one that comes when this client decides already: its last owner's word was lost
  /// on the way. It counts unless this client has given the member another value since.
  virtual void ReceiveLate(const IQuellinComponentData& record,
                           const engine::Vector3& floatingOriginDelta) = 0;

  /// Whether this client has given the member another value than the one that it was shown last.
  /// Showing a value ends that.
  virtual bool HasOwnValue() = 0;

  /// Shows the value of this moment.
  virtual void Interpolate(double time) = 0;
  virtual void SetToLastSample() = 0;
  virtual void ResetInterpolation() = 0;

  /// Whether the script hears of changes; and tells it of the last one, if that is new.
  virtual bool HasValueChangedCallback() const = 0;
  virtual void InvokeValueSyncCallback() = 0;

 protected:
  template <class Step>
  void Guard(Step&& step) const {
    if (IsValid()) engine::Guarded(name_, settings.engineComponent.Get(), step);
  }

 private:
  std::unique_ptr<Binding> (*make_)(const BindingParts& parts);  // tells members of one name apart
  SchemaField field_;
  double nextSampleTime_ = 0;
};

}  // namespace quellin::bindings
