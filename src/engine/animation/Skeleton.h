#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/animation/AnimationClip.h"
#include "engine/scene/Transform.h"

namespace engine {

/// The objects that clips move: what lies below an animated object, with its pose at rest. Clips
/// are blended in layers; what no clip moves in a frame is at rest.
class Skeleton {
 public:
  /// Takes what lies below the object now, in its present pose, for the skeleton at rest. The
  /// former one is put back to rest first.
  void Bind(Transform& root);

  /// An object by the name that a human body's bones go by ("LeftUpperArm", "RightIndexDistal"),
  /// by what modelling tools often call it ("LeftArm", "RightHandIndex3"), or else by its own name.
  /// None if there is none.
  Transform* Bone(std::string_view name) const;
  /// Whether it is a human body: it has hips.
  bool IsHuman() const { return Bone("Hips") != nullptr; }

  /// Clips and bones that will be moved, so that their rest is known before anything moves.
  void Prepare(const AnimationClip& clip);
  void Prepare(std::string_view bone);

  /// A pose is made of layers, one pose at a time. Each covers those before as far as its clips'
  /// weights go.
  void BeginPose();
  void Add(const AnimationClip& clip, float second, float weight);
  void EndLayer(float weight = 1);
  void ApplyPose();

 private:
  struct Pose {
    Vector3 position;
    Quaternion rotation = Quaternion::identity;
    Vector3 scale = Vector3::one;
  };
  struct Joint {
    Ref<Transform> transform;
    Pose rest;
    // From the body's axes to those of the parent, and from those of the bone to the body's.
    Quaternion toParent;
    Quaternion toBody;
    bool moves = false, turns = false, grows = false;
  };
  // The weighted sum of a layer's clips.
  struct Blend {
    Vector3 position;
    Quaternion rotation;
    Vector3 scale;
    float positionWeight = 0;
    float rotationWeight = 0;
    float scaleWeight = 0;
  };

  void StretchArms();
  Quaternion Stretched(const Transform& bone) const;
  Transform* Find(std::string_view path) const;
  int JointOf(Transform* transform);

  Ref<Transform> root_;
  std::unordered_map<std::string, Ref<Transform>> byName_;
  // Local rotations while a human body's arms point to the sides: many models rest with theirs
  // hanging, and clips can't know that.
  std::unordered_map<ObjectId, Quaternion> stretched_;
  // Human clips are made for the first body: a bigger one sits down farther.
  float firstHeight_ = 0;  // of its hips
  float size_ = 1;         // of this one, beside it
  std::vector<Joint> joints_;
  std::unordered_map<ObjectId, std::vector<int>> tracks_;  // which joint each track of a clip moves

  // Of the one pose that is being made. All skeletons share them, so they are at hand in the cache.
  static std::vector<Pose> pose_;
  static std::vector<Blend> blend_;
};

}  // namespace engine
