#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <map>
#include <memory>

#include "quellin/bridge/QuellinBridge.h"
#include "quellin/input/QuellinInput.h"
#include "quellin/input/QuellinInputDebugger.h"
#include "quellin/input/SimulationStateStore.h"

namespace quellin::input {

using sync::QuellinClientConnection;

/// All of a QuellinInputSimulation that does not depend on the kind of its state.
class InputSimulationBase : public sync::QuellinBehaviour {
 public:
  engine::Ref<bridge::QuellinBridge> quellinBridge;  // none: found at its start
  sync::QuellinBridgeStore::Resolver<InputSimulationBase> BridgeResolve;
  bool pauseAutomatically = false;  // the network's clock stands while somebody's inputs lag

  /// Off at first. From its start on.
  bool SimulationEnabled() const { return InputManager().ProcessingEnabled(); }
  void SetSimulationEnabled(bool enabled) { InputManager().SetProcessingEnabled(enabled); }
  std::int64_t CurrentSimulationFrame() const {
    return InputManager().CurrentFixedSimulationFrame();
  }
  float FixedTimeStep() const;  // seconds; 0 without a bridge

  /// In the same order at everybody.
  using Clients = std::map<ClientID, std::shared_ptr<QuellinClientConnection>>;
  const Clients& AllClients() const { return clients_; }
  // None where there is no such.
  QuellinClientConnection* TryGetClient(ClientID clientId) const;
  QuellinClientConnection* LocalClient() const { return localClient_.get(); }
  static QuellinInput* InputOf(const QuellinClientConnection& client);
  core::IClient* QuellinClient() const { return quellinBridge ? quellinBridge->Client() : nullptr; }
  /// A new one for each connection. It dumps when that ends.
  QuellinInputDebugger* Debugger() const { return debugger_.get(); }

 protected:
  InputSimulationBase();

  /// Tells what this client's player does now.
  virtual void SetInputs(QuellinClientConnection& client) = 0;
  /// Advances by one frame, with everybody's inputs of that frame and nothing else.
  virtual void Simulate(std::int64_t simulationFrame) = 0;

  virtual void OnStart() {}
  virtual void OnConnected() {}
  virtual void OnDisconnected() {}
  virtual void OnClientJoined(QuellinClientConnection&) {}
  virtual void OnClientLeft(QuellinClientConnection&) {}
  virtual void OnBeforeSimulate() {}  // also while the simulation is not enabled
  virtual void OnPauseChange(bool /*isPaused*/) {}
  virtual void Destroy() {}

  void WhenStarted() final;
  void WhenDestroyed() final { Destroy(); }

  void FailToRollBack(std::int64_t frame, std::int64_t oldestStored, std::int64_t newestStored);

 private:
  /// Goes back to the state before a frame. False when that has failed.
  virtual bool RestoreState(std::int64_t mispredictionFrame) = 0;
  virtual void SaveState(std::int64_t frame) = 0;
  virtual void AcknowledgeStates(std::int64_t frame) = 0;
  virtual void ClearStates() = 0;

  bridge::QuellinInputManager& InputManager() const { return *quellinBridge->inputManager(); }
  void FixedNetworkUpdate();
  bool CatchUpFrom(std::int64_t mispredictionFrame);
  void Advance(std::int64_t frame);
  void Note(QuellinInputDebugger::Event event, DebugValue data = {});

  void HandleConnected();
  void HandleDisconnected();
  void HandlePauseChange(bool isPaused);
  void HandleConnectionCreated(QuellinClientConnection& client);
  void HandleConnectionDestroyed(QuellinClientConnection& client);

  const Logger logger_;
  Clients clients_;
  std::shared_ptr<QuellinClientConnection> localClient_;
  std::unique_ptr<QuellinInputDebugger> debugger_;
};
BOOST_DESCRIBE_STRUCT(InputSimulationBase, (), (quellinBridge, pauseAutomatically))

/// The base of a game that every client runs for itself, from nothing but the players' inputs. It
/// goes on with what it expects the others to do; when one of them did something else, it goes back
/// to the state before that and simulates the frames since then again.
///
/// The objects of the bridge's client connections need a QuellinInput with fixed frames, and the
/// simulation must have started before the bridge connects.
template <class State>
class QuellinInputSimulation : public InputSimulationBase {
 public:
  const SimulationStateStore<State>& StateStore() const { return store_; }

 protected:
  virtual State CreateState() = 0;
  /// Makes everything as it was after that frame.
  virtual void Rollback(std::int64_t toFrame, const State& state) = 0;

 private:
  bool RestoreState(std::int64_t mispredictionFrame) final {
    const auto state = store_.Count() > 0 ? store_.TryRollback(mispredictionFrame) : State{};
    if (state) {
      Rollback(mispredictionFrame - 1, *state);
    } else {
      FailToRollBack(mispredictionFrame, store_.OldestFrame(), store_.NewestFrame());
    }
    return state.has_value();
  }

  void SaveState(std::int64_t frame) final {
    // There is no way back across frames that have not been simulated.
    if (frame != store_.NewestFrame() + 1) store_.Clear();
    State state = CreateState();
    if (QuellinInputDebugger::isRecording && Debugger()) Debugger()->AddState(frame, state);
    store_.Add(std::move(state), frame);
  }

  void AcknowledgeStates(std::int64_t frame) final { store_.Acknowledge(frame); }
  void ClearStates() final { store_.Clear(); }

  SimulationStateStore<State> store_;
};

}  // namespace quellin::input
