// What a room costs the main thread: 10, 100 and 500 of the program's own avatars on a meadow,
// where they walk about and are heard of 20 times a second. All of a frame counts, but for reading
// packets (see core.cpp) and the graphics driver. That one draws nothing here, but it copies what
// it is handed: the column "CPU" has that in it, "Time" has not. "pass_ms" is what this machine
// takes to read as much memory as these people take ("MB") once from end to end.
#include <benchmark/benchmark.h>
#include <dlfcn.h>
#include <malloc.h>

#include <chrono>
#include <cstdlib>
#include <numeric>

#include "app/AllTypes.h"
#include "engine/core/Console.h"
#include "engine/loop/Frame.h"
#include "engine/platform/Application.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Screen.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/Camera.h"
#include "engine/view/View.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/foundation/BuiltIn.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/interpolation/ValueKinds.h"
#include "quellin/testing/FakeClient.h"
#include "schema/Definition.h"

namespace {

template <class Work>
double SecondsOf(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Grows with each call into the driver. FrameOfARoom sets it to 0 before a frame and takes it off
// that frame's time.
double secondsInDriver = 0;

// RTLD_NEXT finds the library's function behind the one of the same name defined here. The static
// pointer exists once for each list of argument types, not for each name, so every function passed
// through here needs a signature of its own.
template <class... Arguments>
void CallDriver(const char* name, Arguments... arguments) {
  static const auto call = reinterpret_cast<void (*)(Arguments...)>(dlsym(RTLD_NEXT, name));
  secondsInDriver += SecondsOf([&] { call(arguments...); });
}

}  // namespace

// The two calls that hand much over pass through here.
extern "C" void glBufferData(unsigned target, std::ptrdiff_t size, const void* data,
                             unsigned usage) {
  CallDriver("glBufferData", target, size, data, usage);
}
extern "C" void glTexSubImage2D(unsigned target, int level, int x, int y, int width, int height,
                                unsigned format, unsigned type, const void* data) {
  CallDriver("glTexSubImage2D", target, level, x, y, width, height, format, type, data);
}

namespace zevrin {
namespace {

using engine::Quaternion, engine::Vector3;
using quellin::interpolation::Text, quellin::interpolation::UntypedValue;

constexpr double kFrame = 1.0 / 60;
constexpr int kFramesBetweenPackets = 3;

/// Components of the avatar, as src/templates has them.
enum Component : std::uint32_t { kVoice = 26, kLink = 30, kIdentity = 32, kPawn = 34 };

// Puts the values into the fields in order and stamps each with the frame. The number of values is
// not checked, so there must not be more than the component has fields.
quellin::ComponentData New(std::uint32_t component, std::initializer_list<UntypedValue> values,
                           quellin::AbsoluteSimulationFrame frame) {
  auto record = schema::Definition::Instance().NewComponent(component);
  auto field = record->Fields().begin();
  for (const auto& value : values) *field++ = {value, frame};
  record->fieldsMask = record->InitialFieldsMask();
  return record;
}

// The meadow with its people. The constructor opens the scene and connects a fake client, FillUpTo
// lets people in, and Live runs and draws one frame, in which the client is asked for packets.
class Room {
 public:
  Room() {
    // Mesa reads this when its driver starts, so it is set before the screen. The 0 keeps a value
    // that was given from outside.
    setenv("GALLIUM_NOOP", "1", 0);
    engine::Console::ShowFrom(engine::LogLevel::Error);
    engine::Folders::SetRoot(std::filesystem::temp_directory_path() / "crowd_bench");
    engine::Folders::SetAssets(ASSETS);
    engine::Assets::AddFolder(ASSETS);
    engine::Screen::Set(1280, 720);
    quellin::RuntimeSettings::Load();
    app::RegisterAllTypes();
    // The scene opens over several frames, so frames have to run until it is there.
    const auto open = engine::OpenScene("scenes/Meadow").WhenOpen();
    while (!open.IsDone()) engine::Frame::Run(kFrame);
    Copy(*engine::Template("templates/Voice"));
    Connect();
    engine::Frame::Run(kFrame);
    for (int i = 0; i < 10; ++i) Live();
  }

  // Lets in those still missing: from 10 to 100 it adds 90. Nobody ever leaves, and a call with no
  // more people than before returns at once, so repetitions neither add anyone nor warm up again.
  void FillUpTo(std::uint32_t people) {
    if (people_ >= people) return;
    const std::size_t before = Heap();
    while (people_ < people) Enter(++people_);
    // These frames come before the heap is read, so that it also has what the engine makes for the
    // new people as it runs.
    for (int i = 0; i < 10; ++i) Live();
    // The sizes are unsigned. If the heap has shrunk, min makes the difference 0 instead of a huge
    // number.
    octetsOfPeople_ += Heap() - std::min(Heap(), before);
    // Five more seconds to settle in, whose memory is no longer counted.
    for (int i = 0; i < 300; ++i) Live();
  }
  std::size_t OctetsOfPeople() const { return octetsOfPeople_; }

  void Live() {
    ++frame_;
    engine::Frame::Run(kFrame);
    engine::View::Draw(*engine::Camera::Main());
  }

