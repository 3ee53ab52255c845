/*
 * Aims a two-part gun at a ship of the flock, at a point set by hand, or at a blend of both, and
 * fires while it points there. Each frame goes from choosing the target to turning and then to
 * firing, all with the same aim. The target is a copy of a ship, fetched anew from the flock each
 * frame, and damage goes back to the flock by its id.
 */
#include "world/simulation/CapitalShipCannon.h"

#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::world::simulation {

using namespace engine;

namespace {

constexpr float kFarthestTarget = 550;
constexpr float kDamage = 10;
// Degrees a second.
constexpr float kYawSpeed = 70;
constexpr float kPitchSpeed = 25;

}  // namespace

void CapitalShipCannon::WhenStarted() {
  if (!partSpawner) FindSpawner();
  // Turning goes on from this direction, so the gun starts from where it was placed.
  if (CannonYaw) heading_ = CannonYaw->Forward();
}

void CapitalShipCannon::FindSpawner() {
  for (const Scene& scene : Scenes::All()) {
    for (const SceneObject* root : scene.Roots()) {
      for (auto* spawner : root->GetAllDownwards<ParticleSpawnSystem>()) {
        // With several matches the last one found stays.
        if (spawner->Owner().tag == Owner().tag) partSpawner = spawner;
      }
    }
  }
}

void CapitalShipCannon::EachFrame() {
  if (!CannonYaw || !CannonPitch) return;
  // At 0 the flock alone sets the aim, at 1 the hand alone, and then no target is sought or
  // needed.
  if (manualBlend < 1) {
    if (const Boids* flock = Boids::Instance()) KeepTarget(*flock);
    if (targetBoid.id < 0) return;
  }
  // Leads by one second at any distance: a velocity of length 1 at speed 10 puts the aim 10 metres
  // ahead.
  const Vector3 inASecond = targetBoid.position + targetBoid.velocity * targetBoid.speed;
  const Vector3 aim = Lerp(inASecond, ManualAim->Position(), manualBlend);
  TurnTowards(aim);
  if (autoFire) FireAt(aim);
}

void CapitalShipCannon::KeepTarget(const Boids& flock) {
  // The exchange stands first so that it always runs and a request for a new target counts once.
  const bool isLost = std::exchange(newBoid, false) || targetBoid.id < 0 ||
                      targetBoid.health <= 0 ||
                      Distance(targetBoid.position, CannonYaw->Position()) > kFarthestTarget;
  targetBoid = isLost ? flock.GetClosestBoid(ManualAim->Position(), teamIndex)
                      : flock.GetBoid(targetBoid.id);
}

void CapitalShipCannon::TurnTowards(const Vector3& aim) {
  const auto seconds = static_cast<float>(Clock::Delta());
  const Transform& base = GetTransform();
  const Vector3 onBase = base.ToLocalPoint(aim);
  const Vector3 wanted = base.ToWorldDirection(Normalized(Vector3{onBase.x, 0, onBase.z}));
  // An aim straight above or below the base gives no direction, so the heading stays.
  if (wanted != Vector3::zero) heading_ = RotateTowards(heading_, wanted, kYawSpeed * seconds);

  const Vector3 onYaw = CannonYaw->ToLocalPoint(aim);
  const float above = onYaw.y - CannonPitch->LocalPosition().y;
  const float angle = Angle(Vector3::forward, Normalized(Vector3{0, above, onYaw.z}));
  // Negative pitch points up: 20 metres above and 20 ahead give -45. The barrel rises to 60
  // degrees at most and sinks to 5.
  const float pitch = std::clamp(above > 0 ? -angle : angle, -60.0f, 5.0f);
  pitch_ = SmoothDamp(pitch_, pitch, pitchSpeed_, 0.2f, kPitchSpeed, seconds);

  CannonYaw->SetRotation(Quaternion::LookRotation(heading_, base.Up()));
  CannonPitch->SetLocalRotation(Quaternion::Euler(pitch_, 0, 0));
}

void CapitalShipCannon::FireAt(const Vector3& aim) {
  const Vector3 way = aim - CannonPitch->Position();
  // Within about 18 degrees of the aim.
  firing = Length(way) < range && Dot(CannonPitch->Forward(), Normalized(way)) > 0.95f;
  if (!firing || Barrels.empty() || fireRate <= 0) return;
  if (cooldown_ >= 0) {
    cooldown_ -= static_cast<float>(Clock::Delta());
    return;
  }
  // fireRate counts shots a minute: 120 gives 0.45 to 0.55 seconds. Adding, rather than setting,
  // makes up for the time by which the last wait ran over.
  cooldown_ += Random::Range(0.9f, 1.1f) / fireRate * 60;
  const Transform& barrel = *Barrels[barrel_++ % Barrels.size()];
  partSpawner->Spawn(barrel.Position(), barrel.Forward(), aim);
  // Any share of aiming by hand ends it here. Otherwise the damage is reported at the moment of
  // firing, without waiting for the shot to arrive.
  if (manualBlend > 0) return;
  if (Boids* flock = Boids::Instance()) flock->DamageBoid(targetBoid.id, kDamage);
}

}  // namespace zevrin::world::simulation
