// Draws how a value that walks, turns back and stops arrives on another machine: 20 samples a
// second over a bad network, shown at 60 frames a second.
//   interpolation_track picture.png [lost samples in percent] [jitter in milliseconds]
#include <stb_image_write.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <deque>
#include <random>
#include <vector>

#include "quellin/interpolation/BindingInterpolator.h"

namespace {

using namespace quellin::interpolation;

constexpr int kFrames = 600;

struct Arrival {
  int localFrame;
  int sampleFrame;
  float value;
  bool stopped;
};

/// Metres: rest, walk, run, back, rest, a short step, rest.
float PositionAt(int frame) {
  const struct {
    int until;
    float speed;
  } legs[] = {{40, 0}, {160, 1.5}, {240, 4}, {330, -2}, {420, 0}, {450, 2}, {kFrames, 0}};
  float position = 0;
  int from = 0;
  for (const auto& leg : legs) {
    position += leg.speed * std::max(0, std::min(frame, leg.until) - from) / 60;
    from = leg.until;
  }
  return position;
}

/// What a sender with 20 samples a second gets through. It sends when the value has changed, and
/// once more, until that arrives, when it has come to rest.
std::deque<Arrival> Send(int lostPercent, int jitterMilliseconds) {
  std::mt19937 random(7);
  const auto upTo = [&](int limit) { return static_cast<int>(random() % (limit + 1)); };
  std::deque<Arrival> arrivals;
  float last = PositionAt(0);
  bool rests = false;
  for (int frame = 0; frame < kFrames; frame += 3) {
    const float value = PositionAt(frame);
    const bool stopped = frame > 0 && value == last;
    if (stopped && rests) continue;
    last = value;
    if (upTo(99) < lostPercent) continue;
    rests = stopped;
    const int arrives = frame + 5 + upTo(jitterMilliseconds * 60 / 1000);
    // What is overtaken is dropped.
    while (!arrivals.empty() && arrivals.back().localFrame > arrives) arrivals.pop_back();
    arrivals.push_back({arrives, frame, value, stopped});
  }
  return arrivals;
}

class Picture {
 public:
  static constexpr int kWidth = 1800, kHeight = 1000;

  void Dot(float x, float y, int size, std::uint32_t color) {
    for (int dy = -size; dy <= size; ++dy) {
      for (int dx = -size; dx <= size; ++dx) {
        const int column = static_cast<int>(x) + dx, row = static_cast<int>(y) + dy;
        if (column < 0 || row < 0 || column >= kWidth || row >= kHeight) continue;
        pixels_[row * kWidth + column] = color;
      }
    }
  }
  bool Save(const char* file) const {
    return stbi_write_png(file, kWidth, kHeight, 4, pixels_.data(), kWidth * 4) != 0;
  }

 private:
  std::vector<std::uint32_t> pixels_ = std::vector<std::uint32_t>(kWidth * kHeight, 0xffffffff);
};

constexpr std::uint32_t kGrey = 0xffb0b0b0, kRed = 0xff2020e0, kBlue = 0xffd06010;

float Column(int frame) {
  return frame * 3.f;
}
float PositionRow(float position) {
  return 620 - position * 65;
}
float SpeedRow(float speed) {
  return 850 - speed * 18;
}

}  // namespace

int main(int argc, char** argv) {
  if (argc < 2) return std::puts("interpolation_track picture.png [lost percent] [jitter ms]"), 2;
  auto arrivals = Send(argc > 2 ? std::atoi(argv[2]) : 10, argc > 3 ? std::atoi(argv[3]) : 60);

  Picture picture;
  BindingInterpolator<float> interpolator(InterpolationSettings::CreateDefault(), 20);
  float shown = 0, fastest = 0;
  for (int frame = 0; frame < kFrames; ++frame) {
    for (; !arrivals.empty() && arrivals.front().localFrame <= frame; arrivals.pop_front()) {
      const auto& [localFrame, sampleFrame, value, stopped] = arrivals.front();
      interpolator.AppendSample(value, stopped, sampleFrame, localFrame);
      picture.Dot(Column(localFrame), PositionRow(value), stopped ? 4 : 2, kRed);
    }
    const float before =
        std::exchange(shown, interpolator.PerformInterpolation(shown, frame / 60.));
    const float speed = (shown - before) * 60;
    fastest = std::max(fastest, std::abs(speed));
    picture.Dot(Column(frame), PositionRow(PositionAt(frame)), 1, kGrey);
    picture.Dot(Column(frame), PositionRow(shown), 1, kBlue);
    picture.Dot(Column(frame), SpeedRow((PositionAt(frame + 1) - PositionAt(frame)) * 60), 1,
                kGrey);
    picture.Dot(Column(frame), SpeedRow(speed), 1, kBlue);
  }
  std::printf("Fastest: %.1f m/s. Ends at %.3f m, should be %.3f m.\n", fastest, shown,
              PositionAt(kFrames));
  return picture.Save(argv[1]) ? 0 : 1;
}
