/*
 * Runs the content system from catalog to open scene against a fake web, a disk whose free room is
 * set by hand and a cache folder of real files. Each test publishes a catalog, starts operations
 * and lets frames pass until they are done, then looks at the requests, the cached files, the open
 * scene or the error text. Background work runs in place unless a test calls
 * Background::DoInPlace(false), and what a call answers at once depends on that. DiskRoom::SetFree
 * states a figure that removing files doesn't change, so tests that need it to follow the cache
 * set it again. DownloadCache keeps static state for the whole process, which matters to the tests
 * that watch it tidy up.
 */
#include "engine/content/Content.h"

#include <gmock/gmock.h>

#include <atomic>
#include <ctime>
#include <thread>

#include "engine/content/Bundle.h"
#include "engine/content/ContentReference.h"
#include "engine/content/DownloadCache.h"
#include "engine/core/Visit.h"
#include "engine/json/JsonForm.h"
#include "engine/loop/Allowance.h"
#include "engine/loop/Background.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/HeldFile.h"
#include "engine/platform/ProcessFolder.h"
#include "engine/scene/Asset.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/Opening.h"
#include "engine/scene/ReadAhead.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SharedVariable.h"
#include "engine/scene/SharedWatcher.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/web/DiskRoom.h"
#include "engine/web/FakeWeb.h"
#include "engine/web/ServedFolder.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

constexpr char kHost[] = "https://content.test";

/// Another run that lives.
class AnotherWindow {
 public:
  // The text follows the format that DownloadCache writes: a line break, then one folder name per
  // line. A lone line break means that this run needs nothing, while an empty text means that it
  // may need everything.
  void Tell(const std::string& needed) { WriteFile(folder_ / "needed", needed); }

 private:
  // Must be declared before held_, which is made from it.
  const std::filesystem::path folder_ = Folders::Temporary() + "/process-1";
  const HeldFile held_{folder_ / "held"};
};

// Offers a published garden of three files, a scene, a template and a value, and helpers that
// measure what was fetched and what the cache holds.
class ContentTest : public testing::Test {
 protected:
  ContentTest() {
    // The wildcard comes first and the catalog after it, because the catalog is made here and not
    // read from the folder. A test that puts the wildcard back has to serve the catalog again as
    // well.
    web.Answer(kHost + std::string("/**"), ServedFolder(TEST_ASSETS));
    Serve(garden);
  }

  // Changes only what the web answers. The catalog that is already loaded stays as it is until
  // something asks for it anew.
  void Serve(const ContentCatalog& catalog) { web.Answer(address, WriteJson(ToJson(catalog))); }

  /// Lives until an operation is done.
  template <class Operation>
  Operation Done(Operation operation) {
    // An expectation, not an assertion: if the time runs out, the test goes on with an operation
    // that isn't done. The copy that is returned shares its state with the one passed in.
    EXPECT_TRUE(world.Until([&] { return operation.IsDone(); })) << operation.Name();
    return operation;
  }

  /// The paths that were asked for after the catalog.
  std::size_t Fetched() const { return web.Requests().size() - 1; }

  /// Of the shed, with a film.
  std::string ServeShed(const ContentFile& film) {
    // The other files of the shed come through the wildcard, but the film has no answer of its
    // own. A test that wants it fetched must add one, or write it into the cache beforehand.
    ContentCatalog shed = ContentCatalog::Of(TEST_ASSETS, "spaces/Shed");
    shed.files["media/Film.mp4"] = film;
    const std::string place = kHost + std::string("/spaces/Shed/catalog.json");
    web.Answer(place, WriteJson(ToJson(shed)));
    return place;
  }

  // Counts whole blocks and one more for the folder: a file of 100 octets takes 4096 + 4096 =
  // 8192, one of 5000 takes 8192 + 4096 = 12288. It uses the garden as it is now, so a film that
  // is added later isn't in a figure taken earlier.
  std::uint64_t RoomForGarden() const {
    std::uint64_t octets = 0;
    for (const auto& [path, file] : garden.files) octets += DownloadCache::RoomFor(file);
    return octets;
  }

  static int Cached() {
    // With an error code the iterator is simply at its end when the folder doesn't exist, so an
    // empty or cleared cache gives 0. Parts of unfinished files would be counted too.
    std::error_code none;
    int files = 0;
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(DownloadCache::Folders()[0], none)) {
      files += entry.is_regular_file();
    }
    return files;
  }

  // The members are made in this order before the constructor's body runs, so it can already use
  // web, address and garden.
  TestWorld world;
  FakeWeb web;
  const std::string address = kHost + std::string("/spaces/Garden/catalog.json");
  ContentCatalog garden = ContentCatalog::Of(TEST_ASSETS, "spaces/Garden");
};

TEST_F(ContentTest, ASceneIsFetchedOnceAndThenOpensFromTheCache) {
  Done(Content::LoadCatalog(address));
  // Taken before the load, since DownloadSize tells only what is still to be fetched. The octets
  // received must come to the same figure.
  const auto size = Done(Content::DownloadSize("Garden")).Result();
  EXPECT_GT(size, 100u);
  const auto first = Done(Content::LoadScene("Garden"));
  EXPECT_EQ(first.Result().GetScene(), Scenes::Active());
  EXPECT_EQ(Scenes::Active().Name(), "Garden");
  EXPECT_TRUE(Scenes::FindObject("Crown")) << "the template came with it";
  EXPECT_EQ(first.ReceivedOctets(), size);
  // The scene, the tree and the score, each asked for once.
  EXPECT_EQ(Fetched(), 3u);

  // Add has noted each file as good together with its time of change, so the next look finds them
  // known and doesn't read them.
  EXPECT_EQ(Done(Content::DownloadSize("Garden")).Result(), 0u);
  const auto second = Done(Content::LoadScene("Garden", LoadMode::Additive));
  EXPECT_EQ(second.ExpectedOctets(), 0u);
  EXPECT_EQ(Fetched(), 3u);
  EXPECT_EQ(Scenes::All().size(), 2u);

  // Clear also forgets what was known of the files, so the whole size is due again.
  EXPECT_TRUE(DownloadCache::Clear());
  EXPECT_EQ(Done(Content::DownloadSize("Garden")).Result(), size);
}

