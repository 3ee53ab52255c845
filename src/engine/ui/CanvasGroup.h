#pragma once
#include <boost/describe/class.hpp>

#include "engine/scene/Component.h"

namespace engine {

/// Fades and switches all of a canvas that is on its object and below.
class CanvasGroup : public Component {
 public:
  float alpha = 1;
  bool interactable = true;
  bool blocksRaycasts = true;  // otherwise the pointer goes through

  /// All three: seen and usable, or neither.
  void Show(bool shown) {
    alpha = shown ? 1 : 0;
    interactable = blocksRaycasts = shown;
  }
};
BOOST_DESCRIBE_STRUCT(CanvasGroup, (), (alpha, interactable, blocksRaycasts, Show))

}  // namespace engine
