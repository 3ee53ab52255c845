/*
 * Carries the value of a member between the script and the network. Where this client decides,
 * SampleValue fills the interpolator, IsDirty compares the value at a frame with what was last
 * sent, and WriteComponentData puts the value at a frame into the record. Where others decide,
 * ReceiveComponentData appends samples, Interpolate shows them in the member, and
 * InvokeValueSyncCallback tells the script afterwards. Both directions share the interpolator, the
 * resting flag and the cached value.
 */
#include "quellin/bindings/ValueBinding.h"

#include <utility>

#include "quellin/bindings/ValueNumbers.h"
#include "quellin/bindings/ValueRules.h"
#include "quellin/foundation/Log.h"

namespace quellin::bindings {

using interpolation::Bytes, interpolation::InterpolationResult,
    interpolation::InterpolationSettings, interpolation::Text, interpolation::ValueKind;

namespace {

// Call it from within a catch block only, since std::current_exception is null elsewhere.
void ReportCallbackFailure(const Binding& binding) {
  static LazyLogger<Binding> logger;
  logger->Error(log::Error::ToolkitBindingOnValueSyncedException,
                {{"exception", std::current_exception()}, {"binding", binding.FullName()}});
}

}  // namespace

// The base comes first because the range and the interpolator are taken from its settings. The
// interpolation settings are dereferenced here, so they must be there already.
template <ValueKind T>
ValueBinding<T>::ValueBinding(const BindingParts& parts, const MemberAccess<T>& access)
    : Binding(parts),
      access_(access),
      hasRange_(HasRange<T>(settings.archetypeData)),
      interpolator(*settings.interpolationSettings, settings.archetypeData.sampleRate) {}

template <ValueKind T>
const T& ValueBinding<T>::GetValue() const {
  access_.read(*this, value_);
  return value_;
}

template <ValueKind T>
void ValueBinding<T>::SetValue(const T& value) {
  const engine::Acting as(settings.engineComponent->ActsFor());
  access_.write(*this, value);
  // Comes after the write, so that a write that throws leaves the cache at the value before.
  value_ = value;
}

template <ValueKind T>
std::optional<InterpolationResult<float>> ValueBinding<T>::GetInterpolation(
    std::string_view number) const {
  // Which numbers exist depends on the kind and not on the value, so a default value is enough to
  // ask. After this check the dereference in the lambda can't meet an empty optional.
  if (!GetNumber(T(), number)) return {};
  const auto from = interpolator.CalculateInterpolationPercentage(interpolator.Time(), false);
  const auto sample = [&](const interpolation::Sample<T>& each) {
    return interpolation::Sample<float>{*GetNumber(each.value, number), each.stopped, each.time,
                                        each.latency};
  };
  return InterpolationResult<float>{sample(from.sample0),
                                    sample(from.sample1),
                                    sample(from.sample2),
                                    sample(from.sample3),
                                    from.t,
                                    from.delay,
                                    from.targetDelay,
                                    from.networkLatency,
                                    from.lastSampleLatency,
                                    from.lastSampleInterval,
                                    from.measuredSampleInterval,
                                    from.isStopped,
                                    from.virtualOvershoot};
}

template <ValueKind T>
void ValueBinding<T>::SampleValue(double time) {
  // Octets are sent straight from the member, so samples of them would have no use.
  if constexpr (std::same_as<T, Bytes>) return;
  Guard([&] { interpolator.AppendSample(GetValue(), stopped_, true, time, time); });
}

/// Octets are sent as they are now, whatever the settings say.
template <ValueKind T>
bool ValueBinding<T>::IsSentFromSamples() const {
  return IsInterpolated() && !std::same_as<T, Bytes>;
}

template <ValueKind T>
T ValueBinding<T>::ValueAt(AbsoluteSimulationFrame frame) const {
  if (!IsSentFromSamples()) return GetValue();
  return interpolator.GetValueAt(frame / InterpolationSettings::SimulationFramesPerSecond);
}

template <ValueKind T>
Binding::Change ValueBinding<T>::IsDirty(AbsoluteSimulationFrame frame) {
  // Without a sample there is no value to send yet, not even for the initial sync.
  if (IsSentFromSamples() && interpolator.buffer.Count() == 0) return {};
  const T value = ValueAt(frame);
  if (IsSentFromSamples()) {
    // Only after ValueAt has read the buffer, which may need the samples that go now.
    interpolator.RemoveOutdatedSamples(frame / InterpolationSettings::SimulationFramesPerSecond);
  }

  // Two steps: the raw value is compared first, and only if it changed is it compressed and
  // compared again. If 1.01 and 1.02 both compress to 1, going from one to the other sends nothing
  // and counts as rest below.
  if (!performedInitialSync_ || DiffersFrom(value, lastCheckedForDirty_)) {
    const T compressed = GetCompressedValue(value, settings.archetypeData);
    lastCheckedForDirty_ = value;
    if (!performedInitialSync_ || DiffersFrom(lastSentCompressed_, compressed)) {
      lastSentCompressed_ = compressed;
      performedInitialSync_ = true;
      stopped_ = false;
      hasOwnValue_ = true;
      return {.isDirty = true};
    }
  }
  if (!IsSentFromSamples()) return {};
  // True just once for each rest: the first frame with nothing to send sets the flag, and later
  // ones find it set until a change is sent.
  return {.hasJustStopped = !std::exchange(stopped_, true)};
}

template <ValueKind T>
void ValueBinding<T>::WriteComponentData(IQuellinComponentData& record,
                                         AbsoluteSimulationFrame frame) {
  // The value goes in uncompressed; the compressed one serves only for comparison in IsDirty.
  Field().In(record) = {ValueAt(frame), frame};
}

template <ValueKind T>
void ValueBinding<T>::MarkAsReadyToSend() {
  // Makes the next IsDirty report a change whatever the value is, provided there is a sample if it
  // is sent from samples.
  performedInitialSync_ = false;
  lastSentCompressed_ = lastCheckedForDirty_ = {};
  ClearSampleTime();
}

template <ValueKind T>
void ValueBinding<T>::ResetLastSentData() {
  // Counts the last sample as already sent, so that IsDirty reports only what differs from it.
  // Without a sample the earlier comparison values stay.
  if (const auto* sample = interpolator.GetLastSample()) TakeForSent(sample->value);
  performedInitialSync_ = true;
}

template <ValueKind T>
void ValueBinding<T>::TakeForSent(const T& value) {
  lastCheckedForDirty_ = value;
  lastSentCompressed_ = GetCompressedValue(value, settings.archetypeData);
}

template <ValueKind T>
void ValueBinding<T>::ReceiveComponentData(const IQuellinComponentData& record,
                                           AbsoluteSimulationFrame clientFrame,
                                           const engine::Vector3& floatingOriginDelta) {
  Guard([&] {
    stopped_ = (record.stoppedMask & FieldMask()) != 0;
    const ComponentField& field = Field().In(record);
    const T value = FromSender(std::get<T>(field.value), floatingOriginDelta);
    // A predicted value must not be led by samples that arrive, but listeners to the event below
    // still get them.
    if (!IsCurrentlyPredicted()) {
      interpolator.AppendSample(value, stopped_, field.frame, clientFrame);
    }
    OnNetworkSampleReceived.Raise(value, stopped_, field.frame);
  });
}

template <ValueKind T>
void ValueBinding<T>::ReceiveLate(const IQuellinComponentData& record,
                                  const engine::Vector3& floatingOriginDelta) {
  Guard([&] {
    // A late value gives way to one decided here: either the flag says so, or the member no longer
    // equals what was last checked.
    if (hasOwnValue_ || DiffersFrom(GetValue(), lastCheckedForDirty_)) return;
    const T value = FromSender(std::get<T>(Field().In(record).value), floatingOriginDelta);
    Show(value);
    // Otherwise IsDirty could take the received value for a change made here and send it back.
    TakeForSent(value);
    interpolator.Reset();  // its samples lead to the value before
  });
}

template <ValueKind T>
bool ValueBinding<T>::HasOwnValue() {
  Guard([&] {
    // A copy, because GetValue overwrites the cache. A difference means that something other than
    // this binding wrote the member since; the flag then holds until Interpolate clears it.
    const T shown = value_;
    if (DiffersFrom(shown, GetValue())) hasOwnValue_ = true;
  });
  return hasOwnValue_;
}

template <ValueKind T>
void ValueBinding<T>::Interpolate(double time) {
  hasOwnValue_ = false;
  Guard([&] {
    if (IsInterpolated()) {
      ShowInRange(interpolator.PerformInterpolation(GetValue(), time));
    } else if (const auto* sample = interpolator.GetLastSample()) {
      // Called for its effect on the cache, which Show compares with. Without it a member changed
      // by the script could seem to have the new value already.
      GetValue();
      ShowInRange(sample->value);
    }
  });
}

template <ValueKind T>
void ValueBinding<T>::SetToLastSample() {
  Guard([&] {
    const auto* sample = interpolator.GetLastSample();
    if (!sample) return;
    GetValue();
    // Shown as it came, without the clamping that Interpolate applies.
    Show(sample->value);
  });
}

template <ValueKind T>
void ValueBinding<T>::ShowInRange(const T& newValue) {
  // Interpolation may overshoot: with a range of 0 to 10, a result of 10.4 is shown as 10.
  hasRange_ ? Show(ClampToRange(newValue, settings.archetypeData.range)) : Show(newValue);
}

/// Writes the member, which has just been read, only if it has another value.
template <ValueKind T>
void ValueBinding<T>::Show(const T& newValue) {
  if constexpr (std::same_as<T, engine::Vector3> || std::same_as<T, engine::Quaternion>) {
    if (!IsNumber(newValue)) return;  // what was sent may be none, or overflow on its way here
  }
  if (!DiffersFrom(value_, newValue)) return;
  valueSyncOld_ = value_;
  valueSyncNew_ = newValue;
  SetValue(valueSyncNew_);
  // Set last, so that a write that throws leaves no new change to tell.
  valueSyncPrepared_ = true;
}

template <ValueKind T>
void ValueBinding<T>::InvokeValueSyncCallback() {
  // The flag is cleared first, even when nobody listens, so that no change is told twice.
  if (!std::exchange(valueSyncPrepared_, false) || !access_.tell || !IsValid()) return;
  const engine::Acting as(settings.engineComponent->ActsFor());
  try {
    access_.tell(*this, valueSyncOld_, valueSyncNew_);
  } catch (...) {
    ReportCallbackFailure(*this);
  }
}

// The members are defined in this file, so each kind of value needs its own instantiation here to
// link elsewhere.
template class ValueBinding<bool>;
template class ValueBinding<char16_t>;
template class ValueBinding<std::int8_t>;
template class ValueBinding<std::uint8_t>;
template class ValueBinding<std::int16_t>;
template class ValueBinding<std::uint16_t>;
template class ValueBinding<std::int32_t>;
template class ValueBinding<std::uint32_t>;
template class ValueBinding<std::int64_t>;
template class ValueBinding<std::uint64_t>;
template class ValueBinding<float>;
template class ValueBinding<double>;
template class ValueBinding<engine::Vector2>;
template class ValueBinding<engine::Vector3>;
template class ValueBinding<engine::Quaternion>;
template class ValueBinding<engine::Color>;
template class ValueBinding<Text>;
template class ValueBinding<Bytes>;
template class ValueBinding<Entity>;
template class ValueBinding<ClientID>;

}  // namespace quellin::bindings
