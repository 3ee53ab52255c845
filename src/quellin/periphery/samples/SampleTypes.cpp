/*
 * Registers the components of the samples with the engine's type registry, so that they can be
 * found by name. It has to run before anything that looks these types up, and a new sample
 * component needs a line here as well.
 */
#include "quellin/periphery/samples/SampleTypes.h"

#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"
#include "quellin/periphery/samples/Carrying.h"
#include "quellin/periphery/samples/Cosmetics.h"
#include "quellin/periphery/samples/Flowers.h"
#include "quellin/periphery/samples/Menu.h"
#include "quellin/periphery/samples/RobotArm.h"
#include "quellin/periphery/samples/RoomsDialogUI.h"
#include "quellin/periphery/samples/Scenery.h"

namespace quellin::periphery::samples {

void RegisterSampleTypes() {
  using engine::Types;
  Types::Add<ConnectDialogRoomView>();
  Types::Add<RoomsDialogUI>();

  Types::Add<ShaderGlobalVectorSetter>();
  Types::Add<SceneSwitcher>();
  Types::Add<SafeAreaSetter>();
  Types::Add<ControlsUISwitcher>();
  Types::Add<UserInterface>();
  Types::Add<PlayerName>();

  // Nothing reads this object, but it lives until the function returns: the types from here on are
  // added while it exists, those above before it. Moving a line across it therefore changes how
  // that type is registered.
  const engine::ForSpaces rest;
  Types::AddByFullName<Counter>().Requires<sync::QuellinSync>();
  Types::Add<Flower>();
  Types::Add<FlowersHandler>();
  Types::Add<Plant>();

  Types::Add<AnimatorCommands>();
  Types::Add<Wave>();
  Types::Add<PlayerAnimationEvents>();
  Types::Add<CosmeticsChanger>();
  Types::Add<CosmeticsInput>();

  Types::Add<Grabbable>();
  Types::Add<Grab>();
  Types::Add<RobotArm>();
  Types::Add<RobotArmHand>();
  Types::Add<RobotArmAuthority>();

  Types::Add<FloatingPlatform>();
  Types::Add<CameraFacing>();
  Types::Add<EngineEventsBehaviour>();
}

}  // namespace quellin::periphery::samples
