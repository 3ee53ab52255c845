#pragma once
#include <limits>
#include <optional>
#include <vector>

#include "engine/physics/Collider.h"
#include "engine/physics/LayerMask.h"

namespace engine {

enum class Triggers { Included, Ignored };

/// Which colliders a look into the world finds: {mask} or {mask, Triggers::Ignored}.
struct Sought {
  Sought(LayerMask layers = LayerMask::all, Triggers triggers = Triggers::Included)
      : layers(layers), triggers(triggers) {}
  LayerMask layers;
  Triggers triggers;
};

struct CastHit {
  Vector3 point;
  Vector3 normal;      // away from what was hit
  float distance = 0;  // how far the ray, or the middle of the shape, has come
  Ref<Collider> collider;
};

/// The world of bodies: its laws, and what is where. Everybody sees it as it is now, also what has
/// moved just before.
class Physics {
 public:
  /// Pulls all bodies that use it, in m/s².
  static Vector3 Gravity();
  static void SetGravity(const Vector3& gravity);

  /// Which layers bump into each other. At first all do.
  static LayerMask LayersCollidingWith(int layer);
  static void SetLayersCollide(int a, int b, bool collide);

  /// While it doesn't run, bodies stand still and nobody is told of contacts.
  static bool IsRunning();
  static void SetRunning(bool running);

  static constexpr float kEndless = std::numeric_limits<float>::infinity();

  /// The first thing on a way, or all, the nearest first. What the way starts in doesn't count, and
  /// a way without length or direction leads to nothing.
  static std::optional<CastHit> Raycast(const Vector3& origin, const Vector3& direction,
                                        float length = kEndless, const Sought& sought = {});
  static std::vector<CastHit> RaycastAll(const Vector3& origin, const Vector3& direction,
                                         float length = kEndless, const Sought& sought = {});
  static std::optional<CastHit> SphereCast(const Vector3& center, float radius,
                                           const Vector3& direction, float length = kEndless,
                                           const Sought& sought = {});
  /// A capsule is given by the middles of its half balls.
  static std::optional<CastHit> CapsuleCast(const Vector3& a, const Vector3& b, float radius,
                                            const Vector3& direction, float length = kEndless,
                                            const Sought& sought = {});
  static std::optional<CastHit> BoxCast(const Vector3& center, const Vector3& halfSize,
                                        const Quaternion& rotation, const Vector3& direction,
                                        float length = kEndless, const Sought& sought = {});

  /// All that shares some space with a shape, in the order in which the colliders were made.
  static std::vector<Collider*> OverlapSphere(const Vector3& center, float radius,
                                              const Sought& sought = {});
  static std::vector<Collider*> OverlapCapsule(const Vector3& a, const Vector3& b, float radius,
                                               const Sought& sought = {});
  static std::vector<Collider*> OverlapBox(const Vector3& center, const Vector3& halfSize,
                                           const Quaternion& rotation = Quaternion::identity,
                                           const Sought& sought = {});
};

}  // namespace engine