 private:
  // What malloc has handed out, in its arenas and in blocks mapped one by one. Large blocks would
  // be missing without the second number.
  static std::size_t Heap() { return mallinfo2().uordblks + mallinfo2().hblkhd; }

  void Connect() {
    const auto& avatar = *engine::Template("templates/Avatar")->Get<quellin::sync::QuellinSync>();
    avatar_ = avatar.quellinSyncConfig->GetNetworkAssetId();
    auto& object = engine::SceneObject::Make("Bridge");
    // As long as the object is inactive, the bridge can be given its client and settings.
    object.SetActive(false);
    auto& bridge = object.Add<quellin::bridge::QuellinBridge>();
    bridge.UseClient(std::make_unique<quellin::FakeClient>());
    bridge.secondsForNewObjects = 1000;  // all people at once
    object.SetActive(true);
    client_ = dynamic_cast<quellin::FakeClient*>(bridge.Client());
    client_->Enter();
    client_->isDeaf = true;
    client_->clock.SetServerSimulationFrame(1000, {});
    client_->onReceive = [this] {
      // One third of the people in each frame: with 10 people, frame 4 updates 2, 5 and 8, and
      // frame 6 updates 1, 4, 7 and 10.
      for (std::uint32_t i = 1 + frame_ % kFramesBetweenPackets; i <= people_;
           i += kFramesBetweenPackets) {
        client_->Update({i}, Movement(i));
      }
    };
  }

  void Enter(std::uint32_t person) {
    const auto text = [](const std::string& words) -> UntypedValue {
      return Text(std::make_shared<const std::string>(words));
    };
    const auto now = client_->clock.ClientSimulationFrame();
    // A newcomer starts with the same records that later updates bring, and gets those that never
    // change on top.
    auto records = Movement(person);
    records.push_back(New(quellin::BuiltIn::AssetId, {avatar_, false}, now));
    records.push_back(New(kVoice, {person}, now));
    records.push_back(New(kLink, {text("")}, now));
    records.push_back(New(kIdentity, {text("Guest " + std::to_string(person)), false, false}, now));
    client_->Create({person}, records);
  }

  /// Everybody walks in a circle of his own.
  std::vector<quellin::ComponentData> Movement(std::uint32_t person) const {
    const auto now = client_->clock.ClientSimulationFrame();
    // One degree a frame, so a circle takes six seconds, and each person is seven degrees ahead of
    // the one before. In frame 30 person 10 looks at 100 degrees.
    const Quaternion look = Quaternion::Euler(0, static_cast<float>(frame_ + person * 7), 0);
    // Homes stand in rows of 25, two apart. Person 30 gets x = 5 * 2 - 25 = -15 and z = 1 * 2 = 2.
    const Vector3 home{static_cast<float>(person % 25) * 2 - 25, 0,
                       static_cast<float>(person / 25) * 2};
    // The offset from home turns with the look, and that makes the path a circle around home.
    return {New(quellin::BuiltIn::WorldPosition, {home - look * Vector3::right}, now),
            New(quellin::BuiltIn::WorldOrientation, {look}, now),
            New(kPawn, {Vector3::forward, look, false}, now)};
  }

  quellin::FakeClient* client_ = nullptr;
  std::int32_t avatar_ = 0;
  std::uint32_t frame_ = 0;
  std::uint32_t people_ = 0;
  std::size_t octetsOfPeople_ = 0;
};

// Reads the memory 50 times and returns the mean for one pass. DoNotOptimize keeps the sum from
// being dropped, and ClobberMemory makes the compiler read everything again in each pass.
double SecondsOfAPassOver(std::size_t octets) {
  constexpr int kPasses = 50;
  std::vector<std::uint64_t> memory(octets / sizeof(std::uint64_t), 1);
  const auto pass = [&] {
    benchmark::DoNotOptimize(std::accumulate(memory.begin(), memory.end(), std::uint64_t{0}));
    benchmark::ClobberMemory();
  };
  return SecondsOf([&] {
           for (int i = 0; i < kPasses; ++i) pass();
         }) /
         kPasses;
}

void FrameOfARoom(benchmark::State& state) {
  // A process has one world: the room fills up from one size to the next.
  static auto* room = new Room;
  room->FillUpTo(static_cast<std::uint32_t>(state.range(0)));
  for (auto _ : state) {
    // Drops what the driver took in earlier frames, including those of FillUpTo, so that only this
    // frame's share is subtracted.
    secondsInDriver = 0;
    const double seconds = SecondsOf([&] { room->Live(); });
    state.SetIterationTime(seconds - secondsInDriver);
  }
  state.counters["MB"] = static_cast<double>(room->OctetsOfPeople()) / 1e6;
  state.counters["pass_ms"] = SecondsOfAPassOver(room->OctetsOfPeople()) * 1e3;
}
// The sizes have to rise, because the room never gets emptier: after 500, a run for 10 would still
// measure 500 people.
BENCHMARK(FrameOfARoom)
    ->Arg(10)
    ->Arg(100)
    ->Arg(500)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(200)
    ->Repetitions(5);

}  // namespace
}  // namespace zevrin

// Written out instead of BENCHMARK_MAIN, so that the engine can be ended after the last benchmark.
int main(int count, char** arguments) {
  benchmark::Initialize(&count, arguments);
  benchmark::RunSpecifiedBenchmarks();
  engine::Application::End();
}
