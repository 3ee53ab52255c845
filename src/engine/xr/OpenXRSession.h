#pragma once
#include <array>
#include <functional>
#include <optional>
#include <vector>

#include "engine/view/EyeDisplay.h"
#include "engine/xr/FrameWait.h"
#include "engine/xr/OpenXRInstance.h"

namespace engine {

/// A headset that is in use: its display, and the space in which it is tracked.
class OpenXRSession : public EyeDisplay {
 public:
  explicit OpenXRSession(OpenXRInstance& instance);
  ~OpenXRSession() override;

  XrSession Get() const { return session_; }
  /// On the floor, where there is one.
  XrSpace Space() const { return space_; }

  /// Until the headset wants the next picture, or so many seconds.
  void Pace(double seconds);
  /// Hears what the headset has to say, and where the head will be in the next picture. Throws once
  /// it has gone, or shows nothing more.
  void Update();

  /// Whether it wants pictures. One that lies on the table doesn't, nor does one that somebody has
  /// taken off.
  bool IsWorn() const { return use_ == Use::Worn; }
  /// When that picture will be seen; none while there is none to be drawn.
  std::optional<XrTime> NextPicture() const;
  /// As it was last seen, and whether it is seen now.
  const Pose& Head() const { return head_; }
  bool SeesHead() const { return seesHead_; }

  std::vector<Eye> Begin() override;
  void End() override;

 private:
  /// It rests until it says that it is ready, and again when it stops. From its first answer on,
  /// each one says whether it is worn or lies aside.
  enum class Use { Resting, Ready, Aside, Worn };

  struct Chain {
    XrSwapchain handle = XR_NULL_HANDLE;
    int width = 0, height = 0;
    std::vector<XrSwapchainImageOpenGLESKHR> images;
  };

  void Hear(const XrEventDataSessionStateChanged& change);
  void Take(double seconds);
  void Locate(XrTime time);
  void EndWait();
  /// What fails while a picture is drawn counts from the next update on.
  void Try(const std::function<void()>& work);
  std::vector<Eye> BeginPicture();
  void EndPicture();
  void MakeChains();
  Chain MakeChain(const XrViewConfigurationView& view) const;
  static unsigned Acquire(const Chain& chain);
  void EndFrame(const std::vector<XrCompositionLayerProjectionView>& views);

  OpenXRInstance& instance_;
  XrSession session_ = XR_NULL_HANDLE;
  XrSpace space_ = XR_NULL_HANDLE, headSpace_ = XR_NULL_HANDLE;
  std::optional<FrameWait> wait_;
  bool isStuck_ = false;  // something still waits in it, perhaps forever
  std::string failure_;
  Use use_ = Use::Resting;
  std::optional<XrFrameState> frame_;
  Pose head_;
  bool seesHead_ = false;
  std::array<XrView, 2> views_{};  // as they were last known
  std::array<Chain, 2> chains_;
};

}  // namespace engine
