/*
 * Keeps a headset's input devices in step with an OpenXR session, through an Update that the owner
 * calls after the session's own.
 */
#pragma once
#include <array>
#include <map>
#include <optional>

#include "engine/input/InputDevice.h"
#include "engine/xr/OpenXRSession.h"
#include "engine/xr/XRDevices.h"

namespace engine {

/// The headset, its controllers and bare hands as input devices, which are there while it is worn.
class OpenXRDevices {
 public:
  // Keeps references to both, so they have to outlive this object.
  OpenXRDevices(const OpenXRInstance& instance, const OpenXRSession& session);
  ~OpenXRDevices();
  OpenXRDevices(const OpenXRDevices&) = delete;
  OpenXRDevices& operator=(const OpenXRDevices&) = delete;

  /// Sends what has changed.
  void Update();
  void Vibrate(XRNode node, float strength, float seconds);

 private:
  struct Side {
    XRNode node;
    XrPath path;
    // Empty while nothing is connected. bareHand also stays empty where the side has no tracker.
    Ref<InputDevice> controller, bareHand;
    XrSpace grip = XR_NULL_HANDLE, aim = XR_NULL_HANDLE;
    // Null where hands can't be tracked, and Update then leaves the hand out.
    XrHandTrackerEXT tracker = XR_NULL_HANDLE;
  };

  XrAction MakeAction(const std::string& name, XrActionType type);
  void Suggest();
  void AddSide(XRNode node);
  void AddHand(Side& side);
  void Connect();
  void Disconnect();

  void UpdateController(const Side& side, XrTime time);
  void UpdateHand(const Side& side, XrTime time);
  std::optional<Pose> Locate(XrSpace space, XrTime time) const;
  float Read(const std::string& action, const Side& side) const;
  Vector2 ReadStick(const Side& side) const;

  const OpenXRInstance& instance_;
  const OpenXRSession& session_;
  std::array<XrPath, 2> paths_{};
  XrActionSet set_ = XR_NULL_HANDLE;
  // Filled by MakeAction. The others look names up with at(), which throws for one that isn't
  // there.
  std::map<std::string, XrAction> actions_;
  Ref<InputDevice> head_;
  std::vector<Side> sides_;
};

}  // namespace engine
