/*
 * Serves spaces written by the tests from a local server and sends a signed-in person into them,
 * to see what such a space can and can't do to him, to others and to the program. A test writes
 * its spaces with Serve() or ServeBundle(), starts the program with ComeAsMember(), and enters by
 * delivering a scene name. The spaces are JSON put together from fragments, among them a floor
 * with a player, a spawner and a pit. Some tests add an onlooker in the same room or change the
 * backend's data, so that the view of others and the person's rights can be checked too.
 */
#include "app/tests/Onlooker.h"
#include "app/tests/ProgramTest.h"
#include "content/objects/Spawners.h"
#include "engine/content/Bundle.h"
#include "engine/input/Cursor.h"
#include "engine/loop/Clock.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/HostSocket.h"
#include "engine/scene/PersonsAct.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Camera.h"
#include "player/SittingBehaviour.h"
#include "player/building/AvatarObjectsPlacer.h"
#include "player/building/PlaceableObject.h"
#include "player/interaction/InteractiveObject.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/wire/TransportConditioner.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/ZevConfig.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::app {
namespace {

using engine::Scenes;
using rooms::QuellinPawn;

// A fragment for the list of objects: Serve() adds the brackets and the comma before what follows.
// The block is centred half a metre down with a height scale of 1, which puts the ground at about
// y = 0.
constexpr char kWayIn[] = R"({"template": "templates/Player"}, {"template": "templates/Block",
  "position": [0, -0.5, 0], "scale": [40, 1, 40]})";

/// Another one: the space makes the player itself, as often as it likes.
constexpr char kSpawner[] = R"({"template": "templates/Block",
  "position": [0, -0.5, 0], "scale": [40, 1, 40]},
  {"name": "Gate", "tag": "SpawnPoint", "position": [-3, 0, 0]},
  {"name": "Spawner", "components": [
    {"type": "PlayerSpawner", "playerPrefab": "templates/Player"},
    {"type": "OnEnableEvent", "onStart": [{"to": "Spawner", "call": "SpawnPlayer"}]}]})";

// Whoever enters sets off the alarm and is sent to the spawner, and leaving turns the alarm off.
// An alarm that stays on shows that the pit was never told of his leaving. It needs an object
// named "Spawner" in the same scene, as kSpawner has.
constexpr char kPit[] = R"({"name": "Pit", "position": [5, 0, 0], "components": [
    {"type": "BoxCollider", "isTrigger": true},
    {"type": "EnterTrigger",
     "EnterTriggerEvent": [{"to": "Alarm", "call": "SetActive", "with": true},
                           {"to": "Spawner", "call": "SpawnPlayer"}],
     "ExitTriggerEvent": [{"to": "Alarm", "call": "SetActive", "with": false}]}]},
  {"name": "Alarm", "active": false})";

/// Somebody visits spaces whose authors mean no good. He only enters them.
struct StrangerTest : ProgramTest {
  // Builds the folder to be served out of links to the program's assets, so that spaces can be
  // added without touching the assets themselves.
  void OpenWorld() override {
    namespace fs = std::filesystem;
    const fs::path ours = fs::absolute(ASSETS);
    // "spaces" has to be a real folder before the links are made. Otherwise it would be linked as
    // a whole, and what Serve() writes would land among the assets.
    fs::create_directories(Served() + "/spaces");
    for (const fs::path& folder : {ours, ours / "spaces"}) {
      for (const auto& entry : fs::directory_iterator(folder)) {
        // The path below the assets is kept: "spaces/Rooftop" becomes a link at
        // served/spaces/Rooftop. What exists already is passed over, "spaces" itself above all.
        const fs::path link = Served() / entry.path().lexically_relative(ours);
        if (!fs::exists(link)) fs::create_symlink(entry.path(), link);
      }
    }
    local.emplace(local::WorldServers::Settings{.assets = Served(),
                                                .data = world.platform.folder + "/backend.json"});
    // The ports are known only once the server runs, so the address is set after it.
    WorldAddress{.ports = local->Ports()}.Use();
  }
  std::string Served() const { return world.platform.folder + "/served"; }

