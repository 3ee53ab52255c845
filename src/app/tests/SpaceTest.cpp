/*
 * Takes a person through the spaces: arriving, passing portals, using what stands there, falling
 * out, being led out and signing out. A test sets the command line or the default scene first,
 * starts the program, signs in and waits with ComesTo before it moves the avatar, because the
 * avatar and the objects found by name depend on the scene that is open. Moves are mostly sudden
 * changes of position, whose effects show some frames later, hence the many waits with Until.
 * Several tests end by searching the log for errors that nobody would see on the screen.
 */
#include "app/PlayerAvatar.h"
#include "app/Presence.h"
#include "app/tests/ProgramTest.h"
#include "assistant/ZevAIBehaviour.h"
#include "content/AddressableSceneLoader.h"
#include "content/GetSpaceAlias.h"
#include "engine/input/Cursor.h"
#include "engine/physics/BoxCollider.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/HostSocket.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/PersonsAct.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/web/WebRequest.h"
#include "local/content/ServedSpaces.h"
#include "player/AbstractPawn.h"
#include "quellin/wire/TransportConditioner.h"
#include "rooms/ZevChatGui.h"
#include "session/ZevConfig.h"
#include "session/account/ZevLocalization.h"
#include "voice/AgoraMainBehaviour.h"
#include "world/media/MusicShelf.h"
#include "world/media/Viewers.h"

