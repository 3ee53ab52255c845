#pragma once
#include <memory>

#include "engine/xr/XRManager.h"

namespace engine {

class OpenXRDevices;
class OpenXRInstance;
class OpenXRSession;

/// Any headset whose runtime speaks OpenXR. While it runs, what the main camera sees is shown in
/// it, and the program keeps its pace. One that is lost is stopped.
class OpenXRLoader : public OculusLoader {
 public:
  OpenXRLoader();
  ~OpenXRLoader() override;

  /// Whether there is one that could be used, now. Says what it lacks otherwise.
  static bool IsThere();

  bool Initialize() override;
  void Start() override;
  void Stop() override;
  void Deinitialize() override;
  void Vibrate(XRNode node, float strength, float seconds) override;

  SystemHeadset GetSystemHeadsetType() const override;
  std::optional<std::vector<float>> AvailableDisplayRefreshRates() const override;
  bool TrySetDisplayRefreshRate(float rate) override;

 private:
  void Update();

  std::unique_ptr<OpenXRInstance> instance_;
  std::unique_ptr<OpenXRSession> session_;
  std::unique_ptr<OpenXRDevices> devices_;
  int updates_ = 0;  // the listener's number
};

}  // namespace engine
