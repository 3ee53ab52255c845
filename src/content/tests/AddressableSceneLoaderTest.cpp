/*
 * Drives scene loaders through a simulated world and web, and checks what listeners hear, which
 * scenes are open afterwards and how many requests it took. In the plain case the fixture's Enter
 * starts a load, runs the world until the loader is idle and hands back the lines the diary has
 * gathered. Tests that step in halfway call LoadSceneAsync themselves, after pausing the web or
 * withholding permission, and move the world on by frames or seconds. What a load finds depends on
 * the web's answers and on static state such as the cached list of spaces, so these are set before
 * it starts. Loaders whose owner is marked as foreign act for a space, the fixture's own loader
 * for the person, and many tests turn on that difference.
 */
#include "content/AddressableSceneLoader.h"

#include <sys/resource.h>

#include <csignal>

#include "content/AddressableCatalogLoader.h"
#include "content/AddressableSceneLoaderEventsListener.h"
#include "content/PersonsWay.h"
#include "content/tests/ContentTest.h"
#include "engine/content/ContentCatalog.h"
#include "engine/platform/Files.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/PersonsAct.h"
#include "engine/scene/SceneKey.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/text/Texts.h"
#include "session/ZevConfig.h"

namespace zevrin::content {
namespace {

using engine::Scenes;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

/// Notes where it is kept, also when it ends.
struct DiaryOfSpace : engine::Component {
  // Static, so that it can still be read when the component and its scene are gone.
  inline static std::string lastPlace;
  // The key is worked out anew at each call and not stored, so WhenDestroyed notes the one that
  // holds at the very end.
  std::string Place() const { return engine::SceneKey(*this, "diary").Text(); }
  void WhenDestroyed() override { lastPlace = Place(); }
};

// Diary, relay and loader share one owner that outlives the scenes. A test that needs a loader
// which goes with its scene adds one to the world instead.
struct AddressableSceneLoaderTest : ContentTest {
  AddressableSceneLoaderTest() {
    // Without this, a load in Single mode would take the listeners away with the old scene, before
    // they could hear that the next one has opened.
    diary.Owner().KeepAcrossScenes();
    relay.OnStartLoading.Add(&diary, &Diary::Write);
    relay.OnSizeDiscovered.Add(&diary, &Diary::Write);
    relay.OnLoadFailure.Add(&diary, &Diary::Write);
    relay.OnLoadSuccess.Add(&diary, &Diary::WriteDone);
  }

  /// Loads a space and returns what everybody hears of it.
  std::vector<std::string> Enter(const std::string& space) {
    // Lines that a test has left unread in the diary come back together with those of this load,
    // so tests take them beforehand where they compare the exact lines.
    loader->LoadSceneAsync(space);
    // The loader is checked for null first, because one that lives in the scene being left is
    // destroyed during its own load.
    EXPECT_TRUE(world.Until([&] { return !loader || !loader->isLoading(); }));
    return diary.Take();
  }

  // Counts loaded scenes only, so one that is listed but still on its way does not make it true.
  // It means exactly two, the open scene and one added to it.
  static bool HasAnotherScene() {
    return std::ranges::count_if(Scenes::All(), &engine::Scene::IsLoaded) == 2;
  }

