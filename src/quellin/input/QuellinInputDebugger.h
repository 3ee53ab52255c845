#pragma once
#include <concepts>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/json/JsonForm.h"
#include "quellin/bridge/QuellinInputManager.h"
#include "quellin/foundation/Logger.h"

namespace quellin::input {

class QuellinInput;
struct FrameSample;

struct Hash128 {
  std::uint64_t high = 0, low = 0;
  std::string ToString() const;  // 32 hexadecimal digits
};

/// A state that is this shows at a glance from which frame on two clients differ.
class IHashable {
 public:
  virtual Hash128 ComputeHash() const = 0;

 protected:
  ~IHashable() = default;
};

/// A copy of a state or of an event's data. What has no form in JSON is written as null.
struct DebugValue {
  DebugValue() = default;
  template <class T>
  DebugValue(const T& value) : write([] { return engine::Json(); }) {
    if constexpr (requires { engine::JsonForm<T>::Write(value); }) {
      write = [value] { return engine::ToJson(value); };
    }
    if constexpr (std::derived_from<T, IHashable>) hash = value.ComputeHash();
  }

  std::function<engine::Json()> write;  // none for no value
  std::optional<Hash128> hash;
};

struct DebugInput {
  QuellinInput& input;
  std::string id;
};

/// Writes down, for each fixed frame, what a rollback simulation knew and did, so that the records
/// of two clients can be compared afterwards.
class QuellinInputDebugger {
 public:
  enum class Event {
    Error,
    ClientJoined,
    ClientLeft,
    Rollback,
    Pause,
    UnPause,
    InputSent,
    InputReceived
  };
  BOOST_DESCRIBE_NESTED_ENUM(Event, Error, ClientJoined, ClientLeft, Rollback, Pause, UnPause,
                             InputSent, InputReceived)

  /// Without it nothing is recorded or dumped. On in builds that define QUELLIN_INPUT_DEBUG.
  static bool isRecording;

  using DumpHandler = std::function<void(const std::string& json)>;
  explicit QuellinInputDebugger(const bridge::QuellinInputManager& inputManager,
                                DumpHandler onDataDump = {});
  ~QuellinInputDebugger();

  std::optional<std::size_t> FramesToKeep;  // none: all
  DumpHandler OnDump;
  /// To a new file in the working folder. Where dumps go at first.
  static void SaveToFile(const std::string& text);

  /// Throws std::invalid_argument for one that it watches already.
  void AddInput(QuellinInput& input, std::string id);
  void RemoveInput(QuellinInput& input);

  /// Begins the sample of the current frame, to which the next three add.
  void PushSample();
  void SetInputBufferStates();
  void AddEvent(Event kind, DebugValue data = {}) { AddEvent(TextOf(kind), std::move(data)); }
  void AddEvent(std::string text, DebugValue data = {});

  // A sample keeps the first that it is told, and the last.
  void AddState(std::int64_t frame, DebugValue state);
  void AddInputs(std::int64_t frame, const std::vector<DebugInput>& inputs, bool simulationEnabled);

  void AcknowledgeFrame(std::int64_t frame);
  void Dump() const;

 private:
  FrameSample* Find(std::int64_t frame);

  const bridge::QuellinInputManager& inputManager_;
  const Logger logger_;
  std::map<std::int64_t, std::unique_ptr<FrameSample>> samples_;
  std::map<std::string, engine::Ref<QuellinInput>> inputs_;  // by id
  std::int64_t currentFrame_ = -1;
  std::int64_t lastAcknowledgedFrame_ = -1;
};

}  // namespace quellin::input
