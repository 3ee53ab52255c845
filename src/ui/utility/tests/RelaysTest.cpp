/*
 * Runs the module's components in a test world and compares what their events say with an expected
 * record. Components that speak on being enabled are made asleep, given their listeners and only
 * then woken, as an event raised before Listen would be lost. Others are built from JSON, which
 * finds types and members by their registered names. Heard empties the record, so a test can check
 * in stages.
 */
#include "ui/utility/Relays.h"

#include "engine/input/TestDevices.h"
#include "engine/platform/Device.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Locales.h"
#include "engine/ui/EventSystem.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ViewTypes.h"
#include "ui/CustomEventsListener.h"
#include "ui/utility/Finders.h"
#include "ui/utility/JsonConfigLoader.h"
#include "ui/utility/MemberBehaviours.h"
#include "ui/utility/Openers.h"
#include "ui/utility/PlatformEvents.h"
#include "ui/utility/tests/RelayTest.h"

namespace zevrin::ui::utility {
namespace {

using namespace engine;
using testing::ElementsAre, testing::HasSubstr;
using Relays = RelayTest;

TEST_F(Relays, AnObjectsLifeIsToldButNotTheSwitchingOffOfTheTeller) {
  auto& life = Asleep<OnEnableEvent>();
  Listen(life.onAwake, "awake");
  Listen(life.onEnable, "on");
  Listen(life.onStart, "start");
  Listen(life.onDisable, "off");
  life.EnableGameObject();
  world.Frames();
  // Only the component goes off here, so there is no "off": WhenDisabled finds IsEnabled false.
  // Switching it on again gives a second "on" but no second "start".
  life.SetEnabled(false);
  life.SetEnabled(true);
  // Now the object goes inactive while the component's own switch stays on, and "off" is told.
  life.DisableGameObject();
  EXPECT_EQ(Heard(), "awake on start on off ");
}

TEST_F(Relays, SomeHideTheirWholeObject) {
  auto& switchedOff = world.Add<DeactivateOnDisable>();
  auto& marker = world.Add<EditorOnlyBehaviour>();
  // Switching off the component is enough to hide its object. The marker's object is hidden
  // without any call.
  switchedOff.SetEnabled(false);
  world.Frames();
  EXPECT_FALSE(switchedOff.Owner().IsActive());
  EXPECT_FALSE(marker.Owner().IsActive());
}

TEST_F(Relays, ScenesAreToldToWhoIsKeptAndEnabled) {
  auto& relay = world.Add<OnSceneLoadedBehaviour>();
  relay.Owner().Add<DontDestroyOnLoadBehaviour>();
  Listen(relay.onSceneLoaded);
  for (const char* name : {"Hall", "Cellar"}) {
    Scenes::Load(
        name, [] {}, LoadMode::Additive);
    world.Frames(2);
    // Comes after the first scene, so "Cellar" must be neither heard nor logged.
    relay.SetEnabled(false);
  }
  EXPECT_EQ(Heard(), "Hall ");
  EXPECT_EQ(relay.Owner().GetScene(), Scenes::Kept());
  EXPECT_THAT(world.lines.Texts(), ElementsAre("OnSceneLoaded: Hall mode: Additive"));
}

TEST_F(Relays, AnObjectIsVisibleWhileACameraSeesIt) {
  // The fixture doesn't register the view types, and the JSON below names a MeshRenderer.
  RegisterViewTypes();
  auto& camera = world.Add<Camera>();
  auto& trigger = *Build(R"({"name": "Box", "position": [0, 0, 5], "components": [
      {"type": "VisibilityTrigger"}, {"type": "MeshRenderer", "mesh": "@meshes/Box"}]})")
                       .Get<VisibilityTrigger>();
  Listen(trigger.onBecameVisible, "seen");
  Listen(trigger.onBecameInvisible, "gone");
  world.Frames(3);
  // The box stands 5 units in front of the camera; half a turn about the vertical axis puts it
  // behind.
  camera.GetTransform().Turn({0, 180, 0});
  world.Frames(3);
  EXPECT_EQ(Heard(), "seen gone ");
}

TEST_F(Relays, AKeyFlipsASwitchOnADesktopOnly) {
  TestDevices devices;
  auto& toggle = Asleep<ToggleBehaviour>();
  toggle.keyCode = KeyCode::Space;
  Listen(toggle.onToggle);
  // Waking tells the starting state, the "False" in the record.
  toggle.Owner().SetActive(true);
  // The press on Android is ignored. The one on the desktop flips the switch once, though the key
  // is held for two frames.
  for (const Platform profile : {Platform::Android, Platform::Desktop}) {
    Device::SetProfile(profile);
    devices.keyboard.Press(Key::Space);
    world.Frames(2);
    devices.keyboard.Release(Key::Space);
    world.Frames();
  }
  EXPECT_EQ(Heard(), "False True ");
}