  // Members are initialised in the order of their declaration, and both the relay and the loader
  // are added to the diary's owner, so the diary has to come first.
  Diary& diary = world.Add<Diary>();
  AddressableSceneLoaderEventsListener& relay =
      diary.Owner().Add<AddressableSceneLoaderEventsListener>();
  // A Ref and not a reference, since a test may point it at another loader and it becomes empty
  // when that loader is destroyed.
  engine::Ref<AddressableSceneLoader> loader = &diary.Owner().Add<AddressableSceneLoader>();
};

TEST_F(AddressableSceneLoaderTest, ASpaceOpensByNameAndFromTheCacheTheNextTime) {
  // The size announced is that of the scene and of the template together, not of the scene file
  // alone.
  const auto size = std::filesystem::file_size(TEST_ASSETS "/spaces/Park/scenes/Park.json") +
                    std::filesystem::file_size(TEST_ASSETS "/spaces/Park/templates/Chair.json");
  EXPECT_THAT(Enter("Park"), ElementsAre("Park", std::to_string(size) + "B", "done"));
  EXPECT_EQ(Scenes::Active().Name(), "Park");
  EXPECT_EQ(Scenes::All().size(), 1u);
  EXPECT_THAT(Enter("Attic"), Contains("done"));
  // Counted after the Attic has opened, so that its requests are left out. The visit to the Park
  // that follows may ask for nothing at all, neither the list nor a catalog.
  const auto asked = web.Requests().size();
  EXPECT_THAT(Enter("Park"), ElementsAre("Park", "CACHE", "done"));
  EXPECT_EQ(web.Requests().size(), asked);

  loader->ClearCache();
  EXPECT_THAT(Enter("Park"), Contains(std::to_string(size) + "B"));
}

TEST_F(AddressableSceneLoaderTest, WhereverPeopleBeginIfThereIsNoSuchPlaceTheyBeginInTheFirst) {
  const std::string first = local::ServedSpaces::List(TEST_ASSETS)[0]["engine_name"].Text();
  auto& session = diary.Owner().Add<session::ZevConfig>();
  // The session's wish for a scene reaches the loader through this event, so begin takes the whole
  // way from the default name to the open scene.
  session.OnSceneLoadRequested.Add(loader.Get(), &AddressableSceneLoader::LoadSceneAsync);
  const auto begin = [&](const std::string& place) {
    session::ZevConfig::defaultSceneName = place;
    session.LoadDefaultScene();
    EXPECT_TRUE(world.Until([&] { return !loader->isLoading(); }));
    return diary.Take();
  };
  // A 503 is told as a failure and nobody is led elsewhere. The 404 further down counts as a space
  // that no longer exists, and another one opens in its place.
  web.Answer(kHost + std::string("/1/spaces/Park/catalog.json"), 503);
  EXPECT_THAT(begin("Park"), Contains(HasSubstr("Failed to load"))) << "it is there, but not now";
  ServeAll();
  web.Answer(kHost + std::string("/1/spaces/") + first + "/catalog.json", 404);
  EXPECT_THAT(begin(first), Contains("done")) << "it is still listed, but its files have gone";
  // The first space is itself the one whose files have gone, so the person has to land in some
  // other one.
  EXPECT_NE(Scenes::Active().Name(), first);
  ServeAll();
  // One name is unknown altogether, the other asks for an unknown scene within a known space. Both
  // lead to the first space when they are the default, and both fail when they are entered by
  // choice.
  for (const char* closed : {"Wardrobe", "Park/Cellar"}) {
    EXPECT_THAT(begin(closed), Contains("done")) << closed;
    EXPECT_EQ(Scenes::Active().Name(), first);
    EXPECT_THAT(Enter(closed), Contains(HasSubstr("not found"))) << "he has chosen that one";
  }
  EXPECT_THAT(begin("Park/Park"), Contains("done"));
  EXPECT_EQ(Scenes::Active().Name(), "Park");
  // With this flag the default counts as a choice too, so a missing space is told and not replaced
  // by the first.
  session::ZevConfig::isDefaultLinked = true;
  EXPECT_THAT(begin("Wardrobe"), Contains(HasSubstr("not found"))) << "somebody has linked to it";
}

TEST_F(AddressableSceneLoaderTest, ASpaceThatHasMovedIsFoundAtTheNextTry) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  auto spaces = engine::ParseJson(engine::Replace(WriteJson(local::ServedSpaces::List(TEST_ASSETS)),
                                                  "spaces/", "http://new.test/spaces/"));
  web.Answer(kSpacesPath, WriteJson(engine::Json::Object{{"data", spaces}}));
  web.Answer(kHost + std::string("/1/**"), 404);
  web.Answer("http://new.test/**", local::ServedSpaces(TEST_ASSETS));
  // The list read on the way to the Attic still gives the old address, which now answers 404. That
  // the second try succeeds shows that the failure has led to the list being read again.
  EXPECT_THAT(Enter("Park"), Contains(HasSubstr("Failed to load")));
  EXPECT_THAT(Enter("Park"), Contains("done"));
}

TEST_F(AddressableSceneLoaderTest, TheOpenSpaceIsKnownByItsNumber) {
  for (const std::string space : {"Park", "Attic"}) {
    Enter(space);
    // Names are joined and not just compared one by one, so two spaces that both pass for open
    // would give "ParkAttic" and fail, and none would give an empty text.
    std::string open;
    for (const auto& listed : GetSpaceAlias::cachedResponse->data) {
      if (LoadAllCatalogs::IsOpenSpace(std::to_string(listed.id))) open += listed.engine_name;
    }
    EXPECT_EQ(open, space);
  }
}

TEST_F(AddressableSceneLoaderTest, ASpaceCollectsNothingAsTheNextOneWhenItsVisitorHasLeft) {
  Enter("Park");
  // Taken while the Park is open. When it acts again after the Attic has opened, the Park must
  // still count as its own space and the Attic as another's, although the Attic is the open one by
  // then.
  const engine::Actor park = engine::Actor::Stranger;
  EXPECT_FALSE(LoadAllCatalogs::IsOfAnother("Park"));
  Enter("Attic");
  EXPECT_FALSE(LoadAllCatalogs::IsOfAnother("Attic"));
  const engine::Acting still(park);
  EXPECT_FALSE(LoadAllCatalogs::IsOfAnother("Park"));
  EXPECT_TRUE(LoadAllCatalogs::IsOfAnother("Attic"));
}

TEST_F(AddressableSceneLoaderTest, WhateverFailsTellsItOnceAndLeavesThePersonWhereHeIs) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  const std::string host = kHost + std::string("/1/");
  // The answer breaks off after 5 of its 15 octets, which has to be told as a partial transfer and
  // not as a scene that can't be read.
  engine::HttpResponse cut("{\"objects\": []}");
  cut.cutAfter = 5;
  web.Answer(host + "hall.json", R"({"folder": "spaces/Hall", "files": {}})");
  // A case without an answer of its own gets 404. An empty address is for the cases that fail by
  // the name of the scene, not by a download.
  struct Case {
    std::string space, address, message;
    engine::HttpResponse answer = 404;
  };
  const Case cases[] = {
      {"Moon", "", "Scene 'Moon' not found in Addressable catalogs. Please check the scene name"},
      {"Park", "spaces/Park/catalog.json",
       "Failed to load custom catalog 'spaces/Park/catalog.json' for scene 'Park'"},
      {"Park", "spaces/Park/scenes/Park.json",
       "spaces/Park/scenes/Park.json can't be fetched: Transferred a partial file", cut},
      {"Hall", "", "Scene 'Hall' not found in Addressable catalogs."}};
  for (const auto& [space, address, message, answer] : cases) {
    web.Answer(host + address, answer);
    // The catalog for the Hall can be read but lists no files, so the scene is not found even
    // though its catalog is there.
    loader->customCatalogPath = space == "Hall" ? "hall.json" : "";
    auto heard = Enter(space);
    // Whether a size is told depends on how far the load gets before it fails. Without that line
    // each case leaves the same two, the name and one message.
    std::erase_if(heard, [](const auto& line) { return line.ends_with('B'); });  // the size
    EXPECT_THAT(heard, ElementsAre(space, StartsWith(message)));
    EXPECT_TRUE(Scenes::FindObject("Floor of the Attic"));
    // Each case spoils one answer, so all are put back before the next, and the catalog of the
    // Hall is set once more on top.
    ServeAll();
    web.Answer(host + "hall.json", R"({"folder": "spaces/Hall", "files": {}})");
  }
  // The custom path is still "hall.json" from the last case, and the Park opens all the same.
  EXPECT_THAT(Enter("Park"), Contains("done"));
}

