#pragma once
#include "engine/math/Color.h"
#include "engine/math/Quaternion.h"
#include "engine/scene/Mesh.h"
#include "engine/view/Renderer.h"

namespace engine {

/// A spark, a drop, a flake.
struct Particle {
  Vector3 position;  // in the world, like all of it
  Vector3 velocity;
  Quaternion rotation = Quaternion::identity;
  float size = 0.1f;
  Color32 color{255, 255, 255, 255};
  float lifetime = 5;   // seconds, from beginning to end
  float remaining = 5;  // until its end
  int mesh = 0;         // of the system's
};

/// Throws out particles along its object's forward axis and moves them until they end.
class ParticleSystem : public Renderer {
 public:
  bool playsWhenEnabled = true;
  float rate = 10;     // particles a second, while it plays
  float duration = 0;  // seconds after which it stops by itself; 0: never
  int maxParticles = 1000;
  std::vector<Ref<Mesh>> meshes;  // none: soft dots

  // How new ones begin.
  float speed = 1;    // metres a second
  float spread = 20;  // degrees to all sides
  float size = 0.1f;  // metres
  float lifetime = 5;
  Color color = Color::white;
  float weight = 0;  // 1: they fall as things do

  /// Those that there are, for reading and for changing.
  std::vector<Particle> particles;

  void Play();
  void Stop() { isPlaying_ = false; }  // present ones live on
  bool IsPlaying() const { return isPlaying_; }

  void Emit(int count);
  void Emit(const Particle& particle);

  Bounds GetBounds() const override;

 protected:
  void WhenEnabled() override;
  void EachFrame() override;

 private:
  std::size_t Room() const;                            // for more
  const Mesh* MeshOf(const Particle& particle) const;  // none: a dot
  void Show(SurfaceList& list) const override;

  bool isPlaying_ = false;
  float played_ = 0;  // seconds
  float due_ = 0;     // particles, in part
};
BOOST_DESCRIBE_STRUCT(ParticleSystem, (Renderer),
                      (playsWhenEnabled, rate, duration, maxParticles, meshes, speed, spread, size,
                       lifetime, color, weight, Play, Stop))

}  // namespace engine
