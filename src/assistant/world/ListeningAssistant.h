#pragma once
#include "assistant/ZevAIBehaviour.h"

namespace zevrin::assistant::world {

/// An assistant who listens to those who talk in a space, and answers aloud. What he hears goes to
/// the program's AssistantServer alone: a space has him only as the program lends him, and is told
/// nothing of it.
class ListeningAssistant : public ZevAIBehaviour {
 protected:
  void WhenEnabled() override;
  void WhenStarted() override;
  void WhenDestroyed() override;

 private:
  void Listen();
  engine::Routine KeepWriting();

  engine::Ref<engine::SceneObject> ears_;
  engine::RunningRoutine writing_;
};
BOOST_DESCRIBE_STRUCT(ListeningAssistant, (ZevAIBehaviour), ())

}  // namespace zevrin::assistant::world
