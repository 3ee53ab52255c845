#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/core/Ref.h"
#include "quellin/core/INetworkTime.h"
#include "quellin/sync/IQuellinInput.h"

namespace quellin::bridge {

/// Turns the buffers of all inputs of a bridge into the few frames that a rollback simulation
/// steers by. It does nothing until one enables it.
class QuellinInputManager final : public sync::IQuellinInputManager {
 public:
  /// Hears of the clock's steps before all who come later.
  explicit QuellinInputManager(core::INetworkTime& clock);
  ~QuellinInputManager() override;

  Signal<bool> OnPauseChange;

  bool ProcessingEnabled() const { return processingEnabled_; }
  void SetProcessingEnabled(bool enabled);

  std::int64_t CurrentFixedSimulationFrame() const { return clock_.ClientFixedSimulationFrame(); }
  /// Up to here the inputs of all others have arrived.
  std::int64_t CommonReceivedFrame() const { return commonReceivedFrame_; }
  /// Up to here they also are what has been simulated.
  std::int64_t AcknowledgedFrame() const { return acknowledgedFrame_; }
  /// From where to simulate again, once all inputs up to it are there. For one fixed step.
  std::optional<std::int64_t> MispredictionFrame() const { return mispredictionFrame_; }
  /// Somebody's inputs lag by as much as the buffers hold.
  bool ShouldPause() const { return shouldPause_; }

  void AddInput(sync::IQuellinInput& input) override;
  void RemoveInput(sync::IQuellinInput& input) override;
  void UpdateAfterReceive() override;
  void Reset() override;

 private:
  void FixedNetworkUpdate();
  void LateFixedNetworkUpdate();
  void StartAtCurrentFrame();
  bool AnyInputLags() const;
  void SetPause(bool pause);
  template <class Read>
  std::optional<std::int64_t> Earliest(Read read) const;

  core::INetworkTime& clock_;
  std::vector<engine::Ref<sync::IQuellinInput>> inputs_;
  std::int64_t commonReceivedFrame_ = 0;
  std::int64_t acknowledgedFrame_ = 0;
  std::optional<std::int64_t> mispredictionFrame_, pendingMisprediction_;
  bool processingEnabled_ = false;
  bool shouldPause_ = false;
};

}  // namespace quellin::bridge
