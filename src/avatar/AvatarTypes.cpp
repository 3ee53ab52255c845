/*
 * Enters the avatar module's components into the type registry, one call for each type or a helper
 * where a type needs more. The requests and the components that keep or handle saved state come
 * first. Animation and look follow, while a ForSpaces object is alive. A component that gets no
 * entry here or in a helper called from here is not registered by this module.
 */
#include "avatar/AvatarTypes.h"

#include "avatar/AboveHead.h"
#include "avatar/AllowedVariantsSetup.h"
#include "avatar/AnimatorStateEvents.h"
#include "avatar/AvatarAnnouncer.h"
#include "avatar/AvatarCustomizationAPI.h"
#include "avatar/AvatarLoader.h"
#include "avatar/AvatarStateKeeper.h"
#include "avatar/AvatarStateRequests.h"
#include "avatar/BodyChoice.h"
#include "avatar/CharacterCustomization.h"
#include "avatar/CleanActionID.h"
#include "avatar/ClothesKeeper.h"
#include "avatar/ColorsSelectorUI.h"
#include "avatar/CrowdMember.h"
#include "avatar/FootstepEventHandler.h"
#include "avatar/GetRPMLinkFromPool.h"
#include "avatar/HandAnim.h"
#include "avatar/HumanoidBoneAttachment.h"
#include "avatar/MaterialVariantSelector.h"
#include "avatar/PointingGesture.h"
#include "avatar/PrefabVariantSelector.h"
#include "avatar/RpmHandDriver.h"
#include "avatar/SkinnedMeshPrefabVariantSelector.h"
#include "avatar/SkinnedMeshVariantSelector.h"
#include "avatar/StateBroadcaster.h"
#include "avatar/StateReceiver.h"
#include "avatar/VariantsSelectorUI.h"
#include "avatar/WardrobeRandomizeAtoms.h"
#include "avatar/ZevAnimatorParametersSetter.h"
#include "avatar/ZevAvatarApiRequestHandler.h"
#include "avatar/ZevButtonVariantBehaviour.h"
#include "avatar/ZevChatBubble.h"
#include "avatar/ZevProfileWardrobeHandler.h"
#include "avatar/ZevWardrobeAPI.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using engine::Types;

namespace {

void RegisterAnimation() {
  Types::Add<StateBroadcaster>();
  Types::Add<StateReceiver>();
  Types::Add<AnimatorStateEvents>();

  Types::Add<AnimatorStatesHandler>();
  Types::Add<CrowdMember>();
  // The feet are properties with a getter and a setter, and the text is the name that they go by
  // in the registry.
  Types::Add<HumanoidFootPlacement>()
      .Property<&HumanoidFootPlacement::IsLeftFootDown, &HumanoidFootPlacement::SetLeftFootDown>(
          "leftFootDown")
      .Property<&HumanoidFootPlacement::IsRightFootDown, &HumanoidFootPlacement::SetRightFootDown>(
          "rightFootDown");
  Types::Add<ZevAnimatorHandler>();
  Types::Add<ZevAnimatorParametersSetter>();
  Types::Add<ZevChatBubble>();
  Types::Add<AboveHead>();
  Types::Add<FootstepEventHandler>();
  Types::Add<PointingGesture>();
  Types::Add<HumanoidBoneAttachment>();
  Types::Add<HandAnim>();
  Types::Add<HandTrackingEvents>();
  Types::Add<RpmHandDriver>();
}

// The fold enters the selectors from left to right and gives each the same two properties. Their
// getters belong to VariantSelector, so a type in the list has to be that class or derive from it.
// No setter is passed, unlike for the feet above.
template <class... Selectors>
void AddSelectors() {
  (Types::Add<Selectors>()
       .template Property<&VariantSelector::SelectedVariant>("selectedVariant")
       .template Property<&VariantSelector::VariantsCount>("VariantsCount"),
   ...);
}

void RegisterLook() {
  AddSelectors<VariantSelector, MaterialVariantSelector, PrefabVariantSelector,
               SkinnedMeshPrefabVariantSelector, SkinnedMeshVariantSelector>();
  Types::Add<AllowedVariantsSetup>();
  Types::Add<BodyChoice>();
  Types::Add<WardrobeRandomizeAtoms>();
  Types::Add<VariantsSelectorUI>();
  Types::Add<ColorsSelectorUI>();
  Types::Add<GetRPMLinkFromPool>();
  Types::Add<AvatarLoader>();
  Types::Add<AvatarAnnouncer>();

  // This type has its own function because its operations for each part are template instances,
  // which its description doesn't list. A plain Types::Add() would leave out SelectHairNext and
  // the like.
  RegisterAvatarCustomization();
  Types::Add<CharacterCustomization>();
  Types::Add<ScriptableSettings>();
  Types::Add<ScriptableCharacterSet>();
  Types::Add<CleanActionID>();

  Types::Add<ZevButtonVariantBehaviour>();
  Types::Add<ZevWardrobeAPI>();
}

}  // namespace

void RegisterAvatarTypes() {
  Types::Add<GetAvatarApiRequest>();
  Types::Add<PostAvatarApiRequest>();
  Types::Add<ZevAvatarApiRequestHandler>();
  Types::Add<AvatarStateKeeper>();
  Types::Add<ClothesKeeper>();
  Types::Add<ZevProfileWardrobeHandler>();

  // This object lives until the function ends, so the types above are entered before it exists and
  // those of the two calls below while it does. It needs its name: an unnamed one would be gone at
  // the end of its own statement. Whoever moves a type across this line changes the side that it
  // is on.
  const engine::ForSpaces rest;
  RegisterAnimation();
  RegisterLook();
}

}  // namespace zevrin::avatar
