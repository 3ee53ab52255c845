/*
 * Checks that what one client does with her avatar shows on the copy of it that another client
 * holds. Meet lets two clients into one room and keeps her own avatar in ann and the onlooker's
 * copy in seen. The tests then act on one of the two or on the shared variables, let the meeting
 * run, and look at the copy. Both avatars stand in one simulated world, and the variables are one
 * set for the whole program, so a test has to tell apart what came over the network from what is
 * merely shared.
 */
#include "avatar/AvatarAnnouncer.h"
#include "avatar/rig/LookAt.h"
#include "engine/animation/Animator.h"
#include "engine/models/tests/SampleModel.h"
#include "engine/physics/BoxCollider.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Label.h"
#include "engine/view/SkinnedMeshRenderer.h"
#include "engine/web/FakeWeb.h"
#include "games/course/Respawn.h"
#include "player/SittingBehaviour.h"
#include "rooms/Chat.h"
#include "rooms/QuellinEventReplicator.h"
#include "rooms/tests/Meeting.h"
#include "session/Environment.h"

namespace zevrin::rooms {
namespace {

using engine::Animator, engine::Assets, engine::Ref, engine::SceneObject, engine::Transform;
using testing::IsEmpty;

constexpr auto kSitting = "templates/SittingAvatar";

/// Ann chooses and acts, Ben looks on.
struct AvatarTest : testing::Test {
  // Has to come before anything else in a test, since ann and seen are set only here. The template
  // given is for Ann alone; Ben gets the sitting one whatever it is.
  void Meet(const std::string& avatarTemplate = kSitting) {
    session::Environment::Instance().Current().mediaHosts = {"m.test"};
    auto& floor = meeting.world.Add<engine::BoxCollider>("Floor").GetTransform();
    // With a box one unit high, the scale of 1 and a centre at -0.5 put the top of the floor at y
    // = 0, the height at which the avatars are placed.
    floor.SetPosition({0, -0.5f, 0});
    floor.SetLocalScale({100, 1, 100});
    ben = meeting.Enter("Ben", "Rooftop", kSitting);
    ben.avatar->GetTransform().SetPosition({5, 0, 0});
    ann = &meeting.Enter("Ann", "Rooftop", avatarTemplate).avatar->Owner();
    Assets::Load<engine::SharedText>("variables/PublicName")->Set("Ann");
    Part(*ann, "Zev Character Model/Look").Owner().SetActive(true);
    seen = &Ref(ben.Sees("Ann"))->Owner();
    // Both are in one world here, and would push each other away.
    for (const auto& each : {ann, seen}) each->Get<engine::Collider>()->SetEnabled(each == ann);
  }

  // The path starts below the avatar's own transform, with a slash between levels.
  static Transform& Part(const SceneObject& avatar, const char* path) {
    return *Ref(avatar.GetTransform().Find(path));
  }
  static Animator& AnimatorOf(const SceneObject& avatar) {
    return *Part(avatar, "Zev Character Model").Owner().Get<Animator>();
  }
  /// The names of the meshes that are shown, but for the hands.
  static std::string BodyOf(const SceneObject& avatar) {
    // The names are joined without a gap, so comparing with "Man" also proves that no other body
    // is left over: a model's mesh still there would make it "ManFace" or the like.
    std::string names;
    for (const auto* skin : avatar.GetAllDownwards<engine::SkinnedMeshRenderer>()) {
      if (skin->Owner().name != "Hands") names += skin->sharedMesh->name;
    }
    return names;
  }
  // Both have to show the body at the same moment. The result is false if that doesn't happen
  // while Until is waiting.
  bool BothShow(const std::string& body) {
    return meeting.Until([&] { return BodyOf(*ann) == body && BodyOf(*seen) == body; });
  }
  // Both variables are set on each call, so leaving out the model clears the link of an earlier
  // choice.
  static void Choose(int body, const std::string& model = "") {
    Assets::Load<engine::SharedInt>("variables/BodyVariant")->Set(body);
    Assets::Load<engine::SharedText>("variables/ReadyPlayerMeLink")->Set(model);
  }
  /// But for those that come of several clients in one program, and of its missing parts.
  std::vector<std::string> Complaints(engine::LogLevel level) const {
    auto lines = meeting.world.lines.Texts(level);
    std::erase_if(lines, [](const std::string& line) {
      return line.ends_with("Instance already exists") || line.starts_with("[AgoraSpatial") ||
             line.find("there is no component type") != line.npos;
    });
    return lines;
  }
  // A test fails also when an error was logged on the way, even if all its own expectations hold.
  void TearDown() override { EXPECT_THAT(Complaints(engine::LogLevel::Error), IsEmpty()); }

