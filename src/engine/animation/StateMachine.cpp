/*
 * Runs one layer frame by frame: it moves the playing states on, begins or ends a transition, and
 * then tells the states' behaviours. `current_` is what plays, `next_` the target of a transition
 * and empty outside of one; their state numbers index the layer's states, `infos_` and
 * `behaviours_` alike. Play changes the state at once but leaves the callbacks to the next Step,
 * by way of `left_` and the `told` flags. AddClips hands out the stretch from `from` to `to` that
 * the last advance covered.
 */
#include "engine/animation/StateMachine.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Guard.h"

namespace engine {

StateMachine::StateMachine(Animator& animator, const AnimatorLayer& layer, int index)
    : animator_(animator), layer_(layer), index_(index) {
  for (const auto& state : layer.states) {
    infos_.push_back({.name = state.name, .path = layer.name + '.' + state.name, .tag = state.tag});
    // Added for states without behaviours too, so that the numbers stay in line with `infos_`.
    auto& behaviours = behaviours_.emplace_back();
    for (const auto& maker : state.behaviours) {
      if (maker.original) behaviours.push_back(maker.Make());
    }
  }
  if (!layer.states.empty()) current_.state = 0;
}

bool StateMachine::Play(NameHash state, std::optional<float> time) {
  const auto found = std::ranges::find_if(
      infos_, [&](const AnimatorStateInfo& info) { return info.IsName(state); });
  if (found == infos_.end()) return false;
  const int wanted = static_cast<int>(found - infos_.begin());
  // During a transition even the current state begins anew, which breaks the transition off.
  if (!time && wanted == current_.state && !IsInTransition()) return true;
  Leave(current_);
  Leave(next_);
  const double start = time.value_or(0);
  // `from` equals `to`, as nothing has been played yet. `told` is false again, so the next Step
  // reports the state as entered, also when it was playing before.
  current_ = {.state = wanted, .from = start, .to = start};
  next_ = {};
  return true;
}

AnimatorStateInfo StateMachine::InfoOf(const Playing& playing) const {
  if (playing.state == kNone) return {};
  AnimatorStateInfo info = infos_[playing.state];
  info.normalizedTime = static_cast<float>(playing.to);
  info.length = LengthOf(playing);
  info.loop = Loops(playing);
  return info;
}

float StateMachine::LengthOf(const Playing& playing) const {
  const auto& state = layer_.states[playing.state];
  // A state without a clip lasts one second, so that its time still runs and exit times can be
  // reached.
  if (state.blend.empty()) return state.clip ? state.clip->Seconds() : 1;
  float length = 0;
  for (std::size_t i = 0; i < playing.weights.size(); ++i) {
    const auto& clip = state.blend[i].clip;
    // The mean by weight: a quarter of a 1 second clip and three quarters of a 2 second one last
    // 1.75 seconds.
    length += playing.weights[i] * (clip ? clip->Seconds() : 1);
  }
  // After Play a blend has no weights until it advances, and the sum is 0. Advance divides by the
  // result, so it must not be zero.
  return length > 0 ? length : 1;
}

bool StateMachine::Loops(const Playing& playing) const {
  const auto& state = layer_.states[playing.state];
  const auto& clip = state.blend.empty() ? state.clip : state.blend.front().clip;
  return clip && clip->loop;
}

// Each clip loses weight on the way to every other; the nearest of the others decides.
void StateMachine::Weigh(Playing& playing, const AnimatorParameters& parameters) const {
  const auto& state = layer_.states[playing.state];
  const auto value = [&](std::size_t i) {
    return i < state.blendBy.size() ? static_cast<float>(parameters.Get(state.blendBy[i])) : 0;
  };
  // A missing parameter counts as 0, so a blend by one parameter works along x alone.
  const Vector2 here{value(0), value(1)};
  playing.weights.clear();
  float sum = 0;
  for (const auto& clip : state.blend) {
    float weight = 1;
    for (const auto& other : state.blend) {
      const Vector2 way = other.at - clip.at;
      // Skips the clip itself and others at the same point, for which the division below would be
      // by zero.
      if (way == Vector2::zero) continue;
      // With clips at 0 and 1 and the parameter at 0.25, the first gets 1 - 0.25 = 0.75 and the
      // second 1 - 0.75 = 0.25.
      weight = std::min(weight, Clamp01(1 - Dot(here - clip.at, way) / Dot(way, way)));
    }
    playing.weights.push_back(weight);
    sum += weight;
  }
  for (float& weight : playing.weights) weight /= sum;
}

void StateMachine::Advance(Playing& playing, const AnimatorParameters& parameters,
                           float seconds) const {
  const auto& state = layer_.states[playing.state];
  // Comes before LengthOf, which needs the weights of this frame.
  if (!state.blend.empty()) Weigh(playing, parameters);
  playing.from = playing.to;
  playing.to += seconds * state.speed / LengthOf(playing);
}

void StateMachine::Step(AnimatorParameters& parameters, float seconds) {
  if (current_.state == kNone) return;
  // Before TellChanges sets `told` for new states, so their first EachFrame comes one Step after
  // WhenEntered.
  if (current_.told) Tell(current_, &StateBehaviour::EachFrame);
  if (next_.told) Tell(next_, &StateBehaviour::EachFrame);

  Advance(current_, parameters, seconds);
  // While a transition runs no other is looked for; only Play can break it off.
  if (IsInTransition()) {
    Advance(next_, parameters, seconds);
    passed_ += seconds;
    if (passed_ >= lasts_) FinishTransition();
  } else if (const auto* transition = FindTransition(parameters)) {
    parameters.UseUpTriggers(transition->when);
    Start(*transition, parameters);
  }
  TellChanges();
}

const AnimatorTransition* StateMachine::FindTransition(const AnimatorParameters& parameters) const {
  const auto& state = layer_.states[current_.state];
  const auto isDue = [&](const AnimatorTransition& transition) {
    if (transition.exitTime && !HasReached(*transition.exitTime)) return false;
    return parameters.Hold(transition.when);
  };
  for (const auto& transition : layer_.fromAny) {
    // Without the check of the name, a state would start over for as long as the condition holds.
    if (transition.to != state.name && isDue(transition)) return &transition;
  }
  const auto due = std::ranges::find_if(state.transitions, isDue);
  return due == state.transitions.end() ? nullptr : &*due;
}

bool StateMachine::HasReached(float exitTime) const {
  // Beyond the first round, or without a loop, the exit time is passed once and stays reached.
  if (exitTime >= 1 || !Loops(current_)) return current_.to >= exitTime;
  // In a loop it comes again in each round, and counts only in the frame that passes it. For 0.75,
  // going from 1.7 to 1.8 lifts the rounded value from 1 to 2; going on to 1.9 leaves it at 2.
  return std::ceil(current_.to - exitTime) > std::ceil(current_.from - exitTime);
}

void StateMachine::Start(const AnimatorTransition& transition,
                         const AnimatorParameters& parameters) {
  const auto target = std::ranges::find(layer_.states, transition.to, &AnimatorState::name);
  if (target == layer_.states.end()) return;
  next_ = {.state = static_cast<int>(target - layer_.states.begin())};
  // AddClips may read the new state before its first advance, and without weights it would add
  // none of its clips.
  if (!target->blend.empty()) Weigh(next_, parameters);
  passed_ = 0;
  lasts_ = transition.seconds;
  // Ends within the same Step, so that AddClips doesn't divide by a length of zero.
  if (lasts_ <= 0) FinishTransition();
}

void StateMachine::FinishTransition() {
  Leave(current_);
  // Takes the progress and `told` along: the state goes on from where it is and isn't entered
  // twice.
  current_ = std::exchange(next_, {});
}

void StateMachine::Leave(const Playing& playing) {
  // A state that was replaced before its behaviours heard of it goes silently, so no WhenLeft
  // comes without a WhenEntered.
  if (playing.told) left_.push_back(playing);
}

void StateMachine::TellChanges() {
  // Empties the list first, because a behaviour may call Play, which adds to it.
  for (const auto& playing : std::exchange(left_, {})) Tell(playing, &StateBehaviour::WhenLeft);
  for (Playing* playing : {&current_, &next_}) {
    if (playing->state == kNone || playing->told) continue;
    // Set before the call: if a behaviour calls Play there, this place holds another state, which
    // must stay untold.
    playing->told = true;
    Tell(*playing, &StateBehaviour::WhenEntered);
  }
}

void StateMachine::Tell(Callback callback) {
  if (current_.state != kNone) Tell(current_, callback);
  if (IsInTransition()) Tell(next_, callback);
}

void StateMachine::Tell(const Playing& playing, Callback callback) {
  const auto& behaviours = behaviours_[playing.state];
  if (behaviours.empty()) return;
  // Taken before the calls, so that all behaviours get the same info even if one of them changes
  // what plays.
  const AnimatorStateInfo info = InfoOf(playing);
  for (const auto& behaviour : behaviours) {
    const Actor actor = std::max(Acting::Now(), behaviour->writer);
    GuardedFor(actor, "A state's behaviour failed", behaviour.get(),
               [&] { (behaviour.get()->*callback)(animator_, info, index_); });
  }
}

void StateMachine::AddClips(std::vector<PlayingClip>& clips) const {
  if (current_.state == kNone) return;
  // After 0.1 of 0.4 seconds the old state weighs 0.75 and the new one 0.25.
  const float share = IsInTransition() ? Clamp01(passed_ / lasts_) : 0;
  AddClips(current_, 1 - share, clips);
  if (IsInTransition()) AddClips(next_, share, clips);
}

void StateMachine::AddClips(const Playing& playing, float weight,
                            std::vector<PlayingClip>& clips) const {
  const auto& state = layer_.states[playing.state];
  if (state.blend.empty()) {
    if (state.clip) clips.push_back({state.clip.Get(), playing.from, playing.to, weight, true});
    return;
  }
  // Of equal weights the first leads, so no two clips of a state do.
  const auto most = std::ranges::max_element(playing.weights) - playing.weights.begin();
  for (std::size_t i = 0; i < playing.weights.size(); ++i) {
    const auto* clip = state.blend[i].clip.Get();
    if (!clip || playing.weights[i] <= 0) continue;
    clips.push_back({clip, playing.from, playing.to, weight * playing.weights[i],
                     static_cast<std::ptrdiff_t>(i) == most});
  }
}

}  // namespace engine
