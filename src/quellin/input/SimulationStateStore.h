#pragma once
#include <algorithm>
#include <cstdint>
#include <optional>
#include <stdexcept>
#include <vector>

#include "quellin/foundation/Text.h"

namespace quellin::input {

/// The states of a simulation that it may still have to go back to: one for each frame from the
/// oldest to the newest. Both are -1 while there is none.
template <class State>
class SimulationStateStore {
 public:
  SimulationStateStore() { states_.reserve(64); }

  std::int64_t OldestFrame() const { return states_.empty() ? -1 : oldestFrame_; }
  std::int64_t NewestFrame() const { return states_.empty() ? -1 : oldestFrame_ + Count() - 1; }
  int Count() const { return static_cast<int>(states_.size()); }
  auto begin() const { return states_.begin(); }
  auto end() const { return states_.end(); }

  /// Throws std::out_of_range for a frame that does not follow the newest.
  void Add(State state, std::int64_t simulationFrame) {
    if (states_.empty()) {
      oldestFrame_ = simulationFrame;
    } else if (simulationFrame != NewestFrame() + 1) {
      throw std::out_of_range(TextOf("Tried to store invalid frame. Expected: ", NewestFrame() + 1,
                                     ", Was: ", simulationFrame));
    }
    states_.push_back(std::move(state));
  }

  /// Nothing up to this frame will change: those before it go. The newest always stays.
  void Acknowledge(std::int64_t frame) {
    if (states_.empty() || frame < oldestFrame_) return;
    const std::int64_t count = std::min(frame, NewestFrame()) - oldestFrame_;
    states_.erase(states_.begin(), states_.begin() + count);
    oldestFrame_ += count;
  }

  /// The state before a frame, which is then the only one left. None when it is not stored.
  std::optional<State> TryRollback(std::int64_t mispredictionFrame) {
    const std::int64_t valid = mispredictionFrame - 1;
    if (states_.empty() || valid < oldestFrame_ || valid > NewestFrame()) return {};
    states_.erase(states_.begin() + (mispredictionFrame - oldestFrame_), states_.end());
    Acknowledge(valid);
    return states_.front();
  }

  void Clear() { states_.clear(); }

 private:
  std::vector<State> states_;
  std::int64_t oldestFrame_ = -1;
};

}  // namespace quellin::input
