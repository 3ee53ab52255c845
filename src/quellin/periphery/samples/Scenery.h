#pragma once
#include <boost/describe/class.hpp>

#include "engine/animation/Spline.h"
#include "engine/math/AnimationCurve.h"
#include "engine/scene/Event.h"
#include "engine/ui/Camera.h"

namespace quellin::periphery::samples {

/// Moves its object along a path or by an offset, again and again, with a pause at each end.
class FloatingPlatform : public engine::Component {
 public:
  engine::Ref<engine::SplineContainer> spline;
  engine::Vector3 moveOffset;                                       // without a spline
  engine::AnimationCurve curve = engine::AnimationCurve::Linear();  // share of the way by time
  float timer = 0;                                                  // of this leg, 0 to 1
  float moveTime = 2, idleDelay = 2;                                // seconds
  bool pingPong = true;  // otherwise it jumps back to the start
  bool rotateAlongSpline = false;

 protected:
  void WhenCreated() override;
  void EachPhysicsStep() override;

 private:
  void Advance(float seconds);

  engine::Vector3 start_;
  float idleTimer_ = 0;
  bool isReturning_ = false;
};
BOOST_DESCRIBE_STRUCT(FloatingPlatform, (),
                      (spline, moveOffset, curve, timer, moveTime, idleDelay, pingPong,
                       rotateAlongSpline))

/// Turns its object as a camera is turned, so that it can be read from there.
class CameraFacing : public engine::Component {
 protected:
  void EachFrameLate() override;

 private:
  engine::Ref<engine::Camera> camera_;
};

/// Tells all shaders which way its object faces, as "_GlobalNormals".
class ShaderGlobalVectorSetter : public engine::Component {
 protected:
  void WhenStarted() override;
};

/// Lets a scene wire something to the life of a component.
class EngineEventsBehaviour : public engine::Component {
 public:
  engine::Event<> onAwake, onStart, onEnable, onDisable, onDestroy;

 protected:
  void WhenCreated() override { onAwake.Raise(); }
  void WhenEnabled() override { onEnable.Raise(); }
  void WhenStarted() override { onStart.Raise(); }
  void WhenDisabled() override;
  void WhenDestroyed() override { onDestroy.Raise(); }
};
BOOST_DESCRIBE_STRUCT(EngineEventsBehaviour, (), (onAwake, onStart, onEnable, onDisable, onDestroy))

}  // namespace quellin::periphery::samples
