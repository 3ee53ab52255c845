#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/math/Color.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::ui::motion {

/// Knows the players in the trigger of its object, and keeps a highlight on each. A player is what
/// has the tag "Player" on its topmost object.
class OnTriggerPlayerTracker : public engine::Component, public engine::TriggerListener {
 public:
  engine::Ref<engine::SceneObject> highlightPrefab;
  engine::Color highlightColor{0, 1, 0, 1};
  std::vector<engine::Ref<engine::Transform>> playersInTrigger;

  void WhenTriggerEntered(engine::Collider& other) override;
  void WhenTriggerLeft(engine::Collider& other) override;

 protected:
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  void Log(const engine::Collider& other, const char* what) const;
  void Highlight(std::size_t index);

  std::vector<engine::Ref<engine::SceneObject>>
      highlights_;  // in the players' order; the rest are hidden
};
BOOST_DESCRIBE_STRUCT(OnTriggerPlayerTracker, (),
                      (highlightPrefab, highlightColor, playersInTrigger))

}  // namespace zevrin::ui::motion
