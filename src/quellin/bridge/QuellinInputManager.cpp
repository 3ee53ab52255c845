/*
 * Boils the buffers of all inputs down to a few frame numbers and a pause flag. After data has
 * arrived, UpdateAfterReceive moves the received and acknowledged frames on and may end a pause.
 * Within a clock step, FixedNetworkUpdate then publishes a misprediction that is due, and
 * LateFixedNetworkUpdate may begin a pause. All three do nothing while processing is disabled.
 */
#include "quellin/bridge/QuellinInputManager.h"

#include <algorithm>
#include <functional>

namespace quellin::bridge {

using sync::IInputBuffer;

QuellinInputManager::QuellinInputManager(core::INetworkTime& clock) : clock_(clock) {
  clock.OnFixedNetworkUpdate.Add(this, &QuellinInputManager::FixedNetworkUpdate);
  clock.OnLateFixedNetworkUpdate.Add(this, &QuellinInputManager::LateFixedNetworkUpdate);
  clock.OnTimeReset.Add(this, &QuellinInputManager::StartAtCurrentFrame);
  StartAtCurrentFrame();
}

QuellinInputManager::~QuellinInputManager() {
  clock_.OnFixedNetworkUpdate.Remove(this, &QuellinInputManager::FixedNetworkUpdate);
  clock_.OnLateFixedNetworkUpdate.Remove(this, &QuellinInputManager::LateFixedNetworkUpdate);
  clock_.OnTimeReset.Remove(this, &QuellinInputManager::StartAtCurrentFrame);
}

void QuellinInputManager::SetProcessingEnabled(bool enabled) {
  // Only the change from off to on starts over; enabling it twice keeps the frames reached so far.
  if (enabled && !processingEnabled_) StartAtCurrentFrame();
  processingEnabled_ = enabled;
}

void QuellinInputManager::StartAtCurrentFrame() {
  // The current frame itself does not count as received yet: at frame 100 both become 99.
  commonReceivedFrame_ = acknowledgedFrame_ = CurrentFixedSimulationFrame() - 1;
}

void QuellinInputManager::AddInput(sync::IQuellinInput& input) {
  std::erase(inputs_, nullptr);
  inputs_.emplace_back(&input);
}

void QuellinInputManager::RemoveInput(sync::IQuellinInput& input) {
  std::erase_if(inputs_, [&](const auto& each) { return each.Get() == &input; });
}

void QuellinInputManager::Reset() {
  inputs_.clear();
  mispredictionFrame_ = pendingMisprediction_ = std::nullopt;
  commonReceivedFrame_ = acknowledgedFrame_ = 0;
  shouldPause_ = false;
}

/// Of the buffers that have such a frame.
template <class Read>
std::optional<std::int64_t> QuellinInputManager::Earliest(Read read) const {
  std::optional<std::int64_t> earliest;
  for (const auto& input : inputs_) {
    const IInputBuffer* buffer = input ? input->Buffer() : nullptr;
    if (!buffer) continue;
    const std::optional<std::int64_t> frame = std::invoke(read, *buffer);
    // An empty optional compares less than any number, so this test drops buffers without a frame
    // as well as negative ones. Readings of 12, -1 and 9 give 9.
    if (frame >= 0 && (!earliest || frame < earliest)) earliest = frame;
  }
  return earliest;
}

void QuellinInputManager::UpdateAfterReceive() {
  if (!processingEnabled_) return;
  // Inputs that are gone must leave first, as the next line counts the rest and calls the first
  // one unchecked.
  std::erase(inputs_, nullptr);
  if (inputs_.size() == 1 && inputs_[0]->IsProducer()) {
    // A single input that is produced here has nobody to wait for, so everything up to now counts
    // as arrived.
    commonReceivedFrame_ = acknowledgedFrame_ = CurrentFixedSimulationFrame();
  } else {
    const auto received = Earliest(&IInputBuffer::LastReceivedFrame);
    const auto acknowledged = Earliest(&IInputBuffer::LastAcknowledgedFrame);
    // The frames only move forward here: with 7 reached, buffers at 12 and 9 give 9, but buffers
    // at 12 and 5 leave it at 7. An empty result compares less and is not read.
    if (received > commonReceivedFrame_) commonReceivedFrame_ = *received;
    if (acknowledged > acknowledgedFrame_) acknowledgedFrame_ = *acknowledged;
  }
  // Comes after the frames have moved, because the inputs judge their lag by commonReceivedFrame_.
  if (shouldPause_ && !AnyInputLags()) SetPause(false);
}

void QuellinInputManager::FixedNetworkUpdate() {
  if (!processingEnabled_) return;
  auto& pending = pendingMisprediction_;
  const auto marked = Earliest(&IInputBuffer::MispredictionFrame);
  // Keeps the earliest mark until it is due. A mark at 10 waits while the common frame is 8; once
  // that reaches 10, it is published for this step and pending is emptied.
  if (marked && (!pending || marked < pending)) pending = marked;
  const bool isDue = pending && *pending <= commonReceivedFrame_;
  mispredictionFrame_ = isDue ? std::exchange(pending, std::nullopt) : std::nullopt;
}

void QuellinInputManager::LateFixedNetworkUpdate() {
  if (processingEnabled_ && !shouldPause_ && AnyInputLags()) SetPause(true);
}

bool QuellinInputManager::AnyInputLags() const {
  return std::ranges::any_of(inputs_, [&](const auto& input) {
    return input && input->ShouldPause(commonReceivedFrame_);
  });
}

void QuellinInputManager::SetPause(bool pause) {
  // The flag is set first, so that listeners who ask ShouldPause() get the new answer. Both
  // callers test the old state, so the signal means a real change.
  shouldPause_ = pause;
  OnPauseChange.Raise(pause);
}

}  // namespace quellin::bridge