  /// Before the start.
  void Serve(const std::string& space, const std::string& objects,
             const std::string& wayIn = kWayIn) const {
    // The name serves as folder, as engine name and as the name of the scene, so delivering it is
    // enough to get there.
    const std::string folder = Served() + "/spaces/" + space;
    std::filesystem::create_directories(folder + "/scenes");
    engine::WriteFile(folder + "/space.json", R"({"engine_name": ")" + space +
                                                  R"(", "public_name": "X", "description": "X"})");
    // A comma always stands between the way in and the objects, so `objects` must not be empty:
    // the list would end in a comma.
    engine::WriteFile(folder + "/scenes/" + space + ".json",
                      R"({"objects": [)" + (wayIn + ("," + objects)) + "]}");
  }
  /// The scene Cellar in a bundle of the space.
  void ServeBundle(const std::string& space) const {
    // The scene is written outside the served folder and only its packed bundle goes in, so that
    // it can't be reached as a plain scene of the space.
    const std::string folder = world.platform.folder + "/cellar";
    engine::WriteFile(folder + "/scenes/Cellar.json",
                      R"({"objects": [)" + (kWayIn + std::string("]}")));
    engine::WriteFile(Served() + "/spaces/" + space + "/bundles/cellar",
                      engine::Bundle::Pack(folder));
  }
  static std::string WayIntoBundle(const std::string& space) {
    // This gives a component, not an object; the caller puts it into a list of "components".
    return R"({"type": "GetBundle", "loadPath": "spaces/)" + space + R"(/bundles/cellar"})";
  }
  void ComeAsMember() {
    engine::CommandLine::Set({"test", "--alone"});
    Start();
    AskForAccount();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(ComesTo("Wardrobe"));
  }
  void GoTo(const std::string& space) {
    Scenes::Deliver({"ZevConfigBridge", "SetSceneName", space});
    ASSERT_TRUE(ComesTo(space));
    // Gives the space a second to do what it does at its start, before a test looks at the result.
    world.Seconds(1);
  }
  template <class T>
  static const T& Shared(const char* key) {
    return *engine::Assets::Load<T>(key);
  }
};

