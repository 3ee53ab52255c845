#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Transform.h"

namespace zevrin::ui::utility {

/// Keeps its object turned to a target. Without one it takes the main camera, or switches itself
/// off.
class TargetLookRotation : public engine::Component {
 public:
  engine::Ref<engine::Transform> target;
  bool findMainCamera = false;
  bool lookAway = false;
  bool useLerp = false;     // it follows softly
  float speed = 1;          // then: the share of the turn that it makes in a second
  bool lateUpdate = false;  // after all others have moved

  void ToggleLookAway() { lookAway = !lookAway; }
  void FindMainCamera();

 protected:
  void EachFrame() override;
  void EachFrameLate() override;
  /// Whether the target will do, where the main camera could be had instead.
  virtual bool HasTarget() const { return static_cast<bool>(target); }

 private:
  void Look();
};
BOOST_DESCRIBE_STRUCT(TargetLookRotation, (),
                      (target, findMainCamera, lookAway, useLerp, speed, lateUpdate, ToggleLookAway,
                       FindMainCamera))

}  // namespace zevrin::ui::utility
