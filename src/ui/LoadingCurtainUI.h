#pragma once
#include <boost/describe/class.hpp>

#include "engine/math/AnimationCurve.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/LoadingSlidesAnimation.h"

namespace zevrin::ui {

/// Covers the screen while a scene loads. The bar runs towards each new value instead of jumping
/// there. The scene wires it to the loader.
class LoadingCurtainUI : public engine::Component {
 public:
  /// The first that was created.
  static engine::Ref<LoadingCurtainUI> Instance;

  std::vector<engine::Ref<ScriptableSceneSlideIndexes>> sceneIndexesObjects;
  engine::Ref<engine::Image> progressFillImage;
  engine::Ref<engine::Label> progressText;
  engine::Ref<engine::Label> processText;
  engine::Ref<engine::Transform> uiCanvas;  // what is shown and hidden
  engine::Ref<engine::Transform> pcInputGroup;
  engine::Ref<engine::Transform> mobileInputGroup;
  engine::Ref<LoadingSlidesAnimation> loadingSlidesAnimation;
  engine::AnimationCurve fillCurve = engine::AnimationCurve::Linear();
  float timePerPercent = 0.1f;  // seconds; also how long the full bar stays

  void SetActive(bool isActive);
  void SetProgress(float progress);  // 0 to 1
  void SetProcessText(std::string text);
  void FinishLoading();

  void ResetProgressBar() { ShowProgress(0); }
  void TestAnimationToQuater() { TestAnimation(0.25f); }
  void TestAnimationToHalf() { TestAnimation(0.5f); }
  void TestAnimationToFull() { TestAnimation(1); }
  void TestAnimation(float value);

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;

 private:
  void ShowProgress(float progress);
  engine::Routine Fill();
  engine::Routine Finish();

  float desiredFillAmount_ = 0;
  engine::RunningRoutine fill_, finish_;
};
BOOST_DESCRIBE_STRUCT(LoadingCurtainUI, (),
                      (sceneIndexesObjects, progressFillImage, progressText, processText, uiCanvas,
                       pcInputGroup, mobileInputGroup, loadingSlidesAnimation, fillCurve,
                       timePerPercent, SetActive, SetProgress, SetProcessText, FinishLoading,
                       ResetProgressBar, TestAnimationToQuater, TestAnimationToHalf,
                       TestAnimationToFull, TestAnimation))

/// Takes what a loader says where there is no curtain.
class LoadingCurtainCallHelper : public engine::Component {
 public:
  void ShowCurtain(bool) {}
  void SetProgress(float) {}
  void SetProcessText(std::string) {}
};
BOOST_DESCRIBE_STRUCT(LoadingCurtainCallHelper, (), (ShowCurtain, SetProgress, SetProcessText))

}  // namespace zevrin::ui
