/*
 * Checks that the photos a scene names are read beside the frames and that the scene comes out as
 * it would without that. The fixture registers a reader for small text files that stand for large
 * photos and notes on which thread each was read. Enter opens a scene afresh, starts reading ahead
 * if it is given a finder, plays frames until the scene is open and answers with the log and the
 * photos found. Further tests cover sharing between scenes, the end of a space and the bound on
 * what is read ahead.
 */
#include "engine/scene/ReadAhead.h"

#include <gmock/gmock.h>

#include <mutex>
#include <thread>

#include "engine/loop/Allowance.h"
#include "engine/loop/Background.h"
#include "engine/loop/MainThread.h"
#include "engine/platform/Files.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Opening.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "engine/text/Numbers.h"

namespace engine {
namespace {

using ::testing::Contains;
using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::IsSupersetOf;
using ::testing::UnorderedElementsAre;

struct Photo : Asset {
  // The size that the asset claims; no such memory is taken, so photos of hundreds of megabytes
  // cost the test nothing.
  std::size_t octets = 0;
  std::size_t Octets() const override { return octets; }
};

struct Wall : Component {
  std::vector<Ref<Photo>> photos;
  // Holds the key of another scene as plain text, without the @ that marks a reference.
  std::string door;
};
BOOST_DESCRIBE_STRUCT(Wall, (), (photos, door))

/// A photo's file says how many megabytes it takes.
struct ReadAheadTest : ::testing::Test {
  ReadAheadTest() {
    {
      const ForSpaces all;
      Types::Add<Wall>();
    }
    Assets::SetFinder(find);
    ReadAhead::AddReader(".photo", [this](const std::filesystem::path& file) {
      // Readers can run on several threads at once, and both lists are shared.
      const std::lock_guard lock(mutex);
      (MainThread::IsCurrent() ? inFrame : beside).push_back(file.stem());
      const auto megabytes = ParseNumber<int>(ReadFile(file));
      if (!megabytes) throw std::runtime_error("This is no photo");
      // Widened before the shift: 2100 megabytes are 2202009600 octets, more than a 32-bit int
      // holds.
      const std::size_t octets = std::size_t(*megabytes) << 20;
      // Reading ends here; the asset is made when this is called, and that is also when room for
      // it is checked.
      const auto make = [=] {
        Assets::CheckRoom(octets);
        auto& photo = Assets::Make<Photo>(file.stem());
        photo.octets = octets;
        return &photo;
      };
      return ReadAhead::Content{make, octets};
    });
  }

  void Write(const std::string& path, const std::string& content) {
    WriteFile(world.platform.folder + "/spaces/Hall/" + path, content);
  }

  /// Answers with the photos on all walls, and with what the log says.
  std::vector<std::string> Enter(const Assets::Finder& ahead) {
    // Without letting go of templates and assets, a second visit would find them in memory and
    // read nothing.
    ReleaseTemplatesBelow("spaces/Hall");
    Assets::ReleaseBelow("spaces/Hall");
    // The log goes on through the whole test, so the lines of earlier visits are cut off by their
    // count.
    const std::size_t before = world.lines.Texts().size();
    const auto scene =
        OpenFetchedScene("spaces/Hall/scenes/Hall", LoadMode::Single, true, [] { return Space(); });
    if (ahead) ReadAheadFor(scene.GetScene(), LoadMode::Single, ahead);
    while (!scene.WhenOpen().IsDone()) world.Frames();
    auto seen = world.lines.Texts();
    seen.erase(seen.begin(), seen.begin() + static_cast<std::ptrdiff_t>(before));
    for (const SceneObject* root : scene.GetScene().Roots()) {
      for (const auto& photo : root->Need<Wall>().photos) {
        seen.push_back(photo ? photo->name : "none");
      }
    }
    return seen;
  }

  // Must come before the finder, which takes the folder from it when it is initialised.
  TestWorld world;
  const Assets::Finder find = [folder = world.platform.folder + '/'](const std::string& path) {
    std::error_code missing;
    // Resolves links, and gives an empty path instead of throwing when there is no such file.
    return std::filesystem::canonical(folder + path, missing);
  };
  std::mutex mutex;
  std::vector<std::string> inFrame, beside;
};

TEST_F(ReadAheadTest, NoFrameReadsThePhotosOfASceneAndItIsTheSame) {
  Write("scenes/Hall.json", R"({"objects": [
      {"components": [{"type": "Wall", "door": "spaces/Hall/scenes/Cellar", "photos": [
          "@spaces/Hall/photos/Sea", "@spaces/Hall/photos/Broken", "@spaces/Hall/photos/Huge",
          "@spaces/Hall/photos/Broken", "@spaces/Hall/photos/Huge", "@spaces/Hall/copies/Sea"]}]},
      {"template": "spaces/Hall/templates/Frame"}]})");
  Write("templates/Frame.json", R"({"objects": [{"components": [{"type": "Wall", "photos": [
      "@spaces/Hall/photos/Portrait", "@spaces/Hall/templates/Frame"]}]}]})");
  // Only the text in "door" leads here, so the photo of this scene must not appear among those
  // read.
  Write("scenes/Cellar.json", R"(["@spaces/Hall/photos/Cellar"])");
  Write("photos/Cellar.photo", "1");
  Write("photos/Portrait.photo", "600");
  Write("photos/Sea.photo", "700");
  Write("photos/Huge.photo", "2100");
  Write("photos/Broken.photo", "?");
  const std::filesystem::path hall = world.platform.folder + "/spaces/Hall";
  create_directory(hall / "copies");
  // A second key for the same photo, which is why Sea is expected twice among the files read.
  create_symlink(hall / "photos/Sea.photo", hall / "copies/Sea.photo");

  const auto seen = Enter({});
  EXPECT_THAT(seen, IsSupersetOf({"Portrait", "Sea", "none"}));
  // Broken and Huge are each named twice and fail twice in the log, yet reading ahead opens each
  // file once.
  EXPECT_THAT(seen, Contains(HasSubstr("Hall/photos/Broken: This is no photo")).Times(2));
  EXPECT_THAT(seen, Contains(HasSubstr("Hall/photos/Huge: the space's pictures")).Times(2));
  inFrame.clear();

  // From here on background work runs on other threads, as the list of what was read beside the
  // frames needs.
  Background::DoInPlace(false);
  EXPECT_EQ(Enter(find), seen);
  EXPECT_THAT(inFrame, IsEmpty());
  EXPECT_THAT(beside, UnorderedElementsAre("Portrait", "Sea", "Broken", "Huge", "Sea"));
}

