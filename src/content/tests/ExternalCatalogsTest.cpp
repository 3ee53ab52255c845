/*
 * Checks that two catalog answers are read from JSON by the exact spelling of their keys, which
 * differs between them: sceneCatalogs begins with a small letter, ExternalCatalogsList with a
 * capital.
 */
#include "content/ExternalCatalogs.h"

#include <gmock/gmock.h>

#include "engine/json/JsonForm.h"

namespace zevrin::content {
namespace {

TEST(ExternalCatalogs, AreReadUnderTheBackendsNames) {
  const auto byScene = engine::FromJson<ExternalCatalogsDictResponse>(engine::ParseJson(
      R"({"data": {"sceneCatalogs": [{"sceneName": "Park", "catalogPath": "park.json"}]}})"));
  // Stops here on a wrong count, since the next lines index the first entry.
  ASSERT_EQ(byScene.data.sceneCatalogs.size(), 1u);
  EXPECT_EQ(byScene.data.sceneCatalogs[0].sceneName, "Park");
  EXPECT_EQ(byScene.data.sceneCatalogs[0].catalogPath, "park.json");

  const auto list = engine::FromJson<ExternalCatalogsResponse>(
      engine::ParseJson(R"({"data": {"ExternalCatalogsList": ["a.json", "b.json"]}})"));
  EXPECT_THAT(list.data.ExternalCatalogsList, testing::ElementsAre("a.json", "b.json"));
}

}  // namespace
}  // namespace zevrin::content
