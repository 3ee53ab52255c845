/*
 * Moves a loading bar towards the values it is given and hides the curtain at the end. SetProgress
 * clamps its value and hands it to TestAnimation, which starts Fill; FinishLoading starts Finish.
 * Each routine has its own handle, so that a newer call can stop the older run of the same kind.
 */
#include "ui/LoadingCurtainUI.h"

#include "engine/input/Cursor.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Device.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"

namespace zevrin::ui {

engine::Ref<LoadingCurtainUI> LoadingCurtainUI::Instance;

void LoadingCurtainUI::WhenCreated() {
  SetActive(false);
  if (!Instance) Instance = this;
}

void LoadingCurtainUI::WhenEnabled() {
  ShowProgress(0);
  pcInputGroup->Owner().SetActive(!engine::Device::IsMobile());
  mobileInputGroup->Owner().SetActive(engine::Device::IsMobile());
}

void LoadingCurtainUI::SetActive(bool isActive) {
  if (isActive) finish_.Stop();  // the next load has begun already
  uiCanvas->Owner().SetActive(isActive);
  engine::Cursor::SetNeeded(*this, isActive);  // he may cancel
}

void LoadingCurtainUI::SetProgress(float progress) {
  TestAnimation(engine::Clamp01(progress));
}

void LoadingCurtainUI::TestAnimation(float value) {
  desiredFillAmount_ = value;
  // Two fills at once would write different amounts to one bar.
  fill_.Stop();
  fill_ = StartRoutine(Fill());
}

void LoadingCurtainUI::SetProcessText(std::string text) {
  processText->text = std::move(text);
}

void LoadingCurtainUI::FinishLoading() {
  finish_.Stop();
  finish_ = StartRoutine(Finish());
}

void LoadingCurtainUI::ShowProgress(float progress) {
  progressText->text = engine::Format(engine::Culture::Current(), "{0:F0}%", progress * 100);
  progressFillImage->SetFillAmount(progress);
}

engine::Routine LoadingCurtainUI::Fill() {
  // It begins at what the bar shows now, so a fill that was cut short goes on without a jump.
  const float start = progressFillImage->FillAmount();
  const float time = timePerPercent * (desiredFillAmount_ - start) * 100;
  // At 0.1 seconds per percent, 0.2 to 0.5 takes 3 seconds. A step of one percent or less, or one
  // backwards, skips the loop and is shown at once.
  if (time > timePerPercent) {
    for (float timer = 0; timer <= time;) {
      const float share = engine::Clamp01(fillCurve.Evaluate(timer / time));
      ShowProgress(start + (desiredFillAmount_ - start) * share);
      timer += static_cast<float>(engine::Clock::Delta());
      co_await engine::NextFrame();
    }
  }
  ShowProgress(desiredFillAmount_);
}

engine::Routine LoadingCurtainUI::Finish() {
  ShowProgress(1);
  co_await engine::Delay(timePerPercent);
  SetActive(false);
}

}  // namespace zevrin::ui