TEST_F(Relays, TheFirstTextThatFitsTheLanguageIsTold) {
  auto& texts = Asleep<StringCustomLocalization>();
  // "eng" fails by its case. "Eng" and "English" both fit, and the earlier one wins.
  texts.stringPairs = {{"eng", "a"}, {"Eng", "b"}, {"English", "c"}};
  Listen(texts.onStringLocalized);
  texts.Owner().SetActive(true);
  // The language is read on enabling only, so the component has to go off and on to notice the new
  // one. No key fits German, which gives the warning.
  texts.SetEnabled(false);
  Locales::Select(Locales::All()[1]);
  texts.SetEnabled(true);
  EXPECT_EQ(Heard(), "b ");
  EXPECT_THAT(Warnings(), ElementsAre("[StringCustomLocalization] Not found key for German(de)"));
}

TEST_F(Relays, NamedEventsAreFoundExactlyOrNotAtAll) {
  auto& list = world.Add<CustomEventsListener>();
  list.customEvents = {{"Open", {}}, {"Shut", {}}};
  // The listeners are tied to the events inside the list, so the list has to be filled first.
  for (auto& [name, action] : list.customEvents) Listen(action, name);
  // -1 and 2 lie just outside the two entries and must do nothing.
  for (const int index : {-1, 2, 1}) list.invokeCustomEventN(index);
  // "shut" differs from an entry by case alone and isn't found.
  for (const char* name : {"shut", "Open"}) list.invokeCustomEvent(name);
  EXPECT_EQ(Heard(), "Shut Open ");
}

TEST_F(Relays, FindersTellOnlyWhatIsThere) {
  auto& object = Build(R"({"name": "Top", "components": [{"type": "GameObjectReferenceFinder"},
      {"type": "FindMainCameraBehaviour"}],
      "children": [{"name": "child", "children": [{"name": "target", "active": false}]}]})");
  auto& finder = *object.Get<GameObjectReferenceFinder>();
  auto& cameras = *object.Get<FindMainCameraBehaviour>();
  Listen(finder.onGameObjectFound);
  Listen(cameras.onMainCameraFound, "camera:");
  Listen(cameras.onMainCameraObjectFound);
  world.Frames();
  // The object sought is inactive and two levels down, and its bare name still finds it.
  finder.path = "target";
  finder.FindByPath();
  // With no camera there, onMainCameraFound speaks with an empty value and onMainCameraObjectFound
  // stays silent. Once "Eye" has its tag, both speak.
  cameras.FindActiveMainCamera();
  world.Add<Camera>("Eye").Owner().tag = "MainCamera";
  cameras.FindActiveMainCamera();
  EXPECT_EQ(Heard(), "target camera: camera:Eye (Camera) Eye ");
}

TEST_F(Relays, OnlyTheHelpersOwnEventSystemSurvives) {
  // A Ref tests false once its object is destroyed, which a plain pointer couldn't show.
  const Ref<EventSystem> own = &world.Add<EventSystem>("Own"),
                         other = &world.Add<EventSystem>("Other");
  own->Owner().Add<EventSystemHelper>();
  world.Frames();
  EXPECT_TRUE(own);
  EXPECT_FALSE(other);
  EXPECT_THAT(Warnings(), ElementsAre(HasSubstr("Other (EventSystem) is not a child of Own")));
}

TEST_F(Relays, ThePictureThatTheUserChoosesIsTold) {
  auto& picker = world.Add<EditorFileInteractor>();
  Listen(picker.OnPathSet);
  setenv("DISPLAY", ":9", 1);
  // The search path holds the test's own folder alone. No dialog program is there at first, hence
  // the warning; later the script written below is found.
  setenv("PATH", world.platform.folder.c_str(), 1);
  picker.OpenExplorer();
  EXPECT_THAT(Warnings(), ElementsAre(HasSubstr("no dialog")));

  const std::string dialog = world.platform.folder + "/kdialog";
  // Stands in for the real dialog. The blank in the path must survive, and the line break that
  // echo adds must not.
  WriteFile(dialog, "#!/bin/sh\necho '/pictures/my cat.png'\n");
  // Without the right to execute, the script couldn't be started.
  std::filesystem::permissions(dialog, std::filesystem::perms::owner_all);
  // The answer may take some frames. Waiting ends with it or with a second warning, so a failure
  // doesn't loop forever.
  picker.OpenExplorer();
  while (heard.empty() && Warnings().size() == 1) world.Frames();
  EXPECT_EQ(Heard(), "/pictures/my cat.png ");
}

