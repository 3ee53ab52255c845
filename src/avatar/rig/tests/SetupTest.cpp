/*
 * Checks that a loaded model is wired to the avatar's rig, that its hands get their animators and
 * extra components, that grip and variant targets follow what is selected, and that shaders are
 * fetched before models need them. The fixture copies a rigged template and hands it a model made
 * of bare bones; each test then calls Setup on the component it is about and lets frames pass,
 * because part of the wiring takes effect later than the call. Log lines are checked too, as a
 * missing bone or a failed download is reported there.
 */
#include "avatar/rig/AddressablesGTLFLoader.h"
#include "avatar/rig/BodySetup.h"
#include "avatar/rig/HandsSetup.h"
#include "avatar/rig/LookAt.h"
#include "avatar/rig/RigTargets.h"
#include "avatar/rig/tests/RigTest.h"
#include "engine/content/Content.h"
#include "engine/models/ModelImporter.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/view/ViewTypes.h"
#include "engine/web/FakeWeb.h"
#include "engine/web/ServedFolder.h"
#include "ui/transforms/Constraints.h"
#include "ui/transforms/TransformsTypes.h"

namespace zevrin::avatar::rig {
namespace {

using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

struct SetupTest : RigTest {
  SetupTest() {
    ui::transforms::RegisterTransformsTypes();
    Assets::AddFolder(TEST_ASSETS);
    avatar = &Copy(*Template("templates/Rigged"));
    avatar->Get<RPMAvatarZevSetup>()->SetupSceneObject(&MakeModel());
  }
  // Searches the avatar and all below it, also what is switched off. It dereferences the result,
  // so the template or the model must hold a T.
  template <class T>
  T& The() {
    return *avatar->GetDownwards<T>(Seen::All);
  }
  Transform& Named(const char* name) { return *FindPathOrChild(avatar->GetTransform(), name); }

