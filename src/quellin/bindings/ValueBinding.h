#pragma once
#include "quellin/bindings/Binding.h"
#include "quellin/interpolation/BindingInterpolator.h"

namespace quellin::bindings {

/// How a binding reaches its member.
template <interpolation::ValueKind T>
struct MemberAccess {
  void (*read)(const Binding& binding, T& value);  // finds in `value` what it read last
  void (*write)(const Binding& binding, const T& value);
  void (*tell)(const Binding& binding, const T& oldValue, const T& newValue);  // none: nobody
};

/// The binding of a member whose values are of one kind. See Descriptor for how they are made.
template <interpolation::ValueKind T>
class ValueBinding : public Binding {
  const MemberAccess<T> access_;
  const bool hasRange_;
  bool hasOwnValue_ = false;  // from this client, since others decided over it
  mutable T value_{};         // as last read or written

 public:
  ValueBinding(const BindingParts& parts, const MemberAccess<T>& access);

  /// Of the member itself. Good until the next call.
  const T& GetValue() const;
  void SetValue(const T& value);

  /// The samples of the member, or those that arrived.
  interpolation::BindingInterpolator<T> interpolator;

  interpolation::UntypedValue GetUntypedValue() const override { return GetValue(); }
  std::optional<interpolation::InterpolationResult<float>> GetInterpolation(
      std::string_view number) const override;

  void SampleValue(double time) override;
  Change IsDirty(AbsoluteSimulationFrame frame) override;
  void WriteComponentData(IQuellinComponentData& record, AbsoluteSimulationFrame frame) override;
  void MarkAsReadyToSend() override;
  void ResetLastSentData() override;

  void ReceiveComponentData(const IQuellinComponentData& record,
                            AbsoluteSimulationFrame clientFrame,
                            const engine::Vector3& floatingOriginDelta) override;
  void ReceiveLate(const IQuellinComponentData& record,
                   const engine::Vector3& floatingOriginDelta) override;
  bool HasOwnValue() override;
  void Interpolate(double time) override;
  void SetToLastSample() override;
  void ResetInterpolation() override { interpolator.Reset(); }
  bool HasValueChangedCallback() const override { return access_.tell != nullptr; }
  void InvokeValueSyncCallback() override;

 protected:
  /// A received value as it is here.
  virtual T FromSender(const T& value, const engine::Vector3& /*floatingOriginDelta*/) const {
    return value;
  }

 private:
  bool IsSentFromSamples() const;
  T ValueAt(AbsoluteSimulationFrame frame) const;
  void TakeForSent(const T& value);
  void Show(const T& newValue);
  void ShowInRange(const T& newValue);

  // What the others know, as far as this client decides.
  T lastSentCompressed_{};
  T lastCheckedForDirty_{};
  bool performedInitialSync_ = false;
  bool stopped_ = false;  // the value rests

  // The change that the script is still to hear of.
  T valueSyncOld_{};
  T valueSyncNew_{};
  bool valueSyncPrepared_ = false;
};

}  // namespace quellin::bindings
