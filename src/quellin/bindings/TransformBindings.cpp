/*
 * Binds the position, rotation and scale of a networked object through the object's own getters
 * and setters, and those of a child through its Transform. When the frame of reference changes,
 * the stored samples and the last interpolated value are converted together, and the smoothing
 * velocity too unless the origin merely shifts.
 */
#include "quellin/bindings/TransformBindings.h"

#include "engine/scene/Transform.h"

namespace quellin::bindings {
namespace {

using engine::Matrix4x4, engine::Quaternion, engine::Transform, engine::Vector3;

using Object = INetworkedObject;

// The getter and setter are template arguments, so the lambdas capture nothing and convert to the
// plain function pointers of MemberAccess. The null at the end means that nobody is told of
// changes.
template <auto Get, auto Set>
constexpr auto AccessToObject() {
  using T = std::invoke_result_t<decltype(Get), const Object&>;
  return MemberAccess<T>{
      [](const Binding& binding, T& value) { value = (binding.QuellinSync().*Get)(); },
      [](const Binding& binding, const T& value) { (binding.QuellinSync().*Set)(value); }, nullptr};
}

template <class Bound, SchemaType Type>
Descriptor DescribeObject(std::string_view name) {
  return {name,
          Type,
          {},
          FindComponent<Transform>,
          [](const BindingParts& parts) -> std::unique_ptr<Binding> {
            return std::make_unique<Bound>(parts);
          }};
}

/// Moves everything that the interpolator keeps into another frame of reference.
template <class T, class Move>
void MoveSamples(interpolation::BindingInterpolator<T>& interpolator, bool newestToo, Move move) {
  auto& buffer = interpolator.buffer;
  // Without the newest sample an empty buffer gives -1, and the loop does nothing.
  const int count = buffer.Count() - (newestToo ? 0 : 1);
  for (int i = 0; i < count; ++i) buffer[i].value = move(buffer[i].value);

  if (buffer.virtualSamples) {
    auto& [first, second] = *buffer.virtualSamples;
    // A second virtual sample at or past a newest sample that was left alone can't simply be
    // moved. The interpolator works its value out again, which has to come after the loop above so
    // that it finds the buffer converted.
    const bool leadsToNewest =
        !newestToo && buffer.Count() > 0 && second.time >= buffer.Last()->time;
    first.value = move(first.value);
    second.value =
        leadsToNewest ? interpolator.GetSecondVirtualSampleValue(second.time) : move(second.value);
  }
  auto& last = interpolator.lastInterpolatedValue;
  if (last) last = move(*last);
}

template <class T, class Move>
void MoveVelocity(interpolation::BindingInterpolator<T>& interpolator, Move move) {
  interpolator.smoothing.SetCurrentVelocity(move(interpolator.smoothing.CurrentVelocity()));
}

Vector3 Multiply(const Vector3& a, const Vector3& b) {
  return {a.x * b.x, a.y * b.y, a.z * b.z};
}

}  // namespace

PositionBinding::PositionBinding(const BindingParts& parts)
    : ValueBinding(parts,
                   AccessToObject<&Object::GetQuellinPosition, &Object::SetQuellinPosition>()) {}

Vector3 PositionBinding::FromSender(const Vector3& value,
                                    const Vector3& floatingOriginDelta) const {
  // Below a synced parent the origin doesn't matter. Otherwise an x of 5 with a delta of 100
  // becomes 105.
  return QuellinSync().HasParentWithQuellinSync() ? value : value + floatingOriginDelta;
}

// The opposite sign to FromSender: once the origin has moved by 100, what was at 105 is at 5.
// Velocity doesn't depend on the origin, so it stays.
void PositionBinding::ShiftSamples(const Vector3& delta) {
  MoveSamples(interpolator, true, [&](const Vector3& value) { return value - delta; });
}

void PositionBinding::TransformSamples(const Matrix4x4& transform, bool newestToo) {
  MoveSamples(interpolator, newestToo,
              [&](const Vector3& value) { return TransformPoint(transform, value); });
  // A velocity is a direction with a length, so it must not pick up the translation that points
  // get.
  MoveVelocity(interpolator,
               [&](const Vector3& velocity) { return TransformVector(transform, velocity); });
}

RotationBinding::RotationBinding(const BindingParts& parts)
    : ValueBinding(parts,
                   AccessToObject<&Object::GetQuellinRotation, &Object::SetQuellinRotation>()) {}

void RotationBinding::RotateSamples(const Quaternion& delta, bool newestToo) {
  // The order counts, as quaternion products don't commute: the delta goes on the left.
  const auto rotate = [&](const Quaternion& value) { return delta * value; };
  MoveSamples(interpolator, newestToo, rotate);
  MoveVelocity(interpolator, rotate);
}

ScaleBinding::ScaleBinding(const BindingParts& parts)
    : ValueBinding(
          parts, AccessToObject<&Object::GetQuellinLocalScale, &Object::SetQuellinLocalScale>()) {}

void ScaleBinding::ScaleSamples(const Vector3& factor, bool newestToo) {
  // Works axis by axis: a factor of (2, 1, 1) takes (3, 3, 3) to (6, 3, 3). There is no offset, so
  // the velocity can use the same function.
  const auto scale = [&](const Vector3& value) { return Multiply(value, factor); };
  MoveSamples(interpolator, newestToo, scale);
  MoveVelocity(interpolator, scale);
}

Descriptor Position() {
  return DescribeObject<PositionBinding, SchemaType::Vector3>("position");
}
Descriptor Rotation() {
  return DescribeObject<RotationBinding, SchemaType::Quaternion>("rotation");
}
Descriptor Scale() {
  return DescribeObject<ScaleBinding, SchemaType::Vector3>("scale");
}
Descriptor DeepPosition() {
  return Property<&Transform::LocalPosition, &Transform::SetLocalPosition>("position");
}
Descriptor DeepRotation() {
  return Property<&Transform::LocalRotation, &Transform::SetLocalRotation>("rotation");
}
Descriptor DeepScale() {
  return Property<&Transform::LocalScale, &Transform::SetLocalScale>("scale");
}

}  // namespace quellin::bindings
