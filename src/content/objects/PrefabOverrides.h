#pragma once
#include <typeindex>

#include "content/objects/OverrideData.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::content::objects {

/// In what the copy that the AddressablePrefab of its object makes shall differ from the template.
/// What can't be done is a line in the log, and the rest is done all the same.
class PrefabOverrides : public engine::Component {
 public:
  OverrideDataCollection overridesDataCollection;

  /// Adds objects, then removes components, then sets members.
  void ApplyOverrides(engine::SceneObject& instance) const;
  /// Whether one does so now. What the log tells then is a mistake in it.
  static bool AreApplied() { return areApplied_; }

  /// One entry with its children, but not theirs. A component that is missing is added.
  static void ApplyOverrideData(engine::SceneObject* instance, const OverridePropertyData& entry,
                                const std::string& gameObjectPath);
  /// No value for what can't be read. The name of a value of an enumeration stays a text: only the
  /// member knows what it means.
  static engine::Value DeserializeValue(const PropertyData& data, std::type_index memberType,
                                        engine::Transform* root);

 private:
  static void Apply(engine::SceneObject* instance, engine::SceneObject* object,
                    const OverridePropertyData& entry, const std::string& gameObjectPath);
  void Remove(engine::SceneObject& instance, const RemovedComponentData& removed) const;

  inline static bool areApplied_ = false;
};
BOOST_DESCRIBE_STRUCT(PrefabOverrides, (), (overridesDataCollection))

}  // namespace zevrin::content::objects
