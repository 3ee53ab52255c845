/*
 * Provides toys for the bridge's tests, both for a world with a single client and for a meeting of
 * two. Constructing Toys registers the component types and the syncs of toy and box; AddTo then
 * describes the same components and commands in a test's schema. The two meet in the ids they
 * share, so a field or command changed in one has to be changed in the other. ToyWorld adds the
 * server's part and creates toys as if they had been announced.
 */
#pragma once
#include "engine/physics/PhysicsTypes.h"
#include "quellin/bridge/tests/NetworkedWorld.h"
#include "quellin/sync/QuellinNode.h"
#include "quellin/sync/TemplateSyncGroup.h"

namespace quellin::bridge {

/// What can be done with toys.
struct Toy : engine::Component {
  // Commands append to this in the order in which they run, so a test can compare the whole text,
  // for example "squeak 2; hug Doll; ".
  std::string heard;
  bool hidesWhenSqueezed = false;
  void Hide() { Owner().SetActive(false); }
  void Squeak(int times) {
    if (hidesWhenSqueezed) Hide();
    // There is no meta when the method is called directly and not by a command; the sender is then
    // left out.
    const auto& meta = sync::CommandsHandler::TryGetCurrentCommandMeta();
    heard += TextOf("squeak ", times, meta ? TextOf(" from ", meta->sender) : "", "; ");
  }
  void Hug(engine::Ref<engine::SceneObject> other) { heard += "hug " + other->name + "; "; }
};
BOOST_DESCRIBE_STRUCT(Toy, (), (Hide))

/// Toys go from hand to hand: their whole place replicates, they have a body and an arm. There is
/// also a box with two of them.
struct Toys {
  static constexpr std::uint32_t kNode = 110, kIds = 111, kSqueak = 50, kHug = 51;

  Toys() {
    using bindings::Command, bindings::Field, sync::QuellinNode, sync::TemplateSyncGroup;
    engine::RegisterPhysicsTypes();
    engine::Types::Add<Toy>();
    const auto hug = Command<&Toy::Hug>("Hug", false, MessageTarget::StateAuthorityOnly);
    // Each pair holds a component and the place of the value in it: {kNode, 1} is the second value
    // that AddTo gives to Node, the counter.
    sync::QuellinSyncBaked::Register(
        {.name = "QuellinSync_toy",
         .members = {{"position", bindings::Position(), {0, 0}},
                     {"rotation", bindings::Rotation(), {1, 0}},
                     {"scale", bindings::Scale(), {17, 0}},
                     {"path", Field<&QuellinNode::path>("path"), {kNode, 0}},
                     {"pathDirtyCounter",
                      Field<&QuellinNode::pathDirtyCounter>("pathDirtyCounter"),
                      {kNode, 1}}},
         .commands = {{"squeak", Command<&Toy::Squeak>("Squeak", true), kSqueak},
                      {"hug", hug, kHug}}});
    const auto ids = Field<&TemplateSyncGroup::ids, &TemplateSyncGroup::OnReceivedIds>("ids");
    sync::QuellinSyncBaked::Register(
        {.name = "QuellinSync_box",
         .members = {{"position", bindings::Position(), {0, 0}}, {"ids", ids, {kIds, 0}}}});
  }

  static void AddTo(TestSchema& schema) {
    schema.components[kNode] = {"Node", {{interpolation::Text()}, {std::int32_t{0}}}};
    schema.components[kIds] = {"Ids", {{interpolation::Bytes()}}};
    schema.commands[kSqueak] = {"Squeak", {{std::int32_t{0}}}};
    // Hug takes a scene object, but what travels is the entity that stands for it.
    schema.commands[kHug] = {"Hug", {{Entity()}}};
  }

  static QuellinSync& AddToy(const engine::Vector3& place = {}) {
    return *engine::Copy(*engine::Template("templates/Toy"), place, {}).Get<QuellinSync>();
  }
};

/// A world with toys, also with such that the server tells of.
class ToyWorld : public Toys, public NetworkedWorld {
 public:
  ToyWorld() {
    // The schema belongs to NetworkedWorld, which is built after Toys, so it can be filled only
    // now.
    AddTo(schema);
    bridge.enableClientConnections = false;
  }

  QuellinSync& ReceiveToy(Entity entity, AuthorityType authority = AuthorityType::None,
                          const engine::Vector3& place = {}) {
    // The position comes first and the config second. The object is looked up right away, without
    // a frame in between.
    client.Create(entity, {schema.New(0, {place}), AssetId("toy")}, authority);
    return *engine::Ref(bridge.GetQuellinSyncForEntity(entity));
  }
  ComponentData AssetId(std::string_view config, bool isFromGroup = false) const {
    auto& registry = sync::QuellinSyncConfigRegistry::Instance();
    // The config must be registered under this id, as the lookup is used unchecked.
    return schema.New(16, {registry.TryGetFromAssetId(config)->GetNetworkAssetId(), isFromGroup});
  }
};

}  // namespace quellin::bridge
