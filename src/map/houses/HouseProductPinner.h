#pragma once
#include <cstdint>
#include <map>
#include <set>

#include "map/HouseRequests.h"
#include "map/PlotMarks.h"

namespace zevrin::map::houses {

/// How the model of an offer stands: its place on the grid of plots, and degrees.
struct ObjectData {
  float x = 0, y = 0, z = 0;
  float rx = 0, ry = 0, rz = 0;
};
BOOST_DESCRIBE_STRUCT(ObjectData, (), (x, y, z, rx, ry, rz))

/// For who makes an offer: tells how the model stands that he has placed by hand.
class ObjectDataToJsonWriter : public engine::Component {
 public:
  void LogObjectData();
};
BOOST_DESCRIBE_STRUCT(ObjectDataToJsonWriter, (), (LogObjectData))

/// Draws the houses that are sold with their land. Those that can still be bought get a pin, which
/// opens the offer. The scene leads the answers of the plot lookup to AddAllPinsAfterGetCoord().
class HouseProductPinner : public engine::Component {
 public:
  // In units of the grid.
  std::vector<engine::Ref<engine::SceneObject>> _houseTemplates;
  engine::Ref<engine::Transform> pinTemplate;  // has a button
  engine::Ref<MapParcelsApiRequests> _mapParcelsApiRequests;

  /// In place of earlier ones. Their places are asked for one by one; then all appear together.
  void AddAllPins(const HouseAndGroundResponse& response);
  void AddAllPinsAfterGetCoord(const MapParcelsResponse& response);
  void AddPinsAt(const std::string& place);  // "x,y", for the offer that was asked for last
  void RemovePinAt(const std::string& place);
  void RemovePinsAtAll();

  /// Of "[17, 18]" or {"plot": 17}; -1 for anything else.
  static std::int64_t GetFirstPlotId(const std::string& plots);
  /// Writes a list of plots into the offer as people read it: "#17 #18 ".
  static void FixPlots(const std::string& plots, HouseAndGroundData& offer);

  /// Where it is among the templates; -1 if it isn't.
  int CheckHouseModel(const std::string& name) const;
  void CreateHouseModel(const std::string& poseAndName);  // an ObjectData, "@", the name

 private:
  engine::Routine PinsRoutine(std::vector<HouseAndGroundData> offers);
  engine::Routine AwaitLookup();
  void AddPin(engine::Vector2Int place);

  std::set<engine::Vector2Int> parcelsWithPins_;
  PlotMarks pinsPositions_;
  std::set<std::string> drawnModels_;
  HouseAndGroundData lastProductData_;
  bool isAllSpawned_ = false;
};
BOOST_DESCRIBE_STRUCT(HouseProductPinner, (),
                      (_houseTemplates, pinTemplate, _mapParcelsApiRequests, AddAllPins,
                       AddAllPinsAfterGetCoord, AddPinsAt, RemovePinAt, RemovePinsAtAll,
                       CreateHouseModel))

/// What a pinner puts on each of its pins.
class HousePin : public engine::Component {
 public:
  HouseAndGroundData offer;

  void Open();
};
BOOST_DESCRIBE_STRUCT(HousePin, (), (offer, Open))

}  // namespace zevrin::map::houses