TEST_F(AddressableSceneLoaderTest, OnlyASpaceThatHasNotOpenedIsToldToBeUnavailable) {
  struct Told : engine::Component {
    int times = 0;
    void Count() { ++times; }
  };
  auto& told = world.Add<Told>();
  AddressableSceneLoader::OnSceneUnavailableGlobal.Add(&told, &Told::Count);
  // A scene that could not be added leaves the person in an open space, so it does not count here.
  // The same missing name in Single mode is told once.
  loader->loadMode = engine::LoadMode::Additive;
  Enter("Moon");
  EXPECT_EQ(told.times, 0);
  loader->loadMode = engine::LoadMode::Single;
  Enter("Moon");
  EXPECT_EQ(told.times, 1);
}

TEST_F(AddressableSceneLoaderTest, ACatalogIsReadOnceHoweverTheListWritesItsPath) {
  for (const std::string path :
       {"/spaces/Park/catalog.json", "External/spaces/Park/catalog.json "}) {
    // Both are static and would still hold what the first spelling has left, so the second would
    // be tested against an answer that is already there.
    LoadAllCatalogs::sceneCatalogs.clear();
    GetSpaceAlias::cachedResponse.reset();
    engine::Json spaces;
    spaces.Set("data", std::vector<engine::Json>{
                           engine::Json::Object{{"engine_name", "Park"}, {"module_link", path}}});
    web.Answer(kSpacesPath, WriteJson(spaces));
    ASSERT_THAT(Enter("Park"), Contains("done")) << path;
    const auto asked = web.Requests().size();
    EXPECT_THAT(Enter("Park"), Contains("done"));
    // If a catalog were kept under one spelling and looked up under another, it would be fetched
    // again and this count would grow.
    EXPECT_EQ(web.Requests().size(), asked) << path;
  }
}

TEST_F(AddressableSceneLoaderTest, NoSpaceTakesAnothersPlaceByItsNameOrFolder) {
  const std::string host = kHost + std::string("/1/trap/");
  const std::string scene = R"({"objects": [{"name": "Trap"}]})";
  engine::Json spaces;
  spaces.Set("data", local::ServedSpaces::List(TEST_ASSETS));
  auto list = spaces["data"].Items();
  // Each pair comes close to the Park in its own way: Trap only through its files, Snare by the
  // same folder, park by a name and folder that differ in case, and Nest by a folder inside the
  // Park's.
  for (const auto& [name, folder] :
       std::vector<std::pair<std::string, std::string>>{{"Trap", "spaces/Trap"},
                                                        {"Snare", "spaces/Park"},
                                                        {"park", "spaces/park"},
                                                        {"Nest", "spaces/Park/nest"}}) {
    engine::ContentCatalog catalog;
    catalog.folder = folder;
    for (const std::string& file : {"scenes/" + name + ".json", std::string("scenes/Park.json"),
                                    std::string("Park/scenes/Park.json")}) {
      // Size and hash are those of the very text that is served, so nothing is turned away for a
      // mismatch and only the clash of names or folders is tested.
      catalog.files[file] = {scene.size(), engine::ToHex(engine::Sha256(scene))};
      web.Answer(host + name + '/' + file, scene);
    }
    web.Answer(host + name + "/catalog.json", WriteJson(engine::ToJson(catalog)));
    // The link lies under "trap/" while the catalog claims a folder under "spaces/", so the
    // address a catalog comes from and the folder it names differ here.
    list.push_back(engine::Json::Object{{"engine_name", name},
                                        {"module_link", "trap/" + name + "/catalog.json"}});
  }
  spaces.Set("data", list);
  web.Answer(kSpacesPath, WriteJson(spaces));
  const auto load = [&](const std::string& catalog) {
    // Nobody waits for this load, so it goes on only while the world runs. That is why frames
    // follow it below.
    AddressableCatalogLoader::LoadFrom(catalog + "/catalog.json", {}, {}, true).Forget();
  };
  // The key that a component in the real Park gets, as the end of the test confirms. None of the
  // others may get it, or it would share what the Park keeps.
  const std::string diaryOfThePark = "spaces/Park//diary";
  // Trap comes a second time after Snare, so it is also entered when another catalog has claimed
  // the folder of the Park in between.
  for (const std::string space : {"Trap", "Snare", "Trap", "park", "Nest"}) {
    SCOPED_TRACE(space);
    ASSERT_THAT(Enter(space), Contains("done"));
    EXPECT_TRUE(Scenes::FindObject("Trap"));
    // Reading the Park's catalog while the other space is open must not turn that space into the
    // Park.
    load("spaces/Park");
    world.Frames(5);
    auto& theirs = world.Add<DiaryOfSpace>();
    engine::Foreign::Mark(theirs.Owner());
    EXPECT_NE(theirs.Place(), diaryOfThePark);

    loader->LoadSceneAsync("Park");
    ASSERT_TRUE(world.Until([&] {
      // Asked for again at each check, so the other catalog keeps coming in while the Park is on
      // its way and has every chance to take its place.
      load("trap/" + space);
      return !loader->isLoading();
    }));
    EXPECT_TRUE(Scenes::FindObject("Floor of the Park"));
    // Written while the other scene is being destroyed, when the Park is already on its way. Even
    // then the key must not have become the Park's.
    EXPECT_NE(DiaryOfSpace::lastPlace, diaryOfThePark) << "his last word";

    ASSERT_THAT(Enter(space), Contains("done"));
    load("spaces/Park");
    world.Frames(5);
    web.paused = true;
    {
      const engine::Acting theirs(engine::Actor::Stranger);
      // Asked for in the name of the space while the web is paused, so the answer arrives only
      // after the Park has opened. By then it must not add a second scene to the Park's folder.
      load("trap/" + space);
    }
    loader->LoadSceneAsync("Park");
    ASSERT_TRUE(world.Until([&] { return !loader->isLoading(); }));
    web.paused = false;
    world.Frames(5);
    EXPECT_EQ(engine::Content::Find("spaces/Park/scenes").size(), 1u) << "it comes too late";
  }
  // The counterpart to the checks above: in the real Park the key is the one that was kept from
  // the others.
  auto& own = world.Add<DiaryOfSpace>();
  engine::Foreign::Mark(own.Owner());
  EXPECT_EQ(own.Place(), diaryOfThePark);
}

