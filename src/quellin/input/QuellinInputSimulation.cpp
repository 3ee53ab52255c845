/*
 * Drives a rollback simulation from the network's fixed steps. WhenStarted finds the bridge and
 * subscribes to clock, connection and pause signals. In each step a misprediction is repaired
 * first, by restoring an older state and simulating the frames since then again; then old states
 * are released, the local inputs are set and the current frame is simulated and saved. The derived
 * class supplies the states and the game's own step. Clients and the debugger follow the
 * connection, and a disconnect dumps and clears them.
 */
#include "quellin/input/QuellinInputSimulation.h"

#include "quellin/foundation/Log.h"

namespace quellin::input {

using Event = QuellinInputDebugger::Event;

InputSimulationBase::InputSimulationBase() : logger_(Log::GetLogger<InputSimulationBase>(this)) {}

/// The signals forget it by themselves when it goes.
void InputSimulationBase::WhenStarted() {
  if (!quellinBridge) {
    quellinBridge = dynamic_cast<bridge::QuellinBridge*>(
        sync::QuellinBridgeStore::TryGetBridge(BridgeResolve, *this));
  }
  core::IClient* client = QuellinClient();
  // Nothing is subscribed without a client, so no step runs and OnStart is not called.
  if (!client) {
    logger_.Error(log::Error::ToolkitInputBridgeNotFound);
    return;
  }
  auto& connections = *quellinBridge->ClientConnections();
  client->NetworkTime().OnFixedNetworkUpdate.Add(this, &InputSimulationBase::FixedNetworkUpdate);
  connections.OnCreated.Add(this, &InputSimulationBase::HandleConnectionCreated);
  connections.OnDestroyed.Add(this, &InputSimulationBase::HandleConnectionDestroyed);
  client->OnDisconnected.Add(this, &InputSimulationBase::HandleDisconnected);
  client->OnConnected.Add(this, &InputSimulationBase::HandleConnected);
  InputManager().OnPauseChange.Add(this, &InputSimulationBase::HandlePauseChange);
  OnStart();
}

float InputSimulationBase::FixedTimeStep() const {
  return QuellinClient() ? static_cast<float>(QuellinClient()->NetworkTime().fixedTimeStep) : 0;
}

QuellinClientConnection* InputSimulationBase::TryGetClient(ClientID clientId) const {
  const auto found = clients_.find(clientId);
  return found == clients_.end() ? nullptr : found->second.get();
}

QuellinInput* InputSimulationBase::InputOf(const QuellinClientConnection& client) {
  return client.sync ? dynamic_cast<QuellinInput*>(client.sync->Input()) : nullptr;
}

// A fixed step.

void InputSimulationBase::FixedNetworkUpdate() {
  // A copy of the shared pointer keeps the connection alive through the step, even if a callback
  // clears localClient_ meanwhile.
  const auto local = localClient_;
  const QuellinInput* input = local ? InputOf(*local) : nullptr;
  if (!input || !input->IsReadyToProcessInputs()) return;
  OnBeforeSimulate();
  if (!SimulationEnabled()) return;

  const auto& manager = InputManager();
  // PushSample has to be first, since the buffer states go into the sample that it opens.
  if (debugger_) {
    debugger_->PushSample();
    debugger_->SetInputBufferStates();
    debugger_->AcknowledgeFrame(manager.AcknowledgedFrame());
  }
  // A failed restore ends the step, as there is no right state to go on from.
  if (const auto frame = manager.MispredictionFrame(); frame && !CatchUpFrom(*frame)) return;
  // Only after the rollback, which may need a state that this drops. With states 10 to 14, a
  // misprediction at 12 and 14 acknowledged, releasing first would leave only 14, while state 11
  // is wanted.
  AcknowledgeStates(manager.AcknowledgedFrame());
  SetInputs(*local);
  Advance(CurrentSimulationFrame());
}

bool InputSimulationBase::CatchUpFrom(std::int64_t mispredictionFrame) {
  Note(Event::Rollback, mispredictionFrame - 1);
  if (!RestoreState(mispredictionFrame)) return false;
  // Stops short of the current frame, which FixedNetworkUpdate advances itself. A misprediction at
  // 12 during frame 15 restores the state after 11 and repeats 12, 13 and 14.
  for (auto frame = mispredictionFrame; frame < CurrentSimulationFrame(); ++frame) Advance(frame);
  return true;
}

void InputSimulationBase::Advance(std::int64_t frame) {
  // A saved state is the one after its frame, so it is taken once Simulate is done. SaveState also
  // tells the debugger the state whose hash AddInputs looks up below.
  Simulate(frame);
  SaveState(frame);
  if (!QuellinInputDebugger::isRecording || !debugger_) return;
  std::vector<DebugInput> inputs;
  for (const auto& [id, client] : clients_) {
    if (QuellinInput* input = InputOf(*client)) inputs.push_back({*input, TextOf(id)});
  }
  debugger_->AddInputs(frame, inputs, SimulationEnabled());
}

void InputSimulationBase::FailToRollBack(std::int64_t frame, std::int64_t oldestStored,
                                         std::int64_t newestStored) {
  logger_.Error(log::Error::ToolkitInputSimulationFailedToRollBack,
                {{"RollbackFrame", frame},
                 {"StoreNewestFrame", newestStored},
                 {"StoreOldestFrame", oldestStored},
                 {"CurrentFrame", CurrentSimulationFrame()},
                 {"AcknowledgedFrame", InputManager().AcknowledgedFrame()}});
  // Noted before disconnecting, so that the dump made by HandleDisconnected can contain it.
  Note(Event::Error, std::string("Failed to rollback state store"));
  QuellinClient()->Disconnect();
}

// Events before the first connection are dropped, as there is no debugger yet.
void InputSimulationBase::Note(Event event, DebugValue data) {
  if (debugger_) debugger_->AddEvent(event, std::move(data));
}

// The connection, and who else is there.

void InputSimulationBase::HandleConnected() {
  debugger_ = std::make_unique<QuellinInputDebugger>(InputManager());
  OnConnected();
}

void InputSimulationBase::HandleDisconnected() {
  for (const auto& [id, client] : clients_) {
    if (client->sync) engine::Destroy(&client->sync->Owner());
  }
  if (debugger_) debugger_->Dump();
  // Called before the clients are cleared, so that a derived class can still look at them and at
  // the local client.
  OnDisconnected();
  localClient_ = nullptr;
  clients_.clear();
  ClearStates();
  // A pause set by HandlePauseChange would otherwise outlast the connection. Without
  // pauseAutomatically the clock is left to whoever else controls it.
  if (pauseAutomatically) QuellinClient()->NetworkTime().pause = false;
}

void InputSimulationBase::HandlePauseChange(bool isPaused) {
  if (pauseAutomatically) QuellinClient()->NetworkTime().pause = isPaused;
  Note(isPaused ? Event::Pause : Event::UnPause);
  OnPauseChange(isPaused);
}

void InputSimulationBase::HandleConnectionCreated(QuellinClientConnection& client) {
  // The signal gives a plain reference, but clients_ and localClient_ need a share in the
  // ownership.
  const auto shared = quellinBridge->ClientConnections()->Get(client.entityId);
  if (!shared) return;  // an earlier listener has ended the connection
  clients_[client.clientId] = shared;
  // The first input source stays the local client; OnClientJoined is not called for a further one.
  if (client.isMyConnection && localClient_) {
    logger_.Error(log::Error::ToolkitInputSimulationTooManySources,
                  "Detected multiple input sources. QuellinInputSimulation can handle only one "
                  "input source per user.",
                  {{"OriginalInputSource", client.sync}});
    return;
  }
  if (client.isMyConnection) localClient_ = shared;
  if (debugger_ && InputOf(client)) debugger_->AddInput(*InputOf(client), TextOf(client.clientId));
  Note(Event::ClientJoined, TextOf(client.clientId));
  OnClientJoined(client);
}

void InputSimulationBase::HandleConnectionDestroyed(QuellinClientConnection& client) {
  // Removed before OnClientLeft, so AllClients no longer has the client when the derived class
  // hears of it.
  clients_.erase(client.clientId);
  if (&client == localClient_.get()) localClient_ = nullptr;
  if (debugger_ && InputOf(client)) debugger_->RemoveInput(*InputOf(client));
  Note(Event::ClientLeft, TextOf(client.clientId));
  OnClientLeft(client);
}

}  // namespace quellin::input
