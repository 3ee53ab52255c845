#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/animation/AnimationClip.h"
#include "engine/animation/StateBehaviour.h"
#include "engine/scene/SceneReader.h"

namespace engine {

/// Something that must hold of a parameter. Written as "Speed > 0.1", "ActionID = 3", "Jump" or
/// "!IsGrounded"; also with < and !=.
struct AnimatorCondition {
  enum class Test { On, Off, More, Less, Equal, Different };

  std::string text;
  NameHash parameter;
  Test test = Test::On;
  double value = 0;

  AnimatorCondition() = default;
  /// Throws std::invalid_argument for a text of another form.
  AnimatorCondition(std::string text);
  AnimatorCondition(const char* text) : AnimatorCondition(std::string(text)) {}

  bool Holds(double of) const;
};

/// The way to another state, taken when all its conditions hold. The triggers among them are used
/// up.
struct AnimatorTransition {
  std::string to;
  std::vector<AnimatorCondition> when;
  float seconds = 0.1f;  // in which one state blends into the other
  /// Not before this time of the state, in its lengths. Below 1, a state that loops can go each
  /// time it passes there.
  std::optional<float> exitTime;
};
BOOST_DESCRIBE_STRUCT(AnimatorTransition, (), (to, when, seconds, exitTime))

/// One of several clips that a state blends: it is all there is where the parameters have this
/// value, and fades towards where others are.
struct BlendedClip {
  Ref<AnimationClip> clip;
  Vector2 at;
};
BOOST_DESCRIBE_STRUCT(BlendedClip, (), (clip, at))

/// Makes the behaviours of a state from {"type": "Behaviour", ...}.
struct StateBehaviourMaker {
  std::shared_ptr<StateBehaviour> original;

  std::unique_ptr<StateBehaviour, Expiring> Make() const;
};

struct AnimatorState {
  std::string name;
  std::string tag;
  float speed = 1;
  Ref<AnimationClip> clip;
  /// In place of one clip: several, chosen by one or two float parameters.
  std::vector<BlendedClip> blend;
  std::vector<std::string> blendBy;
  std::vector<AnimatorTransition> transitions;  // the first whose conditions hold is taken
  std::vector<StateBehaviourMaker> behaviours;
};
BOOST_DESCRIBE_STRUCT(AnimatorState, (),
                      (name, tag, speed, clip, blend, blendBy, transitions, behaviours))

/// Plays one state at a time, beginning with the first. A layer covers those before it in what its
/// clips move.
struct AnimatorLayer {
  std::string name = "Base Layer";
  float weight = 1;
  bool inverseKinematics = false;           // whether Animator::OnInverseKinematics comes for it
  std::vector<AnimatorTransition> fromAny;  // from every other state; looked at first
  std::vector<AnimatorState> states;
};
BOOST_DESCRIBE_STRUCT(AnimatorLayer, (), (name, weight, inverseKinematics, fromAny, states))

/// What an animator plays, and when. A parameter that is not declared here is no mistake: setting
/// it does nothing, and it reads as 0.
class AnimatorController : public Asset {
 public:
  std::map<std::string, float> floats;
  std::map<std::string, int> integers;
  std::map<std::string, bool> bools;
  std::vector<std::string> triggers;
  std::vector<AnimatorLayer> layers;
};
BOOST_DESCRIBE_STRUCT(AnimatorController, (), (floats, integers, bools, triggers, layers))

template <>
struct JsonForm<AnimatorCondition> {
  static bool Read(JsonReader& reader, const Json& json, AnimatorCondition& condition);
  static Json Write(const AnimatorCondition& condition) { return condition.text; }
};

/// Sees to it that transitions lead somewhere.
template <>
struct JsonForm<AnimatorLayer> {
  static bool Read(JsonReader& reader, const Json& json, AnimatorLayer& layer);
  static Json Write(const AnimatorLayer& layer) { return WriteFields(JsonFields(layer)); }
};

template <>
struct JsonForm<StateBehaviourMaker> {
  static bool Read(JsonReader& reader, const Json& json, StateBehaviourMaker& maker);
  static Json Write(const StateBehaviourMaker& maker);
};

}  // namespace engine
