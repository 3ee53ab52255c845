/*
 * Tests how catalogs are found, fetched, remembered and updated, and how the server side makes and
 * serves them. Client tests ask AddressableCatalogLoader through Load, run some frames and compare
 * the outcome with the requests that the fake web has seen. Server tests build a folder of spaces
 * on disk and ask local::ServedSpaces, either directly or through the fake web. The host that
 * content comes from is kept in preferences and static state, which several tests change on
 * purpose.
 */
#include "content/AddressableCatalogLoader.h"

#include <future>
#include <thread>

#include "content/AddressableSceneLoader.h"
#include "content/AddressablesConfig.h"
#include "content/AddressablesLoadPathObject.h"
#include "content/LoadAddressableCatalog.h"
#include "content/tests/ContentTest.h"
#include "engine/platform/Files.h"
#include "engine/scene/Foreign.h"
#include "engine/web/ServedFolder.h"

namespace zevrin::content {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Key;
using testing::Not;

struct AddressableCatalogLoaderTest : ContentTest {
  /// What a call gives back: "Park" for its catalog, "none", or "" when it doesn't call back.
  std::shared_ptr<std::string> Load(const std::string& path, bool forceReload = false) {
    // Shared with the callback, which may run frames after this method has returned; until then
    // the text stays empty.
    auto outcome = std::make_shared<std::string>();
    AddressableCatalogLoader::LoadFrom(
        path, [=](const auto& catalog) { *outcome = catalog ? catalog->folder : "none"; }, {},
        forceReload)
        .Forget();
    return outcome;
  }
};

TEST_F(AddressableCatalogLoaderTest, PathsLeadBelowTheLoadPathAndAddressesWhereTheySay) {
  struct Case {
    std::string path, asked, outcome;
  };
  // Blanks and leading slashes go, and so does each "External/". What is left is put below the
  // load path, while a path with a scheme is asked for as it stands; "c:" counts as one.
  const Case cases[] = {
      {"//spaces/Park/catalog.json ", "http://content.test/1/spaces/Park/catalog.json",
       "spaces/Park"},
      {"External/spaces/External/Attic/catalog.json",
       "http://content.test/1/spaces/Attic/catalog.json", "spaces/Attic"},
      {"http://elsewhere.test/catalog.json", "http://elsewhere.test/catalog.json", "none"},
      {"c:/catalog.json", "c:/catalog.json", "none"}};
  for (const auto& [path, asked, outcome] : cases) {
    const auto got = Load(path);
    world.Frames(6);
    EXPECT_EQ(*got, outcome) << path;
    EXPECT_EQ(web.Requests().back().address, asked);
  }
  // Read without running a frame: a blank path brings no callback within the call.
  EXPECT_EQ(*Load("  "), "");
}

TEST_F(AddressableCatalogLoaderTest, ACatalogIsFetchedOnceHoweverManyAskForIt) {
  auto& diary = world.Add<Diary>();
  AddressableCatalogLoader::OnCatalogLoaded.Add(&diary, &Diary::WriteDone);
  const std::string path = "spaces/Park/catalog.json";
  // The second call comes while the first is still under way and must join it: both get the
  // catalog, yet there are two requests in all and one event.
  const auto first = Load(path), second = Load(path);
  world.Frames(6);
  EXPECT_EQ(*first, "spaces/Park");
  EXPECT_EQ(*second, "spaces/Park");
  EXPECT_EQ(*Load(path), "spaces/Park") << "at once";
  EXPECT_EQ(Asked(path), 2) << "whether it is there, and for it";
  EXPECT_EQ(diary.Take().size(), 1u);
  // A forced reload repeats both requests, 2 + 2 = 4, and the event, but takes the place of the
  // old catalog instead of adding a second one.
  Load(path, true);
  world.Frames(6);
  EXPECT_EQ(Asked(path), 4);
  EXPECT_EQ(diary.Take().size(), 1u);
  EXPECT_EQ(AddressableCatalogLoader::LoadedCatalogs().size(), 1u);
}

TEST_F(AddressableCatalogLoaderTest, WhatCanNotBeHadIsTriedAgainWhenAskedForAgain) {
  const std::string path = "spaces/Park/catalog.json";
  web.Answer(kHost + std::string("/1/") + path, 404);
  const auto missing = Load(path);
  world.Frames(6);
  EXPECT_EQ(*missing, "none");
  // Only the question whether it is there went out; after a 404 the catalog itself isn't asked
  // for.
  EXPECT_EQ(Asked(path), 1);
  // Now the address answers, but with something that is no catalog. That gives "none" as well and
  // isn't remembered either, or the last load would fail.
  web.Answer(kHost + std::string("/1/") + path, "<html>");
  const auto broken = Load(path);
  world.Frames(6);
  EXPECT_EQ(*broken, "none");
  ServeAll();
  const auto found = Load(path);
  world.Frames(6);
  EXPECT_EQ(*found, "spaces/Park");
}

TEST_F(AddressableCatalogLoaderTest, TheHostCanBeOverriddenAndTheSceneHearsOfIt) {
  auto& diary = world.Add<Diary>();
  auto& config = world.Add<AddressablesConfig>();
  config.onRemoteLoadPathInitialized.Add(&diary, &Diary::Write);
  world.Frames(2);
  EXPECT_TRUE(diary.lines.empty()) << "no content is known yet";
  // Set before the content starts, the override counts at once, and the event brings it with the
  // "/1" of the load path. Set afterwards, it is only saved and needs a restart.
  AddressablesConfig::SetBaseURL("http://other.test");
  engine::Content::Start();
  world.Frames(3);
  EXPECT_THAT(diary.lines, ElementsAre("http://other.test/1"));
  AddressablesConfig::SetBaseURL("http://third.test");
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning),
              Contains("[AddressablesConfig] Saved override for AddressablesConfig.BaseURL = "
                       "'http://third.test' Restart required!"));
  AddressablesConfig::SetBaseURL("");
  EXPECT_EQ(AddressablesLoadPathObject::BaseURL(), "https://content.zevrin.example");
}

