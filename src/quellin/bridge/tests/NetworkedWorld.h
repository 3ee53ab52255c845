#pragma once
#include <gmock/gmock.h>

#include "engine/scene/SceneFile.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "quellin/bindings/TransformBindings.h"
#include "quellin/bridge/BridgeTypes.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/QuellinSyncBaked.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"
#include "quellin/testing/FakeClient.h"
#include "quellin/testing/TestSchema.h"

namespace quellin::bridge {

/// What guests show of themselves.
struct Badge : engine::Component {
  std::string name;
  int size = 0;
};
BOOST_DESCRIBE_STRUCT(Badge, (), (name, size))

/// A scene with a bridge whose server the test plays, and the template of a guest with a badge.
class NetworkedWorld : public engine::TestWorld {
 public:
  static constexpr std::uint32_t kBadge = 100;

  NetworkedWorld() : bridge(MakeBridge()), client(dynamic_cast<FakeClient&>(*bridge.Client())) {}

  TestSchema schema;
  QuellinBridge& bridge;
  FakeClient& client;

  /// A guest of this client's own.
  Badge& AddGuest(const std::string& name, const engine::Vector3& place) {
    auto& guest = engine::Copy(*engine::Template("templates/Guest"), place, {});
    guest.Get<Badge>()->name = name;
    return *guest.Get<Badge>();
  }
  /// What the server says about somebody else's new guest.
  std::vector<ComponentData> Guest(const std::string& name, const engine::Vector3& place) {
    const auto* config = QuellinSyncConfigRegistry().TryGetFromAssetId("guest");
    return {schema.New(0, {place}), schema.New(16, {config->GetNetworkAssetId(), false}),
            schema.New(kBadge, {std::make_shared<const std::string>(name)})};
  }
  Badge* Find(Entity entity) {
    auto* object = bridge.EntityIdToSceneObject(entity);
    return object ? object->Get<Badge>() : nullptr;
  }

 private:
  static sync::QuellinSyncConfigRegistry& QuellinSyncConfigRegistry() {
    return sync::QuellinSyncConfigRegistry::Instance();
  }

  QuellinBridge& MakeBridge() {
    engine::Assets::AddFolder(TEST_ASSETS);
    engine::Types::Add<Badge>();
    RegisterBridgeTypes();
    RuntimeSettings::SetInstance({});
    schema.components[kBadge] = {"Badge", {{interpolation::Text()}, {std::int32_t{0}}}};
    sync::QuellinSyncBaked::Register(
        {.name = "QuellinSync_guest",
         .members = {{"place", bindings::Position(), {0, 0}},
                     {"name", bindings::Field<&Badge::name>("name"), {kBadge, 0}},
                     {"size", bindings::Field<&Badge::size>("size"), {kBadge, 1}}}});

    auto& object = engine::SceneObject::Make("Bridge");
    object.SetActive(false);
    auto& made = object.Add<QuellinBridge>();
    made.UseClient(std::make_unique<FakeClient>());
    object.SetActive(true);
    return made;
  }
};

}  // namespace quellin::bridge
