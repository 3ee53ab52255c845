/*
 * Moves a character's capsule through the world by sweeping it and bending its way at what it
 * hits. Move() first pushes it out of overlaps, then walks or slides, and only at the end moves
 * the object and tells the PhysicsWorld. Until then a Walk changes nothing but its own middle,
 * which lets CanFall() try a fall without moving anything.
 */
#include "engine/physics/CharacterMover.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/CharacterSpace.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

using Hit = CharacterSpace::Hit;

// Between walls that face each other a way could bend forever, so the rest of it is given up.
constexpr int kMostBends = 5;
constexpr float kFarthest = 1000;

Vector3 Flat(const Vector3& v) {
  return {v.x, 0, v.z};
}

const CapsuleCollider& CapsuleOf(const CharacterMover& mover) {
  return mover.Owner().Need<CapsuleCollider>();
}

// One move: where the middle of the capsule gets to, and what it touches.
class Walk {
 public:
  Walk(const CharacterMover& mover, const CapsuleCollider& capsule, std::span<MoveContact> contacts)
      : mover_(mover),
        space_(capsule),
        middle_(capsule.GetTransform().ToWorldPoint(capsule.Center())),
        contacts_(contacts) {}

  const Vector3& Middle() const { return middle_; }
  std::size_t ContactCount() const { return contactCount_; }

  // Out of what has moved into it.
  void Recover() {
    for (int i = 0; i < kMostBends; ++i) {
      const auto overlap = space_.Overlap(middle_);
      // A negative distance is a depth. Up to 2 mm are left alone.
      if (!overlap || overlap->distance > -0.002f) return;
      Note(*overlap);
      // Pushed out by a sweep, so that it doesn't end up inside something else.
      Slide(overlap->normal * -overlap->distance);
    }
  }

  // Along whatever is in the way.
  void Slide(Vector3 way) {
    const Vector3 wanted = way;
    Vector3 lastNormal;
    for (int i = 0; i < kMostBends; ++i) {
      const auto hit = Go(way);
      if (!hit) return;
      way = ProjectOnPlane(way, hit->normal);
      // In a corner, sliding along the second surface would lead back into the first. Only the
      // line that both share is left.
      if (Dot(way, lastNormal) < 0) way = Project(way, Cross(lastNormal, hit->normal));
      // What is left must still lead forward, or it would tremble in corners.
      if (Dot(way, wanted) <= 0) return;
      lastNormal = hit->normal;
    }
  }

  // Over floors and steps; seen from above, slopes change neither speed nor direction.
  void GoOnFoot(Vector3 way) {
    Vector3 floor = Vector3::up;
    if (const auto below = space_.Sweep(middle_, {0, -0.05f, 0})) {
      if (mover_.IsFloor(below->normal)) floor = below->normal;
    }
    Vector3 lastWall;
    for (int i = 0; i < kMostBends; ++i) {
      // Lifts the way just enough to follow the floor. With the normal (-0.6, 0.8, 0) a way of 1
      // along x rises by 0.6 / 0.8 = 0.75 and is still 1 long from above.
      const float rise = -Dot(way, floor) / std::max(floor.y, 0.1f);
      const auto hit = Go(way, rise);
      if (!hit) break;
      if (mover_.IsFloor(hit->normal)) {
        floor = hit->normal;
        continue;
      }
      if (StepOver(way)) break;
      // What is too steep counts as upright, so that it can't be climbed by sliding along it.
      const Vector3 wall = Normalized(Flat(hit->normal));
      way = ProjectOnPlane(way, wall);
      if (wall == Vector3::zero || Dot(way, lastWall) < 0) break;
      lastWall = wall;
    }
    StayOnFloor();
  }

 private:
  bool CanStandOn(const Hit& hit) const {
    // The round end meets the edge of a step at a slant, so the normal of the hit alone may look
    // too steep.
    return mover_.IsFloor(hit.normal) || mover_.IsFloor(space_.GroundNormal(hit));
  }

  // As far as there is room.
  Vector3 Reach(const Vector3& from, const Vector3& way) const {
    const auto hit = space_.Sweep(from, way);
    return from + (hit ? Normalized(way) * hit->distance : way);
  }

