/*
 * Turns the colliders around the component's object into named entries and into text for the
 * assistant. FindObjectsAround runs the whole path: it queries the physics, lets Observe refill
 * the two maps, then has Report write them out. ObservedObject and InspectObjectByName look names
 * up in those maps, so they find nothing before a first look around, and an entry may outlive the
 * thing it refers to.
 */
#include "assistant/world/AwarenessBehaviour.h"

#include "engine/core/Console.h"
#include "engine/math/Scalar.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"

namespace zevrin::assistant::world {

using namespace engine;

namespace {

std::string Short(const Vector3& v) {
  return Format("({0:F1}, {1:F1}, {2:F1})", v.x, v.y, v.z);
}

std::string PlaceOf(const Transform& thing) {
  return " pos:" + Short(thing.Position()) + ", rot:" + Short(thing.Angles()) + "\n";
}

/// Nothing for an empty list.
std::string Listed(const std::string& heading, const std::vector<std::string>& entries) {
  return entries.empty() ? "" : heading + "\n - " + Join(entries, "\n - ") + "\n";
}

/// Enters a thing once, under the name of its object and, if that is taken, that object's number.
template <class T>
void Enter(OrderedMap<std::string, Ref<T>>& observed, T& thing, const SceneObject& object,
           const char* kind, const Collider& seen) {
  // emplace leaves an existing entry alone, so this one call both inserts and looks up. If the
  // entry is this very thing, it went in just now or came earlier through another of its
  // colliders.
  if (observed.emplace(object.name, &thing).first->second.Get() == &thing) return;
  // A second "Chair" whose slot is 42 goes in as "Chair_42". When another of its colliders turns
  // up, that name is taken and it ends here, so the warning is not repeated within one look
  // around.
  if (!observed.emplace(object.name + "_" + ToText(object.Id().slot), &thing).second) return;
  LogWarning(
      Format("[AwarenessBehaviour] Duplicate {0} name detected from {1}: {2}. Appending "
             "hash to make it unique.",
             kind, seen.Describe(), object.name));
}

}  // namespace

void ObjectDescription::AddTag(const std::string& tag) {
  if (std::ranges::count(tags, tag) == 0) tags.push_back(tag);
}

std::string AwarenessBehaviour::FindObjectsAround() {
  onFindObjects.Raise();
  const auto colliders =
      Physics::OverlapSphere(GetTransform().Position(), radiusOfInterest, {awarenessLayerMask});
  // Comes before the event and the report, so that listeners and text both work from this look
  // around and not from the last.
  Observe(colliders);
  onObjectsFound.Raise({colliders.begin(), colliders.end()});
  const std::string report = Report();
  LogInfo(Format("[AwarenessBehaviour] Found {0} objects and {1} players:\n{2}",
                 observedObjects.size(), observedPlayers.size(), report));
  return report;
}

// Each collider goes one of three ways: without a description it may belong to a player, with the
// scene tag it may describe the place, otherwise it is an observed object. The description has to
// sit on the collider's own object; parents are not searched.
void AwarenessBehaviour::Observe(const std::vector<Collider*>& colliders) {
  observedObjects.clear();
  observedPlayers.clear();
  // Starts from the present text, so the last description stays when no scene object is within
  // reach.
  std::string place = sceneDescription;
  float nearest = std::numeric_limits<float>::max();
  for (const Collider* collider : colliders) {
    SceneObject& object = collider->Owner();
    auto* description = object.Get<ObjectDescription>();
    if (!description) {
      // A player's collider may sit deep in its hierarchy. Judging and entering the root makes
      // many colliders one player.
      SceneObject& root = object.GetTransform().Root().Owner();
      if (root.tag == "Player") Enter(observedPlayers, root, root, "player", *collider);
    } else if (object.tag != sceneDescriptionTag) {
      Enter(observedObjects, *description, object, "object", *collider);
    } else if (const float away =
                   Distance(object.GetTransform().Position(), GetTransform().Position());
               away < nearest) {
      nearest = away;
      place = description->fullDescription;
    }
  }
  // exchange stores the new text and hands back the old one, so the log speaks only of a change.
  if (std::exchange(sceneDescription, place) == place) return;
  LogInfo("[AwarenessBehaviour] Updated scene description from nearby object: " + place);
}

// Follows the references in the maps without asking whether they are still there, unlike
// ObservedObject, so it belongs right after Observe.
std::string AwarenessBehaviour::Report() const {
  std::string text =
      Format(Culture::Current(), "My position is {0} and I see the following within {1} meters:\n",
             Short(GetTransform().Position()), radiusOfInterest);
  int number = 0;
  for (const auto& [name, thing] : observedObjects) {
    text += Format("{0}) '{1}'\n", ++number, name);
    const Transform& place = thing->GetTransform();
    // PlaceOf ends its line, but WayTo does so only when it tells a height; otherwise the brief
    // description follows on the same line.
    text += withPositionsAndRotations ? PlaceOf(place) : WayTo(place);
    text += "brief description: " + thing->briefDescription + "\n";
    if (!thing->stateDescription.empty()) text += ", State: " + thing->stateDescription + "\n";
    if (!thing->tags.empty()) text += ", tags: " + Join(thing->tags, ", ") + "\n";
  }
  text += "\nObserved players:\n";
  number = 0;
  for (const auto& [name, player] : observedPlayers) {
    text += Format("{0}) '{1}'\n", ++number, name);
    if (withPositionsAndRotations) text += PlaceOf(player->GetTransform());
  }
  return observedPlayers.empty() ? text + "None\n" : text;
}

// Distance and angle are measured on the level, and height is told apart, signed, only beyond one
// meter. Facing along z, a way of (3, 0.5, 4) has length 5 and an angle of about 36.9, which
// rounds to the nearest five: "5.0m, 35deg, ".
std::string AwarenessBehaviour::WayTo(const Transform& other) const {
  const Vector3 way = other.Position() - GetTransform().Position();
  const Vector3 level{way.x, 0, way.z};
  const float angle = 5 * Round(Angle(GetTransform().Forward(), level) / 5);
  const auto& culture = Culture::Current();
  return Format(culture, "{0:F1}m, {1:F0}deg, ", Length(level), angle) +
         (std::abs(way.y) > 1 ? Format(culture, "{0:F1}m height difference\n", way.y) : "");
}

SceneObject* AwarenessBehaviour::ObservedObject(const std::string& name) const {
  const auto found = observedObjects.find(name);
  return found != observedObjects.end() && found->second ? &found->second->Owner() : nullptr;
}

std::string AwarenessBehaviour::InspectObjectByName(const std::string& name) {
  if (!observedObjects.contains(name)) {
    return "No object named " + name + " found. Call FindObjectsAround() first.";
  }
  // The name can still be in the map when its description has gone, hence the second answer.
  const auto description = observedObjects.at(name);
  return description ? InspectObject(description) : "No description available for " + name + "\n";
}

// The event comes before any text is read, so a listener can still bring the state up to date. The
// reference must not be empty, as it is followed at once.
std::string AwarenessBehaviour::InspectObject(Ref<ObjectDescription> description) {
  onInspectObject.Raise(&description->Owner());
  const ObjectDescription& thing = *description;
  std::string text = "Inspecting " + thing.Owner().name + ":\n" + thing.fullDescription + "\n";
  if (!thing.stateDescription.empty()) text += "Current state:\n" + thing.stateDescription + "\n";
  std::vector<std::string> connected;
  for (const auto& object : thing.connectedObjects) {
    if (object) connected.push_back(object->name);
  }
  return text + Listed("Connected objects:", connected) + Listed("Tags:", thing.tags) +
         Listed("Affordances:", thing.affordances);
}

}  // namespace zevrin::assistant::world
