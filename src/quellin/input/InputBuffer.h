#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "quellin/foundation/Signal.h"
#include "quellin/sync/IInputBuffer.h"

namespace quellin::input {

/// The inputs of the last Size() frames. Where they are made, it delays them and hands them out for
/// sending. Where they are received, it predicts that they stay as they were, and notices when that
/// was wrong.
template <class Input, class Comparer = std::equal_to<Input>>
class InputBuffer final : public sync::IInputBuffer {
 public:
  /// With subsequent frames, an input waits until all before it have arrived.
  explicit InputBuffer(int bufferSize, int inputDelay = 3, bool requiresSubsequentFrames = false,
                       Comparer comparer = {});

  /// An input has arrived for a frame that the buffer no longer holds.
  Signal<const Input&, std::int64_t> OnStaleInput;

  // For the producer.

  /// Sets the input of a frame that lies the delay ahead. Answers whether it is a change.
  bool AddInput(const Input& input, std::int64_t frame);

  struct Outgoing {
    std::int64_t frame;
    const Input& input;  // until the buffer changes
    bool differsFromPrevious;
  };
  /// The next frame that has not been sent. The last input is repeated up to the current frame.
  std::optional<Outgoing> DequeueForSending(std::int64_t currentFrame);

  /// For the consumer. Answers whether the input came too late or is a new misprediction.
  bool ReceiveInput(Input input, std::int64_t frame);

  // For readers. None for a frame that is too old, or of which nothing can be told yet. What they
  // get is valid until the buffer changes.

  /// Predicts if it must. Reading at or behind a misprediction counts as having dealt with it.
  const Input* TryGetInput(std::int64_t frame, bool clearPredictionMark = true);
  /// Changes nothing.
  const Input* TryPeekInput(std::int64_t frame) const {
    return frame > lastFrame_ || IsTooOld(frame) ? nullptr : &inputs_[Slot(frame)];
  }

  int Size() const override { return static_cast<int>(inputs_.size()); }
  int Delay() const override { return delay_; }
  /// Throws std::out_of_range unless it fits into the buffer.
  void SetDelay(int frames) override;

  AbsoluteSimulationFrame LastFrame() const override { return lastFrame_; }
  AbsoluteSimulationFrame LastSentFrame() const override { return lastSent_; }
  AbsoluteSimulationFrame LastReceivedFrame() const override { return lastReceived_; }
  AbsoluteSimulationFrame LastAcknowledgedFrame() const override { return lastAcknowledged_; }
  AbsoluteSimulationFrame LastConsumedFrame() const override { return lastConsumed_; }
  std::optional<AbsoluteSimulationFrame> MispredictionFrame() const override {
    return misprediction_;
  }
  int QueueCount() const override { return static_cast<int>(receiveQueue_.size()); }

  bool ShouldPause(AbsoluteSimulationFrame currentFrame,
                   AbsoluteSimulationFrame commonReceivedFrame) const override;
  void Reset() override;

  /// Its frames and inputs, for whoever debugs it.
  std::string ToString() const;

 private:
  struct Queued {
    std::int64_t frame;
    Input input;
  };

  std::size_t Slot(std::int64_t frame) const { return (frame % Size() + Size()) % Size(); }
  bool IsTooOld(std::int64_t frame) const { return lastFrame_ - frame >= Size(); }
  const Input& LastInput() const { return inputs_[Slot(lastFrame_)]; }

  void FillUpTo(std::int64_t frame);
  bool Append(const Input& input, std::int64_t frame);
  bool Rewrite(const Input& input, std::int64_t frame);

  bool HasQueuedInTurn() const;
  bool IsQueuedTooEarly() const { return receiveQueue_.front().frame - lastConsumed_ >= Size(); }
  bool TakeQueued();
  void TakeQueuedFor(std::int64_t frame);
  bool Take(const Input& input, std::int64_t frame);
  void FillWithLastInputForNonSubsequent();

