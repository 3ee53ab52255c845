/*
 * Checks how the choices of body, skin, hair and other parts are loaded, changed, announced and
 * saved. The fixture leaves the figure switched off, so that a test can set preferences or fields
 * before the component starts. A diary wired to the shared body variable notes each change, and
 * messages are sent by name, as buttons in a scene would do.
 */
#include "avatar/AvatarCustomizationAPI.h"
#include "avatar/CleanActionID.h"
#include "avatar/GetRPMLinkFromPool.h"
#include "avatar/tests/FigureTest.h"
#include "engine/platform/Preferences.h"

namespace zevrin::avatar {
namespace {

using ::testing::Contains;
using ::testing::ElementsAre;

struct AvatarCustomizationTest : FigureTest {
  AvatarCustomizationTest() {
    avatar = &model->Add<AvatarCustomizationAPI>();
    body = &Assets::Make<SharedInt>("Body");
    avatar->BodyVariant = body.Get();
    diary = &world.Add<Diary>();
    body->OnChanged.Wired().push_back({diary, "Write"});
  }

  Ref<AvatarCustomizationAPI> avatar;
  Ref<SharedInt> body;
  Ref<Diary> diary;
};

TEST_F(AvatarCustomizationTest, LoadsTheKeptBodyAndTellsEverybody) {
  Preferences::Set("BodySubtypeVariant", 3);
  figure->SetActive(true);
  world.Frames();
  // Going to -1 first makes the kept 0 a change, so listeners are told even if the value was the
  // same already.
  EXPECT_THAT(diary->Take(), ElementsAre("-1", "0")) << "although it was 0 before";
  EXPECT_EQ(avatar->BodySubtypeVariant.Get(), 3);
  EXPECT_THAT(world.lines.Texts(), Contains("ZevCharacter PlayerPrefs loaded! Body: 0 Subtype: 3"));
  body->Set(1);
  avatar->SavePlayerPrefs();
  EXPECT_EQ(Preferences::Int("BodyVariant"), 1);
  avatar->SendCharacterSetInfo();
  EXPECT_EQ(world.lines.Texts().back(), R"(OnCharacterSet: {"BodySubtypeID":3,"BodyTypeID":1})");
}

TEST_F(AvatarCustomizationTest, ChangesPartsByNameAndReactsNowAndThen) {
  avatar->reactionAnims = {"Wave"};
  figure->SetActive(true);
  // A reaction needs ten seconds since the last one or the start: 9 are too few for the hair
  // below, and 2 more make 11.
  world.Seconds(9);
  model->Send("SelectSkinPrev");
  EXPECT_EQ(avatar->SkinVariant.Get(), -1) << "what that looks like is up to the selectors";
  model->Send("SelectHairNext");
  EXPECT_FALSE(animator->GetBool("Wave")) << "too early";
  world.Seconds(2);
  // Enough time has passed by now, but a colour is no reason to wave.
  model->Send("SelectTopColorVariant", {4});
  EXPECT_FALSE(animator->GetBool("Wave"));
  // Children are looked up by name and their index becomes the variant; an unknown name leaves it
  // alone.
  model->Send("SelectHairVariantID", {"LeftLowerLeg"});
  EXPECT_EQ(avatar->HairVariant.Get(), 0) << "the first child";
  EXPECT_TRUE(animator->GetBool("Wave"));
  animator->ResetTrigger("Wave");
  model->Send("SelectHairVariantID", {"RightUpperLeg"});
  EXPECT_EQ(avatar->HairVariant.Get(), 2);
  model->Send("SelectHairVariantID", {"Nobody"});
  EXPECT_EQ(avatar->HairVariant.Get(), 2);
  EXPECT_FALSE(animator->GetBool("Wave")) << "once in ten seconds";
}

TEST_F(AvatarCustomizationTest, PartsAreReadFromFiles) {
  JsonReader reader;
  IntReference part;
  EXPECT_TRUE(JsonForm<IntReference>::Read(reader, 3, part));
  EXPECT_EQ(part.Get(), 3);
  SceneReader scene("Wardrobe");
  // A plain number is kept in the reference itself, but a path makes it point to the shared
  // variable, so what is set through it shows in the asset.
  EXPECT_TRUE(JsonForm<IntReference>::Read(scene, "@variables/Hair", part));
  part.Set(5);
  EXPECT_EQ(Assets::Load<SharedInt>("variables/Hair")->Get(), 5);
}

TEST_F(AvatarCustomizationTest, HandsOutModels) {
  auto& pool = world.Add<GetRPMLinkFromPool>();
  pool.OnLinkReady.Wired().push_back({diary, "Write"});
  // With an empty pool the listeners still get an answer, an empty link.
  pool.PrepareLink();
  pool.linksPool = {"https://models.test/1.glb"};
  pool.PrepareLink();
  EXPECT_THAT(diary->Take(), ElementsAre("", "https://models.test/1.glb"));
}

TEST_F(AvatarCustomizationTest, AStateCanEndTheGesture) {
  CleanActionID* clean = new CleanActionID;
  clean->cleanOnStateExit = true;
  figure->SetActive(true);
  animator->SetInteger("ActionID", 4);
  // The hooks are called directly, without playing a state. Just the exit flag is set, so entering
  // must leave the number alone.
  clean->WhenEntered(*animator, {}, 0);
  EXPECT_EQ(animator->GetInteger("ActionID"), 4);
  clean->WhenLeft(*animator, {}, 0);
  EXPECT_EQ(animator->GetInteger("ActionID"), 0);
  Expire(clean);
}

}  // namespace
}  // namespace zevrin::avatar
