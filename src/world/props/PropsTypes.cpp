/*
 * Enters the props' components in the engine's type table, grouped as doors and platforms,
 * triggers and devices, moving textures, movers, and pages with odds and ends. It ends by calling
 * RegisterMiniSceneTypes(), so a caller needs only this one function. A few entries add a field,
 * property or method by hand under a name of its own.
 */
#include "world/props/PropsTypes.h"

#include "engine/scene/ForSpaces.h"
#include "world/props/DeselectInHierarchy.h"
#include "world/props/Doors.h"
#include "world/props/EmptyComponents.h"
#include "world/props/MoveToWardrobeSetSceneName.h"
#include "world/props/Movers.h"
#include "world/props/OutsidePages.h"
#include "world/props/SharedAssets.h"
#include "world/props/Surfaces.h"
#include "world/props/Triggers.h"

namespace zevrin::world::props {

using namespace engine;

void RegisterPropsTypes() {
  const engine::ForSpaces all;
  Types::Add<SlidingDoorsController>();
  Types::Add<EnterTriggerDoor>();
  Types::Add<SimpleStairsToggleController>();
  Types::Add<PlatformMove>();
  Types::Add<PortalPos>();
  Types::Add<WindowAndCharacterWithPreAnimation>();

  Types::Add<EnterTrigger>();
  Types::Add<AnimTrigger>();
  Types::Add<ScreenToggleController>();
  Types::Add<PanelVisibilityController>();
  Types::Add<MuteSoundTrigger>();
  Types::Add<WeaponController>();
  Types::Add<CounterDressRoom>();
  // The member is audioSource, but it is entered as "AudioSource", with a capital; LaserHarp does
  // the same.
  Types::Add<LaserPad>().Field<&LaserPad::audioSource>("AudioSource");
  Types::Add<LaserHarp>().Field<&LaserHarp::audioSource>("AudioSource");

  Types::Add<AnimatedUVs>();
  Types::Add<PortalWithUVScroll>();
  Types::Add<AdvancedTriggerAnimatorUVScroll>();
  Types::Add<SmoothUVScrollAndAnimatorTrigger>();
  Types::Add<MaterialColorChanger>();

  Types::Add<LookUp>();
  Types::Add<BillBoard>();
  Types::Add<Rotator2>();
  Types::Add<RotateLeaves>();
  Types::Add<MoveUpAndDown>();
  Types::Add<MoveToTargetBehaviour>();
  // Writing this property goes through the setter and so starts a move when the value changes,
  // while writing the plain field _IsOnPlace moves nothing. Hopper is abstract and isn't added
  // itself, so both of its subclasses name the property.
  Types::Add<ObjectMover>().Property<&Hopper::IsOnPlace, &Hopper::SetIsOnPlace>("IsOnPlace");
  Types::Add<MoveItemBack>().Property<&Hopper::IsOnPlace, &Hopper::SetIsOnPlace>("IsOnPlace");
  Types::Add<CCGameIceFall>();

  Types::Add<Hyperlink>();
  Types::Add<Kestrahub>();
  Types::Add<MoveToWardrobeSetSceneName>();
  Types::Add<DoorBack>();
  Types::Add<PersistentSOContainer>();
  Types::Add<DeselectInHierarchy>();
  Types::Add<IntGreaterThanCondition>();
  Types::Add<AtomActionLog>().Method<&AtomActionLog::Do>("Do", {"argument"}, {nullptr});
  Types::Add<HideWall>();
  Types::Add<LoadVideoSA>();
  Types::Add<MouseClick>();

  RegisterMiniSceneTypes();
}

}  // namespace zevrin::world::props
