/*
 * Checks who sets off a trigger, what happens while he is there, and that everything is put back
 * when he leaves, vanishes or the trigger itself ends. Some tests call the trigger methods
 * directly on a person who stands far away, so no physics interferes; others move people into
 * boxes and let the world run, so that the engine reports entering and leaving. A person made with
 * false stands for another client's player.
 */
#include "engine/view/MeshRenderer.h"
#include "world/Layers.h"
#include "world/props/Doors.h"
#include "world/props/SharedAssets.h"
#include "world/props/Surfaces.h"
#include "world/props/Triggers.h"
#include "world/props/tests/PropsTest.h"

namespace zevrin::world::props {
namespace {

using namespace engine;
using TriggersTest = PropsTest;

TEST_F(TriggersTest, OnlyTheOwnPlayerAndASpectatorSetOffAnEnterTrigger) {
  auto& trigger = world.Add<EnterTrigger>();
  trigger.EnterTriggerEvent.Add(&count, &Count::Add);
  auto& other = Somebody(false);
  // He has the player's tag but no manager, so Counts turns him away.
  trigger.WhenTriggerEntered(other);
  EXPECT_EQ(count.times, 0);
  other.Owner().tag = "SpectatorCamera";
  trigger.WhenTriggerEntered(other);
  EXPECT_EQ(count.times, 1);
  // The spectator raised the event without passing through WhenPlayerEntered, which alone sets the
  // manager.
  EXPECT_FALSE(trigger.interactionManager);
}

TEST_F(TriggersTest, ALiftTakesWhoeverItsTriggerTellsOf) {
  // The trigger hands the manager of whoever enters to SetParent, so the test only has to move the
  // player into the box.
  Build(
      R"({"name": "Lift", "children": [{"name": "Walls"}], "components": [{"type": "BoxCollider", "isTrigger": true}, {"type": "Animator"},
    {"type": "EnterTrigger", "EnterTriggerEventInter": [{"to": ".", "on": "PlatformMove", "call": "SetParent"}]},
    {"type": "PlatformMove", "boxCollider": ".", "colliders": "Walls", "liftAnimator": "."}]})");
  // The lift's animator is given no states, and exactly three warnings about that are expected by
  // the end.
  complaints.assign(3, "Lift has no such state to play");
  auto& you = Somebody().GetTransform();
  you.SetPosition({});
  world.Seconds(0.2);
  EXPECT_EQ(you.Parent(), &Find<Transform>("Lift"));
  EXPECT_TRUE(IsSeen("Walls"));
  Find<PlatformMove>("Lift").UnSetParent();
  EXPECT_EQ(you.Parent(), nullptr);

  // Taken aboard again, so that he hangs below the lift when it is destroyed; he must be let go
  // first or he would end with it.
  Find<PlatformMove>("Lift").SetParent(you.Owner().GetDownwards<InteractionManager>());
  DestroyNow(&Find<PlatformMove>("Lift").Owner());
  EXPECT_TRUE(you.Owner().IsActiveInHierarchy()) << "he goes on without it";
}

TEST_F(TriggersTest, ADoorIsOpenAsLongAsAnybodyIsThere) {
  // Two kinds of door share one place. The leaf is switched off by opening and on by closing, so
  // an inactive leaf means an open door.
  Build(
      R"({"name": "Wings", "components": [{"type": "BoxCollider", "isTrigger": true}, {"type": "Animator"},
    {"type": "SlidingDoorsController", "leftDoorAnimator": ".", "rightDoorAnimator": "."}]},
    {"name": "Door", "components": [{"type": "BoxCollider", "isTrigger": true}, {"type": "EnterTriggerDoor",
      "OpenDoor": [{"to": "Leaf", "call": "SetActive", "with": false}],
      "CloseDoor": [{"to": "Leaf", "call": "SetActive", "with": true}]}]},
    {"name": "Leaf"})");
  auto& wings = Find<Animator>("Wings");
  GiveFlags(wings, {"isOpen"});
  const auto isOpen = [&] {
    world.Seconds(0.3);
    // Both doors must agree at each step, the one by its flag and the other by its leaf.
    EXPECT_EQ(wings.GetBool("isOpen"), !IsSeen("Leaf"));
    return !IsSeen("Leaf");
  };
  auto& you = Somebody().GetTransform();
  auto& other = Somebody(false);
  EXPECT_FALSE(isOpen());
  other.GetTransform().SetPosition({});
  EXPECT_TRUE(isOpen());
  you.SetPosition({});
  EXPECT_TRUE(isOpen());
  you.SetPosition({9, 0, 0});
  // The other one is still inside, so the player's leaving must not close the door.
  EXPECT_TRUE(isOpen());
  // He ends inside the box instead of walking out, and the doors must notice that as well.
  DestroyNow(&other.Owner());
  EXPECT_FALSE(isOpen()) << "somebody may also vanish there";
}