TEST_F(ReadAheadTest, ScenesThatAreAddedDontReadAllThatTheyShareAnew) {
  Write("photos/Sea.photo", "1");
  Background::DoInPlace(false);
  std::vector<SceneLoading> rooms;
  for (const std::string name : {"Red", "Plain", "Blue", "Green"}) {
    // Plain names no photo and lies between rooms that share one, so the photo has to last across
    // a scene without it.
    const std::string photos = name == "Plain" ? "" : R"("@spaces/Hall/photos/Sea")";
    Write("scenes/" + name + ".json",
          R"({"objects": [{"components": [{"type": "Wall", "photos": [)" + photos + "]}]}]}");
    const std::string key = "spaces/Hall/scenes/" + name;
    rooms.push_back(OpenFetchedScene(key, LoadMode::Additive, true, [] { return Space(); }));
    ReadAheadFor(rooms.back().GetScene(), LoadMode::Additive, find);
  }
  for (const auto& room : rooms) {
    while (!room.WhenOpen().IsDone()) world.Frames();
  }
  EXPECT_LT(beside.size(), 3);  // one that ends while a frame begins is read twice
  EXPECT_THAT(inFrame, IsEmpty());
}

TEST_F(ReadAheadTest, WhatASpaceHoldsOrWasToAddEndsWithIt) {
  // Never finishes by itself: it spins until its allowance is taken away, as a long read would.
  ReadAhead::AddReader(".film", [](const std::filesystem::path&) {
    while (Allowance::Lasts()) std::this_thread::yield();
    return ReadAhead::Content();
  });
  const auto enter = [&](const std::string& space) {
    WriteFile(world.platform.folder + "/spaces/" + space + "/scenes/It.json", "{}");
    OpenFetchedScene("spaces/" + space + "/scenes/It", LoadMode::Single, true,
                     [] { return Space(); });
    world.Frames();
  };
  Write("scenes/Held.json", R"(["@spaces/Hall/photos/Sea"])");
  Write("photos/Sea.photo", "1");
  Write("scenes/Long.json", R"(["@spaces/Hall/films/Sea"])");
  Write("films/Sea.film", "");
  Background::DoInPlace(false);
  enter("Hall");

  // The finders below hold copies of this, so a count of 1 tells that the work has let go of them.
  const auto memory = std::make_shared<int>();
  std::vector<Scene> waiting;
  // Two scenes that are read but may not open yet, and one that is stuck in its film.
  for (const auto& [name, mode, activate] :
       {std::tuple("Held", LoadMode::Single, false), std::tuple("Held", LoadMode::Additive, false),
        std::tuple("Long", LoadMode::Additive, true)}) {
    // The scenes are asked for in the name of the space, so they have to end with it.
    const Acting as(Actor::Stranger);
    const std::string key = std::string("spaces/Hall/scenes/") + name;
    waiting.push_back(OpenFetchedScene(key, mode, activate, [] { return Space(); }).GetScene());
    ReadAheadFor(waiting.back(), mode, [memory, this](const auto& path) { return find(path); });
  }
  while (beside.size() < 2) world.Frames();
  EXPECT_EQ(Scenes::Active().Roots().size(), 0u);
  enter("Park");
  // Threads notice the end in their own time; this gives them at least 20 seconds before the test
  // fails.
  for (int i = 0; i < 2000 && memory.use_count() > 1; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    world.Frames();
  }
  EXPECT_EQ(memory.use_count(), 1);
  for (const Scene scene : waiting) EXPECT_FALSE(scene.IsValid()) << "he would have it unread";
}

TEST_F(ReadAheadTest, SoMuchOfScenesAndTemplatesIsReadAheadAndNoMore) {
  std::string scene;
  for (const std::string name : {"Red", "Blue", "Green"}) {
    const std::string photo = "photos/" + name;
    Write(photo + ".photo", "1");
    // Each template is padded with 15 MiB of blanks. Two of them are read ahead and the third is
    // not, but Green still appears on its wall because opening the scene reads what is left.
    Write("templates/" + name + ".json",
          R"({"objects": [{"components": [{"type": "Wall", "photos": ["@spaces/Hall/)" + photo +
              "\"]}]}]}" + std::string(15 << 20, ' '));
    scene +=
        (scene.empty() ? "" : ",") + (R"({"template": "spaces/Hall/templates/)" + name + "\"}");
  }
  Write("scenes/Hall.json", R"({"objects": [)" + scene + "]}");
  Background::DoInPlace(false);
  EXPECT_THAT(Enter(find), ElementsAre("Red", "Blue", "Green"));
  EXPECT_THAT(beside, UnorderedElementsAre("Red", "Blue"));
}

}  // namespace
}  // namespace engine
