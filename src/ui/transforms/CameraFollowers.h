#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/Canvas.h"

namespace zevrin::ui::transforms {

/// Gives the canvas of its object the main camera whenever it has none that is on.
class CanvasCameraSetter : public engine::Component {
 public:
  /// 0: overlay, 1: before its camera, 2: in the world.
  void SetCanvasRenderMode(int n);

 protected:
  void EachFrame() override;

 private:
  engine::Canvas& canvas();

  engine::Ref<engine::Canvas> _canvas;
};
BOOST_DESCRIBE_STRUCT(CanvasCameraSetter, (), (SetCanvasRenderMode))

/// Holds the canvas of its object in the world, at one place before the canvas's camera.
class CanvasCameraWorldSpaceOffset : public engine::Component {
 public:
  engine::Vector3 canvasLocalPosition;
  engine::Vector3 canvasLocalRotation;  // degrees
  engine::Vector3 localScale{0.001f, 0.001f, 0.001f};

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  engine::Ref<engine::Canvas> canvas;
};
BOOST_DESCRIBE_STRUCT(CanvasCameraWorldSpaceOffset, (),
                      (canvasLocalPosition, canvasLocalRotation, localScale))

/// Is where the main camera is, and looks where that does.
class MainCameraFollower : public engine::Component {
 protected:
  void EachFrameLate() override;
};

}  // namespace zevrin::ui::transforms
