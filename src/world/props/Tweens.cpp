/*
 * Starts tweens that turn a transform or move it along y, and returns at once.
 */
#include "world/props/Tweens.h"

namespace zevrin::world::props {

using namespace engine;

void TurnTo(Transform& of, const Quaternion& to, double seconds) {
  // The start stays fixed; blending from the current rotation would add up the shares.
  Tween::Value<float>(of, 0, 1, seconds, [&of, from = of.Rotation(), to](float share) {
    of.SetRotation(Slerp(from, to, share));
  });
}

void RaiseTo(Transform& of, float y, double seconds, std::function<void()> whenDone) {
  // x and z are read anew at each step, so other movement sideways is kept.
  const auto set = [&of](float now) { of.SetPosition({of.Position().x, now, of.Position().z}); };
  Tween::Value<float>(of, of.Position().y, y, seconds, set, {.whenDone = std::move(whenDone)});
}

void RaiseLocallyTo(Transform& of, float y, double seconds) {
  Tween::Value<float>(of, of.LocalPosition().y, y, seconds, [&of](float now) {
    of.SetLocalPosition({of.LocalPosition().x, now, of.LocalPosition().z});
  });
}

}  // namespace zevrin::world::props
