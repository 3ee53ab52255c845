/*
 * Packs the poses of a hand's joints into octets on the sending side and blends them into the
 * driver's poses on the receiving side. A message holds a flag for whether the sender's animator
 * runs, a count, then six octets for each joint that Joints() yields, so the order of that list is
 * part of the format. On arrival SetTracked first passes the bones between animator and driver,
 * and poses are read only while tracking is on. EachFrameLate then applies them to the model.
 */
#include "rooms/RPMHandDriverNetSync.h"

#include <algorithm>
#include <cmath>

#include "avatar/JointRange.h"
#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "rooms/Octets.h"

namespace zevrin::rooms {

using avatar::RpmHandDriver, avatar::JointRange, avatar::kJointDegrees, avatar::kJointMetres;
using engine::Format, engine::LogInfo;
using engine::Vector3;

namespace {

void Write(Bytes& data, const JointRange& range, const Vector3& value) {
  WriteAll(data, range.Pack(value.x), range.Pack(value.y), range.Pack(value.z));
}

// The axes come in the order in which Write puts them. If the data ends early, value is left
// alone.
bool Read(OctetReader& reader, const JointRange& range, Vector3& value) {
  std::uint8_t x, y, z;
  if (!reader.Read(x) || !reader.Read(y) || !reader.Read(z)) return false;
  value = {range.Unpack(x), range.Unpack(y), range.Unpack(z)};
  return true;
}

/// Knuckles lie farther from the wrist than an octet can say, and arrive at the end of its range.
/// There the model's own place is nearer the truth.
Vector3 OrAsModel(const Vector3& arrived, const Vector3& own) {
  const auto choose = [](float value, float ownValue) {
    constexpr float kStep = 1e-4f;  // metres, less than an octet's
    const float end = std::clamp(ownValue, kJointMetres.min, kJointMetres.max);
    // The model's own value wins only if it lies outside the range and the arrived one sits at
    // that end. If the range ended at 0.1, an own 0.12 would replace an arrived 0.1, while an
    // arrived 0.05 would stay.
    return end != ownValue && std::abs(value - end) < kStep ? ownValue : value;
  };
  return {choose(arrived.x, own.x), choose(arrived.y, own.y), choose(arrived.z, own.z)};
}

}  // namespace

void RPMHandDriverNetSync::SetHandDriver(engine::Ref<RpmHandDriver> driver) {
  LogInfo("[RPMHandDriverNetSync] SetHandDriver " + (driver ? driver->Describe() : "null"));
  handDriver = driver;
  SetEnabled(true);
}

std::vector<RPMHandDriverNetSync::Joint> RPMHandDriverNetSync::Joints() {
  std::vector<Joint> joints;
  const auto& references = handDriver->jointTransformReferences;
  for (std::size_t i = 0; i < references.size(); ++i) {
    if (!references[i].bone) {
      engine::LogWarning(
          Format("[RPMHandDriverNetSync] jointTransform is null for {0}", references[i].joint),
          this);
    } else if (i < handDriver->JointLocalPoses.size()) {
      // Points into the driver's own list, so that OnDeserialize can change the poses in place.
      // Not to be kept once that list changes its size.
      joints.push_back({&handDriver->JointLocalPoses[i], references[i].atRest.position});
    }
  }
  return joints;
}

void RPMHandDriverNetSync::OnSerialize(Bytes& data) {
  data.clear();
  if (!handDriver) {
    engine::LogError("[RPMHandDriverNetSync] handDriver is null", this);
    return SetEnabled(false);
  }
  const auto* animator = handDriver->animator();
  if (!animator) return;
  const auto count = static_cast<std::int32_t>(handDriver->jointTransformReferences.size());
  // The count includes references without a bone, for which no octets follow.
  WriteAll(data, std::uint8_t{animator->IsEnabled()}, count);
  for (const auto& [pose, place] : Joints()) {
    Write(data, kJointDegrees, engine::EulerAngles(pose->rotation));
    Write(data, kJointMetres, pose->position);
  }
}

void RPMHandDriverNetSync::OnDeserialize(const Bytes& data) {
  OctetReader reader(data);
  std::uint8_t isAnimated;
  std::int32_t count;  // of the sender's joints, some of which may be missing here
  if (!handDriver || !reader.Read(isAnimated)) return;
  SetTracked(isAnimated != 1);
  if (!reader.Read(count) || !handTrackingEnabled_) return;
  for (const auto& [pose, place] : Joints()) {
    Vector3 angles, position;
    if (!Read(reader, kJointDegrees, angles) || !Read(reader, kJointMetres, position)) return;
    // Each message goes half of the way, which softens the steps: from 0 towards 0.08 it reaches
    // 0.04, then 0.06.
    pose->position = engine::Lerp(pose->position, OrAsModel(position, place), 0.5f);
    pose->rotation = engine::Lerp(pose->rotation, engine::Quaternion::Euler(angles), 0.5f);
  }
}

void RPMHandDriverNetSync::SetTracked(bool isTracked) {
  auto* animator = handDriver->animator();
  // The animator is to run when the hand is not tracked, so equal values mean that a switch is
  // due. Further messages with the same flag end here.
  if (!animator || animator->IsEnabled() != isTracked) return;
  handTrackingEnabled_ = isTracked;
  if (isTracked) {
    LogInfo("[RPMHandDriverNetSync] Hand tracking ENABLED for " + handDriver->Describe());
    handDriver->OnEnableOverride();
  } else {
    LogInfo("[RPMHandDriverNetSync] Hand tracking disabled for " + handDriver->Describe());
    handDriver->OnDisableOverride();
    handDriver->ApplyPoses();  // lets go of the bones before the animator takes them
  }
  animator->SetEnabled(!isTracked);
}

void RPMHandDriverNetSync::EachFrameLate() {
  if (handTrackingEnabled_ && handDriver) handDriver->ApplyPoses();
}

}  // namespace zevrin::rooms
