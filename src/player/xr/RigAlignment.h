#pragma once
#include "engine/physics/CharacterController.h"
#include "engine/xr/XRRig.h"

// A person's real head moves freely; these keep it together with his body in the world.

namespace zevrin::player::xr {

/// Moves the XROrigin of its object so that the camera starts at the right height and stays inside
/// a shell around a pivot. While the head is off to a side of where it should be, it is "limited",
/// and events tell how far.
class XROriginMover : public engine::LocomotionProvider {
 public:
  engine::Ref<engine::Transform> cameraDesiredTransform;
  engine::Ref<engine::Transform> pivotTransform;

  // In metres.
  float headPositionTolerance = 0.1f;  // the limit begins at about half of it
  float errorTolerance = 0.1f;         // from here on an offset is intolerable
  float radiusThreshold = 0.3f;
  float hardShellThickness = 0.3f;  // beyond that radius
  float minimumRadius = 0.1f;

  float excentricity = 0.2f;                     // the share of the radius that is left behind him
  float progressiveThresholdModificator = 0.5f;  // of radius and tolerance, while limited
  bool freezeOnLimit = false;                    // the origin is held while limited
  bool convertToLocalSpace = false;              // offsets are told in the camera's axes
  bool characterHeightMatching = false;          // he starts at the body's height, not at his own

  // In each limited frame but the first. The offset is in tolerances, up to 1; zero if tolerable.
  engine::Event<engine::Vector3> onExcessiveOffsetUpdate;
  engine::Event<> onExessiveOffsetTolerable, onExessiveOffsetIntolerable;

  float HardLimit() const { return radiusThreshold + hardShellThickness; }
  float CurrentRadius() const { return radiusThreshold * LimitFactor(); }

  void MatchCameraWithRealHeight();
  void MatchCameraWithHead();
  void FreezePositionIfLimited();

  /// From where the camera should be to where it is; and the level part of that beyond the
  /// tolerance.
  engine::Vector3 GetCameraOffset() const;
  engine::Vector3 GetCameraExcessiveOffset() const;

  /// Where the limit around a centre lies, at the height and in the direction of a point; and how
  /// far the point is beyond it. The limit is widest ahead of the pivot.
  engine::Vector3 ProjectPointOnLimit(engine::Vector3& excessiveVector,
                                      const engine::Vector3& pointPosition,
                                      const engine::Vector3& sphereCenter,
                                      const engine::Vector3& up) const;
  /// Of the circle that is cut from a ball at a height above its bottom.
  static float CalculateSectionRadius(float sphereRadius, float sectionHeight);
  static float map(float x, float inMin, float inMax, float outMin, float outMax);

 protected:
  void WhenEnabled() override;
  void EachFrame() override { FreezePositionIfLimited(); }
  void EachFrameLate() override;
  void WhenDisabled() override;

 private:
  float LimitFactor() const { return hitLimit_ ? progressiveThresholdModificator : 1; }
  engine::Vector3 LevelOffset() const;
  const char* FindMissing() const;
  void KeepInsideShell();
  void BeginLimitIfBeyond(const engine::Vector3& offset);
  void Report(const engine::Vector3& offset);

  bool hitLimit_ = false;
  float hitLimitDelay_ = 0;  // tolerable seconds until it ends
  engine::Vector3 frozenPosition_;
};
BOOST_DESCRIBE_STRUCT(XROriginMover, (),
                      (cameraDesiredTransform, pivotTransform, headPositionTolerance,
                       errorTolerance, radiusThreshold, hardShellThickness, minimumRadius,
                       excentricity, progressiveThresholdModificator, freezeOnLimit,
                       convertToLocalSpace, characterHeightMatching, onExcessiveOffsetUpdate,
                       onExessiveOffsetTolerable, onExessiveOffsetIntolerable,
                       MatchCameraWithRealHeight, MatchCameraWithHead, FreezePositionIfLimited))

/// Moves the XROrigin of its object so that the camera is back on a head, when they have drifted
/// apart.
class XROriginOffset : public engine::LocomotionProvider {
 public:
  engine::Ref<engine::Transform> headTransform;
  float raduisThreshold = 0.3f;  // metres

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(XROriginOffset, (), (headTransform, raduisThreshold))

/// Keeps a body as tall as the head is above the floor.
class XRHeightFloorAdjustment : public engine::Component {
 public:
  engine::Ref<engine::CharacterController> characterController;
  engine::Ref<engine::Transform> floor, head;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(XRHeightFloorAdjustment, (), (characterController, floor, head))

}  // namespace zevrin::player::xr