// The limit is 60 days, so a folder of 70 days goes and one of 50 stays. LookInto tidies up only
// at its first call in a process, so this test and TheCacheKeepsWhatWasNeededLast each need a
// process in which no look came before.
TEST_F(ContentTest, WhatNobodyHasNeededForMonthsLeavesTheCache) {
  const ContentFile file{.size = 3, .sha256 = ToHex(Sha256("new"))};
  const auto place = DownloadCache::PlaceOf("a.txt", file);
  const auto old = place.parent_path().parent_path() / "old";
  for (const auto& folder : {old, place.parent_path()}) {
    std::filesystem::create_directories(folder);
    WriteFile(folder / "a.txt", "new");
  }
  using Clock = std::filesystem::file_time_type::clock;
  // The times are set after the files are written, because creating a file in a folder changes the
  // folder's own time.
  std::filesystem::last_write_time(old, Clock::now() - std::chrono::days(70));
  std::filesystem::last_write_time(place.parent_path(), Clock::now() - std::chrono::days(50));
  // No task comes back because the look is done in place. The content has the announced hash, so
  // the file is kept.
  EXPECT_FALSE(DownloadCache::LookInto({{"a.txt", file}}));
  EXPECT_TRUE(DownloadCache::Has("a.txt", file));
  EXPECT_FALSE(std::filesystem::exists(old));
  // The folder would have stayed at 50 days as well. This shows that the look has marked it as
  // needed now, which starts its 60 days afresh.
  EXPECT_GT(std::filesystem::last_write_time(place.parent_path()),
            Clock::now() - std::chrono::hours(1))
      << "it is needed";
}

TEST_F(ContentTest, NobodyWaitsUntilTheCacheIsTidy) {
  // Tidying is now left to another thread. As there are no files to look into, LookInto must still
  // answer with no task and not with one that ends with the tidying.
  Background::DoInPlace(false);
  EXPECT_FALSE(DownloadCache::LookInto({}));
}

TEST_F(ContentTest, TheCacheKeepsWhatWasNeededLast) {
  const ContentFile file{.size = 3, .sha256 = ToHex(Sha256("new"))};
  const auto place = DownloadCache::PlaceOf("a.txt", file);
  const auto folder = place.parent_path().parent_path();
  // The time comes last, after the file is made. Resizing leaves a hole in the file, so 6 GiB can
  // be claimed without being written.
  const auto keep = [&](const std::string& name, std::uintmax_t size, int hoursAgo) {
    WriteFile(folder / name / "a.txt", "new");
    std::filesystem::resize_file(folder / name / "a.txt", size);  // takes no room
    last_write_time(folder / name,
                    std::filesystem::file_time_type::clock::now() - std::chrono::hours(hoursAgo));
  };
  // The cache may hold 5 GiB, counted from what was needed last. "small" leaves nearly all of it,
  // "huge" with 6 GiB uses it up and goes, and "oldest" goes too although its 1000 octets would
  // fit, for nothing older is kept once the room is used up.
  keep("oldest", 1000, 3);
  keep("huge", 6ull << 30, 2);
  keep("small", 1000, 1);
  EXPECT_FALSE(DownloadCache::LookInto({{"a.txt", file}}));
  // It was never written. It only gives the look something that is needed.
  EXPECT_FALSE(DownloadCache::Has("a.txt", file));
  EXPECT_TRUE(exists(folder / "small"));
  EXPECT_FALSE(exists(folder / "huge"));
  EXPECT_FALSE(exists(folder / "oldest"));
}

TEST_F(ContentTest, ASpaceLeavesTheLastOfTheDiskAlone) {
  Done(Content::LoadCatalog(address));
  const auto room = RoomForGarden();
  // Enough for the files themselves, but the tenth that would be left over is less than the cache
  // must leave free.
  DiskRoom::SetFree(room + room / 10);
  const auto scene = Done(Content::LoadScene("Garden"));
  EXPECT_EQ(scene.Error(), DiskRoom::kNone) << "small files take more than their octets";
  // The refusal comes before the first file is fetched, so none is left lying about.
  EXPECT_EQ(Cached(), 0);
  DiskRoom::SetFree(2 * room);
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "") << "little is enough for a small one";
  // All three files are there by now, and MakeRoom answers at once when no octets are asked for,
  // however full the disk is.
  DiskRoom::SetFree(0);
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "") << "nothing is missing";
}

TEST_F(ContentTest, WhoeverHasLittleRoomGoesWithoutTheFilmsOfASpace) {
  const auto size = [&] { return Done(Content::DownloadSize("Garden")).Result(); };
  Done(Content::LoadCatalog(address));
  // Measured before the film is added, so twice this is enough for the small files, while the film
  // alone has ten times as many octets.
  const auto needed = RoomForGarden();
  const std::string film(10 * needed, 'x');
  // The ending is in capitals here and small in other tests, so a film has to be recognised either
  // way.
  garden.files["media/Film.MP4"] = {.size = film.size(), .sha256 = ToHex(Sha256(film))};
  Serve(garden);
  web.Answer(kHost + std::string("/spaces/Garden/media/Film.MP4"), film);
  Done(Content::LoadCatalog(address));
  DiskRoom::SetFree(2 * needed);
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "");
  EXPECT_EQ(Scenes::Active().Name(), "Garden");
  // Exactly the film is still due, so the other three files have come and the scene opened without
  // it.
  EXPECT_EQ(size(), film.size());
  DiskRoom::SetFree(2 * film.size());
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "");
  EXPECT_EQ(size(), 0u) << "it comes when there is room";
}

TEST_F(ContentTest, OfThousandsOfFilmsThoseComeThatFitAndNoFrameStandsStill) {
  // By RoomFor the first three films take 12288, 20480 and 28672 octets, 61440 together. The
  // fourth would add 36864, and with at least 8192 for each of the garden's three files that makes
  // 122880, more than the 100'000 that are free.
  constexpr int kFilms = 4000, kFit = 3;
  const auto film = [&](std::size_t number) { return std::string(number * 8192, 'x'); };
  for (int i = 1; i <= kFilms; ++i) {
    const std::string path = "media/" + std::to_string(i) + ".mp4";
    const bool fits = i <= kFit;
    // Films that can't fit get a made-up hash and no answer, which spares the test from building
    // gigabytes of content.
    garden.files[path] = {i * 8192u, fits ? ToHex(Sha256(film(i))) : std::string(64, 'a')};
    if (fits) web.Answer(kHost + ("/spaces/Garden/" + path), film(i));
  }
  Serve(garden);
  Done(Content::LoadCatalog(address));
  DiskRoom::SetFree(100'000);
  // Processor time and not time on the wall, so waiting doesn't count but work on every thread
  // does. Going through the whole list again for each film would show here.
  const auto before = std::clock();
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "");
  EXPECT_LT((std::clock() - before) / CLOCKS_PER_SEC, 5);
  EXPECT_EQ(Cached(), 3 + kFit);
}

