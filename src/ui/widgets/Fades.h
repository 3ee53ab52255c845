#pragma once
#include <string>

#include "engine/ui/CanvasGroup.h"

namespace zevrin::ui::widgets {

/// Fades the graphic on its object in whenever it is enabled, and out when it is told to.
class FadeInOnEnable : public engine::Component {
 public:
  float duration = 1;  // seconds
  float durationStay = 1;
  float durationOut = 1;

  /// Activates its object, and after a stay fades it out and deactivates it.
  void FadeInAndOut();
  virtual void FadeOut();
  /// The object is deactivated after `durationOut`.
  void FadeOutAndDisable();
  void Disable();
  virtual void SetAlpha(float f);

 protected:
  void WhenEnabled() override;
};
BOOST_DESCRIBE_STRUCT(FadeInOnEnable, (),
                      (duration, durationStay, durationOut, FadeInAndOut, FadeOut,
                       FadeOutAndDisable, Disable, SetAlpha))

/// The same for the graphic and the canvas group on its object, either of which may be missing.
/// Both ways take `duration`.
class FadeInOnEnableCanvas : public FadeInOnEnable {
 public:
  engine::Event<> onFinished;  // not for a fade that another one has replaced
  bool fadeOut = false;        // when it is enabled it fades out instead

  /// Like FadeInAndOut(), but the object stays active.
  void FadeInAndFadeOut();
  void FadeOut() override { StartFade(1, 0); }
  void SetAlpha(float f) override;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override { SetAlpha(1); }

 private:
  void StartFade(float from, float to);
  engine::Routine Fade(float from, float to);
};
BOOST_DESCRIBE_STRUCT(FadeInOnEnableCanvas, (FadeInOnEnable),
                      (onFinished, fadeOut, FadeInAndFadeOut))

/// Dims a canvas group, for instance while something is typed into a field.
class CanvasGroupAlphaHandler : public engine::Component {
 public:
  engine::Ref<engine::CanvasGroup> canvasGroup;
  float alphaToggleValueFrom = 1;
  float alphaToggleValueTo = 0.4f;

  void SetAlpha() { canvasGroup->alpha = alphaToggleValueTo; }
  void ResetAlpha() { canvasGroup->alpha = alphaToggleValueFrom; }
  void SetBoolAlpha(bool dimmed) { dimmed ? SetAlpha() : ResetAlpha(); }
  void OnValueChange(const std::string& text) { SetBoolAlpha(!text.empty()); }
};
BOOST_DESCRIBE_STRUCT(CanvasGroupAlphaHandler, (),
                      (canvasGroup, alphaToggleValueFrom, alphaToggleValueTo, SetAlpha, ResetAlpha,
                       SetBoolAlpha, OnValueChange))

}  // namespace zevrin::ui::widgets
