/*
 * Two ways to fade what is on an object. The first class leaves the fade to the graphic and chains
 * its later steps with CallLater(); the second runs its own routine, which sets the graphic and
 * the canvas group together in each frame. In both, enabling the object starts the fade.
 */
#include "ui/widgets/Fades.h"

#include "engine/ui/Graphic.h"
#include "ui/BaseAnimation.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

using engine::Graphic;

void FadeInOnEnable::WhenEnabled() {
  SetAlpha(0);
  Beside<Graphic>(*this).FadeAlpha(1, duration);
}

void FadeInOnEnable::FadeInAndOut() {
  // Activation starts the fade through WhenEnabled(); an object that is already active just waits.
  // With the defaults it fades out after 2 s and is switched off after 3.
  Owner().SetActive(true);
  CallLater(&FadeInOnEnable::FadeOutAndDisable, duration + durationStay);
}

void FadeInOnEnable::FadeOut() {
  SetAlpha(1);
  Beside<Graphic>(*this).FadeAlpha(0, durationOut);
}

void FadeInOnEnable::FadeOutAndDisable() {
  FadeOut();
  CallLater(&FadeInOnEnable::Disable, durationOut);
}

void FadeInOnEnable::Disable() {
  Owner().SetActive(false);
}

void FadeInOnEnable::SetAlpha(float f) {
  Beside<Graphic>(*this).alpha = f;
}

void FadeInOnEnableCanvas::WhenEnabled() {
  if (duration <= 0) return SetAlpha(1);
  fadeOut ? StartFade(1, 0) : StartFade(0, 1);
}

void FadeInOnEnableCanvas::FadeInAndFadeOut() {
  Owner().SetActive(true);
  CallLater(&FadeInOnEnableCanvas::FadeOut, duration + durationStay);
}

void FadeInOnEnableCanvas::SetAlpha(float f) {
  if (auto* graphic = Owner().Get<Graphic>()) graphic->alpha = f;
}

void FadeInOnEnableCanvas::StartFade(float from, float to) {
  // Two fades at once would both write the alpha. The stopped one never reaches onFinished.
  StopRoutines();
  if (Owner().IsActiveInHierarchy()) StartRoutine(Fade(from, to));
}

engine::Routine FadeInOnEnableCanvas::Fade(float from, float to) {
  // The last pass lies beyond the end: a duration of 1 with steps of 0.4 gives 0.4, 0.8 and 1.2.
  for (float time = 0; time <= duration;) {
    time += Pace{}.Step();
    const float alpha = engine::Lerp(from, to, Pace::Share(time, duration));
    SetAlpha(alpha);
    if (auto* group = Owner().Get<engine::CanvasGroup>()) group->alpha = alpha;
    co_await engine::NextFrame();
  }
  onFinished.Raise();
}

}  // namespace zevrin::ui::widgets
