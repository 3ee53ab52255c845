#pragma once
#include "engine/scene/Asset.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SharedWatcher.h"

namespace zevrin::world::props {

/// Goes along from scene to scene with the settings that it names.
class PersistentSOContainer : public engine::Component {
 public:
  std::vector<engine::Ref<engine::Asset>> persistentScriptableObjects;

 protected:
  void WhenCreated() override { Owner().KeepAcrossScenes(); }
};
BOOST_DESCRIBE_STRUCT(PersistentSOContainer, (), (persistentScriptableObjects))

/// For the `conditions` of a SharedIntWatcher.
class IntGreaterThanCondition : public engine::Condition<int> {
 public:
  int compareValue = 0;

  bool Call(int value) const override { return value > compareValue; }
};
BOOST_DESCRIBE_STRUCT(IntGreaterThanCondition, (), (compareValue, Call))

/// Something for an event to do: a line in the log, with what the event says.
class AtomActionLog : public engine::Asset {
 public:
  std::string logMessage;

  void Do(const engine::Value& argument = {}) const;
};
BOOST_DESCRIBE_STRUCT(AtomActionLog, (), (logMessage))

}  // namespace zevrin::world::props
