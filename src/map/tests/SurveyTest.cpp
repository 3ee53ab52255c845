#include "engine/platform/Files.h"
#include "engine/platform/ScenePaths.h"
#include "map/BlockCollisionTest.h"
#include "map/DistrictSubregionBehaviour.h"
#include "map/tests/CityTest.h"

namespace zevrin::map {
namespace {

// Cells at 0 and 20 in both directions: a rock stands on one, a road and a river cross two others.
TEST_F(CityTest, ASurveyFindsWherePlotsCanBe) {
  Open(R"(
    {"name": "Hill", "position": [30, 500, 30], "scale": [20, 20, 20],
     "components": [{"type": "DistrictBehaviour", "regionN": 4, "enabled": false},
                    {"type": "BlockCollisionTest", "squareSize": 2}],
     "children": [
       {"name": "Ring", "tag": "City_INNER", "components": [
         {"type": "BoxCollider", "size": [9, 1, 9]}, {"type": "DistrictSubregionBehaviour"}]},
       {"name": "Rock", "position": [-1.5, 0, -1.5],
        "components": [{"type": "BoxCollider", "size": [0.2, 1, 0.2]}]}]},
    {"name": "Ways", "position": [0, 500, 0], "children": [
      {"name": "Road", "position": [0, 0, 20], "components": [{"type": "BoxCollider"},
        {"type": "ZevMapCollider", "colliderTag": "road", "blockParcels": false}]},
      {"name": "River", "position": [20, 0, 0], "components": [{"type": "BoxCollider"},
        {"type": "ZevMapCollider", "colliderTag": "water"}]}]})");
  auto& survey = Find<BlockCollisionTest>("Hill");
  survey.DumpAllRegions();
  survey.DumpAllRegions();
  EXPECT_EQ(engine::ReadFile(engine::PathToRead("all_regions_dump.txt")),
            "REGION-4,0,20,INNER,road\nREGION-4,20,20,INNER,free\n");
  EXPECT_EQ(engine::ReadFile(engine::PathToRead("all_colliders_dump.txt")),
            "REGION-4,0,0,Rock;\nREGION-4,20,0,water;\n");
  EXPECT_THAT(Find<DistrictSubregionBehaviour>("Ring").availableParcels,
              testing::ElementsAre(engine::Vector3{0, 500, 20}, engine::Vector3{20, 500, 20}));
  survey.DrawAvailable();
  EXPECT_EQ(Find("Hill survey").Children().size(), 2u);
}

}  // namespace
}  // namespace zevrin::map