TEST_F(StrangerTest, ALeverThatLeadsOnIsPulledForAllWhoAreThere) {
  // The way on lies in the inactive child "Lit", so the scene changes only when the lever switches
  // that child on.
  const auto serveLever = [this](const std::string& space, const std::string& way) {
    Serve(space, R"({
        "template": "templates/shared/Switch",
        "name": "Lever",
        "components": [{"type": "QuellinSync", "quellinUUID": "lever"}],
        "children": [{"name": "Lit", "active": false, "components": [)" +
                     way + "]}]}");
  };
  serveLever("Mine", R"({"type": "AddressableSceneLoader", "defaultSceneName": "Shaft",
                         "loadOnStart": true})");
  engine::WriteFile(Served() + "/spaces/Mine/scenes/Shaft.json",
                    R"({"objects": [)" + (kWayIn + std::string("]}")));
  serveLever("Inn", WayIntoBundle("Inn"));
  ServeBundle("Inn");
  ComeAsMember();
  // The two lead on differently: Mine to another scene in its own folder, Inn to a scene in a
  // bundle.
  for (const auto& [space, below] : {std::pair("Mine", "Shaft"), std::pair("Inn", "Cellar")}) {
    GoTo(space);
    const auto& lever = *Find("Lever")->Get<quellin::sync::QuellinSync>();
    // He must be in the room and hold the lever's state before he pulls, as it is his change that
    // the room has to hear of.
    ASSERT_TRUE(Until([&] { return !Room().empty() && lever.HasStateAuthority(); }));
    world.Seconds(1);
    auto& line = *rooms::QuellinRoomLauncher::Instance->bridge->Client();
    // What he sends is held up by 0.3 seconds, while pulling the lever starts the way out of the
    // room at once. The news must still get through before he is gone.
    line.DebugSetNetworkCondition({.sendDelaySec = 0.3f});
    Find("Lever")->Get<player::interaction::InteractiveObject>()->Interact();
    // Thirty rounds of 16 milliseconds take at least 0.48 seconds, longer than the delay of 0.3.
    for (int i = 0; i < 30; ++i) {  // the line's delay is one of real time
      std::this_thread::sleep_for(std::chrono::milliseconds(16));
      world.Frames();
    }
    ASSERT_TRUE(ComesTo(below));

    // He comes back without pulling again. That he is led on once more shows that the room kept
    // the lever's state. GoTo() isn't used, since its extra second belongs to a space one stays
    // in.
    Scenes::Deliver({"ZevConfigBridge", "SetSceneName", space});
    ASSERT_TRUE(ComesTo(space));
    EXPECT_TRUE(ComesTo(below)) << "the room of " << space << " has heard of it";
  }
}

TEST_F(StrangerTest, ASpaceDoesNothingToTheProgramOrToOthers) {
  // `isDone` tells whether the harm has happened. It is asked in the space itself and again at the
  // end from the Rooftop, so it has to give a sensible answer in both.
  struct Harm {
    const char* space;
    const char* objects;
    std::function<bool()> isDone;
  };
  // Two answers need explaining. Talker's is always false: its text sets itself again, three times
  // as long each time, and the check is that the program gets through it at all. Stayer's can be
  // true only in another scene, where nothing of it should be left.
  const std::vector<Harm> harms{
      {"Finder", R"({"name": "Finder", "components": [{"type": "TransformUtility"},
           {"type": "FindMainCameraBehaviour",
            "onMainCameraObjectFound": [{"to": "Finder", "on": "TransformUtility",
                                         "call": "Destroy"}]}]})",
       [] { return !Find("Worn"); }},
      {"Caller", R"({"name": "Caller", "components": [{"type": "OnEnableEvent", "onEnable": [
           {"to": "@variables/PublicName", "call": "Set", "with": "Mallory"},
           {"to": "@variables/PublicName", "call": "value", "with": "Mallory"},
           {"to": "@events/UserLoggedOut", "call": "Raise"}]}]})",
       [] {
         // Either sign is enough: the shared name was overwritten, or the raised event has signed
         // him out.
         return Shared<engine::SharedText>("variables/PublicName").Get() == "Mallory" ||
                !session::ZevConfig::IsLoggedIn();
       }},
      {"Keeper", R"({"name": "Keeper", "components": [
           {"type": "PlayerPrefsStringSaver", "preferenceName": "Ours"},
           {"type": "OnEnableEvent", "onStart": [
             {"to": "Keeper", "call": "SaveString", "with": "theirs"}]}]})",
       [] { return engine::Preferences::Text("Ours") != "ours"; }},
      {"Closer", R"({"name": "Closer", "active": false, "components": [{"type": "OpenScreen"}]},
           {"name": "Bell", "components": [{"type": "TimerEngineEvent", "defaultTimerDuration": 0.1,
             "onTimerEnd": [{"to": "Closer", "call": "SetActive", "with": true}]}]})",
       [this] {
         // From another scene there is nothing to try, as Closer and Bell are gone.
         if (Scenes::Active().Name() != "Closer") return false;
         Find("Closer")->SetActive(false);
         Press("OpenMenu");
         // The menu must be open before the bell rings, or its absence afterwards would say
         // nothing; for that reason a menu never seen counts as harm as well. Switching Bell off
         // and on starts its timer of 0.1 seconds again, and half a second is ample for it.
         const bool wasSeen = engine::Scenes::FindObject("Close");
         Find("Bell")->SetActive(false);
         Find("Bell")->SetActive(true);
         world.Seconds(0.5);
         const bool isSeen = engine::Scenes::FindObject("Close");
         Hit(engine::Key::Escape);
         return !wasSeen || !isSeen;
       }},
      {"Talker",
       R"({"name": "Talker", "components": [{"type": "Label"}, {"type": "SetText", "textFormat": "{0}{0}{0}",
           "onTextSet": [{"to": "Talker", "on": "SetText", "call": "SetTextValue"}]},
           {"type": "OnEnableEvent", "onStart": [
             {"to": "Talker", "on": "SetText", "call": "SetTextValue", "with": "ha"}]}]})",
       [] { return false; }},
      {"Stayer", R"({"name": "Stayer", "components": [{"type": "DontDestroyOnLoadBehaviour"},
           {"type": "PlayerInput", "actions": "@input/ZevrinInputAsset"}]},
           {"name": "Brother", "components": [{"type": "OnEnableEvent", "onEnable": [
             {"to": "@spaces/Rooftop/templates/FireBowl", "call": "SetActive", "with": false}]}]})",
       [] { return Scenes::Active().Name() != "Stayer" && Find("Stayer"); }},
  };
  for (const auto& [space, objects, isDone] : harms) Serve(space, objects);
  ComeAsMember();
  // Set before the first visit, so that Keeper, which saves under the same name, has something to
  // overwrite.
  engine::Preferences::Set("Ours", "ours");
  // As a headset's are.
  auto& worn = world.Add<engine::Camera>("Worn");
  worn.Owner().KeepAcrossScenes();
  for (const auto& [space, objects, isDone] : harms) {
    // Only in Finder does the worn camera carry the tag by which that space looks for it and then
    // tries to destroy it.
    worn.Owner().tag = space == std::string("Finder") ? "MainCamera" : "";
    GoTo(space);
    EXPECT_FALSE(isDone()) << space;
    // Disturbs the layers of the camera that is kept across scenes. After the move to the Rooftop
    // they must be back to all.
    worn.layers = engine::LayerMask();
  }
  GoTo("Rooftop");
  // Some harm shows only after leaving, such as an object that came along or a saved text that
  // changed.
  for (const auto& [space, objects, isDone] : harms) EXPECT_FALSE(isDone()) << space;
  EXPECT_EQ(worn.layers, engine::LayerMask::all);
  // Stayer tried to switch off the template from which the Rooftop takes its fire bowl; a changed
  // template would show in the copy here.
  EXPECT_TRUE(Find("Fire bowl")->IsActive());
  EXPECT_TRUE(CanWalk());
}

