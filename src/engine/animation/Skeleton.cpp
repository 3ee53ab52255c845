#include "engine/animation/Skeleton.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

constexpr int kNowhere = -1;

// What modelling tools call bones, but for "Left" and "Right".
std::string OtherName(std::string_view name) {
  static const std::unordered_map<std::string_view, std::string_view> kOthers = {
      {"Chest", "Spine1"},   {"UpperChest", "Spine2"}, {"UpperArm", "Arm"}, {"LowerArm", "ForeArm"},
      {"UpperLeg", "UpLeg"}, {"LowerLeg", "Leg"},      {"Toes", "ToeBase"}};
  static constexpr std::string_view kParts[] = {"Proximal", "Intermediate", "Distal"};

  const std::string_view side = name.starts_with("Left")    ? "Left"
                                : name.starts_with("Right") ? "Right"
                                                            : "";
  const auto bone = name.substr(side.size());
  if (const auto other = kOthers.find(bone); other != kOthers.end()) {
    return std::string(side) + std::string(other->second);
  }
  for (int i = 0; i < 3; ++i) {
    if (!bone.ends_with(kParts[i])) continue;
    const auto finger = bone.substr(0, bone.size() - kParts[i].size());
    return std::string(side) + "Hand" + std::string(finger == "Little" ? "Pinky" : finger) +
           std::to_string(i + 1);
  }
  return {};
}

void AddRotation(Quaternion& sum, const Quaternion& rotation, float weight) {
  const float signedWeight = Dot(sum, rotation) < 0 ? -weight : weight;
  sum = {sum.x + rotation.x * signedWeight, sum.y + rotation.y * signedWeight,
         sum.z + rotation.z * signedWeight, sum.w + rotation.w * signedWeight};
}

/// Above the body's feet, in the units of what the hips hang on.
float HeightOf(const Transform& hips, const Transform& body) {
  const Vector3 height{0, body.ToLocalPoint(hips.Position()).y, 0};
  return Length(hips.Parent()->ToLocalVector(body.ToWorldVector(height)));
}

}  // namespace

std::vector<Skeleton::Pose> Skeleton::pose_;
std::vector<Skeleton::Blend> Skeleton::blend_;

void Skeleton::Bind(Transform& root) {
  BeginPose();
  ApplyPose();
  root_ = &root;
  byName_.clear();
  joints_.clear();
  tracks_.clear();
  const auto enter = [this](const auto& enter, const Transform& above) -> void {
    for (Transform* child : above.Children()) {
      byName_.try_emplace(child->Owner().name, child);
      enter(enter, *child);
    }
  };
  enter(enter, root);
  StretchArms();
  const Transform* hips = Bone("Hips");
  const float height = hips ? HeightOf(*hips, root) : 0;
  if (firstHeight_ == 0) firstHeight_ = height;
  size_ = height > 0 ? height / firstHeight_ : 1;
}

void Skeleton::StretchArms() {
  stretched_.clear();
  for (const std::string side : {"Left", "Right"}) {
    Transform* arm[] = {Bone(side + "UpperArm"), Bone(side + "LowerArm"), Bone(side + "Hand")};
    if (!arm[0] || !arm[1] || !arm[2]) continue;
    const Vector3 aside = root_->Rotation() * (side == "Left" ? -Vector3::right : Vector3::right);
    const Quaternion atRest[] = {arm[0]->LocalRotation(), arm[1]->LocalRotation()};
    for (int i = 0; i < 2; ++i) {
      // By turns alone, as clips move it: a mirrored model's arms point to the other side.
      const Vector3 way = arm[i]->Rotation() * arm[i]->ToLocalPoint(arm[i + 1]->Position());
      arm[i]->SetRotation(Quaternion::FromTo(way, aside) * arm[i]->Rotation());
      stretched_[arm[i]->Id()] = arm[i]->LocalRotation();
    }
    for (int i = 0; i < 2; ++i) arm[i]->SetLocalRotation(atRest[i]);
  }
}

Quaternion Skeleton::Stretched(const Transform& bone) const {
  const auto known = stretched_.find(bone.Id());
  return known != stretched_.end() ? known->second : bone.LocalRotation();
}

Transform* Skeleton::Bone(std::string_view name) const {
  auto found = byName_.find(std::string(name));
  if (found == byName_.end()) found = byName_.find(OtherName(name));
  return found == byName_.end() ? nullptr : found->second.Get();
}