TEST_F(TriggersTest, APortalDoesNotSendBackWhoArrives) {
  Build(
      R"({"name": "A", "components": [{"type": "BoxCollider", "isTrigger": true}, {"type": "MeshRenderer"},
      {"type": "PortalWithUVScroll", "targetPortal": "B", "scrollSettings": [{"renderer": "."}]}]},
    {"name": "B", "position": [9, 0, 0], "components": [{"type": "BoxCollider", "isTrigger": true}, {"type": "PortalWithUVScroll", "targetPortal": "A"}]})");
  auto& you = Somebody().GetTransform();
  you.SetPosition({});
  // Still waiting at the first portal: it sends nobody on within 1.9 seconds.
  world.Seconds(1.9);
  EXPECT_THAT(you, IsAt(Vector3::zero));
  // He then stands in the box of B for longer than the wait at A took, so B would have sent him
  // back if arriving counted as entering.
  world.Seconds(4);
  EXPECT_THAT(you, IsAt(Vector3{9, 0, 0}));
  EXPECT_NEAR(Find<Renderer>("A").OwnMaterial().textureOffset.x, 1, 0.02f);
}

TEST_F(TriggersTest, PadsComeToRestAgainAndLeaveTheSharedMaterialAlone) {
  Build(
      R"({"name": "Glow", "components": [{"type": "MeshRenderer"}, {"type": "AdvancedTriggerAnimatorUVScroll", "targetRenderer": ".", "targetTransform": "."}]},
    {"name": "Belt", "components": [{"type": "SmoothUVScrollAndAnimatorTrigger", "scrollSettings": [{"scrollSpeed": [1, 0]}]}]})");
  auto& shared = Assets::Make<Material>("Shared");
  shared.colors["_EmissionColor"] = {0.5f, 0.25f, 0, 1};
  SetMaterial(Find<Renderer>("Glow"), &shared);
  // Lets the pads start before anybody comes, so that they know the look to return to.
  world.Frames();
  auto& you = Somebody();
  auto& belt = Find<SmoothUVScrollAndAnimatorTrigger>("Belt");
  // A reference into the renderer's own material, so it shows later changes without being fetched
  // again.
  const auto& glow = Find<Renderer>("Glow").OwnMaterial().colors["_EmissionColor"];
  for (const auto* pad : {"Glow", "Belt"}) Find<PlayerTrigger>(pad).WhenTriggerEntered(you);
  world.Seconds(6);
  // Green rises from 0.25 to 1.5, six times as much; after leaving, red is back at its 0.5.
  EXPECT_NEAR(glow.g, 1.5f, 0.01f);
  EXPECT_EQ(Find<Transform>("Glow").LocalScale().x, 1.5f);
  EXPECT_NEAR(belt.scrollSettings[0].currentSpeed.x, 1, 0.01f);
  for (const auto* pad : {"Glow", "Belt"}) Find<PlayerTrigger>(pad).WhenTriggerLeft(you);
  world.Seconds(6);
  EXPECT_NEAR(glow.r, 0.5f, 0.01f);
  EXPECT_EQ(Find<Transform>("Glow").LocalScale().x, 1);
  // What the belt lacks while gathering speed it makes up while slowing down, so six seconds at
  // speed 1 come to about 6.
  EXPECT_NEAR(belt.scrollSettings[0].currentOffset.x, 6, 0.05f);
  // The scrolling and glowing went to a copy, and other users of the shared material see nothing
  // of it.
  EXPECT_EQ(shared.textureOffset, Vector2::zero);
}

