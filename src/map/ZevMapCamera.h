#pragma once
#include <vector>

#include "engine/scene/Types.h"
#include "engine/ui/Camera.h"
#include "engine/ui/PointerEvent.h"

namespace zevrin::map {

/// Looks down on a point of the map and circles around it. A finger or the left button drags the
/// map along, two fingers or the right button turn it; a pinch, the wheel and the keypad's plus and
/// minus zoom. What is done to a panel of the screen is none of its business. Switched off, it
/// stands still.
class ZevMapCamera : public engine::Component {
 public:
  inline static engine::Ref<ZevMapCamera> Instance;  // the first

  bool IsInputAllowed = true;
  engine::LayerMask groundLayerMask = engine::LayerMask::Of(0);
  float moveSpeed = 20;        // of MoveCamera(), units a second
  float zoomSpeed = 10;        // units a step, for a camera with perspective
  float rotationSpeedX = 120;  // of the right button
  float yMinLimit = -20;       // pitch, degrees
  float yMaxLimit = 80;
  float distanceMin = 0.5f;
  float distanceMax = 15;
  float interpolationAmount = 0.3f;    // share of a turn that it follows in a 60th of a second
  float zoomInterpolationAmount = 10;  // the same for the zoom, in a second
  float dragStartDeltaScreenWidthPercent = 0.075f;  // a share: a press that goes so far is a drag
  std::vector<float> zoomLevels{50, 150, 300};      // orthographic sizes, the closest first
  float lerpToZeroSpeed = 1;                        // how fast the map comes to rest

  engine::Event<> OnMapDragStarted;
  engine::Event<> OnMapClicked;  // at the press
  engine::Event<int> OnMapZoomChanged;

  /// What it looks at.
  const engine::Vector3& Pivot() const { return rotationPivot_; }
  /// With a headset it is off, and still knows what is in the middle of the map.
  const engine::Camera* Eye() const { return mainCamera_.Get(); }
  /// Glides to a place in the world.
  void MoveToCoords(float x, float z, float seconds);
  void MoveTo(const std::string& placeAndTime);  // "x,z" or "x,z,seconds"
  void MoveToZero() { MoveToCoords(0, 0, 1); }
  void MoveToParcelID(const std::string& id);
  /// A frame's way, as the camera sees it.
  void MoveCamera(const engine::Vector3& direction);

  // Levels beyond the first and the last mean those.
  int GetZoomLevel() const { return zoomLevel_; }
  void ChangeZoomLevel(int level);
  void SetZoomLevelValue(int level);
  void SetZoomLevel(const std::string& level);
  int AddZoomLevel(int levels);
  void ChangeZoomLevelValue(int level, float size);

  void RotateCamera(const std::string& degrees);
  void RotateCameraNorth() { mapRotation_ = 0; }

  /// Glides and turns that are under way go on.
  void DeactivateMapInput() { deactivated_ = true; }
  void ActivateMapInput() { deactivated_ = false; }
  void CaptureAllKeyboardInput(int) {}  // host pages ask for it; the keys are ours anyway

  bool IsDragging() const { return isDragging_; }
  bool IsDragMoving() const { return Length(latestDrag_) >= 0.01f; }
  static engine::Vector3 GetDir();
  static float ClampAngle(float angle, float min, float max);

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrame() override;
  void EachFrameLate() override;

 private:
  engine::Routine Glide(engine::Vector3 target, float seconds);
  void BeginPress();
  void Pan();
  void Drift();
  void PinchOrTwist(engine::Vector2 span);
  int TakeZoomStep();
  void Zoom(int step);

  engine::Ref<engine::Camera> mainCamera_;
  bool deactivated_ = false;

  engine::Vector3 rotationPivot_;
  engine::Vector3 smoothVelocity_;  // of all glides
  float mapRotation_ = 0;
  float pitch_ = 0;
  engine::Quaternion smoothedRotation_;

  int zoomLevel_ = 0;
  float distance_ = 0;
  float desiredDistance_ = 15;
  float wheel_ = 0;  // what is still to be zoomed; only its sign counts
  double zoomTimestamp_ = 0;

  engine::Vector2 dragStartPos_, dragPreviousPos_;
  engine::Vector3 latestDrag_;  // a frame's way
  bool isDragging_ = false;
  bool isOnPanel_ = false;  // since a press on one, until all fingers and buttons are up

  std::size_t touchCount_ = 0;
  engine::Vector2 oldSpan_;  // from the first finger to the second, a frame ago
  float pinchZoom_ = 0;      // how far they were apart at the last step
  bool pinchZooming_ = false;
};
BOOST_DESCRIBE_STRUCT(ZevMapCamera, (),
                      (IsInputAllowed, groundLayerMask, moveSpeed, zoomSpeed, rotationSpeedX,
                       yMinLimit, yMaxLimit, distanceMin, distanceMax, interpolationAmount,
                       zoomInterpolationAmount, dragStartDeltaScreenWidthPercent, zoomLevels,
                       lerpToZeroSpeed, OnMapDragStarted, OnMapClicked, OnMapZoomChanged,
                       MoveToCoords, MoveTo, MoveToZero, MoveToParcelID, MoveCamera, GetZoomLevel,
                       SetZoomLevelValue, SetZoomLevel, AddZoomLevel, ChangeZoomLevelValue,
                       RotateCamera, RotateCameraNorth, DeactivateMapInput, ActivateMapInput,
                       CaptureAllKeyboardInput, IsDragging, IsDragMoving))

/// On a panel: stops the map's camera from when the pointer touches the panel until that is closed.
class MapInputBlocker : public engine::Component,
                        public engine::HoverHandler,
                        public engine::PressHandler {
 public:
  /// Not while the map is dragged.
  void EnableCameraInput(bool enabled);

  void OnPointerEnter(const engine::PointerEvent&) override { EnableCameraInput(false); }
  void OnPointerMove(const engine::PointerEvent&) override { EnableCameraInput(false); }
  void OnPointerExit(const engine::PointerEvent&) override { EnableCameraInput(false); }
  void OnPointerDown(const engine::PointerEvent&) override { EnableCameraInput(false); }
  void OnPointerUp(const engine::PointerEvent&) override { EnableCameraInput(false); }

 protected:
  void WhenDisabled() override { EnableCameraInput(true); }
};
BOOST_DESCRIBE_STRUCT(MapInputBlocker, (), (EnableCameraInput))

/// A needle that shows which way the camera looks.
class ZevCompass : public engine::Component {
 public:
  engine::Ref<engine::Camera> cameraReference;  // none: the main one
  engine::Ref<engine::Transform> compassRoot;
  engine::Ref<engine::Transform> rectTransform;  // the needle; none: its own

  void SetActive(int shown) { compassRoot->Owner().SetActive(shown != 0); }

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  float rotationAngle_ = 0;  // that the host page knows
};
BOOST_DESCRIBE_STRUCT(ZevCompass, (), (cameraReference, compassRoot, rectTransform, SetActive))

}  // namespace zevrin::map