TEST_F(AddressableCatalogLoaderTest, TheUsualHostTakesThePlaceOfOneThatHasGone) {
  const std::string usual = "https://content.zevrin.example";
  web.Answer(usual + "/1/**", local::ServedSpaces(TEST_ASSETS));
  engine::Preferences::Set("AddressablesConfig.BaseURL", "http://gone.test");
  // The second space shows that content keeps coming from the usual host after the first detour.
  for (const std::string space : {"spaces/Park", "spaces/Attic"}) {
    const auto got = Load(space + "/catalog.json");
    world.Frames(8);
    EXPECT_EQ(*got, space);
  }
  // The override is passed over, not erased, so it can count again another time.
  EXPECT_EQ(engine::Preferences::Text("AddressablesConfig.BaseURL"), "http://gone.test");
  // Reset so that the check below judges the new override itself and not what the lost host has
  // left behind.
  AddressablesLoadPathObject::isOverrideDead = false;
  engine::Preferences::Set("AddressablesConfig.BaseURL", R"({"position": {}})");
  EXPECT_EQ(AddressablesLoadPathObject::BaseURL(), usual) << "that is no host";
}

TEST_F(AddressableCatalogLoaderTest, AnyWebServerCanOfferSpacesOnceTheirCatalogsAreWritten) {
  const std::filesystem::path folder = world.platform.folder + "/site";
  // The folder isn't there yet, and WriteCatalogs doesn't make it.
  EXPECT_THROW(local::ServedSpaces::WriteCatalogs(folder), std::runtime_error);
  std::filesystem::create_directories(folder);
  std::filesystem::copy(std::filesystem::path(TEST_ASSETS) / "spaces", folder / "spaces",
                        std::filesystem::copy_options::recursive);
  // Shaders lie outside "spaces" and still get a catalog, one for the whole folder.
  engine::WriteFile(folder / "preload-shaders/all/Lit.glsl", "");
  local::ServedSpaces::WriteCatalogs(folder);
  const auto catalogs = local::ServedSpaces::WriteCatalogs(folder);  // replaces the first ones
  ASSERT_THAT(catalogs, Contains(folder / "spaces/Park/catalog.json"));
  EXPECT_THAT(catalogs, Contains(folder / "preload-shaders/catalog.json"));
  // The web server may run as another user, who has to be able to read the catalogs.
  const auto rights = std::filesystem::status(catalogs.front()).permissions();
  EXPECT_NE(rights & std::filesystem::perms::others_read, std::filesystem::perms::none);

  // From here a plain file server answers, so the catalog can only be the one written to disk.
  web.Answer(kHost + std::string("/1/**"), engine::ServedFolder(folder));
  const auto got = Load("spaces/Park/catalog.json");
  world.Frames(8);
  EXPECT_EQ(*got, "spaces/Park");
}

