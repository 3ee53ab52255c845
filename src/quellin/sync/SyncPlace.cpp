/*
 * Reads and writes the place an object replicates, and keeps that place steady on a vehicle that
 * moves. Reads and writes choose their target in one order: the body unless the mode is Direct,
 * then the offset kept for the vehicle, then the transform, which counts locally below a networked
 * parent and in the world otherwise. Ride begins with a measurement; after that StayAboard either
 * measures again, under state authority, or puts the transform where the vehicle has carried it.
 * ShouldShift and ShiftOrigin serve a floating origin that moves, and leave the offset on the
 * vehicle alone.
 */
#include "quellin/sync/SyncPlace.h"

#include "engine/physics/Rigidbody2D.h"
#include "quellin/bindings/TransformBindings.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

using engine::Quaternion, engine::Vector3;

namespace {

/// Whether a value that arrives is so far off that nobody should see the way there.
template <class Binding, class T>
bool IsJump(const QuellinSync& sync, const T& from, const T& to) {
  // Without such a binding nothing counts as a jump, so the body is moved to the value and not set
  // there.
  const auto* binding = sync.FindBinding<Binding>();
  return binding && binding->interpolator.IsBeyondTeleportDistance(from, to);
}

/// Such a body has no depth to tell, and keeps its own.
bool IsFlat(const engine::Rigidbody& body) {
  return dynamic_cast<const engine::Rigidbody2D*>(&body) != nullptr;
}

Vector3 AtDepth(const engine::Rigidbody& body, const Vector3& position, float z) {
  return {position.x, position.y, IsFlat(body) ? z : position.z};
}

}  // namespace

/// The body that has the object's place in place of the transform; or none.
engine::Rigidbody* SyncPlace::MovedBody() const {
  return sync_.rigidbodyUpdateMode == RigidbodyMode::Direct ? nullptr : sync_.Body();
}

engine::Transform& SyncPlace::GetTransform() const {
  if (!transform_) transform_ = &sync_.GetTransform();
  return *transform_;
}

Vector3 SyncPlace::Position() const {
  // A flat body reports depth 0 whatever its own is, so a change of its depth does not show in the
  // replicated place.
  if (const auto* body = MovedBody()) return AtDepth(*body, body->Position(), 0);
  if (IsAboard()) return ride_->position;
  const auto& transform = GetTransform();
  return sync_.HasParentWithQuellinSync() ? transform.LocalPosition() : transform.Position();
}

Quaternion SyncPlace::Rotation() const {
  if (const auto* body = MovedBody()) return body->Rotation();
  if (IsAboard()) return ride_->rotation;
  const auto& transform = GetTransform();
  return sync_.HasParentWithQuellinSync() ? transform.LocalRotation() : transform.Rotation();
}

void SyncPlace::SetPosition(const Vector3& position) {
  // While interpolation is being reset the body is passed over, even in Manual mode, and the value
  // goes straight to the offset or the transform.
  auto* body = sync_.IsResettingInterpolation() ? nullptr : MovedBody();
  if (!body && IsAboard()) {
    ride_->position = position;
    GoAlong();
  } else if (!body && sync_.HasParentWithQuellinSync()) {
    GetTransform().SetLocalPosition(position);
  } else if (!body) {
    GetTransform().SetPosition(position);
  } else if (sync_.rigidbodyUpdateMode != RigidbodyMode::Manual) {
    // The depth of a flat body goes into the target before the distance is judged, so depth cannot
    // make a jump: from (0, 0, 5) with (1, 0, 0) arriving, the target is (1, 0, 5), which is 1
    // away and not about 5.1.
    const Vector3 from = body->Position(), to = AtDepth(*body, position, from.z);
    IsJump<bindings::PositionBinding>(sync_, from, to) ? body->SetPosition(to)
                                                       : body->MovePosition(to);
  } else if (IsFlat(*body)) {
    sync_.Raise("OnRigidbody2DPositionUpdate", sync_.OnRigidbody2DPositionUpdate,
                engine::Vector2(position.x, position.y));
  } else {
    sync_.Raise("OnRigidbody3DPositionUpdate", sync_.OnRigidbody3DPositionUpdate, position);
  }
}

