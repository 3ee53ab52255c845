#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "world/OneForTheRun.h"

namespace zevrin::world::props {

/// Counts points across scenes, and shows an end screen at the tenth. That of a later scene hands
/// its points to the first one, and its signs, too, if the first has left its own behind.
class GameManager : public OneForTheRun<GameManager> {
 public:
  engine::Ref<engine::Label> textScore;
  engine::Ref<engine::Image> barScore;
  engine::Ref<engine::SceneObject> endScreen;

  int GlobalScore() const { return globalScore_; }
  void SetGlobalScore(int score);
  void AddScore() { First().SetGlobalScore(First().globalScore_ + 1); }

 protected:
  void WhenCreated() override;

 private:
  GameManager& First() { return Instance ? *Instance : *this; }
  void Show() const;

  int globalScore_ = 0;
};
BOOST_DESCRIBE_STRUCT(GameManager, (), (textScore, barScore, endScreen, AddScore))

}  // namespace zevrin::world::props
