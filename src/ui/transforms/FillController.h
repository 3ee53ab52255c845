#pragma once
#include <boost/describe/class.hpp>

#include "engine/animation/Animator.h"

namespace zevrin::ui::transforms {

/// A gauge from 0 to 1 that moves evenly towards a target. An animator shows it, by its parameter
/// "FillAmount".
class FillController : public engine::Component {
 public:
  float targetFillAmount = 0;
  float fillStepAmount = 0.1f;
  float fillSpeed = 10;                    // a second
  engine::Ref<engine::Animator> animator;  // none: that of its object
  float fillAmount = 0;                    // to begin with

  engine::Event<> onFill;
  engine::Event<float> onProgress;  // each new amount below 1
  engine::Event<> onStart;          // it begins to grow
  engine::Event<> onStall;          // it grows no more

  float FillAmount() const { return fillAmount; }
  void SetFillAmount(float amount);
  bool InProgress() const { return _inProgress; }
  void SetInProgress(bool inProgress);

  void SetTargetFillAmount(float value) { targetFillAmount = value; }
  /// Raises the target by a step.
  void Fill() { targetFillAmount = engine::Clamp01(targetFillAmount + fillStepAmount); }

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  bool _inProgress = false;
  float prevFillAmount = 0;
};
BOOST_DESCRIBE_STRUCT(FillController, (),
                      (targetFillAmount, fillStepAmount, fillSpeed, animator, fillAmount, onFill,
                       onProgress, onStart, onStall, SetTargetFillAmount, Fill))

}  // namespace zevrin::ui::transforms