TEST_F(ContentTest, ABundleOfManySmallFilesLeavesTheLastOfTheDiskAlone) {
  // The files are empty and the whole bundle has less than 2'000 octets. That it fails with
  // 400'000 free shows that the number of files counts and not only their length.
  std::string files;
  for (int i = 0; i < 100; ++i) files += ",\"values/" + std::to_string(i) + "\": \"\"";
  const std::string bundle = R"({"name": "lamp", "files": {)" + files.substr(1) + "}}";
  for (const bool hasRoom : {false, true}) {
    DiskRoom::SetFree(hasRoom ? 1'000'000 : 400'000);
    const auto unpacking = Bundle::Unpack(bundle);
    world.Frames();
    EXPECT_EQ(unpacking.Status(), hasRoom ? TaskStatus::Succeeded : TaskStatus::Failed);
  }
}

TEST_F(ContentTest, WhatCameInABundleGoesWithTheVisitEachTime) {
  const std::string folder = world.platform.folder + "/lamp";
  WriteFile(folder + "/templates/Lamp.json", R"({"objects": [{"name": "Lamp"}]})");
  WriteFile(folder + "/values/Light.json", R"({"type": "SharedInt", "value": 5})");
  // The second pass shows that the same keys can be loaded again after the first visit has taken
  // them away.
  for (int visit = 0; visit < 2; ++visit) {
    // Holds for one pass, so the unpacking and both loads are done in the stranger's name.
    const Acting as(Actor::Stranger);
    const auto bundle = Bundle::Unpack(Bundle::Pack(folder));
    ASSERT_TRUE(world.Until([&] { return bundle.IsDone(); }));
    const Ref lamp = Template("bundles/lamp/templates/Lamp");
    const Ref light = Assets::Load("bundles/lamp/values/Light");
    EXPECT_TRUE(lamp && light);
    Visit::End();
    EXPECT_FALSE(lamp || light) << "they would take the room of the next space";
  }
}

TEST_F(ContentTest, OnAFullDiskWhatNobodyHasNeededLatelyMakesRoomForASpace) {
  const std::filesystem::path cache = DownloadCache::Folders()[0];
  const ContentFile used{.size = 3, .sha256 = ToHex(Sha256("new"))};
  Done(Content::LoadCatalog(address));
  const auto room = RoomForGarden();
  const auto keep = [&](const std::string& name, const std::string& file, int hoursAgo) {
    WriteFile(cache / name / file, "new");
    last_write_time(cache / name,
                    std::filesystem::file_time_type::clock::now() - std::chrono::hours(hoursAgo));
  };
  // The hours give the order in which folders go: "oldest" before "old". The other two are older
  // or younger than these but must stay because a run may need them.
  keep("old", "a.txt", 50);
  keep("oldest", "a.txt", 70);
  keep("in another window", "a.txt", 5);
  keep(used.sha256, "a.txt", 80);
  EXPECT_FALSE(DownloadCache::LookInto({{"a.txt", used}}));
  // The look has just set this folder's time to now. Writing again puts it back to 80 hours, the
  // oldest of all, so only the list of what this run needs can protect it.
  keep(used.sha256, "b.txt", 80);  // the run has lasted for days
  AnotherWindow window;
  window.Tell("in another window\n");
  // Just what the garden takes, with nothing left over. The two spare folders hold 3 octets each,
  // which can't make up for what must stay free, so MakeRoom removes nothing.
  DiskRoom::SetFree(room);
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), DiskRoom::kNone);
  EXPECT_TRUE(exists(cache / "oldest")) << "it would be in vain";
  // Now the spare folders would give enough. They go from the oldest on until there is room, and
  // as the free figure stays the same, both go.
  std::filesystem::resize_file(cache / "old" / "a.txt", room);
  last_write_time(cache / "old",
                  std::filesystem::file_time_type::clock::now() - std::chrono::hours(50));
  // The outcome isn't checked, since for the same reason the load may still find no room.
  Done(Content::LoadScene("Garden"));  // the stand-in for the disk doesn't notice
  EXPECT_FALSE(exists(cache / "oldest"));
  EXPECT_FALSE(exists(cache / "old"));
  EXPECT_TRUE(exists(cache / "in another window"));
  EXPECT_TRUE(exists(cache / used.sha256));
}

TEST_F(ContentTest, WhatASpaceHasFilledOfTheDiskKeepsNobodyOutOfTheNext) {
  Done(Content::LoadCatalog(address));
  const auto room = RoomForGarden();
  DiskRoom::SetFree(100 * room);
  const Acting as(Actor::Stranger);
  // Books most of the disk in the stranger's name, as a space does that has filled it.
  DiskRoom::Need(DownloadCache::Folders()[0], 80 * room);
  DiskRoom::SetFree(2 * room);
  // The same free room is refused to a scene that is added, since the open space stays, and
  // granted to one that takes its place.
  EXPECT_EQ(Done(Content::LoadScene("Garden", LoadMode::Additive)).Error(), DiskRoom::kNone);
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "");
}

