#pragma once
#include <boost/describe/enum.hpp>
#include <map>
#include <string>
#include <vector>

#include "engine/math/Color.h"
#include "engine/physics/LayerMask.h"
#include "engine/scene/Types.h"

namespace zevrin::map {

/// Says of a collider on the map what it is, and whether there can be plots under it.
class ZevMapCollider : public engine::Component {
 public:
  bool blockParcels = true;
  std::string colliderTag;
};
BOOST_DESCRIBE_STRUCT(ZevMapCollider, (), (blockParcels, colliderTag))

/// The rings of the city, from the inside out.
enum class REGION_TYPE { UNKNOWN, CENTER, INNER, MEDIUM, OUTER, FAR };
BOOST_DESCRIBE_ENUM(REGION_TYPE, UNKNOWN, CENTER, INNER, MEDIUM, OUTER, FAR)

struct ParcelStatusInfo {
  engine::Vector3 pos;
  REGION_TYPE regionType = REGION_TYPE::UNKNOWN;
  int regionID = 0;    // of the subregion
  std::string status;  // "free", or what lies there without blocking it
};

struct BlockedParcelInfo {
  engine::Vector3 pos;
  std::vector<std::string> colliders;  // their tags
};

/// For who makes a map: lays a grid over the district on its object, a cell for each unit, finds
/// where plots can be, and enters those into the subregions. A subregion's collider names its ring
/// by its object's tag: "City_CENTER", "City_INNER" ...
class BlockCollisionTest : public engine::Component {
 public:
  engine::LayerMask layerMask = engine::LayerMask::all;
  float squareSize = 30;  // cells from edge to edge
  engine::Color centerColor{0, 1, 0, 1};
  engine::Color innerColor{1, 0.92156863f, 0.015686275f, 1};
  engine::Color MEDIUMColor{0, 1, 1, 1};
  engine::Color outerColor{0, 0, 1, 1};
  engine::Color farColor{0.5f, 0.5f, 0.5f, 1};

  // What the last survey found.
  std::vector<ParcelStatusInfo> availableSquares;
  std::vector<BlockedParcelInfo> blockedSquares;
  std::map<std::string, int> blocking_subregions;  // how many cells each tag has blocked first

  void TestCollision();
  void LogDictionary();
  /// Puts a box in the colour of its ring on each available cell, in place of earlier ones.
  void DrawAvailable();

  // Text files where scenes may write, a line for each cell or district.
  void DumpAvailable();
  void DumpAllRegions();  // surveys all districts first
  void DumpAllCenterRegions();
  void DumpDictionary(const std::vector<ParcelStatusInfo>& cells, bool overwrite,
                      const std::string& path) const;
  void DumpBlockedParcels(const std::vector<BlockedParcelInfo>& cells, bool overwrite,
                          const std::string& path) const;

 private:
  void TestCell(const engine::Vector3& center);
  std::string Label() const;
  std::string LineStart(const engine::Vector3& center) const;

  engine::Ref<engine::SceneObject> drawing_;
};
BOOST_DESCRIBE_STRUCT(BlockCollisionTest, (),
                      (layerMask, squareSize, centerColor, innerColor, MEDIUMColor, outerColor,
                       farColor, TestCollision, LogDictionary, DrawAvailable, DumpAvailable,
                       DumpAllRegions, DumpAllCenterRegions))

}  // namespace zevrin::map
