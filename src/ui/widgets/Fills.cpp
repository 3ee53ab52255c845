#include "ui/widgets/Fills.h"

#include "ui/BaseAnimation.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

using engine::Image;

void TimedFill::Begin() {
  if (std::exchange(hasBegun_, true)) return;
  onStart.Raise();
  if (!hasBegun_) return;  // a listener has broken it off
  holdRoutine_ = StartRoutine(Fill(timeToActivate * Beside<Image>(*this).FillAmount()));
  hasBegun_ = holdRoutine_.IsRunning();
}

engine::Routine TimedFill::Fill(float elapsed) {
  do {
    co_await engine::NextFrame();
    elapsed += Pace{}.Step();
    fillAmount_ = Pace::Share(elapsed, timeToActivate);
  } while (fillAmount_ < 1);
  onComplete.Raise();
}

void TimedFill::Break() {
  // A fill that was hidden half way has ended, but keeps its amount.
  if (!std::exchange(hasBegun_, false) && fillAmount_ == 0) return;
  holdRoutine_.Stop();
  onBreak.Raise();
  fillAmount_ = 0;
}

void TimedFill::EachFrame() {
  auto& image = Beside<Image>(*this);
  image.SetFillAmount(fillAmount_ != 0 ? fillAmount_
                                       : engine::Lerp(image.FillAmount(), 0, Pace{}.Step()));
}

void TimedFill::WhenDisabled() {
  // The routine has ended with its object's activity: the next beginning must not wait for it.
  if (!Owner().IsActiveInHierarchy()) hasBegun_ = false;
}

void HoldToFill::WhenDisabled() {
  TimedFill::WhenDisabled();
  Break();  // it won't hear the release
  fillAmount_ = 0;
}

void ImageFillController::WhenDisabled() {
  TimedFill::WhenDisabled();
  if (!resetOnDisable) return;
  fillAmount_ = 0;
  if (auto* image = Owner().Get<Image>()) image->SetFillAmount(0);
}

void ImageFillUpdate::AddAmount(float f) {
  auto& image = Beside<Image>(*this);
  image.SetFillAmount(image.FillAmount() + f);
}

void ImageFillUpdate::EachFrame() {
  AddAmount(speed * Pace{}.Step());
}

void FillProgressEvents::EachFrame() {
  const float fill = Beside<Image>(*this).FillAmount();
  if (std::exchange(progress_, fill) == fill) return;
  if (fill == 0) onEmpty.Raise();
  if (fill == 1) onFull.Raise();
}

}  // namespace zevrin::ui::widgets
