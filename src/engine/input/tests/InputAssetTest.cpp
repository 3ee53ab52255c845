/*
 * Checks the input asset itself rather than play with it: what it holds, that it is written back
 * unchanged, how actions and bindings are found, and how scene files refer to them. The fixture
 * loads the asset without enabling it, so a test that needs live actions enables them itself.
 * Several tests compare with the contents of the asset and have to change along with it.
 */
#include "engine/input/InputAsset.h"

#include <gmock/gmock.h>

#include <set>

#include "engine/input/ControlPath.h"
#include "engine/input/InputTypes.h"
#include "engine/input/PlayerInput.h"
#include "engine/input/TestDevices.h"
#include "engine/json/JsonForm.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using ::testing::IsEmpty;
using ::testing::UnorderedElementsAre;

// The program's own asset, on every kind of device that there is.
struct InputAssetTest : ::testing::Test {
  InputAssetTest() {
    RegisterInputTypes();
    Assets::AddFolder(ASSETS);
    asset = Assets::Load<InputAsset>("input/ZevrinInputAsset");
  }
  ~InputAssetTest() override { Assets::Release(asset.Get()); }

  TestWorld world;
  TestDevices devices;
  Ref<InputAsset> asset;
};

TEST_F(InputAssetTest, HoldsAllMapsAndIsWrittenAsItWasRead) {
  std::vector<std::string> maps;
  for (const InputMap* map : asset->Maps()) {
    // Each map is written as its name and its number of actions, so an action added to the asset
    // changes a number below.
    maps.push_back(map->Name() + ' ' + ToText(map->Actions().size()));
  }
  EXPECT_THAT(maps, ElementsAre("Player 18", "UI 10", "Touchscreen Gestures 10", "XRI UI 8",
                                "XRI Right Locomotion 6", "XRI Right Interaction 12",
                                "XRi RightHand Animations 4", "XRI Right 14",
                                "XRI Left Locomotion 6", "XRI Left Interaction 12",
                                "XRI LeftHand Animations 4", "XRI Left 14", "XRI Head 8"));
  // Compares as JSON what was kept with what is in the file, so a field dropped in reading shows
  // here.
  EXPECT_EQ(ToJson(asset->Data()),
            Assets::ReadJson(std::string(ASSETS) + "/input/ZevrinInputAsset.actions.json"));

  // A set drops duplicates. Its size matches the count only if no id occurs twice among maps,
  // actions and bindings together.
  std::set<std::string> ids;
  std::size_t count = 0;
  for (const auto& map : asset->Data().maps) {
    ids.insert(map.id);
    for (const auto& action : map.actions) ids.insert(action.id);
    for (const auto& binding : map.bindings) ids.insert(binding.id);
    count += 1 + map.actions.size() + map.bindings.size();
  }
  EXPECT_EQ(ids.size(), count);
}

TEST_F(InputAssetTest, EveryBindingOfADeviceThatExistsFindsAControl) {
  // Bindings may ask for one particular hand, so each of these devices is there for both.
  for (const char* hand : {"LeftHand", "RightHand"}) {
    for (const char* layout : {"OculusTouchController", "XRHandDevice", "MetaAimHand"}) {
      Input::Add(layout, {hand});
    }
  }
  for (const char* layout : {"Pen", "Gamepad", "Joystick", "XRHMD", "EyeGaze"}) Input::Add(layout);
  std::set<std::string> unknown;
  for (const InputBinding* binding : asset->Bindings()) {
    // A composite is put together from other bindings and has no single control to find.
    if (binding->isComposite) continue;
    const ControlPath path(binding->path);
    if (!path.Find(Input::Devices()).empty()) continue;
    // For a known layout the whole path is noted, which points at the control that isn't there.
    // For an unknown one the name of the layout is enough, and all its bindings become one entry.
    unknown.insert(InputLayout::Find(path.Layout()) ? binding->path : path.Layout());
  }
  EXPECT_THAT(unknown,
              UnorderedElementsAre("TouchscreenGestureInputController", "HandheldARInputDevice"));
  asset->Enable();
  EXPECT_THAT(world.lines.Texts(), IsEmpty()) << "all composites, processors, interactions known";
}

