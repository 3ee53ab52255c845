#pragma once
#include <optional>
#include <variant>

#include "quellin/foundation/SimulationFrame.h"
#include "quellin/interpolation/InterpolationResult.h"
#include "quellin/interpolation/InterpolationSettings.h"
#include "quellin/interpolation/SampleBuffer.h"
#include "quellin/interpolation/Smoothing.h"

namespace quellin::interpolation {

/// Turns the samples of one replicated value into what is shown each frame. Playback stays behind
/// the network clock by as much as the samples' rate and latency ask for, so that there is mostly a
/// newer sample to go to. When one comes late, the value goes on for a while and then halts; when
/// it has come, virtual samples lead the value back to where it should be without a jump.
///
/// Times are seconds of the network clock, unless they are simulation frames.
template <ValueKind T>
class BindingInterpolator {
  const InterpolationSettings* settings_;
  double clock_ = 0;  // the network's, when it was last heard of
  bool isStopped_ = true;

 public:
  static constexpr float VirtualSamplesInvervalFactor = 0.8f;

  /// Without a positive rate it takes the usual one.
  BindingInterpolator(InterpolationSettings& settings, double sampleRate);

  /// Takes in what arrived, or what the owner of the value measured. A sample without a frame
  /// counts only while the value is held, or when it is the last one of a movement.
  void AppendSample(const T& value, bool stopped, AbsoluteSimulationFrame sampleFrame,
                    AbsoluteSimulationFrame localFrame);
  void AppendSample(const T& value, bool stopped, bool isSampleTimeValid, double sampleTime,
                    double localTime);

  /// The frame's step: the value to show now in place of the current one. Stays with that one as
  /// long as there are no samples.
  T PerformInterpolation(const T& currentValue, double time);

  /// The value at any moment, which changes nothing. Virtual samples lead to what is shown, real
  /// ones to what was sent.
  T GetValueAt(double time, bool ignoreVirtualSamples = true) const;
  T GetSecondVirtualSampleValue(double time) const { return GetValueAt(time); }

  /// Forgets all samples: the next one starts anew.
  void Reset();

  void RemoveOutdatedSamples(double time);
  /// None in an empty buffer.
  const Sample<T>* GetLastSample() const { return buffer.Last(); }
  InterpolationResult<T> CalculateInterpolationPercentage(double time,
                                                          bool ignoreVirtualSamples) const;

  /// Whether two values lie so far apart that the way between them is not shown.
  bool IsBeyondTeleportDistance(const T& a, const T& b) const;

  const InterpolationSettings& Settings() const { return *settings_; }
  bool IsInterpolationNone() const { return settings_->IsInterpolationNone(); }
  double SampleRate() const;
  void SetSampleRate(double sampleRate) { sampleRate_ = sampleRate; }
  double Time() const { return time_; }    // of the playback
  double Delay() const { return delay_; }  // of the playback behind the clock
  double TargetDelay() const;
  double NetworkLatency() const { return networkLatency_; }
  double MeasuredSampleInterval() const { return measuredSampleInterval_; }
  bool IsStopped() const { return isStopped_; }  // the value is held

  // Who moves the value's frame of reference moves these with it.
  std::optional<T> lastInterpolatedValue;  // before smoothing
  SampleBuffer<T> buffer;
  [[no_unique_address]] std::conditional_t<SmoothedKind<T>, Smoothing<T>, std::monostate> smoothing;

 private:
  /// A moment between the samples around it.
  struct Moment {
    typename SampleBuffer<T>::AdjecentSamplesResult samples;
    float t = 0;             // see InterpolationResult
    bool isStopped = false;  // the value rests
  };
  Moment At(double time, bool ignoreVirtualSamples) const;

  /// The newest sample has been reached and nothing has come since. Until then there is nothing to
  /// work out: the value stays, and playback stands still. Most of a crowd rests most of the time.
  bool IsAtRest() const { return isStopped_ && buffer.Count() == 1; }
  void CatchUp();

  T Interpolate(const Moment& moment) const;
  int NumberOfSamplesToStayBehind() const;
  void FollowClock(double time);
  void UpdateDelay(double time);
  void UpdateNetworkLatency(double networkLatency);
  void SetVirtualSamples(double previousSampleTime);

  double time_ = 0;
  double measuredSampleInterval_ = 0;
  double networkLatency_ = 0;
  double delay_ = 0;
  double delayVelocity_ = 0;
  std::optional<double> lastDelayTime_;
  double sampleRate_;
  engine::Hold keepsSettings_;  // also when their asset is released
};

}  // namespace quellin::interpolation