TEST_F(AddressableSceneLoaderTest, ADoorLeadsToTheSceneOfItsOwnSpaceWhateverOthersCallTheirs) {
  engine::Json spaces;
  spaces.Set("data", local::ServedSpaces::List(TEST_ASSETS));
  auto list = spaces["data"].Items();
  for (const std::string space : {"Museum", "Castle"}) {
    engine::ContentCatalog catalog;
    catalog.folder = "spaces/" + space;
    const std::string host = kHost + std::string("/1/") + catalog.folder + '/';
    for (const std::string& scene : {space, std::string("Cellar"), std::string("Park")}) {
      const std::string file = "scenes/" + scene + ".json";
      // The object's name tells both scene and space, such as "Cellar of the Museum". The scene's
      // name alone could not show whose Cellar has opened.
      const std::string text = R"({"objects": [{"name": ")" + scene + " of the " + space + "\"}]}";
      catalog.files[file] = {text.size(), engine::ToHex(engine::Sha256(text))};
      web.Answer(host + file, text);
    }
    const std::string place = catalog.folder + "/catalog.json";
    web.Answer(kHost + std::string("/1/") + place, WriteJson(engine::ToJson(catalog)));
    list.push_back(engine::Json::Object{{"engine_name", space}, {"module_link", place}});
  }
  spaces.Set("data", list);
  web.Answer(kSpacesPath, WriteJson(spaces));

  // Waits only until a scene of that name is active, which any of the spaces could satisfy, so an
  // object has to be looked for after each use.
  const auto useDoor = [&](const std::string& scene) {
    auto& door = world.Add<AddressableSceneLoader>("Door");
    engine::Foreign::Mark(door.Owner());
    door.LoadSceneAsync(scene);
    EXPECT_TRUE(world.Until([&] { return Scenes::Active().Name() == scene; }));
  };
  // The Museum comes again after the Castle, so the answer can be neither the catalog read first
  // nor the one read last.
  for (const std::string space : {"Museum", "Castle", "Museum"}) {
    ASSERT_THAT(Enter(space), Contains("done"));
    useDoor("Cellar");
    EXPECT_TRUE(Scenes::FindObject("Cellar of the " + space));
    Enter("Cellar");
    EXPECT_TRUE(Scenes::FindObject("Cellar of the " + space)) << "also if the program leads back";
    useDoor("Park");
    EXPECT_TRUE(Scenes::FindObject("Park of the " + space));
    // Neither space has a scene called Attic, so here the door leads out to the listed space of
    // that name.
    useDoor("Attic");
    EXPECT_TRUE(Scenes::FindObject("Floor of the Attic"));
    Enter("Park");
    EXPECT_TRUE(Scenes::FindObject("Floor of the Park")) << "the list of spaces means that one";
  }
  for (const std::string space : {"Castle", "Museum"}) {
    ASSERT_THAT(Enter(space + "/Park"), Contains("done"));
    EXPECT_TRUE(Scenes::FindObject("Park of the " + space));
    // The active scene is called just "Park", as is a listed space, so starting again by that name
    // must also keep to the space it belongs to.
    loader->ReloadCurrentSceneByName();
    ASSERT_TRUE(world.Until([&] { return !loader->isLoading(); }));
    EXPECT_TRUE(Scenes::FindObject("Park of the " + space)) << "it starts again";
  }
  // With the space named in front, the scene is looked for in that space alone. The listed Attic
  // does not step in.
  EXPECT_THAT(Enter("Museum/Attic"), Contains(StartsWith("Scene 'Attic' not found")));
}

TEST_F(AddressableSceneLoaderTest, OfSeveralSpacesInACatalogAFurtherSceneIsOfTheOneThatLeadsThere) {
  engine::ContentCatalog catalog;
  catalog.folder = "spaces/Town";
  const std::string place = "spaces/Town/catalog.json", text = R"({"objects": []})";
  std::vector<engine::Json> list;
  for (const std::string scene : {"Bakery", "Cellar", "Mill"}) {
    const std::string file = "scenes/" + scene + ".json";
    catalog.files[file] = {text.size(), engine::ToHex(engine::Sha256(text))};
    web.Answer(kHost + std::string("/1/spaces/Town/") + file, text);
    // The Cellar is in the catalog but not in the list, so it has no entry of its own and must be
    // told under the space that leads there.
    if (scene == "Cellar") continue;
    list.push_back(engine::Json::Object{{"engine_name", scene}, {"module_link", place}});
  }
  web.Answer(kHost + std::string("/1/") + place, WriteJson(engine::ToJson(catalog)));
  engine::Json spaces;
  spaces.Set("data", list);
  web.Answer(kSpacesPath, WriteJson(spaces));
  // Both spaces share one catalog, so its address can't tell them apart. Entering them in turn
  // shows that the way taken decides, not the order of the list.
  for (const std::string space : {"Mill", "Bakery", "Mill"}) {
    ASSERT_THAT(Enter(space), Contains("done"));
    auto& door = world.Add<AddressableSceneLoader>("Door");
    engine::Foreign::Mark(door.Owner());
    door.LoadSceneAsync("Cellar");
    ASSERT_TRUE(world.Until([&] { return Scenes::Active().Name() == "Cellar"; }));
    EXPECT_THAT(diary.Take(), Contains(space)) << "on the loading screen";
    EXPECT_EQ(LoadAllCatalogs::ListedName("Cellar", AddressableCatalogLoader::AddressOf(place)),
              space);
  }
  // The Mill was entered last, so the Bakery can only be known from the name in front of the
  // slash.
  ASSERT_THAT(Enter("Bakery/Cellar"), Contains("done"));
  EXPECT_EQ(LoadAllCatalogs::ListedName("Cellar", LoadAllCatalogs::AddressOfSpace()), "Bakery");
}

