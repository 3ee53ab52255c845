#pragma once
#include <memory>
#include <vector>

#include "engine/scene/Event.h"
#include "quellin/bindings/Binding.h"

namespace quellin::bindings {

/// The levels of detail of a networked object. The server chooses at which one an object travels to
/// this client.
class ToolkitArchetype {
 public:
  std::vector<float> lodLevels;  // from which distance on each counts, the nearest first
  /// The schema has an archetype for the template: levels of detail are in use.
  bool generatesArchetypeDefinition = false;

  engine::Event<int> OnLODChanged;
  /// While the event is raised this is still the level before.
  int LastObservedLodLevel() const { return lastObservedLodLevel_; }
  void SetObservedLodLevel(int level);

  /// A level twice as far off as the last one.
  void AddLODLevel();
  /// Makes sure that there is a first level, and works out whether the schema needs an archetype.
  void UpdateBoundVariables(const std::vector<std::unique_ptr<Binding>>& bindings);

 private:
  int lastObservedLodLevel_ = 0;
};
BOOST_DESCRIBE_STRUCT(ToolkitArchetype, (), (lodLevels, generatesArchetypeDefinition, OnLODChanged))

}  // namespace quellin::bindings
