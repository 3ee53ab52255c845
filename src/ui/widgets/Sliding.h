#pragma once
#include "engine/media/AudioSource.h"
#include "engine/ui/Label.h"
#include "engine/ui/Slider.h"

// What follows or moves sliders, scrollbars and scroll views.

namespace zevrin::ui::widgets {

/// Makes the slider on its object the volume of a sound.
class AudioSourceSliderUI : public engine::Component {
 public:
  engine::Ref<engine::AudioSource> audioSource;

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void SetVolume(float volume);

  engine::Ref<engine::Slider> slider_;
};
BOOST_DESCRIBE_STRUCT(AudioSourceSliderUI, (), (audioSource))

/// Shows where a scrollbar stands: `minValue` and so many whole percent of `maxValue`.
class AutoFillAmountSlider : public engine::Component {
 public:
  engine::Ref<engine::Scrollbar> scrollbar;
  engine::Ref<engine::Label> text;
  int minValue = 0;
  float maxValue = 1;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Show();
};
BOOST_DESCRIBE_STRUCT(AutoFillAmountSlider, (), (scrollbar, text, minValue, maxValue))

/// Moves a scrollbar to one of the children of an object: to 0 for the first, to 1 for the last.
class ScrollChildHandler : public engine::Component {
 public:
  engine::Ref<engine::Scrollbar> scrollbar;
  engine::Ref<engine::Transform> objectsHolder;

  void ScrollbarChildMove(int childNumber);
};
BOOST_DESCRIBE_STRUCT(ScrollChildHandler, (), (scrollbar, objectsHolder, ScrollbarChildMove))

/// Lets the scroll view on its object glide to its bottom, also while that moves on.
class ScrollRectVerticalScroller : public engine::Component {
 public:
  float lerpSpeed = 10;
  float timeLag = 0.1f;  // seconds that it must have been there before it lets go

  void ScrollToBottom();

 private:
  engine::Routine Glide();
};
BOOST_DESCRIBE_STRUCT(ScrollRectVerticalScroller, (), (lerpSpeed, timeLag, ScrollToBottom))

}  // namespace zevrin::ui::widgets