TEST_F(TriggersTest, AWindowEndsClosedAlsoWhenItHadNoTimeToOpen) {
  auto &shut = Assets::Make<Mesh>("Shut"), &open = Assets::Make<Mesh>("Open");
  shut.vertices = {{0, 0, 0}};
  open.vertices = {{0, 2, 0}};
  auto& window = world.Add<WindowAndCharacterWithPreAnimation>();
  window.skinnedMeshRenderer = &window.Owner().Add<SkinnedMeshRenderer>();
  window.skinnedMeshRenderer->sharedMesh = &shut;
  window.Owner().Add<BlendShapes>().shapes = {&open};
  // After one second the weight is 25 of 100, so a vertex that opens by 2 stands at 0.5.
  window.blendShapeAnimationSpeed = 25;
  const auto height = [&] { return window.skinnedMeshRenderer->sharedMesh->vertices[0].y; };
  auto& you = Somebody();
  // The second visit shows that the window is ready again after closing.
  for (int visit = 0; visit < 2; ++visit) {
    window.WhenTriggerEntered(you);
    world.Seconds(1);
    // A second entry halfway must neither throw the window back nor keep it from closing.
    window.WhenTriggerEntered(you);
    EXPECT_NEAR(height(), 0.5f, 0.03f);
    world.Seconds(5.2);
    EXPECT_EQ(height(), 0);
  }
}

TEST_F(TriggersTest, LasersNoticeWhatIsNotHiddenFromRays) {
  Build(R"({"name": "Laser", "components": [{"type": "AudioSource"}, {"type": "LineRenderer"},
    {"type": "LaserHarp", "AudioSource": "."}, {"type": "LaserPad", "AudioSource": ".", "Rend": "."}]})");
  auto& hand = Somebody();
  hand.GetTransform().SetPosition({0, 3, 0});
  // The hand's centre is at 3 and its radius is 0.5, so the beam ends at 2.5. On the ignored layer
  // it runs its full 10.
  for (const auto& [layer, reach] :
       {std::pair{Layer::Default, 2.5f}, {Layer::IgnoreRaycast, 10.f}}) {
    hand.Owner().layer = NumberOf(layer);
    Find<LaserPad>("Laser").WhenTriggerEntered(hand);
    world.Frames(2);
    EXPECT_NEAR(Find<LineRenderer>("Laser").points[1].y, reach, 0.05f);
    // The first entry switches the pad on. The second must be ignored, for a counted one would
    // switch it off again.
    EXPECT_TRUE(Find<LaserPad>("Laser").IsOn);
  }
}

TEST_F(TriggersTest, ARoomIsNeverEmptierThanEmpty) {
  auto& room = world.Add<CounterDressRoom>();
  room.counterText = &world.Add<Label>();
  auto &you = Somebody(), &guest = Somebody();
  room.WhenTriggerEntered(you);
  room.WhenTriggerEntered(guest);
  EXPECT_EQ(room.counterText->text, "2");
  DestroyNow(&guest.Owner());
  // The count notices a destroyed collider only in its next frame.
  world.Frames();
  EXPECT_EQ(room.counterText->text, "1") << "he has left the space";
  room.SetEnabled(false);
  // Disabling has emptied the list, so this leave finds nobody; counted, it would show "-1"
  // instead of nothing.
  room.WhenTriggerLeft(you);
  EXPECT_EQ(room.counterText->text, "");
}

TEST_F(TriggersTest, ARoomOfSeveralTriggersCountsWhoIsInAnyOfThem) {
  Build(R"({"name": "Room", "components": [{"type": "BoxCollider", "isTrigger": true},
    {"type": "BoxCollider", "isTrigger": true, "center": [1, 0, 0]}, {"type": "CounterDressRoom"}]})");
  auto &you = Somebody().GetTransform(), &guest = Somebody(false).GetTransform();
  // The two boxes meet at 0.5, and a person reaches 0.5 to either side. At -0.8 he touches the
  // first only, at 0.5 both, and at 1.8 the second only.
  constexpr float kFirst = -0.8f, kBoth = 0.5f, kSecond = 1.8f, kOutside = 9;
  // The steps build on each other. From the third to the fourth each person leaves one box but
  // stays in the other, so the count remains 2. In the fifth the guest changes boxes while you go
  // out, which leaves 1.
  const std::tuple<float, float, int> cases[] = {
      {kFirst, kOutside, 1}, {kBoth, kOutside, 1},   {kBoth, kBoth, 2},
      {kSecond, kFirst, 2},  {kOutside, kSecond, 1}, {kOutside, kOutside, 0},
  };
  for (const auto& [yours, guests, count] : cases) {
    you.SetPosition({yours, 0, 0});
    guest.SetPosition({guests, 0, 0});
    world.Seconds(0.1);
    EXPECT_EQ(Find<CounterDressRoom>("Room").Counter, count) << yours << ' ' << guests;
  }
}