  Meeting meeting;
  Meeting::Client ben;
  // Null before Meet. A test that calls Meet again gets the new pair here and loses hold of the
  // old one.
  Ref<SceneObject> ann, seen;
};

TEST_F(AvatarTest, OthersSeeSomebodyWaveSitDownAndStandUp) {
  Meet();
  const auto plays = [&](const char* clip) {
    return meeting.Until([&] { return AnimatorOf(*seen).CurrentClip() == clip; });
  };
  meeting.Pass(0.5);
  ann->Get<avatar::AvatarAnnouncer>()->MakeGesture(1);
  EXPECT_TRUE(plays("Wave"));
  // No waiting here: the copy has the wave through her, so by now her own figure must be playing
  // it.
  EXPECT_EQ(AnimatorOf(*ann).CurrentClip(), "Wave");
  ann->Get<player::SittingBehaviour>()->SetIsSitting(true, player::SittingMode::SittingOnChair);
  EXPECT_TRUE(plays("SitChair"));
  // Nobody calls SetIsSitting(false). A direction to move in has to be enough to end the sitting.
  ann->Get<player::GlidelCapsulePawn>()->SetMoveDirection({0, 0, 1});
  EXPECT_TRUE(plays("Run"));
}

TEST_F(AvatarTest, TheNameIsAboveTheHeadOfWhoSitsToo) {
  Meet();
  // Sitting lowers the head, so an unchanged gap means that the name came down with it. The check
  // against 1.8 makes sure that it moved at all, as it is at 2.05 when she stands.
  const auto gap = [&] {
    return Part(*seen, "Name").Position().y - AnimatorOf(*seen).Bone("Head")->Position().y;
  };
  const float usual = gap();
  ann->Get<player::SittingBehaviour>()->SetIsSitting(true, player::SittingMode::SittingOnChair);
  meeting.Pass(2);
  EXPECT_NEAR(gap(), usual, 0.05f);
  EXPECT_LT(Part(*seen, "Name").LocalPosition().y, 1.8f);
  ann->Get<player::SittingBehaviour>()->SetIsSitting(false, player::SittingMode::SittingOnChair);
  meeting.Pass(2);
  EXPECT_NEAR(Part(*seen, "Name").LocalPosition().y, 2.05f, 0.01f);
}

TEST_F(AvatarTest, FiguresOfASpaceLookWhoeverComesNearInTheFace) {
  Meet();
  auto& nearby = meeting.world.Add<engine::BoxCollider>("Guide");
  nearby.SetTrigger(true);
  // A unit box scaled by 4 reaches 2 to each side of its centre. Ben at x = 5 is outside, so the
  // target can only be Ann, until she is put at x = 20.
  nearby.GetTransform().SetLocalScale({4, 4, 4});
  const auto& guide = nearby.Owner().Add<avatar::rig::LookAtTrigger>();
  const auto looksAtHead = [&] {
    const auto* target = guide.GetClosestTarget({});
    if (!target) return false;
    const auto& head = Ref(AnimatorOf(*ann).Bone("Head"))->Position();
    // The target belongs 0.1 above the head bone, give or take 0.1. With the head at 1.6, heights
    // between 1.6 and 1.8 pass.
    return std::abs(target->GetTransform().Position().y - head.y - 0.1f) < 0.1f;
  };
  EXPECT_TRUE(meeting.Until(looksAtHead));
  ann->Get<player::SittingBehaviour>()->SetIsSitting(true, player::SittingMode::SittingOnChair);
  meeting.Pass(2);
  EXPECT_TRUE(looksAtHead());
  ann->GetTransform().SetPosition({20, 0, 0});
  EXPECT_TRUE(meeting.Until([&] { return !guide.GetClosestTarget({}); }));
}

TEST_F(AvatarTest, ALineIsSeenForAWhileAboveWhoWroteIt) {
  Meet();
  const std::string line = "<b>Hello</b>";
  // Called straight on Ben's copy with the bytes that a command would carry, so no network is
  // involved. The tags must come out as they were written.
  seen->Get<Chat>()->SendChatMessage({line.begin(), line.end()});
  meeting.Pass(0.5);
  const auto& bubble = *Part(*seen, "Bubble").Owner().Get<engine::WorldLabel>();
  EXPECT_EQ(bubble.text, line);
  EXPECT_EQ(bubble.alpha, 1);
  meeting.Pass(6);
  EXPECT_EQ(bubble.alpha, 0);
}

TEST_F(AvatarTest, BodyAndClothesAreSeenAlsoByWhoComesLater) {
  Meet();
  Choose(1);
  // Hair 2 is the bun, and shoe colour 3 is the Amber material in the body's slot 3, as the loop
  // below expects of each copy.
  Assets::Load<engine::SharedInt>("variables/HairVariant")->Set(2);
  Assets::Load<engine::SharedInt>("variables/ShoesColorVariant")->Set(3);
  EXPECT_TRUE(BothShow("Man"));
  meeting.Pass(6);
  // Cem enters 6 s after the last change. He can't have witnessed it, so his copy must be built
  // from what is kept about Ann.
  const auto cem = meeting.Enter("Cem", "Rooftop", kSitting);
  for (const SceneObject* copy : {seen.Get(), &Ref(cem.Sees("Ann"))->Owner()}) {
    EXPECT_EQ(BodyOf(*copy), "Man");
    EXPECT_TRUE(AnimatorOf(*copy).Bone("HairBun")->Owner().IsActive());
    const auto& body = *copy->GetDownwards<engine::SkinnedMeshRenderer>();
    EXPECT_EQ(body.sharedMaterials.at(3)->name, "Amber");
  }
  // Ben's avatar lives in the same program as the variables that were set, and still must not
  // follow Ann's choice.
  EXPECT_EQ(BodyOf(Ref(cem.Sees("Ben"))->Owner()), "Woman");
  Choose(0);
  EXPECT_TRUE(BothShow("Woman"));
}

TEST_F(AvatarTest, AModelTakesTheBodysPlaceUntilThereIsAnotherOrNone) {
  Meet();
  engine::FakeWeb web;
  web.Answer("https://m.test/head.glb", engine::SampleModel());
  web.Answer("https://m.test/half.glb",
             engine::SampleModel(R"("Head", "translation": [0.25, 1.5, 0]},
              {"name": "Face")",
                                 R"("Hips"}, {"name": "Half")"));
  // Just the first four bytes of a binary model: the request succeeds and the reading fails. The
  // other bad links below must not even be requested.
  web.Answer("https://m.test/broken.glb", "glTF");
  // Remembered to see later that the animator is back on the avatar's own skeleton when the model
  // has gone.
  const Transform* ownHips = AnimatorOf(*seen).Bone("Hips");
  Assets::Load<engine::SharedInt>("variables/HairVariant")->Set(2);

  Choose(2, "https://m.test/head.glb");
  ASSERT_TRUE(BothShow("Face"));
  Choose(2, "https://m.test/half.glb");
  ASSERT_TRUE(BothShow("Half")) << "and nothing of the first";
  ann->Get<player::SittingBehaviour>()->SetIsSitting(true, player::SittingMode::SittingOnChair);
  const Transform& hips = Part(*seen, "Zev Character Model/Armature/Hips");
  EXPECT_TRUE(meeting.Until([&] { return hips.LocalPosition().y < -0.3f; })) << "it is animated";

  Choose(1, "https://m.test/half.glb");
  EXPECT_TRUE(BothShow("Man")) << "the link counts only with its body";
  EXPECT_EQ(AnimatorOf(*seen).Bone("Hips"), ownHips);
  EXPECT_TRUE(AnimatorOf(*seen).Bone("HairBun")->Owner().IsActive()) << "in the same clothes";

  for (const char* bad : {"https://m.test/broken.glb", "http://127.0.0.1:9/x?y", "/api/v1/profile",
                          "file:///etc/passwd"}) {
    // A good model is shown before each bad link, so that "Woman" afterwards proves that the model
    // was taken away and the fallback body put in its place.
    Choose(2, "https://m.test/head.glb");
    ASSERT_TRUE(BothShow("Face"));
    Choose(2, bad);
    EXPECT_TRUE(BothShow("Woman")) << bad;
  }
  // These are the requests of the whole test, so a bad link that was asked for in vain is caught
  // here too.
  for (const auto& request : web.Requests()) {
    EXPECT_THAT(request.address, testing::StartsWith("https://m.test/"));
  }
}

TEST_F(AvatarTest, AnAvatarWithTrackedPartsIsShownWhole) {
  Meet("templates/Avatar");
  const char* parts[] = {"Tracked 1", "Tracked 2", "Tracked 3"};
  // Each part gets an x of its own, 1, 2 and 3, so that parts mixed up on the way would be
  // noticed.
  for (int i = 0; i < 3; ++i) Part(*ann, parts[i]).SetLocalPosition({1.f + i, 0, 0});
  Part(*ann, "Name").Owner().Get<engine::Label>()->text = "Dr Ann";
  ann->Get<quellin::sync::QuellinSync>()->commands.SendCommand(
      &QuellinEventReplicator<>::InvokeEventRemotely, quellin::MessageTarget::Other);
  Choose(1);
  meeting.Pass(1);
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(Part(*seen, parts[i]).LocalPosition().x, 1 + i, 0.01);
  EXPECT_EQ(Part(*seen, "Name").Owner().Get<engine::Label>()->text, "Dr Ann");
  EXPECT_EQ(BodyOf(*seen), "Man");
  // Warnings count here as well, while TearDown looks at errors only.
  EXPECT_THAT(Complaints(engine::LogLevel::Warning), IsEmpty());
}

TEST_F(AvatarTest, NobodyTakesAnothersAvatar) {
  for (const char* kind : {"templates/Avatar", kSitting}) {
    Meet(kind);
    // Ben's client asks for control over Ann's avatar. After a second for the answer, hers must
    // still have it.
    seen->Get<quellin::sync::QuellinSync>()->RequestAuthority(quellin::AuthorityType::Full);
    meeting.Pass(1);
    EXPECT_TRUE(ann->Get<quellin::sync::QuellinSync>()->HasStateAuthority()) << kind;
    // Removed before the next round, in which Meet lets in another Ann whom Ben has to find by the
    // same name.
    engine::Destroy(ann.Get());
  }
}

TEST_F(AvatarTest, WhoFallsIntoARespawnTriggerIsPutBack) {
  Meet();
  auto& pit = meeting.world.Add<engine::BoxCollider>("Pit");
  pit.SetTrigger(true);
  // Far from where the avatars stand, so that nothing happens until Ann is put there. The pit is
  // at x = 0 and the start at -7, so an x below -6.9 can only come from the respawn.
  pit.GetTransform().SetPosition({0, 0.5f, 20});
  auto& trigger = pit.Owner().Add<games::course::RespawnTrigger>();
  trigger.triggerTag = "Player";
  trigger.targetTransform = &SceneObject::Make("Start").GetTransform();
  trigger.targetTransform->SetPosition({-7, 0, 0});
  ann->GetTransform().SetPosition({0, 0, 20});
  EXPECT_TRUE(meeting.Until([&] { return seen->GetTransform().Position().x < -6.9f; }));
  EXPECT_FALSE(seen->Get<games::course::RespawnBehaviour>()->IsEnabled()) << "her client moves her";
}

}  // namespace
}  // namespace zevrin::rooms
