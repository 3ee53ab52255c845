/*
 * Puts the rig's components into the engine's type registry and hooks the loader's start function
 * in before the first scene. Two of the components get an explicit order among the updates,
 * because they depend on what others move in the same frame.
 */
#include "avatar/rig/RigTypes.h"

#include "avatar/rig/AddressablesGTLFLoader.h"
#include "avatar/rig/BodySetup.h"
#include "avatar/rig/HandPlacement.h"
#include "avatar/rig/HandsSetup.h"
#include "avatar/rig/LookAt.h"
#include "avatar/rig/RigTargets.h"
#include "engine/platform/Application.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"

namespace zevrin::avatar::rig {

using engine::Types;

void RegisterRigTypes() {
  Types::Add<AddressablesGTLFLoader>();
  engine::Application::AtStart(engine::StartStage::BeforeFirstScene, "AddressablesGTLFLoader",
                               AddressablesGTLFLoader::OnGameStart);

  // Lives until the function returns, so it spans the registrations below it but not the loader's
  // above. Where a new type is added therefore matters.
  const engine::ForSpaces rest;
  Types::Add<RPMAvatarZevSetup>().Order(1);  // when drivers have moved the built-in hands
  Types::Add<RPMAvatarIKRigSetter>();
  Types::Add<RPMBoneRendererHelper>();
  const int beforeConstraints = -1001;  // or the hips would be a frame behind
  Types::Add<OverrideTransformConstraintTargetSetter>().Order(beforeConstraints);
  Types::Add<RPMHandGripTarget>();
  Types::Add<TransformVariants>();

  Types::Add<RPMAvatarHandsAnimatorSetter>();
  Types::Add<RPMHandDriverSetup>();
  Types::Add<PhotonRPMHandDriverSync>();

  Types::Add<HumanoidIKHelpers>();
  Types::Add<HumanoidHandPlacement>();
  Types::Add<HumanoidTargetHandPlacement>();
  Types::Add<HumanoidLookAt>();
  Types::Add<LookAtTarget>();
  Types::Add<LookAtTrigger>();
  Types::Add<LookToCamera>();
}

}  // namespace zevrin::avatar::rig
