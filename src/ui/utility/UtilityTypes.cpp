/*
 * Hands the module's types to the engine's registry in one call. Most go through the local Add in
 * batches; a type that needs its full name or extra members is registered singly. Nothing here
 * finds types by itself, so a new component has to be put into one of the lists.
 */
#include "ui/utility/UtilityTypes.h"

#include "engine/json/TextForms.h"
#include "engine/scene/ForSpaces.h"
#include "ui/CustomEventsListener.h"
#include "ui/utility/DeveloperTools.h"
#include "ui/utility/Finders.h"
#include "ui/utility/JsonConfigLoader.h"
#include "ui/utility/MemberBehaviours.h"
#include "ui/utility/OnDistanceEvent.h"
#include "ui/utility/Openers.h"
#include "ui/utility/OutputSettings.h"
#include "ui/utility/PlatformEvents.h"
#include "ui/utility/Relays.h"
#include "ui/utility/Reworded.h"
#include "ui/utility/TargetLookRotation.h"
#include "ui/utility/Timers.h"

namespace zevrin::ui::utility {
namespace {

// The fold over the comma registers the types one by one, from left to right.
template <class... T>
void Add() {
  (engine::Types::Add<T>(), ...);
}

// Picks one overload by its parameter types. The bare name SetTargetTime stands for four functions
// and can't be a template argument without the cast.
template <class... Parameters>
constexpr auto kSetTargetTime =
    static_cast<void (DateTimerBehaviour::*)(Parameters...)>(&DateTimerBehaviour::SetTargetTime);

}  // namespace

void RegisterUtilityTypes() {
  Add<EventSystemHelper, DebugOnlyEvent, DeveloperSettingsEvent, HiddenMenuEvent, SceneBuildDate,
      MemoryCounter, AtomIntListenerDebug, AtomVoidListenerDebug>();

  // Lives until the function returns, so the batch above is registered before it exists and all
  // that follows during its life. Keep that in mind when moving a type across this line.
  const engine::ForSpaces rest;
  Add<OnEnableEvent, OnDestroyEvent, OnApplicationFocusBehaviour, OnLanguageEvent,
      OnSceneLoadedBehaviour, VisibilityTrigger, EngineEventBehaviour, OnBooleanEventBehaviour,
      ButtonExt, ToggleOnEnable, ToggleBehaviour, DeactivateOnDisable, DontDestroyOnLoadBehaviour,
      StringCustomLocalization>();
  Add<CustomEventsListener, JsonConfigLoader, OnDistanceEvent, Reworded>();
  // The field is also tied to a name with an underscore, which its description in the header
  // doesn't have.
  engine::Types::AddByFullName<TargetLookRotation>().Field<&TargetLookRotation::findMainCamera>(
      "_findMainCamera");
  Add<EditorOnlyEvent, EditorOnlyBehaviour, PlatformOnlyEvent, WebGLOnlyEvent,
      OnEngineSceneLoadedNotification>();
  Add<FindMainCameraBehaviour, GameObjectReferenceFinder>();
  engine::Types::AddByFullName<FPSLimit>();
  Add<FPS60, AudioSettingsBehaviour, VolumeMod, AudioSourceBehaviour, MasterVolumeController,
      RampAsset>();
  Add<OpenURL, OpenLinkBehaviour, EditorFileInteractor>();
  Add<ExposedMemberSetter, StringFieldSetter, StringFieldLoader, EngineEventListenerBehaviour,
      EngineEventIntListenerBehaviour, UpdateBoolBehaviour, UpdateFloatBehaviour,
      UpdateIntBehaviour, UpdateRotationBehaviour, UpdateVectorBehaviour>();
  Add<DelayedEventBehaviour, TimerEngineEvent, DestroyTimer, TimeTest>();
  // The header's description of this class lists SetTestTime but not SetTargetTime, so the four
  // overloads are added here under one name.
  engine::Types::Add<DateTimerBehaviour>()
      .Method<kSetTargetTime<const std::string&>>("SetTargetTime")
      .Method<kSetTargetTime<const DateTimeStruct&>>("SetTargetTime")
      .Method<kSetTargetTime<const engine::DateTime&>>("SetTargetTime")
      .Method<kSetTargetTime<int, int, int, int, int, int, int>>("SetTargetTime");
}

}  // namespace zevrin::ui::utility