  const int baseDelay_;
  const bool requiresSubsequentFrames_;
  const Comparer isSame_;
  std::vector<Input> inputs_;         // a ring that ends with the last frame
  std::vector<Queued> receiveQueue_;  // not in the ring yet; by frame
  Input lastSentInput_{};
  int delay_ = baseDelay_;
  std::int64_t lastFrame_ = -1, lastSent_ = -1, lastRead_ = -1;
  std::int64_t lastReceived_ = -1, lastAcknowledged_ = -1, lastConsumed_ = -1;
  std::optional<std::int64_t> misprediction_;
  bool hasTakenAny_ = false;
};

template <class Input, class Comparer>
InputBuffer<Input, Comparer>::InputBuffer(int bufferSize, int inputDelay,
                                          bool requiresSubsequentFrames, Comparer comparer)
    : baseDelay_(inputDelay),
      requiresSubsequentFrames_(requiresSubsequentFrames),
      isSame_(std::move(comparer)) {
  if (bufferSize < 1) throw std::out_of_range("An input buffer holds at least one frame");
  inputs_.resize(bufferSize);
  receiveQueue_.reserve(bufferSize);
}

template <class Input, class Comparer>
void InputBuffer<Input, Comparer>::SetDelay(int frames) {
  if (frames < 0 || frames >= Size()) {
    throw std::out_of_range("Invalid delay value. Must be in <0, Size) range.");
  }
  delay_ = frames;
}

// The ring.

/// Repeats the last input.
template <class Input, class Comparer>
void InputBuffer<Input, Comparer>::FillUpTo(std::int64_t frame) {
  if (frame <= lastFrame_) return;
  const std::int64_t count = std::min<std::int64_t>(frame - lastFrame_, Size() - 1);
  for (std::int64_t i = 1; i <= count; ++i) inputs_[Slot(lastFrame_ + i)] = LastInput();
  lastFrame_ = frame;
}

/// Answers whether it is a change.
template <class Input, class Comparer>
bool InputBuffer<Input, Comparer>::Append(const Input& input, std::int64_t frame) {
  FillUpTo(frame - 1);
  const bool differs = !isSame_(input, LastInput());
  inputs_[Slot(frame)] = input;
  lastFrame_ = frame;
  return differs;
}

/// Replaces what was predicted, from this frame on. Answers whether that is a new misprediction.
template <class Input, class Comparer>
bool InputBuffer<Input, Comparer>::Rewrite(const Input& input, std::int64_t frame) {
  const bool isMispredicted = !misprediction_ && !isSame_(input, inputs_[Slot(frame)]);
  if (isMispredicted) misprediction_ = frame;
  for (; frame <= lastFrame_; ++frame) inputs_[Slot(frame)] = input;
  return isMispredicted;
}

// Producing.

template <class Input, class Comparer>
bool InputBuffer<Input, Comparer>::AddInput(const Input& input, std::int64_t frame) {
  const std::int64_t delayed = frame + delay_;
  if (lastFrame_ < 0) lastSent_ = delayed - 1;
  if (delayed > lastFrame_) return Append(input, delayed);
  // The delay has been lowered. What is there may have been sent, and stays.
  return !isSame_(input, LastInput()) && Append(input, lastFrame_ + 1);
}

template <class Input, class Comparer>
auto InputBuffer<Input, Comparer>::DequeueForSending(std::int64_t currentFrame)
    -> std::optional<Outgoing> {
  FillUpTo(currentFrame);
  if (lastSent_ >= lastFrame_) return {};
  lastSent_ = std::max(lastSent_ + 1, lastFrame_ - Size() + 1);
  const Input& input = inputs_[Slot(lastSent_)];
  const bool differs = !isSame_(lastSentInput_, input);
  lastSentInput_ = input;
  return Outgoing{lastSent_, input, differs};
}

// Consuming.

template <class Input, class Comparer>
bool InputBuffer<Input, Comparer>::ReceiveInput(Input input, std::int64_t frame) {
  if (lastReceived_ == -1) lastConsumed_ = lastReceived_ = frame - 1;
  if (frame <= lastReceived_) return false;
  const auto place = std::ranges::lower_bound(receiveQueue_, frame, {}, &Queued::frame);
  if (place != receiveQueue_.end() && place->frame == frame) return false;
  receiveQueue_.insert(place, {frame, std::move(input)});

  bool isWrong = false;
  while (HasQueuedInTurn()) {
    if (IsQueuedTooEarly()) {
      FillWithLastInputForNonSubsequent();
      break;
    }
    isWrong |= TakeQueued();
  }
  return isWrong;
}

template <class Input, class Comparer>
bool InputBuffer<Input, Comparer>::HasQueuedInTurn() const {
  if (receiveQueue_.empty()) return false;
  return !requiresSubsequentFrames_ || receiveQueue_.front().frame == lastReceived_ + 1;
}

template <class Input, class Comparer>
bool InputBuffer<Input, Comparer>::TakeQueued() {
  const Queued first = std::move(receiveQueue_.front());
  receiveQueue_.erase(receiveQueue_.begin());
  return Take(first.input, first.frame);
}

/// Reading a frame makes room for inputs that came too early.
template <class Input, class Comparer>
void InputBuffer<Input, Comparer>::TakeQueuedFor(std::int64_t frame) {
  while (HasQueuedInTurn()) {
    const std::int64_t queued = receiveQueue_.front().frame;
    lastConsumed_ = std::max(lastConsumed_, std::min(frame, queued));
    if (IsQueuedTooEarly()) return FillWithLastInputForNonSubsequent();
    if (queued <= frame && lastFrame_ >= frame) return;
    TakeQueued();
  }
}

template <class Input, class Comparer>
bool InputBuffer<Input, Comparer>::Take(const Input& input, std::int64_t frame) {
  lastReceived_ = std::max(lastReceived_, frame);
  if (IsTooOld(frame)) {
    if (hasTakenAny_) OnStaleInput.Raise(input, frame);
    return true;
  }
  hasTakenAny_ = true;
  if (frame <= lastRead_) FillUpTo(frame);  // a reader has gone on with the last input
  if (frame > lastFrame_) {
    Append(input, frame);
  } else if (Rewrite(input, frame)) {
    return true;
  }
  lastAcknowledged_ = misprediction_ ? std::min(lastReceived_, *misprediction_ - 1) : lastReceived_;
  return false;
}

/// The next input lies beyond the ring, so the last one holds for all that fits into it.
template <class Input, class Comparer>
void InputBuffer<Input, Comparer>::FillWithLastInputForNonSubsequent() {
  if (!requiresSubsequentFrames_) Take(Input(LastInput()), lastConsumed_ + Size() - 1);
}

template <class Input, class Comparer>
const Input* InputBuffer<Input, Comparer>::TryGetInput(std::int64_t frame,
                                                       bool clearPredictionMark) {
  if (clearPredictionMark && misprediction_ && frame >= *misprediction_) misprediction_.reset();
  TakeQueuedFor(frame);
  lastRead_ = std::max(lastRead_, frame);
  lastConsumed_ = std::max(lastConsumed_, std::min(frame, lastReceived_));
  if (lastReceived_ < 0) return TryPeekInput(frame);
  // Further on, the frames that are still to arrive would leave the ring.
  FillUpTo(std::min(frame, lastReceived_ + Size() - 1));
  return TryPeekInput(std::min(frame, lastFrame_));
}

template <class Input, class Comparer>
bool InputBuffer<Input, Comparer>::ShouldPause(AbsoluteSimulationFrame currentFrame,
                                               AbsoluteSimulationFrame commonReceivedFrame) const {
  const bool lags = lastReceived_ >= 0 && lastReceived_ >= commonReceivedFrame &&
                    currentFrame - lastReceived_ >= Size() - 1;
  return lags || currentFrame + delay_ - commonReceivedFrame > Size() - 1;
}

template <class Input, class Comparer>
void InputBuffer<Input, Comparer>::Reset() {
  std::ranges::fill(inputs_, Input{});
  receiveQueue_.clear();
  lastSentInput_ = {};
  delay_ = baseDelay_;
  lastFrame_ = lastSent_ = lastRead_ = lastReceived_ = lastAcknowledged_ = lastConsumed_ = -1;
  misprediction_.reset();
}

template <class Input, class Comparer>
std::string InputBuffer<Input, Comparer>::ToString() const {
  std::string text =
      TextOf("LastFrame ", lastFrame_, ", LastSentFrame ", lastSent_, ", LastReceivedFrame ",
             lastReceived_, ", LastConsumedFrame ", lastConsumed_, ", MispredictionFrame ",
             misprediction_.value_or(-1), ", QueueCount ", QueueCount());
  for (auto frame = std::max<std::int64_t>(lastFrame_ - Size() + 1, 0); frame <= lastFrame_;
       ++frame) {
    text += TextOf("\n", frame, ": ", inputs_[Slot(frame)]);
  }
  return text;
}

}  // namespace quellin::input
