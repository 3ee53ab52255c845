#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/view/Renderer.h"

namespace zevrin::world::venues {

/// Bobs, and circles the place where its parent was at first.
class MoverUpDownRotate : public engine::Component {
 public:
  float MoveSpeed = 5;  // radians of the wave a second
  float MoveHeight = 0.5f;
  float rotateSpeed = 20;  // degrees a second
  bool isUp = false;       // about its own up axis, not the world's
  bool isLocal = false;    // spins in place
  bool dir = false;        // clockwise, seen from above
  bool IsRandom = false;   // draws the first three from these ranges
  float RandMinMoveSpeed = 0, RandMaxMoveSpeed = 0;
  float RandMinMoveHeight = 0, RandMaxMoveHeight = 0;
  float RandMinRotateSpeed = 0, RandMaxRotateSpeed = 0;

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector3 pos, posUp;  // the centre in the world; its first place below the parent
  float direction = 1;
};
BOOST_DESCRIBE_STRUCT(MoverUpDownRotate, (),
                      (MoveSpeed, MoveHeight, rotateSpeed, isUp, isLocal, dir, IsRandom,
                       RandMinMoveSpeed, RandMaxMoveSpeed, RandMinMoveHeight, RandMaxMoveHeight,
                       RandMinRotateSpeed, RandMaxRotateSpeed))

/// A running text: scrolls its texture sideways, in step with all others of its speed.
class TextOffsetGoing : public engine::Component {
 public:
  float scrollSpeed = 0.5f;  // textures a second

 protected:
  void WhenStarted() override { renderer_ = Owner().Get<engine::Renderer>(); }
  void EachFrame() override;

 private:
  engine::Ref<engine::Renderer> renderer_;
};
BOOST_DESCRIBE_STRUCT(TextOffsetGoing, (), (scrollSpeed))

}  // namespace zevrin::world::venues
