/*
 * Adds the module's components to engine::Types, one call for each, so that scenes can use them.
 * They fall into two groups, those added before `rest` exists and those added while it lives, so
 * the place of a line matters. A few calls carry something more, such as an order or a further
 * name that wiring can set.
 */
#include "content/scripting/ScriptingTypes.h"

#include "content/scripting/AnalyticsEventWebGLSender.h"
#include "content/scripting/MediaVerbs.h"
#include "content/scripting/ObjectVerbs.h"
#include "content/scripting/PlatformTriggers.h"
#include "content/scripting/ScreenVerbs.h"
#include "content/scripting/ThemeSwitches.h"
#include "content/scripting/ZevSceneAPI.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/Types.h"

namespace zevrin::content::scripting {

using engine::Types;

// A new component needs a line here as well as its BOOST_DESCRIBE_STRUCT in the header.
void RegisterScriptingTypes() {
  Types::Add<AnalyticsEventWebGLSender>();

  Types::Add<ExitApplicationManager>();
  Types::Add<FocusCameraOnMe>();

  // Nothing below mentions this object; it works by being alive until the function ends. Moving an
  // Add across this line changes the group of that type.
  const engine::ForSpaces rest;
  Types::Add<ZevSceneAPI>();
  Types::Add<ZevSceneObject>();
  Types::Add<ZevTimerObject>().Property<&ZevTimerObject::IsUTC>("IsUTC");
  Types::Add<WaterPointsAPI>();
  // RegisterMe does nothing while Instance is none and does not try again, so WhenCreated of this
  // type has to set it first.
  Types::Add<WinterThemeAPI>().Order(-100);  // before those that register with it
  Types::Add<GameObjectThemeSwitch>();
  Types::Add<MaterialThemeSwitch>();
  Types::Add<ObjectsGroupThemeSwitch>();
  Types::Add<WinterFireworksBehaviour>();

  Types::Add<OnStartMobilePlathformManager>();
  Types::Add<OnStartMobilePlatformTrigger>();
  Types::Add<OnStartWebPlatformTrigger>();
  Types::Add<OnStartIOSPlatform>();
  Types::Add<OnEnablePlatformSpecific>();
  Types::Add<MacOsCondition>();
  Types::Add<WindowsOsCondition>();

  Types::Add<ObjectsToggleWithDelayHandler>();
  Types::Add<ObjectsMoverToTarget>();
  Types::Add<GameObjectEnabler>();
  Types::Add<SimpleTransformRotate>();
  Types::Add<VideoPlayerUrlByEnvironment>();
  // Wiring may set it. As a field it would start or stop the film of every copy.
  Types::Add<VideoPlayerRunner>().Method<&VideoPlayerRunner::SwitchMode>("isPlaying");
  Types::Add<AudioSourceHelper>();
  Types::Add<LinkOpener>();
  Types::Add<CustomAnimationSwitch>();
  // EventNTrigger is not added, as it is no component but only an entry in this one's list.
  Types::Add<ExitPopUpFixer>();
  Types::Add<CameraSizeCopy>();
}

}  // namespace zevrin::content::scripting
