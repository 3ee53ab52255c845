/*
 * Offers one call that registers the simulation's components with the engine.
 */
#pragma once

namespace zevrin::world::simulation {

void RegisterSimulationTypes();

}  // namespace zevrin::world::simulation
