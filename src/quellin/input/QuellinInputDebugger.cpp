/*
 * Keeps one sample per fixed frame of a rollback simulation and writes the kept ones out as JSON.
 * PushSample opens the sample of the manager's current frame; buffer states and events go to that
 * one, while states, inputs and acknowledgements find theirs by frame number, so a frame that is
 * simulated again is amended in its old sample. What is told about a frame without a sample is
 * dropped silently. A watched input points back to its debugger, and that pointer is cleared when
 * the input is removed or the debugger goes. Dump hands the finished text to OnDump.
 */
#include "quellin/input/QuellinInputDebugger.h"

#include <cinttypes>
#include <cstdio>
#include <filesystem>
#include <stdexcept>

#include "engine/loop/Clock.h"
#include "engine/platform/Files.h"
#include "engine/text/Hash.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/QuellinJson.h"
#include "quellin/input/QuellinInput.h"

// A specialization has to be declared before its first use, so this stands ahead of the records
// that hold such values. It serves writing only, which is why Read refuses. A value that was never
// set has no write function and gives an empty Json.
template <>
struct engine::JsonForm<quellin::input::DebugValue> {
  static bool Read(JsonReader&, const Json&, quellin::input::DebugValue&) { return false; }
  static Json Write(const quellin::input::DebugValue& value) {
    return value.write ? value.write() : Json();
  }
};

namespace quellin::input {
namespace {

std::string LocalTime() {
  return engine::FormatDate(engine::DateTime(engine::Clock::Utc()).ToLocal(), "HH:mm:ss.fff");
}

}  // namespace

// The records of a dump, with the names that it has for their members.

struct InputBufferState {
  std::int64_t LastFrame, LastSentFrame, LastReceivedFrame, LastAcknowledgedFrame;
  std::optional<std::int64_t> MispredictionFrame;
  int QueueCount;
  bool ShouldPause;
};
BOOST_DESCRIBE_STRUCT(InputBufferState, (),
                      (LastFrame, LastSentFrame, LastReceivedFrame, LastAcknowledgedFrame,
                       MispredictionFrame, QueueCount, ShouldPause))

struct EventData {
  std::string Event, Time;
  DebugValue Data;
};
BOOST_DESCRIBE_STRUCT(EventData, (), (Event, Time, Data))

struct FrameSample {
  using Inputs = std::map<std::string, std::string>;