TEST_F(ContentTest, ASpaceThatLeadsOnByItselfNeverFillsTheDisk) {
  constexpr std::uint64_t kDisk = 1'600'000;
  // Works out the free room from the files that really are in the cache. It uses the iterator that
  // throws, so the folder has to exist before the first call.
  const auto left = [] {
    std::uint64_t free = kDisk;
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(DownloadCache::Folders()[0])) {
      if (entry.is_regular_file()) free -= std::min(free, entry.file_size());
    }
    return free;
  };
  // Makes a space with a tiny scene and one big file, publishes it and tries to go there. Each
  // number fills the file with another letter, so no two halls share a hash and thereby a folder
  // in the cache.
  const auto enter = [&](int number, std::size_t size) {
    const std::string name = "Hall" + std::to_string(number);
    const std::string place = kHost + ("/spaces/" + name);
    const std::string scene = "{}", sky(size, static_cast<char>('a' + number));
    web.Answer(place + "/scenes/" + name + ".json", scene);
    web.Answer(place + "/sky.data", sky);
    ContentCatalog catalog;
    catalog.folder = "spaces/" + name;
    catalog.files["scenes/" + name + ".json"] = {scene.size(), ToHex(Sha256(scene))};
    catalog.files["sky.data"] = {size, ToHex(Sha256(sky))};
    web.Answer(place + "/catalog.json", WriteJson(ToJson(catalog)));
    Done(Content::LoadCatalog(place + "/catalog.json"));
    // The first try may remove files without the free figure noticing. The second starts from the
    // new figure, and only whether the hall is open in the end counts.
    for (int i = 0; i < 2; ++i) {  // the stand-in for the disk doesn't notice what goes
      DiskRoom::SetFree(left());
      Done(Content::LoadScene(name));
    }
    return Scenes::Active().Name() == name;
  };
  std::filesystem::create_directories(DownloadCache::Folders()[0]);
  // It would leave 150'000 of 1'600'000, less than the eighth of 200'000 that has to stay.
  EXPECT_FALSE(enter(15, 1'450'000)) << "from there he could go nowhere";
  EXPECT_TRUE(enter(0, 300'000));
  // A small hall in between, so that this run no longer needs the big file of hall 0 and only the
  // other window's list keeps it.
  EXPECT_TRUE(enter(1, 1000));
  const auto inAnotherWindow = DownloadCache::PlaceOf(
      "sky.data", {.size = 300'000, .sha256 = ToHex(Sha256(std::string(300'000, 'a')))});
  AnotherWindow window;
  window.Tell(inAnotherWindow.parent_path().filename().string() + '\n');
  // Ten halls of 300'000 octets are far more than the disk holds, so those left behind have to go
  // on the way, yet never the one that the other window needs.
  for (int i = 2; i < 12; ++i) {
    EXPECT_TRUE(enter(i, 300'000)) << i;
    EXPECT_GE(left(), kDisk / 8) << i;
  }
  // With the file for the other window and the hall he is in, 600'000 are taken. Another 860'000
  // leave about 140'000, which is below an eighth but allowed, because the hall he is in can go as
  // soon as he has left it.
  EXPECT_TRUE(enter(12, 860'000)) << "where one is keeps nobody from going on";
  EXPECT_GE(left(), kDisk / 16);
  // More than the whole disk, so it is refused whatever is removed. The next call shows that he
  // can still go on from where he is.
  EXPECT_FALSE(enter(13, 10'000'000));
  EXPECT_TRUE(enter(14, 100'000));
  EXPECT_GE(left(), kDisk / 8);
  EXPECT_TRUE(exists(inAnotherWindow));
}

TEST_F(ContentTest, WhatEarlierRunsHaveFetchedMakesRoomOnTheSameDay) {
  const std::filesystem::path cache = DownloadCache::Folders()[0];
  Done(Content::LoadCatalog(address));
  const auto room = RoomForGarden();
  const auto anHourAgo = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1);
  const auto keep = [&] {
    // Written past the cache, so this run has no record of having fetched it and MakeRoom reckons
    // it to earlier runs.
    WriteFile(cache / "earlier" / "a.txt", std::string(15 * room, 'x'));
    last_write_time(cache / "earlier", anHourAgo);
  };
  keep();
  // Without older files this is enough for the garden. What earlier runs have kept raises the room
  // that should stay free, and so the old folder goes although the new files would fit.
  DiskRoom::SetFree(2 * room);
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "");
  EXPECT_FALSE(exists(cache / "earlier")) << "or each run would leave an eighth of the last one's";
  keep();
  // Blanks are no bundle, and the result isn't looked at. The old folder must be gone as soon as
  // the call returns, before a frame has run.
  const auto unpacking = Bundle::Unpack(std::string(2 * room, ' '));
  EXPECT_FALSE(exists(cache / "earlier")) << "for what comes in a bundle as well";
}

TEST_F(ContentTest, WhatThisRunHasLeftMakesRoomUnlessAnotherMayNeedIt) {
  const std::string film(500'000, 'x');
  const ContentFile file{film.size(), ToHex(Sha256(film))};
  Done(Content::LoadCatalog(address));
  Done(Content::LoadCatalog(ServeShed(file)));
  web.Answer(kHost + std::string("/spaces/Shed/media/Film.mp4"), film);
  AnotherWindow window;
  const auto place = DownloadCache::PlaceOf("media/Film.mp4", file);
  // A lone line break says that the other window needs nothing, the hash that it needs the film,
  // and an empty list that it may need all there is.
  const std::pair<std::string, bool> lists[] = {
      {"\n", false}, {file.sha256 + '\n', true}, {"", true}};  // the last had no room for its list
  // The film is fetched by this run in the first round and lies there already in the second. Both
  // must follow the same rule.
  for (const bool isFound : {false, true}) {
    for (const auto& [list, mayNeedIt] : lists) {
      if (isFound) WriteFile(place, film);
      window.Tell(list);
      DiskRoom::SetFree(10'000'000);
      // Going on to the garden ends this run's need of the film but doesn't remove it. It goes
      // only when somebody asks for room.
      for (const auto* space : {"Shed", "Garden"}) {
        EXPECT_EQ(Done(Content::LoadScene(space)).Error(), "");
        EXPECT_TRUE(exists(place));
      }
      DiskRoom::SetFree(0);  // by other programs
      // Called directly, since the garden is complete and opening it would ask for nothing. The
      // answer doesn't matter here, only what goes.
      DownloadCache::MakeRoom(200'000, garden.files);
      EXPECT_EQ(exists(place), mayNeedIt) << isFound << list;
      // Takes the film away where it was kept, so that each pass starts without it.
      std::filesystem::remove_all(place.parent_path());
    }
  }
}

TEST_F(ContentTest, OnADiskWithoutRoomForTheListOldFilesMakeRoomAllTheSame) {
  const std::filesystem::path old = DownloadCache::Folders()[0] + "/old";
  WriteFile(old / "a.txt", std::string(500'000, 'x'));
  Done(Content::LoadCatalog(address));
  Done(Content::LoadScene("Garden"));
  // As if the list of this run had found no room. In another run's list that would mean that
  // everything is needed, but a run goes by what it remembers of its own needs and skips its own
  // file.
  WriteFile(ProcessFolder::Path() + "/needed", "");
  DiskRoom::SetFree(0);  // by other programs
  DownloadCache::MakeRoom(200'000, garden.files);
  EXPECT_FALSE(exists(old));
}

TEST_F(ContentTest, WhatCameForASpaceThatWasGivenUpMakesRoomForTheNext) {
  const std::string film(500'000, 'x');
  const ContentFile file{film.size(), ToHex(Sha256(film))};
  Done(Content::LoadCatalog(address));
  Done(Content::LoadCatalog(ServeShed(file)));
  const auto place = DownloadCache::PlaceOf("media/Film.mp4", file);
  WriteFile(place, film);
  // The scene is held back before it opens, so the shed counts as in use although another one is
  // asked for.
  SceneLoading shed = Done(Content::LoadScene("Shed", LoadMode::Single, false)).Result();
  DiskRoom::SetFree(0);  // by other programs
  Done(Content::LoadScene("Garden"));
  EXPECT_TRUE(exists(place)) << "it still opens";
  // Now nothing can open the shed any more, and the next request for room may take its film.
  shed.Cancel();
  Done(Content::LoadScene("Garden"));
  EXPECT_FALSE(exists(place));
}

TEST_F(ContentTest, WhoeverGoesElsewhereDoesNotWaitForALookIntoTheFirstSpace) {
  // The hash doesn't belong to the content, so the file is removed once it has been read to its
  // end. As long as it exists, the look into it hasn't finished.
  const ContentFile film{std::uint64_t{1} << 40, std::string(64, 'a')};  // takes hours
  const auto place = DownloadCache::PlaceOf("media/Film.mp4", film);
  Done(Content::LoadCatalog(address));
  Done(Content::LoadCatalog(ServeShed(film)));
  WriteFile(place, "");
  std::filesystem::resize_file(place, film.size);
  const ContentFile& scene = garden.files["scenes/Garden.json"];
  // The right length with the wrong content, so that the garden needs a look as well, a second one
  // beside that into the film.
  WriteFile(DownloadCache::PlaceOf("scenes/Garden.json", scene), std::string(scene.size, ' '));
  // Only now, so that everything before runs in place and just the two looks get threads.
  Background::DoInPlace(false);
  auto first = Content::DownloadSize("Shed");
  auto next = Content::DownloadSize("Garden");
  // AwaitLook waits for the look that began last, which is the garden's. Waiting for the first one
  // would take as long as reading a tebibyte.
  next.Await();
  ASSERT_TRUE(exists(place)) << "it is damaged, so it goes once it has been read";
  // Cuts the file short under its reader, which then comes to the end at once and lets the test
  // finish.
  std::filesystem::resize_file(place, 0);
  first.Await();
  EXPECT_FALSE(exists(place));
}

TEST_F(ContentTest, NoFrameWaitsForALookIntoWhatIsThereAlready) {
  garden.files["media/Film.mp4"] = {.size = 5'000'000, .sha256 = std::string(64, 'a')};
  Serve(garden);
  Done(Content::LoadCatalog(address));
  for (const auto& [path, file] : garden.files) {
    // Each file has its announced length but not its content, so only reading can tell that it is
    // damaged.
    WriteFile(DownloadCache::PlaceOf(path, file), std::string(file.size, '\0'));
  }
  Background::DoInPlace(false);
  // Finding a file goes by its size alone, and this call must not start or await a look.
  EXPECT_FALSE(Assets::FindFile("spaces/Garden/media/Film.mp4", "").empty()) << "it isn't read";
  const auto size = Content::DownloadSize("Garden");
  EXPECT_FALSE(size.IsDone());
  DownloadCache::AwaitLook();
  // Once the look has ended, the operation still needs frames to go on from there.
  world.Frames(2);
  ASSERT_TRUE(size.IsDone()) << "one look is for all";
  EXPECT_GT(size.Result(), 5'000'000u) << "all are damaged";

  const ContentFile& scene = garden.files["scenes/Garden.json"];
  WriteFile(DownloadCache::PlaceOf("scenes/Garden.json", scene),
            ReadFile(TEST_ASSETS "/spaces/Garden/scenes/Garden.json"));
  // The time of change differs from the one that was looked into, so what was known of the scene
  // no longer holds and it is read again.
  auto again = Content::DownloadSize("Garden");
  EXPECT_FALSE(again.IsDone()) << "it has changed";
  again.Await();
  // Only the scene is good now. The others were removed by the first look and are still due.
  EXPECT_EQ(again.Result(), size.Result() - scene.size);
  EXPECT_TRUE(Content::DownloadSize("Garden").IsDone()) << "nothing is unknown any more";
}

TEST_F(ContentTest, AnUnfinishedDownloadSaysWhyAndLeavesNothingBehind) {
  const Scene before = Scenes::Active();
  Done(Content::LoadCatalog(address));
  const std::string file = kHost + std::string("/spaces/Garden/scenes/Garden.json");
  HttpResponse cut(std::string(garden.files["scenes/Garden.json"].size, ' '));
  // Copied before the cut is set, so this one arrives whole with the right length and fails only
  // by its hash.
  const HttpResponse other = cut;
  cut.cutAfter = 10;
  const std::pair<HttpResponse, const char*> cases[] = {
      {cut, "Transferred a partial file"},
      {404, "HTTP/1.1 404 Not Found"},
      {other, "The file is not the one that was announced"},
      {std::string(5000, ' '), "The answer is longer than"}};
  for (const auto& [answer, reason] : cases) {
    web.Answer(file, answer);
    const auto scene = Done(Content::LoadScene("Garden"));
    EXPECT_EQ(scene.Status(), TaskStatus::Failed);
    EXPECT_THAT(scene.Error(), HasSubstr("spaces/Garden/scenes/Garden.json can't be fetched: "));
    EXPECT_THAT(scene.Error(), HasSubstr(reason));
    // The tree and the score came with the first try and stay for the later ones. A part of the
    // scene that was left behind would make it three.
    EXPECT_EQ(Cached(), 2) << "the other two are whole";
    EXPECT_EQ(Scenes::Active(), before);
  }
  // The wildcard has to replace the bad answer for the scene, and then the catalog has to be put
  // over the wildcard again.
  web.Answer(kHost + std::string("/**"), ServedFolder(TEST_ASSETS));
  Serve(garden);
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "");
  EXPECT_EQ(Scenes::Active().Name(), "Garden");
}

TEST_F(ContentTest, ASpaceThatIsUpdatedMeanwhileOpensAsItIsNow) {
  Done(Content::LoadCatalog(address));
  const std::string file = kHost + std::string("/spaces/Garden/scenes/Garden.json");
  const std::string scene = R"({"objects": [{"name": "Pond"}]})";
  // The file is new while the catalog still tells the old hash, as in the middle of an update.
  web.Answer(file, scene);
  EXPECT_THAT(Done(Content::LoadScene("Garden")).Error(), HasSubstr("announced"))
      << "its catalog isn't there yet";

  const auto publish = [&](const std::string& text) {
    web.Answer(file, text);
    garden.files["scenes/Garden.json"] = {.size = text.size(), .sha256 = ToHex(Sha256(text))};
    Serve(garden);
  };
  // Broken JSON under a fitting hash. A syntax error instead of a complaint about the hash shows
  // that LoadScene has found the new catalog by itself, for nobody loads it here.
  publish("{" + scene);
  EXPECT_THAT(Done(Content::LoadScene("Garden")).Error(), HasSubstr("syntax error"));
  publish(scene);
  // Begun before the scene and still under way when the catalog changes, so it must survive the
  // update.
  const auto tree = Content::Load("spaces/Garden/templates/Tree");
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "");
  EXPECT_TRUE(Scenes::FindObject("Pond"));
  EXPECT_EQ(Done(tree).Error(), "");

  garden.files.erase("scenes/Garden.json");
  Serve(garden);
  web.Answer(file, 404);
  // Otherwise the scene could still be opened from the cache.
  EXPECT_TRUE(DownloadCache::Clear());
  EXPECT_THAT(Done(Content::LoadScene("Garden")).Error(), HasSubstr("There is no \"Garden\""));
}

TEST_F(ContentTest, AReleasedLoadEndsAsCancelledUnlessOthersNeedIt) {
  Done(Content::LoadCatalog(address));
  // Requests are counted but get no answer, which keeps both operations waiting for the same three
  // files.
  web.paused = true;
  auto scene = Content::LoadScene("Garden");
  auto tree = Content::Load("spaces/Garden/templates/Tree");
  world.Frames();
  EXPECT_EQ(Fetched(), 3u) << "both need the same files";
  // Taken first, because after Release the operation is none and can't be asked any more.
  const auto completion = scene.Completion();
  scene.Release();
  EXPECT_FALSE(scene.IsValid());
  EXPECT_EQ(completion.Status(), TaskStatus::Cancelled);
  web.paused = false;
  // The tree still needs the files, so the fetch goes on although the scene has been given up.
  EXPECT_TRUE(Done(tree).Result());
  world.Frames(3);
  EXPECT_EQ(Scenes::Active().Name(), "Test");

  // Without this the next load would find everything there and have nothing to give up.
  DownloadCache::Clear();
  web.paused = true;
  auto alone = Content::LoadScene("Garden");
  world.Frames();
  alone.Release();
  web.paused = false;
  world.Frames(3);
  // Nobody else needed the fetch, so it ended with its only user and the answers that came later
  // were not kept.
  EXPECT_EQ(Cached(), 0);
}

TEST_F(ContentTest, WhoeverCancelsWhileASceneIsReadHasItsMemoryBack) {
  const auto memory = std::make_shared<int>();
  // Atomic, because the readers count it up on other threads while the test reads it.
  std::atomic<int> begun = 0;
  ReadAhead::AddReader(".photo", [&](const std::filesystem::path& file) {
    ++begun;
    while (file.stem() == "Long" && Allowance::Lasts()) std::this_thread::yield();
    Allowance::Check();
    // What was read holds a copy of the pointer, so the number of its users tells whether the
    // content is still in memory.
    return ReadAhead::Content{[memory]() -> Asset* { return nullptr; }};
  });
  const std::string scene = R"(["@spaces/Garden/Short", "@spaces/Garden/Long"])";
  for (const std::string path : {"scenes/Garden.json", "Short.photo", "Long.photo"}) {
    const std::string content = path.ends_with(".json") ? scene : path;
    web.Answer(kHost + ("/spaces/Garden/" + path), content);
    garden.files[path] = {.size = content.size(), .sha256 = ToHex(Sha256(content))};
  }
  Serve(garden);
  Done(Content::LoadCatalog(address));
  Background::DoInPlace(false);
  auto opening = Content::LoadScene("Garden");
  float progress = 0;
  // Waits until both readers are at work. Progress may stand still meanwhile but must not go back.
  while (progress < 0.85f || begun < 2) {
    world.Frames();
    EXPECT_GE(opening.Progress(), progress);
    progress = opening.Progress();
  }
  // One is the test's own and one belongs to the short photo. The long one is still being read and
  // holds none yet.
  EXPECT_EQ(memory.use_count(), 2);
  EXPECT_FALSE(opening.IsDone());
  // Ends the allowance of the long reader. The test then waits until the content of the short one
  // has been dropped too.
  opening.Release();
  while (memory.use_count() > 1) world.Frames();
  world.Frames();
  EXPECT_EQ(Scenes::Active().Name(), "Test");
}

TEST_F(ContentTest, TheContentOfASpaceGoesWithItUnlessItIsStillUsed) {
  Done(Content::LoadCatalog(address));
  const std::string shed = kHost + std::string("/spaces/Shed/catalog.json");
  web.Answer(shed, WriteJson(ToJson(ContentCatalog::Of(TEST_ASSETS, "spaces/Shed"))));
  Done(Content::LoadCatalog(shed));
  for (const bool isUsed : {false, true}) {
    Done(Content::LoadScene("Garden"));
    const Ref tree = Template("spaces/Garden/templates/Tree");
    const Ref score = Assets::Load("spaces/Garden/values/Score of 100%");
    if (isUsed) {
      // The copy outlives its scene and needs its template, so both the tree and the score stay.
      Done(Content::Instantiate("spaces/Garden/templates/Tree")).Result()->KeepAcrossScenes();
    }
    Done(Content::LoadScene("Shed"));
    EXPECT_EQ(static_cast<bool>(tree), isUsed);
    EXPECT_EQ(static_cast<bool>(score), isUsed);
  }
}

TEST_F(ContentTest, WhatASpaceHasAskedForDoesNotComeIntoTheNext) {
  const std::string local = world.platform.folder + "/local";
  Assets::AddFolder(local);
  Done(Content::LoadCatalog(address));
  // The same course for both: what a stranger has asked for ends with the space, what the program
  // has asked for arrives in the next one.
  for (const Actor::Kind whose : {Actor::Stranger, Actor::Program}) {
    for (const std::string space : {"spaces/Hall", "spaces/Park"}) {
      WriteFile(local + '/' + space + "/scenes/It.json", "{}");
      // Both spaces name the same place, so the change from one to the other can't be told by
      // that.
      OpenFetchedScene(space + "/scenes/It", LoadMode::Single, true,
                       [] { return Space{.place = "of both"}; });
      world.Frames();
      if (space == "spaces/Park") continue;
      web.paused = true;
      // In the second round the tree would otherwise be in the cache and not have to wait for the
      // web.
      DownloadCache::Clear();
      const Acting as(whose);
      Content::Instantiate("spaces/Garden/templates/Tree");
    }
    web.paused = false;
    world.Frames(10);
    EXPECT_EQ(bool(Scenes::FindObject("Crown")), whose == Actor::Program);
  }
}

TEST_F(ContentTest, WhoeverComesBackBeforeItHasArrivedDoesNotGetItTwice) {
  const std::string local = world.platform.folder + "/local";
  Assets::AddFolder(local);
  Done(Content::LoadCatalog(address));
  web.paused = true;
  // The tree is asked for in both visits to the hall, while nothing arrives. Only the request of
  // the second visit may bring one.
  for (const std::string space : {"spaces/Hall", "spaces/Park", "spaces/Hall"}) {
    WriteFile(local + '/' + space + "/scenes/It.json", "{}");
    OpenFetchedScene(space + "/scenes/It", LoadMode::Single, true, [] { return Space(); });
    world.Frames();
    const Acting as(Actor::Stranger);
    if (space == "spaces/Hall") Content::Instantiate("spaces/Garden/templates/Tree");
  }
  web.paused = false;
  world.Frames(10);
  EXPECT_EQ(std::ranges::count(Scenes::Active().Roots(), "Tree", &SceneObject::name), 1);
}

// Only claims 2 GiB, which is all that the room check looks at.
struct Heavy : Asset {
  std::size_t Octets() const override { return std::size_t{2} << 30; }
};

/// Makes a picture as it begins.
struct Painter : Component {
  bool hasPainted = false;
  void WhenCreated() override {
    // Throws if what the last space held still takes all the room, and then hasPainted stays
    // false.
    Assets::CheckRoom(1);
    hasPainted = true;
  }
};
BOOST_DESCRIBE_STRUCT(Painter, (), (hasPainted))

TEST_F(ContentTest, WhatASpaceHoldsLeavesRoomForTheSceneThatIsReadNext) {
  {
    // Lives only in this block, so that just the type added here is meant for spaces.
    const ForSpaces one;
    Types::Add<Painter>();
  }
  const std::string local = world.platform.folder + "/local";
  Assets::AddFolder(local);
  Foreign::AddFolder(local);
  WriteFile(local + "/spaces/Hall/scenes/It.json", "{}");
  WriteFile(local + "/spaces/Park/Score.json", R"({"type": "SharedInt", "value": 5})");
  WriteFile(local + "/spaces/Park/scenes/It.json", R"({"objects": [{"components":
      [{"type": "SharedIntWatcher", "variable": "@spaces/Park/Score"}, {"type": "Painter"}]}]})");
  const auto enter = [&](const std::string& space) {
    OpenFetchedScene(space + "/scenes/It", LoadMode::Single, true, [] { return Space(); });
    world.Frames();
  };
  enter("spaces/Hall");
  const Acting as(Actor::Stranger);
  Assets::Make<Heavy>("Heavy");
  // One asset fills the room exactly: nothing more still passes, a single octet doesn't.
  EXPECT_NO_THROW(Assets::CheckRoom(0));
  EXPECT_THROW(Assets::CheckRoom(1), std::runtime_error);
  // Now twice the room is claimed, so the following scenes open only if this is given back before
  // they are read.
  Assets::Make<Heavy>("Another");
  enter("spaces/Hall");
  enter("spaces/Park");
  EXPECT_TRUE(Scenes::Active().Roots().at(0)->Need<SharedIntWatcher>().variable);
  EXPECT_TRUE(Scenes::Active().Roots().at(0)->Need<Painter>().hasPainted);
}

TEST_F(ContentTest, AHeldSceneIsDoneBeforeItOpens) {
  Done(Content::LoadCatalog(address));
  // The last argument holds the scene back. The operation is done all the same, and its result is
  // what lets the scene open later.
  SceneLoading scene = Done(Content::LoadScene("Garden", LoadMode::Single, false)).Result();
  world.Frames(3);
  EXPECT_FALSE(scene.GetScene().IsLoaded());
  scene.Activate();
  world.Frames();
  EXPECT_TRUE(scene.GetScene().IsLoaded());
}

TEST_F(ContentTest, TemplatesAndAssetsLoadByKeyAlsoInPlace) {
  Done(Content::LoadCatalog(address));
  auto& parent = SceneObject::Make("Bed");
  // The template stands at x = 1, so under this parent it must end up at (1, 5, 0). That shows it
  // is placed relative to the parent.
  parent.GetTransform().SetPosition({0, 5, 0});
  auto tree = Content::Instantiate("spaces/Garden/templates/Tree", &parent.GetTransform());
  tree.Await();
  EXPECT_EQ(tree.Result()->GetTransform().Position(), Vector3(1, 5, 0));

  // The key of a folder also finds what is in it, here the score.
  auto score = Content::Load("spaces/Garden/values");
  score.Await();
  EXPECT_EQ(dynamic_cast<SharedInt&>(*score.Result()).Get(), 5);
  EXPECT_EQ(Done(Content::Load("spaces/Garden/values/None")).Error(),
            "There is no \"spaces/Garden/values/None\" in the content");
  // A scene opens between two frames and Await lets none pass, so it has to refuse rather than
  // block for good.
  EXPECT_THROW(Content::LoadScene("Garden").Await(), std::logic_error);
}

TEST_F(ContentTest, AReferenceRemembersItsLoad) {
  Done(Content::LoadCatalog(address));
  auto tree = FromJson<ContentReference>("spaces/Garden/templates/Tree");
  EXPECT_FALSE(tree.HasLoad());
  EXPECT_EQ(Done(tree.Load()).Result()->Describe(), "Tree");
  // The second call gives the same load, which is done already. After Release it would begin a new
  // one.
  EXPECT_TRUE(tree.Load().IsDone());
  tree.Release();
  EXPECT_FALSE(tree.HasLoad());
  EXPECT_TRUE(tree.Load().IsDone()) << "nothing is missing any more";
}

TEST_F(ContentTest, CatalogsTellWhatTheyHoldAndWhetherTheyAreOutOfDate) {
  EXPECT_THAT(Content::Catalogs(), IsEmpty());
  Assets::AddFolder(TEST_ASSETS);
  const auto builtIn = Done(Content::Start()).Result();
  EXPECT_THAT(builtIn->Locations(), IsEmpty()) << "spaces are not the program's own scenes";
  Done(Content::LoadCatalog(address));
  ASSERT_EQ(Content::Catalogs().size(), 2u);
  std::vector<std::string> keys;
  // The program's own catalog is the first, so the garden's is at 1.
  for (const auto& location : Content::Catalogs()[1]->Locations()) keys.push_back(location.key);
  EXPECT_THAT(keys, ElementsAre("Garden", "spaces/Garden/templates/Tree",
                                "spaces/Garden/values/Score of 100%"));
  EXPECT_EQ(Content::Find("Garden", ContentKind::Scene).size(), 1u);
  // A key is found as a whole, not by its beginning.
  EXPECT_THAT(Content::Find("Gard"), IsEmpty());

  EXPECT_THAT(Done(Content::FindUpdates()).Result(), IsEmpty());
  garden.files.erase("templates/Tree.json");
  Serve(garden);
  EXPECT_EQ(Done(Content::FindUpdates()).Result().size(), 1u);
  // Looking for updates changes nothing yet. Only Update puts the new list in place of the old
  // one.
  EXPECT_EQ(Content::Catalogs()[1]->Locations().size(), 3u);
  EXPECT_EQ(Done(Content::Update()).Result().size(), 1u);
  EXPECT_EQ(Content::Catalogs()[1]->Locations().size(), 2u);
}

TEST_F(ContentTest, WhatTheProgramBringsAlongStaysItsOwn) {
  const std::string program = world.platform.folder + "/program";
  WriteFile(program + "/templates/Tree.json", R"({"objects": [{"name": "Ours"}]})");
  Assets::AddFolder(program);
  const auto errorOf = [&](const std::string& folder, const std::string& place) {
    garden.folder = folder;
    Serve(garden);
    return Done(Content::LoadCatalog(address, place)).Error();
  };
  for (const std::string folder : {"templates", "quellin", "input", "texts", "pictures",
                                   "variables", "events", "preload-shaders", "spaces"}) {
    EXPECT_THAT(errorOf(folder, "spaces/Garden"), HasSubstr("can't be in the folder " + folder));
  }
  // The same kind of folder is accepted when the caller has named it as the place for the catalog.
  EXPECT_EQ(errorOf("shaders", "shaders"), "");
  EXPECT_EQ(errorOf("spaces/Garden", "spaces/Garden"), "");
  garden.folder = "shaders";
  Serve(garden);
  // The catalog was last loaded for spaces/Garden, and that still binds it: an update can't move
  // it to another folder.
  EXPECT_THAT(Done(Content::Update()).Error(), HasSubstr("can't be in the folder shaders"));
  for (const bool isForeign : {false, true}) {
    const auto copy = Done(Content::Instantiate("templates/Tree", nullptr, isForeign)).Result();
    EXPECT_EQ(copy->name, "Ours");
    EXPECT_EQ(Foreign::Is(copy->GetTransform()), isForeign) << "what somebody's component makes";
  }
}

TEST_F(ContentTest, WhatIsNoCatalogIsRefused) {
  // A well-formed hash, so that in its case only the path can be the reason for the refusal.
  const std::string hash(64, 'a');
  const std::pair<std::string, const char*> cases[] = {
      {"<html>", "line 1"},
      {"{}", "it lists no files"},
      {R"({"folder": "../templates", "files": {}})", "no good name"},
      {R"({"folder": "a", "files": {"../b.json": {"sha256": ")" + hash + "\"}}}", "../b.json"},
      {R"({"folder": "a", "files": {"b/c.json": {"sha256": "../../c"}}})", "b/c.json"}};
  for (const auto& [text, reason] : cases) {
    web.Answer(address, text);
    const auto error = Done(Content::LoadCatalog(address)).Error();
    EXPECT_THAT(error, HasSubstr(reason)) << text;
    EXPECT_THAT(error, HasSubstr("catalog.json can't be read"));
  }
  // 9 << 20 is 9437184 and thus above the limit of 8388608, which is 8 << 20.
  web.Answer(address, std::string(9 << 20, ' '));
  EXPECT_THAT(Done(Content::LoadCatalog(address)).Error(), HasSubstr("longer than 8388608 bytes"));
  // None of the refused ones has been added to the list.
  EXPECT_EQ(Content::Catalogs().size(), 1u);
}

TEST_F(ContentTest, BracesStandForWhatHoldsNow) {
  std::string version = "1";
  Content::SetProperty("Settings.Version", [&] { return version; });
  // The property is a function that is asked at each Resolve, so the later value counts. Unknown
  // names and a brace that isn't closed stay as they are.
  version = "2";
  EXPECT_EQ(Content::Resolve("a/{Settings.Version}/{Settings.None}/{b"), "a/2/{Settings.None}/{b");
}

TEST_F(ContentTest, AFileThatWasDamagedInTheCacheIsFetchedAgain) {
  for (const auto& [path, file] : garden.files) {
    // By its size each file counts as present. Only the look before the load finds the damage and
    // removes them, so that they are fetched.
    WriteFile(DownloadCache::PlaceOf(path, file), std::string(file.size, '\0'));
  }
  Done(Content::LoadCatalog(address));
  EXPECT_EQ(Done(Content::LoadScene("Garden")).Error(), "");
  EXPECT_TRUE(Scenes::FindObject("Crown"));
}

}  // namespace
}  // namespace engine
