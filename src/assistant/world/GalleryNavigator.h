#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace zevrin::assistant::world {

/// Tools with which the assistant chooses where to go. It only tells so: the scene wires the events
/// to whatever moves it. Things and people are those that the AwarenessBehaviour beside it has
/// seen.
class GalleryNavigator : public engine::Component {
 public:
  engine::Event<engine::SceneObject*> onPointSelected;
  engine::Event<engine::SceneObject*> onFollowPlayer;  // none: follow nobody any more

  /// Points of interest. Those that have gone, as with their space, are dropped.
  std::vector<engine::Ref<engine::SceneObject>> galleryPoints;
  int selectedPointNumber = -1;

  /// Adds the active objects with the tag "PointOfInterest".
  void FindAllPointsOfInterest();
  void AddAvailableDestination(engine::Ref<engine::SceneObject> point);
  std::string GetAvailableDestinations();

  /// A point of interest, else an observed thing. Answers whether there is one of that name.
  bool GoToDestination(const std::string& name);
  void GoToPointN(int n);
  void GoToNextPoint();
  void GoToSelectedPoint();
  void SelectPointN(int n) { selectedPointNumber = n; }

  /// What `onPointSelected` tells then is there for five seconds.
  void GoToCoordinates(const engine::Vector3& coords);
  void GoToCoordinates(const std::string& sx, const std::string& sy, const std::string& sz);

  std::string FollowPlayerByName(const std::string& name);
  void StopFollowingTarget();

 private:
  void DropGonePoints();
  void GoToPoint(std::int64_t n);
};
BOOST_DESCRIBE_STRUCT(GalleryNavigator, (),
                      (onPointSelected, onFollowPlayer, galleryPoints, selectedPointNumber,
                       FindAllPointsOfInterest, AddAvailableDestination, GetAvailableDestinations,
                       GoToNextPoint, GoToSelectedPoint, StopFollowingTarget))

}  // namespace zevrin::assistant::world
