// What a frame costs with 500 avatars in sight, each of a dozen values that move all the time.
#include <benchmark/benchmark.h>

#include <memory>
#include <vector>

#include "Allocations.h"
#include "quellin/interpolation/BindingInterpolator.h"

namespace quellin::interpolation {
namespace {

using engine::Quaternion, engine::Vector3;

constexpr int kAvatars = 500;

// One value of an avatar. What was shown last goes back into the interpolator as the starting
// point of the next step.
template <class T>
struct Value {
  T shown{};
  BindingInterpolator<T> interpolator;

  explicit Value(InterpolationSettings& settings) : interpolator(settings, 20) {}
  void Receive(const T& value, int frame) {
    interpolator.AppendSample(value, false, frame, frame + 6);
  }
  void Step(double time) { shown = interpolator.PerformInterpolation(shown, time); }
};

// The settings have to stay the first member, since all the values below are initialized from
// them.
struct Avatar {
  InterpolationSettings& settings;
  Value<Vector3> position{settings}, leftHand{settings}, rightHand{settings}, scale{settings};
  Value<Quaternion> rotation{settings}, look{settings}, leftWrist{settings}, rightWrist{settings};
  Value<float> speed{settings}, grip{settings};
  Value<int> gesture{settings};
  Value<Text> name{settings};

  void Receive(int frame, const Text& text) {
    // Frames start below zero, as Frame passes frame - 6: the first step gives -5, and % keeps the
    // sign.
    const auto way = static_cast<float>(frame % 1000);
    for (auto* each : {&position, &leftHand, &rightHand, &scale})
      each->Receive({way, 1, way}, frame);
    const Quaternion turn = Quaternion::AngleAxis(way, Vector3::up);
    for (auto* each : {&rotation, &look, &leftWrist, &rightWrist}) each->Receive(turn, frame);
    for (auto* each : {&speed, &grip}) each->Receive(way, frame);
    gesture.Receive(frame, frame);
    // The text is the same each time, unlike the other values, which change with every sample.
    name.Receive(text, frame);
  }
  void Step(double time) {
    for (auto* each : {&position, &leftHand, &rightHand, &scale}) each->Step(time);
    for (auto* each : {&rotation, &look, &leftWrist, &rightWrist}) each->Step(time);
    for (auto* each : {&speed, &grip}) each->Step(time);
    gesture.Step(time);
    name.Step(time);
  }
};

void Frame(benchmark::State& state) {
  auto& settings = InterpolationSettings::CreateDefault();
  // Each avatar is made on its own behind a pointer, so the vector never has to move one.
  std::vector<std::unique_ptr<Avatar>> avatars(kAvatars);
  for (auto& avatar : avatars) avatar = std::make_unique<Avatar>(settings);
  const Text name = std::make_shared<std::string>("Somebody with a rather long name");

  int frame = 0;
  const auto step = [&] {
    ++frame;
    for (int i = 0; i < kAvatars; ++i) {
      // A third of the avatars hears something in each frame, and all of them step. In frame 300
      // those are 0, 3 and so on up to 498, and their samples carry 294 as the sender's frame and
      // 300 as the second number.
      if (frame % 3 == i % 3) avatars[i]->Receive(frame - 6, name);
      avatars[i]->Step(frame / 60.);
    }
  };
  while (frame < 300) step();
  // Read after 300 frames of warming up, so what the interpolators take at the start is left out.
  // The counter is the sum over all measured frames.
  const std::int64_t before = allocations;
  for (auto _ : state) step();
  state.counters["allocations"] = static_cast<double>(allocations - before);
}
BENCHMARK(Frame)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace quellin::interpolation