void SyncPlace::SetRotation(const Quaternion& rotation) {
  auto* body = sync_.IsResettingInterpolation() ? nullptr : MovedBody();
  if (!body && IsAboard()) {
    ride_->rotation = rotation;
    GoAlong();
  } else if (!body && sync_.HasParentWithQuellinSync()) {
    GetTransform().SetLocalRotation(rotation);
  } else if (!body) {
    GetTransform().SetRotation(rotation);
  } else if (sync_.rigidbodyUpdateMode != RigidbodyMode::Manual) {
    const bool isJump = IsJump<bindings::RotationBinding>(sync_, body->Rotation(), rotation);
    isJump ? body->SetRotation(rotation) : body->MoveRotation(rotation);
  } else if (IsFlat(*body)) {
    sync_.Raise("OnRigidbody2DRotationUpdate", sync_.OnRigidbody2DRotationUpdate,
                EulerAngles(rotation).z);
  } else {
    sync_.Raise("OnRigidbody3DRotationUpdate", sync_.OnRigidbody3DRotationUpdate, rotation);
  }
}

void SyncPlace::Ride(engine::Transform* vehicle) {
  // Cleared first, so that no vehicle means no ride. A new ride is measured at once, because
  // Aboard starts without a place of its own.
  ride_.reset();
  if (!vehicle) return;
  ride_.emplace(Aboard{vehicle});
  Measure();
}

void SyncPlace::StayAboard() {
  // With authority the transform leads and the offset is read from it; for the others the offset
  // leads and the transform follows.
  if (ride_) sync_.HasStateAuthority() ? Measure() : GoAlong();
}

/// Until the others know, his place is still one in the world.
bool SyncPlace::IsAboard() const {
  return ride_ && sync_.parent.ConnectedEntity();
}

// The inverse of GoAlong; both need ride_ to be set. Taking headings alone, a vehicle at 90
// degrees and an object at 120 give an offset of 30, and once the vehicle has turned to 100,
// GoAlong puts the object at 130. The vehicle's rotation stands on the left in both, and swapping
// it in one would break the pair.
void SyncPlace::Measure() {
  if (!ride_->vehicle) return;
  const engine::Transform& place = GetTransform();
  ride_->position = ride_->vehicle->ToLocalPoint(place.Position());
  ride_->rotation = Inverse(ride_->vehicle->Rotation()) * place.Rotation();
}

void SyncPlace::GoAlong() {
  if (!ride_->vehicle) return;  // it has gone, and he will say where he is now
  const Vector3 position = ride_->vehicle->ToWorldPoint(ride_->position);
  const Quaternion rotation = ride_->vehicle->Rotation() * ride_->rotation;
  // A result that is not a number is dropped, and the transform keeps its last place.
  if (IsNumber(position) && IsNumber(rotation)) {
    GetTransform().SetPositionAndRotation(position, rotation);
  }
}

bool SyncPlace::ShouldShift() const {
  using enum FloatingOriginMode;
  if (sync_.HasParentWithQuellinSync()) return false;  // goes with it
  if (GetTransform().Parent()) {
    return sync_.floatingOriginParentedMode == DontMoveWithFloatingOrigin;
  }
  const auto* position = sync_.FindBinding<bindings::PositionBinding>();
  // A place that comes from others, and is not being predicted here, shifts whatever the object's
  // own mode says.
  const bool isMovedByOthers =
      !sync_.HasStateAuthority() && !(position && position->IsCurrentlyPredicted());
  return isMovedByOthers || sync_.floatingOriginMode == DontMoveWithFloatingOrigin;
}

// Samples and present place must move by the same delta, or interpolation would run between the
// old origin and the new one. With a delta of 1000 along x, a place at 1005 becomes 5; the
// subtraction is done in Vector3d and narrowed afterwards.
void SyncPlace::ShiftOrigin(const Vector3d& delta) {
  if (auto* binding = sync_.FindBinding<bindings::PositionBinding>()) {
    binding->ShiftSamples(delta.ToCoreVector3());
  }
  const auto shifted = [&](const Vector3& position) {
    return (Vector3d{position.x, position.y, position.z} - delta).ToCoreVector3();
  };
  // Asks for the body itself and not MovedBody, so that it is shifted in Direct mode too.
  if (engine::Rigidbody* body = sync_.Body()) {
    body->SetPosition(shifted(body->Position()));
  } else {
    GetTransform().SetPosition(shifted(GetTransform().Position()));
  }
  if (sync_.HasStateAuthority() && sync_.Updater()) sync_.Updater()->TryFlushPosition(false);
}

}  // namespace quellin::sync