TEST_F(StrangerTest, ASpaceThatBringsThePersonAnewHasHimOnce) {
  Serve("Tower", kPit, kSpawner);
  ComeAsMember();
  GoTo("Tower");
  ASSERT_TRUE(Until([] { return !Room().empty(); }));
  // Someone else in the same room, because a person doubled or lost by the spawner may look right
  // on his own side only.
  const Onlooker other;
  ASSERT_TRUE(Until([&] { return other.Sees() != nullptr; }));
  const auto body = [] { return engine::Ref(PlayerAvatar::Current->Avatar()); };
  // Asked after each new spawning: he stands at the gate, his camera is with him, he can walk, the
  // alarm is off, and the onlooker sees exactly one of him, under his name.
  const auto isWellAndOnce = [&] {
    world.Seconds(1);
    ASSERT_TRUE(body());
    EXPECT_LT(Distance(body()->GetTransform().Position(), engine::Vector3{-3, 0, 0}), 0.5f);
    const auto* camera = engine::Camera::Main();
    ASSERT_TRUE(camera);
    EXPECT_LT(Distance(camera->GetTransform().Position(), body()->GetTransform().Position()), 8);
    EXPECT_TRUE(CanWalk());
    // The alarm is in the scene all the time, but an inactive object isn't found, so finding it
    // means that it is still on.
    EXPECT_FALSE(Scenes::FindObject("Alarm")) << "he has left the pit";
    EXPECT_TRUE(Until([&] {
      return other.SeesAll().size() == 1 && other.Sees()->Get<QuellinPawn>()->playerName == "ada";
    }));
    const auto voice = [](const engine::SceneObject& avatar) {
      return avatar.Get<voice::AgoraSpatialSpeaker>()->UID;
    };
    // The number ties a voice to an avatar. It must be set, and the onlooker's copy must carry the
    // same one, or he would be heard from nowhere or from somebody else.
    EXPECT_NE(voice(body()->Owner()), 0);
    EXPECT_TRUE(Until([&] { return voice(*other.Sees()) == voice(body()->Owner()); }));
  };
  isWellAndOnce();
  // The second fall shows that the pit works again after he was taken out of it.
  for (int fall = 0; fall < 2; ++fall) {
    body()->GetTransform().SetPosition({5, 0, 0});
    isWellAndOnce();
  }
  auto& spawner = *Find("Spawner")->Get<content::objects::PlayerSpawner>();
  // The field and the event are set off together, as the listeners learn of the change only
  // through the event.
  body()->isMuted = true;  // as a moderator's word does
  body()->InvokeMuteStateChanged(false, true);
  // Three calls without a frame between them: the earlier ones haven't settled when the next
  // comes, and still only one person may remain.
  for (int call = 0; call < 3; ++call) spawner.SpawnPlayer();
  isWellAndOnce();
  EXPECT_TRUE(IsSeen("Muted"));
  // The muting has to survive the spawning in effect and not just on display: pressing the
  // microphone doesn't give him his voice back.
  Press("Microphone");
  EXPECT_TRUE(voice::AgoraMainBehaviour::instance->IsLocalAudioMuted());
  EXPECT_TRUE(Until([&] { return other.Sees()->Get<QuellinPawn>()->isMuted; }));
  body()->isMuted = false;
  body()->InvokeMuteStateChanged(true, false);
  EXPECT_TRUE(Until([] { return !IsSeen("Muted"); })) << "and he can be let speak again";
}