// Models of one kind may nest their bones differently.
Transform* Skeleton::Find(std::string_view path) const {
  if (path.empty()) return root_.Get();
  if (Transform* found = root_->Find(path)) return found;
  return Bone(path.substr(path.rfind('/') + 1));
}

int Skeleton::JointOf(Transform* transform) {
  if (!transform) return kNowhere;
  const auto known = std::ranges::find(joints_, transform,
                                       [](const Joint& joint) { return joint.transform.Get(); });
  if (known != joints_.end()) return static_cast<int>(known - joints_.begin());

  Quaternion toParent = Quaternion::identity;
  for (const Transform* at = transform->Parent(); at && at != root_.Get(); at = at->Parent()) {
    toParent = toParent * Inverse(Stretched(*at));
  }
  joints_.push_back(
      {transform,
       {transform->LocalPosition(), transform->LocalRotation(), transform->LocalScale()},
       toParent,
       Inverse(toParent) * Stretched(*transform)});
  return static_cast<int>(joints_.size()) - 1;
}

void Skeleton::Prepare(const AnimationClip& clip) {
  const auto [entry, isNew] = tracks_.try_emplace(clip.Id());
  if (!isNew) return;
  for (const auto& track : clip.tracks) {
    const int index = JointOf(Find(track.path));
    entry->second.push_back(index);
    if (index == kNowhere) {
      if (!clip.human) {
        LogWarning(clip.name + ".json: there is no object \"" + track.path + "\" below " +
                   root_->Owner().name);
      }
      continue;
    }
    joints_[index].moves |= !track.position.empty();
    joints_[index].turns |= !track.rotation.empty();
    joints_[index].grows |= !track.scale.empty();
  }
}

void Skeleton::Prepare(std::string_view bone) {
  const int index = JointOf(Bone(bone));
  if (index != kNowhere) joints_[index].turns = true;
}

void Skeleton::BeginPose() {
  pose_.clear();
  for (const auto& joint : joints_) pose_.push_back(joint.rest);
  blend_.assign(joints_.size(), {});
}

void Skeleton::Add(const AnimationClip& clip, float second, float weight) {
  const auto joints = tracks_.find(clip.Id());
  if (joints == tracks_.end()) return;
  for (std::size_t i = 0; i < joints->second.size(); ++i) {
    const int index = joints->second[i];
    if (index == kNowhere) continue;
    const auto& track = clip.tracks[i];
    const auto& joint = joints_[index];
    auto& blend = blend_[index];
    const KeySpot spot(track.times, second);
    if (auto position = spot.In(track.position)) {
      if (clip.human) position = joint.rest.position + joint.toParent * *position * size_;
      blend.position += *position * weight;
      blend.positionWeight += weight;
    }
    if (auto rotation = spot.In(track.rotation)) {
      if (clip.human) rotation = joint.toParent * *rotation * joint.toBody;
      AddRotation(blend.rotation, *rotation, weight);
      blend.rotationWeight += weight;
    }
    if (const auto scale = spot.In(track.scale)) {
      blend.scale += *scale * weight;
      blend.scaleWeight += weight;
    }
  }
}

void Skeleton::EndLayer(float weight) {
  for (std::size_t i = 0; i < pose_.size(); ++i) {
    auto& pose = pose_[i];
    auto& blend = blend_[i];
    if (blend.positionWeight > 0) {
      pose.position =
          Lerp(pose.position, blend.position / blend.positionWeight, blend.positionWeight * weight);
    }
    if (blend.rotationWeight * weight >= 1) {
      pose.rotation = blend.rotation;
    } else if (blend.rotationWeight > 0) {
      pose.rotation =
          Lerp(pose.rotation, Normalized(blend.rotation), blend.rotationWeight * weight);
    }
    if (blend.scaleWeight > 0) {
      pose.scale = Lerp(pose.scale, blend.scale / blend.scaleWeight, blend.scaleWeight * weight);
    }
    blend = {};
  }
}

void Skeleton::ApplyPose() {
  for (std::size_t i = 0; i < joints_.size(); ++i) {
    const auto& joint = joints_[i];
    Transform* transform = joint.transform.Get();
    if (!transform) continue;
    if (joint.moves) transform->SetLocalPosition(pose_[i].position);
    if (joint.turns) transform->SetLocalRotation(pose_[i].rotation);
    if (joint.grows) transform->SetLocalScale(pose_[i].scale);
  }
}

}  // namespace engine
