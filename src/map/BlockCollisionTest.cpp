/*
 * Surveys a district cell by cell and keeps which cells are free for plots. TestCollision empties
 * the results, then TestCell gathers the colliders that overlap each cell into Findings and files
 * the cell as blocked or available. LogDictionary, DrawAvailable and DumpAvailable read the stored
 * lists, so they show the last survey and need one to have run. DumpAllRegions makes a new survey
 * of each district before it writes.
 */
#include "map/BlockCollisionTest.h"

#include "engine/core/Console.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Files.h"
#include "engine/platform/ScenePaths.h"
#include "engine/scene/FindAllInScenes.h"
#include "engine/text/Enumeration.h"
#include "engine/text/Format.h"
#include "engine/view/MeshRenderer.h"
#include "map/DistrictBehaviour.h"
#include "map/DistrictSubregionBehaviour.h"

namespace zevrin::map {

using engine::Format, engine::LogInfo;
using engine::SceneObject, engine::Vector3;

namespace {

using enum REGION_TYPE;
constexpr REGION_TYPE kRings[] = {CENTER, INNER, MEDIUM, OUTER, FAR};
constexpr auto kOtherRegion = "OTHER_REGION";

// A tag that names no known ring, such as "City_PARK", counts as FAR.
REGION_TYPE RingOf(const std::string& tag) {
  for (const auto ring : kRings) {
    if (tag == "City_" + engine::ToText(ring)) return ring;
  }
  return FAR;
}

/// What is known of a cell from the colliders that have been met in it. The last one decides
/// whether it is blocked.
struct Findings {
  bool isBlocked = false;
  std::string status = "free";
  std::vector<std::string> tags;
  REGION_TYPE ring = UNKNOWN;
  DistrictSubregionBehaviour* subregion = nullptr;

  // Sorts a collider into one of three kinds. One that has a parent and lies outside this district
  // blocks unless its mark allows plots. Otherwise a "City" tag gives subregion and ring, and
  // leaves the blocking as it was. Anything else blocks, whatever its mark says.
  void Meet(const SceneObject& object, const engine::Transform& district) {
    const auto* mark = object.Get<ZevMapCollider>();
    const auto& place = object.GetTransform();
    if (place.Parent() && !place.IsBelowOrSame(district)) {
      Note(mark ? mark->colliderTag : kOtherRegion, !mark || mark->blockParcels);
    } else if (object.tag.find("City") != std::string::npos) {
      subregion = object.Get<DistrictSubregionBehaviour>();
      // The values rise outwards, so of several rings the outermost stays: INNER, then OUTER, then
      // CENTER gives OUTER.
      ring = std::max(ring, RingOf(object.tag));
    } else {
      Note(mark ? mark->colliderTag : object.name, true);
    }
  }

