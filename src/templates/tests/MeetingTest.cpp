/*
 * Plays whole meetings in one process: a local replication server, one bridge per visitor, and a
 * scene for each of them, all driven by one clock that moves only when a test moves it. The tests
 * change an object in Ann's scene, let frames pass, and then compare the copy that has turned up
 * in Ben's scene. The first test walks through a visitor's life, and the others go through the
 * fixture, whose Share makes an object and finds its counterpart. Some tests go the other way,
 * with Ben sending a command or taking over the authority.
 */
#include <gmock/gmock.h>

#include "avatar/AvatarLoader.h"
#include "engine/animation/AnimationTypes.h"
#include "engine/animation/Animator.h"
#include "engine/physics/PhysicsTypes.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/Types.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTypes.h"
#include "local/replication/ReplicationServer.h"
#include "player/PlayerTypes.h"
#include "player/SittingBehaviour.h"
#include "quellin/bridge/BridgeTypes.h"
#include "quellin/bridge/QuellinBridge.h"
#include "quellin/foundation/Log.h"
#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/testing/TestServices.h"
#include "quellin/wire/tests/TestClock.h"
#include "rooms/QuellinExt.h"
#include "rooms/RandomColorForPlayer.h"
#include "schema/Definition.h"
#include "templates/Templates.h"
#include "ui/transforms/TransformUtility.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::templates {
namespace {

using engine::Label;
using player::GlidelCapsulePawn, player::SittingBehaviour, player::SittingMode;
using quellin::bridge::QuellinBridge;
using quellin::sync::QuellinSync;
using testing::Contains, testing::HasSubstr;

/// A server and its clients, each with a scene of its own.
class Meeting {
 public:
  // The component types are registered before anything is copied from a template, and the secret
  // is set before the server is made. The log callback holds this, so a Meeting has to stay where
  // it was built.
  Meeting() {
    engine::Assets::AddFolder(TEST_ASSETS);
    engine::RegisterPhysicsTypes();
    engine::RegisterUiTypes();
    player::RegisterPlayerTypes();
    quellin::bridge::RegisterBridgeTypes();
    RegisterTemplates();
    quellin::RuntimeSettings settings;
    settings.localDevelopmentSecret = "secret";
    quellin::RuntimeSettings::SetInstance(settings);
    server.emplace(
        schema::Definition::Instance(),
        local::ReplicationServerSettings{
            .log = [this](const std::string& line) { log.push_back(line); }, .clock = clock});
    room = server->AddRoom();
  }

  /// Somebody comes in. New objects are theirs until the next one comes.
  QuellinBridge& Enter(const std::string& name) {
    engine::Scenes::SetActive(engine::Scenes::Make(name));
    auto& object = engine::SceneObject::Make("Bridge");
    // The object stays inactive until the bridge has its options and its client, so it does not
    // come alive half set up.
    object.SetActive(false);
    auto& bridge = object.Add<QuellinBridge>();
    bridge.enableClientConnections = bridge.controlTimeScale = false;
    bridge.UseClient(std::make_unique<quellin::core::ClientCore>(schema::Definition::Instance(),
                                                                 quellin::Log::GetLogger<Meeting>(),
                                                                 quellin::ServicesWith(clock)));
    object.SetActive(true);
    bridge.Connect(room);
    // Gives the connection 18 frames (0.3 * 60) before the caller uses the bridge.
    Pass(0.3);
    return bridge;
  }

  // Counts whole frames of a sixtieth of a second: 0.5 gives 30 frames, and the clock then stands
  // 500010 microseconds later. The clock goes first, so the world and the server see the same new
  // time, and the server steps after the clients have had their frame.
  void Pass(double seconds) {
    for (int frames = static_cast<int>(seconds * 60); frames > 0; --frames) {
      clock.Pass(std::chrono::microseconds(16667));
      world.Frames();
      server->Step();
    }
  }

