/*
 * Registers the simulation's components with the engine in one call, giving just one of them an
 * order of its own.
 */
#include "world/simulation/SimulationTypes.h"

#include "engine/scene/ForSpaces.h"
#include "world/simulation/Boats.h"
#include "world/simulation/CapitalShipCannon.h"
#include "world/simulation/Followers.h"
#include "world/simulation/Meteors.h"

namespace zevrin::world::simulation {

using engine::Types;

void RegisterSimulationTypes() {
  const engine::ForSpaces all;
  Types::Add<Boids>();
  Types::Add<GetClosestBoidTest>();
  Types::Add<CapitalShipCannon>();
  Types::Add<ParticleSpawnSystem>();
  Types::Add<CockpitHUD>();
  Types::Add<DollyOffset>();
  Types::Add<ExplosingMeteor>();
  Types::Add<MeteorPiece>();

  // WaterData copies the ripple picture in its physics step. A lower order lets it go first, so
  // heights asked for later in that step rest on the new picture.
  constexpr int kBeforeFloaters = -1;
  Types::Add<WaterData>().Order(kBeforeFloaters);
  Types::Add<WaterManager>();
  Types::Add<WaterRipplesObserver>();
  Types::Add<Floater>();
  Types::Add<BoatController>();
  Types::Add<TurnHelper>();
  Types::Add<MoveWater>();
  Types::Add<FollowCamera>();
}

}  // namespace zevrin::world::simulation
