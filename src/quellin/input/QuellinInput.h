#pragma once
#include <boost/describe/class.hpp>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "quellin/input/InputBuffer.h"
#include "quellin/input/InputRecord.h"
#include "quellin/sync/IQuellinInput.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::input {

class QuellinInputDebugger;

/// Beside a QuellinSync: the client with input authority tells what its player does, frame by
/// frame, and whoever simulates the object reads that. The template's table names the schema's
/// input that carries the fields.
///
///   input.SetButton("Jump", true);              // at the player
///   if (input.GetButton("Jump", frame)) ...     // at the others, and at him as well
class QuellinInput : public sync::QuellinBehaviour, public sync::IQuellinInput {
 public:
  static constexpr std::size_t MaxFields = 32;
  static constexpr std::size_t MaxOctets = 1100;  // of all values together: one packet has them

  QuellinInput();

  std::vector<Field> fields;
  int initialBufferSize = 32;  // frames
  int initialInputDelay = 3;   // frames from setting an input to its effect
  /// Counts in the clock's fixed steps and leaves out none, as a rollback simulation needs it.
  bool useFixedSimulationFrames = false;
  bool processingEnabled = true;
  /// Frames that the clock jumps over are missed for good by those who wait for each.
  bool disconnectOnTimeReset = false;
  /// For an object that a host or simulator runs for a player: it goes when he does.
  bool destroyOnInputAuthorityDisconnected = true;

  bool isSimulatorOrHostConnected = false;   // one has taken the object over
  QuellinInputDebugger* debugger = nullptr;  // that watches it

  // A value holds until another is set. All throw std::invalid_argument for a field that is not
  // declared with that type.
  using Name = std::string_view;
  void SetButton(Name name, bool value);
  void SetAxis(Name name, float value);
  void SetAxis2D(Name name, engine::Vector2 value);
  void SetAxis3D(Name name, const engine::Vector3& value);
  void SetRotation(Name name, const engine::Quaternion& value);
  void SetInteger(Name name, int value);
  /// One that is too long is refused with an error line, and the value before it holds on.
  void SetString(Name name, std::string value);

  // What has not arrived is predicted. Without a frame they tell of the current one, and leave
  // mispredictions to the simulation.
  using Frame = std::optional<std::int64_t>;
  bool GetButton(Name name, Frame frame = {});
  float GetAxis(Name name, Frame frame = {});
  engine::Vector2 GetAxis2D(Name name, Frame frame = {});
  engine::Vector3 GetAxis3D(Name name, Frame frame = {});
  engine::Quaternion GetRotation(Name name, Frame frame = {});
  int GetInteger(Name name, Frame frame = {});
  std::string GetString(Name name, Frame frame = {});

  bool IsInputOwner() const { return bridge_ && IsProducer(); }
  bool ShouldDestroyOnInputAuthorityGained() const;

  bool IsServerSimulated() const override;
  bool IsReadyToProcessInputs() const override;
  bool IsProducer() const override { return sync_ && sync_->HasInputAuthority(); }
  bool UseFixedSimulationFrames() const override { return useFixedSimulationFrames; }
  /// Has the delay, and tells how far inputs have been sent and received.
  InputBuffer<InputRecord>* Buffer() override;
  AbsoluteSimulationFrame CurrentSimulationFrame() const override;
  bool ShouldPause(AbsoluteSimulationFrame commonReceivedFrame) const override;

  void HandleInputReceived(const std::shared_ptr<IEntityInput>& input) override;
  void SendInputState() override;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { Cleanup(); }
  void EachFrame() override;

 private:
  void Setup();
  void Cleanup();
  void HandleConnected();
  void HandleTimeReset();
  void ForgetSetValues() { set_ = {}; }
  void SetAutoRequestingAuthority();
  void DetectHost();
  void ProcessAutoRequestingAuthority();
  void DestroySelf();

  std::optional<std::uint32_t> InputType() const;
  bool HasInputs() { return Buffer() && sync_ && sync_->EntityState(); }
  std::size_t IndexOf(Name name, Field::Type type) const;
  void Set(Name name, Field::Type type, interpolation::UntypedValue value);
  template <class T>
  T Get(Name name, Field::Type type, Frame frame);
  void FillInFields();
  void Commit();
  void AssertValidInputProducer(Field::Type type) const;
  void PrintMethodMissingError(Field::Type type) const;

  const Logger logger_;
  engine::Ref<sync::QuellinSync> sync_;
  engine::Ref<sync::IQuellinBridge> bridge_;
  std::optional<InputBuffer<InputRecord>> buffer_;
  InputRecord set_;
  std::int64_t committedFrame_ = -1;
  std::int64_t readFrame_ = -1;
  int timeResetsAllowed_ = 0;
  bool autoRequestingAuthority_ = false;
};
BOOST_DESCRIBE_STRUCT(QuellinInput, (),
                      (fields, initialBufferSize, initialInputDelay, useFixedSimulationFrames,
                       processingEnabled, disconnectOnTimeReset,
                       destroyOnInputAuthorityDisconnected))

}  // namespace quellin::input
