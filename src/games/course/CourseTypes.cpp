/*
 * Enters the components of courses in the engine's type registry, the pieces of a course first,
 * then what belongs to players, counters and controllers. Most need only their name; some add a
 * property that is computed by methods, or the component that they need beside them.
 */
#include "games/course/CourseTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "games/course/Bonuses.h"
#include "games/course/Counters.h"
#include "games/course/ForcePieces.h"
#include "games/course/MovingPlatforms.h"
#include "games/course/PlayerTracker.h"
#include "games/course/PlayerTriggers.h"
#include "games/course/Respawn.h"
#include "games/course/SimpleControllers.h"
#include "games/course/Swings.h"
#include "games/course/TrapFields.h"
#include "games/course/Traps.h"

namespace zevrin::games::course {

using engine::Types;

namespace {

// The plate's state is offered through Trap's getter and setter instead of as a plain field, so a
// write from outside runs SetTriggered. Plate has to derive from Trap for this.
template <class Plate>
void AddTrap() {
  Types::Add<Plate>().template Property<&Trap::WasTriggered, &Trap::SetTriggered>("wasTriggered");
}

}  // namespace

void RegisterCourseTypes() {
  // Nothing below names this object, so it works by being alive. It has to stay ahead of the Adds
  // and keep its name: a temporary without one would be gone at the end of this line.
  const engine::ForSpaces all;
  Types::Add<Boost>();
  Types::Add<Bounce>();
  Types::Add<BounceDir>();
  Types::Add<Fan>();
  Types::Add<JumpPad>();

  AddTrap<SinkingPlatform>();
  AddTrap<TrapPlatform>();
  Types::Add<FadePlatform>();
  Types::Add<ColumnsController>();
  Types::Add<LevelController>();
  Types::Add<LevelControllerCastomized>();
  Types::Add<Pendulum>();
  Types::Add<Pendulum1>();
  Types::Add<SpinPlatform>();

  Types::Add<MovingPlatform>();
  Types::Add<MovingPlatformDemo>();
  Types::Add<MovingPlatformTracker>();
  // Its short name is the same as that of the course's own MovingPlatform above; the full name
  // keeps the two apart.
  Types::AddByFullName<GlidelCharacterControllerDemo::MovingPlatform>();
  Types::Add<GlidelCharacterControllerDemo::MovingRigidbody>().Requires<engine::Rigidbody>();

  // Only a getter is given here, unlike the traps' property with its setter.
  Types::Add<RespawnBehaviour>().Property<&RespawnBehaviour::RespawnTargetTime>(
      "respawnTargetTime");
  Types::Add<RespawnTrigger>();
  Types::Add<JumpBonus>();
  Types::Add<RespawnBonus>();
  Types::Add<OnTriggerEvent>();
  Types::Add<TrigerNextScene>();
  Types::Add<PlayerTracker>();
  Types::Add<PlayerTrackerDisplay>().Requires<PlayerTracker>();
  Types::Add<IntReferenceHelper>();
  Types::Add<IntVariableSyncValue>();
  Types::Add<SaveLoadIntAtom>();

  Types::Add<CameraController>();
  Types::Add<Movement>();
  Types::Add<OrvandMove>().Requires<engine::Rigidbody>();
  Types::Add<PlayerLookVimbro>();
  Types::Add<VimbroMove>().Requires<engine::Rigidbody>();
}

}  // namespace zevrin::games::course
