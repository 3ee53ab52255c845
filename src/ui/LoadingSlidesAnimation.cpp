/*
 * Runs an endless slide show over the pictures that a list of indexes picks. EachFrame counts the
 * delay and calls ShowNext, which starts both fades side by side; the count rests until FadeIn
 * clears isTransitioning_. SetSlides changes the list and, on an active component, starts over
 * through WhenEnabled.
 */
#include "ui/LoadingSlidesAnimation.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui {

using engine::Color;
using engine::Image;
using engine::Ref;

namespace {

constexpr Color kUnseen{0, 0, 0, 0};

}  // namespace

void LoadingSlidesAnimation::SetSlides(Ref<ScriptableSceneSlideIndexes> sceneSlides) {
  // A list given before creation would be lost anyway, since WhenCreated puts the default in its
  // place.
  if (!created_) {
    return engine::LogWarning(
        "[LoadingSlidesAnimation] _slideIndexes was null! GameObject inactive?", this);
  }
  slideIndexes_ = sceneSlides->slideIndexes;
  if (IsActiveAndEnabled()) WhenEnabled();  // the old places mean nothing in the new row
}

void LoadingSlidesAnimation::WhenCreated() {
  // Must be set first: SetSlidesDefault ends in SetSlides, which refuses until then.
  created_ = true;
  SetSlidesDefault();
}

// Looks up twice: with slideIndexes_ {4, 0}, place 1 means slides[0]. A place or index outside its
// list throws std::out_of_range.
Image& LoadingSlidesAnimation::Slide(std::size_t place) const {
  return *slides.at(static_cast<std::size_t>(slideIndexes_.at(place)));
}

void LoadingSlidesAnimation::WhenEnabled() {
  // Fades still under way would go on changing colours and hiding pictures after the reset.
  StopRoutines();
  timer_ = 0;
  isTransitioning_ = false;
  currentSlideIndex_ = 0;
  nextSlideIndex_ = 1;
  for (const auto& slide : slides) {
    slide->Owner().SetActive(false);
    slide->color = Color::white;  // fading out has left it black
  }
  if (!slideIndexes_.empty()) Slide(0).Owner().SetActive(true);
}

void LoadingSlidesAnimation::EachFrame() {
  // With fewer than two pictures there is no next one, and ShowNext relies on a list that isn't
  // empty for its remainder.
  if (isTransitioning_ || slideIndexes_.size() < 2) return;
  timer_ += static_cast<float>(engine::Clock::Delta());
  if (timer_ < delay) return;
  timer_ = 0;
  ShowNext();
}

void LoadingSlidesAnimation::ShowNext() {
  isTransitioning_ = true;
  StartRoutine(FadeOut(&Slide(currentSlideIndex_)));
  StartRoutine(FadeIn(&Slide(nextSlideIndex_)));
  currentSlideIndex_ = nextSlideIndex_;
  nextSlideIndex_ = (nextSlideIndex_ + 1) % slideIndexes_.size();
}

Color LoadingSlidesAnimation::Blend(const Color& from, const Color& to, float seconds) const {
  return engine::Lerp(from, to, transitionCurve.Evaluate(seconds / transitionTime));
}

engine::Routine LoadingSlidesAnimation::FadeIn(Ref<Image> picture) {
  picture->color = kUnseen;
  picture->Owner().SetActive(true);
  for (float seconds = 0; seconds < transitionTime;) {
    // Adding the time before blending makes the last step reach the end of the curve or pass it.
    seconds += static_cast<float>(engine::Clock::Delta());
    picture->color = Blend(kUnseen, Color::white, seconds);
    co_await engine::NextFrame();
  }
  isTransitioning_ = false;
}

engine::Routine LoadingSlidesAnimation::FadeOut(Ref<Image> picture) {
  picture->color = Color::white;
  for (float seconds = 0; seconds < transitionTime;) {
    seconds += static_cast<float>(engine::Clock::Delta());
    picture->color = Blend(Color::white, kUnseen, seconds);
    co_await engine::NextFrame();
  }
  picture->color.a = 0;
  picture->Owner().SetActive(false);
}

}  // namespace zevrin::ui