TEST_F(Relays, TheConfigFileIsReadOnceAndToldAtEachEnabling) {
  Folders::SetAssets(world.platform.folder);
  const std::string file = world.platform.folder + "/config.json";
  // "count" stands here twice, and the later 5 wins.
  WriteFile(file, R"({"name": "Ann", "count": 4, "count": 5, "empty": ""})");
  auto& loader = Asleep<JsonConfigLoader>();
  // The events come in this order, not in that of the file. "none" gets a warning, while "empty"
  // is a found value and is told.
  loader.configEntryEvents = {{"count", {}}, {"none", {}}, {"name", {}}, {"empty", {}}};
  for (auto& [key, event] : loader.configEntryEvents) Listen(event, key + "=");
  loader.Owner().SetActive(true);
  EXPECT_EQ(Heard(), "count=5 name=Ann empty= ");
  EXPECT_THAT(Warnings(), ElementsAre("[JsonConfigLoader] Key 'none' not found in config."));

  WriteFile(file, "[1]");
  // A new loader still answers from the first reading, although the file has changed.
  EXPECT_EQ(world.Add<JsonConfigLoader>().GetConfigValue("name"), "Ann");
  // Reads the file anew. A list is refused, and the earlier entries are gone for the existing
  // loader too.
  JsonConfigLoader::LoadConfig();
  EXPECT_THAT(world.lines.Texts(LogLevel::Error), ElementsAre(HasSubstr("expected an object")));
  EXPECT_FALSE(loader.GetConfigValue("name"));
}

TEST_F(Relays, MembersAreCopiedSetAndCalled) {
  auto& object = Build(R"({"name": "Ann", "components": [{"type": "OpenURL"},
      {"type": "OnBooleanEventBehaviour"},
      {"type": "StringFieldLoader", "enabled": false, "memberToGet": {"of": ".", "member": "name"},
       "memberToSet": {"of": ".", "member": "address"}},
      {"type": "ExposedMemberSetter", "member": {"of": ".", "member": "Invoke"}},
      {"type": "StringFieldSetter"}]})");
  // The StringFieldLoader has copied the object's name into the address, even though it is built
  // disabled.
  EXPECT_EQ(object.Get<OpenURL>()->address, "Ann");
  Listen(object.Get<OnBooleanEventBehaviour>()->OnBooleanTrue, "yes");
  // "Set" reaches Invoke through the ExposedMemberSetter and "SetValue" calls it directly, which
  // makes two "yes". The StringFieldSetter was given no member, so its call ends in the warning.
  object.Send("Set", {true});
  object.Send("SetValue", {true});
  object.Send("SetStringField", {"Bob"});
  EXPECT_EQ(Heard(), "yes yes ");
  EXPECT_THAT(Warnings(), ElementsAre("[StringFieldSetter] Member to set is not assigned."));
}

TEST_F(Relays, AnotherComponentsEventIsHandedOnOnce) {
  auto& object = Build(R"({"name": "Bell", "components": [{"type": "EngineEventBehaviour"},
      {"type": "EngineEventListenerBehaviour", "sourceEvent": {"of": ".", "member": "simpleEvent"}},
      {"type": "EngineEventIntListenerBehaviour", "sourceEvent": {"of": ".", "member": "simpleEvent"}}]})");
  auto& listener = *object.Get<EngineEventListenerBehaviour>();
  Listen(listener.actionEvent, "rung");
  // The first ring finds the listener disabled and is lost. The second must come through once,
  // although the listener has been enabled twice by then.
  for (const bool enabled : {false, true}) {
    listener.SetEnabled(enabled);
    object.Send("Invoke");
  }
  EXPECT_EQ(Heard(), "rung ");
  // The warnings are read after the object is gone, so its ending may not add one. The single
  // warning is from the int listener, as simpleEvent carries no value.
  DestroyNow(&object);
  EXPECT_THAT(Warnings(), ElementsAre(HasSubstr("no event simpleEvent of this kind")));
}

TEST_F(Relays, AMembersValueIsToldInTheChosenStep) {
  auto& teller = world.Add<UpdateIntBehaviour>();
  Listen(teller.onUpdate);
  // A frame with no member chosen must tell nothing, or the first record below would hold more
  // than "4 ".
  world.Frames();
  teller.member = {&teller.Owner(), "layer"};
  teller.Owner().layer = 4;
  // A frame of 0.06 s holds three physics steps, so that mode tells the value three times where
  // the frame modes tell it once.
  const std::pair<UpdateMode, const char*> cases[] = {{UpdateMode::EachFrame, "4 "},
                                                      {UpdateMode::EachPhysicsStep, "4 4 4 "},
                                                      {UpdateMode::EachFrameLate, "4 "},
                                                      {UpdateMode::Never, ""}};
  for (const auto& [mode, told] : cases) {
    teller.updateMode = mode;
    world.Frames(1, 0.06);
    EXPECT_EQ(Heard(), told);
  }
}

}  // namespace
}  // namespace zevrin::ui::utility