TEST_F(InputAssetTest, ActionsAreFoundByExactNameInTheOrderOfTheMaps) {
  // More than one map has a Move. The bare name finds the one in the earliest map, and the map's
  // name in front picks another.
  EXPECT_EQ(asset->FindAction("Move")->Describe(), "Player/Move");
  EXPECT_EQ(asset->FindAction("XRI Left Locomotion/Move")->MapName(), "XRI Left Locomotion");
  EXPECT_EQ(asset->FindAction(asset->FindAction("Jump")->Id()), asset->FindAction("Jump"));
  // The name in the asset ends with a space, and a search without it finds nothing.
  EXPECT_TRUE(asset->FindMap("XRI LeftHand Animations")->FindAction("Index Finger "));
  EXPECT_FALSE(asset->FindMap("XRI LeftHand Animations")->FindAction("Index Finger"));
  EXPECT_FALSE(asset->FindAction("move"));
  // The same failed search gives null above and throws here, as asked by the second argument.
  EXPECT_THROW(asset->FindAction("move", true), std::invalid_argument);

  InputAction* action = nullptr;
  // Only the field that is set has to match. The action comes back through the pointer, and -1
  // means that no binding fits.
  EXPECT_EQ(asset->FindBinding({.path = "<Mouse>/delta"}, &action), 1);
  EXPECT_EQ(action, asset->FindAction("Look"));
  EXPECT_EQ(asset->FindBinding({.groups = "Nobody"}, &action), -1);
}

TEST_F(InputAssetTest, AMaskLeavesOnlyTheBindingsOfItsGroups) {
  asset->Enable();
  asset->SetBindingMask(BindingMask{.groups = "ALL"});
  devices.keyboard.Press(Key::W);
  devices.keyboard.Press(Key::Space);
  world.Frames();
  EXPECT_EQ(asset->FindAction("Move")->Read<Vector2>(), Vector2(0, 1));
  // Space is held too, but its bindings aren't in the group that the mask leaves.
  EXPECT_EQ(asset->FindAction("Jump")->Phase(), ActionPhase::Waiting);
  // An empty mask lifts the limit. The asset is then restricted to the mouse, so Move lets go at
  // once although W is still down.
  asset->SetBindingMask({});
  asset->SetDevices(std::vector<Ref<InputDevice>>{&devices.mouse});
  EXPECT_EQ(asset->FindAction("Move")->Phase(), ActionPhase::Waiting);
}

TEST_F(InputAssetTest, SceneFilesReferToTheAssetAndToItsActions) {
  struct Reader : Component {
    Ref<InputAction> action;
  };
  // Registered so that the scene file below can name this type and its field.
  Types::Add<Reader>().Field<&Reader::action>("action");
  const Json file = ParseJson(R"({"objects": [{"name": "a", "components": [
      {"type": "PlayerInput", "actions": "@input/ZevrinInputAsset"},
      {"type": "Reader", "action": "@input/ZevrinInputAsset#XRI Left/Grip Position"},
      {"type": "Reader", "action": "@input/ZevrinInputAsset#Player/Dance"}]}]})");
  Building building;
  const SceneObject& object = *BuildObjects(file, "Test.json").front();
  // The building is finished before the objects are looked at.
  building.Finish();
  // The fixture didn't enable anything, so this is the work of the PlayerInput from the file.
  EXPECT_TRUE(asset->FindMap("Player")->IsEnabled());
  EXPECT_EQ(object.Get<Reader>()->action, asset->FindAction("XRI Left/Grip Position"));
  // There is no action Dance. That costs one line in the log, which names the place counted from
  // zero, and the rest is still built.
  EXPECT_THAT(world.lines.Texts(), ElementsAre(HasSubstr("components[2].action: \"@input/")));
}

TEST_F(InputAssetTest, WhatIsNoInputAssetIsRefused) {
  // In turn: no maps at all, another version, and an action of a type that doesn't exist.
  for (const char* text :
       {"{}", R"({"version": 2, "maps": []})",
        R"({"maps": [{"name": "a", "actions": [{"name": "b", "type": "c"}]}]})"}) {
    EXPECT_THROW(InputAsset::Make(ParseJson(text)), std::invalid_argument) << text;
  }
}

}  // namespace
}  // namespace engine
