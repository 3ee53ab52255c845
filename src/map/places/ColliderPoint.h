#pragma once
#include "engine/ui/PointerEvent.h"
#include "map/BasePoint.h"
#include "map/ZevMapCamera.h"

namespace zevrin::map::places {

/// A point on the map that can be pointed at and opened. Its object has a collider.
class ColliderPoint : public BasePoint, public engine::HoverHandler {
 public:
  engine::Event<engine::Ref<ColliderPoint>> onPointerEnterCollider;
  engine::Event<engine::Ref<ColliderPoint>> onPointerExitCollider;  // `timeout` seconds later
  engine::Event<engine::Ref<ColliderPoint>> onPointAction, onPointActionFinish;
  bool IsMultipleTapAllowed = false;
  bool IsExitOnMapCameraInteraction = false;  // taps open no point that has neither of the two
  float timeout = 1;

  /// The one that the main camera sees under the pointer; none if there is none.
  static ColliderPoint* UnderPointer(engine::LayerMask layers);

  void PointAction();
  void PointActionFinish();
  /// Without it, nobody is told that the pointer has left, until that has come again.
  void UseCurrentTimeout(bool used) { isUseCurrentTimeout_ = used; }
  void PointerExitTimeout();

  void OnPointerEnter(const engine::PointerEvent& event) override;
  void OnPointerExit(const engine::PointerEvent& event) override;

 protected:
  void WhenDisabled() override { pointerEntered_ = false; }

 private:
  bool pointerEntered_ = false;
  bool isActionDone_ = false;
  bool isUseCurrentTimeout_ = true;
};
BOOST_DESCRIBE_STRUCT(ColliderPoint, (BasePoint),
                      (onPointerEnterCollider, onPointerExitCollider, onPointAction,
                       onPointActionFinish, IsMultipleTapAllowed, IsExitOnMapCameraInteraction,
                       timeout, PointAction, PointActionFinish, UseCurrentTimeout,
                       PointerExitTimeout))

/// Opens the points that are tapped, and closes them when the map is moved or tapped elsewhere.
class ColliderPointsInput : public engine::Component {
 public:
  engine::LayerMask raycastLayerMask = engine::LayerMask::all;
  std::string tag;  // of the points' objects
  engine::Ref<ZevMapCamera> zevMapCamera;

  /// The last first.
  void CloseAllPoints();
  void OnMapClickedListener();

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
  void EachFrame() override;

 private:
  std::vector<engine::Ref<ColliderPoint>> activePoints_;
};
BOOST_DESCRIBE_STRUCT(ColliderPointsInput, (),
                      (raycastLayerMask, tag, zevMapCamera, CloseAllPoints, OnMapClickedListener))

}  // namespace zevrin::map::places