// Calls the handler directly with the path as its wildcard, so nothing on the way can tidy up a
// ".." before it arrives.
int StatusOf(const local::ServedSpaces& spaces, const std::string& path) {
  engine::HttpRequest request;
  request.wildcards = {path};
  return spaces(request).status;
}

TEST_F(AddressableCatalogLoaderTest, ASpaceMayBeALinkToAFolderElsewhereAndGivesNothingBesideIt) {
  const std::filesystem::path folder = world.platform.folder + "/assets";
  std::filesystem::create_directories(folder / "spaces");
  engine::WriteFile(folder / "key", "secret");
  // The target is made absolute, since a relative one would be looked up from the folder that
  // holds the link.
  std::filesystem::create_directory_symlink(std::filesystem::canonical(TEST_ASSETS "/spaces/Park"),
                                            folder / "spaces/Own");
  const local::ServedSpaces spaces(folder);
  for (const auto* there : {"spaces/Own/catalog.json", "spaces/Own/scenes/Park.json"}) {
    EXPECT_EQ(StatusOf(spaces, there), 200) << there;
  }
  // Each of these has a ".." in it, lies outside any space or names no file in one. A ".." is
  // refused even where the path leads back into "spaces".
  for (const auto* missing :
       {"spaces/Own/../../key", "spaces/Own/../Attic/catalog.json", "spaces/../key", "key",
        "spaces/catalog.json", "spaces/Own/../../spaces/catalog.json", "spaces/Own", ""}) {
    EXPECT_EQ(StatusOf(spaces, missing), 404) << missing;
  }
}

TEST_F(AddressableCatalogLoaderTest, VisitorsGetNothingThatAnAuthorHides) {
  const std::filesystem::path folder = world.platform.folder + "/assets";
  // A name that starts with a dot hides a file, and as a folder's name everything below it.
  const std::vector<std::string> hidden{"spaces/.git/config", "spaces/Own/.git/config",
                                        "spaces/Own/.git/photo", "spaces/Own/scenes/.Own.json.swp"};
  for (const auto& each : hidden) engine::WriteFile(folder / each, "secret");
  const std::string photo = "pictures/Photo.jpg";  // some keep large files that way
  std::filesystem::create_directories(folder / "spaces/Own/pictures");
  // The target is relative to "pictures" and so means "spaces/Own/.git/photo". Asked for by that
  // path it is hidden, but the link has a plain name and is both listed and served: the name that
  // is asked for decides, not where it leads.
  std::filesystem::create_symlink("../.git/photo", folder / "spaces/Own" / photo);
  const auto listed = engine::ContentCatalog::Of(folder, "spaces/Own").files;
  EXPECT_EQ(listed.size(), 1u);
  EXPECT_TRUE(listed.contains(photo));
  const local::ServedSpaces spaces(folder);
  EXPECT_EQ(StatusOf(spaces, "spaces/Own/" + photo), 200);
  for (const auto& each : hidden) EXPECT_EQ(StatusOf(spaces, each), 404) << each;
  // A hidden folder doesn't get a catalog made for it either.
  EXPECT_EQ(StatusOf(spaces, "spaces/Own/.git/catalog.json"), 404);
}

/// Whoever can't fetch all of that is kept out of the space.
TEST_F(AddressableCatalogLoaderTest, ACatalogListsWhatCanBeHadHoweverFilesAreLinked) {
  const std::filesystem::path folder = world.platform.folder + "/assets";
  const auto pictures = folder / "spaces/Own/pictures";
  engine::WriteFile(folder / "Far.jpg", "far");
  engine::WriteFile(folder / "spaces/Own/media/Near.jpg", "near");
  std::filesystem::create_directories(pictures);
  // Leads out of the space to a file that exists, which is the one case that is logged as an
  // error.
  std::filesystem::create_symlink(folder / "Far.jpg", pictures / "Far.jpg");
  std::filesystem::create_symlink("../media/Near.jpg", pictures / "Near.jpg");
  // The target doesn't exist, and the next link leads to itself. Both are left out of the catalog
  // without an error, as the single line expected below shows.
  std::filesystem::create_symlink("Nowhere.jpg", pictures / "Gone.jpg");
  std::filesystem::create_symlink("Round.jpg", pictures / "Round.jpg");
  web.Answer("http://own.test/**", local::ServedSpaces(folder));
  engine::WebRequest request("GET", "http://own.test/spaces/Own/catalog.json");
  request.Send();
  request.Await();
  const auto files = engine::ContentCatalog::Read(request.Body(), "").files;
  // The linked file stands there twice, under its own path and under that of the link.
  EXPECT_THAT(files, ElementsAre(Key("media/Near.jpg"), Key("pictures/Near.jpg")));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), ElementsAre(HasSubstr("Far.jpg leads")));
}