TEST_F(StrangerTest, ASpawnerBringsHimBackWhoeverHasBroughtHim) {
  Serve("Tower", kSpawner + std::string(",") + kPit);
  ComeAsMember();
  GoTo("Tower");
  // Here the scene brings a player and the spawner makes one as well. The references to body and
  // seat are taken once and used through both falls, so the avatar has to stay the same object.
  auto& body = PlayerAvatar::Current->Avatar()->GetTransform();
  auto& sitting = body.Owner().Need<player::SittingBehaviour>();
  for (int fall = 0; fall < 2; ++fall) {
    // He falls in while seated. The spawner has to end the sitting too, or he would sit at the
    // gate in the air.
    sitting.SetIsSitting(true);
    body.SetPosition({5, 0, 0});
    world.Seconds(1);
    EXPECT_LT(Distance(body.Position(), engine::Vector3{-3, 0, 0}), 0.5f);
    EXPECT_FALSE(sitting.IsSitting()) << "there is no seat";
  }
}

TEST_F(StrangerTest, WhoeverIsBroughtAnewGoesOnWithWhatHeIsDoing) {
  Serve("Tower", R"({"template": "templates/Building"})", kSpawner);
  ComeAsMember();
  GoTo("Tower");
  const auto bringAnew = [&] {
    Find("Spawner")->Get<content::objects::PlayerSpawner>()->SpawnPlayer();
    world.Seconds(1);
  };
  Hit(engine::Key::B);
  Press(*Scenes::FindObject("Things")->GetTransform().Children().front());
  // Kept across the spawning on purpose: what he holds has to be in the same hand afterwards.
  const auto* hand = Find("Hand")->Get<player::building::AvatarObjectsPlacer>();
  ASSERT_TRUE(hand->HasPlaceableObject());
  bringAnew();
  devices->mouse.MoveBy({150, -300});  // to the ground
  world.Frames(3);
  devices->mouse.Press(engine::MouseButton::Left);
  world.Frames();
  devices->mouse.Release(engine::MouseButton::Left);
  world.Frames(3);
  // Putting the thing down after he was brought anew shows that hand, pointer and view still work
  // together.
  EXPECT_FALSE(hand->HasPlaceableObject()) << "he has put it down";
  Hit(engine::Key::B);
  EXPECT_FALSE(Scenes::FindObject("Builder"));

  // From here to the gate it is more than 13 metres. A camera left behind would therefore fail the
  // limit of 4 at the end.
  PlayerAvatar::Current->Avatar()->GetTransform().SetPosition({8, 0, 8});
  Press("ChangeClothes");
  bringAnew();
  EXPECT_TRUE(IsSeen("Clothes"));
  const auto& place = PlayerAvatar::Current->Avatar()->GetTransform().Position();
  EXPECT_LT(Distance(engine::Camera::Main()->GetTransform().Position(), place), 4);
}

