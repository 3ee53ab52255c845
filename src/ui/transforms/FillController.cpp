/*
 * Moves an amount towards its target in each frame and reports it to an animator and to listeners.
 * EachFrame sends the new amount through SetFillAmount, which clamps it and raises the progress or
 * fill event, and then compares it with the previous frame's to tell growth from standstill.
 */
#include "ui/transforms/FillController.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::transforms {

using namespace engine;

namespace {
constexpr NameHash kFillAmount = "FillAmount";
}

void FillController::WhenStarted() {
  if (!animator) animator = Owner().Get<Animator>();
  if (!animator) {
    LogWarning("Fill controller has no animator component!", this);
    SetEnabled(false);
    return;
  }
  prevFillAmount = fillAmount;
  animator->SetFloat(kFillAmount, fillAmount);
}

void FillController::EachFrame() {
  const float step = static_cast<float>(Clock::Delta()) * fillSpeed;
  SetFillAmount(MoveTowards(fillAmount, targetFillAmount, step));
  SetInProgress(fillAmount > prevFillAmount);
  prevFillAmount = fillAmount;
}

void FillController::SetFillAmount(float amount) {
  amount = Clamp01(amount);
  // At 1 with a target of 2, each step is clamped back to 1 and ends here, so onFill isn't raised
  // again.
  if (amount == fillAmount) return;
  fillAmount = amount;
  if (animator) animator->SetFloat(kFillAmount, amount);
  if (amount < 1) {
    onProgress.Raise(amount);
    return;
  }
  LogInfo(Owner().name + " FillAmount = " + ToText(amount), this);
  onFill.Raise();
}

void FillController::SetInProgress(bool inProgress) {
  if (std::exchange(_inProgress, inProgress) != inProgress)
    (inProgress ? onStart : onStall).Raise();
}

}  // namespace zevrin::ui::transforms
