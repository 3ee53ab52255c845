#pragma once
#include "engine/physics/PhysicsTypes.h"
#include "quellin/bridge/tests/NetworkedWorld.h"
#include "quellin/sync/QuellinNode.h"
#include "quellin/sync/TemplateSyncGroup.h"

namespace quellin::bridge {

/// What can be done with toys.
struct Toy : engine::Component {
  std::string heard;
  void Squeak(int times) {
    const auto& meta = sync::CommandsHandler::TryGetCurrentCommandMeta();
    heard += TextOf("squeak ", times, meta ? TextOf(" from ", meta->sender) : "", "; ");
  }
  void Hug(engine::Ref<engine::SceneObject> other) { heard += "hug " + other->name + "; "; }
};

/// Toys that go from hand to hand: their whole place replicates, they have a body and an arm.
class ToyWorld : public NetworkedWorld {
 public:
  static constexpr std::uint32_t kNode = 110, kIds = 111, kSqueak = 50, kHug = 51;

  ToyWorld() {
    engine::RegisterPhysicsTypes();
    engine::Types::Add<Toy>();
    using sync::QuellinNode;
    schema.components[kNode] = {"Node", {{interpolation::Text()}, {std::int32_t{0}}}};
    schema.commands[kSqueak] = {"Squeak", {{std::int32_t{0}}}};
    schema.commands[kHug] = {"Hug", {{Entity()}}};
    sync::QuellinSyncBaked::Register(
        {.name = "QuellinSync_toy",
         .members = {{"position", bindings::Position(), {0, 0}},
                     {"rotation", bindings::Rotation(), {1, 0}},
                     {"scale", bindings::Scale(), {17, 0}},
                     {"path", bindings::Field<&QuellinNode::path>("path"), {kNode, 0}},
                     {"pathDirtyCounter",
                      bindings::Field<&QuellinNode::pathDirtyCounter>("pathDirtyCounter"),
                      {kNode, 1}}},
         .commands = {
             {"squeak", bindings::Command<&Toy::Squeak>("Squeak", true), kSqueak},
             {"hug", bindings::Command<&Toy::Hug>("Hug", false, MessageTarget::StateAuthorityOnly),
              kHug}}});
    using sync::TemplateSyncGroup;
    schema.components[kIds] = {"Ids", {{interpolation::Bytes()}}};
    sync::QuellinSyncBaked::Register(
        {.name = "QuellinSync_box",
         .members = {
             {"position", bindings::Position(), {0, 0}},
             {"ids",
              bindings::Field<&TemplateSyncGroup::ids, &TemplateSyncGroup::OnReceivedIds>("ids"),
              {kIds, 0}}}});
    bridge.enableClientConnections = false;
  }

  QuellinSync& AddToy(const engine::Vector3& place = {}) {
    return *engine::Copy(*engine::Template("templates/Toy"), place, {}).Get<QuellinSync>();
  }
  /// One that the server tells of.
  QuellinSync& ReceiveToy(Entity entity, AuthorityType authority = AuthorityType::None,
                          const engine::Vector3& place = {}) {
    client.Create(entity, {schema.New(0, {place}), AssetId("toy")}, authority);
    return *engine::Ref(bridge.GetQuellinSyncForEntity(entity));
  }
  ComponentData AssetId(std::string_view config, bool isFromGroup = false) const {
    const auto& registry = sync::QuellinSyncConfigRegistry::Instance();
    return schema.New(16, {registry.TryGetFromAssetId(config)->GetNetworkAssetId(), isFromGroup});
  }
};

}  // namespace quellin::bridge