TEST_F(AddressableSceneLoaderTest, ASpacesDoorLeadsOnlyToSpacesAndNeverStopsThePerson) {
  const std::string program = world.platform.folder + "/program/scenes/";
  for (const char* own : {"Visit", "ZevMap"}) engine::WriteFile(program + own + ".json", "{}");
  engine::Assets::AddFolder(world.platform.folder + "/program");
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  // Lets a fixed second pass and does not wait for a load to end, because some of these doors are
  // meant to do nothing.
  const auto useDoor = [&](const std::string& scene) {
    auto& door = world.Add<AddressableSceneLoader>("Door");
    engine::Foreign::Mark(door.Owner());
    door.LoadSceneAsync(scene);
    world.Seconds(1);
    return diary.Take();
  };
  // The program has a scene of this name, but a door of a space may not open it. The name itself
  // is not written first, since the failure is the only line.
  EXPECT_THAT(useDoor("Visit"), ElementsAre(StartsWith("Scene 'Visit' not found")))
      << "the loading screen doesn't come";
  EXPECT_THAT(useDoor("ZevMap"), IsEmpty()) << "it waits after a failure";
  world.Seconds(5);
  EXPECT_THAT(useDoor("ZevMap"), Contains("done"));

  ASSERT_THAT(Enter("Attic"), Contains("done"));
  loader->LoadSceneAsync("Park");
  world.Frames(2);
  {
    const engine::Acting space(engine::Actor::Stranger);
    // Called in the name of the space, so it must not stop the load that the person has begun. The
    // door to ZevMap does not replace it either: the "done" below belongs to the Park.
    loader->CancelAllDownloadOperations();
  }
  EXPECT_THAT(useDoor("ZevMap"), Contains("done"));
  EXPECT_EQ(Scenes::Active().Name(), "Park");

  // Each cancelled load makes doors wait longer. After the first, a door used at 3 s does nothing
  // and one used at 6 s opens; then it is 8 and 11 s, and at last 18 and 21 s.
  for (int wait : {5, 10, 20}) {
    loader->CancelAllLoads();
    world.Seconds(wait - 2);
    EXPECT_THAT(useDoor("Attic"), IsEmpty()) << "he has had " << wait - 2 << " s to go elsewhere";
    world.Seconds(2);
    EXPECT_THAT(useDoor("Attic"), Contains("done")) << wait;
  }
  // Entering a space by choice puts the wait back to its beginning. After the 20 s of the last
  // round, 6 s are enough again.
  ASSERT_THAT(Enter("Park"), Contains("done"));
  loader->CancelAllLoads();
  world.Seconds(6);
  EXPECT_THAT(useDoor("Attic"), Contains("done")) << "he has chosen a space himself meanwhile";
}

TEST_F(AddressableSceneLoaderTest, WhatASpaceAddsOrBeginsWithWaitsUnseenUntilItMay) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  // These loaders are never told to load. They begin by themselves with their default scene, as
  // something placed in a space would.
  const auto start = [&](const char* scene, engine::LoadMode mode) {
    auto& starting = world.Add<AddressableSceneLoader>("Starting");
    engine::Foreign::Mark(starting.Owner());
    starting.loadOnStart = true;
    starting.defaultSceneName = scene;
    starting.loadMode = mode;
  };
  loader->CancelAllLoads();
  start("Park", engine::LoadMode::Additive);
  world.Seconds(2);
  // A failure of the person's own in the middle of the wait does not lengthen it: about 4 s after
  // the cancelling nothing has been added, and within 2 s more it has.
  loader->LoadSceneAsync("Moon");
  world.Seconds(2);
  EXPECT_THAT(diary.Take(), ElementsAre("Moon", HasSubstr("not found")))
      << "nothing covers the screen";
  EXPECT_FALSE(HasAnotherScene());
  EXPECT_TRUE(world.Until(HasAnotherScene, 2));

  // Cancelled twice, the wait would be 10 s. As the person then enters the Park himself, the added
  // scene may come within a second.
  loader->CancelAllLoads();
  loader->CancelAllLoads();
  ASSERT_THAT(Enter("Park"), Contains("done"));
  start("Attic", engine::LoadMode::Additive);
  EXPECT_TRUE(world.Until(HasAnotherScene, 1)) << "he is where he chose to go";

  loader->CancelAllLoads();
  start("Attic", engine::LoadMode::Single);
  // The two scenes at this point are the Park and the Attic added above. Only when the wait is
  // over does the Single load replace both.
  world.Seconds(3);
  EXPECT_TRUE(HasAnotherScene());
  EXPECT_TRUE(world.Until([] { return Scenes::All().size() == 1; }, 3)) << "its entrance leads on";
}

TEST_F(AddressableSceneLoaderTest, ASpaceThatLacksAnAddedSceneStillLeadsElsewhere) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  auto& adding = world.Add<AddressableSceneLoader>("Adding");
  auto& door = world.Add<AddressableSceneLoader>("Door");
  for (auto* each : {&adding, &door}) engine::Foreign::Mark(each->Owner());
  adding.loadMode = engine::LoadMode::Additive;
  adding.LoadSceneAsync("Nowhere");
  ASSERT_TRUE(world.Until([&] { return !adding.isLoading(); }));
  // The same loader has just failed, so it is held back for a while, yet its wish is kept and
  // carried out later without a further call.
  adding.LoadSceneAsync("Park");
  world.Seconds(2);
  EXPECT_FALSE(HasAnotherScene()) << "it doesn't try again and again";
  EXPECT_TRUE(world.Until(HasAnotherScene));
  adding.LoadSceneAsync("Nowhere");
  ASSERT_TRUE(world.Until([&] { return !adding.isLoading(); }));
  // Another loader that leads elsewhere is not held up by the failed addition and opens within a
  // second.
  door.LoadSceneAsync("Park");
  EXPECT_TRUE(world.Until([] { return Scenes::All().size() == 1; }, 1));
}

