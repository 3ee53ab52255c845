/*
 * Plays the samples with two clients in one process and checks that both see the same. The fixture
 * gives the shared schema rows for the samples and registers their tables before a test makes any
 * object. A test then usually makes something at one side, waits with Arrived() for its copy at
 * the other, acts on one of the two and lets the world pass until the effect has travelled. The
 * robot arm's own tests need a single object and no second client.
 */
#include "engine/loop/Clock.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "engine/view/MeshRenderer.h"
#include "quellin/bridge/tests/Meeting.h"
#include "quellin/periphery/samples/Carrying.h"
#include "quellin/periphery/samples/Cosmetics.h"
#include "quellin/periphery/samples/Flowers.h"
#include "quellin/periphery/samples/RobotArm.h"
#include "quellin/periphery/samples/SampleTables.h"
#include "quellin/periphery/samples/tests/SampleTest.h"

namespace quellin::periphery::samples {
namespace {

using engine::Animator, engine::Key, engine::SceneObject, engine::Vector3, sync::QuellinSync;
using ::testing::IsEmpty;
using Side = bridge::Meeting::Side;

/// Two clients in one room.
struct PlayTest : SampleTest {
  PlayTest() {
    const TestField number{std::int32_t{0}};
    auto& schema = world.schema;
    schema.components[120] = {"Counter", {number}};
    schema.components[121] = {"Flower", {{std::uint32_t{0}}}};
    schema.components[122] = {"Crate", {{false}}};
    schema.components[123] = {"Cosmetics", std::vector(5, number)};
    // The text comes before the number, since the crate's table binds path to field 0 and
    // pathDirtyCounter to field 1.
    schema.components[124] = {"Node", {{interpolation::Text()}, number}};
    schema.commands[60] = {"AddOne", {}};
    schema.commands[61] = {"ResetToZero", {}};
    schema.commands[62] = {"SetTrigger", {{interpolation::Text()}}};
    // The ids stand in the order of the members of SampleRows, components first: 120 is the
    // counter, 124 the node and 62 the trigger. They must match the rows added above.
    for (const auto& table : SampleTables({120, 121, 122, 123, 124, 60, 61, 62})) {
      sync::QuellinSyncBaked::Register(table);
    }
    // The tests begin at one fixed time, whatever the machine's clock says.
    engine::FrameClock::SetUtc(std::chrono::system_clock::from_time_t(1'700'000'000));
  }
  // A logged warning fails a test even if its own expectations hold.
  void TearDown() override { EXPECT_THAT(world.lines.Texts(engine::LogLevel::Warning), IsEmpty()); }

  template <class T>
  static std::vector<T*> All(const Side& side) {
    // Searching from the roots of one side's scene keeps an object apart from its copy at the
    // other side.
    std::vector<T*> all;
    for (const auto* root : side.scene.Roots()) {
      for (T* each : root->GetAllDownwards<T>()) all.push_back(each);
    }
    return all;
  }
  template <class T>
  T& Arrived(const Side& side) {
    world.Until([&] { return !All<T>(side).empty(); });
    world.Pass(2);
    // If nothing came in time, at() throws and ends the test instead of handing out a reference to
    // nothing. With several matches, the first one found is returned.
    return *All<T>(side).at(0);
  }
  static SceneObject& MakeAt(const Side& side, const std::string& name, const Vector3& place = {}) {
    // The scope has to outlive the call to Make, so that the object lands in the scene of this
    // side and belongs to its client.
    const sync::ActiveSceneScope scope(side.scene);
    return Make(name, place);
  }
  SceneObject& Player(const Side& side) {
    auto& character = MakeAt(side, "Character");
    // Both sides share one keyboard. The controls are switched on for this character and not for
    // its copy, so that a key acts once.
    character.GetTransform().Find("Controls")->Owner().SetActive(true);
    world.Pass();
    return character;
  }
  FlowersHandler& Handler(const Side& side) {
    const sync::ActiveSceneScope scope(side.scene);
    auto& label = world.TestWorld::Add<engine::Label>();
    // The label stays inactive until the handler knows it, so that the handler does not start
    // without a text to write to.
    label.Owner().SetActive(false);
    auto& handler = label.Owner().Add<FlowersHandler>();
    handler.flowersCountText = &label;
    label.Owner().SetActive(true);
    return handler;
  }
  void Tap(Key key) {
    // The world passes after the press and again after the release, so that each change of the key
    // is noticed and a second tap counts as a new one.
    devices.keyboard.Press(key);
    world.Pass(2);
    devices.keyboard.Release(key);
    world.Pass(2);
  }

  bridge::Meeting world;
  engine::TestDevices devices;
  // These refer into the world and so must be declared after it.
  Side &here = world.here, &there = world.there;
};

TEST_F(PlayTest, FlowersArePlantedOnGroundCountedAndClearedForBoth) {
  // The counter is made at the other side, which thus has authority over it: a flower planted here
  // is counted there first.
  MakeAt(there, "Counter");
  Arrived<Counter>(here);
  auto &mine = Handler(here), &theirs = Handler(there);
  Player(here);
  Tap(Key::P);
  // Nothing lies under the player yet, so there is no ground to plant on.
  EXPECT_THAT(All<Flower>(here), IsEmpty());

  world.TestWorld::Add<engine::BoxCollider>().GetTransform().SetPosition({0, -0.5f, 1});
  Tap(Key::P);
  // A Ref becomes empty when its object is destroyed, which lets the test ask for the flower later
  // without touching a dead object.
  const engine::Ref first = &Arrived<Flower>(there);
  EXPECT_EQ(first->state, FlowerState::Bud);
  EXPECT_NEAR(first->GetTransform().Position().z, 1, 0.01);
  // It is enough to wait for this side: the count changes at the other one, which has authority,
  // and comes back here afterwards.
  EXPECT_TRUE(world.Until([&] { return mine.flowersCountText->text == "1"; }));
  EXPECT_EQ(theirs.flowersCountText->text, "1");
  EXPECT_TRUE(Arrived<Grab>(there).animator->GetBool("Plant"));

  // With room for one flower, the second takes the place of the first, and the count stays at 1.
  mine.maxFlowers = 1;
  world.Pass(60);
  Tap(Key::P);
  world.Pass(30);
  EXPECT_FALSE(first);
  EXPECT_EQ(All<Flower>(there).size(), 1);
  EXPECT_EQ(theirs.flowersCountText->text, "1");

  theirs.ClearFlowersFromUI();
  EXPECT_TRUE(world.Until([&] { return All<Flower>(here).empty() && All<Flower>(there).empty(); }));
  EXPECT_EQ(mine.flowersCountText->text, "0");

  Tap(Key::P);
  here.bridge->Disconnect();
  EXPECT_TRUE(world.Until([&] { return All<Flower>(here).empty(); }));
  auto& later = Handler(here);
  // The value is set while the bridge is down; the new handler must show it once the connection is
  // back.
  MakeAt(here, "Counter").Get<Counter>()->count = 3;
  here.bridge->Reconnect();
  EXPECT_TRUE(world.Until([&] { return later.flowersCountText->text == "3"; }));
}

TEST_F(PlayTest, WhoComesLateSeesAFlowerAsFarAsItIs) {
  auto& planted = *MakeAt(here, "Flower").Get<Flower>();
  planted.Plant();
  // Moving the planting time back by 7 makes the flower older than it is, so its copy must begin
  // in a later state and not as a bud.
  planted.timePlanted -= 7;
  auto& seen = Arrived<Flower>(there);
  EXPECT_EQ(seen.state, FlowerState::Flower);
  EXPECT_FLOAT_EQ(seen.pieChart->FillAmount(), 0.4f);
  EXPECT_TRUE(seen.parts[1]->IsActive() && !seen.parts[0]->IsActive());
  // For the copy the later state is where it starts and not a change, so it shows no sparks; the
  // client that planted it does.
  EXPECT_FALSE(seen.sparks->IsPlaying());
  EXPECT_TRUE(planted.sparks->IsPlaying());
  world.Pass(185);
  EXPECT_EQ(seen.Owner().Get<Animator>()->GetInteger("State"), 3);
  EXPECT_FALSE(seen.canvas->IsActive());
}

TEST_F(PlayTest, ACrateChangesHandsOnlyWhenItIsSetDown) {
  // Both clients have one world of bodies, in which the crate must not meet itself.
  engine::Physics::SetLayersCollide(0, 0, false);
  auto& grab = *Player(here).Get<Grab>();
  auto& mine = *MakeAt(here, "Crate").Get<Grabbable>();
  auto& theirs = Arrived<Grabbable>(there);
  // The copy without authority follows replicated data, so physics must not move it as well.
  EXPECT_TRUE(theirs.Body().isKinematic);
  mine.RequestPickup();
  grab.PickUp(&mine);
  EXPECT_EQ(mine.GetTransform().Position(), Vector3(0, 2, 0));
  // This request comes while the crate is in the other's hands and has to be refused: the copy
  // stays in the holder's socket and gains no authority.
  theirs.RequestPickup();
  world.Pass(30);
  EXPECT_TRUE(theirs.isBeingCarried);
  EXPECT_EQ(theirs.GetTransform().Parent(), Arrived<Grab>(there).holdSocket.Get());
  EXPECT_FALSE(theirs.Owner().Get<QuellinSync>()->HasStateAuthority());

  grab.Drop(3);
  world.Pass(30);
  // The throw's forward speed is still 3 after thirty passes, as gravity changes the height alone.
  EXPECT_NEAR(mine.Body().Velocity().z, 3, 0.01);
  EXPECT_FALSE(theirs.isBeingCarried);
  theirs.RequestPickup();
  EXPECT_TRUE(world.Until([&] { return mine.isBeingCarried; }));
  EXPECT_TRUE(mine.Body().isKinematic);
}

TEST_F(PlayTest, ABumpTakesACrateThatHasRestedForASecond) {
  engine::Physics::SetLayersCollide(0, 0, false);
  MakeAt(here, "Crate");
  auto& crate = Arrived<Grabbable>(there);
  const engine::Contact bump{&Player(there).Add<engine::BoxCollider>()};
  // The passes at the end of the first round serve twice: they show that a bump on a fresh crate
  // takes nothing, and they give it the rest that lets the second bump succeed.
  for (const bool hasRested : {false, true}) {
    crate.WhenContactBegan(bump);
    world.Pass(70);
    EXPECT_EQ(crate.Owner().Get<QuellinSync>()->HasStateAuthority(), hasRested);
  }
  EXPECT_FALSE(crate.Body().isKinematic);
}

TEST_F(PlayTest, ACrateFallsFromTheHandsOfWhoeverGoes) {
  auto& grab = *Player(here).Get<Grab>();
  const engine::Ref crate = MakeAt(here, "Crate").Get<Grabbable>();
  crate->RequestPickup();
  grab.PickUp(crate);
  world.Pass(2);
  // Switching the carrier off stands for its leaving. The crate must be let go before that, or it
  // would become inactive together with its parent.
  grab.Owner().SetActive(false);
  world.Pass(2);
  EXPECT_FALSE(crate->isBeingCarried || crate->Body().isKinematic);
  EXPECT_TRUE(crate->Owner().IsActiveInHierarchy());
}

TEST_F(PlayTest, TheButtonTakesOverArmAndCrate) {
  engine::Physics::SetLayersCollide(0, 0, false);
  MakeAt(here, "Crate");
  MakeAt(here, "Flower");  // stands for the arm
  auto& panel = SceneObject::Make("Panel");
  panel.SetActive(false);
  auto& authority = panel.Add<RobotArmAuthority>();
  authority.crate = Arrived<Grabbable>(there).Owner().Get<QuellinSync>();
  authority.robotArm = Arrived<Flower>(there).Owner().Get<QuellinSync>();
  authority.authorityMessage = &SceneObject::Make("Yours");
  authority.remoteMessage = &SceneObject::Make("Theirs");
  authority.requestAuthorityButton = &panel.Add<engine::Button>();
  panel.SetActive(true);
  // Crate and arm were both made at the other side, so authority lies there until it is asked for.
  EXPECT_FALSE(authority.authorityMessage->IsActive());
  authority.RequestAuthority();
  world.Pass(30);
  EXPECT_TRUE(authority.authorityMessage->IsActive() && authority.robotArm->HasStateAuthority());

  // Only the crate goes back, while the arm stays; losing one of the two is enough to show the
  // message again and offer the button.
  Arrived<Grabbable>(here).RequestPickup();
  world.Pass(30);
  EXPECT_TRUE(authority.remoteMessage->IsActive() &&
              authority.requestAuthorityButton->interactable);

  authority.RequestAuthority();
  // The button is locked while the answer is awaited and freed again even though the carried crate
  // is refused.
  EXPECT_FALSE(authority.requestAuthorityButton->interactable);
  world.Pass(30);
  EXPECT_FALSE(authority.crate->HasStateAuthority()) << "it is being carried";
  EXPECT_TRUE(authority.requestAuthorityButton->interactable);
}

TEST_F(PlayTest, OthersSeeWhatOneWearsAndThatOneWaves) {
  auto& mine = *Player(here).Get<CosmeticsChanger>();
  mine.ChangeAllCosmetics(0, -1, -1, 0, 0);
  auto& theirs = Arrived<CosmeticsChanger>(there);
  EXPECT_TRUE(theirs.hats[0]->IsActive() && theirs.backpacks[0]->IsActive());
  EXPECT_FALSE(theirs.sparks->IsPlaying());

  // The first number chooses the hat, and 99 lies beyond the backpacks, so none is shown. This is
  // a change to a character already seen, unlike the look it arrived with, and so it sets off the
  // sparks.
  mine.ChangeAllCosmetics(1, -1, -1, 99, 99);
  Tap(Key::W);
  world.Pass(30);
  EXPECT_TRUE(theirs.hats[1]->IsActive());
  EXPECT_FALSE(theirs.hats[0]->IsActive() || theirs.backpacks[0]->IsActive());
  EXPECT_TRUE(theirs.sparks->IsPlaying());
  EXPECT_TRUE(theirs.Owner().Get<Animator>()->GetBool("Wave"));

  auto &before = engine::Assets::Make<engine::Texture>("Pale"),
       &tone = engine::Assets::Make<engine::Texture>("Tanned");
  mine.bodyRenderer = &mine.Owner().Add<engine::MeshRenderer>();
  mine.bodyRenderer->OwnMaterial().textures["_MainTex"] = &before;
  mine.skinTones = {&before, &tone};
  // Calling the callback directly tests the choice of texture without a round trip; the new value
  // 1 picks the second skin tone.
  mine.OnSkinToneChanged(0, 1);
  EXPECT_EQ(mine.bodyRenderer->OwnMaterial().FindTexture("_MainTex"), &tone);
}

TEST_F(PlayTest, TheArmStaysInReach) {
  auto& target = *Make("Arm").Get<RobotArm>()->handIKtarget;
  world.Pass();
  EXPECT_FLOAT_EQ(target.LocalPosition().y, 3.3f);
  EXPECT_NEAR(target.LocalAngles().z, 150, 0.01);
  for (const Key key : {Key::U, Key::O, Key::T}) devices.keyboard.Press(key);
  world.Pass(60);
  // The keys are held long enough to meet the limit: the target stays 6.5 from the origin, while
  // the arm turns about its upright axis and the target tilts.
  EXPECT_NEAR(Length(target.Position()), 6.5, 0.01);
  EXPECT_NEAR(target.Parent()->Angles().y, 70, 2);
  EXPECT_NEAR(target.LocalPosition().z, 0, 0.01);
  EXPECT_LT(target.LocalAngles().z, 120);
}

TEST_F(PlayTest, TheClawMissesTakesAndLetsGo) {
  auto& claw = *Make("Arm").GetDownwards<RobotArmHand>();
  Tap(Key::C);
  EXPECT_TRUE(claw.animatorComponent->GetBool("Miss"));
  auto& crate = Make("Crate", {20, 0, 0}).GetTransform();
  world.Pass(3);
  Tap(Key::C);
  // Taking the crate moves it to the claw, from a height of 0 to 0.25.
  EXPECT_EQ(crate.Position(), Vector3(20, 0.25f, 0));
  Make("Crate", {20, -0.8f, 0});  // comes into reach meanwhile
  world.Pass(3);
  Tap(Key::C);
  // A claw that holds something lets go at the next tap, even with a second crate in reach, and
  // physics moves the first one again.
  EXPECT_EQ(crate.Parent(), nullptr);
  EXPECT_FALSE(crate.Owner().Get<engine::Rigidbody>()->isKinematic);
}

}  // namespace
}  // namespace quellin::periphery::samples