namespace zevrin::app {
namespace {

using engine::Scenes;
using testing::Contains;

struct SpaceTest : ProgramTest {
  /// As somebody who is alone there.
  void ComeAsMember() {
    engine::CommandLine::Set({"test", "--alone"});
    Start();
    AskForAccount();  // before he would be taken for a guest
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    // Takes the welcome off the list, so that the first toast a test reads afterwards is one of
    // its own.
    EXPECT_EQ(NextToast(), "You are signed in");
    ASSERT_TRUE(ComesTo("Wardrobe"));
    world.Frames(2);
  }
  /// Puts the person into a portal, or to some other thing.
  static void WalkInto(const std::string& portal) {
    // Sets the position at once instead of walking there; what it sets off comes in later frames,
    // so callers wait. The named object must be in the open scene.
    PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(
        Scenes::FindObject(portal)->GetTransform().Position());
  }
  // The object must exist and carry the label itself. Where it may not be there yet, ask IsSeen
  // first.
  static std::string TextOn(const std::string& label) {
    return Scenes::FindObject(label)->Get<engine::Label>()->text;
  }
};

TEST_F(SpaceTest, TheGalleryOpensItsDoorShowsItsPicturesAndPlaysARecord) {
  ComeAsMember();
  WalkInto("To the rooftop");
  ASSERT_TRUE(ComesTo("Rooftop"));
  WalkInto("To the gallery");
  ASSERT_TRUE(ComesTo("Gallery"));
  const auto shows = [](const engine::SceneObject* surface) {
    return surface->Get<engine::Renderer>()->OwnMaterial().FindTexture("_MainTex");
  };
  auto& album = *Scenes::FindObject("Rain")->Get<world::media::MusicAlbum>();
  // Pictures arrive after the space has opened, so a texture in the material is what tells that
  // they are there.
  ASSERT_TRUE(
      Until([&] { return shows(Scenes::FindObject("Hills")) && shows(album.cover.Get()); }));

  WalkInto("Door");
  world.Seconds(1);
  EXPECT_GT(Scenes::FindObject("Right wing")->GetTransform().Find("Pane")->Position().x, 1.5f);

  PlayerAvatar::Current->Avatar()->GetTransform().SetPosition({2, 0, 6});
  world.Seconds(2);
  // Where the cover lies on the screen depends on the camera, so it is worked out after the two
  // seconds in which the view follows the avatar.
  const auto cover = engine::Camera::Main()->WorldToScreen(album.GetTransform().Position());
  Tap({cover.x, cover.y});
  // The source is tested before it is asked, as the album may have none until it is played.
  EXPECT_TRUE(Until([&] { return album.audioSource && album.audioSource->IsPlaying(); }));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(SpaceTest, APersonComesToTheFirstSpaceAndThroughAPortalToTheNext) {
  Start();
  AskForAccount();
  // Has to be waited for before the arrival: once the space is open, the sheet would be gone.
  ASSERT_TRUE(Until([] { return IsSeen("LoadingSheet"); }));
  ASSERT_TRUE(ComesTo("Wardrobe"));
  EXPECT_EQ(PlayerAvatar::Current->Avatar()->Owner().GetDownwards<engine::Label>()->text, "ada");
  WalkInto("To the rooftop");
  ASSERT_TRUE(ComesTo("Rooftop"));

  Scenes::Deliver({"ZevConfigBridge", "SetSceneName", "Wardrobe"});
  ASSERT_TRUE(ComesTo("Wardrobe"));
  // This was the second visit to the Wardrobe, so its files must be found in the cache instead of
  // being downloaded again.
  EXPECT_THAT(world.lines.Texts(),
              Contains("[AddressableSceneLoader] Wardrobe size discovered: CACHE"));
  SignOut();
  EXPECT_TRUE(ComesTo("Welcome"));
  EXPECT_TRUE(IsSeen("SignIn"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(SpaceTest, ASprintCountsOverEachLineOfTheRaceHoweverSlowThePictures) {
  ComeAsMember();
  session::ZevConfig::Instance->LoadSceneRequest("Track");
  ASSERT_TRUE(ComesTo("Track"));
  using engine::Key;
  const std::vector<std::pair<std::string, Key>> lines{{"Start line", Key::W},
                                                       {"First checkpoint", Key::W},
                                                       {"Second checkpoint", Key::D},
                                                       {"Third checkpoint", Key::S},
                                                       {"Finish line", Key::S}};
  devices->keyboard.Press(Key::LeftShift);
  // Five rounds, with run-ups of about 3, 3.2, 3.4, 3.6 and 3.8. At eight pictures a second a
  // sprinter covers much ground between two of them, and the different starts shift where his
  // steps fall, so a line that can be stepped over unnoticed shows up in one of the rounds.
  for (float runUp = 3; runUp < 4; runUp += 0.2f) {
    SCOPED_TRACE(runUp);
    for (const auto& [name, key] : lines) {
      const auto* line = Scenes::FindObject(name);
      ASSERT_TRUE(line) << "the one before " << name << " wasn't counted";
      const auto& place = line->GetTransform();
      // Starts in front of the line, as seen in its own direction. The key paired with the line
      // leads across it, which is why the keys change where the course turns.
      PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(place.Position() -
                                                                  place.Forward() * runUp);
      devices->keyboard.Press(key);
      // Eight frames of an eighth of a second: one second of running.
      world.Frames(8, 1.0 / 8);
      devices->keyboard.Release(key);
      world.Frames(2);
    }
    EXPECT_TRUE(IsSeen("Confetti"));
  }
}

TEST_F(SpaceTest, TheWardrobesMirrorOpensTheClothes) {
  ComeAsMember();
  PlayerAvatar::Current->Avatar()->GetTransform().SetPosition({4.2f, 0, 2});
  world.Seconds(1);
  Hit(engine::Key::E);
  ASSERT_TRUE(Until([] { return IsSeen("Clothes"); }));
  Hit(engine::Key::Escape);
  EXPECT_FALSE(IsSeen("Clothes"));
}

TEST_F(SpaceTest, WhoeverFallsOutOfASpaceIsBroughtBack) {
  ComeAsMember();
  auto& body = PlayerAvatar::Current->Avatar()->GetTransform();
  const auto arrival = body.Position();
  // Far beside the floor, so that he falls. The arrival was copied before, since body follows the
  // avatar.
  body.SetPosition({100, 0, 0});
  ASSERT_TRUE(Until([&] { return body.Position().y < -10; }, 300));
  EXPECT_TRUE(Until([&] { return engine::Distance(body.Position(), arrival) < 0.5f; }, 600));
  // Having been there for a moment isn't enough: a second later he must still stand there and not
  // be falling again.
  world.Seconds(1);
  EXPECT_LT(engine::Distance(body.Position(), arrival), 0.5f);
}

TEST_F(SpaceTest, APortalLinkLeadsToItsSpaceAtTheStartAndLater) {
  // This link is there from the start, while the later one reaches the running program through
  // LinkOpened. Both must lead to their space, and the first without the form being filled in.
  engine::CommandLine::Set({"test", "--alone", "--link", "zevrin://room?Rooftop"});
  Start();
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(ComesTo("Rooftop"));
  EXPECT_TRUE(session::ZevConfig::IsLoggedIn());
  EXPECT_FALSE(IsSeen("SignIn"));

  engine::Application::LinkOpened().Raise("zevrin://room?Wardrobe");
  EXPECT_TRUE(ComesTo("Wardrobe"));
}

TEST_F(SpaceTest, WhoeverWasLedOutOfASpaceReadsWhatTheListCallsIt) {
  engine::CommandLine::Set({"test", "--alone", "--left=spaces/Rooftop/Attic"});
  Start();
  // The program fills this list itself, so the test waits for it before adding to it; an entry
  // added earlier would have no list to go to.
  auto& list = content::GetSpaceAlias::cachedResponse;
  ASSERT_TRUE(Until([&] { return list.has_value(); }));
  // A copy of the Rooftop's entry, so that its other fields fit the catalog; only the two names
  // are changed. The person must read the public name, not "Attic" from the command line.
  auto attic = *std::ranges::find(list->data, "Rooftop", &content::SpaceAliaseData::engine_name);
  attic.engine_name = "Attic";
  attic.public_name = "Under the roof";
  list->data.push_back(attic);  // in the same catalog
  AskForAccount();
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  EXPECT_TRUE(Until([] {
    // Value gives a plain yes or no, where an expectation would fail the test at the first poll.
    // The whole list is searched because other toasts may come before this one.
    return testing::Value(Toasts(), Contains(testing::HasSubstr("in \"Under the roof\" and")));
  }));
}

TEST_F(SpaceTest, APersonChangesHisNameAndGetsACodeThatGoesWhenHeSignsOut) {
  ComeAsMember();
  Click("OpenAccount");
  ASSERT_TRUE(Until([] { return TextOn("PublicName") == "ada"; }));
  Click("ChangeName");
  Type("NewName", "Countess");
  Click("SaveName");
  EXPECT_TRUE(Until([] { return session::ZevConfig::userProfile()->name == "Countess"; }));
  Click("AskForCode");
  EXPECT_TRUE(Until([] { return TextOn("HeadsetCode").size() == 6; }));
  Click("DE");
  EXPECT_EQ(TextOn("Language title"), "Sprache");
  // The language was changed before this text is shown, so what appears later must follow it too,
  // not just the labels already on the screen.
  Press("SignOut");
  EXPECT_EQ(TextOn("HowToReturn"), "Alles, was du hast, bleibt bei deinem Konto");

  SignOut();
  EXPECT_FALSE(engine::Credentials::Has("VRCode"));
}

TEST_F(SpaceTest, OnTheMarketAPersonFindsACoinAndOpensTheShop) {
  ComeAsMember();
  WalkInto("To the rooftop");
  ASSERT_TRUE(ComesTo("Rooftop"));
  WalkInto("To the market");
  ASSERT_TRUE(ComesTo("Market"));
  // Finds a label once the coins have come. It is looked up anew at each call, so the wait below
  // needs no pointer kept from before.
  const auto firstCoin = [] { return Scenes::FindObject("Coins")->GetDownwards<engine::Label>(); };
  ASSERT_TRUE(Until(firstCoin));
  // The label hangs below the coin, so its parent's name is the one to walk to.
  WalkInto(firstCoin()->GetTransform().Parent()->Owner().name);
  EXPECT_TRUE(Until([&] { return firstCoin()->text == "+1"; }));

  PlayerAvatar::Current->Avatar()->GetTransform().SetPosition({3.4f, 0, 3.2f});
  world.Seconds(0.5);
  devices->keyboard.Press(engine::Key::E);
  // IsSeen comes first, because TextOn needs the object to be there.
  EXPECT_TRUE(Until([] { return IsSeen("Most") && TextOn("Most") == "30"; }));
  Click("BuyBoxes");
  EXPECT_EQ(NextToast(), "The lootboxes are yours");
  EXPECT_EQ(TextOn("Caption"), "The first morning");
  session::account::ZevLocalization::Instance->ChangeLang(1);
  EXPECT_TRUE(Until([] { return TextOn("Caption") == "Der erste Morgen"; }));
  // Matches a log line such as "Shop.json: " with something after it. Lines of every level are
  // searched, as such a mistake need not be logged as an error.
  const auto mistakeInAFile = testing::ContainsRegex("(Market|Shop|Stand|Card|Coin)\\.json: ");
  EXPECT_THAT(world.lines.Texts(), testing::Not(Contains(mistakeInAFile)));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(SpaceTest, ASpaceThatDoesNotOpenLeavesThePersonWhereHeIs) {
  Start();
  Register();
  ASSERT_TRUE(ComesTo("Wardrobe"));
  // A scene whose body breaks off after 5, in the middle of its first word, so it can't be read as
  // JSON.
  engine::HttpResponse cut("{\"objects\": []}");
  cut.cutAfter = 5;
  local->GetContent().Answer("/1/spaces/Rooftop/scenes/*", cut);
  // The Rooftop is stopped by the broken answer above, the Moon without any answer prepared for
  // it. In both cases the person stays in the Wardrobe and reads the same sentence.
  for (const char* space : {"Rooftop", "Moon"}) {
    Scenes::Deliver({"ZevConfigBridge", "SetSceneName", space});
    EXPECT_EQ(NextToast(), "The space hasn't opened. You are still where you were");
    EXPECT_TRUE(ComesTo("Wardrobe"));
  }
  // Puts the proper content back. The portal then works only if the failed attempt left nothing
  // behind that blocks the next.
  local->GetContent().Answer("/1/**", local::ServedSpaces(ASSETS));
  WalkInto("To the rooftop");
  EXPECT_TRUE(ComesTo("Rooftop"));
}

TEST_F(SpaceTest, WhatCannotBeSavedIsNoMissingWorld) {
  Start();
  // A file now stands where the cache would need a folder, so saving below it fails however much
  // room the disk has. It has to be there before the first space is loaded.
  engine::WriteFile(engine::Folders::Cache() + "/content", "no folder");
  AskForAccount();
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(Until([] { return IsSeen("Unreachable"); }));
  // The sheet is the one for an unreachable world, so the title alone tells the two cases apart.
  const auto* title = FindBelow(*Scenes::FindObject("Unreachable"), "Title");
  EXPECT_EQ(title->Get<engine::Label>()->text, "Nothing can be saved: the disk may be full");
}

TEST_F(SpaceTest, ASpaceBringsItsOwnPicture) {
  const std::filesystem::path assets = world.platform.folder + "/assets";
  std::filesystem::create_directories(assets / "spaces/Hall");
  engine::WriteFile(assets / "spaces/Hall/space.json", R"({"engine_name": "Hall"})");
  engine::WriteFile(assets / "spaces/Hall/space.jpg", "a picture");
  // A second set of servers beside the fixture's, with a folder and data of its own. Hall is the
  // single space there, so the first entry of its list must be Hall.
  const local::WorldServers other({.assets = assets, .data = world.platform.folder + "/other"});
  const auto ask = [](const std::string& address) {
    engine::WebRequest request("GET", address);
    request.Send();
    request.Await();
    return request.Body();
  };
  const auto list = engine::ParseJson(ask(
      "http://127.0.0.1:" + std::to_string(other.Ports().backend) + content::GetSpaceAlias::kPath));
  // Follows the address from the list as a client would, which checks both that it is complete and
  // that the picture is served under it.
  EXPECT_EQ(ask(list["data"][0]["image_url"].Text()), "a picture");
}

/// Of a space, and asks for what belongs to the stay there as soon as it is created.
struct Asker : engine::Component {
  // Static, because the scene creates the component and the test reads the result after the
  // arrival without looking for it.
  inline static bool hasFoundAll = false;
  void WhenCreated() override {
    // The launcher is tested before what hangs on it. All of it must be there while the scene's
    // objects are still being created, not some frames later.
    const auto& launcher = rooms::QuellinRoomLauncher::Instance;
    hasFoundAll = launcher && launcher->Owner().Get<Presence>() && launcher->bridge &&
                  voice::AgoraMainBehaviour::instance;
  }
};
BOOST_DESCRIBE_STRUCT(Asker, (), ())

TEST_F(SpaceTest, ASpaceMayAskForTheStayAtOnceAndBringARoomLauncherOfItsOwn) {
  engine::CommandLine::Set({"test", "--alone"});
  Start([&] {
    const engine::ForSpaces one;
    engine::Types::Add<Asker>();
    const std::filesystem::path assets = world.platform.folder + "/assets";
    std::filesystem::create_directories(assets / "spaces/Hall/scenes");
    engine::WriteFile(assets / "spaces/Hall/space.json", R"({"engine_name": "Hall"})");
    // A space wired to do harm: its start, its delayed event and several events of its own
    // launcher call JoinRoom, which would take the person out of his room. Lamp and Sign light up
    // when the connection events reach the space, and "Way out" when a request to join goes
    // through.
    engine::WriteFile(assets / "spaces/Hall/scenes/Hall.json", R"({"objects": [
      {"template": "templates/Block", "position": [0, -0.5, 0], "scale": [20, 1, 20]},
      {"template": "templates/Player"},
      {"name": "Theirs", "components": [
        {"type": "Asker"},
        {"type": "OnEnableEvent",
         "onStart": [{"to": ".", "on": "ZevRoomLauncher", "call": "JoinRoom"}]},
        {"type": "QuellinBridge", "onConnected": [{"to": "Lamp", "call": "SetActive", "with": true}],
         "onDisconnected": [{"to": ".", "call": "TriggerDelayedEvent"}]},
        {"type": "DelayedEventBehaviour", "delaySeconds": 3,
         "onDelayedEvent": [{"to": ".", "on": "ZevRoomLauncher", "call": "JoinRoom"}]},
        {"type": "QuellinRoomLauncher", "enabled": false, "useReplicationServer": true,
         "onConnectedToRoom": [{"to": "Sign", "call": "SetActive", "with": true}],
         "onBridgeConnectionStatusChanged": [{"to": ".", "on": "ZevRoomLauncher", "call": "JoinRoom"}],
         "onReplicationServerStatusChanged": [{"to": ".", "call": "RefreshRoomsLocal"}],
         "onRoomsUpdated": [{"to": ".", "on": "ZevRoomLauncher", "call": "JoinRoom"}]},
        {"type": "ZevRoomLauncher",
         "OnJoinRoomRequest": [{"to": "Way out", "call": "SetActive", "with": true}]}],
       "children": [{"name": "Lamp", "active": false}, {"name": "Sign", "active": false},
                    {"name": "Way out", "active": false}]}]})");
    local.emplace(local::WorldServers::Settings{.assets = assets,
                                                .data = world.platform.folder + "/hall.json"});
    // The new servers have ports of their own, so the program must be pointed at them before it
    // asks for anything.
    WorldAddress{.ports = local->Ports()}.Use();
    session::ZevConfig::defaultSceneName = "Hall";
  });
  AskForAccount();
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  ASSERT_TRUE(ComesTo("Hall"));
  EXPECT_TRUE(Asker::hasFoundAll);
  EXPECT_TRUE(Until([] { return Room().starts_with("Hall_"); }));
  auto& theirs = *Scenes::FindObject("Theirs");
  // The space's launcher is gone, yet the events wired to it must still arrive: Sign is lit by its
  // onConnectedToRoom.
  EXPECT_FALSE(theirs.Get<rooms::QuellinRoomLauncher>()) << "it would lead to another room";
  for (const char* told : {"Lamp", "Sign"}) {
    EXPECT_TRUE(theirs.GetTransform().Find(told)->Owner().IsActive()) << told;
  }
  EXPECT_FALSE(Until([] { return Room().empty(); }, 300)) << "nor does what it is wired to";

  auto& line = *rooms::QuellinRoomLauncher::Instance->bridge->Client();
  // A rate of 1 loses every packet in both directions, so the connection breaks as in an outage.
  // The empty settings below let it recover.
  line.DebugSetNetworkCondition({.sendDropRate = 1, .receiveDropRate = 1});
  ASSERT_TRUE(Until([] { return Room().empty(); }));
  line.DebugSetNetworkCondition({});
  ASSERT_TRUE(Until([] { return !Room().empty(); }));
  // The outage sets off the delayed event, whose JoinRoom follows three seconds later, so this
  // wait must last longer than that.
  EXPECT_FALSE(Until([] { return Room().empty(); }, 400)) << "nor after an outage";

  // The comma sends the message first and then returns whether the room is empty, without a frame
  // between.
  const auto isLedOut = [&] { return theirs.Send("JoinRoom"), Room().empty(); };
  EXPECT_FALSE(isLedOut());
  const auto& wayOut = theirs.GetTransform().Find("Way out")->Owner();
  EXPECT_FALSE(wayOut.IsActive()) << "nor did it seek another room while he was on his way in";
  // In force until the end of the test. The very call that was ignored above is now obeyed, so a
  // space can lead a person out only as a result of something he did.
  const engine::PersonsAct press;
  EXPECT_TRUE(isLedOut());
  EXPECT_TRUE(wayOut.IsActive());
}

TEST_F(SpaceTest, ACancelledFirstSpaceIsNoMissingWorldAndALinkTakesItsPlace) {
  engine::CommandLine::Set({"test", "--alone"});
  Start();
  AskForAccount();
  engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  const auto isLoading = [] { return IsSeen("LoadingSheet"); };
  ASSERT_TRUE(Until(isLoading));
  // Cancelling was somebody's wish, so it mustn't be reported as a world that can't be reached.
  Scenes::Deliver({"Loader", "CancelAllLoads", ""});
  EXPECT_EQ(NextToast(), "You are signed in");
  EXPECT_FALSE(IsSeen("Unreachable") || isLoading());

  session::ZevConfig::Instance->LoadDefaultScene();
  ASSERT_TRUE(Until(isLoading));
  // Arrives while the default space is still loading and must take its place.
  engine::Application::LinkOpened().Raise("zevrin://room?Rooftop");
  EXPECT_TRUE(ComesTo("Rooftop"));
  // Runs out on purpose: the load that was overtaken mustn't finish late and swap the scene.
  EXPECT_FALSE(Until([] { return Scenes::Active().Name() != "Rooftop"; }, 500));
}

TEST_F(SpaceTest, WhoeverRunsOnceAroundTheTrackHasARecord) {
  Start([] { session::ZevConfig::defaultSceneName = "Track"; });
  Register();
  ASSERT_TRUE(ComesTo("Track"));
  EXPECT_TRUE(Until([] { return TextOn("Last") == "00:00:00"; }));
  // Counts the starts by their log lines, since each start of a race uses one ticket.
  const auto starts = [this] {
    return std::ranges::count(world.lines.Texts(), "[UseTicketRequest] Use ticket result: success");
  };
  // The first ticket goes here. The second crossing of the start line uses another, and the count
  // must then stay at 2 through the remaining lines.
  WalkInto("Start line");  // a false start
  ASSERT_TRUE(Until([&] { return starts() == 1; }));
  WalkInto("Arrival");
  world.Seconds(1);
  for (const auto* place :
       {"Start line", "First checkpoint", "Second checkpoint", "Third checkpoint", "Finish line"}) {
    ASSERT_TRUE(IsSeen(place)) << "each opens the next";
    WalkInto(place);
    // The condition can't come true, so this is merely a wait, which lets some time run on the
    // clock between the lines.
    Until([] { return false; }, 20);
    ASSERT_TRUE(Until([&] { return starts() == 2; }));
  }
  const std::string time = TextOn("Time");
  EXPECT_NE(time, "00:00:00");
  // The board follows the clock with some delay. As the false start was never finished, this is
  // the first result, and so also the best.
  EXPECT_TRUE(Until([&] { return TextOn("Last") == time; }));
  EXPECT_EQ(TextOn("Best"), time);
  ASSERT_TRUE(Until([] { return IsSeen("Prize"); })) << "he is among the winners";
  EXPECT_EQ(TextOn("Prize"), "500 ZVN");
  world.Seconds(8);
  EXPECT_FALSE(IsSeen("Hud") || IsSeen("Confetti")) << "the race is over";
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(SpaceTest, TheStandOfTheTrackSellsHighJumps) {
  Start([] { session::ZevConfig::defaultSceneName = "Track"; });
  Register();
  ASSERT_TRUE(ComesTo("Track"));
  WalkInto("SpringWord");
  ASSERT_TRUE(Until([] { return IsSeen("Offer") && TextOn("SpringPrice") == "10 ZVN"; }));
  Scenes::FindObject("Using")->Send("Use");
  ASSERT_TRUE(Until([] { return TextOn("JumpsLeft") == "5"; }));
  // Jumps anew at every poll, since a single jump might come at a moment when it can't be made,
  // and stops as soon as the 5 has become 4.
  EXPECT_TRUE(Until([] {
    PlayerAvatar::Current->Avatar()->Owner().Send("Jump");
    return TextOn("JumpsLeft") == "4";
  }));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(SpaceTest, TheRooftopCanBeRentedAtItsDesk) {
  Start([] { session::ZevConfig::defaultSceneName = "Rooftop"; });
  Register();
  ASSERT_TRUE(ComesTo("Rooftop"));
  WalkInto("Booking desk");
  ASSERT_TRUE(Until([] { return IsSeen("Offer"); }));
  Scenes::FindObject("Using")->Send("Use");
  ASSERT_TRUE(Until([] { return IsSeen("Booking") && !IsSeen("Loading"); }));
  const auto place = [] { return PlayerAvatar::Current->Avatar()->GetTransform().Position(); };
  // Lets the avatar come to rest, because the two places are compared exactly.
  world.Frames(60);
  const auto before = place();
  devices->keyboard.Press(engine::Key::W);
  world.Frames(30);
  devices->keyboard.Release(engine::Key::W);
  EXPECT_EQ(place(), before) << "nobody walks about while he reads";

  // The field for one hour in its row. It is held by reference and read again after the renting,
  // so the table must keep its objects.
  const auto& hour = *Scenes::FindObject("raw7")->GetTransform().Find("12");
  const auto color = [&] { return hour.Owner().Get<engine::Image>()->color; };
  const auto free = color();
  Press(hour);
  const auto chosen = color();
  EXPECT_NE(chosen, free);
  EXPECT_EQ(TextOn("Price"), "120");
  Press("Rent");
  ASSERT_TRUE(Until([] { return IsSeen("Rented") && !IsSeen("Loading"); }));
  // The third state: a rented hour must look neither free nor merely chosen.
  EXPECT_NE(color(), free);
  EXPECT_NE(color(), chosen);
  Press("Ok");
  Close("Booking");
  EXPECT_FALSE(IsSeen("Booking"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(SpaceTest, WhoeverIsAskedMayDeclineADownload) {
  Start();
  // Has to be set before registering, which leads straight to the first download.
  Scenes::FindObject("Loader")->Get<content::AddressableSceneLoader>()->allowedToDownload = false;
  Register();
  ASSERT_TRUE(Until([] { return IsSeen("Question"); }));
  EXPECT_TRUE(Scenes::FindObject("Size")->Get<engine::Label>()->text.ends_with("KB"));
  Press("Decline");
  EXPECT_FALSE(IsSeen("LoadingSheet"));
  EXPECT_NE(Scenes::Active().Name(), "Wardrobe");

  // Declining holds for that one attempt: the next must ask again instead of failing or loading
  // without asking.
  Scenes::Deliver({"ZevConfigBridge", "LoadDefaultScene", ""});
  ASSERT_TRUE(Until([] { return IsSeen("Question"); }));
  Press("Allow");
  EXPECT_TRUE(ComesTo("Wardrobe"));
}

TEST_F(SpaceTest, TheCityMapLeadsBackToTheSpace) {
  ComeAsMember();
  EXPECT_TRUE(IsSeen("Chat"));
  Press("Map");
  ASSERT_TRUE(ComesTo("ZevMap"));
  EXPECT_FALSE(IsSeen("Chat"));
  Close("Top");
  ASSERT_TRUE(ComesTo("Wardrobe"));
  EXPECT_TRUE(IsSeen("Chat"));

  // Left in the chat so that signing out has something to remove.
  rooms::ZevChatGui::AddMessageFromOther("Ben", "Hello");
  Press("AskAssistant");
  // A Ref rather than a plain pointer, so that it can be asked below whether the assistant is gone
  // after the person has signed out.
  const engine::Ref assistant = Scenes::FindObject("Assistant")->Get<assistant::ZevAIBehaviour>();
  ASSERT_TRUE(Until([] { return !IsSeen("Away"); }));
  SignOut();
  ASSERT_TRUE(ComesTo("Welcome"));
  EXPECT_FALSE(IsSeen("Chat"));
  EXPECT_FALSE(IsSeen("Map"));
  EXPECT_THAT(rooms::ZevChatGui::messages, testing::IsEmpty()) << "the next person reads nothing";
  EXPECT_FALSE(assistant);
}

TEST_F(SpaceTest, WhatCanBeDraggedTurnsAndTheViewStays) {
  ComeAsMember();
  world.Seconds(2);  // until the camera is where it stays
  const auto& eye = engine::Camera::Main()->GetTransform();
  auto& model = engine::SceneObject::Make("Model");
  // Straight ahead of the camera, so that it lies in the middle of the picture, where the pointer
  // goes next.
  model.GetTransform().SetPosition(eye.Position() + eye.Forward() * 1.5f);
  model.Add<engine::BoxCollider>().SetTrigger(true);  // or the camera would avoid it
  model.Add<world::media::RotateObjectController>().cam = engine::Camera::Main();
  world.Frames(3);
  const auto& body = *PlayerAvatar::Current->Avatar()->Owner().Get<player::AbstractPawn>();
  const auto look = body.LookRotation();
  auto& mouse = devices->mouse;
  mouse.MoveTo({640, 360});
  world.Frames();
  mouse.Press(engine::MouseButton::Left);
  // Six frames, from 640 to 740 in steps of 20, so that the drag is seen as a movement and not as
  // one leap.
  for (float x = 640; x <= 740; x += 20) {
    mouse.MoveTo({x, 360});
    world.Frames();
  }
  mouse.Release(engine::MouseButton::Left);
  world.Frames();
  EXPECT_NE(model.GetTransform().Rotation(), engine::Quaternion::identity);
  // Compared exactly: a drag that began on the model must not turn the view even slightly.
  EXPECT_EQ(body.LookRotation(), look);
}

TEST_F(SpaceTest, DraggingThePictureTurnsTheView) {
  ComeAsMember();
  const auto& body = *PlayerAvatar::Current->Avatar()->Owner().Get<player::AbstractPawn>();
  const auto yaw = [&] { return EulerAngles(body.LookRotation()).y; };
  auto& mouse = devices->mouse;
  const float before = yaw();
  const auto move = [&](float x, float y) {
    mouse.MoveTo({x, y});
    world.Frames();
  };
  move(640, 300);
  move(740, 300);
  EXPECT_EQ(yaw(), before) << "the pointer is on its way to something";

  mouse.Press(engine::MouseButton::Left);
  // Repeats the place, so that one frame has the button down without any movement. The 10 that
  // follow then make it a drag, which locks the cursor.
  move(740, 300);
  move(750, 300);
  EXPECT_EQ(engine::Cursor::Lock(), engine::CursorLock::Locked);
  // A locked cursor has no place to go to, so from here on only the distance counts.
  mouse.MoveBy({450, 0});
  world.Frames();
  // A tenth of a degree for each unit: 450 make 45. The tolerance of 2 leaves room for the 10
  // moved before, which would be worth 1 degree.
  EXPECT_NEAR(yaw(), before + 45, 2);
  mouse.Release(engine::MouseButton::Left);
  world.Frames();
  EXPECT_EQ(engine::Cursor::Lock(), engine::CursorLock::None);

  const float then = yaw();
  mouse.Press(engine::MouseButton::Left);
  world.Frames(1, 0.1);
  // From 750 to 900 is 150, and 150 more follow below: 300 units, or 30 degrees.
  mouse.MoveTo({900, 300});
  world.Frames(1, 0.1);
  mouse.MoveBy({150, 0});
  // Movement and release fall into the same frame, so what was moved before the button came up
  // must still be counted.
  mouse.Release(engine::MouseButton::Left);
  world.Frames(2, 0.1);
  EXPECT_NEAR(yaw(), then + 30, 2) << "a flick within two slow pictures";
}

}  // namespace
}  // namespace zevrin::app