TEST_F(StrangerTest, WhoeverIsBroughtAnewComesWithAllThatHeHas) {
  Serve("Tower", R"({"name": "North", "tag": "SpawnPoint", "position": [0, 0, 15]},
      {"name": "South", "tag": "SpawnPoint", "position": [0, 0, -15]})",
        kSpawner);
  ComeAsMember();
  GoTo("Tower");
  Press("AskAssistant");
  ASSERT_TRUE(Until([] { return Scenes::FindObject("Spark") != nullptr; }));
  // The reference turns empty if the avatar is destroyed, which the loop checks after each
  // spawning.
  const engine::Ref avatar = &PlayerAvatar::Current->Avatar()->GetTransform();
  const auto isBeside = [&](const engine::Vector3& place, float distance) {
    return Distance(place, avatar->Position()) < distance;
  };
  // The spawner has three places to choose from, so eight rounds make it likely that more than one
  // of them is tried.
  for (int fall = 0; fall < 8; ++fall) {  // he comes to any of them
    // He is put 18 metres up and falls for a second. If the spawner moved him but left him his
    // speed, he would be farther than 0.1 from the place ten frames later.
    avatar->SetPosition({12, 18, 0});
    world.Seconds(1);
    Find("Spawner")->Get<content::objects::PlayerSpawner>()->SpawnPlayer();
    world.Frames(10);
    ASSERT_TRUE(avatar) << "what he knows of the others would be lost";
    EXPECT_TRUE(std::ranges::any_of(std::array{"Gate", "North", "South"}, [&](const char* name) {
      return isBeside(Find(name)->GetTransform().Position(), 0.1f);
    })) << "and he no longer falls";
    EXPECT_TRUE(isBeside(engine::Camera::Main()->GetTransform().Position(), 8));
    const auto isFollowed = [&] {
      return isBeside(Scenes::FindObject("Spark")->GetTransform().Position(), 2);
    };
    // Between North and South lie 30 metres, so the companion gets time to follow; it has to come
    // within 2 metres.
    EXPECT_TRUE(world.Until(isFollowed, 20)) << "it flies thirty metres";
  }
}

// Which it can't give to him.
TEST_F(StrangerTest, ThePersonsRightToStreamMovesTheScreenOfASpace) {
  // The space sets "MayStream" to true itself at its start. The screen begins with its
  // PlaceableObject disabled, so its being enabled shows whether that worked.
  const std::string screen = R"({"template": "templates/shared/Thing", "name": "Screen",
       "position": [3, 0.5, 3], "components": [
         {"type": "QuellinSync", "quellinUUID": "screen"},
         {"type": "PlaceableObject", "enabled": false},
         {"type": "AgoraVideoStreamPanel", "_placeableObject": ".",
          "_hasStreamingRights": "@variables/MayStream"},
         {"type": "OnEnableEvent", "onStart": [
           {"to": "@variables/MayStream", "call": "Set", "with": true}]}]})";
  Serve("Hall", screen);
  Serve("Cellar", screen);
  ComeAsMember();
  // The backend gives user 1 the right to stream in a meetup named "Hall" and says nothing of
  // Cellar. Both spaces hold the same screen, so only the person's right can make the difference.
  local->GetBackend().Change([](local::BackendData& data) {
    data.meetups.push_back({.id = 2,
                            .name = "Hall",
                            .participants = {{.user_id = 1,
                                              .rights = "event participant",
                                              .streaming_rights = "streaming allowed"}}});
  });
  const auto isMovable = [] {
    return Find("Screen")->Get<player::building::PlaceableObject>()->IsEnabled();
  };
  GoTo("Hall");
  EXPECT_TRUE(Until(isMovable));
  GoTo("Cellar");
  // He must be in Cellar's room before the wait below begins; it is meant to run out, and before
  // the connection it would prove little.
  ASSERT_TRUE(Until([] { return Room().starts_with("Cellar"); }));
  EXPECT_FALSE(Until(isMovable, 300));
}

