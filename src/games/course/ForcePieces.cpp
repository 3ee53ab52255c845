/*
 * Turns contacts and triggers into pushes. A pawn takes its push through AddImpulse, other bodies
 * through the forces of physics, and PawnOf tells which of the two a body is. Throws happen once,
 * when the touch begins; Boost and Fan push again at each step. Bouncer decides who is thrown, and
 * its subclasses only say in which direction.
 */
#include "games/course/ForcePieces.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/media/AudioSource.h"
#include "engine/physics/Rigidbody.h"
#include "player/GlidelCapsulePawn.h"
#include "player/interaction/PlayerSigns.h"

namespace zevrin::games::course {

using engine::Collider, engine::Contact, engine::ForceMode, engine::Rigidbody, engine::Vector3;
using player::GlidelCapsulePawn;

namespace {

GlidelCapsulePawn* PawnOf(const Rigidbody* body) {
  return body ? body->Owner().Get<GlidelCapsulePawn>() : nullptr;
}

// Without a source or a clip the piece is simply silent, and the push goes on.
void PlayClipOf(const engine::SceneObject& piece) {
  auto* source = piece.Get<engine::AudioSource>();
  if (source && source->clip) source->PlayOneShot(source->clip);
}

}  // namespace

void JumpPad::WhenContactBegan(const Contact& contact) {
  if (!contact.body || !player::interaction::HasActiveLocalInput(contact.Object())) return;
  engine::LogInfo("Batut collision");
  onPlayerCollision.Raise();
  PlayClipOf(Owner());
  Throw(*contact.body);
}

void JumpPad::WhenTriggerEntered(Collider& other) {
  if (!other.Body()) return;
  engine::LogInfo("Batut trigger collision");
  Throw(*other.Body());
}

void JumpPad::Throw(Rigidbody& body) const {
  const Vector3 push = Vector3::up * static_cast<float>(force);
  // The return keeps a pawn's body from getting the push a second time. With a force of 8, a pawn
  // gains 8 m/s, but a body of 2 kg only 4.
  if (auto* pawn = PawnOf(&body)) return pawn->AddImpulse(push);
  body.AddForce(push, ForceMode::Impulse);
}

void Bouncer::WhenContactBegan(const Contact& contact) {
  if (!player::interaction::HasInactiveLocalInput(contact.Object())) return;
  PlayClipOf(Owner());
  auto* pawn = PawnOf(contact.body.Get());
  if (!pawn) return;
  const Vector3 push = OffSolid(contact) * force;
  LogContact(contact, push);
  pawn->AddImpulse(push);
}

void Bouncer::WhenTriggerEntered(Collider& other) {
  if (!player::interaction::HasPlayerTag(other.Owner())) return;
  engine::LogInfo("BOUNCE");
  if (auto* pawn = PawnOf(other.Body())) pawn->AddImpulse(OutOfTrigger(other) * force);
}

// The impulse is taken to point into the piece, so its opposite leads away from it. Without an
// impulse the normal of the first contact point stands in for it.
Vector3 Bounce::OffSolid(const Contact& contact) const {
  const Vector3 inwards = Normalized(contact.impulse);
  // A pawn's body is kinematic, and gives no impulse to what stands still.
  return inwards == Vector3::zero ? -contact.points.front().normal : -inwards;
}

// Takes the way from the nearest point of the trigger to the player and drops the part along the
// piece's up axis. With up as y, a way of (2, 1, 0) becomes (2, 0, 0) and then (1, 0, 0). Somebody
// straight above that point gets zero, and so no push.
Vector3 Bounce::OutOfTrigger(const Collider& other) const {
  const Vector3 place = other.GetTransform().Position();
  const Vector3 away = place - engine::Ref(Owner().Get<Collider>())->ClosestPoint(place);
  return Normalized(ProjectOnPlane(away, GetTransform().Up()));
}

void Bounce::LogContact(const Contact& contact, const Vector3& push) const {
  engine::LogInfo("BOUNCE OnCollisionEnter " + contact.Object().name + " impulse: " + ToText(push));
}

Vector3 BounceDir::OffSolid(const Contact&) const {
  return GetTransform().Up();
}

Vector3 BounceDir::OutOfTrigger(const Collider&) const {
  return GetTransform().Up();
}

void BounceDir::LogContact(const Contact& contact, const Vector3&) const {
  engine::LogInfo("BOUNCE OnCollisionEnter " + contact.Object().name);
}

void Boost::EachStepInContact(const Contact& contact) {
  const auto& other = contact.collider->Owner();
  auto* body = other.Get<Rigidbody>();
  if (!player::interaction::HasPlayerTag(other) || !body) return;
  body->AddForce(boostDirection);
  // The force comes at each step, the sound only at the first. The exchange sets the flag and
  // tells whether it was set before; it is cleared when a player leaves.
  if (std::exchange(isSoundPlayed, true)) return;
  if (auto* source = Owner().Get<engine::AudioSource>()) source->Play();
}

void Boost::WhenContactEnded(const Contact& contact) {
  if (player::interaction::HasPlayerTag(contact.collider->Owner())) isSoundPlayed = false;
}

void Fan::EachStepInTrigger(Collider& other) {
  auto* body = other.Owner().Get<Rigidbody>();
  if (!body) return;
  body->AddForce(windDirection, ForceMode::Acceleration);
  if (auto* pawn = PawnOf(body)) {
    // A pawn takes changes of velocity, so the acceleration is multiplied by the length of a step.
    // At 10 m/s² and steps of 0.02 s, that is 0.2 m/s each time, or 10 m/s after a second.
    pawn->AddImpulse(windDirection * static_cast<float>(engine::Clock::FixedDelta()));
  }
}

}  // namespace zevrin::games::course
