#pragma once
#include "engine/scene/Types.h"
#include "map/MapRecords.h"

namespace zevrin::map {

/// Marks a point of interest on the map.
class MapPointBehaviour : public engine::Component {
 public:
  MagicPoint pointData;
  engine::Event<std::string> onPointDataSet;  // with its name

  void SetPointData(const MagicPoint& point);
};
BOOST_DESCRIBE_STRUCT(MapPointBehaviour, (), (pointData, onPointDataSet, SetPointData))

}  // namespace zevrin::map
