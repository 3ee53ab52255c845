#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/math/AnimationCurve.h"
#include "engine/scene/Asset.h"
#include "engine/ui/Image.h"

namespace zevrin::ui {

/// Which pictures of a slide show go with a scene, in order.
class ScriptableSceneSlideIndexes : public engine::Asset {
 public:
  std::string sceneName;
  std::vector<int> slideIndexes;
};
BOOST_DESCRIBE_STRUCT(ScriptableSceneSlideIndexes, (), (sceneName, slideIndexes))

/// Shows pictures in turn, each fading into the next, from the first whenever it is enabled.
class LoadingSlidesAnimation : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Image>> slides;
  float transitionTime = 1;
  float delay = 6;  // seconds that a picture stays
  engine::AnimationCurve transitionCurve = engine::AnimationCurve::Linear();
  engine::Ref<ScriptableSceneSlideIndexes> defaultObject;

  void SetSlides(engine::Ref<ScriptableSceneSlideIndexes> sceneSlides);
  void SetSlidesDefault() { SetSlides(defaultObject); }

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  engine::Image& Slide(std::size_t place) const;
  void ShowNext();
  engine::Routine FadeIn(engine::Ref<engine::Image> picture);
  engine::Routine FadeOut(engine::Ref<engine::Image> picture);
  engine::Color Blend(const engine::Color& from, const engine::Color& to, float seconds) const;

  bool created_ = false;
  std::vector<int> slideIndexes_;
  std::size_t currentSlideIndex_ = 0, nextSlideIndex_ = 1;  // in the list above
  float timer_ = 0;
  bool isTransitioning_ = false;
};
BOOST_DESCRIBE_STRUCT(LoadingSlidesAnimation, (),
                      (slides, transitionTime, delay, transitionCurve, defaultObject, SetSlides,
                       SetSlidesDefault))

}  // namespace zevrin::ui
