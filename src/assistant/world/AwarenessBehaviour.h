#pragma once
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::assistant::world {

/// Lets the assistant notice its object, which needs a collider, and tells it what that is.
class ObjectDescription : public engine::Component {
 public:
  std::string briefDescription;  // a line, for a look around
  std::string fullDescription;   // for a closer look
  std::string stateDescription;
  std::vector<std::string> tags;
  std::vector<std::string> affordances;  // what can be done with it
  std::vector<engine::Ref<engine::SceneObject>> connectedObjects;

  void AddTag(const std::string& tag);
  void RemoveTag(const std::string& tag) { std::erase(tags, tag); }
  void SetStateDescription(const std::string& description) { stateDescription = description; }
};
BOOST_DESCRIBE_STRUCT(ObjectDescription, (),
                      (briefDescription, fullDescription, stateDescription, tags, affordances,
                       connectedObjects))

/// The assistant's eyes, where its object is. Its tools answer in words for the assistant; all that
/// goes by a name knows only what the last look around has found.
class AwarenessBehaviour : public engine::Component {
 public:
  engine::Event<> onFindObjects;  // before it looks
  engine::Event<std::vector<engine::Ref<engine::Collider>>> onObjectsFound;
  engine::Event<engine::SceneObject*> onInspectObject;

  float radiusOfInterest = 10;
  engine::LayerMask awarenessLayerMask = engine::LayerMask::all;
  bool withPositionsAndRotations = false;  // in place of distances and directions
  std::string sceneDescription = "A virtual environment.";
  /// An object with this tag describes the whole place. The nearest one counts.
  std::string sceneDescriptionTag = "SceneDescription";

  // By name; namesakes get a number behind it.
  engine::OrderedMap<std::string, engine::Ref<ObjectDescription>> observedObjects;
  engine::OrderedMap<std::string, engine::Ref<engine::SceneObject>> observedPlayers;

  std::string FindObjectsAround();
  std::string GetSceneDescription() const { return sceneDescription; }
  std::string InspectObjectByName(const std::string& name);
  std::string InspectObject(engine::Ref<ObjectDescription> description);

  /// None if there was none of that name, or it has gone since.
  engine::SceneObject* ObservedObject(const std::string& name) const;

 private:
  void Observe(const std::vector<engine::Collider*>& colliders);
  std::string Report() const;
  std::string WayTo(const engine::Transform& other) const;
};
BOOST_DESCRIBE_STRUCT(AwarenessBehaviour, (),
                      (onFindObjects, onObjectsFound, onInspectObject, radiusOfInterest,
                       awarenessLayerMask, withPositionsAndRotations, sceneDescription,
                       sceneDescriptionTag, FindObjectsAround, GetSceneDescription, InspectObject))

}  // namespace zevrin::assistant::world
