/*
 * Keeps a list of points and the index of the selected one, and turns names, numbers or
 * coordinates into an object announced through onPointSelected. Going to a point or a named thing
 * first ends any following and clears gone points out of the list, so that the index and the
 * references can be used. Names that are no points, and those of players, are looked up in the
 * AwarenessBehaviour on the same object, which must have looked around before.
 */
#include "assistant/world/GalleryNavigator.h"

#include "assistant/EngineToolInfo.h"
#include "assistant/world/AwarenessBehaviour.h"
#include "engine/core/Console.h"
#include "engine/core/Guard.h"
#include "engine/text/Format.h"

namespace zevrin::assistant::world {

using namespace engine;

namespace {

// Asks for transforms because each object has one, so a tagged object is found whatever else it
// carries.
std::vector<SceneObject*> ActiveWithTag(std::string_view tag) {
  auto scenes = Scenes::All();
  scenes.push_back(Scenes::Kept());
  std::vector<SceneObject*> found;
  for (const Scene& scene : scenes) {
    for (const SceneObject* root : scene.Roots()) {
      for (const Transform* each : root->GetAllDownwards<Transform>()) {
        if (each->Owner().tag == tag) found.push_back(&each->Owner());
      }
    }
  }
  return found;
}

std::optional<float> Coordinate(const std::string& text) {
  const auto number = ParseAssistantNumber(text);
  // Written as a negated comparison so that NaN, which compares false with everything, is refused
  // too. Infinity and values such as 1e39 fail as well, since float ends near 3.4e38.
  if (!number || !(std::abs(*number) <= std::numeric_limits<float>::max())) return std::nullopt;
  return static_cast<float>(*number);
}

}  // namespace

// Walks from the back, so erasing does not shift points still to be checked. The selection keeps
// to its object: with 3 selected, losing point 1 makes it 2, while losing point 3 itself makes it
// -1.
void GalleryNavigator::DropGonePoints() {
  for (int i = static_cast<int>(galleryPoints.size()) - 1; i >= 0; --i) {
    if (galleryPoints[i]) continue;
    galleryPoints.erase(galleryPoints.begin() + i);
    if (i == selectedPointNumber) selectedPointNumber = -1;
    if (i < selectedPointNumber) --selectedPointNumber;
  }
}

void GalleryNavigator::FindAllPointsOfInterest() {
  DropGonePoints();
  for (SceneObject* point : ActiveWithTag("PointOfInterest")) {
    // Known points keep their places and new ones go to the end, so the selected index stays
    // right.
    if (std::ranges::count(galleryPoints, Ref(point)) > 0) continue;
    galleryPoints.push_back(point);
    LogInfo("[GalleryNavigator] Found PointOfInterest: " + point->name);
  }
}

void GalleryNavigator::AddAvailableDestination(Ref<SceneObject> point) {
  // Compares objects, not names. Namesakes can both be in the list, and GoToDestination then takes
  // the first.
  if (std::ranges::count(galleryPoints, point) > 0) {
    return LogWarning("[GalleryNavigator] Destination already exists: " + point->name);
  }
  LogInfo("[GalleryNavigator] Adding available destination: " + point->name);
  galleryPoints.push_back(point);
}

// Refreshes the list first, so points that have appeared since are told too. The lines follow the
// order of the list, whose numbers start at 0 for GoToPointN.
std::string GalleryNavigator::GetAvailableDestinations() {
  FindAllPointsOfInterest();
  std::string text;
  for (const auto& point : galleryPoints) {
    text += Format(Culture::Current(), "{0} (distance: {1:F1} meters)\n", point->name,
                   Distance(point->GetTransform().Position(), GetTransform().Position()));
  }
  LogInfo("[GalleryNavigator] GetAvailableDestinations result:\n" + text);
  return text;
}

bool GalleryNavigator::GoToDestination(const std::string& name) {
  LogInfo("[GalleryNavigator] GoToDestination " + name);
  StopFollowingTarget();
  // Must come before the search, which reads the name through each reference.
  DropGonePoints();
  const auto point = std::ranges::find(galleryPoints, name, [](auto& one) { return one->name; });
  if (point != galleryPoints.end()) {
    selectedPointNumber = static_cast<int>(point - galleryPoints.begin());
    LogInfo("[GalleryNavigator] selectedPointNumber = " + ToText(selectedPointNumber));
    onPointSelected.Raise(point->Get());
    return true;
  }
  const auto* awareness = Owner().Get<AwarenessBehaviour>();
  if (!awareness) return false;
  // An observed thing leaves selectedPointNumber alone, so GoToNextPoint later goes on from the
  // last selected point.
  SceneObject* thing = awareness->ObservedObject(name);
  if (thing) {
    onPointSelected.Raise(thing);
  } else {
    LogError("[GalleryNavigator] Couldn't find target " + name);
  }
  return thing != nullptr;
}

void GalleryNavigator::GoToPointN(int n) {
  LogInfo("[GalleryNavigator] GoToPointN " + ToText(n));
  DropGonePoints();
  GoToPoint(n);
}

void GalleryNavigator::GoToNextPoint() {
  LogInfo("[GalleryNavigator] GoToNextPoint");
  DropGonePoints();
  // Widened before adding, because SelectPointN accepts any int and the largest one plus 1 would
  // overflow. With nothing selected, -1 leads to point 0.
  GoToPoint(std::int64_t{selectedPointNumber} + 1);
}

/// Behind the last it counts on with the first.
void GalleryNavigator::GoToPoint(std::int64_t n) {
  StopFollowingTarget();
  // Also guards the remainder below against dividing by zero.
  if (galleryPoints.empty()) return;
  // With four points, 4 becomes 0 and 5 becomes 1. The remainder of a negative number is negative
  // or zero, so -1 ends at 0 and not at the last point.
  selectedPointNumber = static_cast<int>(std::max<std::int64_t>(0, n % std::ssize(galleryPoints)));
  SceneObject& point = *galleryPoints[selectedPointNumber];
  LogInfo(Format("[GalleryNavigator] selectedPointNumber = {0} ({1})", selectedPointNumber,
                 point.name));
  onPointSelected.Raise(&point);
}

void GalleryNavigator::GoToSelectedPoint() {
  LogInfo("[GalleryNavigator] GoToSelectedPoint " + ToText(selectedPointNumber));
  StopFollowingTarget();
  DropGonePoints();
  // The number may be -1 after a point has gone, or anything that SelectPointN was given.
  if (selectedPointNumber < 0 || selectedPointNumber >= std::ssize(galleryPoints)) {
    return LogWarning("[GalleryNavigator] No point is selected");
  }
  onPointSelected.Raise(galleryPoints[selectedPointNumber].Get());
}

void GalleryNavigator::GoToCoordinates(const std::string& sx, const std::string& sy,
                                       const std::string& sz) {
  // Each coordinate is read only if the one before was good, so z alone tells whether all three
  // are. For "1", "x", "3" the error shows 1, 0, 0.
  const auto x = Coordinate(sx);
  const auto y = x ? Coordinate(sy) : std::nullopt;
  const auto z = y ? Coordinate(sz) : std::nullopt;
  const Vector3 coords{x.value_or(0), y.value_or(0), z.value_or(0)};
  const auto read = Format(Culture::Current(), "{0}, {1}, {2}", coords.x, coords.y, coords.z);
  if (!z) return LogError("[GalleryNavigator] Invalid coordinates: " + read);
  LogInfo("[GalleryNavigator] GoToCoordinates " + read);
  GoToCoordinates(coords);
}

void GalleryNavigator::GoToCoordinates(const Vector3& coords) {
  LogInfo(Format("[GalleryNavigator] GoToCoordinates ({0:F3}, {1:F3}, {2:F3})", coords.x, coords.y,
                 coords.z));
  // Listeners expect an object, so a bare position gets a short-lived one. Its removal is only
  // scheduled before the event, and it is still there when they are told.
  SceneObject& destination = SceneObject::Make("TempDestination");
  destination.GetTransform().SetPosition(coords);
  Destroy(&destination, 5);
  onPointSelected.Raise(&destination);
}

/// He goes on all the same where the scene leads to what needs somebody.
void GalleryNavigator::StopFollowingTarget() {
  Guarded("StopFollowingTarget", this, [this] { onFollowPlayer.Raise(nullptr); });
}

std::string GalleryNavigator::FollowPlayerByName(const std::string& name) {
  const auto* awareness = Owner().Get<AwarenessBehaviour>();
  if (!awareness) return "No AwarenessBehaviour component found.";
  if (!awareness->observedPlayers.contains(name)) {
    return "No player named '" + name + "' found. Call FindObjectsAround() first.";
  }
  // A known name whose player has gone gets its own answer. On any failure no event is raised, so
  // whoever is being followed stays so.
  SceneObject* player = awareness->observedPlayers.at(name).Get();
  if (!player) return "Player '" + name + "' has been lost. Call FindObjectsAround() first.";
  onFollowPlayer.Raise(player);
  return "Following player '" + name + "'";
}

}  // namespace zevrin::assistant::world
