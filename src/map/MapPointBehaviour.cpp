#include "map/MapPointBehaviour.h"

#include "engine/scene/SceneObject.h"

namespace zevrin::map {

void MapPointBehaviour::SetPointData(const MagicPoint& point) {
  pointData = point;
  Owner().name = "POI_" + std::to_string(point.id);
  onPointDataSet.Raise(point.name);
}

}  // namespace zevrin::map
