#pragma once
#include "quellin/foundation/Signal.h"
#include "quellin/foundation/SimulationFrame.h"

namespace quellin::core {

/// The clock that a client shares with its server. It counts 60 frames a second, and never goes
/// back but in a reset. What it lies ahead of the server or behind, it makes up for by a time scale
/// that whoever steps it applies to the game's time.
class INetworkTime {
 public:
  /// The clock has jumped to the server's frame: at first, and when the two were far apart.
  Signal<> OnTimeReset;
  // Once for each fixed step, one after the other.
  Signal<> OnFixedNetworkUpdate, OnLateFixedNetworkUpdate;
  /// The server's frame, then this client's.
  Signal<AbsoluteSimulationFrame, AbsoluteSimulationFrame> OnServerSimulationFrameReceived;

  double fixedTimeStep = 0;      // seconds; 0: there are no fixed steps
  double maximumDeltaTime = 0;   // seconds that one step may make up; 0: any
  bool multiClientMode = false;  // scale the clock alone, not the game: several clients share it
  bool accountForPing = false;   // aim at where the server is now, not where it was
  bool smoothTimeScaleChange = true;  // or jump to the target
  bool pause = false;                 // the clock stands; that time is not made up for

  virtual ~INetworkTime() = default;

  virtual double TimeAsDouble() const = 0;  // seconds since frame 0
  /// Seconds since this client met the server; 0 before that.
  virtual double SessionTimeAsDouble() const = 0;
  float SessionTime() const { return static_cast<float>(SessionTimeAsDouble()); }

  virtual double NetworkTimeScaleAsDouble() const = 0;
  float NetworkTimeScale() const { return static_cast<float>(NetworkTimeScaleAsDouble()); }
  virtual double TargetTimeScale() const = 0;

  virtual bool IsTimeSynced() const = 0;  // a server's frame has come since the last reset
  virtual AbsoluteSimulationFrame ClientSimulationFrame() const = 0;
  virtual AbsoluteSimulationFrame ClientFixedSimulationFrame() const = 0;  // counts fixed steps
  virtual AbsoluteSimulationFrame ServerSimulationFrame() const = 0;       // the last one applied
  virtual AbsoluteSimulationFrame ConnectionSimulationFrame() const = 0;   // the first one applied

  /// Once a frame, with a time in seconds that never goes back. What the server's frames ask for
  /// can be put off to a later step.
  virtual void Step(double currentTime, bool stopApplyingServerSimFrame) = 0;

  virtual void Reset(AbsoluteSimulationFrame newClientAndServerFrame = 0, bool notify = true) = 0;
};

}  // namespace quellin::core
