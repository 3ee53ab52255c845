#pragma once
#include "engine/animation/Tween.h"

namespace zevrin::world::props {

// What props do beside the engine's tweens. Each begins where things are at the call.

/// The short way round, in the world.
void TurnTo(engine::Transform& of, const engine::Quaternion& to, double seconds);
/// Up or down alone, in the world or below its parent.
void RaiseTo(engine::Transform& of, float y, double seconds, std::function<void()> whenDone = {});
void RaiseLocallyTo(engine::Transform& of, float y, double seconds);

}  // namespace zevrin::world::props
