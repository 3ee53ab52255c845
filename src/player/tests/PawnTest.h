#pragma once
#include "engine/input/InputTypes.h"
#include "engine/input/TestDevices.h"
#include "engine/physics/tests/PhysicsTest.h"
#include "player/GlidelCapsulePawn.h"
#include "player/PawnInput.h"
#include "player/PlayerTypes.h"

namespace zevrin::player {

using namespace engine;  // a test's own header

/// A floor, a pawn that stands on it and looks along z, and somebody who steers it.
struct PawnTest : PhysicsTest {
  PawnTest() {
    RegisterInputTypes();
    RegisterPlayerTypes();
    Assets::AddFolder(ASSETS);
    Floor();
    pawn = &PawnAt({});
    world.Seconds(0.1);
  }

  GlidelCapsulePawn& PawnAt(const Vector3& feet, float yaw = 0) {
    auto& object = SceneObject::Make("Pawn");
    object.GetTransform().SetPositionAndRotation(feet, Quaternion::Euler(0, yaw, 0));
    auto& capsule = object.Add<CapsuleCollider>();
    capsule.SetRadius(0.3f);
    capsule.SetHeight(1.8f);
    capsule.SetCenter({0, 0.9f, 0});
    return object.Add<GlidelCapsulePawn>();
  }

  /// Gives the pawn to the devices.
  template <class Steering = PawnInput>
  Steering& Steer() {
    auto& object = SceneObject::Make("Input", &pawn->GetTransform());
    object.SetActive(false);
    object.Add<PlayerInput>().actions = Assets::Load<InputAsset>("input/ZevrinInputAsset");
    auto& input = object.Add<Steering>();
    input.controlledPawn = pawn;
    object.SetActive(true);
    return input;
  }

  Vector3 At() const { return pawn->GetTransform().Position(); }
  float Yaw() const { return DeltaAngle(0, pawn->GetTransform().LocalAngles().y); }

  TestDevices devices;
  Ref<GlidelCapsulePawn> pawn;
};

}  // namespace zevrin::player
