#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/json/MathForms.h"
#include "engine/scene/Asset.h"

namespace engine {

class SceneObject;

/// How one object moves: rising times in seconds and, for what of it moves, as many values. Between
/// them it goes evenly.
struct AnimationTrack {
  std::string path;  // below the animated object: "Stem/Leaf"; empty for the object itself
  std::vector<float> times;
  std::vector<Vector3> position;
  std::vector<Quaternion> rotation;
  std::vector<Vector3> scale;
};
BOOST_DESCRIBE_STRUCT(AnimationTrack, (), (path, times, position, rotation, scale))

/// At a time of the clip, an operation of the animated object's components is called by name.
struct ClipEvent {
  float time = 0;
  std::string call;
  Json with;                     // a flag, number or text for it
  Actor writer = Acting::Now();  // for whom it calls, whoever plays the clip
};
BOOST_DESCRIBE_STRUCT(ClipEvent, (), (time, call, with))

/// A way and a turn, in the axes of where it began.
struct Motion {
  Vector3 position;
  Quaternion rotation = Quaternion::identity;
};

/// A movement of an object and what is below it. Its times are given in lengths of the clip: 2.5 is
/// the middle of the third round of one that loops.
class AnimationClip : public Asset {
 public:
  float length = 1;  // seconds
  bool loop = false;

  /// The tracks name the bones of a body as Skeleton::Bone() does, and turn and shift them from
  /// where they are at rest, in the body's axes. Such a clip fits bodies of any make.
  bool human = false;
  std::vector<AnimationTrack> tracks;

  /// How the body as a whole travels: position and rotation only.
  AnimationTrack motion;
  /// What the animator's float parameters follow while this plays, over seconds.
  std::map<std::string, AnimationCurve> parameters;
  std::vector<ClipEvent> events;

  float Seconds() const { return length > 0 ? length : 1; }
  /// The second of the clip that such a time shows.
  float SecondAt(double time) const;

  /// How far the body travels from one time to a later one.
  Motion MotionBetween(double from, double to) const;
  /// Calls what the events ask for, from one time up to, but not at, a later one.
  void SendEvents(SceneObject& object, double from, double to) const;
};
BOOST_DESCRIBE_STRUCT(AnimationClip, (), (length, loop, human, tracks, motion, parameters, events))

/// A place between two of a track's times.
class KeySpot {
 public:
  KeySpot(const std::vector<float>& times, float second);

  /// None if the track has no such values. A rotation may be a little shorter than 1.
  template <class T>
  std::optional<T> In(const std::vector<T>& values) const {
    if (values.empty()) return std::nullopt;
    const std::size_t last = values.size() - 1;
    return Between(values[std::min(from_, last)], values[std::min(to_, last)]);
  }

 private:
  Vector3 Between(const Vector3& a, const Vector3& b) const { return a + (b - a) * share_; }
  Quaternion Between(const Quaternion& a, const Quaternion& b) const {
    const float x = 1 - share_, y = Dot(a, b) < 0 ? -share_ : share_;
    return {a.x * x + b.x * y, a.y * x + b.y * y, a.z * x + b.z * y, a.w * x + b.w * y};
  }

  std::size_t from_ = 0;
  std::size_t to_ = 0;
  float share_ = 0;
};

}  // namespace engine
