#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/ui/Camera.h"

namespace zevrin::ui::motion {

/// Points the user to a place. Its object hangs before the main camera, on the line of sight to the
/// target, and stays at the edge of the screen while that is out of view. It is hidden with its
/// target, which it learns from an empty object that it puts there: the proxy.
class OffscreenMarker : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;  // none: where the marker stands at first
  float planeDistance = 1;                // metres before the camera; it is scaled by that, too
  /// As the target's distance grows from the one to the other, the marker recedes to `shrinkMod`
  /// times its own.
  float minDistanceToTarget = 20;
  float maxDistanceToTarget = 100;
  float shrinkMod = 2;
  bool allowOffScreen = false;
  float screenSizeMultiplier = 0.9f;  // the share of the screen that it stays in
  float disappearDistance = 1;        // nearer than that, the target is reached
  float smoothAmount = 120;  // how fast it follows; held on the screen, it sets that itself
  bool rotateTowardTarget = false;
  float distanceProgress = 0;  // tells how far it has receded, 0 to 1

  engine::Event<> AppearedOnScreen;
  engine::Event<> DisappearedFromScreen;
  engine::Event<> OnLeftSide;
  engine::Event<> OnRightSide;
  engine::Event<> OnReached;  // every second frame, while it is so

  /// Setting another value raises its event.
  bool onScreen() const { return onScreen_; }
  void SetOnScreen(bool onScreen);
  bool IsOnLeftSide() const { return isOnLeftSide_; }
  void SetIsOnLeftSide(bool isLeft);

  /// To be called after the target has been changed.
  void SetProxyTarget();

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenStarted() override;
  void EachFrameLate() override;
  void WhenDisabled() override { DestroyProxy(); }

 private:
  engine::Transform& MakeBeside(const std::string& suffix) const;
  void DestroyProxy();
  bool CheckProxy();
  engine::Vector3 OnPlane(const engine::Vector3& goal) const;
  engine::Vector3 HeldOnScreen(const engine::Vector3& place, engine::Vector2 halfScreen,
                               const engine::Vector3& toGoal);
  void TellSide(bool isLeft);
  void Place(const engine::Vector3& goal);

  engine::Ref<engine::Camera> mainCam_;
  engine::Ref<engine::Transform> proxyTarget_;
  engine::Vector3 initialLocalScale_;
  engine::Vector3 smoothPlace_;  // in the camera's space
  bool onScreen_ = false;
  bool isOnLeftSide_ = false;
  bool wasEnabled_ = false;  // and has not told the side since
  bool isReached_ = false;
  bool isProxyMissed_ = false;
};
BOOST_DESCRIBE_STRUCT(OffscreenMarker, (),
                      (target, planeDistance, minDistanceToTarget, maxDistanceToTarget, shrinkMod,
                       allowOffScreen, screenSizeMultiplier, disappearDistance, smoothAmount,
                       rotateTowardTarget, distanceProgress, AppearedOnScreen,
                       DisappearedFromScreen, OnLeftSide, OnRightSide, OnReached, SetProxyTarget))

}  // namespace zevrin::ui::motion
