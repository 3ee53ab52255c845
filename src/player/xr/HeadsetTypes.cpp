/*
 * Registers the components of this module in one call, with the names and settings that the
 * registry can't take from the C++ members as they stand. Most types need nothing but Add(); the
 * others get an order, a getter as a property, or a field under another name.
 */
#include "player/xr/HeadsetTypes.h"

#include "engine/scene/ForSpaces.h"
#include "player/xr/ActionBasedControllerManagers.h"
#include "player/xr/CollisionExemptions.h"
#include "player/xr/ControllerInput.h"
#include "player/xr/ControllerManager.h"
#include "player/xr/ControllerModels.h"
#include "player/xr/DrawingDemos.h"
#include "player/xr/Followers.h"
#include "player/xr/RigAlignment.h"
#include "player/xr/StartUp.h"
#include "player/xr/Toys.h"

namespace zevrin::player::xr {

using namespace engine;

void RegisterHeadsetTypes() {
  // One value for the three managers, so that they keep the same place in the order of updates.
  constexpr int kControllerManagerUpdateOrder = 10;
  Types::Add<ZevActionBasedControllerManager>().Order(kControllerManagerUpdateOrder);
  Types::Add<MyActionBasedControllerManager>().Order(kControllerManagerUpdateOrder);
  Types::Add<ControllerManager>().Order(kControllerManagerUpdateOrder);

  Types::Add<XROriginMover>()
      .Property<&XROriginMover::HardLimit>("hardLimit")
      .Property<&XROriginMover::CurrentRadius>("currentRadius");
  Types::Add<XROriginOffset>();
  Types::Add<XRHeightFloorAdjustment>();

  Types::Add<ControllerInput>();
  Types::Add<MyInputManager>();
  Types::Add<InputButtonListener>();
  using Helper = TeleportationProviderHelper;
  using ToPlace = void (Helper::*)(const Vector3&, const Quaternion&);
  using ToTarget = void (Helper::*)(Ref<Transform>);
  // TeleportTo is overloaded, so a bare &Helper::TeleportTo would be ambiguous; the casts pick one
  // each. Both are entered under the same name.
  Types::Add<Helper>()
      .Method<static_cast<ToTarget>(&Helper::TeleportTo)>("TeleportTo")
      .Method<static_cast<ToPlace>(&Helper::TeleportTo)>("TeleportTo");
  Types::Add<ManualXRControl>();
  Types::Add<XRLoadersRestart>();
  Types::Add<OculusSettingsSetter>();
  // The getter belongs to the base class, which isn't registered here, so each derived model
  // enters it for itself.
  Types::Add<XRControllerModel>().Property<&ControllerModel::SpawnedModel>("spawnedModel");
  Types::Add<OculusControllerModel>().Property<&ControllerModel::SpawnedModel>("spawnedModel");
  Types::Add<OpenXRControllerModel>();

  Types::Add<ColliderOverlapTest>();
  // "template" is a keyword in C++ and can't name a member, hence prefab there and the other name
  // here.
  Types::Add<GPUInstancingTest>().Field<&GPUInstancingTest::prefab>("template");

  // Lives until the function returns, so the types below are added while it exists and those above
  // are not. Mind this when moving a line across it.
  const engine::ForSpaces rest;
  Types::Add<RigidbodyFollowTarget>();
  Types::Add<RigidbodyFollowTargetJoint>();
  Types::Add<VelocityFollowTarget>();
  Types::Add<XRGrabInteractableSpring>();

  Types::Add<VROnlyEvent>();
  // The string is the field's name in the registry and doesn't follow when the member is renamed.
  Types::Add<BubbleGun>().Field<&BubbleGun::bubbleParticleSystem>("m_BubbleParticleSystem");
  Types::Add<ComplexCube>();
  Types::Add<UpdateControlText>().Field<&UpdateControlText::textMesh>("m_TextMesh");
  Types::Add<RotateWithMouse>();
  Types::Add<EditorControllerSimulator>();
  Types::Add<IgnoreColliders>();
  Types::Add<EmissiveOscillator>();
  Types::Add<DeferredFogEffect>();
}

}  // namespace zevrin::player::xr
