/*
 * Plays back the timed samples of a value somewhat late, so that there is usually a later sample
 * to move towards. AppendSample stores what arrives and measures its interval and latency;
 * PerformInterpolation, called with the local time, eases the delay towards its target, reads the
 * buffer at time_ and smooths the result where the type allows it. When playback has run past the
 * samples, virtual samples lead from the value last shown back to the real ones. Both entry points
 * share clock_, time_, delay_ and isStopped_, and either may find that the clock has jumped back.
 */
#include "quellin/interpolation/BindingInterpolator.h"

#include <algorithm>
#include <cmath>

#include "quellin/interpolation/InterpolationUtils.h"

namespace quellin::interpolation {
namespace {

constexpr double kFramesPerSecond = InterpolationSettings::SimulationFramesPerSecond;
// The delay grows with a shorter smoothing time than it shrinks: too small a delay runs out of
// samples, too large a one only shows values later.
constexpr float kDelaySmoothTimeIncrease = 1;
constexpr float kDelaySmoothTimeDecrease = 5;

}  // namespace

template <ValueKind T>
BindingInterpolator<T>::BindingInterpolator(InterpolationSettings& settings, double sampleRate)
    : settings_(&settings), sampleRate_(sampleRate), keepsSettings_(&settings) {
  // The nominal interval serves until the buffer can measure one.
  measuredSampleInterval_ = 1 / SampleRate();
}

template <ValueKind T>
double BindingInterpolator<T>::SampleRate() const {
  return sampleRate_ > 0 ? sampleRate_ : InterpolationSettings::DefaultSampleRate;
}

template <ValueKind T>
int BindingInterpolator<T>::NumberOfSamplesToStayBehind() const {
  return std::visit([](const auto& each) { return each.NumberOfSamplesToStayBehind; },
                    settings_->interpolator);
}

// With samples 0.05 s apart, 2 to stay behind, a latency of 0.1 s at factor 1, nothing additional
// and 60 frames per second, this gives 0.1 + 0.1 + 0.017, about 0.217 s.
template <ValueKind T>
double BindingInterpolator<T>::TargetDelay() const {
  const LatencySettings& latency = settings_->latencySettings;
  return measuredSampleInterval_ * NumberOfSamplesToStayBehind() +
         networkLatency_ * latency.networkLatencyFactor + latency.additionalLatency +
         1 / kFramesPerSecond;
}

template <ValueKind T>
void BindingInterpolator<T>::AppendSample(const T& value, bool stopped,
                                          AbsoluteSimulationFrame sampleFrame,
                                          AbsoluteSimulationFrame localFrame) {
  AppendSample(value, stopped, sampleFrame != AbsoluteSimulationFrame::Invalid,
               sampleFrame / kFramesPerSecond, localFrame / kFramesPerSecond);
}

template <ValueKind T>
void BindingInterpolator<T>::AppendSample(const T& value, bool stopped, bool isSampleTimeValid,
                                          double sampleTime, double localTime) {
  if (IsInterpolationNone()) return buffer.SetLast({value, stopped, sampleTime});
  // At rest PerformInterpolation returns early and leaves time_ behind. It is brought up to date
  // first, while clock_ still holds the last frame that was played.
  if (IsAtRest()) CatchUp();
  FollowClock(localTime);
  // A jump this large is not to be glided over. The reset has to come before newest is fetched, as
  // it empties the buffer.
  if (buffer.Last() && IsBeyondTeleportDistance(value, buffer.Last()->value)) Reset();

  Sample<T>* newest = buffer.Last();
  std::optional<double> latency;
  if (isSampleTimeValid) {
    const bool isNewer = newest && newest->time < sampleTime;
    // A sample that comes out of order, or seems to come from the future, says nothing useful
    // about the latency.
    if (isNewer && localTime >= sampleTime) latency = localTime - sampleTime;
  } else if (!isStopped_) {
    // While the value moves, a sample without a time is useful only as a stop, which is placed one
    // interval after the newest.
    if (!stopped) return;
    sampleTime = (newest ? newest->time : time_) + measuredSampleInterval_;
  }

  std::optional<double> previousTime;
  if (newest) {
    if (isStopped_) {
      // The value rested up to now: it sets off from here, not from when it came to rest.
      newest->stopped = true;
      // If a value rests since 1.0 and a sample for 5.0 arrives at an interval of 0.1, the old one
      // moves to 4.9, or to time_ if that is earlier. Otherwise the movement would be spread over
      // four seconds.
      newest->time = std::min(sampleTime - measuredSampleInterval_, time_);
    }
    previousTime = newest->time;
  }
  buffer.PushFront({value, stopped, sampleTime, latency});

  measuredSampleInterval_ = buffer.TryMeasureSampleInterval().value_or(measuredSampleInterval_);
  if (const auto measured = buffer.TryMeasureSampleLatency()) UpdateNetworkLatency(*measured);
  if (previousTime) SetVirtualSamples(*previousTime);
  // Cleared only here, because UpdateNetworkLatency above still has to know whether the value was
  // being held.
  isStopped_ = false;
}

// Decides whether playback has outrun the samples and, if so, lays a bridge from the value last
// shown to a point that the real samples will pass. Without it the value would jump as soon as the
// new sample replaces the extrapolation.
template <ValueKind T>
void BindingInterpolator<T>::SetVirtualSamples(double previousSampleTime) {
  if (!lastInterpolatedValue) return;
  auto& bridge = buffer.virtualSamples;
  const bool isNeeded =
      bridge ? bridge->second.time > previousSampleTime || time_ > bridge->second.time
             : time_ > previousSampleTime && buffer.Count() > 2;
  if (!isNeeded) return;

  const Sample<T>& newest = *buffer.Last();
  Sample<T> end{newest.value, newest.stopped, newest.time};
  if (newest.stopped) {
    // A stop must end at its exact value, but the way there takes at least one measured interval
    // from now.
    end.time = std::max(time_ + measuredSampleInterval_, newest.time);
  } else {
    const double lastLength = bridge ? bridge->second.time - bridge->first.time : 0;
    // With samples at 1.0 and 1.1, playback at 1.05 and no earlier bridge, the second term gives
    // 1.15. An earlier bridge can make the new one longer, but if the time is not past the newest
    // sample, the bridge ends at that sample.
    const double time = std::max(lastLength * VirtualSamplesInvervalFactor + time_,
                                 newest.time + time_ - previousSampleTime);
    if (time > newest.time) {
      end.time = time;
      end.value = GetValueAt(time);
    }
  }
  bridge.emplace(Sample<T>{*lastInterpolatedValue, false, time_}, std::move(end));
}

template <ValueKind T>
T BindingInterpolator<T>::PerformInterpolation(const T& currentValue, double time) {
  if (buffer.Count() == 0) {
    lastInterpolatedValue = currentValue;
    return currentValue;
  }
  FollowClock(time);
  if (IsAtRest()) return buffer.Last()->value;
  UpdateDelay(time);
  // Playback runs behind the local time by the delay just updated.
  time_ = time - delay_;

  const Moment now = At(time_, false);
  T value = Interpolate(now);
  isStopped_ = now.isStopped;
  // With an allowed overshoot of 2, extrapolation ends when t passes 3, two intervals beyond the
  // later sample. The value then returns to the newest sample and is held until another arrives.
  if (now.t > settings_->maxOvershootAllowed + 1) {
    isStopped_ = true;
    buffer.virtualSamples.reset();
    buffer.Last()->stopped = true;
    value = buffer.Last()->value;
  }
  lastInterpolatedValue = value;
  RemoveOutdatedSamples(time_);

  if constexpr (SmoothedKind<T>) {
    if (buffer.Count() > 1) {
      return smoothing.Smooth(settings_->smoothing, currentValue, value, time);
    }
  }
  return value;
}

/// Takes playback to where it would be if it had gone on up to the last frame.
template <ValueKind T>
void BindingInterpolator<T>::CatchUp() {
  // Nothing has been played since the start or the last reset, so there is nothing to catch up.
  if (!lastDelayTime_) return;
  UpdateDelay(clock_);
  time_ = clock_ - delay_;
}

template <ValueKind T>
T BindingInterpolator<T>::Interpolate(const Moment& moment) const {
  const auto& [sample0, sample1, sample2, sample3, isLast] = moment.samples;
  return std::visit(
      [&](const auto& interpolator) {
        return interpolator.Interpolate(sample0.value, sample1.value, sample2.value, sample3.value,
                                        moment.t);
      },
      settings_->interpolator);
}

template <ValueKind T>
T BindingInterpolator<T>::GetValueAt(double time, bool ignoreVirtualSamples) const {
  return Interpolate(At(time, ignoreVirtualSamples));
}

template <ValueKind T>
auto BindingInterpolator<T>::At(double time, bool ignoreVirtualSamples) const -> Moment {
  Moment moment{buffer.GetAdjacentSamples(time, ignoreVirtualSamples)};
  const auto& [sample0, sample1, sample2, sample3, isLast] = moment.samples;
  if (buffer.Count() == 0) {
    // A negative t marks an empty buffer; otherwise t is not below 0.
    moment.t = -1;
    moment.isStopped = true;
    return moment;
  }
  const double duration = sample2.time - sample1.time;
  // Two samples with the same time would divide by zero, so t keeps its initial value.
  if (duration == 0) {
    moment.isStopped = isLast;
    return moment;
  }
  // Only the lower end is limited. Samples at 1.0 and 1.2 give 1.5 for time 1.3, which
  // extrapolates, unless the later sample is a stop and the code below holds t at 1.
  moment.t = std::max(0.f, static_cast<float>((time - sample1.time) / duration));
  if (sample2.stopped && moment.t >= 1) {
    moment.t = 1;
    moment.isStopped = isLast;
  }
  return moment;
}

// Reports the state of playback for a given time without changing it; the delay is the current
// one, not one computed for that time.
template <ValueKind T>
InterpolationResult<T> BindingInterpolator<T>::CalculateInterpolationPercentage(
    double time, bool ignoreVirtualSamples) const {
  const Moment moment = At(time, ignoreVirtualSamples);
  const auto& [sample0, sample1, sample2, sample3, isLast] = moment.samples;
  InterpolationResult<T> result{sample0, sample1, sample2, sample3, moment.t};
  result.isStopped = moment.isStopped;
  result.delay = delay_;
  result.targetDelay = TargetDelay();
  result.networkLatency = networkLatency_;
  result.measuredSampleInterval = measuredSampleInterval_;

  const Sample<T>* newest = buffer.Last();
  if (!newest) return result;
  result.lastSampleLatency = newest->latency.value_or(0);
  if (buffer.Count() > 1) {
    result.lastSampleInterval = newest->time - buffer[buffer.Count() - 2].time;
  }
  if (buffer.virtualSamples && sample1.time != sample2.time) {
    result.virtualOvershoot = buffer.virtualSamples->second.time - newest->time;
  }
  return result;
}

template <ValueKind T>
void BindingInterpolator<T>::RemoveOutdatedSamples(double time) {
  buffer.RemoveOutdatedSamples(time, NumberOfSamplesToStayBehind());
}

// The measured latency and the clock survive, as they do not depend on the value. With
// lastDelayTime_ empty, the next UpdateDelay takes its target at once instead of easing towards
// it.
template <ValueKind T>
void BindingInterpolator<T>::Reset() {
  buffer.Reset();
  lastInterpolatedValue.reset();
  lastDelayTime_.reset();
  time_ = 0;
  delayVelocity_ = 0;
  measuredSampleInterval_ = 1 / SampleRate();
  isStopped_ = true;
}

template <ValueKind T>
void BindingInterpolator<T>::FollowClock(double time) {
  // Samples carry whole frames, steps also the time since, so these may differ by one.
  const bool startsAnew = time < clock_ - 1 / kFramesPerSecond;
  clock_ = time;
  if (!startsAnew) return;
  // The samples so far would lie in the future. The newest one is held until the next comes.
  buffer.RemoveAllButLastSample();
  buffer.virtualSamples.reset();
  smoothing = {};
  // Marks the remaining sample as held, so the next AppendSample moves its time close to the new
  // one.
  isStopped_ = true;
}

template <ValueKind T>
void BindingInterpolator<T>::UpdateDelay(double time) {
  const double target = TargetDelay();
  if (!lastDelayTime_) {
    delay_ = target;
  } else if (const double deltaTime = time - *lastDelayTime_; deltaTime > 0) {
    // A delay that still has upward speed keeps the short smoothing time even after it has passed
    // the target, so the settings do not switch in mid-movement.
    const bool grows = delay_ < target || delayVelocity_ > 0;
    // A delay that grows by at most one second per second cannot make time_ run backwards.
    constexpr double kMaxSpeed = 1;
    delay_ = SmoothMixDouble(delay_, target, delayVelocity_,
                             grows ? kDelaySmoothTimeIncrease : kDelaySmoothTimeDecrease, kMaxSpeed,
                             static_cast<float>(deltaTime));
  }
  lastDelayTime_ = time;
}

template <ValueKind T>
void BindingInterpolator<T>::UpdateNetworkLatency(double networkLatency) {
  networkLatency_ = networkLatency;
  const double target = TargetDelay();
  if (!isStopped_ || delay_ >= target) return;
  // Nobody sees a held value wait longer.
  time_ -= target - delay_;
  delay_ = target;
}

template <ValueKind T>
bool BindingInterpolator<T>::IsBeyondTeleportDistance(const T& a, const T& b) const {
  const float limit = settings_->maxDistance;
  // Zero, a negative limit and NaN all switch teleporting off.
  if (!(limit > 0)) return false;
  if constexpr (std::same_as<T, std::int32_t>) {
    // Widened to 64 bits, because the difference of two distant 32-bit values would overflow.
    return static_cast<float>(std::abs(std::int64_t{a} - b)) >= limit;
  } else if constexpr (std::same_as<T, float>) {
    return std::abs(a - b) >= limit;
  } else if constexpr (OneOf<T, engine::Vector2, engine::Vector3>) {
    return engine::SquaredLength(a - b) >= limit * limit;
  } else if constexpr (std::same_as<T, engine::Quaternion>) {
    return engine::Angle(a, b) >= limit;
  } else {
    return false;
  }
}

// The method bodies are visible only in this source, so a type can be linked elsewhere only if it
// is instantiated here.
template class BindingInterpolator<bool>;
template class BindingInterpolator<char16_t>;
template class BindingInterpolator<std::int8_t>;
template class BindingInterpolator<std::uint8_t>;
template class BindingInterpolator<std::int16_t>;
template class BindingInterpolator<std::uint16_t>;
template class BindingInterpolator<std::int32_t>;
template class BindingInterpolator<std::uint32_t>;
template class BindingInterpolator<std::int64_t>;
template class BindingInterpolator<std::uint64_t>;
template class BindingInterpolator<float>;
template class BindingInterpolator<double>;
template class BindingInterpolator<engine::Vector2>;
template class BindingInterpolator<engine::Vector3>;
template class BindingInterpolator<engine::Quaternion>;
template class BindingInterpolator<engine::Color>;
template class BindingInterpolator<Text>;
template class BindingInterpolator<Bytes>;
template class BindingInterpolator<Entity>;
template class BindingInterpolator<ClientID>;

}  // namespace quellin::interpolation
