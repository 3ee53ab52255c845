/*
 * Checks what goes on around the start of a headset session: starting, stopping and restarting it,
 * telling VR from a flat screen, setting the display's rate and choosing a controller model. The
 * logged lines serve as the record of what was tried, and in what order.
 */
#include "player/xr/StartUp.h"

#include "player/xr/ControllerModels.h"
#include "player/xr/tests/HeadsetTest.h"

namespace zevrin::player::xr {
namespace {

TEST_F(HeadsetTest, TheHeadsetStartsAfterADelayOrWhenItIsAskedFor) {
  headset.isPluggedIn = false;
  world.Add<ManualXRControl>();
  auto& control = world.Add<ManualXRControl>();
  // The other control keeps its own delay and makes the one attempt that is logged below. With a
  // delay of 0 this one waits until it is asked.
  control.startXRDelay = 0;
  world.Seconds(0.9);
  EXPECT_THAT(world.lines.Texts(), IsEmpty());
  world.Seconds(0.5);
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre("Initializing XR...",
                          "Initializing XR Failed. Check Editor or Player log for details."));

  headset.isPluggedIn = true;
  control.StartXR();
  control.StopXR();
  world.Frames(5);
  EXPECT_FALSE(headset.head) << "stopped on its way";
  control.StartXR();
  world.Frames(5);
  const auto first = headset.head;
  EXPECT_TRUE(first);
  world.Add<XRLoadersRestart>();
  // The reference to the old head is empty after the restart, while a new head has come in its
  // place.
  EXPECT_TRUE(headset.head && !first);
  control.StopXR();
  EXPECT_FALSE(headset.head || manager.ActiveLoader());
}

TEST_F(HeadsetTest, TheFirstAnswerAboutAHeadsetHoldsUntilARecheck) {
  auto& event = world.Add<VROnlyEvent>("Rig");
  auto &inVR = Hear(event.onVR), &flat = Hear(event.onFlatscreen);
  world.Seconds(0.9);
  EXPECT_THAT(flat, IsEmpty());
  world.Seconds(0.3);
  PutOn();
  event.SetEnabled(false);
  event.SetEnabled(true);
  // The headset is on by now, but enabling repeats the answer found before. The repeat writes no
  // line, which is why the list below has just one for non-VR.
  EXPECT_EQ(flat.size(), 2u);
  event.Recheck();
  world.Frames();
  EXPECT_EQ(inVR.size(), 1u);
  EXPECT_THAT(world.lines.Texts(),
              ElementsAre("[VROnlyEvent] Rig Non-VR event", "[VROnlyEvent] Rig VR event"));
}

TEST_F(HeadsetTest, TheDisplayIsAskedForItsHighestRateAndAtLeast72) {
  // The highest rate is found in whatever order they come. 72 is asked for even where only 60 is
  // offered, and is then refused; without a list no line about a rate follows.
  const std::pair<std::optional<std::vector<float>>, const char*> cases[] = {
      {{{72, 120, 90}}, "[OculusSettingsSetter] Refresh rate set to 120"},
      {{{60, 72}}, "[OculusSettingsSetter] Refresh rate set to 72"},
      {std::vector{60.f}, "[OculusSettingsSetter] Refresh rate can't be set to 72"},
      {std::nullopt, "Active loader: Simulated"}};
  for (const auto& [rates, lastLine] : cases) {
    headset.refreshRates = rates;
    world.Add<OculusSettingsSetter>();
    EXPECT_EQ(world.lines.Texts().back(), lastLine);
  }
  // The 72 of the second case stands, as the two cases after it set nothing.
  EXPECT_EQ(headset.refreshRate, 72);
  EXPECT_EQ(OculusSettingsSetter::systemHeadset(), SystemHeadset::Meta_Quest_3);

  manager.loaders.clear();
  world.Add<OculusSettingsSetter>();
  EXPECT_EQ(world.lines.Texts().back(),
            "[OculusSettingsSetter] OculusLoader not found in active loaders");
}

TEST_F(HeadsetTest, TheFirstFittingControllerModelIsPutIntoTheHand) {
  auto &a = SceneObject::Make("A"), &b = SceneObject::Make("B");
  // Gives the first letter of the model's name, or a dash if there is no model or it is not a
  // child of the hand.
  const auto shown = [](const ControllerModel& hand) {
    EXPECT_LE(hand.GetTransform().Children().size(), 1u);
    const auto model = hand.SpawnedModel();
    return model && model->Parent() == &hand.GetTransform() ? model->Owner().name[0] : '-';
  };
  auto& byName = world.Add<XRControllerModel>();
  byName.modelTemplatePairs = {{std::nullopt, &a}, {"No such machine", &a}, {"", &b}, {"", &a}};
  auto& byKind = world.Add<OculusControllerModel>();
  // The first pair that fits decides, even with a null model: Oculus_Quest meets the null of the
  // second pair and shows nothing, though the third has B for it.
  byKind.modelTemplatePairs = {{{SystemHeadset::Meta_Quest_3S}, &a},
                               {{SystemHeadset::Oculus_Quest}, nullptr},
                               {{SystemHeadset::Oculus_Quest, SystemHeadset::Meta_Quest_3}, &b},
                               {{SystemHeadset::Meta_Quest_3, SystemHeadset::Meta_Quest_Pro}, &a}};
  world.Frames();
  EXPECT_EQ(shown(byName), 'B');
  EXPECT_EQ(shown(byKind), 'B');
  EXPECT_THAT(world.lines.Texts(),
              Contains("[OculusControllerModel] currentHeadset 'Meta_Quest_3'. Spawn B "));

  manager.loaders.clear();
  const std::pair<const char*, char> machines[] = {
      {"My Meta Quest Pro", 'A'}, {"Meta Quest 3S", 'B'}, {"Oculus Quest", '-'}, {"Phone", '-'}};
  for (const auto& [machine, model] : machines) {
    auto& hand = world.Add<OculusControllerModel>();
    hand.modelTemplatePairs = byKind.modelTemplatePairs;
    hand.SpawnFor(machine);
    EXPECT_EQ(shown(hand), model) << machine;
  }
}

}  // namespace
}  // namespace zevrin::player::xr
