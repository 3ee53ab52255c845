/*
 * Counts frames of a sixtieth of a second and keeps that count near the server's. A frame heard
 * from the server is stored first, then applied at once or by the next Step; applying it sets a
 * target time scale, or makes the clock jump. Step eases the scale towards the target, gathers the
 * elapsed time in two accumulators and takes whole frames out of one and fixed steps out of the
 * other.
 */
#include "quellin/core/NetworkTime.h"

#include <algorithm>
#include <cmath>

#include "quellin/core/RaiseGuarded.h"

namespace quellin::core {
namespace {

constexpr double kFrame = 1.0 / 60;     // seconds
constexpr double kTolerance = 1e-6;     // seconds
constexpr std::int64_t kFreeDrift = 3;  // frames that nothing is done about
constexpr std::int64_t kMaxDrift = 256;

/// A critically damped spring that moves `from` towards `to`.
double SmoothDamp(double from, double to, double& velocity, double elapsed) {
  constexpr double kSmoothTime = 0.33f;
  constexpr double kMaxSpeed = 2;
  constexpr double kMaxChange = kMaxSpeed * kSmoothTime;
  constexpr double omega = 2 / kSmoothTime;
  const double x = omega * elapsed;
  // Approximates exp(-x). With no time elapsed it is 1, so the velocity stays as it is.
  const double decay = 1 / (1 + x + double{0.48f} * x * x + double{0.235f} * x * x * x);
  const double change = std::clamp(from - to, -kMaxChange, kMaxChange);
  const double step = (velocity + omega * change) * elapsed;
  velocity = (velocity - omega * step) * decay;
  return to + (change + step) * decay;
}

/// Takes one step's length out of the time that has gathered; rounding errors do not add up.
bool TakeStep(double& accumulated, double length) {
  // A step that is short by no more than the tolerance counts as full: 0.016666 gathered seconds
  // make a frame, and the tiny negative rest becomes 0 below.
  if (accumulated + kTolerance < length) return false;
  accumulated -= length;
  if (accumulated < kTolerance) accumulated = 0;
  return true;
}

}  // namespace

template <class... Frames>
void NetworkTime::Notify(const Signal<Frames...>& event, std::string_view name,
                         Frames... frames) const {
  RaiseGuarded(event, name, log::Error::CoreNetworkTimeExceptionInHandler, logger_, frames...);
}

double NetworkTime::TimeAsDouble() const {
  // At frame 120 with 0.005 seconds gathered this gives 2.005.
  return accumulatedTime_ + static_cast<double>(clientFrame_) * kFrame;
}

double NetworkTime::SessionTimeAsDouble() const {
  if (!isTimeSynced_) return 0;
  return accumulatedTime_ + static_cast<double>(clientFrame_ - connectionFrame_) * kFrame;
}

void NetworkTime::SetServerSimulationFrame(AbsoluteSimulationFrame frame, const Ping& ping) {
  lastReceivedFrame_ = frame;
  lastReceivedPing_ = ping;
  if (!stopApplyingServerFrame_) ApplyServerFrame();
}

void NetworkTime::ApplyServerFrame() {
  serverFrame_ = lastReceivedFrame_;
  const bool jumps = !isTimeSynced_ || std::abs(clientFrame_ - serverFrame_) > kMaxDrift;
  if (jumps) {
    // Reset clears isTimeSynced_, so the flag is set after it. It is told not to notify, because
    // listeners should find the connection frame and the target scale in place; they are told
    // further down.
    Reset(serverFrame_, false);
    connectionFrame_ = serverFrame_;
    isTimeSynced_ = true;
  }
  targetTimeScale_ = TimeScaleTowardsServer();
  if (jumps) Notify(OnTimeReset, "OnTimeReset");
  Notify(OnServerSimulationFrameReceived, "OnServerSimulationFrameReceived", serverFrame_,
         clientFrame_);
}

double NetworkTime::TimeScaleTowardsServer() const {
  std::int64_t frame = serverFrame_;
  if (accountForPing) {
    if (!lastReceivedPing_.isStable) return 1;
    // Latency is turned into whole frames, rounded down: 110 ms are 6.6 frames and count as 6.
    frame += static_cast<std::int64_t>(lastReceivedPing_.latestLatencyMs / (1000 * kFrame));
  }
  const std::int64_t ahead = clientFrame_ - frame;
  if (std::abs(ahead) <= kFreeDrift) return 1;
  // 20 frames ahead gives 0.8, 20 behind gives 1.2; from 50 frames on the limits hold.
  return std::clamp(static_cast<double>(100 - ahead) / 100, 0.5, 1.5);
}

void NetworkTime::Step(double currentTime, bool stopApplyingServerSimFrame) {
  stopApplyingServerFrame_ = stopApplyingServerSimFrame;
  // Catches up on a frame that came while applying was stopped, before the time scale is used
  // below.
  if (!stopApplyingServerFrame_ && serverFrame_ != lastReceivedFrame_) ApplyServerFrame();

  double elapsed = currentTime - previousTime_;
  if (maximumDeltaTime > 0) elapsed = std::min(elapsed, maximumDeltaTime);
  // Stored even when paused, so that the length of a pause is not made up for afterwards.
  previousTime_ = currentTime;
  if (pause) return;
  // Also catches a clock that went backwards.
  if (elapsed <= kTolerance) elapsed = 0;

  UpdateTimeScale(elapsed);
  if (multiClientMode) elapsed *= NetworkTimeScale();
  accumulatedTime_ += elapsed;
  accumulatedSyncTime_ += elapsed;
  while (TakeStep(accumulatedTime_, kFrame)) ++clientFrame_;
  RunFixedSteps();
}

void NetworkTime::UpdateTimeScale(double elapsed) {
  timeScale_ = smoothTimeScaleChange
                   ? SmoothDamp(NetworkTimeScale(), targetTimeScale_, timeScaleVelocity_, elapsed)
                   : targetTimeScale_;
}

/// A listener that pauses the clock gets no further step: it may have no room for one.
void NetworkTime::RunFixedSteps() {
  // The conditions are read again for each step, since listeners run in between.
  while (!pause && fixedTimeStep > 0 && TakeStep(accumulatedSyncTime_, fixedTimeStep)) {
    ++clientFixedFrame_;
    Notify(OnFixedNetworkUpdate, "OnFixedNetworkUpdate");
    Notify(OnLateFixedNetworkUpdate, "OnLateFixedNetworkUpdate");
  }
}

void NetworkTime::Reset(AbsoluteSimulationFrame newClientAndServerFrame, bool notify) {
  isTimeSynced_ = false;
  timeScale_ = targetTimeScale_ = 1;
  timeScaleVelocity_ = 0;
  clientFrame_ = lastReceivedFrame_ = serverFrame_ = newClientAndServerFrame;
  // Frame 150 is 2.5 seconds; with fixed steps of 0.04 seconds that is 62.5, cut to 62.
  clientFixedFrame_ = fixedTimeStep > 0
                          ? static_cast<std::int64_t>(static_cast<double>(newClientAndServerFrame) *
                                                      kFrame / fixedTimeStep)
                          : 0;
  if (notify) Notify(OnTimeReset, "OnTimeReset");
}

}  // namespace quellin::core