TEST_F(StrangerTest, WhoeverHasLostThePointerToASpaceStillUsesTheProgram) {
  Serve("Holder", R"({"name": "Zone", "position": [0, 1, 6], "components": [
      {"type": "BoxCollider", "size": [3, 3, 3], "isTrigger": true},
      {"type": "PanelVisibilityController", "panel": "Panel"}]}, {"name": "Panel"})");
  ComeAsMember();
  GoTo("Holder");
  const auto isFree = [] {
    return engine::Cursor::Lock() == engine::CursorLock::None && engine::Cursor::IsVisible();
  };
  auto& body = PlayerAvatar::Current->Avatar()->GetTransform();
  // The zone reaches from z = 4.5 to 7.5. At 6 he is inside and at -6 out again, and having gone
  // through it leaves the pointer locked.
  for (const float place : {6, -6}) {
    body.SetPosition({0, 0.05f, place});
    world.Seconds(0.5);
  }
  ASSERT_FALSE(isFree()) << "he has gone through the zone";
  Hit(engine::Key::Escape);
  // The first Escape only gives the pointer back; it must not ask about leaving at the same time.
  EXPECT_TRUE(isFree());
  EXPECT_FALSE(IsSeen("Leaving"));
  Press("OpenMenu");
  EXPECT_TRUE(Scenes::FindObject("Close"));
  Hit(engine::Key::Escape);
  // A click on the picture, away from the program's buttons, hands the pointer to the space again.
  // The next step needs this, as a screen opening by itself has to free it.
  Tap({640, 500});
  world.Frames(2);
  EXPECT_FALSE(isFree()) << "he has clicked on the picture";

  engine::Copy(*engine::Template("templates/screen/Screen"));
  world.Frames(2);
  EXPECT_TRUE(isFree()) << "a screen has opened by itself";
  // Each Escape undoes one thing, the latest first: it closes the screen, then frees the pointer,
  // and only the third asks whether he wants to leave.
  for (const bool isAsked : {false, false, true}) {
    Hit(engine::Key::Escape);
    EXPECT_EQ(Scenes::FindObject("Leaving") != nullptr, isAsked) << "the screen, the pointer, he";
  }
  Press("Stay");
  // The hold on the pointer ends with the space that had it.
  GoTo("Rooftop");
  EXPECT_TRUE(isFree());
}

TEST_F(StrangerTest, WhoeverEntersTheSceneOfASpacesBundleIsStillInTheSpace) {
  Serve("Inn", R"({"name": "Stairs", "components": [)" + WayIntoBundle("Inn") + "]}");
  ServeBundle("Inn");
  ComeAsMember();
  for (const char* way : {"Inn", "ZevMap"}) {
    // Not GoTo(), because Inn leads on to Cellar by itself. The second round starts in Cellar,
    // where the first one ended, and has to lead back there from the map.
    Scenes::Deliver({"ZevConfigBridge", "SetSceneName", way});
    if (way == std::string("ZevMap")) {
      ASSERT_TRUE(ComesTo(way));
      Hit(engine::Key::Escape);  // leads back to where he was
    }
    ASSERT_TRUE(ComesTo("Cellar")) << way;
    EXPECT_TRUE(Until([] { return !Room().empty(); }));
    // The room and this entry show that the program still counts him as being in a space, though
    // the scene came from a bundle.
    EXPECT_TRUE(IsInMenu("GoToMeetup"));
  }
}

