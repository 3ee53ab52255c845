// What the bridge costs the main thread in a frame with 500 avatars of others in sight and one of
// this client's own. Reading their packets is the client's part, see core.cpp.
#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/loop/Frame.h"
#include "engine/scene/SceneTypes.h"
#include "engine/scene/Types.h"
#include "quellin/bindings/TransformBindings.h"
#include "quellin/bridge/BridgeTypes.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/sync/QuellinSync.h"
#include "quellin/sync/QuellinSyncBaked.h"
#include "quellin/sync/QuellinSyncConfigRegistry.h"
#include "quellin/sync/TemplateProviders.h"
#include "quellin/testing/FakeClient.h"
#include "quellin/testing/TestSchema.h"

namespace quellin::bridge {
namespace {

using engine::Quaternion, engine::Vector3;
using interpolation::InterpolationSettings;

// The component ids appear in the schema, in the baked members and in the records that World
// creates, and have to agree in all three.
constexpr std::uint32_t kAvatars = 500, kPawn = 100, kIdentity = 101;

struct Pawn : engine::Component {
  Vector3 moveDirection;
  Quaternion lookRotation;
  bool isSprinting = false;
  std::string name = "Somebody with a rather long name";
  int action = 0;
  bool isMuted = false;
};

// The scene, the bridge and the fake client behind it. Step sets hasPackets and runs an engine
// frame; the bridge then asks the client for packets, which calls onReceive and through it
// Receive.
struct World {
  TestSchema schema;
  QuellinBridge* bridge = nullptr;
  FakeClient* client = nullptr;
  engine::Transform* mine = nullptr;
  std::vector<IncomingEntityUpdate> updates;  // the client uses the same ones in each frame
  int frame = 0;
  bool hasPackets = false;

  World() {
    engine::RegisterSceneTypes();
    RegisterBridgeTypes();
    engine::Types::Add<Pawn>();
    RuntimeSettings::SetInstance({});
    const interpolation::UntypedValue text = interpolation::Text(), number = std::int32_t{0};
    // The order of the fields counts: a baked member names its field by index, so {kPawn, 2} below
    // means the third one here, the bool for isSprinting.
    schema.components[kPawn] = {"Pawn", {{Vector3()}, {Quaternion()}, {false}}};
    schema.components[kIdentity] = {"Identity", {{text}, {number}, {false}}};
    using bindings::Field;
    // Ties each guid to a member and to its place in the schema. MakeTemplate refers to the same
    // guids, so a new member needs an entry in both.
    sync::QuellinSyncBaked::Register(
        {.name = "Avatar",
         .members = {{"position", bindings::Position(), {0, 0}},
                     {"rotation", bindings::Rotation(), {1, 0}},
                     {"direction", Field<&Pawn::moveDirection>("moveDirection"), {kPawn, 0}},
                     {"look", Field<&Pawn::lookRotation>("lookRotation"), {kPawn, 1}},
                     {"sprint", Field<&Pawn::isSprinting>("isSprinting"), {kPawn, 2}},
                     {"name", Field<&Pawn::name>("name"), {kIdentity, 0}},
                     {"action", Field<&Pawn::action>("action"), {kIdentity, 1}},
                     {"muted", Field<&Pawn::isMuted>("isMuted"), {kIdentity, 2}}}});

    auto& object = engine::SceneObject::Make("Bridge");
    // The object stays inactive until it has the fake client, so the bridge never becomes active
    // without it.
    object.SetActive(false);
    bridge = &object.Add<QuellinBridge>();
    bridge->UseClient(std::make_unique<FakeClient>());
    object.SetActive(true);
    // The bridge has taken over the client, so this pointer does not own it.
    client = dynamic_cast<FakeClient*>(bridge->Client());
    client->Enter();
    client->isDeaf = true;
    // The bridge also looks for packets in physics steps. They arrive once.
    client->onReceive = [this] {
      if (std::exchange(hasPackets, false)) Receive();
    };
    client->clock.SetServerSimulationFrame(1000, {});

    auto& avatar = MakeTemplate();
    mine = &engine::Copy(avatar).GetTransform();
    // The entities carry the id of the template's config, the same template that this client's own
    // avatar was copied from.
    const auto assetId = avatar.Get<sync::QuellinSync>()->quellinSyncConfig->GetNetworkAssetId();
    for (std::uint32_t i = 1; i <= kAvatars; ++i) {
      client->Create({i}, {schema.New(0, {Vector3()}), schema.New(16, {assetId, false}),
                           schema.New(kPawn, {Vector3(), Quaternion::identity, false}),
                           schema.New(kIdentity, {Name(), std::int32_t{0}, false})});
    }
    // 500 / 3 + 1 is 167, the most that one frame needs: avatars 1, 4 and so on up to 499 are 167,
    // as are 2 to 500, while 3 to 498 are 166.
    while (updates.size() < kAvatars / 3 + 1) {
      auto& update = updates.emplace_back();
      // Here the Pawn record gets values for its first two fields only; whether somebody sprints
      // is told once, at creation.
      for (const auto& record : {schema.New(0, {Vector3()}), schema.New(1, {Quaternion::identity}),
                                 schema.New(kPawn, {Vector3(), Quaternion::identity})}) {
        update.components.UpdateComponent(ComponentChange(record));
      }
    }
  }

