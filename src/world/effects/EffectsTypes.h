/*
 * Declares the one call that registers the types of effects.
 */
#pragma once

namespace zevrin::world::effects {

void RegisterEffectsTypes();

}  // namespace zevrin::world::effects