TEST_F(StrangerTest, WhoeverGoesToTheWardrobeByAButtonFindsADoorBack) {
  // The same button stands in the main scene and in the Cellar of both spaces, so a door back has
  // to remember the space and the scene.
  const std::string button = R"({"name": "Dress", "components": [
      {"type": "MoveToWardrobeSetSceneName"},
      {"type": "AddressableSceneLoader", "defaultSceneName": "Wardrobe"},
      {"type": "Button", "OnClick": [{"to": ".", "call": "LoadDefaultSceneAsync"}]}]})";
  for (const char* space : {"Inn", "Pub"}) {
    Serve(space, button);
    engine::WriteFile(Served() + "/spaces/" + space + "/scenes/Cellar.json",
                      R"({"objects": [)" + (kWayIn + ("," + button)) + "]}");
  }
  ComeAsMember();
  // A door is due only if he pressed the button himself and went straight to the Wardrobe. The
  // fourth case lacks his press; the fifth has it but makes a detour over the Rooftop.
  const struct {
    std::string place;
    bool isHisPress, goesOnElsewhere, hasDoor;
  } cases[] = {
      {"Inn", true, false, true},        {"Inn/Cellar", true, false, true},
      {"Pub/Cellar", true, false, true}, {"Pub", false, false, false},
      {"Pub", true, true, false},
  };
  for (const auto& [place, isHisPress, goesOnElsewhere, hasDoor] : cases) {
    SCOPED_TRACE(place);
    // Without a slash find() gives npos, and npos + 1 wraps to 0, so "Inn" stays whole;
    // "Inn/Cellar" gives "Cellar".
    const std::string scene = place.substr(place.find('/') + 1);
    Scenes::Deliver({"ZevConfigBridge", "SetSceneName", place});
    ASSERT_TRUE(ComesTo(scene));
    {
      // The press lasts only for this block. Without it, Raise() runs the same button as if the
      // space had set it off by itself.
      std::optional<engine::PersonsAct> press;
      if (isHisPress) press.emplace();
      Find("Dress")->Get<engine::Button>()->OnClick.Raise();
    }
    // The press is used up by going elsewhere: a later arrival in the Wardrobe must not find a
    // door to the space of long ago.
    if (goesOnElsewhere) {
      GoTo("Rooftop");
      Scenes::Deliver({"ZevConfigBridge", "SetSceneName", "Wardrobe"});
    }
    ASSERT_TRUE(ComesTo("Wardrobe"));
    world.Frames(2);
    const auto* door = Scenes::FindObject("Way back");
    ASSERT_EQ(door != nullptr, hasDoor);
    if (!door) continue;
    // Standing in the door is enough to be led back.
    PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(door->GetTransform().Position());
    ASSERT_TRUE(ComesTo(scene));
    // Both spaces have a scene named Cellar, so the scene's name alone wouldn't show that he came
    // back to the right space.
    EXPECT_EQ(engine::Acting::OpenSpace().folder, "spaces/" + place.substr(0, place.find('/')));
  }
}

TEST_F(StrangerTest, AMeetupIsWhereItsSpaceLeadsOnTo) {
  // Inn leads on to a bundle and Hall to a scene of its own folder, both named Cellar. In either
  // case the meetup belongs to the space and not to the scene he ends up in.
  Serve("Inn", R"({"name": "Stairs", "components": [)" + WayIntoBundle("Inn") + "]}");
  ServeBundle("Inn");
  Serve("Hall", R"({"name": "Stairs", "components": [
      {"type": "AddressableSceneLoader", "defaultSceneName": "Cellar", "loadOnStart": true}]})");
  engine::WriteFile(Served() + "/spaces/Hall/scenes/Cellar.json",
                    R"({"objects": [)" + (kWayIn + std::string("]}")));
  ComeAsMember();
  // Times are written in UTC. From an hour ago to an hour ahead, the meetup is going on while the
  // test runs.
  const auto inHours = [](int hours) {
    return engine::FormatDate(engine::DateTime(engine::Clock::Utc() + std::chrono::hours(hours)),
                              "yyyy-MM-dd HH:mm:ss");
  };
  for (const std::string space : {"Inn", "Hall"}) {
    local->GetBackend().Change([&](local::BackendData& data) {
      data.meetups.push_back({.id = static_cast<int>(data.meetups.size()) + 1,
                              .name = space + "_tea",
                              .event_start = inHours(-1),
                              .event_end = inHours(1)});
    });
    rooms::ZevPrivateMeetupConfig::Want(space + "_tea");
    // First he goes there directly, then over the map and back by Escape; the meetup must not be
    // lost on this second way.
    for (const std::string& way : {space, std::string("ZevMap")}) {
      Scenes::Deliver({"ZevConfigBridge", "SetSceneName", way});
      if (way == "ZevMap") {
        ASSERT_TRUE(ComesTo(way));
        Hit(engine::Key::Escape);
      }
      ASSERT_TRUE(ComesTo("Cellar")) << way;
      EXPECT_TRUE(Until([] { return !Room().empty(); }));
      // For "Inn_tea" the room is "Inn_meetup_tea": it carries the name of the space, though the
      // scene is Cellar.
      EXPECT_EQ(Room(), space + "_meetup_tea") << way;
    }
  }
}

}  // namespace
}  // namespace zevrin::app
