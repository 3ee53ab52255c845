#pragma once
#include "local/replication/ReplicationServer.h"
#include "quellin/bridge/tests/NetworkedWorld.h"
#include "quellin/core/ClientCore.h"
#include "quellin/foundation/Log.h"
#include "quellin/sync/ActiveSceneScope.h"
#include "quellin/wire/DefaultTransportFactory.h"
#include "quellin/wire/tests/TestClock.h"

namespace quellin::bridge {

/// Two scenes that meet in a room of a real server, each with a client of its own.
class Meeting : public NetworkedWorld {
 public:
  struct Side {
    engine::Scene scene;
    QuellinBridge* bridge;

    /// All badges in the scene, the inner ones after those around them: "Ann, Ben's child".
    std::vector<Badge*> Badges() const {
      std::vector<Badge*> badges;
      for (engine::SceneObject* root : scene.Roots()) {
        for (Badge* badge : root->GetAllDownwards<Badge>()) badges.push_back(badge);
      }
      return badges;
    }
  };

  explicit Meeting(const zevrin::local::NetworkConditions& network = {}) {
    RuntimeSettings settings;
    settings.localDevelopmentSecret = "secret";
    RuntimeSettings::SetInstance(settings);
    server_.emplace(schema,
                    zevrin::local::ReplicationServerSettings{
                        .network = network, .log = [](const std::string&) {}, .clock = clock_});
    room = server_->AddRoom();
    for (Side* side : {&here, &there}) side->bridge->Connect(room);
    Until([&] { return here.bridge->IsConnected() && there.bridge->IsConnected(); });
  }

  /// Clients say goodbye while there is a server.
  ~Meeting() { engine::Scenes::EndAll(); }

  /// Another scene whose bridge has a client. `setUp` changes the bridge before it starts.
  Side MakeSide(const std::string& name, const std::function<void(QuellinBridge&)>& setUp = {}) {
    const engine::Scene scene = engine::Scenes::Make(name);
    const sync::ActiveSceneScope scope(scene);
    auto& bridge = AddBridge([&](QuellinBridge& made) {
      if (setUp) setUp(made);
      made.controlTimeScale = false;  // the two share the game's time
      made.UseClient(std::make_unique<core::ClientCore>(
          schema, Log::GetLogger<Meeting>(),
          core::ClientServices{.transportFactory = std::make_shared<wire::DefaultTransportFactory>(
                                   TransportType::UDPOnly, TransportConfiguration::Default, clock_),
                               .keepAliveTimer = {},
                               .clock = clock_}));
    });
    return {scene, &bridge};
  }

  EndpointData room;
  Side here = MakeSide("Here"), there = MakeSide("There");

  std::size_t ClientsInRoom() const { return server_->Rooms().at(0).clientCount; }

  /// Lives until something holds. Answers whether it came to that.
  template <class Condition>
  bool Until(Condition condition) {
    for (int frames = 0; !condition(); ++frames) {
      if (frames > 600) return false;
      Pass();
    }
    return true;
  }
  void Pass(int frames = 1) {
    for (; frames > 0; --frames) {
      clock_.Pass(std::chrono::microseconds(16667));
      server_->Step();
      Frames();
    }
  }

  Badge& Add(const Side& side, const std::string& name, engine::Transform* parent = nullptr) {
    const sync::ActiveSceneScope scope(side.scene);
    return AddGuest(name, [&](auto& sync) { sync.GetTransform().SetParent(parent); });
  }

 private:
  TestClock clock_;
  std::optional<zevrin::local::ReplicationServer> server_;
};

}  // namespace quellin::bridge
