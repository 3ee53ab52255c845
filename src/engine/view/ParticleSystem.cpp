/*
 * Gives out particles, moves them each frame and shows each as a mesh or as a soft dot that faces
 * the camera. Play starts the giving out, and EachFrame goes on with it until the duration is
 * over. Particles already there live on after that, until their own time is up. Both ways to emit
 * ask Room, so the list never grows past its limit through them.
 */
#include "engine/view/ParticleSystem.h"

#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/scene/Transform.h"
#include "engine/view/SurfaceList.h"

namespace engine {
namespace {

/// Round, and fading out towards its edge.
const Material& SoftDot() {
  static const auto* material = [] {
    constexpr int kSide = 32;
    Picture picture{kSide, kSide};
    for (int i = 0; i < kSide * kSide; ++i) {
      const Vector2 place{static_cast<float>(i % kSide) + 0.5f,
                          static_cast<float>(i / kSide) + 0.5f};
      const float inside = Clamp01(1 - Length(place / (kSide / 2) - Vector2::one));
      // Opacity falls from the middle in a curve, not a straight line: halfway out it is 0.5 * 1.5
      // = 0.75. The corners lie outside of the circle and are clamped to 0.
      picture.pixels.push_back(ToColor32({1, 1, 1, inside * (2 - inside)}));
    }
    auto* made = new Material;
    made->shader = "Unlit";
    made->keywords = {"_TRANSPARENT"};
    made->textures["_MainTex"] = &Texture::Make("Soft dot", std::move(picture));
    return made;
  }();
  return *material;
}

}  // namespace

void ParticleSystem::WhenEnabled() {
  Renderer::WhenEnabled();
  if (playsWhenEnabled) Play();
}

void ParticleSystem::Play() {
  isPlaying_ = true;
  played_ = 0;
}

std::size_t ParticleSystem::Room() const {
  constexpr int kMost = 20'000;  // whatever a scene asks for
  const auto most = static_cast<std::size_t>(std::clamp(maxParticles, 0, kMost));
  // The limit may be lowered while more particles exist. With 150 there and 100 allowed this gives
  // 0, where a plain difference of unsigned numbers would become huge.
  return most - std::min(particles.size(), most);
}

void ParticleSystem::Emit(int count) {
  const Transform& transform = GetTransform();
  // A negative count stays negative and emits nothing.
  count = std::min(count, static_cast<int>(Room()));
  for (int i = 0; i < count; ++i) {
    // The tangent makes spread the largest angle from forward: at 45 degrees, particles go up to 1
    // aside for each 1 ahead.
    const Vector3 aside = Random::InsideUnitSphere() * std::tan(spread * kDegreesToRadians);
    const Vector3 way = Normalized(Vector3::forward + Vector3{aside.x, aside.y, 0});
    Emit({transform.Position(), transform.ToWorldDirection(way) * speed, transform.Rotation(), size,
          ToColor32(color), lifetime, lifetime});
  }
}

void ParticleSystem::Emit(const Particle& particle) {
  if (Room() > 0) particles.push_back(particle);
}

void ParticleSystem::EachFrame() {
  const auto seconds = static_cast<float>(Clock::Delta());
  for (Particle& particle : particles) {
    particle.remaining -= seconds;
    particle.velocity.y -= 9.81f * weight * seconds;
    particle.position += particle.velocity * seconds;
  }
  // Comes before emitting, so that the dead make room for new ones in the same frame.
  std::erase_if(particles, [](const Particle& particle) { return particle.remaining <= 0; });
  if (!isPlaying_) return;
  // Fractions are carried over to later frames: a rate of 50 in 0.025 s makes 1.25 due, so one is
  // emitted and 0.25 stays.
  due_ += rate * seconds;
  Emit(ToInteger<int>(due_));
  // Infinity less infinity is not a number, and every later sum would stay so; starting again from
  // 0 avoids it.
  due_ = std::isfinite(due_) ? due_ - std::floor(due_) : 0;
  played_ += seconds;
  // With a duration of 0 or less it goes on until it is stopped from elsewhere.
  if (duration > 0 && played_ >= duration) Stop();
}

const Mesh* ParticleSystem::MeshOf(const Particle& particle) const {
  // A negative index becomes a huge one here, so one check is enough for both ends; such particles
  // are shown as dots.
  const auto index = static_cast<std::size_t>(particle.mesh);
  return index < meshes.size() ? meshes[index].Get() : nullptr;
}

Bounds ParticleSystem::GetBounds() const {
  Bounds bounds{particles.empty() ? GetTransform().Position() : particles.front().position, {}};
  for (const Particle& particle : particles) {
    const Mesh* mesh = MeshOf(particle);
    // The length of the extents reaches to the box's corners, so it holds for any rotation.
    const float reach = particle.size * (mesh ? Length(mesh->GetBounds().extents) : 1);
    bounds.Encapsulate(Bounds{particle.position, Vector3::one * reach});
  }
  return bounds;
}

void ParticleSystem::Show(SurfaceList& list) const {
  const Mesh* dot = Assets::Load<Mesh>("meshes/Quad");
  const Material* material = MaterialOf(0);
  for (const Particle& particle : particles) {
    const Mesh* mesh = MeshOf(particle);
    const auto place = Matrix4x4::Place(particle.position, mesh ? particle.rotation : list.Facing(),
                                        Vector3::one * particle.size);
    // The soft dot stands in only for particles without a mesh; a mesh without a material is
    // passed on with none.
    list.Add(mesh ? *mesh : *dot, 0, mesh || material ? material : &SoftDot(), place,
             SurfaceList::kNoBones, static_cast<Color>(particle.color));
  }
}

}  // namespace engine
