#pragma once
#include <optional>
#include <vector>

#include "engine/scene/Asset.h"
#include "engine/scene/Routine.h"
#include "engine/scene/Types.h"
#include "engine/xr/XRDevices.h"

namespace engine {

/// The way to one kind of headset. While it runs, the headset and its controllers are input
/// devices.
class XRLoader : public Asset {
 public:
  /// Answers whether such a headset can be had.
  virtual bool Initialize() = 0;
  virtual void Start() = 0;
  virtual void Stop() = 0;
  virtual void Deinitialize() = 0;
  /// A controller shakes for a moment, by 0 to 1.
  virtual void Vibrate(XRNode /*node*/, float /*strength*/, float /*seconds*/) {}
};

enum class SystemHeadset {
  None = 0,
  Oculus_Quest = 8,
  Oculus_Quest_2,
  Meta_Quest_Pro,
  Meta_Quest_3,
  Meta_Quest_3S,
  Oculus_Link_Quest = 4101,
  Oculus_Link_Quest_2,
  Meta_Link_Quest_Pro,
  Meta_Link_Quest_3,
};
BOOST_DESCRIBE_ENUM(SystemHeadset, None, Oculus_Quest, Oculus_Quest_2, Meta_Quest_Pro, Meta_Quest_3,
                    Meta_Quest_3S, Oculus_Link_Quest, Oculus_Link_Quest_2, Meta_Link_Quest_Pro,
                    Meta_Link_Quest_3)

/// A loader that knows which headset it has, and can set the pace of its display.
class OculusLoader : public XRLoader {
 public:
  virtual SystemHeadset GetSystemHeadsetType() const = 0;
  /// In hertz; none when they can't be read.
  virtual std::optional<std::vector<float>> AvailableDisplayRefreshRates() const = 0;
  virtual bool TrySetDisplayRefreshRate(float rate) = 0;
};

/// The program's settings for headsets: its loaders, of which the first that works becomes the
/// active one.
class XRManager : public Asset {
 public:
  std::vector<Ref<XRLoader>> loaders;

  /// The first that was loaded or made; none in a program without headsets.
  static XRManager* Instance() { return Assets::First<XRManager>(); }

  XRLoader* ActiveLoader() const { return active_.Get(); }
  /// Both do nothing while there is an active one. The routine tries one loader a frame.
  Routine InitializeLoader();
  void InitializeLoaderSync();
  /// Also stops it.
  void DeinitializeLoader();

  /// Without an active loader nothing starts.
  void StartSubsystems();
  void StopSubsystems();
  /// Does nothing without a headset.
  static void Vibrate(XRNode node, float strength, float seconds);

 private:
  void Try(const Ref<XRLoader>& loader);

  Ref<XRLoader> active_;
  bool isRunning_ = false;
};
BOOST_DESCRIBE_STRUCT(XRManager, (), (loaders))

}  // namespace engine
