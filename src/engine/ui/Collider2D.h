#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/scene/Listed.h"
#include "engine/ui/RectTransform.h"

namespace engine {

/// Makes its object's rectangle something that others can touch, as seen along the world's z axis:
/// for menus and games on an overlay. A turned one counts as the upright rectangle around it.
/// Nothing is pushed away.
class Collider2D : public Listed<Collider2D> {
 public:
  /// Once a frame it tells the Trigger2DListeners on its object who has come and gone.
  bool isTrigger = false;

  /// At this moment. One that is switched off touches nothing.
  bool IsTouching(const Collider2D& other) const;

 protected:
  void EachFrameLate() override;

 private:
  Rect Area() const;

  std::vector<Ref<Collider2D>> inside_;
};
BOOST_DESCRIBE_STRUCT(Collider2D, (), (isTrigger))

/// A collider that is switched off leaves; one that was destroyed has just gone.
class Trigger2DListener {
 public:
  virtual void WhenTriggerEntered(Ref<Collider2D> /*other*/) {}
  virtual void WhenTriggerLeft(Ref<Collider2D> /*other*/) {}

 protected:
  ~Trigger2DListener() = default;
};

}  // namespace engine
