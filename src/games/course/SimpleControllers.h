#pragma once
#include <vector>

#include "engine/media/AudioClip.h"
#include "engine/physics/Contacts.h"
#include "engine/physics/LayerMask.h"
#include "engine/physics/Rigidbody.h"

// Runners and cameras to try a course with, without an avatar. They read keys and mouse themselves.

namespace zevrin::games::course {

/// A body that runs as seen from itself, jumps with the space key, slides on what is tagged
/// "slide", takes away triggers tagged "plate", and after a fall is back at the last one tagged
/// "CheckPoint". Its object's animator, if there is one, has the flags "Run" and "Jump".
class VimbroMove : public engine::Component,
                   public engine::ContactListener,
                   public engine::TriggerListener {
 public:
  engine::Ref<engine::Transform> rayOrigin;  // just above its soles
  float speed = 0;                           // m/s
  // Impulses: of a jump, and of each step of a slide.
  float jumpSpeed = 0;
  float slideForce = 0.05f;
  std::vector<engine::Ref<engine::AudioClip>> stepAudioClips;
  engine::Ref<engine::AudioClip> jumpAudioClip;
  bool isGrounded = false;
  bool slide = false;
  bool stepped = false;

  // For the events of its animations.
  void StepFoot();
  void LiftFoot() { stepped = false; }

 protected:
  void WhenStarted() override;
  void EachFrame() override;
  void EachPhysicsStep() override;

 private:
  void WhenContactBegan(const engine::Contact& contact) override { EachStepInContact(contact); }
  void EachStepInContact(const engine::Contact& contact) override;
  void WhenTriggerEntered(engine::Collider& other) override;
  void FeelGround();
  void Animate(const char* flag, bool value);
  void Play(const engine::Ref<engine::AudioClip>& clip);

  engine::Ref<engine::Rigidbody> body_;
  engine::Vector3 direction_;
  engine::Vector3 startPosition_;
};
BOOST_DESCRIBE_STRUCT(VimbroMove, (),
                      (rayOrigin, speed, jumpSpeed, slideForce, stepAudioClips, jumpAudioClip,
                       isGrounded, slide, stepped, StepFoot, LiftFoot))

/// Turns its object left and right with the mouse, which it keeps locked.
class PlayerLookVimbro : public engine::Component {
 public:
  float mouseSense = 1.2f;

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(PlayerLookVimbro, (), (mouseSense))

/// A body that runs along the world's axes and turns to where it goes.
class OrvandMove : public engine::Component {
 public:
  float speed = 5;       // m/s
  float turnSpeed = 10;  // per second

 protected:
  void WhenStarted() override;
  void EachFrame() override;
  void EachPhysicsStep() override;

 private:
  engine::Ref<engine::Rigidbody> body_;
  engine::Vector3 movement_;
};
BOOST_DESCRIBE_STRUCT(OrvandMove, (), (speed, turnSpeed))

/// Looks about with the mouse: its object turns left and right, the camera up and down.
class Movement : public engine::Component {
 public:
  engine::Ref<engine::Transform> playerCamera;
  float mouseSmoothTime = 0.03f;  // seconds
  bool cursorLock = true;
  float mouseSensitivity = 3.5f;
  engine::Ref<engine::Transform> groundCheck;  // at its feet
  engine::LayerMask ground;
  bool isGrounded = false;
  float cameraCap = 0;  // degrees that it looks down

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector2 currentMouseDelta_;
  engine::Vector2 currentMouseDeltaVelocity_;
};
BOOST_DESCRIBE_STRUCT(Movement, (),
                      (playerCamera, mouseSmoothTime, cursorLock, mouseSensitivity, groundCheck,
                       ground, isGrounded, cameraCap))

/// A camera that follows its target, and circles it while the right mouse button is held.
class CameraController : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;
  float distance = 5;
  float height = 2;
  float rotationSpeed = 10;  // also how closely it follows, per second
  bool isRotating = false;

 protected:
  void WhenStarted() override;
  void EachFrameLate() override;

 private:
  engine::Vector3 offset_;
};
BOOST_DESCRIBE_STRUCT(CameraController, (), (target, distance, height, rotationSpeed, isRotating))

}  // namespace zevrin::games::course