TEST_F(AddressableCatalogLoaderTest, WhatAnAuthorHasChangedStandsInTheNextCatalog) {
  const std::filesystem::path folder = world.platform.folder + "/assets";
  std::filesystem::create_directories(folder / "spaces/Own/scenes");
  web.Answer("http://own.test/**", local::ServedSpaces(folder));
  std::set<std::string> catalogs;
  for (char version = 'a'; version <= 'z'; ++version) {
    // The file keeps its length of one byte and changes in quick succession, so neither its size
    // nor a coarse time of change could tell the versions apart. A catalog kept too long would
    // make the set smaller than 26.
    engine::WriteFile(folder / "spaces/Own/scenes/Own.json", std::string(1, version));
    engine::WebRequest request("GET", "http://own.test/spaces/Own/catalog.json");
    request.Send();
    request.Await();
    catalogs.insert(request.Body());
  }
  EXPECT_EQ(catalogs.size(), 26u);
}

TEST_F(AddressableCatalogLoaderTest, ALargeSpaceKeepsNobodyOutOfTheOthers) {
  const std::filesystem::path folder = world.platform.folder + "/assets";
  const auto film = folder / "spaces/Large/media/Film.mp4";
  for (const auto& file : {film, folder / "spaces/Small/scenes/Small.json"}) {
    std::filesystem::create_directories(file.parent_path());
    engine::WriteFile(file, "");
  }
  // 2^40 bytes that are never written, so the file needs hardly any room on disk where files may
  // have holes, but reading it through does take its time.
  std::filesystem::resize_file(film, std::uintmax_t{1} << 40);  // takes hours
  const auto ask = [&](const std::string& space) {
    engine::HttpRequest request;
    request.wildcards = {"spaces/" + space + "/catalog.json"};
    // The handler's answer carries the slow part as a function, which runs here on a thread of its
    // own, as each request's would.
    return std::async(std::launch::async, local::ServedSpaces(folder)(request).later);
  };
  // Looks through the files this process has open, which Linux lists as links. A descriptor may
  // close between the listing and the look; the error code keeps that from throwing.
  const auto isBeingRead = [&] {
    std::error_code gone;
    for (const auto& open : std::filesystem::directory_iterator("/proc/self/fd")) {
      if (read_symlink(open, gone) == film) return true;
    }
    return false;
  };
  // The small space is asked for only once the film is open, or it might be done before the large
  // one has begun.
  const auto large = ask("Large");
  while (!isBeingRead()) std::this_thread::yield();
  const auto small = ask("Small");
  EXPECT_EQ(small.wait_for(std::chrono::seconds(10)), std::future_status::ready);
  // Ends the reading of the film. The future of std::async waits for its thread when it is
  // destroyed, so without this the test would hang; the check above is an EXPECT so that this line
  // is reached even if it fails.
  std::filesystem::resize_file(film, 0);
}

