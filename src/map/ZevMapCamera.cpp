/*
 * Steers a camera that circles a pivot on the ground. EachFrame() turns fingers and mouse into
 * changes of pivot, heading and pending zoom; EachFrameLate() then takes the zoom step, eases
 * distance and rotation and places the camera. Requests from elsewhere change the same pivot,
 * heading and zoom level, so they take effect through that last step too. MapInputBlocker switches
 * the camera on and off, and ZevCompass shows and reports its heading.
 */
#include "map/ZevMapCamera.h"

#include "engine/core/Console.h"
#include "engine/input/Input.h"
#include "engine/input/Keyboard.h"
#include "engine/input/Touchscreen.h"
#include "engine/loop/Clock.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Screen.h"
#include "engine/text/Format.h"
#include "map/BuildingModeBehaviour.h"
#include "map/DistrictBehaviour.h"
#include "map/HostTexts.h"
#include "map/MapPointer.h"
#include "map/ZevMapManager.h"

namespace zevrin::map {

using engine::Format, engine::LogInfo, engine::LogWarning;
using engine::Input, engine::Mouse, engine::MouseButton, engine::TouchList;
using engine::Quaternion, engine::Vector2, engine::Vector3;

namespace {

constexpr float kPinchStep = 0.1f;   // of the screen's width
constexpr double kZoomPause = 0.05;  // seconds between two steps of wheel or pinch

float FrameTime() {
  return static_cast<float>(engine::Clock::Delta());
}

float ScreenWidth() {
  return static_cast<float>(engine::Screen::Width());
}

std::optional<Vector3> GroundUnder(Vector2 screenPoint, const engine::Camera& camera) {
  const auto ray = camera.ScreenRay(screenPoint);
  // The ground is taken as the plane at height zero. An empty distance is not greater than 0
  // either, so a miss gives none.
  const auto distance = engine::Plane{Vector3::up, 0}.Hit(ray);
  return distance > 0 ? std::optional(ray.At(*distance)) : std::nullopt;
}

const Parcel* FindParcel(int id, ZevMapManager& map) {
  for (const auto& district : map.districts()) {
    if (!district) {
      LogWarning("one of districts is null!", &map);
    } else if (const auto* parcel = district->FindParcel(id)) {
      return parcel;
    }
  }
  return nullptr;
}

}  // namespace

void ZevMapCamera::WhenCreated() {
  // The first camera keeps this place when others are created later.
  if (!Instance) Instance = this;
  IsInputAllowed = true;
  distance_ = distanceMax;
}

void ZevMapCamera::WhenEnabled() {
  mainCamera_ = Owner().Get<engine::Camera>();
  if (!mainCamera_) mainCamera_ = engine::Camera::Main();
  mainCamera_->orthographicSize = zoomLevels.at(zoomLevel_);
  const auto& eye = mainCamera_->GetTransform();
  const auto ground = engine::Physics::Raycast(eye.Position(), eye.Forward(),
                                               engine::Physics::kEndless, groundLayerMask);
  // The camera circles the point it looks at. Without a hit the pivot keeps its former value.
  if (ground) rotationPivot_ = ground->point;
  desiredDistance_ = Distance(eye.Position(), rotationPivot_);
  // Heading and pitch start from the transform, so the view doesn't swing to older angles when it
  // is switched on again.
  smoothedRotation_ = GetTransform().Rotation();
  mapRotation_ = GetTransform().Angles().y;
  pitch_ = GetTransform().Angles().x;
  dragPreviousPos_ = MapPointer::Position();
  TouchList::SwitchOn();
}

// Fingers and mouse

void ZevMapCamera::EachFrame() {
  if (deactivated_ || !IsInputAllowed) return;
  const auto touches = TouchList::Active();
  const std::size_t count = touches.size(), before = std::exchange(touchCount_, count);
  const auto* mouse = Input::Current<Mouse>();
  const auto isHeld = [mouse](MouseButton which) {
    return mouse && mouse->Button(which).IsPressed();
  };
  const bool isClicked = mouse && (mouse->Button(MouseButton::Left).WasPressed() ||
                                   mouse->Button(MouseButton::Right).WasPressed());
  // When a finger lifts, another one may now set the pointer's position, and the jump between them
  // must not count as a drag. The glide is dropped only while fingers remain, so the map drifts on
  // after the last one.
  if (count < before) {
    dragPreviousPos_ = MapPointer::Position();
    if (count > 0) latestDrag_ = {};
  }
  if (count == 0 && !isHeld(MouseButton::Left)) isDragging_ = false;
  const bool isAnyDown = count > 0 || isHeld(MouseButton::Left) || isHeld(MouseButton::Right);
  // A press that went down on a panel belongs to it until all fingers and buttons are up, even if
  // it leaves the panel.
  isOnPanel_ = isAnyDown && (isOnPanel_ || MapPointer::HasPressedPanel());
  if (isOnPanel_) return Drift();

  // A new press only notes where it starts. One finger or the left button then pans. Going from
  // two fingers to one drifts for that frame, and so do two fingers.
  if (isClicked || (count == 1 && before == 0)) {
    BeginPress();
  } else if (count <= 1 && count >= before && (count == 1 || isHeld(MouseButton::Left))) {
    Pan();
  } else {
    Drift();
  }

  if (count < 2) {
    pinchZooming_ = false;
    if (isHeld(MouseButton::Right)) {
      mapRotation_ += FrameTime() * mouse->Delta().x * rotationSpeedX / 10;
    }
    return;
  }
  const Vector2 span = touches[1].position - touches[0].position;
  // A newly added finger has no earlier span to compare with, so this frame only records one.
  if (count > before) {
    pinchZoom_ = Length(span);
  } else {
    PinchOrTwist(span);
  }
  oldSpan_ = span;
}

// Clearing the latest drag makes a press stop a map that is still gliding.
void ZevMapCamera::BeginPress() {
  if (!MapPointer::IsOverCanvas()) OnMapClicked.Raise();
  dragStartPos_ = dragPreviousPos_ = MapPointer::Position();
  isDragging_ = false;
  latestDrag_ = {};
}

/// The ground that was under the pointer stays under it.
void ZevMapCamera::Pan() {
  const Vector2 pointer = MapPointer::Position();
  // A share of the screen: 0.02 on a width of 1000 pixels would be 20 pixels. It only decides when
  // a drag is announced; the map follows the pointer before that.
  const float wayOfDrag = dragStartDeltaScreenWidthPercent * ScreenWidth();
  if (!isDragging_ && Distance(dragStartPos_, pointer) >= wayOfDrag) {
    TellHost("OnMapDragStarted");
    OnMapDragStarted.Raise();
    isDragging_ = true;
  }
  // Both points are seen through the same camera, so their difference is the pointer's movement
  // alone. The previous position moves on even when there is no ground under one of them.
  const auto from = GroundUnder(std::exchange(dragPreviousPos_, pointer), *mainCamera_);
  const auto to = GroundUnder(pointer, *mainCamera_);
  if (!from || !to) return;
  rotationPivot_ += *from - *to;
  // Blends the latest steps for the glide in Drift(): at 60 frames a second the new one counts for
  // half.
  latestDrag_ = Lerp(latestDrag_, *from - *to, 30 * FrameTime());
}

void ZevMapCamera::Drift() {
  rotationPivot_ += latestDrag_;
  // The first step shrinks the glide in proportion, which alone would only come close to zero; the
  // second takes off a fixed amount and brings it to rest.
  latestDrag_ = Lerp(latestDrag_, Vector3::zero, lerpToZeroSpeed * FrameTime());
  latestDrag_ = MoveTowards(latestDrag_, Vector3::zero, 2 * FrameTime());
}

/// Fingers that have zoomed don't turn any more.
void ZevMapCamera::PinchOrTwist(Vector2 span) {
  const float spread = Length(span) - pinchZoom_;
  // On a screen 1000 pixels wide the fingers must part or close by more than 100 pixels for a
  // step. The measure then starts again from the new length, and the sign tells the direction.
  if (std::abs(spread) > kPinchStep * ScreenWidth()) {
    pinchZooming_ = true;
    pinchZoom_ = Length(span);
    wheel_ = spread;
  } else if (const float twist = SignedAngle(oldSpan_, span);
             !pinchZooming_ && std::abs(twist) >= 1) {
    mapRotation_ += twist;
  }
}

// Following

void ZevMapCamera::EachFrameLate() {
  // The zoom comes first because the position below uses the distance that it eases.
  Zoom(TakeZoomStep());
  pitch_ = ClampAngle(pitch_, yMinLimit, yMaxLimit);
  smoothedRotation_ = Slerp(smoothedRotation_, Quaternion::Euler(pitch_, mapRotation_, 0),
                            FrameTime() * interpolationAmount * 60);
  const Vector3 way = smoothedRotation_ * Vector3::forward * distance_;
  Vector3 angles = EulerAngles(Quaternion::LookRotation(way));
  // The transform keeps its own tilt; the smoothed pitch only affects the position.
  angles.x = GetTransform().Angles().x;
  GetTransform().SetPositionAndRotation(rotationPivot_ - way, Quaternion::Euler(angles));
}

/// Inwards is positive.
int ZevMapCamera::TakeZoomStep() {
  // Without fingers the wheel is read anew each frame. With them, the value that a pinch has left
  // stays until a step uses it up.
  if (TouchList::Active().empty()) {
    const auto* mouse = Input::Current<Mouse>();
    wheel_ = mouse && !MapPointer::IsMouseOverPanel() ? mouse->Scroll().y : 0;
  }
  int step = 0;
  if (wheel_ != 0 && engine::Clock::Now() - zoomTimestamp_ > kZoomPause) {
    // The size of the movement doesn't matter: any scroll inwards is two steps, and three together
    // with the plus key. The keys don't wait for the pause.
    step = std::exchange(wheel_, 0) > 0 ? 2 : -2;
    zoomTimestamp_ = engine::Clock::Now();
  }
  const auto* keyboard = Input::Current<engine::Keyboard>();
  if (!keyboard) return step;
  if (keyboard->WasPressed(engine::Key::NumpadPlus)) return step + 1;
  return keyboard->WasPressed(engine::Key::NumpadMinus) ? step - 1 : step;
}

void ZevMapCamera::Zoom(int step) {
  // Runs in frames without a step too, since the easing happens here.
  const float share = zoomInterpolationAmount * FrameTime();
  auto& camera = *mainCamera_;
  if (!camera.orthographic) {
    desiredDistance_ -= static_cast<float>(step) * zoomSpeed;
    // A perspective camera has no levels here: steps move the wanted distance within its limits.
    desiredDistance_ = std::min(std::max(desiredDistance_, distanceMin), distanceMax);
    distance_ = engine::Lerp(distance_, desiredDistance_, share);
    return;
  }
  // Smaller numbers are closer: a step of 2 at level 3 leads to level 1.
  ChangeZoomLevel(zoomLevel_ - step);
  const float size = zoomLevels.at(zoomLevel_);
  // The last level's size is the measure for the rest: size 5 of 20 lies a quarter of the way from
  // the least to the greatest distance.
  const float wanted = engine::Lerp(distanceMin, distanceMax, size / zoomLevels.back());
  distance_ = engine::Lerp(distance_, wanted, share);
  camera.orthographicSize = engine::Lerp(camera.orthographicSize, size, share);
  camera.farDistance = 5 * distance_;
}

float ZevMapCamera::ClampAngle(float angle, float min, float max) {
  // Takes off or adds one turn at most before the limits apply: 370 becomes 10, and with limits of
  // 20 and 80 that ends as 20.
  if (angle < -360) angle += 360;
  if (angle > 360) angle -= 360;
  return std::min(std::max(angle, min), max);
}

Vector3 ZevMapCamera::GetDir() {
  return engine::Ref(engine::Camera::Main())->GetTransform().Forward();
}

// What others ask for

void ZevMapCamera::MoveToCoords(float x, float z, float seconds) {
  // The pivot keeps its height. The minimum keeps the smoothing time above zero for a request of
  // no seconds.
  StartRoutine(Glide({x, rotationPivot_.y, z}, std::max(seconds, 0.01f)));
}

engine::Routine ZevMapCamera::Glide(Vector3 target, float seconds) {
  for (float passed = 0; passed <= seconds; passed += FrameTime()) {
    // Goes on from wherever the pivot is now, as input may move it during the glide.
    rotationPivot_ = SmoothDamp(rotationPivot_, target, smoothVelocity_, 0.3f * seconds,
                                engine::Physics::kEndless, FrameTime());
    co_await engine::NextFrame();
  }
}

void ZevMapCamera::MoveTo(const std::string& placeAndTime) {
  const auto wanted = ParseTimedPlace(placeAndTime, 3);
  if (!wanted) return LogWarning("Coords must be formatted 'x,y,time' ", this);
  // The second number of the text is used as the world's z.
  const auto [x, z] = static_cast<Vector2>(wanted->place);
  MoveToCoords(x, z, wanted->seconds);
}

void ZevMapCamera::MoveToParcelID(const std::string& id) {
  const auto number = engine::ParseNumber<int>(id);
  if (!number) return LogWarning("Couldn't parse parcelID", this);
  auto* map = ZevMapManager::instance();
  // Without a map the plot counts as not found, and the host hears of it as well.
  const auto* parcel = map ? FindParcel(*number, *map) : nullptr;
  if (!parcel) {
    TellHost("OnMapSearchFailed", id);
    return LogWarning("Parcel with id " + id + " was not found", this);
  }
  const auto [x, z] =
      map->ConvertCoordinates(static_cast<float>(parcel->x), static_cast<float>(parcel->y));
  MoveToCoords(x, z, 1);
  SetZoomLevelValue(1);
  if (const auto& building = BuildingModeBehaviour::instance) {
    // Expects whole coordinates: x 12.4 and z 7.6 become "12,8, 5.0".
    building->HighlightGridPosition(
        Format("{0},{1}, 5.0", engine::RoundToInt(x), engine::RoundToInt(z)));
  }
}

void ZevMapCamera::MoveCamera(const Vector3& direction) {
  // The direction is the camera's own. Flattening it keeps a tilted camera from lifting or sinking
  // the pivot.
  const Vector3 level = ProjectOnPlane(GetTransform().ToWorldDirection(direction), Vector3::up);
  rotationPivot_ += level * moveSpeed * FrameTime();
}

void ZevMapCamera::ChangeZoomLevel(int level) {
  // With five levels, 7 becomes 4 and -1 becomes 0. The host and the listeners hear only of a real
  // change, so calling this each frame with the same level is silent.
  level = std::max(0, std::min(level, static_cast<int>(zoomLevels.size()) - 1));
  if (std::exchange(zoomLevel_, level) == level) return;
  TellHost("OnZoomLevelChanged", std::to_string(level));
  OnMapZoomChanged.Raise(level);
}

void ZevMapCamera::SetZoomLevelValue(int level) {
  LogInfo(Format("Set Zoom Level {0}", level), this);
  ChangeZoomLevel(level);
}

void ZevMapCamera::SetZoomLevel(const std::string& level) {
  SetZoomLevelValue(engine::FromText<int>(level));
}

int ZevMapCamera::AddZoomLevel(int levels) {
  // Added as doubles, since a large number of levels could overflow an int before the clamp.
  ChangeZoomLevel(engine::ToInteger<int>(static_cast<double>(zoomLevel_) + levels));
  LogInfo(Format("Add Zoom Level {0} = {1}", levels, zoomLevel_), this);
  return zoomLevel_;
}

void ZevMapCamera::ChangeZoomLevelValue(int level, float size) {
  // The current level stays; if this is its size, an orthographic camera eases to it. A level
  // outside the table throws.
  zoomLevels.at(level) = size;
  LogInfo(Format("zoom level {0} set to {1}", level, size), this);
}

void ZevMapCamera::RotateCamera(const std::string& degrees) {
  // Relative to the present heading; the view eases there in EachFrameLate().
  mapRotation_ += engine::FromText<float>(degrees);
}

void MapInputBlocker::EnableCameraInput(bool enabled) {
  const auto& camera = ZevMapCamera::Instance;
  // During a drag the request is dropped, not kept for later, so a drag isn't cut off halfway.
  if (camera && !camera->IsDragging()) camera->SetEnabled(enabled);
}

void ZevCompass::WhenStarted() {
  if (!rectTransform) rectTransform = &GetTransform();
  if (!cameraReference) cameraReference = engine::Camera::Main();
}

void ZevCompass::EachFrame() {
  const float heading = cameraReference->GetTransform().LocalAngles().y;
  // Compared with the last reported heading, so slow turns add up until they reach a degree. The
  // needle below turns in each frame regardless.
  if (std::abs(heading - rotationAngle_) >= 1) {
    rotationAngle_ = heading;
    TellHost("OnCompassRotation", engine::ToText(heading));
  }
  const Vector3 own = rectTransform->LocalAngles();
  rectTransform->SetLocalRotation(Quaternion::Euler(own.x, own.y, heading));
}

}  // namespace zevrin::map
