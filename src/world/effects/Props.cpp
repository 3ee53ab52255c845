/*
 * Keeps scenery moving: particles, a looping clip, a trail, drifting clouds and blinking arrows,
 * in components that share nothing with each other. The clouds take the longest way: at the start
 * random places are visited row by row, a pixel of the map decides on each, and the copies become
 * children, so that moving the one parent carries them all. The arrows work through a flat list of
 * cubes, whose length is checked before it is used.
 */
#include "world/effects/Props.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/view/ParticleSystem.h"
#include "engine/view/TrailRenderer.h"

namespace zevrin::world::effects {

using namespace engine;

namespace {

constexpr float kCloudHeight = 150;
constexpr float kCloudSpeed = 100;  // metres a second

// Place 50 of extent 100 on 256 pixels gives 128. Clamped, because the last step of a row may land
// past the end of the area.
int PixelAt(double place, float extent, int pixels) {
  return std::max(0, std::min(ToInteger<int>(place * pixels / extent), pixels - 1));
}

}  // namespace

void SpeedParticles::EachFrame() {
  const auto seconds = static_cast<float>(Clock::Delta());
  // With no time passed this would divide by zero. Otherwise 3 metres in half a second give 3 /
  // 0.5 * 2 = 12.
  if (seconds <= 0) return;
  const Ref<ParticleSystem> particles = Owner().Get<ParticleSystem>();
  const Vector3 position = Ship->Position();
  particles->speed = Distance(position, std::exchange(lastShipPosition_, position)) / seconds * 2;
}

void TimelineLooper::EachFrame() {
  const Ref<ClipPlayer> player = Owner().Get<ClipPlayer>();
  if (player->IsPlaying()) return;
  player->SetTime(LoopPoint);
  player->Play();
}

void TrailRendererClear::WhenEnabled() {
  if (auto* trail = Owner().Get<TrailRenderer>()) trail->Clear();
}

void CloudsGenerator::WhenStarted() {
  // Without templates there is nothing to pick from, and with a Density of 0 no step would get on.
  LogInfo(std::to_string(Density > 0 && !Templates.empty() ? Scatter() : 0));
}

// With a Density of 2, rows lie 1 to 3 metres apart and places in a row 0.4 to 10. Rows and places
// both count towards the limit, so a tiny Density comes to an end too.
int CloudsGenerator::Scatter() {
  constexpr int kMostPlaces = 100'000;
  int count = 0, places = 0;
  for (double z = StartPos.z; z < EndPos.z && places < kMostPlaces; ++places) {
    z += Random::Range(0.5f * Density, 1.5f * Density);
    for (double x = StartPos.x; x < EndPos.x && places < kMostPlaces; ++places) {
      x += Random::Range(Density / 5, Density * 5);
      count += AddCloud(static_cast<float>(x), static_cast<float>(z));
    }
  }
  if (places >= kMostPlaces) LogWarning("The clouds are too dense for so large an area", this);
  return count;
}

bool CloudsGenerator::AddCloud(float x, float z) {
  const Vector3 area = EndPos - StartPos;
  const Color pixel = HeightMap->GetPixel(PixelAt(x, area.x, HeightMap->Width()),
                                          PixelAt(z, area.z, HeightMap->Height()));
  if (pixel.g < 0.75f) return false;
  const auto& original = Templates[Random::Range(0, static_cast<int>(Templates.size()))];
  Transform& cloud = Copy(*original, {x, kCloudHeight, z}, Quaternion::identity).GetTransform();
  // Blue 0.5 gives a scale of 100 along x and z; the height doesn't depend on the map.
  cloud.SetLocalScale({pixel.b * 200, 10, pixel.b * 200});
  cloud.SetParent(&GetTransform());
  return true;
}

void CloudsGenerator::EachFrame() {
  GetTransform().Move({0, 0, -kCloudSpeed * static_cast<float>(Clock::Delta())});
}

void ArrowBlink::WhenStarted() {
  if (!IsComplete()) {
    return LogError("ArrowCubes must contain exactly 6 cubes (2 per arrow for 3 arrows)!", this);
  }
  for (std::size_t arrow = 0; arrow < kArrows; ++arrow) Show(arrow, false);
}

void ArrowBlink::EachFrame() {
  timer_ += Clock::Delta();
  if (!IsComplete() || timer_ < appearDuration) return;
  // Starting from 0 drops what the last frame had too much, so an arrow shows for at least
  // appearDuration.
  timer_ = 0;
  Show(arrow_, false);
  arrow_ = (arrow_ + 1) % kArrows;
  Show(arrow_, true);
}

// Arrow 2 has the cubes 4 and 5. Callers have checked the length, but a single cube may still be
// null.
void ArrowBlink::Show(std::size_t arrow, bool shown) {
  for (std::size_t i = 0; i < CUBES_PER_ARROW; ++i) {
    if (const auto& cube = arrowCubes[arrow * CUBES_PER_ARROW + i]) cube->SetActive(shown);
  }
}

}  // namespace zevrin::world::effects