  Ref<SceneObject> avatar;
};

// The second LeftHand lies deeper than the third but comes first when each branch is followed to
// its end, so it wins. LeftHandIndex1 merely begins with the name and is no match.
TEST_F(RigTest, BonesAreFoundByPathThenByWholeNameAmongTheActive) {
  Transform& root = Make("Root");
  Make("LeftHandIndex1", {}, &root);
  Transform& hidden = Make("LeftHand", {}, &Make("Old", {}, &root));
  hidden.Owner().SetActive(false);
  Transform& first = Make("LeftHand", {}, &Make("Arm", {}, &root));
  Make("LeftHand", {}, &root);
  // An exact path leads to the hidden bone too; it is the search by name that passes over it.
  EXPECT_EQ(FindPathOrChild(root, "Old/LeftHand"), &hidden);
  EXPECT_EQ(FindPathOrChild(root, HandPath("Left")), &first);
  EXPECT_EQ(FindPathOrChild(root, HandPath("Right")), nullptr);
}

TEST_F(SetupTest, ALoadedModelFollowsTheRig) {
  EXPECT_TRUE(The<Animator>().IsHuman());
  The<RPMAvatarIKRigSetter>().Setup();
  // A second call must not wire things twice: the parent constraint is expected to have one source
  // afterwards.
  The<RPMAvatarIKRigSetter>().Setup();
  // Setup leaves the constraint off at first; it comes on within the next frames.
  EXPECT_FALSE(The<ui::transforms::HipsConstraint>().IsEnabled());
  world.Frames(3);
  EXPECT_TRUE(The<ui::transforms::HipsConstraint>().IsEnabled());
  EXPECT_EQ(The<ParentConstraint>().sources.size(), 1);
  // Each bone is paired with what it has to end up on. The view is the odd one out, as it follows
  // the head bone itself.
  for (const auto& [bone, goal] : {std::pair{"Hips", "HipsGoal"},
                                   {"Head", "HeadGoal"},
                                   {"View", "Head"},
                                   {"LeftHand", "LeftGoal"},
                                   {"RightHand", "RightGoal"}}) {
    EXPECT_THAT(Named(bone).Position(), IsNear(Named(goal).Position(), 0.01)) << bone;
  }
  // Taking everything down in one go must not leave a constraint complaining about a lost target.
  DestroyNow(avatar.Get());
  EXPECT_THAT(world.lines.Texts(LogLevel::Warning), IsEmpty());
}

TEST_F(SetupTest, ARigThatIsSwitchedOffAtOnceStaysOff) {
  const Vector3 rest = Named("LeftHand").Position();
  auto& setter = The<RPMAvatarIKRigSetter>();
  setter.Setup();
  // Falls between Setup and the frames in which the constraint would come on, so the pending step
  // must notice that it is no longer wanted.
  setter.SetEnabled(false);
  world.Frames(3);
  EXPECT_FALSE(The<ui::transforms::HipsConstraint>().IsEnabled());
  EXPECT_EQ(Named("LeftHand").Position(), rest);
  // With this flag, enabling runs the setup by itself, without another call.
  setter.SetupOnEnable = true;
  setter.SetEnabled(true);
  world.Frames();
  EXPECT_NE(Named("LeftHand").Position(), rest);
}

TEST_F(SetupTest, HandsGetAnimatorComponentsAndDriver) {
  auto& setter = The<RPMAvatarHandsAnimatorSetter>();
  setter.leftHandController = &Assets::Make<AnimatorController>("Flat");
  setter.leftHandControllerXR = &Assets::Make<AnimatorController>("Headset");
  setter.leftHandAdditionalComponents = {&The<LookAtTarget>()};
  // No bone has this path. The right hand must end in one logged error while the left one is set
  // up all the same.
  setter.rightHandPath = "Armature/Hook";
  setter.SetXR(true);
  setter.Setup();
  SceneObject& hand = Named("LeftHand").Owner();
  EXPECT_EQ(hand.Get<Animator>()->Controller()->name, "Headset");
  EXPECT_EQ(hand.Get<HandAnim>()->speed, 7);
  EXPECT_TRUE(hand.Get<LookAtTarget>());
  EXPECT_EQ(The<RpmHandDriver>().animator(), hand.Get<Animator>());
  EXPECT_THAT(world.lines.Texts(LogLevel::Error),
              ElementsAre(HasSubstr("rightHandTransform not found in Body.Find(Armature/Hook)")));

  // Enabling runs the setup again. The choice made with SetXR(true) doesn't outlast that, so the
  // flat controller comes back, and the extra components aren't added a second time.
  setter.SetupOnEnable = true;
  setter.SetEnabled(false);
  setter.SetEnabled(true);
  EXPECT_EQ(hand.Get<Animator>()->Controller()->name, "Flat");
  EXPECT_EQ(hand.GetAll<HandAnim>().size(), 1);

  // Setup falls back to searching by name, but EnableAnimator goes by the path alone, and the
  // default one doesn't fit this model with its fewer bones.
  setter.EnableAnimator(false);
  EXPECT_TRUE(hand.Get<Animator>()->IsEnabled()) << "it is not where the path says";
  setter.leftHandPath = "Armature/Hips/Spine/LeftArm/LeftForeArm/LeftHand";
  setter.EnableAnimator(false);
  EXPECT_FALSE(hand.Get<Animator>()->IsEnabled());

  DestroyNow(hand.Get<Animator>());
  // Lasts to the end of the test, so the setup below runs on behalf of a stranger and must not put
  // an animator on the hand.
  const Acting space(Actor::Stranger);
  setter.Setup();
  EXPECT_FALSE(hand.Get<Animator>()) << "it is somebody else's";
}

TEST_F(RigTest, TargetsFollowWhatIsChosen) {
  auto& grip = world.Add<RPMHandGripTarget>();
  grip.handTrackingTarget = &Make("Hand", {1, 0, 0});
  grip.controllerGripTarget = &Make("Grip", {2, 0, 0});
  grip.controllerGripTarget2 = &Make("Other grip", {3, 0, 0});
  // The x coordinate tells which target is followed. A hand has one target, so the other grip just
  // drops the tilt of 90 degrees; a controller changes from the target at 2 to the one at 3.
  for (const auto& [target, isOther, x, tilt] : {std::tuple{GRIP_TARGET::HAND, false, 1, 90},
                                                 {GRIP_TARGET::HAND, true, 1, 0},
                                                 {GRIP_TARGET::CONTROLLER, false, 2, 0},
                                                 {GRIP_TARGET::CONTROLLER, true, 3, 0}}) {
    grip.SelectGripTarget(target);
    grip.SetAlterativeGrip(isOther);
    world.Frames();
    EXPECT_EQ(grip.GetTransform().Position().x, x);
    EXPECT_NEAR(grip.GetTransform().Angles().x, tilt, 0.1);
  }

  auto& follower = world.Add<TransformVariants>();
  follower.variants = {grip.handTrackingTarget, grip.controllerGripTarget};
  // There are two variants, so 1 picks the one at x = 2, while 2 and -1 are out of range and leave
  // the choice as it was.
  for (const int variant : {1, 2, -1}) {
    follower.SelectVariant(variant);
    world.Frames();
    EXPECT_EQ(follower.GetTransform().Position().x, 2);
  }
}

TEST_F(RigTest, ShadersAreFetchedOnceForAllWhoWaitAndAgainAfterAFailure) {
  RegisterSceneTypes();
  RegisterViewTypes();
  AddressablesGTLFLoader::OnGameStart();
  FakeWeb web;
  // The catalog is there but the files it lists aren't yet, so the first preload fails.
  web.Answer("https://content.test/preload-shaders/catalog.json",
             WriteJson(ToJson(ContentCatalog::Of(TEST_ASSETS, "preload-shaders"))));
  Content::LoadCatalog("https://content.test/preload-shaders/catalog.json", "preload-shaders")
      .Await();
  // Asks twice before waiting, as two models loading at once would. Reading the first result after
  // waiting for the second relies on both sharing one fetch.
  const auto preload = [&] {
    const auto first = ModelImporter::materialPrerequisiteResolver();
    const auto second = ModelImporter::materialPrerequisiteResolver();
    world.Until([&] { return second.IsDone(); }, 60);
    EXPECT_EQ(first.Result(), second.Result());
    return first.Result();
  };
  EXPECT_FALSE(preload());
  // Now the files are served, and the failure before must not be remembered as the final result.
  web.Answer("https://content.test/**", ServedFolder(TEST_ASSETS));
  EXPECT_TRUE(preload());
  EXPECT_TRUE(preload());
  EXPECT_EQ(ModelImporter::ShaderResolver("Lit"), "@preload-shaders/all/Lit");
  // Names are matched with their case.
  EXPECT_FALSE(ModelImporter::ShaderResolver("lit"));
  // Six requests were made in three pairs, yet each line appears once: one failed fetch, one that
  // worked, and none for the last pair.
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("Failed to load shaders")).Times(1));
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("(1) have been loaded")).Times(1));
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("Skipped non-shader")).Times(1));
}

}  // namespace
}  // namespace zevrin::avatar::rig
