/*
 * Drives the catalog loader against faked web answers and compares, in order, what its events
 * report. A request that needs the web is answered while frames run, so the tests alternate
 * requests, frames and a look at the diary. Paths and failure texts go to the same diary, so a
 * stray failure shows up between the paths.
 */
#include "content/LoadAllCatalogs.h"

#include "content/tests/ContentTest.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"

namespace zevrin::content {
namespace {

using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct LoadAllCatalogsTest : ContentTest {
  LoadAllCatalogsTest() {
    loader.OnCatalogPathAdded.Add(&diary, &Diary::Write);
    loader.OnAllLocationsLoaded.Add(&diary, &Diary::WriteDone);
    loader.OnFailed.Add(&diary, &Diary::Write);
  }
  LoadAllCatalogs& loader = world.Add<LoadAllCatalogs>();
  Diary& diary = world.Add<Diary>();
};

TEST_F(LoadAllCatalogsTest, TheListIsAskedForOnceAndThenAnswersWithinTheCall) {
  loader.RequestCatalogsInfo();
  loader.RequestCatalogsInfo();
  // The second call fails through OnFailed, while the first goes on and is answered below.
  EXPECT_THAT(diary.Take(), ElementsAre("Request is already in progress"));
  world.Frames(3);
  const auto all = ElementsAre("spaces/Attic/catalog.json", "spaces/Park/catalog.json", "done");
  EXPECT_THAT(diary.Take(), all);
  EXPECT_FALSE(loader.inProgress());
  loader.RequestCatalogsInfo();
  // No frame has run since the call: the list fetched before is told again, and the web's request
  // count stays at one.
  EXPECT_THAT(diary.Take(), all);
  EXPECT_EQ(web.Requests().size(), 1u);
  EXPECT_EQ(LoadAllCatalogs::sceneCatalogs.at("Park"), "spaces/Park/catalog.json");

  loader.DumpSceneCatalogsJson();
  const auto dump =
      engine::ParseJson(engine::ReadFile(engine::Folders::Persistent() + "/scene_catalogs.json"));
  EXPECT_EQ(dump["sceneCatalogs"][1]["sceneName"].Text(), "Park");
}

TEST_F(LoadAllCatalogsTest, OfTwoCatalogsOfASceneTheLaterCounts) {
  web.Answer(kSpacesPath, R"({"data": [
      {"engine_name": "Hall", "module_link": "a"}, {"engine_name": "Hall", "module_link": "a"},
      {"engine_name": "Cellar", "module_link": "a"}, {"engine_name": "Hall", "module_link": "b"}]})");
  loader.RequestCatalogsInfo();
  world.Frames(3);
  // Hall comes as a, a and b. The repeat of a brings no warning and the change to b brings one.
  // Paths are told after the whole list is read, so Hall's a never shows.
  EXPECT_THAT(diary.Take(), ElementsAre("b", "a", "done"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning),
              ElementsAre("[LoadAllCatalogs] Scene 'Hall' already has a catalog path, overwriting: "
                          "a with b"));
}

TEST_F(LoadAllCatalogsTest, WhateverComesInTheWayEndsTheWait) {
  const std::pair<engine::HttpResponse, const char*> answers[] = {
      {503, "HTTP/1.1 503 Service Unavailable"},
      {"<html>", "The answer can't be read"},
      {engine::HttpResponse::HangUp(), "Server returned nothing"}};
  for (const auto& [answer, reason] : answers) {
    web.Answer(kSpacesPath, answer);
    loader.RequestCatalogsInfo();
    world.Frames(3);
    EXPECT_THAT(diary.Take(), ElementsAre(HasSubstr(reason)));
    EXPECT_FALSE(loader.inProgress());
  }
  web.paused = true;
  loader.RequestCatalogsInfo();
  world.Frames(3);
  // The request hangs while the web is paused; destroying this component must still end the
  // loader's wait.
  engine::DestroyNow(loader.Owner().Get<GetSpaceAlias>());
  world.Frames();
  EXPECT_THAT(diary.Take(), ElementsAre("The request has ended without an answer"));

  loader.RequestCatalogsInfo();
  world.Frames(3);
  loader.SetEnabled(false);
  EXPECT_FALSE(loader.inProgress());
  web.paused = false;
  // The loop above left this path hanging up, so the good list has to be back before frames run.
  ServeAll();
  world.Frames(3);
  EXPECT_THAT(diary.Take(), Contains("done")) << "the answer counts all the same";
}

TEST_F(LoadAllCatalogsTest, AnAnswerWithoutAListIsAFailureAndAListenerMayTryAgain) {
  // A failure now calls SendRequest by name from inside OnFailed, so the loader keeps asking until
  // an answer satisfies it.
  loader.OnFailed.Wired() = {{&loader, "SendRequest"}};
  web.Answer(kSpacesPath, R"({"message": "maintenance"})");
  loader.RequestCatalogsInfo();
  loader.RequestCatalogsInfo();
  world.Frames(3);
  EXPECT_THAT(diary.Take(), Contains("Request is already in progress"));
  world.Frames(6);
  EXPECT_THAT(diary.Take(), Each("The answer is not complete")) << "each request is sent";
  EXPECT_FALSE(GetSpaceAlias::cachedResponse);

  // A list that is there but empty is a complete answer and leads to done, where the missing list
  // above counted as a failure and was not kept.
  web.Answer(kSpacesPath, R"({"data": []})");
  world.Frames(5);
  EXPECT_THAT(diary.Take(), Contains("done"));
}

}  // namespace
}  // namespace zevrin::content
