#pragma once
#include <boost/describe/class.hpp>

#include "engine/ui/PointerEvent.h"

namespace engine {

/// While one is enabled, objects are told what the mouse and fingers do to them, before anybody's
/// frame step. Several do no more than one. Which object is selected doesn't depend on it.
class EventSystem : public Component {
 public:
  float scrollDeltaPerTick = 1;  // what handlers are told for a notch of the wheel

  static SceneObject* Selected();
  /// None ends the selection.
  static void Select(SceneObject* object);
  /// Whether he has clicked on it.
  static bool IsSelectedByPress();

  /// Whether a mouse or finger is over something on a canvas.
  static bool IsPointerOver(int pointer = PointerEvent::kMouse);
  /// Whether he has pressed anywhere within the last second, so that he may go on with it.
  static bool IsPressing();
  /// What one is doing now; none for a finger that isn't there.
  static const PointerEvent* Find(int pointer);

 protected:
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(EventSystem, (), (scrollDeltaPerTick))

}  // namespace engine