  // Builds the avatar that the others are made from: inactive while its parts are put together,
  // then moved to the scene of templates and handed to the config through a provider.
  static engine::SceneObject& MakeTemplate() {
    auto& config = engine::Assets::Make<sync::QuellinSyncConfig>("Avatar");
    config.id = "avatar";
    sync::QuellinSyncConfigRegistry::Instance().Register(config);
    auto& avatar = engine::SceneObject::Make("Avatar");
    avatar.SetActive(false);
    auto& pawn = avatar.Add<Pawn>();
    auto& sync = avatar.Add<sync::QuellinSync>();
    sync.quellinSyncConfig = &config;
    sync.bakedScriptType = "Avatar";
    static auto& gliding = InterpolationSettings::CreateDefault();
    // These four move all the time and get interpolation settings; the four in the next loop get
    // none.
    for (const char* guid : {"position", "rotation", "direction", "look"}) {
      sync.bindings.push_back(
          {.engineComponent = &pawn, .guid = guid, .interpolationSettings = &gliding});
    }
    for (const char* guid : {"sprint", "name", "action", "muted"}) {
      sync.bindings.push_back({.engineComponent = &pawn, .guid = guid});
    }
    avatar.SetActive(true);
    engine::Scenes::Move(avatar, engine::Scenes::Templates());
    // Made with new because the pointer needs a deleter of its own, and std::make_shared takes
    // none.
    auto provider = std::shared_ptr<sync::DirectReferenceProvider>(
        new sync::DirectReferenceProvider, engine::Expiring());
    provider->templateObject = &avatar;
    config.objectProvider = provider;
    return avatar;
  }

  // Each call makes a new string, so no two entities share their text.
  static interpolation::Text Name() {
    return std::make_shared<const std::string>("Somebody with a rather long name");
  }

  /// 20 times a second each avatar says where it is and where it looks: in a third of the frames.
  /// All walk in circles.
  void Receive() {
    // Two degrees a frame, a full circle in 180 frames or three seconds. Frame 190 gives 380 %
    // 360, so 20 degrees.
    const Quaternion turn = Quaternion::AngleAxis(static_cast<float>(2 * frame % 360), Vector3::up);
    const Vector3 ahead = turn * Vector3::forward;
    auto update = updates.begin();
    // Takes turns by frame % 3: frame 301 starts at 2 and goes on with 5, 8 and so on up to 500.
    // The update iterator moves along with i and never passes the 167 entries.
    for (std::uint32_t i = 1 + frame % 3; i <= kAvatars; i += 3, ++update) {
      for (const auto& change : update->components.Updates().SortedValues()) {
        for (auto& field : dynamic_cast<bindings::IComponentFields&>(*change.data).Fields()) {
          // Overwrites the values in place by their type, so position and walking direction both
          // get the same vector. Nothing new has to be built for a packet.
          if (auto* vector = std::get_if<Vector3>(&field.value)) *vector = ahead;
          if (auto* rotation = std::get_if<Quaternion>(&field.value)) *rotation = turn;
          field.frame = client->clock.ClientSimulationFrame();
        }
      }
      // An update serves another avatar in the next frame, so its id is set anew each time: the
      // first one goes to avatars 1, 2 and 3 in turn.
      update->meta.entityId = {i};
      client->OnEntityUpdated.Raise({i}, *update);
    }
  }

  // The flag has to be set before the frame runs, as the packets are asked for in there. This
  // client's own avatar moves on even when the others stand.
  void Step(bool areMoving) {
    ++frame;
    hasPackets = areMoving;
    mine->SetPosition({static_cast<float>(frame), 0, 0});
    engine::Frame::Run(1.0 / 60);
  }
};

/// What the rest of a program's frame does to the processor's caches.
void UseUpCaches() {
  // 32 MiB, touched once every 64 bytes, the size of a cache line on common processors: 524,288
  // writes in a pass.
  static std::vector<char> memory(32 << 20);
  for (std::size_t i = 0; i < memory.size(); i += 64) ++memory[i];
}

// The library may call this several times for one benchmark with more and more iterations, and
// each call warms up again.
void Measure(benchmark::State& state, bool areMoving, bool isAlone) {
  static auto& world = *new World;  // a second one would walk beside the first
  // Even for a standing crowd the first 60 frames bring movement. The 540 after it, nine seconds,
  // let the avatars come to rest before anything is measured.
  for (int i = 0; i < 600; ++i) world.Step(areMoving || i < 60);
  const std::int64_t before = allocations;
  for (auto _ : state) {
    if (!isAlone) {
      // The clock stands still while the caches are emptied, so the time covers only the step that
      // has to load its data again.
      state.PauseTiming();
      UseUpCaches();
      state.ResumeTiming();
    }
    world.Step(areMoving);
  }
  state.counters["allocations"] = static_cast<double>(allocations - before);
}
// The two flags are areMoving and isAlone. The variants whose names end in in_a_program pass false
// for the second and so run with used up caches.
BENCHMARK_CAPTURE(Measure, moving, true, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Measure, standing, false, true)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Measure, moving_in_a_program, true, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Measure, standing_in_a_program, false, false)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace quellin::bridge
