#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "engine/animation/AnimatorParameters.h"

namespace engine {

/// A clip that is playing, and what it has played in this frame.
struct PlayingClip {
  const AnimationClip* clip;
  double from;  // in lengths of the clip
  double to;
  float weight;
  bool leads;  // of the clips that its state blends, it counts most
};

/// Plays one layer of a controller for an animator: which state it is in, how far, and where it
/// goes next. Callbacks of the states come from Step() alone.
class StateMachine {
 public:
  StateMachine(Animator& animator, const AnimatorLayer& layer, int index);

  const AnimatorLayer& Layer() const { return layer_; }

  /// Goes to a state at once. Without a time it begins, unless it is playing already. Answers
  /// whether the layer has the state.
  bool Play(NameHash state, std::optional<float> time);

  AnimatorStateInfo Current() const { return InfoOf(current_); }
  AnimatorStateInfo Next() const { return InfoOf(next_); }
  bool IsInTransition() const { return next_.state != kNone; }

  void Step(AnimatorParameters& parameters, float seconds);

  /// Adds what plays now.
  void AddClips(std::vector<PlayingClip>& clips) const;

  using Callback = void (StateBehaviour::*)(Animator&, const AnimatorStateInfo&, int);
  /// Calls the behaviours of the states that play.
  void Tell(Callback callback);

 private:
  static constexpr int kNone = -1;

  struct Playing {
    int state = kNone;
    double from = 0;
    double to = 0;
    bool told = false;             // its behaviours know that it was entered
    std::vector<float> weights{};  // of the clips that it blends
  };

  AnimatorStateInfo InfoOf(const Playing& playing) const;
  float LengthOf(const Playing& playing) const;
  bool Loops(const Playing& playing) const;
  void Weigh(Playing& playing, const AnimatorParameters& parameters) const;
  void Advance(Playing& playing, const AnimatorParameters& parameters, float seconds) const;
  void AddClips(const Playing& playing, float weight, std::vector<PlayingClip>& clips) const;

  void Leave(const Playing& playing);
  void TellChanges();
  void Tell(const Playing& playing, Callback callback);

  const AnimatorTransition* FindTransition(const AnimatorParameters& parameters) const;
  bool HasReached(float exitTime) const;
  void Start(const AnimatorTransition& transition, const AnimatorParameters& parameters);
  void FinishTransition();

  Animator& animator_;
  const AnimatorLayer& layer_;
  int index_;
  std::vector<AnimatorStateInfo> infos_;
  std::vector<std::vector<std::unique_ptr<StateBehaviour, Expiring>>> behaviours_;

  Playing current_;
  Playing next_;
  float passed_ = 0;  // of the transition, in seconds
  float lasts_ = 0;
  std::vector<Playing> left_;  // whose behaviours don't know yet
};

}  // namespace engine