TEST_F(AddressableCatalogLoaderTest, AMistakeInOneSpaceLeavesTheOthersInTheList) {
  const std::filesystem::path spaces = world.platform.folder + "/assets/spaces";
  // Bad lacks a comma and List is an array. Copy and Good share an engine_name, and Good stays,
  // whose folder bears it, though Copy sorts first. Neither Second nor Zweite is called Third, and
  // there the first one stays.
  const std::pair<const char*, const char*> files[] = {
      {"Bad", R"({"id": 1 "engine_name": "Bad"})"},
      {"Copy", R"({"id": 2, "engine_name": "Good"})"},
      {"Good", R"({"id": 2, "engine_name": "Good"})"},
      {"List", R"([{"id": 3, "engine_name": "List"}])"},
      {"Second", R"({"id": 4, "engine_name": "Third"})"},
      {"Zweite", R"({"id": 5, "engine_name": "Third"})"}};
  for (const auto& [folder, text] : files) {
    std::filesystem::create_directories(spaces / folder);
    engine::WriteFile(spaces / folder / "space.json", text);
  }
  std::filesystem::create_directory(spaces / "Closed");  // as one that belongs to another user
  // A link to itself can't be opened by anyone, whereas missing rights wouldn't stop a test that
  // runs as root.
  std::filesystem::create_symlink("space.json", spaces / "Closed/space.json");
  std::filesystem::create_symlink("Loop", spaces / "Loop");
  std::vector<std::string> catalogs;
  const auto list = local::ServedSpaces::List(spaces.parent_path());
  for (const auto& space : list.Items()) {
    catalogs.push_back(space["module_link"].Text());
  }
  EXPECT_THAT(catalogs,
              testing::ElementsAre("spaces/Good/catalog.json", "spaces/Second/catalog.json"));
  for (const auto* told : {"Bad/space.json: line 1", "Copy/space.json: engine_name: another space",
                           "List/space.json: expected an object", "Zweite/space.json: engine_name",
                           "Closed/space.json", "Loop/space.json"}) {
    EXPECT_THAT(world.lines.Texts(), Contains(testing::HasSubstr(told)));
  }
}

TEST_F(AddressableCatalogLoaderTest, ADownloadedSpaceHasNoSayInWhereContentComesFrom) {
  web.Answer("http://other.test/**", local::ServedSpaces(TEST_ASSETS));
  // Also makes sure that the load path is settled before the stranger acts.
  ASSERT_NE(AddressablesLoadPathObject::LoadPathURL(), "");  // it has been asked long before
  // Holds until the end of the test, so the loader below is set up and started in the stranger's
  // name too.
  const engine::Acting theirs(engine::Actor::Stranger);
  for (const char* setting : {"BaseURLDefault", "resolvedLoadPath"}) {
    auto& settings = *engine::Assets::Load("AddressablesLoadPathObject");
    const auto set = [&] {
      engine::Types::Call(settings, setting, {std::string("http://other.test")});
    };
    // Both ways to set the host by name refuse the call by throwing.
    EXPECT_THROW(set(), std::invalid_argument);
  }
  auto& loader = world.Add<AddressableSceneLoader>();
  loader.customCatalogPath = "http://other.test/spaces/Attic/catalog.json";
  loader.LoadSceneAsync("Attic");
  world.Seconds(3);
  EXPECT_EQ(AddressablesLoadPathObject::BaseURL(), kHost);
  // That host would have answered, so a loaded scene alone proves nothing; the requests show that
  // it was never asked.
  for (const auto& request : web.Requests()) EXPECT_THAT(request.address, Not(HasSubstr("other")));
  EXPECT_EQ(engine::Scenes::Active().Name(), "Attic") << "from where the backend says";
}

TEST_F(AddressableCatalogLoaderTest, AScreenHearsOfEachNewSceneOnce) {
  auto& diary = world.Add<Diary>();
  auto& screen = world.Add<LoadAddressableCatalog>();
  screen.OnSceneKeyDiscovered.Add(&diary, &Diary::Write);
  screen.OnCatalogLoadingCompleted.Add(&diary, &Diary::WriteDone);
  for (int i = 0; i < 2; ++i) {
    screen.LoadFrom("spaces/Park/catalog.json");
    world.Frames(6);
  }
  // The second load finds no new scene but still reports that it is complete.
  EXPECT_THAT(diary.Take(), ElementsAre("Park", "done", "done"));
  screen.LoadFrom("spaces/None/catalog.json");
  world.Frames(6);
  // Completion is reported for a catalog that can't be had, too, so a screen that waits for it
  // isn't left waiting.
  EXPECT_THAT(diary.Take(), ElementsAre("done"));

  // The served catalog is the one already loaded, so there is nothing to update.
  screen.CheckForCatalogUpdates();
  world.Frames(6);
  EXPECT_THAT(world.lines.Texts(), Contains("CheckForCatalogUpdates: 0 updates found"));
  // This text is 38 characters long, the number of bytes that the log line below reports.
  web.Answer(kHost + std::string("/1/spaces/Park/catalog.json"),
             R"({"folder": "spaces/Park", "files": {}})");
  screen.CheckForCatalogUpdates();
  world.Frames(9);
  EXPECT_THAT(world.lines.Texts(),
              Contains(HasSubstr("UpdateCatalogs completed. Updated count: 1 bytes: 38")));
}

}  // namespace
}  // namespace zevrin::content
