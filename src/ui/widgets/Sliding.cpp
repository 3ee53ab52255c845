/*
 * Ties sliders, scrollbars and scroll views to other things. Two components listen to a control
 * while they are enabled and pass its value to a sound or a label. The other two move a scrollbar
 * or a scroll view themselves.
 */
#include "ui/widgets/Sliding.h"

#include "engine/loop/Clock.h"
#include "engine/ui/ScrollView.h"
#include "ui/widgets/Beside.h"

namespace zevrin::ui::widgets {

void AudioSourceSliderUI::WhenCreated() {
  slider_ = Owner().Get<engine::Slider>();
  // Set before WhenEnabled adds the listener, so this doesn't come back through SetVolume.
  slider_->SetValue(audioSource->volume);
}

void AudioSourceSliderUI::WhenEnabled() {
  slider_->OnValueChanged.Add(this, &AudioSourceSliderUI::SetVolume);
}

void AudioSourceSliderUI::WhenDisabled() {
  if (slider_) slider_->OnValueChanged.Remove(this, &AudioSourceSliderUI::SetVolume);
}

void AudioSourceSliderUI::SetVolume(float volume) {
  audioSource->volume = volume;
}

void AutoFillAmountSlider::WhenEnabled() {
  Show();
  scrollbar->OnValueChanged.Add(this, &AutoFillAmountSlider::Show);
}

void AutoFillAmountSlider::WhenDisabled() {
  if (scrollbar) scrollbar->OnValueChanged.Remove(this, &AutoFillAmountSlider::Show);
}

void AutoFillAmountSlider::Show() {
  // With minValue 10, maxValue 2 and the scrollbar at 0.25, this is 50 and the label reads 60.
  const std::int64_t above = engine::ToInteger<int>(scrollbar->Value() * 100 * maxValue);
  text->text = std::to_string(minValue + above);
}

void ScrollChildHandler::ScrollbarChildMove(int childNumber) {
  const auto last = static_cast<float>(objectsHolder->Children().size()) - 1;
  // Of five children, number 1 goes to 0.25. A single child or none gives 0 instead of a division
  // by zero.
  scrollbar->SetValue(last > 0 ? static_cast<float>(childNumber) / last : 0);
}

void ScrollRectVerticalScroller::ScrollToBottom() {
  StopRoutines();
  StartRoutine(Glide());
}

engine::Routine ScrollRectVerticalScroller::Glide() {
  constexpr float kNear = 0.01f;
  for (float there = 0; there < timeLag;) {
    auto& view = Beside<engine::ScrollView>(*this);
    const auto seconds = static_cast<float>(engine::Clock::Delta());
    const float position = view.VerticalPosition();
    // Time counts only near the bottom and starts again from 0 when the position rises above
    // kNear, as when content is added.
    there = position <= kNear ? there + seconds : 0;
    view.SetVerticalPosition(engine::Lerp(position, 0, lerpSpeed * seconds));
    co_await engine::NextFrame();
  }
}

}  // namespace zevrin::ui::widgets
