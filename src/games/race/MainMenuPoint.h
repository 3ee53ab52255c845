#pragma once
#include "engine/math/Color.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Collider2D.h"

namespace zevrin::games::race {

/// An entry of the race menu. Its object has an image and a Collider2D.
class SkrUIElementsHolder : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> _playButton;
  engine::Ref<engine::SceneObject> _comingSoonImage;  // switched on while it can't be played

  engine::Ref<engine::SceneObject> GetPlayButton() const { return _playButton; }
  engine::Ref<engine::SceneObject> GetComingSoon() const { return _comingSoonImage; }
};
BOOST_DESCRIBE_STRUCT(SkrUIElementsHolder, (), (_playButton, _comingSoonImage))

/// Beside a 2D trigger: the entry that is in it grows and, if it can be played, offers that.
class DetectMainMenuPoint : public engine::Component, public engine::Trigger2DListener {
 public:
  engine::Color greenColor;                         // of an entry that is in it
  engine::Color whiteColor = engine::Color::white;  // of one that has left
  float deltaSize = 1.27f;

  void WhenTriggerEntered(engine::Ref<engine::Collider2D> other) override;
  void WhenTriggerLeft(engine::Ref<engine::Collider2D> other) override;

 private:
  void Show(engine::SceneObject& entry, bool chosen) const;
};
BOOST_DESCRIBE_STRUCT(DetectMainMenuPoint, (), (greenColor, whiteColor, deltaSize))

}  // namespace zevrin::games::race
