/*
 * Registers the module's components with the type registry, adding by hand what their descriptions
 * in the headers can't express: properties made of a getter and a setter, and default arguments.
 */
#include "ui/transforms/TransformsTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "ui/transforms/AnimatorExtentions.h"
#include "ui/transforms/CameraFollowers.h"
#include "ui/transforms/Constraints.h"
#include "ui/transforms/FillController.h"
#include "ui/transforms/TransformUtility.h"

namespace zevrin::ui::transforms {

using engine::Types;

void RegisterTransformsTypes() {
  const engine::ForSpaces all;
  Types::Add<TransformUtility>()
      .Property<&TransformUtility::ActiveSelf, &TransformUtility::SetActiveSelf>("activeSelf")
      .Method<&TransformUtility::DestroySelf>("DestroySelf", {"delay"}, {0.f});
  Types::Add<TransformSaveRestore>();
  Types::Add<KeepScale>();
  Types::Add<HipsConstraint>();
  Types::Add<CanvasCameraSetter>();
  Types::Add<CanvasCameraWorldSpaceOffset>();
  Types::Add<MainCameraFollower>();
  Types::Add<AnimatorExt>();
  Types::Add<AnimatorExtention>();
  Types::Add<SaveAnimatorState>();
  Types::Add<RandomizeAnimationCycleOffset>();
  Types::Add<FillController>()
      .Property<&FillController::FillAmount, &FillController::SetFillAmount>("FillAmount")
      .Property<&FillController::InProgress, &FillController::SetInProgress>("inProgress");
}

}  // namespace zevrin::ui::transforms
