/*
 * Lets a test stand in for the server: it holds a scene with a bridge on a FakeClient and
 * describes what guests are made of. SetUp registers the types, the schema and the bindings from
 * Badge's members to components; AddGuest makes guests of this client, while Guest builds the
 * records with which a test creates somebody else's. Find leads from an entity back to the badge.
 */
#pragma once
#include <gmock/gmock.h>

#include <functional>
#include <string>
#include <vector>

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

/// What guests show of themselves, and may do.
struct Badge : engine::Component {
  std::string name;
  int size = 0;
  // Bound together with Join, unlike name and size, which are plain fields.
  std::string club;  // never changes

  int Mood() const {
    // Makes reading the property fail on demand, while the field mood itself stays readable.
    if (isTorn) throw std::runtime_error("torn");
    return mood;
  }
  void SetMood(int value) {
    mood = value;
    // Called after the value is stored, so the callback already sees the new mood.
    whenMoodChanges();
  }
  bool isTorn = false;
  int mood = 0;
  // Does nothing by default, so SetMood can call it without a check.
  std::function<void()> whenMoodChanges = [] {};

  std::vector<std::string> heard;
  void Join(const std::string&, const std::string& now) { heard.push_back("joins " + now); }
  void Greet(const std::string& text) { heard.push_back(text); }
  void Leave(engine::Ref<sync::QuellinSync>) { heard.push_back("goodbye"); }

  sync::QuellinSync& Sync() const { return *Owner().Get<sync::QuellinSync>(); }
};
BOOST_DESCRIBE_STRUCT(Badge, (), (name, size, club))

/// A scene with a bridge whose server the test plays, and the template of a guest with a badge.
class NetworkedWorld : public engine::TestWorld {
 public:
  // These numbers tie the schema to the bindings in SetUp, so both must use the same ones.
  static constexpr std::uint32_t kBadge = 100, kMood = 101, kGreet = 6;

  /// `setUp` changes the bridge before it starts.
  explicit NetworkedWorld(const std::function<void(QuellinBridge&)>& setUp = {})
      : bridge(AddBridge(setUp)), client(dynamic_cast<FakeClient&>(*bridge.Client())) {}
  /// Objects leave while there is a schema.
  ~NetworkedWorld() { engine::Scenes::EndAll(); }

  // Stays ahead of bridge: members are initialised in this order, and AddBridge can reach the
  // schema through SetUp.
  TestSchema schema;
  QuellinBridge& bridge;
  // Taken from bridge and so declared after it. The cast throws if the constructor's setUp puts in
  // a client of another kind.
  FakeClient& client;

  QuellinBridge& AddBridge(const std::function<void(QuellinBridge&)>& setUp = {}) {
    static const bool isSetUp = (SetUp(), true);
    (void)isSetUp;
    auto& object = engine::SceneObject::Make("Bridge");
    // Off while it is being put together, so that the bridge starts with its settings and client
    // in place.
    object.SetActive(false);
    auto& made = object.Add<QuellinBridge>();
    made.enableClientConnections = false;
    made.secondsForNewObjects = 1;  // all at once
    made.UseClient(std::make_unique<FakeClient>());
    // Comes after the defaults, so it can override each of them, the client included.
    if (setUp) setUp(made);
    object.SetActive(true);
    return made;
  }

  /// A guest of this client's own.
  Badge& AddGuest(const std::string& name = "Ann",
                  const std::function<void(sync::QuellinSync&)>& setUp = {}) {
    engine::SceneObject& original = *engine::Template("templates/Guest");
    // A copy of a switched-off object is off too. The guest therefore starts only when its name
    // and setUp are done, and the template is switched on again right after copying.
    original.SetActive(false);
    auto& guest = engine::Copy(original);
    original.SetActive(true);
    guest.Get<Badge>()->name = name;
    if (setUp) setUp(*guest.Get<sync::QuellinSync>());
    guest.SetActive(true);
    return *guest.Get<Badge>();
  }

  /// What the server says about somebody else's new guest.
  std::vector<ComponentData> Guest(const std::string& name, Entity parent = {}) const {
    const auto& config = *sync::QuellinSyncConfigRegistry::Instance().TryGetFromAssetId("guest");
    std::vector<ComponentData> records = {
        schema.New(0, {engine::Vector3(1, 2, 3)}),
        schema.New(16, {config.GetNetworkAssetId(), false}),
        schema.New(kBadge, {Text(name)}),
    };
    // Without a parent the record is left out altogether; with {6} it names entity 6.
    if (parent.IsValid()) records.push_back(schema.New(6, {parent}));
    return records;
  }
  static interpolation::Text Text(const std::string& text) {
    return std::make_shared<const std::string>(text);
  }

  /// The badge of a guest by its entity; none without one.
  Badge* Find(Entity entity) const {
    auto* object = bridge.EntityIdToSceneObject(entity);
    return object ? object->Get<Badge>() : nullptr;
  }

 private:
  void SetUp() {
    engine::Assets::AddFolder(TEST_ASSETS);
    engine::Types::Add<Badge>();
    RegisterBridgeTypes();
    RuntimeSettings::SetInstance({});
    const interpolation::UntypedValue text = interpolation::Text(), number = std::int32_t{0};
    // The positions 0, 1 and 2 are name, size and club, as the bindings below refer to them; a new
    // field belongs at the end or shifts them.
    schema.components[kBadge] = {"Badge", {{text}, {number}, {text}}};
    schema.components[kMood] = {"Mood", {{number}}};
    schema.commands[kGreet] = {"Greet", {{text}}};
    sync::QuellinSyncBaked::Register(
        {.name = "QuellinSync_guest",
         .members = {{"place", bindings::Position(), {0, 0}},
                     {"name", bindings::Field<&Badge::name>("name"), {kBadge, 0}},
                     {"size", bindings::Field<&Badge::size>("size"), {kBadge, 1}},
                     {"club", bindings::Field<&Badge::club, &Badge::Join>("club"), {kBadge, 2}},
                     {"mood",
                      bindings::Property<&Badge::Mood, &Badge::SetMood>("mood"),
                      {kMood, 0}}},
         .commands = {{"greet", bindings::Command<&Badge::Greet>("Greet"), kGreet}}});
  }
};

}  // namespace quellin::bridge