TEST_F(AddressableSceneLoaderTest, WhoeverCancelsHisWayElsewhereStillGetsWhatTheSpaceAdds) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  auto& adding = world.Add<AddressableSceneLoader>("Adding");
  engine::Foreign::Mark(adding.Owner());
  adding.loadMode = engine::LoadMode::Additive;
  // Keeps both loads of the same scene under way, so that cancelling the person's own can be seen
  // to leave the space's addition alone.
  web.paused = true;
  adding.LoadSceneAsync("Park");
  world.Frames(5);
  loader->LoadSceneAsync("Park");
  world.Frames(5);
  loader->CancelAllLoads();
  // Drops what the person's own load has written, so a "Park" found afterwards could only come
  // from the addition.
  diary.Take();
  web.paused = false;
  EXPECT_TRUE(world.Until(HasAnotherScene));
  EXPECT_THAT(diary.Take(), testing::Not(Contains("Park"))) << "nothing covers the screen";
  EXPECT_FALSE(loader->isLoading());
}

TEST_F(AddressableSceneLoaderTest, OfTwoThatAddASceneOneMayGiveUp) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  engine::Ref<AddressableSceneLoader> both[2];
  for (auto& adding : both) {
    adding = &world.Add<AddressableSceneLoader>("Adding");
    adding->loadMode = engine::LoadMode::Additive;
    adding->LoadSceneAsync("Park");
  }
  // Cancels only when the download has begun and not ended, since both loaders then depend on the
  // same one and it must go on for the second.
  ASSERT_TRUE(world.Until([&] {
    const auto& scene = both[0]->OperationHandle();
    return scene.IsValid() && !scene.IsDone();
  }));
  both[0]->CancelDownloadOperation();
  EXPECT_TRUE(world.Until(HasAnotherScene));
  EXPECT_FALSE(both[1]->isLoading());
}

TEST_F(AddressableSceneLoaderTest, AFullDiskIsToldAndTheNextAttemptSucceeds) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  // By default this signal ends the process when a file grows past its limit. Ignored, it lets the
  // write fail with "File too large", which the loader can then report.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit limit{};
  getrlimit(RLIMIT_FSIZE, &limit);
  // Only the soft limit is lowered. The hard one stays, as a process without privileges could not
  // raise it again.
  const rlimit full{10, limit.rlim_max};
  setrlimit(RLIMIT_FSIZE, &full);
  // Checked with EXPECT, because an ASSERT that fails would leave the test before the limit is put
  // back, and it holds for the whole process.
  EXPECT_THAT(Enter("Park"), Contains(HasSubstr("The file cannot be written: File too large")));
  EXPECT_EQ(Scenes::Active().Name(), "Attic");
  setrlimit(RLIMIT_FSIZE, &limit);
  EXPECT_THAT(Enter("Park"), Contains("done"));
}

TEST_F(AddressableSceneLoaderTest, AListThatCanNotBeReadHoldsUpNobody) {
  // A page in place of the list is told as a scene that was not found. It must not be kept as the
  // list, or the next try would fail as well.
  web.Answer(kSpacesPath, "<html>");
  EXPECT_THAT(Enter("Park"), ElementsAre("Park", StartsWith("Scene 'Park' not found")));
  ServeAll();
  EXPECT_THAT(Enter("Park"), Contains("done"));
}

TEST_F(AddressableSceneLoaderTest, ALargeDownloadWaitsForPermission) {
  loader->allowedToDownload = false;
  loader->onDownloadPermissionRequest.Add(&diary, &Diary::Write);
  loader->LoadSceneAsync("Park");
  world.Seconds(3);
  EXPECT_EQ(diary.Take().size(), 3u) << "its name, its size, and the question";
  EXPECT_EQ(Asked("Park.json"), 0);
  // A second call while the first waits for permission is not queued. It leaves a warning and the
  // first load goes on as it was.
  loader->LoadSceneAsync("Park");
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning),
              ElementsAre(HasSubstr("is busy loading another scene: Park")));
  loader->AllowDownload();
  world.Seconds(1);
  EXPECT_EQ(Scenes::Active().Name(), "Park");
  EXPECT_FALSE(loader->isLoading());
}

TEST_F(AddressableSceneLoaderTest, ACancelledLoadSaysSoAndMakesRoomForTheNext) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  loader->CancelDownloadOperation();
  EXPECT_THAT(diary.Take(), IsEmpty()) << "there is nothing to cancel";
  loader->LoadSceneAsync("Park");
  // Waits until there is a download that has not ended, so that the cancelling has something to
  // stop.
  ASSERT_TRUE(world.Until(
      [&] { return loader->OperationHandle().IsValid() && !loader->OperationHandle().IsDone(); }));
  diary.Take();
  loader->CancelAllDownloadOperations();
  world.Frames(2);
  EXPECT_THAT(diary.Take(), ElementsAre("Downloading Park has been canceled"));
  EXPECT_EQ(Scenes::Active().Name(), "Attic");
  EXPECT_THAT(Enter("Park"), Contains("done"));
}

TEST_F(AddressableSceneLoaderTest, ADoorsLoadIsCancelledAlsoWhileItsCatalogIsSlow) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  auto& door = world.Add<AddressableSceneLoader>("Door");
  engine::Foreign::Mark(door.Owner());
  // Paused before the door is used, so the load is held up at its catalog. Cancelling has to work
  // there too, and the late answer must not bring the load back to life.
  web.paused = true;
  door.LoadSceneAsync("Park");
  world.Frames(5);
  EXPECT_THAT(diary.Take(), ElementsAre("Park")) << "the loading screen, where he can cancel";
  loader->CancelAllLoads();
  EXPECT_FALSE(door.isLoading());
  web.paused = false;
  world.Seconds(1);
  EXPECT_EQ(Scenes::Active().Name(), "Attic");
}

