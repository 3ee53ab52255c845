#pragma once
#include "engine/xr/XRManager.h"

namespace zevrin::player::xr {

/// Starts the headset a while after the scene, and stops it when the program ends.
class ManualXRControl : public engine::Component {
 public:
  float startXRDelay = 1;  // seconds; 0: only when StartXR() is called

  void StartXR();
  void StopXR();

 protected:
  void WhenStarted() override;
  void WhenQuitting() override { StopXR(); }

 private:
  engine::Routine Starting();

  engine::RunningRoutine starting_;
};
BOOST_DESCRIBE_STRUCT(ManualXRControl, (), (startXRDelay, StartXR, StopXR))

/// Starts the headset anew when it is created, and at once.
class XRLoadersRestart : public engine::Component {
 protected:
  void WhenCreated() override;
};

/// Tells the scene, when it is enabled, whether the person wears a headset. The first one of a run
/// waits up to a second for that; later ones go by its answer.
class VROnlyEvent : public engine::Component {
 public:
  engine::Event<> onVR, onFlatscreen;

  inline static bool isVR = false;
  inline static double lastCheckTime = 0;  // 0: no check has ended

  /// Finds the answer anew, for all.
  void Recheck() { StartRoutine(Check()); }

 protected:
  void WhenEnabled() override;

 private:
  engine::Routine Check();
  void Tell() { (isVR ? onVR : onFlatscreen).Raise(); }
};
BOOST_DESCRIBE_STRUCT(VROnlyEvent, (), (onVR, onFlatscreen, Recheck))

/// Notes the kind of headset and runs its display as fast as it can, when it is created.
class OculusSettingsSetter : public engine::Component {
 public:
  static engine::SystemHeadset systemHeadset() { return systemHeadset_; }

 protected:
  void WhenCreated() override;

 private:
  inline static engine::SystemHeadset systemHeadset_ = engine::SystemHeadset::None;
};

/// Among the program's loaders, or none. Writes a line for each of them.
engine::OculusLoader* FindOculusLoader();

}  // namespace zevrin::player::xr
