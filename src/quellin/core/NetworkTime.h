#pragma once
#include "quellin/core/INetworkTime.h"
#include "quellin/foundation/Connection.h"
#include "quellin/foundation/Logger.h"

namespace quellin::core {

/// The client's clock. The client tells it every frame of the server that it hears of. A difference
/// of up to 3 frames is left alone; up to 256 the time scale makes up for it; beyond, the clock
/// jumps.
class NetworkTime final : public INetworkTime {
 public:
  explicit NetworkTime(const Logger& logger) : logger_(logger.With<NetworkTime>()) {}

  double TimeAsDouble() const override;
  double SessionTimeAsDouble() const override;
  double NetworkTimeScaleAsDouble() const override { return timeScale_; }
  double TargetTimeScale() const override { return targetTimeScale_; }

  bool IsTimeSynced() const override { return isTimeSynced_; }
  AbsoluteSimulationFrame ClientSimulationFrame() const override { return clientFrame_; }
  AbsoluteSimulationFrame ClientFixedSimulationFrame() const override { return clientFixedFrame_; }
  AbsoluteSimulationFrame ServerSimulationFrame() const override { return serverFrame_; }
  AbsoluteSimulationFrame ConnectionSimulationFrame() const override { return connectionFrame_; }

  void Step(double currentTime, bool stopApplyingServerSimFrame) override;
  void Reset(AbsoluteSimulationFrame newClientAndServerFrame = 0, bool notify = true) override;

  /// The latest frame of the server, and the latency with which it came.
  void SetServerSimulationFrame(AbsoluteSimulationFrame frame, const Ping& ping);

 private:
  void ApplyServerFrame();
  double TimeScaleTowardsServer() const;
  void UpdateTimeScale(double elapsed);
  void RunFixedSteps();
  template <class... Frames>
  void Notify(const Signal<Frames...>& event, std::string_view name, Frames... frames) const;

  const Logger logger_;

  AbsoluteSimulationFrame clientFrame_, clientFixedFrame_;
  AbsoluteSimulationFrame serverFrame_, connectionFrame_;
  bool isTimeSynced_ = false;

  double previousTime_ = 0;         // seconds, like those below
  double accumulatedTime_ = 0;      // not yet a frame
  double accumulatedSyncTime_ = 0;  // not yet a fixed step

  double timeScale_ = 1;
  double targetTimeScale_ = 1;
  double timeScaleVelocity_ = 0;

  bool stopApplyingServerFrame_ = false;
  AbsoluteSimulationFrame lastReceivedFrame_;
  Ping lastReceivedPing_;
};

}  // namespace quellin::core