  // The clock and the log are declared before the server, which uses both, so they outlive it.
  quellin::TestClock clock;
  std::vector<std::string> log;
  engine::TestWorld world;
  std::optional<local::ReplicationServer> server;
  quellin::EndpointData room;
};

std::string& NameOf(engine::SceneObject& visitor) {
  return visitor.GetTransform().Find("Name")->Owner().Get<Label>()->text;
}

TEST(Meeting, OthersSeeWhatAVisitorDoes) {
  Meeting meeting;
  // Ben comes first and his scene is kept, because Ann's entry makes hers the active one and the
  // visitor copied below has to be Ann's.
  const engine::Scene bensScene = meeting.Enter("Ben").Owner().GetScene();
  meeting.Enter("Ann");
  auto& ann = engine::Copy(*engine::Template("templates/Visitor"));
  // Place and name are set before the object is activated, so they belong to the state it starts
  // with.
  ann.GetTransform().SetPosition({1, 2, 3});
  NameOf(ann) = "Ann";
  ann.SetActive(true);
  meeting.Pass(0.5);

  // Ben's copy is recognised by its pawn component, as his scene has other roots too, such as the
  // bridge.
  engine::SceneObject* seen = nullptr;
  for (auto* object : bensScene.Roots()) {
    if (object->Get<GlidelCapsulePawn>()) seen = object;
  }
  ASSERT_TRUE(seen);
  EXPECT_EQ(seen->GetTransform().Position(), engine::Vector3(1, 2, 3));
  EXPECT_EQ(NameOf(*seen), "Ann");

  // The second round changes an object that is already shared, so it checks updates where the
  // first checked creation.
  auto& pawn = *ann.Get<GlidelCapsulePawn>();
  pawn.isSprinting = true;
  pawn.SetMoveDirection({0, 0, 1});
  pawn.SetLookRotation(engine::Quaternion(0, 1, 0, 0));
  NameOf(ann) = "Anna";
  meeting.Pass(0.5);
  const auto& copy = *seen->Get<GlidelCapsulePawn>();
  EXPECT_TRUE(copy.isSprinting);
  EXPECT_EQ(copy.MoveDirection(), engine::Vector3(0, 0, 1));
  EXPECT_EQ(copy.LookRotation(), engine::Quaternion(0, 1, 0, 0));
  EXPECT_EQ(NameOf(*seen), "Anna");

  // She stands still for six frames before she sits down.
  pawn.SetMoveDirection({});
  meeting.Pass(0.1);
  ann.Get<SittingBehaviour>()->SetIsSitting(true, SittingMode::SittingLegsCrossed);
  meeting.Pass(0.5);
  EXPECT_TRUE(seen->Get<SittingBehaviour>()->IsSitting());
  EXPECT_EQ(seen->Get<SittingBehaviour>()->sittingMode, SittingMode::SittingLegsCrossed);

  // The server's own log has to name the changes as well; an enum appears there as its number,
  // here 3 for SittingLegsCrossed.
  EXPECT_THAT(meeting.log, Contains(HasSubstr("ArchetypeComponent(index: 1)")));
  EXPECT_THAT(meeting.log, Contains(HasSubstr("Label(text: Anna)")));
  EXPECT_THAT(meeting.log,
              Contains(HasSubstr("SittingBehaviour(IsSitting: True, sittingMode: 3)")));
  EXPECT_THAT(meeting.world.lines.Texts(), testing::IsEmpty());
}

/// Ann makes things, and Ben has his copies of them.
struct OtherTemplates : testing::Test {
  // Ben has already entered when this body runs, since bensScene is initialised before it. Ann
  // therefore comes last, and whatever Share copies is hers.
  OtherTemplates() {
    engine::RegisterAnimationTypes();
    engine::Types::Add<avatar::AvatarLoader>();
    engine::Types::Add<rooms::QuellinVoidCommand>();
    engine::Types::Add<rooms::RandomColorForPlayer>();
    engine::Types::Add<ui::transforms::TransformUtility>();
    engine::Types::Add<voice::AgoraSpatialSpeaker>();
    meeting.Enter("Ann");
  }
  // Runs before the members are destroyed, so the meeting's lines can still be read. Every test of
  // the fixture thus also fails on a warning.
  ~OtherTemplates() override {
    EXPECT_THAT(meeting.world.lines.Texts(engine::LogLevel::Warning), testing::IsEmpty());
  }