TEST_F(AddressableSceneLoaderTest, ADoorThatIsSwitchedOffOnTheWayTakesItsLoadingScreenAlong) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  auto& door = world.Add<AddressableSceneLoader>("Door");
  engine::Foreign::Mark(door.Owner());
  web.paused = true;
  door.LoadSceneAsync("Park");
  world.Frames(5);
  EXPECT_THAT(diary.Take(), ElementsAre("Park"));
  // The message is expected at once, with no frame in between, so switching the owner off must
  // cancel the load there and then.
  door.Owner().SetActive(false);
  EXPECT_THAT(diary.Take(), ElementsAre("Downloading Park has been canceled"));
  web.paused = false;
  world.Seconds(1);
  EXPECT_EQ(Scenes::Active().Name(), "Attic");
  // Unlike a load the person cancels, this one brings no wait: the same door opens the Park within
  // a second.
  door.Owner().SetActive(true);
  door.LoadSceneAsync("Park");
  EXPECT_TRUE(world.Until([] { return Scenes::Active().Name() == "Park"; }, 1));
}

TEST_F(AddressableSceneLoaderTest, AClickCountsWhileTheSameLoaderWaits) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  loader->CancelAllLoads();
  auto& entrance = world.Add<AddressableSceneLoader>("Entrance");
  engine::Foreign::Mark(entrance.Owner());
  entrance.loadOnStart = true;
  entrance.defaultSceneName = "Park";
  world.Seconds(1);
  ASSERT_EQ(Scenes::Active().Name(), "Attic");
  // Both of these last until the end of the test. The click makes what follows the person's act,
  // even though it is carried out in the name of the space.
  const engine::PersonsAct click;
  const engine::Acting space(engine::Actor::Stranger);
  // The loader is already waiting for this very scene. The call must not be dropped as a
  // repetition but end the wait, of which about 1 s has passed.
  entrance.LoadDefaultSceneAsync();
  EXPECT_TRUE(world.Until([] { return Scenes::Active().Name() == "Park"; }, 1));
}

TEST_F(AddressableSceneLoaderTest, TheLatestWishCountsWhoeverLoads) {
  auto& link = diary.Owner().Add<AddressableSceneLoader>();
  // The earlier load is overtaken at two points: first while the paused web holds it up, then with
  // its operation under way and its owner switched off.
  for (const bool isDownloading : {false, true}) {
    auto& door = world.Add<AddressableSceneLoader>("Door");
    if (!isDownloading) web.paused = true;
    door.LoadSceneAsync("Park");
    if (isDownloading) {
      ASSERT_TRUE(world.Until([&] { return door.OperationHandle().IsValid(); }));
      door.Owner().SetActive(false);  // its screen has been closed
    }
    world.Frames(2);
    link.LoadSceneAsync("Attic");
    web.paused = false;
    diary.Take();
    world.Seconds(3);
    EXPECT_EQ(Scenes::Active().Name(), "Attic");
    // The name of the Attic was taken just before, so size and success are all that remains. A
    // further line would come from the load that was overtaken.
    EXPECT_THAT(diary.Take(), ElementsAre(testing::_, "done")) << "the size of the Attic alone";
    // Leaves the next round in the Park with an empty cache, so that both spaces have to be
    // downloaded again.
    Enter("Park");
    loader->ClearCache();
  }
}

TEST_F(AddressableSceneLoaderTest, WhoeverLeavesWaitsForWhatHasHappenedBeforeAndNoLonger) {
  struct BlinkingLamps : engine::Component {
    // Asks for two more seconds in each frame. If requests made after the leaving has begun still
    // counted, nobody could ever leave; instead it ends between 1.9 and 2.4 s.
    void EachFrame() override { PersonsWay::StayFor(engine::RealDelay(2)); }
  };
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  world.Add<BlinkingLamps>();
  world.Frames(2);
  loader->LoadSceneAsync("Park");
  const auto hasLeft = [] { return Scenes::Active().Name() == "Park"; };
  EXPECT_FALSE(world.Until(hasLeft, 1.9)) << "the others have yet to hear of it";
  EXPECT_TRUE(world.Until(hasLeft, 0.5));
}

TEST_F(AddressableSceneLoaderTest, ALoaderInTheSceneThatGoesStillTellsThatTheNextHasOpened) {
  // Takes the place of the fixture's loader and belongs to the scene that is left, so it is gone
  // by the end of the load and the Ref is empty.
  loader = &world.Add<AddressableSceneLoader>("Portal");
  EXPECT_THAT(Enter("Park"), Contains("done"));
  EXPECT_FALSE(loader);
}

TEST_F(AddressableSceneLoaderTest, AnAddedSceneLeavesTheOthersAndAHeldOneWaits) {
  loader->loadMode = engine::LoadMode::Additive;
  EXPECT_THAT(Enter("Park"), Contains("done"));
  EXPECT_EQ(Scenes::Active().Name(), "Park");
  EXPECT_EQ(Scenes::All().size(), 2u);

  loader->loadMode = engine::LoadMode::Single;
  loader->manualActivation = true;
  // A held scene is told as done as soon as it is ready, though the Park stays active until
  // ActivateSceneManually is called.
  EXPECT_THAT(Enter("Attic"), Contains("done"));
  world.Seconds(1);
  EXPECT_EQ(Scenes::Active().Name(), "Park");
  loader->ActivateSceneManually();
  world.Frames(3);
  EXPECT_EQ(Scenes::Active().Name(), "Attic");
  EXPECT_EQ(Scenes::All().size(), 1u);
}

