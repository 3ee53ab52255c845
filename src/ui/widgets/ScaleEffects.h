#pragma once
#include "engine/ui/PointerEvent.h"
#include "ui/Animations.h"

namespace zevrin::ui::widgets {

/// Scales its object in and out. Each way takes over from the other where that has got to.
class ScriptableScaleBehaviour : public engine::Component {
 public:
  engine::Ref<ScaleAnimationSettings> enterAnimationSettings, exitAnimationSettings;

  virtual void StartEnterAnimation() { Turn(true); }
  virtual void StartExitAnimation() { Turn(false); }
  bool IsEntered() const { return isEntered_; }

 private:
  void Turn(bool enters);
  ScaleAnimation& AddAnimation(engine::Ref<ScaleAnimationSettings> settings);

  engine::Ref<ScaleAnimation> enterAnimation_, exitAnimation_;
  bool isEntered_ = false;
};
BOOST_DESCRIBE_STRUCT(ScriptableScaleBehaviour, (),
                      (enterAnimationSettings, exitAnimationSettings, StartEnterAnimation,
                       StartExitAnimation))

/// Does so for the button on its object: in when the pointer comes and the button can be used, out
/// when it leaves or clicks.
class PointerEnterExitEffect : public ScriptableScaleBehaviour, public engine::HoverHandler {
 public:
  void StartEnterAnimation() override;
  void StartExitAnimation() override;

  void OnPointerEnter(const engine::PointerEvent&) override { StartEnterAnimation(); }
  void OnPointerExit(const engine::PointerEvent&) override { StartExitAnimation(); }

 protected:
  void WhenCreated() override;

 private:
  void WhenClicked();
};
BOOST_DESCRIBE_STRUCT(PointerEnterExitEffect, (ScriptableScaleBehaviour), ())

}  // namespace zevrin::ui::widgets
