#pragma once
#include <gmock/gmock.h>

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "avatar/AvatarTypes.h"
#include "avatar/rig/RigTypes.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/input/InputTypes.h"
#include "engine/loop/Clock.h"
#include "engine/media/MediaTypes.h"
#include "engine/models/ModelTypes.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/ViewTypes.h"
#include "engine/web/FakeWeb.h"
#include "games/course/CourseTypes.h"
#include "local/replication/RoomsApi.h"
#include "player/PlayerTypes.h"
#include "quellin/bridge/BridgeTypes.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/testing/TestServices.h"
#include "quellin/wire/tests/TestClock.h"
#include "rooms/QuellinPawn.h"
#include "rooms/QuellinRoomLauncher.h"
#include "rooms/RoomsTypes.h"
#include "schema/Definition.h"
#include "session/SessionTypes.h"
#include "templates/Templates.h"
#include "ui/UiTypes.h"
#include "voice/VoiceTypes.h"

namespace zevrin::rooms {

/// A replication server, and clients that each have a scene of their own.
class Meeting {
 public:
  struct Client {
    engine::Scene scene;
    engine::Ref<quellin::bridge::QuellinBridge> bridge;
    engine::Ref<QuellinRoomLauncher> launcher;
    engine::Ref<QuellinPawn> avatar;

    /// How it sees somebody else; none if it doesn't.
    QuellinPawn* Sees(const std::string& name) const {
      for (const auto& [entity, state] : bridge->entitiesManager()->NetworkEntities()) {
        auto* pawn = state->sync ? state->sync->Owner().Get<QuellinPawn>() : nullptr;
        if (pawn && pawn != avatar.Get() && pawn->playerName == name) return pawn;
      }
      return nullptr;
    }
  };

  static void RegisterTypes() {
    static const bool once = [] {
      engine::Assets::AddFolder(ASSETS);
      engine::RegisterInputTypes();
      engine::RegisterAnimationTypes();
      engine::RegisterPhysicsTypes();
      engine::RegisterUiTypes();
      engine::RegisterViewTypes();
      ui::RegisterUiTypes();
      session::RegisterSessionTypes();
      player::RegisterPlayerTypes();
      avatar::RegisterAvatarTypes();
      engine::RegisterModelTypes();
      avatar::rig::RegisterRigTypes();
      games::course::RegisterCourseTypes();
      quellin::bridge::RegisterBridgeTypes();
      engine::RegisterMediaTypes();
      voice::RegisterVoiceTypes();
      RegisterRoomsTypes();
      templates::RegisterTemplates();
      return true;
    }();
    (void)once;
  }

  /// For tests with many people or a long time: what moves a body takes longest.
  static void LeaveBodiesOut() {
    RegisterTypes();
    const auto& avatar = engine::Template("templates/Avatar")->GetTransform();
    avatar.Find("Zev Character Model")->Owner().SetActive(false);
  }

  explicit Meeting(const local::NetworkConditions& network = {}) {
    RegisterTypes();
    engine::FrameClock::SetUtc(engine::Clock::Utc());  // goes on as the others do
    server.emplace(schema::Definition::Instance(),
                   local::ReplicationServerSettings{
                       .network = network, .log = [](const auto&) {}, .clock = clock});
    api.emplace(*server);
    web.Answer("http://**", [this](const auto& request) { return api->Respond(request); });
    quellin::RuntimeSettings settings;
    settings.localDevelopmentSecret = "secret";
    settings.schemaID = schema::Definition::schemaId;
    settings.localRoomsUDPPort = server->Port();
    quellin::RuntimeSettings::SetInstance(settings);
  }

  /// Somebody opens the space, or a scene of this key. He is in no room yet.
  Client Open(const std::string& space) {
    const bool isKey = space.find('/') != space.npos;
    Client client{.scene = engine::Scenes::Make(isKey ? space : "scenes/" + space)};
    engine::Scenes::SetActive(client.scene);
    auto& object = engine::SceneObject::Make("Bridge");
    object.SetActive(false);
    auto& bridge = object.Add<quellin::bridge::QuellinBridge>();
    bridge.controlTimeScale = false;
    bridge.UseClient(std::make_unique<quellin::core::ClientCore>(schema::Definition::Instance(),
                                                                 quellin::Log::GetLogger<Meeting>(),
                                                                 quellin::ServicesWith(clock)));
    object.SetActive(true);
    auto& launcher = engine::SceneObject::Make("Launcher").Add<QuellinRoomLauncher>();
    launcher.SetEnabled(false);
    launcher.useReplicationServer = true;
    launcher.replicationServerRoomsAPIPort = api->Port();
    launcher.SetEnabled(true);
    client.bridge = &bridge;
    client.launcher = &launcher;
    EXPECT_TRUE(Until([&] { return launcher.IsReplicationServerOnline(); }));
    return client;
  }

  void Join(const Client& client) {
    Refresh(client);
    client.launcher->CreateOrJoinCurrentSceneRoom();
    EXPECT_TRUE(Until([&] { return client.launcher->isConnectedToRoom(); }));
  }

  /// Somebody comes into the space's room, with an avatar.
  Client Enter(const std::string& name, const std::string& space = "Rooftop",
               const std::string& avatarTemplate = "templates/Avatar") {
    Client client = Open(space);
    Join(client);
    auto& avatar = engine::Copy(*engine::Template(avatarTemplate));
    client.avatar = avatar.Get<QuellinPawn>();
    client.avatar->SetPlayerName(name);
    Pass(1);
    return client;
  }

  void Refresh(const Client& client) {
    struct Listener : engine::Component {
      bool hasHeard = false;
      void Hear() { hasHeard = true; }
    };
    auto& listener = client.launcher->Owner().Add<Listener>();
    client.launcher->onRoomsUpdated.Add(&listener, &Listener::Hear);
    client.launcher->RefreshRoomsLocal();
    EXPECT_TRUE(Until([&] { return listener.hasHeard; }));
  }

  /// Lives until then, for some minutes at most.
  template <class Condition>
  bool Until(Condition condition) {
    for (int frames = 0; frames < 60 * 180 && !condition(); ++frames) Pass(1 / 60.0);
    return condition();
  }

  void Pass(double seconds) {
    for (int frames = static_cast<int>(seconds * 60 + 0.5); frames > 0; --frames) {
      clock.Pass(std::chrono::microseconds(16667));
      world.Frames();
      eachFrame();
      server->Step();
    }
  }

  std::function<void()> eachFrame = [] {};  // for clients without a scene
  quellin::TestClock clock;
  engine::TestWorld world;
  std::optional<local::ReplicationServer> server;
  std::optional<local::RoomsApi> api;
  // Over a real network, a list of rooms could take longer than the server keeps an empty one: how
  // many of the test's seconds an answer takes would be up to the machine.
  engine::FakeWeb web;
};

}  // namespace zevrin::rooms
