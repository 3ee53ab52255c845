#pragma once
#include <string>
#include <vector>

#include "player/interaction/InteractionManager.h"

// Tools with which the assistant changes the world.

namespace zevrin::assistant::world {

/// Uses things that the AwarenessBehaviour beside it has seen.
class InteractorBehaviour : public engine::Component {
 public:
  /// Who counts as having used them. None: the one on its object.
  engine::Ref<player::interaction::InteractionManager> interactionManager;

  std::string InteractWithObject(const std::string& objectName);

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(InteractorBehaviour, (), (interactionManager))

/// Puts copies of templates where its object is.
class BuilderBehaviour : public engine::Component {
 public:
  std::vector<engine::Ref<engine::SceneObject>> templates;

  /// Tells what came of it.
  std::string Build(const std::string& templateName);
};
BOOST_DESCRIBE_STRUCT(BuilderBehaviour, (), (templates))

}  // namespace zevrin::assistant::world