  // Goes there, lifted by so much on the way. If something stops it, the rest of the way is left.
  std::optional<Hit> Go(Vector3& way, float lift = 0) {
    const Vector3 lifted = way + Vector3{0, lift, 0};
    const auto hit = space_.Sweep(middle_, lifted);
    // Stopped after a quarter of the lifted way, three quarters of the flat way are left. The lift
    // isn't kept, as the next floor may need another.
    const float share = hit ? hit->distance / Length(lifted) : 1;
    middle_ += lifted * share;
    way *= 1 - share;
    if (hit) Note(*hit);
    return hit;
  }

  // Up, on, and down again, if that leads to a place to stand.
  bool StepOver(const Vector3& way) {
    const Vector3 above = Reach(middle_, {0, mover_.maxStepHeight, 0});
    const Vector3 beyond = Reach(above, way);
    if (Distance(above, beyond) < 1e-4f) return false;
    // Down by what it really rose, which may be less than a full step under a low ceiling. It so
    // never ends lower than it began.
    const Vector3 down{0, middle_.y - above.y, 0};
    const auto step = space_.Sweep(beyond, down);
    if (step && !CanStandOn(*step)) return false;
    middle_ = step ? beyond - Vector3{0, step->distance, 0} : beyond + down;
    return true;
  }

  void StayOnFloor() {
    // Keeps it on the ground down stairs and slopes instead of letting it fly off. Where no floor
    // is within reach it stays at its height.
    const auto floor = space_.Sweep(middle_, {0, -mover_.maxStepHeight - 0.02f, 0});
    if (floor && CanStandOn(*floor)) middle_.y -= floor->distance;
  }

  void Note(const Hit& hit) {
    const auto known = contacts_.first(contactCount_);
    // The same collider with a normal within about 8 degrees is the same contact. Once the span is
    // full, further ones are dropped.
    const bool isKnown = std::ranges::any_of(known, [&](const MoveContact& contact) {
      return contact.collider == hit.collider && Dot(contact.normal, hit.normal) > 0.99f;
    });
    if (isKnown || contactCount_ == contacts_.size()) return;
    contacts_[contactCount_++] = {hit.point, hit.normal, hit.collider};
  }

  const CharacterMover& mover_;
  const CharacterSpace space_;
  Vector3 middle_;
  std::span<MoveContact> contacts_;
  std::size_t contactCount_ = 0;
};

}  // namespace

void CharacterMover::WhenCreated() {
  if (auto* body = Owner().Get<Rigidbody>()) body->isKinematic = true;
}

bool CharacterMover::IsFloor(const Vector3& normal) const {
  constexpr float kTolerance = 1;
  return Angle(normal, Vector3::up) <= maxFloorAngle + kTolerance;
}

bool CharacterMover::CanFall() const {
  constexpr float kDrop = 0.05f;
  Walk walk(*this, CapsuleOf(*this), {});
  const float height = walk.Middle().y;
  walk.Slide({0, -kDrop, 0});
  // Sinking by more than a tenth of the 5 cm counts, so resting a little above the floor is no
  // fall.
  return walk.Middle().y < height - kDrop / 10;
}

std::size_t CharacterMover::Move(const Vector3& way, std::span<MoveContact> contacts) {
  if (!IsNumber(way)) {
    LogError("A way that is not a number was refused", this);
    return 0;
  }
  Walk walk(*this, CapsuleOf(*this), contacts);
  // Taken before Recover(), so that being pushed out is part of the move.
  const Vector3 start = walk.Middle();
  walk.Recover();
  const bool leadsUp = way.y > 0.002f;  // a jump, and not what is left of one
  if (isInWalkMode && !leadsUp) {
    walk.GoOnFoot(Limited(Flat(way), kFarthest));
  } else {
    walk.Slide(Limited(way, kFarthest));
  }
  // Must be read before the object moves, as the world is told both ends of the way.
  const Vector3 from = GetTransform().Position();
  GetTransform().Move(walk.Middle() - start);
  PhysicsWorld::Get().Went({Owner().Get<Rigidbody>(), from, GetTransform().Position()});
  return walk.ContactCount();
}

}  // namespace engine