TEST_F(TriggersTest, AnActionLogsWhatItIsGiven) {
  auto& action = Assets::Make<AtomActionLog>("Action");
  action.logMessage = "Coins";
  // Called by name, once with a number and once without, as events from a scene may do.
  Types::Call(action, "Do", {7});
  Types::Call(action, "Do", {});
  // Other lines may stand in the log as well, so only these two are asked for.
  EXPECT_THAT(world.lines.Texts(),
              testing::IsSupersetOf({"[AtomActionLog] Coins 7", "[AtomActionLog] Coins"}));
}

TEST_F(TriggersTest, APanelIsForTheOwnPlayerAndMusicComesBackAfterTwoEntries) {
  auto& panel = world.Add<PanelVisibilityController>();
  panel.panel = &SceneObject::Make("Panel");
  auto& mute = world.Add<MuteSoundTrigger>();
  mute.VolumeMusic = &Assets::Make<SharedFloat>("Volume");
  mute.VolumeMusic->Set(0.7f);
  // Starting hides the panel, which was made visible; without this frame the check for the
  // stranger would fail.
  world.Frames();
  panel.WhenTriggerEntered(Somebody(false));
  EXPECT_FALSE(IsSeen("Panel"));

  auto& you = Somebody();
  panel.WhenTriggerEntered(you);
  EXPECT_TRUE(IsSeen("Panel"));
  for (int i = 0; i < 2; ++i) mute.WhenTriggerEntered(you);
  // Two entries need two leaves: the first still leaves silence, the second brings back 0.7.
  for (const float volume : {0.f, 0.7f}) {
    mute.WhenTriggerLeft(you);
    EXPECT_EQ(mute.VolumeMusic->Get(), volume);
  }
}

TEST_F(TriggersTest, WhatASpaceDidToCursorAndMusicEndsWithIt) {
  Cursor::SetLock(CursorLock::None);
  Cursor::SetVisible(true);
  auto& volume = Assets::Make<SharedFloat>("Volume");
  volume.Set(0.7f);
  auto& zone = SceneObject::Make("Zone");
  zone.Add<PanelVisibilityController>().panel = &SceneObject::Make("Panel");
  zone.Add<MuteSoundTrigger>().VolumeMusic = &volume;
  world.Frames();
  auto& you = Somebody();
  auto& panel = *zone.Get<PanelVisibilityController>();
  panel.WhenTriggerEntered(you);
  panel.WhenTriggerLeft(you);
  // Leaving alone keeps the cursor locked; only the end of the zone gives back what was there
  // before the visit.
  EXPECT_EQ(Cursor::Lock(), CursorLock::Locked);
  // He doesn't leave this one, so the volume can only come back through disabling.
  zone.Get<MuteSoundTrigger>()->WhenTriggerEntered(you);
  EXPECT_EQ(volume.Get(), 0);
  DestroyNow(&zone);
  EXPECT_EQ(Cursor::Lock(), CursorLock::None);
  EXPECT_TRUE(Cursor::IsVisible());
  EXPECT_EQ(volume.Get(), 0.7f);
}

TEST_F(TriggersTest, AWatcherTellsOnlyOfNumbersThatMeetItsConditions) {
  auto& score = Assets::Make<SharedInt>("Score");
  auto& aboveTwo = Assets::Make<IntGreaterThanCondition>("AboveTwo");
  aboveTwo.compareValue = 2;
  auto& object = SceneObject::Make("Watcher");
  // Kept inactive until variable, conditions and listener are set, so that the watcher doesn't
  // start without them.
  object.SetActive(false);
  auto& watcher = object.Add<SharedIntWatcher>();
  watcher.variable = &score;
  watcher.conditions = {&aboveTwo};
  watcher.OnChanged.Add(&count, &Count::Add);
  object.SetActive(true);
  // Of these only 3 is greater than 2; 2 itself is not, so the listener is called once.
  for (const int value : {2, 3, 1}) score.Set(value);
  EXPECT_EQ(count.times, 1);
}

}  // namespace
}  // namespace zevrin::world::props