  void Note(const std::string& tag, bool blocks) {
    isBlocked = blocks;
    status = tag;
    // Tags stay in the order they were met, each once. OTHER_REGION is left out, so a cell can be
    // blocked and yet have no tags.
    if (tag != kOtherRegion && std::ranges::count(tags, tag) == 0) tags.push_back(tag);
  }
};

void Write(const std::string& path, const std::string& lines, bool overwrite) {
  (overwrite ? engine::WriteFile : engine::AppendToFile)(engine::PathToWrite(path), lines);
}

}  // namespace

void BlockCollisionTest::TestCollision() {
  blocking_subregions.clear();
  blockedSquares.clear();
  availableSquares.clear();
  // The subregions keep their own lists of cells; without this a second survey would enter each
  // cell again.
  for (auto* subregion : Owner().GetAllDownwards<DistrictSubregionBehaviour>()) {
    subregion->availableParcels.clear();
  }
  const Vector3 middle = GetTransform().Position(), size = GetTransform().Scale();
  const float first = -(squareSize + 1) / 2;
  for (float column = 0; column < squareSize; ++column) {
    for (float row = 0; row < squareSize; ++row) {
      TestCell(middle + Vector3{(first + column) * size.x, 0, (first + row) * size.y});
    }
  }
  LogInfo(Format("availableSquares = {0}", availableSquares.size()), this);
  for (const auto& [tag, count] : blocking_subregions) {
    LogInfo(Format("blocked by {0} = {1}", tag, count), this);
  }
}

void BlockCollisionTest::TestCell(const Vector3& center) {
  Findings found;
  // With 0.49 of the scale to each side instead of a half, the box ends just short of the cell's
  // edges, so that a collider that only touches the border is not met.
  for (const auto* collider : engine::Physics::OverlapBox(
           center, GetTransform().Scale() * 0.49f, engine::Quaternion::identity, layerMask)) {
    found.Meet(collider->Owner(), GetTransform());
  }
  // A cell that is not blocked but has no subregion enters neither list.
  if (found.isBlocked) {
    // Only the first tag counts, so that a cell under two colliders is not counted twice.
    if (!found.tags.empty()) ++blocking_subregions[found.tags.front()];
    blockedSquares.push_back({center, found.tags});
  } else if (found.subregion) {
    found.subregion->availableParcels.push_back(center);
    availableSquares.push_back({center, found.ring, found.subregion->id, found.status});
  }
}

void BlockCollisionTest::LogDictionary() {
  for (const auto ring : kRings) {
    const auto count = std::ranges::count(availableSquares, ring, &ParcelStatusInfo::regionType);
    LogInfo(Format("{0} count = {1}", engine::ToText(ring), count), this);
  }
}

void BlockCollisionTest::DrawAvailable() {
  // All boxes hang below one object, so removing that removes the whole earlier drawing.
  Destroy(drawing_.Get());
  drawing_ = &SceneObject::Make(Owner().name + " survey");
  // Indexed by the number of the ring, so the order must be that of REGION_TYPE; the empty first
  // entry is for UNKNOWN.
  const engine::Color colors[] = {{}, centerColor, innerColor, MEDIUMColor, outerColor, farColor};
  for (const auto& cell : availableSquares) {
    if (cell.regionType == UNKNOWN) continue;
    auto& box = SceneObject::Make("Cell", &drawing_->GetTransform()).Add<engine::MeshRenderer>();
    box.GetTransform().SetPosition(cell.pos);
    box.GetTransform().SetLocalScale(Scale(GetTransform().Scale(), {0.9f, 0.45f, 0.9f}));
    box.mesh = engine::Assets::Load<engine::Mesh>("meshes/Box");
    box.OwnMaterial().colors["_Color"] = colors[static_cast<int>(cell.regionType)];
  }
}

void BlockCollisionTest::DumpAvailable() {
  DumpDictionary(availableSquares, true, Owner().name + " available_squares.txt");
}

void BlockCollisionTest::DumpAllRegions() {
  bool isFirst = true;
  for (auto* survey : engine::FindAllInScenes<BlockCollisionTest>()) {
    survey->TestCollision();
    // The first survey replaces the files and the others append to them, so nothing of an earlier
    // dump remains.
    survey->DumpDictionary(survey->availableSquares, isFirst, "all_regions_dump.txt");
    survey->DumpBlockedParcels(survey->blockedSquares, isFirst, "all_colliders_dump.txt");
    isFirst = false;
  }
}

void BlockCollisionTest::DumpAllCenterRegions() {
  std::string lines;
  for (const auto* survey : engine::FindAllInScenes<BlockCollisionTest>()) {
    lines += survey->Label() + ',' + ToText(survey->GetTransform().Position()) + '\n';
  }
  Write("regions_centers.txt", lines, true);
  LogInfo("Dump ALL CENTER regions", this);
}

void BlockCollisionTest::DumpDictionary(const std::vector<ParcelStatusInfo>& cells, bool overwrite,
                                        const std::string& path) const {
  std::string lines;
  for (const auto& cell : cells) {
    // A cell at x 119.6 and z -45.2 in district 3 gives "REGION-3,120,-45,INNER,free".
    lines += LineStart(cell.pos) + engine::ToText(cell.regionType) + ',' + cell.status + '\n';
  }
  Write(path, lines, overwrite);
  LogInfo("Dump regions at " + path, this);
}

void BlockCollisionTest::DumpBlockedParcels(const std::vector<BlockedParcelInfo>& cells,
                                            bool overwrite, const std::string& path) const {
  std::string lines;
  for (const auto& cell : cells) {
    // Cells blocked only by OTHER_REGION have no tags and get no line.
    if (cell.colliders.empty()) continue;
    lines += LineStart(cell.pos);
    for (const auto& tag : cell.colliders) lines += tag + ';';
    lines += '\n';
  }
  Write(path, lines, overwrite);
  LogInfo("Dump colliders at " + path, this);
}

std::string BlockCollisionTest::Label() const {
  const auto* district = Owner().Get<DistrictBehaviour>();
  return district ? "REGION-" + std::to_string(district->regionN) : Owner().name;
}

std::string BlockCollisionTest::LineStart(const Vector3& center) const {
  return Format("{0},{1},{2},", Label(), engine::RoundToInt(center.x),
                engine::RoundToInt(center.z));
}

}  // namespace zevrin::map
