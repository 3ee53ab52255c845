#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/Types.h"

namespace zevrin::world::props {

/// One move of a chess puzzle. Each switches off the one before it and activates the next.
class ChessController : public engine::Component {
 public:
  engine::Ref<engine::Transform> figure;
  engine::Ref<engine::Transform> Xfigure;  // that it takes, if any
  engine::Ref<engine::Transform> endPoint;
  engine::Ref<engine::SceneObject> nextTrigger, stepToTrigger;
  engine::Event<> onEnd;

  void Move();
  void ScaleFigureBigger();
  void ScaleFigureReturn();
  void DisableCollider();
};
BOOST_DESCRIBE_STRUCT(ChessController, (),
                      (figure, Xfigure, endPoint, nextTrigger, stepToTrigger, onEnd, Move,
                       ScaleFigureBigger, ScaleFigureReturn, DisableCollider))

/// The end of the puzzle: its children, the pieces, fly into a heap and make way for a platform.
class ChessCollapse : public engine::Component {
 public:
  engine::Ref<engine::Transform> center, platform, platformPawn;
  engine::Ref<engine::SceneObject> quadBoard, letters;

  void Collapse() { StartRoutine(Fly()); }

 private:
  engine::Routine Fly();
  void RaisePlatform();
};
BOOST_DESCRIBE_STRUCT(ChessCollapse, (),
                      (center, platform, platformPawn, quadBoard, letters, Collapse))

}  // namespace zevrin::world::props
