/*
 * Turns the JSON blocks of the authors' pages into a space, then lets two client processes enter
 * it and use what it holds. The files are written before the fork, so both find the same ones. The
 * parent, Bob, starts the servers and leaves their address in a file for which the child, Ann,
 * waits. From then on both walk through the same steps, isBob decides whose turn it is, and marker
 * files in the shared folder keep them together. Ann's exit status carries her failures back to
 * Bob.
 */
#include <sys/prctl.h>

#include <csignal>

#include "app/PlayerAvatar.h"
#include "app/Presence.h"
#include "app/tests/ProgramTest.h"
#include "engine/models/tests/SampleModel.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/HostSocket.h"
#include "player/interaction/InteractiveObject.h"
#include "rooms/QuellinRoomControl.h"
#include "session/ZevConfig.h"
#include "ui/utility/Relays.h"

namespace zevrin::app {
namespace {

using engine::Json, engine::Scenes;

/// What the pages for authors show, as a space that two people enter. Each is a client in a process
/// of its own, and the servers are in Bob's.
struct RecipesTest : ProgramTest {
  /// What is a file of its own goes where the text before it says, objects go into the scene. What
  /// is neither isn't meant for a space.
  void WriteHall() const {
    const Json::List wayIn = engine::ParseJson(R"([
      {"template": "templates/Player", "position": [0, 0, -2]},
      {"template": "templates/Block", "position": [0, -0.5, 0], "scale": [60, 1, 60]}])")
                                 .Items();
    // The Cellar gets the way in and nothing else, the Hall has the recipes added to it.
    Json::List objects = wayIn;
    for (const char* name : {"rooms", "spaces", "effects", "behaviours", "collectables"}) {
      const std::string page = engine::ReadFile(ASSETS "/../docs/" + std::string(name) + ".md");
      for (auto at = page.find(kBlock); at != page.npos; at = page.find(kBlock, at)) {
        const auto begin = at + kBlock.size();
        const std::string block = page.substr(begin, page.find("```", begin) - begin);
        // The brackets let a block hold one object or several with commas between them: {"a": 1},
        // {"b": 2} becomes a list of two.
        const Json items = engine::ParseJson('[' + block + ']');
        for (const Json& item : items.Items()) {
          if (!item["type"].IsNull() || !item["objects"].IsNull()) {
            // The whole block is written, not the parsed item, so the file holds the very text
            // that the page shows.
            engine::WriteFile(hall / FileNamedBefore(page, at), block);
          } else if (!item["template"].IsNull() || !item["components"].IsNull()) {
            objects.push_back(item);
          }
        }
        // Goes on behind the closing fence. A block without one reaches to the end of the page,
        // and the search then starts beyond the end, finds nothing and ends the loop.
        at = begin + block.size() + 3;
      }
    }
    engine::WriteFile(hall / "space.json", R"({"engine_name": "Hall"})");
    for (const auto& [scene, content] : {std::pair("Hall", objects), std::pair("Cellar", wayIn)}) {
      engine::WriteFile(hall / "scenes" / (scene + std::string(".json")),
                        engine::WriteJson(Json::Object{{"objects", content}}));
    }
    engine::WriteFile(hall / "models/Bell.glb", engine::SampleModel());
    Copy("sounds/bell.ogg", "sounds/Bell.ogg");
    Copy("spaces/Festival/media/Films.mp4", "media/Film.mp4");
  }
  void Copy(const std::string& asset, const std::string& name) const {
    engine::WriteFile(hall / name, engine::ReadFile(ASSETS "/" + asset));
  }
  static std::string FileNamedBefore(const std::string& page, std::size_t place) {
    // The 5 is the length of ".json", so end is the place of the closing backtick and the second
    // search finds the opening one. In "In `a/B.json`:" the first search gives 7, end is 12, begin
    // is 4, and the name is "a/B.json". A name in backticks has to stand somewhere before the
    // block.
    const auto end = page.rfind(".json`", place) + 5;
    const auto begin = page.rfind('`', end - 1) + 1;
    return page.substr(begin, end - begin);
  }

