#include "rooms/RPMHandDriverNetSync.h"

#include "engine/core/Console.h"
#include "engine/math/Scalar.h"
#include "engine/text/Format.h"
#include "rooms/Octets.h"

namespace zevrin::rooms {

using avatar::RpmHandDriver;
using engine::Format, engine::LogInfo;
using engine::Vector3;

namespace {

/// What an octet can say.
struct Range {
  float min, max;

  std::uint8_t Pack(float value) const {
    return engine::ToInteger<std::uint8_t>(engine::Clamp01((value - min) / (max - min)) * 255);
  }
  float Unpack(std::uint8_t octet) const {
    return static_cast<float>(octet) / 255 * (max - min) + min;
  }
};
constexpr Range kDegrees{0, 360};
constexpr Range kMetres{-0.05f, 0.05f};

void Write(Bytes& data, const Range& range, const Vector3& value) {
  WriteAll(data, range.Pack(value.x), range.Pack(value.y), range.Pack(value.z));
}

bool Read(OctetReader& reader, const Range& range, Vector3& value) {
  std::uint8_t x, y, z;
  if (!reader.Read(x) || !reader.Read(y) || !reader.Read(z)) return false;
  value = {range.Unpack(x), range.Unpack(y), range.Unpack(z)};
  return true;
}

}  // namespace

void RPMHandDriverNetSync::SetHandDriver(engine::Ref<RpmHandDriver> driver) {
  LogInfo("[RPMHandDriverNetSync] SetHandDriver " + (driver ? driver->Describe() : "null"));
  handDriver = driver;
  SetEnabled(true);
}

/// The poses that replicate, in order: those of joints that the model has.
std::vector<engine::Pose*> RPMHandDriverNetSync::Joints() {
  std::vector<engine::Pose*> joints;
  const auto& references = handDriver->jointTransformReferences;
  for (std::size_t i = 0; i < references.size(); ++i) {
    if (!references[i].bone) {
      engine::LogWarning(
          Format("[RPMHandDriverNetSync] jointTransform is null for {0}", references[i].joint),
          this);
    } else if (i < handDriver->JointLocalPoses.size()) {
      joints.push_back(&handDriver->JointLocalPoses[i]);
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
  WriteAll(data, std::uint8_t{animator->IsEnabled()}, count);
  for (const auto* pose : Joints()) {
    Write(data, kDegrees, engine::EulerAngles(pose->rotation));
    Write(data, kMetres, pose->position);
  }
}

void RPMHandDriverNetSync::OnDeserialize(const Bytes& data) {
  OctetReader reader(data);
  std::uint8_t isAnimated;
  std::int32_t count;  // of the sender's joints, some of which may be missing here
  if (!handDriver || !reader.Read(isAnimated)) return;
  SetTracked(isAnimated != 1);
  if (!reader.Read(count) || !handTrackingEnabled_) return;
  for (auto* pose : Joints()) {
    Vector3 angles, position;
    if (!Read(reader, kDegrees, angles) || !Read(reader, kMetres, position)) return;
    pose->position = engine::Lerp(pose->position, position, 0.5f);
    pose->rotation = engine::Lerp(pose->rotation, engine::Quaternion::Euler(angles), 0.5f);
  }
}

void RPMHandDriverNetSync::SetTracked(bool isTracked) {
  auto* animator = handDriver->animator();
  if (!animator || animator->IsEnabled() != isTracked) return;
  handTrackingEnabled_ = isTracked;
  if (isTracked) {
    LogInfo("[RPMHandDriverNetSync] Hand tracking ENABLED for " + handDriver->Describe());
    handDriver->OnEnableOverride();
  } else {
    LogInfo("[RPMHandDriverNetSync] Hand tracking disabled for " + handDriver->Describe());
    handDriver->OnDisableOverride();
  }
  animator->SetEnabled(!isTracked);
}

void RPMHandDriverNetSync::EachFrameLate() {
  if (handTrackingEnabled_ && handDriver) handDriver->ApplyPoses();
}

}  // namespace zevrin::rooms
