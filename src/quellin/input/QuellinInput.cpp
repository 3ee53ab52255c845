/*
 * Carries a player's inputs for a networked object from the setters, over the network, to the
 * getters. Set keeps values in set_; once a frame Commit puts them into the buffer at a delayed
 * frame, and SendInputState sends what the buffer hands out. On the other side HandleInputReceived
 * fills a buffer of the same kind, from which Get reads. WhenEnabled must have found the bridge
 * before inputs can be sent, and Cleanup undoes the subscriptions. For server-simulated objects,
 * EachFrame also looks for the host and asks for state authority.
 */
#include "quellin/input/QuellinInput.h"

#include <algorithm>
#include <stdexcept>

#include "quellin/bindings/InputMessage.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RentShared.h"
#include "quellin/sync/QuellinSyncBaked.h"

namespace quellin::input {

using enum Field::Type;
using interpolation::Text;
using sync::QuellinSync;

namespace {

/// Where only changes are sent, so often the input is anyway: for those who have come since.
constexpr std::int64_t kReminderFrames = 30;

/// No more than these are sent of it.
std::size_t OctetsOf(const InputRecord& record) {
  std::size_t octets = 0;
  for (const auto& value : record.values) {
    const auto* text = std::get_if<Text>(&value);
    // Whatever isn't text, and a null text too, counts as a quaternion: a five-letter text and a
    // button make 5 + sizeof(engine::Quaternion).
    octets += text && *text ? (*text)->size() : sizeof(engine::Quaternion);
  }
  return octets;
}

}  // namespace

QuellinInput::QuellinInput() : logger_(Log::GetLogger<QuellinInput>(this)) {}

// Its life.

void QuellinInput::WhenEnabled() {
  if (fields.size() > MaxFields) {
    logger_.Warning(
        log::Warning::ToolkitInputTooManyInputs,
        TextOf("Too many inputs defined for ", Owner().name, ". The max allowed is ", MaxFields));
  }
  sync_ = Owner().Get<QuellinSync>();
  bridge_ = sync_ ? sync_->QuellinBridge() : nullptr;
  // Without a bridge from the sync component, the scene's is tried. So bridge_ can be found while
  // sync_ is null, and each has its own check below.
  if (!bridge_) bridge_ = sync::QuellinBridgeStore::TryGetBridge(Owner().GetScene());
  if (!bridge_ || !bridge_->Client()) {
    logger_.Warning(
        log::Warning::ToolkitInputNoBridge,
        "Can't find a QuellinBridge instance for '" + Owner().name + "'. Disabling QuellinInput.");
    SetEnabled(false);
  } else if (!sync_) {
    logger_.Error(log::Error::ToolkitInputMissingSync,
                  "Input requires a QuellinSync component. Please make sure that one is attached "
                  "and enabled. Disabling input component.",
                  {{"context", this}});
    SetEnabled(false);
  } else {
    Setup();
  }
}

// Needs sync_, the bridge and its client, which WhenEnabled has checked. What is added here must
// be removed in Cleanup too.
void QuellinInput::Setup() {
  core::INetworkTime& clock = *bridge_->NetworkTime();
  bridge_->Client()->OnConnected.Add(this, &QuellinInput::HandleConnected);
  sync_->OnInputRemote.Add(this, &QuellinInput::ForgetSetValues);
  if (useFixedSimulationFrames) {
    clock.OnLateFixedNetworkUpdate.Add(this, &QuellinInput::SendInputState);
  }
  if (sync_->HasStateAuthority() && disconnectOnTimeReset && !IsServerSimulated()) {
    // A clock that hasn't synced yet is granted one reset, a synced one none.
    timeResetsAllowed_ = clock.IsTimeSynced() ? 0 : 1;
    clock.OnTimeReset.Add(this, &QuellinInput::HandleTimeReset);
  }
  if (ShouldDestroyOnInputAuthorityGained()) {
    sync_->OnInputAuthority.Add(this, &QuellinInput::DestroySelf);
  }
  if (sync_->EntityState()) {
    SetAutoRequestingAuthority();
  } else {
    sync_->OnStateRemote.Add(this, &QuellinInput::SetAutoRequestingAuthority);
  }
}

/// Removes all that it may have added: the conditions may have changed since.
void QuellinInput::Cleanup() {
  if (bridge_ && bridge_->Client()) {
    bridge_->Client()->OnConnected.Remove(this, &QuellinInput::HandleConnected);
    bridge_->NetworkTime()->OnLateFixedNetworkUpdate.Remove(this, &QuellinInput::SendInputState);
    bridge_->NetworkTime()->OnTimeReset.Remove(this, &QuellinInput::HandleTimeReset);
  }
  if (!sync_) return;
  sync_->OnInputRemote.Remove(this, &QuellinInput::ForgetSetValues);
  sync_->OnInputAuthority.Remove(this, &QuellinInput::DestroySelf);
  sync_->OnStateRemote.Remove(this, &QuellinInput::SetAutoRequestingAuthority);
}

/// This server counts other frames than the one before.
void QuellinInput::HandleConnected() {
  timeResetsAllowed_ = 1;
  if (buffer_) buffer_->Reset();
}

void QuellinInput::HandleTimeReset() {
  // From 1, the first reset passes and leaves 0; the second takes it to -1 and disconnects. Below
  // zero, further resets do nothing until HandleConnected sets 1 again.
  if (timeResetsAllowed_ < 0 || timeResetsAllowed_-- > 0) return;
  logger_.Warning(log::Warning::ToolkitInputUnexpectedReset,
                  "Detected unexpected time reset (client simulation frame drifted too far away "
                  "from the server's frame). Disconnecting.");
  bridge_->Client()->Disconnect();
}

// Objects that a host or simulator runs.

bool QuellinInput::IsServerSimulated() const {
  return sync_ && sync_->simulationType == sync::SimulationType::ServerSideWithClientInput;
}

bool QuellinInput::ShouldDestroyOnInputAuthorityGained() const {
  return destroyOnInputAuthorityDisconnected && IsServerSimulated() && bridge_ &&
         bridge_->IsSimulatorOrHost();
}

void QuellinInput::DestroySelf() {
  engine::Destroy(&Owner());
}

void QuellinInput::SetAutoRequestingAuthority() {
  autoRequestingAuthority_ = IsServerSimulated() && !sync_->HasStateAuthority();
  // Once is enough: later state changes must not set the flag again after
  // ProcessAutoRequestingAuthority has cleared it.
  sync_->OnStateRemote.Remove(this, &QuellinInput::SetAutoRequestingAuthority);
}

void QuellinInput::EachFrame() {
  if (!IsServerSimulated() || !bridge_) return;
  DetectHost();
  ProcessAutoRequestingAuthority();
}

void QuellinInput::DetectHost() {
  if (isSimulatorOrHostConnected || !IsInputOwner() || !sync_->EntityState()) return;
  isSimulatorOrHostConnected = sync_->HasStateAuthority()
                                   ? bridge_->IsSimulatorOrHost()
                                   : bridge_->Client()->ConnectionType() == ConnectionType::Client;
  if (!isSimulatorOrHostConnected) return;
  try {
    // A handler that throws is logged and doesn't stop EachFrame. The flag is set already, so the
    // event isn't raised again in the next frame.
    sync_->OnInputSimulatorConnected.Raise();
  } catch (...) {
    logger_.Error(
        log::Error::ToolkitInputCallbackException,
        {{"callback", "OnInputSimulatorConnected"}, {"exception", std::current_exception()}});
  }
}

void QuellinInput::ProcessAutoRequestingAuthority() {
  if (!autoRequestingAuthority_ || sync_->HasStateAuthority()) return;
  if (!bridge_->IsSimulatorOrHost()) return;
  // Cleared before asking, so that one request goes out and not one in each frame.
  autoRequestingAuthority_ = false;
  sync_->IsOrphaned() ? sync_->Adopt() : sync_->RequestAuthority(AuthorityType::State);
}

// Frames.

bool QuellinInput::IsReadyToProcessInputs() const {
  // The bridge is tested before it is used. SendInputState relies on a true answer when it takes
  // the entity's ID.
  return processingEnabled && bridge_ && bridge_->IsConnected() &&
         bridge_->NetworkTime()->IsTimeSynced() && IsInputOwner() && sync_->EntityState() &&
         (!IsServerSimulated() || isSimulatorOrHostConnected);
}

AbsoluteSimulationFrame QuellinInput::CurrentSimulationFrame() const {
  if (!bridge_) return 0;
  return useFixedSimulationFrames ? bridge_->ClientFixedSimulationFrame()
                                  : bridge_->ClientSimulationFrame();
}

bool QuellinInput::ShouldPause(AbsoluteSimulationFrame commonReceivedFrame) const {
  return !IsServerSimulated() && buffer_ &&
         buffer_->ShouldPause(CurrentSimulationFrame(), commonReceivedFrame);
}

std::optional<std::uint32_t> QuellinInput::InputType() const {
  // Looked up on the owner instead of through sync_, so it doesn't depend on WhenEnabled having
  // run.
  const auto* sync = Owner().Get<QuellinSync>();
  return sync && sync->BakedScript() ? sync->BakedScript()->inputType : std::nullopt;
}

InputBuffer<InputRecord>* QuellinInput::Buffer() {
  if (!buffer_ && InputType()) {
    // The buffer is made at first need, and only with a baked input type. A configured size of
    // 4000 becomes 1024; one below 1 makes the constructor throw.
    constexpr int kMostFrames = 1024;
    buffer_.emplace(std::min(initialBufferSize, kMostFrames), initialInputDelay,
                    useFixedSimulationFrames);
  }
  return buffer_ ? &*buffer_ : nullptr;
}

// Sending and receiving.

/// Puts the values that are set into the buffer, once a frame.
void QuellinInput::Commit() {
  const std::int64_t frame = CurrentSimulationFrame();
  // The second call in a frame, be it from Get or SendInputState, does nothing, so values set
  // after the first wait for the next frame. The caller must see to it that buffer_ exists.
  if (std::exchange(committedFrame_, frame) == frame) return;
  // Reset returns the received frame to -1, so this happens once after a takeover, and AddInput
  // then starts the sending anew at the delayed frame.
  if (buffer_->LastReceivedFrame() >= 0) buffer_->Reset();  // they were somebody else's before
  FillInFields();
  // With a delay of 3, what is set by frame 10 goes to frame 13.
  buffer_->AddInput(set_, frame);
}

/// Also while nothing is set: the others then know where the inputs stand before a game begins.
void QuellinInput::SendInputState() {
  if (!IsReadyToProcessInputs() || !Buffer()) return;
  Commit();
  while (const auto next = buffer_->DequeueForSending(CurrentSimulationFrame())) {
    const bool isNews = next->differsFromPrevious || next->frame % kReminderFrames == 0;
    // A skipped frame needs no message, as the receiver repeats the last input. In fixed frames
    // none may be left out: the receiving buffer takes them strictly in sequence and would wait
    // for the missing one.
    if (!useFixedSimulationFrames && !isNews) continue;
    const auto message = RentShared<bindings::InputMessage>();
    message->type = *InputType();
    message->values = next->input.values;
    bridge_->Client()->SendInput(message, next->frame, sync_->EntityState()->entityID);
  }
}

void QuellinInput::HandleInputReceived(const std::shared_ptr<IEntityInput>& input) {
  const auto* message = dynamic_cast<const bindings::InputMessage*>(input.get());
  // Without a baked type InputType() is empty and equals no message's type, so past this line
  // Buffer() isn't null.
  if (!message || message->type != InputType() || IsProducer()) return;
  Buffer()->ReceiveInput({message->values}, message->frame);
  // While nobody reads, inputs would pile up in the queue.
  const std::int64_t now = CurrentSimulationFrame();
  // With 16 frames of buffer and the last Get at frame 100, this reads from frame 117 on. The read
  // moves the consumed frame on, which makes room in the ring, but doesn't go beyond the message's
  // own frame.
  if (now - readFrame_ > buffer_->Size()) buffer_->TryGetInput(std::min(now, message->frame));
}

// Values.

std::size_t QuellinInput::IndexOf(Name name, Field::Type type) const {
  // Name and type must both match. The index also holds for a record's values, which are in the
  // order of the fields.
  const auto found = std::ranges::find_if(
      fields, [&](const Field& field) { return field.name == name && field.type == type; });
  if (found != fields.end()) return found - fields.begin();
  throw std::invalid_argument(TextOf(Owner().name, " has no ", type, " input \"", name, '"'));
}

void QuellinInput::Set(Name name, Field::Type type, interpolation::UntypedValue value) {
  // This only warns; the value is stored nonetheless.
  AssertValidInputProducer(type);
  if (!Buffer()) return;
  FillInFields();
  auto& place = set_.values[IndexOf(name, type)];
  std::swap(place, value);
  // The limit is on the whole record, so the new value is put in first and swapped back if the sum
  // is too great. The old value then stays in force.
  if (OctetsOf(set_) <= MaxOctets) return;
  std::swap(place, value);
  logger_.Error(log::Error::RuntimeInvalidInput,
                TextOf("The input \"", name, "\" of ", Owner().name, " is too long to be sent"));
}

void QuellinInput::FillInFields() {
  for (std::size_t i = set_.values.size(); i < fields.size(); ++i) {
    set_.values.push_back(fields[i].Rest());
  }
}

template <class T>
T QuellinInput::Get(Name name, Field::Type type, Frame frame) {
  const T rest = std::get<T>(Field{.type = type}.Rest());
  if (!HasInputs()) {
    if (type != Axis3D && type != Rotation && type != Integer) PrintMethodMissingError(type);
    return rest;
  }
  const std::size_t index = IndexOf(name, type);
  readFrame_ = CurrentSimulationFrame();
  const std::int64_t wanted = frame.value_or(readFrame_);
  // With a delay of 3, frame 10 has been there since the commit of frame 7. With no delay it may
  // still be missing, and without this commit the read would repeat the last input instead.
  if (wanted > buffer_->LastFrame() && IsReadyToProcessInputs()) Commit();
  // Only a read that names its frame may clear a noted misprediction; a read without one leaves
  // the mark standing.
  const InputRecord* record = buffer_->TryGetInput(wanted, frame.has_value());
  // A record may be shorter than the list of fields, as the buffer's empty first ones are, or hold
  // another type at this index. Either gives the rest value.
  if (!record || index >= record->values.size()) return rest;
  const T* value = std::get_if<T>(&record->values[index]);
  return value ? *value : rest;
}

void QuellinInput::SetButton(Name name, bool value) {
  Set(name, Button, value);
}
void QuellinInput::SetAxis(Name name, float value) {
  Set(name, Axis, value);
}
void QuellinInput::SetAxis2D(Name name, engine::Vector2 value) {
  Set(name, Axis2D, value);
}
void QuellinInput::SetAxis3D(Name name, const engine::Vector3& value) {
  Set(name, Axis3D, value);
}
void QuellinInput::SetRotation(Name name, const engine::Quaternion& value) {
  Set(name, Rotation, value);
}
void QuellinInput::SetInteger(Name name, int value) {
  Set(name, Integer, value);
}
void QuellinInput::SetString(Name name, std::string value) {
  Set(name, String, std::make_shared<const std::string>(std::move(value)));
}

bool QuellinInput::GetButton(Name name, Frame frame) {
  return Get<bool>(name, Button, frame);
}
float QuellinInput::GetAxis(Name name, Frame frame) {
  return Get<float>(name, Axis, frame);
}
engine::Vector2 QuellinInput::GetAxis2D(Name name, Frame frame) {
  return Get<engine::Vector2>(name, Axis2D, frame);
}
engine::Vector3 QuellinInput::GetAxis3D(Name name, Frame frame) {
  return Get<engine::Vector3>(name, Axis3D, frame);
}
engine::Quaternion QuellinInput::GetRotation(Name name, Frame frame) {
  return Get<engine::Quaternion>(name, Rotation, frame);
}
int QuellinInput::GetInteger(Name name, Frame frame) {
  return Get<std::int32_t>(name, Integer, frame);
}
std::string QuellinInput::GetString(Name name, Frame frame) {
  // A text at rest is null and is read as an empty one.
  const Text text = Get<Text>(name, String, frame);
  return text ? *text : "";
}

void QuellinInput::AssertValidInputProducer(Field::Type type) const {
  if (IsProducer()) return;
  const bool isSimulated = sync_ && sync_->HasStateAuthority();
  if (IsServerSimulated() && isSimulated) {
    logger_.Warning(log::Warning::ToolkitInputServerNoAuth,
                    TextOf("Trying to call the Set", type,
                           " function on a server-simulated input buffer before the server has "
                           "authority, input will be lost. Wait for the QuellinSync behavior's "
                           "isSimulated property to be false before setting inputs."));
    return;
  }
  logger_.Warning(
      log::Warning::ToolkitInputNotProducer,
      TextOf("Trying to call the Set", type, " function on a ", isSimulated ? "" : "non-",
             "simulated object with `IsServerSimulated` turned ",
             IsServerSimulated() ? "on" : "off", ". Inputs should be set only on a ",
             IsServerSimulated() ? "non-" : "",
             "simulated entities. Those inputs are then sent to the other side that applies them "
             "using the Get",
             type, " function."));
}

void QuellinInput::PrintMethodMissingError(Field::Type type) const {
  // With a baked type, the lack of inputs is put down to the connection; without one, to the bake.
  if (InputType()) {
    logger_.Error(log::Error::ToolkitInputBridgeDisconnected,
                  TextOf("Cannot use QuellinInput when QuellinBridge is disconnected. Make sure "
                         "QuellinBridge is connected before calling QuellinInput.Get",
                         type, "."));
  } else {
    logger_.Error(log::Error::ToolkitInputBakedMethodMissing,
                  TextOf("No baked callback found for QuellinInput.Get", type,
                         ". QuellinInput requires baked code, you can bake manually from "
                         "quellin/Bake menu item."));
  }
}

}  // namespace quellin::input
