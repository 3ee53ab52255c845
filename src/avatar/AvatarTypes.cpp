#include "avatar/AvatarTypes.h"

#include "avatar/AnimatorStateEvents.h"
#include "avatar/FootstepEventHandler.h"
#include "avatar/HumanoidBoneAttachment.h"
#include "avatar/StateBroadcaster.h"
#include "avatar/StateReceiver.h"
#include "avatar/ZevAnimatorParametersSetter.h"
#include "avatar/ZevChatBubble.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::avatar {

using engine::Types;

void RegisterAvatarTypes() {
  Types::Add<StateBroadcaster>();
  Types::Add<StateReceiver>();
  Types::Add<AnimatorStateEvents>();

  Types::Add<AnimatorStatesHandler>();
  Types::Add<HumanoidFootPlacement>()
      .Property<&HumanoidFootPlacement::IsLeftFootDown, &HumanoidFootPlacement::SetLeftFootDown>(
          "leftFootDown")
      .Property<&HumanoidFootPlacement::IsRightFootDown, &HumanoidFootPlacement::SetRightFootDown>(
          "rightFootDown");
  Types::Add<ZevAnimatorHandler>();
  Types::Add<ZevAnimatorParametersSetter>();
  Types::Add<ZevChatBubble>();
  Types::Add<FootstepEventHandler>();
  Types::Add<HumanoidBoneAttachment>();
}

}  // namespace zevrin::avatar
