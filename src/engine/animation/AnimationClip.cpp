/*
 * Turns clip times, counted in lengths of the clip, into seconds, travel and event calls. Travel
 * and events are worked out for a stretch from one time to another, which may cross the ends of
 * several rounds. KeySpot finds the place between two keys on which the travel rests.
 */
#include "engine/animation/AnimationClip.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Guard.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/SceneReader.h"

namespace engine {
namespace {

// However long a frame took, no more rounds than these are caught up.
constexpr int kMostRounds = 10;

// The second motion is given in the axes where the first one ends, so the order of the two
// matters.
Motion operator*(const Motion& first, const Motion& then) {
  return {first.position + first.rotation * then.position, first.rotation * then.rotation};
}

Motion PlaceAt(const AnimationTrack& track, float second) {
  const KeySpot spot(track.times, second);
  return {spot.In(track.position).value_or(Vector3::zero),
          Normalized(spot.In(track.rotation).value_or(Quaternion::identity))};
}

Motion Way(const AnimationTrack& track, float fromSecond, float toSecond) {
  const Motion from = PlaceAt(track, fromSecond), to = PlaceAt(track, toSecond);
  const Quaternion back = Inverse(from.rotation);
  // Chosen so that the place at fromSecond, times this way, gives the place at toSecond.
  return {back * (to.position - from.position), back * to.rotation};
}

}  // namespace

KeySpot::KeySpot(const std::vector<float>& times, float second) {
  const auto next = std::upper_bound(times.begin(), times.end(), second);
  // Before the first key, or without keys, both places stay 0 and the first value holds.
  if (next == times.begin()) return;
  from_ = static_cast<std::size_t>(next - times.begin()) - 1;
  to_ = next == times.end() ? from_ : from_ + 1;
  // Times 0, 1, 3 at second 1.5 give from_ 1, to_ 2 and a share of 0.5 / 2 = 0.25. The next time
  // is later than second, so the divisor is above zero.
  if (to_ != from_) share_ = (second - times[from_]) / (times[to_] - times[from_]);
}

float AnimationClip::SecondAt(double time) const {
  return static_cast<float>(loop ? time - std::floor(time) : std::clamp(time, 0.0, 1.0)) *
         Seconds();
}

Motion AnimationClip::MotionBetween(double from, double to) const {
  if (motion.position.empty() && motion.rotation.empty()) return {};
  // From 0.8 to 2.3 makes 2 rounds: 0.8 to the end, one whole round, then 0 to 0.3. The end is
  // given as Seconds(), since SecondAt() of a whole time in a loop is 0.
  const int rounds =
      loop ? std::min(static_cast<int>(std::floor(to) - std::floor(from)), kMostRounds) : 0;
  if (rounds <= 0) return Way(motion, SecondAt(from), SecondAt(to));
  Motion way = Way(motion, SecondAt(from), Seconds());
  for (int i = 1; i < rounds; ++i) way = way * Way(motion, 0, Seconds());
  return way * Way(motion, 0, SecondAt(to));
}

void AnimationClip::SendEvents(SceneObject& object, double from, double to) const {
  for (const auto& event : events) {
    const auto countBefore = [&](double time) {
      // An event at 0.5 s of a looping 2 s clip sits at 0.25. From 0.2 to 2.25 the counts are
      // ceil(-0.05) = 0 and ceil(2) = 2, so it is sent twice; the one at 2.25 itself falls to the
      // next stretch.
      const int rounds = CeilToInt(time - event.time / Seconds());
      return std::clamp(rounds, 0, loop ? std::max(rounds, 0) : 1);
    };
    const int times = std::min(countBefore(to) - countBefore(from), kMostRounds);
    std::vector<Value> arguments;
    if (times > 0 && !event.with.IsNull()) arguments.push_back(ToValue(event.with));
    const Actor actor = std::max(Acting::Now(), event.writer);
    for (int i = 0; i < times; ++i) {
      GuardedFor(actor, "A clip's event", &object,
                 [&] { object.SendNamed(event.call, arguments); });
    }
  }
}

}  // namespace engine
