// What a frame costs per component, and what a reference costs per use.
#include <benchmark/benchmark.h>

#include "engine/loop/Frame.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

constexpr int kComponents = 10'000;

// Two classes, so that the compiler can't guess whom a virtual call reaches.
struct Mover : Component {
  float way = 0;
  void EachFrame() override { benchmark::DoNotOptimize(way += 0.1f); }
  virtual void Step() { benchmark::DoNotOptimize(way += 0.1f); }
};
struct Sinker : Mover {
  void EachFrame() override { benchmark::DoNotOptimize(way -= 0.1f); }
  void Step() override { benchmark::DoNotOptimize(way -= 0.1f); }
};

std::vector<Mover*> MakeMovers() {
  std::vector<Mover*> movers;
  for (int i = 0; i < kComponents; ++i) {
    auto& object = SceneObject::Make("m");
    movers.push_back(i % 2 ? &object.Add<Mover>() : &object.Add<Sinker>());
  }
  Frame::Run(0.01);
  return movers;
}

void PlainVirtualCalls(benchmark::State& state) {
  static const auto movers = MakeMovers();
  for (auto _ : state) {
    for (Mover* mover : movers) mover->Step();
  }
}
BENCHMARK(PlainVirtualCalls)->Unit(benchmark::kMicrosecond);

void FrameOfComponents(benchmark::State& state) {
  for (auto _ : state) Frame::Run(0.001);
}
BENCHMARK(FrameOfComponents)->Unit(benchmark::kMicrosecond);

void UseOfRef(benchmark::State& state) {
  const Ref<Mover> reference = &SceneObject::Make("m").Add<Mover>();
  for (auto _ : state) {
    benchmark::DoNotOptimize(reference);
    benchmark::DoNotOptimize(reference->way);
  }
}
BENCHMARK(UseOfRef);

}  // namespace
}  // namespace engine