  // AckedAt stays 0 until the frame is acknowledged, and a MispredictionFrame of -1 means that
  // there was none.
  std::int64_t Frame = 0, AckFrame = 0, ReceiveFrame = 0, AckedAt = 0, MispredictionFrame = -1;
  NullableText Hash;
  std::string Time;
  std::int64_t UpdatedAt = 0;
  bool ShouldPause = false;
  DebugValue UpdatedState;
  std::optional<Inputs> UpdatedInputs;
  DebugValue InitialState;
  std::optional<Inputs> InitialInputs;
  std::optional<std::map<std::string, InputBufferState>> InputBufferStates;
  std::vector<EventData> Events;
};
BOOST_DESCRIBE_STRUCT(FrameSample, (),
                      (Frame, AckFrame, ReceiveFrame, AckedAt, MispredictionFrame, Hash, Time,
                       UpdatedAt, ShouldPause, UpdatedState, UpdatedInputs, InitialState,
                       InitialInputs, InputBufferStates, Events))

std::string Hash128::ToString() const {
  // Room for 32 digits and the closing zero. Each half is padded to 16 digits, so that a high of 1
  // and a low of 255 give fifteen zeros, 1, fourteen zeros and ff.
  char text[33];
  std::snprintf(text, sizeof text, "%016" PRIx64 "%016" PRIx64, high, low);
  return text;
}

#ifdef QUELLIN_INPUT_DEBUG
bool QuellinInputDebugger::isRecording = true;
#else
bool QuellinInputDebugger::isRecording = false;
#endif

// An empty handler, which is also the default, is replaced by SaveToFile, so that OnDump has a
// target from the start.
QuellinInputDebugger::QuellinInputDebugger(const bridge::QuellinInputManager& inputManager,
                                           DumpHandler onDataDump)
    : OnDump(onDataDump ? std::move(onDataDump) : SaveToFile),
      inputManager_(inputManager),
      logger_(Log::GetLogger<QuellinInputDebugger>()) {}

QuellinInputDebugger::~QuellinInputDebugger() {
  // The inputs may outlive the debugger and would keep a dangling pointer. One that has another
  // debugger by now keeps that.
  for (const auto& [id, input] : inputs_) {
    if (input && input->debugger == this) input->debugger = nullptr;
  }
}

void QuellinInputDebugger::SaveToFile(const std::string& text) {
  const std::string name = "inputDbg_" + engine::NewGuidDigits().substr(0, 10) + ".json";
  engine::WriteFile(std::filesystem::current_path() / name, text);
}

void QuellinInputDebugger::AddInput(QuellinInput& input, std::string id) {
  if (!isRecording) return;
  if (input.debugger == this) throw std::invalid_argument("The debugger has this input already");
  input.debugger = this;
  inputs_[std::move(id)] = &input;
}

void QuellinInputDebugger::RemoveInput(QuellinInput& input) {
  // Searched by object and not by id, since the caller gives only the input.
  std::erase_if(inputs_, [&](const auto& each) { return each.second.Get() == &input; });
  if (input.debugger == this) input.debugger = nullptr;
}

// Null for a frame that was never pushed or that FramesToKeep has removed; the callers then do
// nothing.
FrameSample* QuellinInputDebugger::Find(std::int64_t frame) {
  const auto found = samples_.find(frame);
  return found == samples_.end() ? nullptr : found->second.get();
}

// Once there are more samples than FramesToKeep, the lowest frames go first. With 0 even the new
// one goes, and later additions to it find nothing.
void QuellinInputDebugger::PushSample() {
  const std::int64_t frame = inputManager_.CurrentFixedSimulationFrame();
  // A second call in the same frame ends here, so the sample keeps what it has gathered. While
  // nothing is recorded, currentFrame_ does not move.
  if (!isRecording || std::exchange(currentFrame_, frame) == frame) return;
  // A frame that was acknowledged before it had a sample is marked here, because AcknowledgeFrame
  // could not reach it: after frame 13 was acknowledged during frame 12, sample 13 begins with an
  // AckedAt of 13.
  samples_[frame] = std::make_unique<FrameSample>(
      FrameSample{.Frame = frame,
                  .AckFrame = inputManager_.AcknowledgedFrame(),
                  .ReceiveFrame = inputManager_.CommonReceivedFrame(),
                  .AckedAt = lastAcknowledgedFrame_ >= frame ? frame : 0,
                  .MispredictionFrame = inputManager_.MispredictionFrame().value_or(-1),
                  .Time = LocalTime(),
                  .ShouldPause = inputManager_.ShouldPause()});
  while (FramesToKeep && samples_.size() > *FramesToKeep) samples_.erase(samples_.begin());
}

void QuellinInputDebugger::SetInputBufferStates() {
  FrameSample* sample = Find(currentFrame_);
  if (!sample) return;
  auto& states = sample->InputBufferStates.emplace();
  for (const auto& [id, input] : inputs_) {
    const auto* buffer = input ? input->Buffer() : nullptr;
    if (!buffer) continue;
    // Filled by position: the order must be that of the members of InputBufferState. The first
    // four have the same type, so a swap would still compile.
    states[id] = {buffer->LastFrame(),
                  buffer->LastSentFrame(),
                  buffer->LastReceivedFrame(),
                  buffer->LastAcknowledgedFrame(),
                  buffer->MispredictionFrame(),
                  buffer->QueueCount(),
                  buffer->ShouldPause(inputManager_.CurrentFixedSimulationFrame(),
                                      inputManager_.CommonReceivedFrame())};
  }
}

void QuellinInputDebugger::AddEvent(std::string text, DebugValue data) {
  if (FrameSample* sample = Find(currentFrame_)) {
    sample->Events.push_back({std::move(text), LocalTime(), std::move(data)});
  }
}

void QuellinInputDebugger::AddState(std::int64_t frame, DebugValue state) {
  FrameSample* sample = Find(frame);
  if (!sample) return;
  // A state that was told has a write function even if its type has no JSON form, so an empty one
  // means that this is the first. If frame 20 is simulated again during frame 23, its second state
  // goes to UpdatedState with an UpdatedAt of 23.
  if (sample->InitialState.write) {
    sample->UpdatedState = std::move(state);
    sample->UpdatedAt = inputManager_.CurrentFixedSimulationFrame();
  } else {
    sample->InitialState = std::move(state);
  }
}

void QuellinInputDebugger::AddInputs(std::int64_t frame, const std::vector<DebugInput>& inputs,
                                     bool simulationEnabled) {
  FrameSample* sample = Find(frame);
  if (!sample || !simulationEnabled) return;
  // The first call fills InitialInputs. Each later one starts UpdatedInputs afresh, so only the
  // first and the last run of a frame remain.
  auto& texts = (sample->InitialInputs ? sample->UpdatedInputs : sample->InitialInputs).emplace();
  for (const auto& [input, id] : inputs) {
    texts[id] = input.Buffer() ? TextOf(input.Buffer()->TryPeekInput(frame)) : "";
  }
  // The hash of the repeated run goes before that of the first. AddState must therefore come
  // before AddInputs for the same frame, as it does in Advance.
  const auto& hash =
      sample->UpdatedState.hash ? sample->UpdatedState.hash : sample->InitialState.hash;
  if (hash) sample->Hash = hash->ToString();
}

void QuellinInputDebugger::AcknowledgeFrame(std::int64_t frame) {
  const std::int64_t now = inputManager_.CurrentFixedSimulationFrame();
  // Without an earlier acknowledgement, the samples before the current frame are left unmarked.
  if (lastAcknowledgedFrame_ < 0) lastAcknowledgedFrame_ = now - 1;
  // Marks only what is newly acknowledged: going from 10 to 13 during frame 12 gives samples 11
  // and 12 an AckedAt of 12.
  for (auto each = samples_.upper_bound(lastAcknowledgedFrame_);
       each != samples_.end() && each->first <= frame; ++each) {
    each->second->AckedAt = now;
  }
  lastAcknowledgedFrame_ = frame;
}

void QuellinInputDebugger::Dump() const {
  if (!isRecording) return;
  // Tells the handler below which of the two steps has failed. Exceptions from both are logged
  // here, so that HandleDisconnected can go on with its cleanup.
  const char* problem = "Failed to serialize the debug data";
  try {
    engine::Json::Object frames;
    // The map is sorted by number, so frame 9 is added before frame 10, which an order by text
    // would turn round.
    for (const auto& [frame, sample] : samples_) {
      frames.push_back({TextOf(frame), engine::ToJson(*sample)});
    }
    const auto text =
        QuellinJson::SerializeObject(engine::Json(std::move(frames)), engine::JsonStyle::Indented);
    problem = "Failed to dump the debug data";
    OnDump(text);
  } catch (...) {
    logger_.Error(log::Error::ToolkitInputDebuggerError, problem,
                  {{"Exception", std::current_exception()}});
  }
}

}  // namespace quellin::input