  // The same object twice: mine in Ann's scene, seen in Ben's.
  struct Shared {
    engine::SceneObject& mine;
    engine::SceneObject& seen;
  };
  // Takes the last root of Ben's scene for the new copy, so nothing else may be added there while
  // the frames pass. The name check shows if it got hold of another object.
  Shared Share(const std::string& name) {
    auto& mine = engine::Copy(*engine::Template("templates/" + name), {1, 2, 3}, {});
    meeting.Pass(0.5);
    auto& seen = *bensScene.Roots().back();
    EXPECT_EQ(seen.name, "[network] " + name);
    EXPECT_EQ(seen.GetTransform().Position(), engine::Vector3(1, 2, 3));
    return {mine, seen};
  }

  // Must stay above bensScene, whose initialiser calls Enter on it.
  Meeting meeting;
  const engine::Scene bensScene = meeting.Enter("Ben").Owner().GetScene();
};

engine::Transform& Part(const engine::SceneObject& object, std::string_view name) {
  return *engine::Ref(object.GetTransform().Find(name));
}

TEST_F(OtherTemplates, ASwitchIsThrownForAllByAnybody) {
  const auto [mine, seen] = Share("Switch");
  // Ben sends the command although Ann made the switch. The light must be off on both sides after
  // the first command and on again after the second, so a command that is lost or handled twice
  // shows up.
  for (const bool isOn : {false, true}) {
    seen.Get<rooms::QuellinVoidCommand>()->SendCommandToAuthority();
    meeting.Pass(0.5);
    EXPECT_EQ(Part(mine, "Light").Owner().IsActive(), isOn);
    EXPECT_EQ(Part(seen, "Light").Owner().IsActive(), isOn);
  }
}

TEST_F(OtherTemplates, EverybodySeesAPlayersColourAlsoTheFirstOfThePalette) {
  const auto [mine, seen] = Share("Panel");
  // No index is set here, so the colour has to be right without any change after the panel was
  // made.
  for (const auto* panel : {&mine, &seen}) {
    EXPECT_EQ(Part(*panel, "Name").Owner().Get<engine::WorldLabel>()->color, engine::Color::red);
  }
}

TEST_F(OtherTemplates, APanelShowsItsTextAndColourWhereItIsHung) {
  // The puppet is shared first, so that both sides have a hand to hang the panel on.
  const auto puppet = Share("Puppet");
  const auto [mine, seen] = Share("Panel");
  // Index 2 needs a palette of at least three, and each side gets its own.
  for (auto* panel : {&mine, &seen})
    panel->Get<rooms::RandomColorForPlayer>()->colorsPalette.resize(3);
  mine.Get<rooms::RandomColorForPlayer>()->selectedColorIndex = 2;
  NameOf(mine) = "Welcome,\nall of you";
  // The parent comes before the local values, so that these count from the hand.
  mine.GetTransform().SetParent(&Part(puppet.mine, "Hand"));
  mine.GetTransform().SetLocalPosition({0, 1, 0});
  mine.GetTransform().SetLocalScale({2, 2, 2});
  mine.GetTransform().SetLocalRotation({0, 1, 0, 0});
  meeting.Pass(0.5);
  EXPECT_EQ(seen.Get<rooms::RandomColorForPlayer>()->selectedColorIndex, 2);
  EXPECT_EQ(NameOf(seen), "Welcome,\nall of you");
  // The parent must be the hand of Ben's own puppet, not the one in Ann's scene.
  EXPECT_EQ(seen.GetTransform().Parent(), &Part(puppet.seen, "Hand"));
  EXPECT_EQ(seen.GetTransform().LocalPosition(), engine::Vector3(0, 1, 0));
  EXPECT_EQ(seen.GetTransform().LocalScale(), engine::Vector3(2, 2, 2));
  EXPECT_TRUE(Same(seen.GetTransform().LocalRotation(), engine::Quaternion(0, 1, 0, 0)));
}

TEST_F(OtherTemplates, WhoeverIsGivenAPanelHearsOfTheColourThatCameWithItAndOfNoneLater) {
  // Notes the red part of each colour it is told. The palette below has red equal to the index, so
  // a heard 3 means index 3.
  struct Ears : engine::Component {
    std::vector<float> heard;
    void Hear(engine::Color color) { heard.push_back(color.r); }
  };
  const auto [mine, seen] = Share("Panel");
  for (auto* panel : {&mine, &seen}) {
    panel->Get<rooms::RandomColorForPlayer>()->colorsPalette = {
        {0, 0, 0, 1}, {1, 0, 0, 1}, {2, 0, 0, 1}, {3, 0, 0, 1}, {4, 0, 0, 1}, {5, 0, 0, 1}};
    panel->Get<QuellinSync>()->authorityTransferConfig =
        quellin::sync::AuthorityTransferConfig::Stealing;
  }
  auto& ears = seen.Add<Ears>();
  seen.Get<rooms::RandomColorForPlayer>()->onColorSet.Add(&ears, &Ears::Hear);
  // A reference into Ann's component: writing it changes her panel, and reading it later shows
  // what came back from Ben.
  int& index = mine.Get<rooms::RandomColorForPlayer>()->selectedColorIndex;
  index = 3;
  meeting.Pass(0.5);

  index = 4;  // arrives together with the authority
  // Moves the clock and the clients for 12 frames, about 0.2 seconds, but leaves the server alone.
  // With Pass, index 4 would reach Ben before the transfer and the case would not arise.
  for (int i = 0; i < 12; ++i) {
    meeting.clock.Pass(std::chrono::microseconds(16667));
    meeting.world.Frames();
  }
  const auto ben = seen.Get<QuellinSync>()->QuellinBridge()->ClientID();
  const auto ann = mine.Get<QuellinSync>()->QuellinBridge()->ClientID();
  mine.Get<QuellinSync>()->TransferAuthority(ben, quellin::AuthorityType::Full);
  meeting.Pass(0.5);
  // Ben may set the index below only if the authority really is his, so the test ends here
  // otherwise.
  ASSERT_TRUE(seen.Get<QuellinSync>()->HasStateAuthority());
  // 4 is heard exactly once, though Ben is the authority by the time the frames are over.
  EXPECT_THAT(ears.heard, testing::ElementsAre(3, 4));

  // Ben's own change must reach Ann together with the returned authority, yet raise no event on
  // his side, so the list stays at 3 and 4.
  seen.Get<rooms::RandomColorForPlayer>()->selectedColorIndex = 5;
  seen.Get<QuellinSync>()->TransferAuthority(ann, quellin::AuthorityType::Full);
  meeting.Pass(0.5);
  EXPECT_EQ(index, 5);
  EXPECT_THAT(ears.heard, testing::ElementsAre(3, 4));
}

TEST_F(OtherTemplates, AnAvatarThatItsAnimatorMovesIsTheSameForAll) {
  const auto [mine, seen] = Share("Puppet");
  mine.Get<engine::Animator>()->SetBool("IsTalking", true);
  mine.Get<avatar::AvatarLoader>()->avatarUrl = "none";
  mine.Get<voice::AgoraSpatialSpeaker>()->UID = 77;
  Part(mine, "Head").SetLocalPosition({0, 2, 0});
  Part(mine, "Head").SetLocalRotation({0, 1, 0, 0});
  Part(mine, "Hand").SetLocalPosition({1, 1, 0});
  meeting.Pass(0.5);
  EXPECT_TRUE(seen.Get<engine::Animator>()->GetBool("IsTalking"));
  // A parameter nobody touched must stay false; otherwise the two could be mixed up unnoticed.
  EXPECT_FALSE(seen.Get<engine::Animator>()->GetBool("IsWalking"));
  EXPECT_EQ(seen.Get<avatar::AvatarLoader>()->avatarUrl, "none");
  EXPECT_EQ(seen.Get<voice::AgoraSpatialSpeaker>()->UID, 77u);
  EXPECT_EQ(Part(seen, "Head").LocalPosition(), engine::Vector3(0, 2, 0));
  EXPECT_TRUE(Same(Part(seen, "Head").LocalRotation(), engine::Quaternion(0, 1, 0, 0)));
  EXPECT_EQ(Part(seen, "Hand").LocalPosition(), engine::Vector3(1, 1, 0));
}

}  // namespace
}  // namespace zevrin::templates