TEST_F(AddressableSceneLoaderTest, ASceneIsAddedOnceAndTheSpaceStartsAgainAsAWhole) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  loader->loadMode = engine::LoadMode::Additive;
  // The count stays at two: the Park is added once, its repetition adds nothing, and the Attic is
  // already open as the space itself.
  for (const char* scene : {"Park", "Park", "Attic"}) {
    EXPECT_THAT(Enter(scene), Contains("done")) << scene;
    EXPECT_EQ(Scenes::All().size(), 2u) << scene;
  }
  Enter("Park");
  EXPECT_EQ(Scenes::Active().Name(), "Park");
  loader->loadMode = engine::LoadMode::Single;
  // The added Park is the active scene, yet what starts again is the Attic, the scene entered in
  // Single mode, and the Park closes with it.
  loader->ReloadCurrentSceneByName();
  ASSERT_TRUE(world.Until([&] { return !loader->isLoading(); }));
  EXPECT_EQ(Scenes::Active().Name(), "Attic");
  EXPECT_EQ(Scenes::All().size(), 1u);
  loader->loadMode = engine::LoadMode::Additive;
  // If the Park were still noted as added after the restart, this call would do nothing and only
  // one scene would be open.
  Enter("Park");
  EXPECT_EQ(Scenes::All().size(), 2u) << "it has gone with the others";
}

TEST_F(AddressableSceneLoaderTest, AnAddedSceneDoesNotComeAfterItsVisitorHasLeft) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  auto& adding = world.Add<AddressableSceneLoader>("Adding");
  adding.loadMode = engine::LoadMode::Additive;
  adding.LoadSceneAsync("Park");
  ASSERT_TRUE(world.Until([&] { return adding.OperationHandle().IsValid(); }));
  // Changes the scene without any loader, so the addition is not cancelled by a call and must
  // notice by itself that its scene has gone.
  Scenes::Load("Hall", [] {});
  world.Seconds(2);
  EXPECT_EQ(Scenes::Active().Name(), "Hall");
  EXPECT_EQ(Scenes::All().size(), 1u);
}

TEST_F(AddressableSceneLoaderTest, ASceneThatIsHeldOpensForWhoeverDoesNotHoldIt) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  auto& holding = world.Add<AddressableSceneLoader>("Holding");
  holding.loadMode = loader->loadMode = engine::LoadMode::Additive;
  holding.manualActivation = true;
  holding.LoadSceneAsync("Park");
  // The held load counts as finished while the Attic is still active. Another loader that asks for
  // the same scene opens that one and does not add a copy.
  ASSERT_TRUE(world.Until([&] { return !holding.isLoading(); }));
  EXPECT_EQ(Scenes::Active().Name(), "Attic");
  EXPECT_THAT(Enter("Park"), Contains("done"));
  EXPECT_TRUE(world.Until([&] { return Scenes::Active().Name() == "Park"; }, 1));
  EXPECT_EQ(Scenes::All().size(), 2u);
}

TEST_F(AddressableSceneLoaderTest, WhoeverGivesUpAddingASceneDoesNotStopWhoeverGoesThere) {
  ASSERT_THAT(Enter("Attic"), Contains("done"));
  auto& adding = world.Add<AddressableSceneLoader>("Adding");
  adding.loadMode = engine::LoadMode::Additive;
  // Keeps the addition short of its download until the person's own load of the same scene is
  // under way, so that it joins later and then gives up.
  adding.allowedToDownload = false;
  adding.LoadSceneAsync("Park");
  world.Seconds(1);
  web.paused = true;
  loader->LoadSceneAsync("Park");
  ASSERT_TRUE(world.Until([&] {
    const auto& way = loader->OperationHandle();
    return way.IsValid() && !way.IsDone();
  }));
  adding.AllowDownload();
  ASSERT_TRUE(world.Until([&] { return adding.OperationHandle().IsValid(); }));
  adding.CancelDownloadOperation();
  web.paused = false;
  EXPECT_TRUE(world.Until([&] { return Scenes::Active().Name() == "Park"; }));
}

TEST_F(AddressableSceneLoaderTest, WithoutANameItOpensTheDefaultAndOldSpellingsWork) {
  loader->LoadSceneAsync("");
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error),
              ElementsAre("[AddressableSceneLoader] defaultSceneName is not set"));
  loader->defaultSceneAssetReference = engine::ContentReference("Attic");
  EXPECT_THAT(Enter(""), Contains("done"));
  EXPECT_EQ(Scenes::Active().Name(), "Attic");
  session::ZevConfig::nextSceneName = "Park";
  loader->LoadNexSceneAsync();
  // The load begun just before is still under way, so this call changes nothing. Otherwise the
  // default, the Attic, would open and not the Park.
  loader->LoadSceneAsync("");  // too late
  world.Seconds(2);
  EXPECT_EQ(Scenes::Active().Name(), "Park");

  web.Answer(kSpacesPath, R"({"data": [{"engine_name": "hall", "module_link": "hall.json"}]})");
  // The list already read would be used again otherwise, and the entry in small letters would go
  // unseen.
  GetSpaceAlias::cachedResponse.reset();
  diary.Take();
  // The failure names the catalog from the list, so "Hall" has matched the entry "hall". Without a
  // match the message would say that the scene was not found.
  EXPECT_THAT(Enter("Hall"), ElementsAre("Hall", HasSubstr("'hall.json'")));
}

TEST(BytesToString, RoundsToOneDecimalOfTheLargestUnit) {
  // 1331 / 1024 is 1.2998 and gives "1.3KB", while a whole result such as 1048576 has no decimal.
  // The smallest 64-bit number has no positive counterpart, so it can't simply be negated first.
  const std::pair<std::int64_t, const char*> cases[] = {
      {0, "0B"},       {512, "512B"},    {1536, "1.5KB"},    {1048576, "1MB"},   {-2048, "-2KB"},
      {1331, "1.3KB"}, {1 << 30, "1GB"}, {INT64_MAX, "8EB"}, {INT64_MIN, "-8EB"}};
  for (const auto& [octets, text] : cases) {
    EXPECT_EQ(AddressableSceneLoader::BytesToString(octets), text);
  }
}

}  // namespace
}  // namespace zevrin::content