  void OpenWorld() override {
    // Ann leaves before local is filled, so no servers run in her process.
    if (!isBob) {
      while (!std::filesystem::exists(address)) usleep(10'000);
      return WorldAddress::Ask(engine::ReadFile(address)).Use();
    }
    local.emplace(local::WorldServers::Settings{.assets = assets, .data = folder + "/world.json"});
    WorldAddress{.ports = local->Ports()}.Use();
    // Written last, since Ann takes the file's existence as the sign that the servers can be
    // reached.
    engine::WriteFile(address, WorldAddress::Used().Server());
  }
  void Enter() {
    engine::CommandLine::Set({"test", "--alone"});
    Start([] { session::ZevConfig::defaultSceneName = "Hall"; });
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(ComesTo("Hall"));
    ASSERT_THAT(world.lines.Texts(),
                testing::Not(testing::Contains(testing::HasSubstr(".json: "))));
    ASSERT_TRUE(Until(
        [] {
          // Neither the instance nor the control need be there in the first frames, so both are
          // looked up anew at each try.
          const auto* people = Presence::Instance
                                   ? Presence::Instance->Owner().Get<rooms::QuellinRoomControl>()
                                   : nullptr;
          return people && std::ranges::any_of(people->RoomClientInfos(),
                                               [](const auto& person) { return !!person.pawn; });
        },
        kLong));
  }

  /// From a step before it.
  void Use(const std::string& name) {
    using namespace player::interaction;
    const auto* handle = Scenes::FindObject(name)->Get<InteractiveObject>();
    auto& self = PlayerAvatar::Current->Avatar()->Owner();
    // Puts him before the handle and below it: for one at (3, 0.8, 5) he stands at (3, 0, 3.8).
    // The key is hit only when this handle is the closest object, or it could go to another.
    self.GetTransform().SetPosition(handle->GetTransform().Position() -
                                    engine::Vector3{0, 0.8f, 1.2f});
    ASSERT_TRUE(
        Until([&] { return self.GetDownwards<InteractionManager>()->ClosestObject() == handle; }));
    Hit(engine::Key::E);
  }
  static bool IsLit(const std::string& handle) {
    return FindBelow(*Scenes::FindObject(handle), "Lit");
  }
  static float HeightOfLift() {
    return Scenes::FindObject("Lift")->GetTransform().Find("Floor")->Position().y;
  }

  /// Each has a clock of his own: what one has seen already may still be on its way at the other's.
  void AwaitOther(const std::string& seen) {
    // For "Lamp" Bob writes "seen Lamp by Bob" and waits for "seen Lamp by Ann". Each step needs a
    // name of its own, because a marker left by an earlier one would let both pass at once.
    const std::string place = folder + "/seen " + seen;
    engine::WriteFile(place + (isBob ? " by Bob" : " by Ann"), "");
    const std::string others = place + (isBob ? " by Ann" : " by Bob");
    ASSERT_TRUE(Until([&] { return std::filesystem::exists(others); }, kLong));
  }

  /// Each sees what the other does.
  void UseWhatAllShare() {
    struct Use {
      bool isBobs;
      std::string handle;
      std::function<bool()> hasWorked;
    };
    // The order counts: "Upstairs" fetches the lift down, which shows something only after the
    // step before has sent it up.
    const std::vector<Use> uses{
        {false, "Lamp", [] { return IsLit("Lamp"); }},
        {true, "Handle", [] { return !IsLit("Handle"); }},
        {false, "Lift's handle", [] { return HeightOfLift() > 2.9f; }},
        {false, "Upstairs", [] { return HeightOfLift() < 0.2f; }},
    };
    for (const auto& use : uses) {
      SCOPED_TRACE(use.handle);
      if (use.isBobs == isBob) {
        // Were it so beforehand, the wait below would prove nothing. Only the one whose turn it is
        // can ask, as the other may already see the result.
        EXPECT_FALSE(use.hasWorked());
        // The class has to be named, since the local struct hides the method.
        ASSERT_NO_FATAL_FAILURE(RecipesTest::Use(use.handle));
      }
      ASSERT_TRUE(Until(use.hasWorked, kLong));
      AwaitOther(use.handle);
    }
    TurnTheLiftOnItsWay();
    EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
  }
  /// For himself: where the other's is then would be chance.
  void TurnTheLiftOnItsWay() {
    // Seen::All finds "Lit" while it is switched off, too. Its events are raised directly, so no
    // key is hit and the other isn't involved.
    auto& handle = FindBelow(*Scenes::FindObject("Lift's handle"), "Lit", engine::Seen::All)
                       ->Need<ui::utility::OnEnableEvent>();
    handle.onEnable.Raise();
    ASSERT_TRUE(Until([] { return HeightOfLift() > 1; }));
    handle.onDisable.Raise();
    world.Frames(2);
    const float highest = HeightOfLift();
    EXPECT_TRUE(Until([] { return HeightOfLift() < 0.9f; }, 60)) << highest;
  }
  /// It leads both on, and nobody who comes later.
  void FollowTheLever() {
    if (isBob) {
      Use("Lever");
      ASSERT_TRUE(Until([] { return IsLit("Lever"); }));
      world.Frames(2);
      const auto& self = PlayerAvatar::Current->Avatar()->Owner();
      EXPECT_FALSE(self.GetDownwards<player::interaction::InteractionManager>()->ClosestObject())
          << "pulled again it would stay on";
    }
    ASSERT_TRUE(ComesTo("Cellar"));
    AwaitOther("Cellar");
    Scenes::Deliver({"ZevConfigBridge", "SetSceneName", "Hall"});
    ASSERT_TRUE(ComesTo("Hall"));
    ASSERT_TRUE(Until([] { return !Room().empty(); }));
    // This wait is meant to run out: for 600 frames the lever pulled before must not lead him away
    // again.
    EXPECT_FALSE(Until([] { return Scenes::Active().Name() != "Hall"; }, 600));
    AwaitOther("Hall");
  }
  void TakeTheCoinThatComesLater() {
    const auto& place = *Scenes::FindObject("Oval coin");
    const engine::SceneObject* disc = nullptr;
    // The pointer is kept, so that the disc can still be asked once it is switched off.
    ASSERT_TRUE(Until([&] { return (disc = FindBelow(place, "Disc")); }));
    PlayerAvatar::Current->Avatar()->Owner().GetTransform().SetPosition(
        place.GetTransform().Position());
    EXPECT_TRUE(Until([&] { return !disc->IsActive(); }));
  }
  void BeTogether() {
    ASSERT_NO_FATAL_FAILURE(Enter());
    ASSERT_NO_FATAL_FAILURE(TakeTheCoinThatComesLater());
    ASSERT_NO_FATAL_FAILURE(UseWhatAllShare());
    FollowTheLever();
  }
  void BeAnn() {
    // Set before Enter, because OpenWorld goes by it.
    isBob = false;
    engine::Folders::SetRoot(folder + "/ann");
    BeTogether();
  }

  static constexpr int kLong = 100'000;  // frames, for what the other has to do first
  static constexpr std::string_view kBlock = "```json";
  // Built in this order, each from the one before, and before the fork, so both processes share
  // the paths.
  const std::string folder = world.platform.folder, address = folder + "/address";
  const std::filesystem::path assets = folder + "/assets", hall = assets / "spaces/Hall";
  bool isBob = true;
};

TEST_F(RecipesTest, TwoPeopleUseTogetherWhatThePagesShow) {
  WriteHall();
  const pid_t ann = fork();
  if (ann == 0) {
    // Should Bob's process die, the kernel ends Ann's, which might otherwise wait for the address
    // without end.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    BeAnn();
    engine::Application::End();
    // Leaves without the parent's exit handlers and without running the remaining tests a second
    // time.
    _exit(HasFailure());
  }
  ASSERT_NO_FATAL_FAILURE(BeTogether());
  int status = -1;
  // WNOHANG lets Bob's frames go on while Ann finishes. Once she has been collected, status is no
  // longer -1 and waitpid isn't called again, which would fail. An exit with 0 gives 0, one with 1
  // gives 256.
  ASSERT_TRUE(Until([&] { return status != -1 || waitpid(ann, &status, WNOHANG) == ann; }, kLong));
  EXPECT_EQ(status, 0);
}

}  // namespace
}  // namespace zevrin::app
