/*
 * Finds points on a path of cubic curves by distance travelled, so that movement along it is even
 * however far apart the knots lie. OnCurves works in the object's own space; Distances adds up
 * short chords between its points, stretched by the object's world scale. Evaluate looks a
 * distance up in that table, goes back to a place on the curves and takes the point into the
 * world. The table is kept until the knots, `closed` or the scale change.
 */
#include "engine/animation/Spline.h"

#include <algorithm>

#include "engine/loop/Clock.h"
#include "engine/scene/Transform.h"

namespace engine {
namespace {

constexpr std::size_t kStepsInCurve = 32;  // by which it is measured

/// In curves.
float PlaceOf(std::size_t step) {
  return static_cast<float>(step) / kStepsInCurve;
}

}  // namespace

std::size_t SplineContainer::Curves() const {
  // `!closed` counts as 1: four knots make three curves, or four if the path is closed.
  return knots.size() < 2 ? 0 : knots.size() - !closed;
}

Vector3 SplineContainer::TangentAt(std::size_t knot) const {
  if (knots[knot].tangent) return *knots[knot].tangent;
  const std::size_t last = knots.size() - 1;
  if (!closed && knot == 0) return (knots[1].position - knots[0].position) / 3;
  if (!closed && knot == last) return (knots[last].position - knots[last - 1].position) / 3;
  // Adding `last` and wrapping steps one knot back without going below zero: of four knots, 0 has
  // 3 before it.
  const Vector3& before = knots[(knot + last) % knots.size()].position;
  return (knots[(knot + 1) % knots.size()].position - before) / 6;
}

SplinePoint SplineContainer::OnCurves(float place) const {
  if (knots.empty()) return {{}, {}, Vector3::up};
  if (Curves() == 0) return {knots[0].position, {}, knots[0].up};
  // The very end belongs to the last curve, at t = 1: place 3 of three curves is curve 2.
  const std::size_t from = std::min(ToInteger<std::size_t>(place), Curves() - 1);
  const std::size_t to = (from + 1) % knots.size();
  const float t = place - static_cast<float>(from), s = 1 - t;
  const Vector3 a = knots[from].position, d = knots[to].position;
  const Vector3 b = a + TangentAt(from), c = d - TangentAt(to);
  // A third of the curve's derivative, which is enough for a direction: Evaluate normalizes it.
  const Vector3 tangent = (b - a) * (s * s) + (c - b) * (2 * s * t) + (d - c) * (t * t);
  return {a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t),
          Same(tangent, Vector3::zero) ? d - a : tangent, Lerp(knots[from].up, knots[to].up, t)};
}

const std::vector<float>& SplineContainer::Distances() const {
  const Vector3 scale = GetTransform().Scale();
  const bool isSame =
      measuredKnots_ == knots && measuredClosed_ == closed && Same(measuredScale_, scale);
  if (isSame && !distances_.empty()) return distances_;
  measuredKnots_ = knots;
  measuredClosed_ = closed;
  measuredScale_ = scale;
  // The entry for the start is there even without curves, so Length can read the last one.
  distances_ = {0};
  Vector3 before = OnCurves(0).position;
  for (std::size_t step = 1; step <= Curves() * kStepsInCurve; ++step) {
    const Vector3 at = OnCurves(PlaceOf(step)).position;
    distances_.push_back(distances_.back() + engine::Length(Scale(at - before, scale)));
    before = at;
  }
  return distances_;
}

float SplineContainer::Length() const {
  return Distances().back();
}

SplinePoint SplineContainer::Evaluate(float share) const {
  const auto& distances = Distances();
  const float distance = std::isnan(share) ? 0 : Clamp01(share) * distances.back();
  const auto next = std::ranges::lower_bound(distances, distance);
  auto step = static_cast<float>(next - distances.begin());
  // Goes back from the entry found by the part of the chord not yet covered. With distances 0, 2,
  // 5 and a wanted 4 it is 2 - 1/3. The entry before is less than the distance, so the divisor
  // isn't zero.
  if (step > 0) step -= (*next - distance) / (*next - next[-1]);

  const SplinePoint own = OnCurves(step / kStepsInCurve);
  const Transform& transform = GetTransform();
  const Vector3 tangent = Normalized(transform.ToWorldVector(own.tangent));
  return {transform.ToWorldPoint(own.position), tangent,
          Normalized(ProjectOnPlane(transform.ToWorldDirection(own.up), tangent))};
}

SplinePoint SplineContainer::AtDistance(float distance) const {
  const float length = Length();
  if (length <= 0) return Evaluate(0);
  // On a closed path of 10 metres, 12 becomes 2. On an open one the share passes 1 and Evaluate
  // clamps it.
  return Evaluate((closed ? Repeat(distance, length) : distance) / length);
}

void DollyCart::SetPathPosition(float position) {
  pathPosition = position;
  if (!path) return;
  const SplinePoint point = path->AtDistance(position);
  GetTransform().SetPositionAndRotation(point.position, point.Rotation());
}

void DollyCart::EachFrame() {
  SetPathPosition(pathPosition + speed * static_cast<float>(Clock::Delta()));
}

}  // namespace engine
