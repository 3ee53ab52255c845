/*
 * Plays small scenes through and checks at chosen moments what has become of them. Tests build
 * their objects from JSON or add components directly, set off an action, let the world run and
 * then read transforms, colours, flags or what is still active. In the JSON, "." refers to the
 * object that holds the component, and other references go by name. Waits add up within a test, so
 * changing one shifts the moment of the checks after it.
 */
#include "engine/view/Atmosphere.h"
#include "engine/view/MeshRenderer.h"
#include "player/interaction/InteractiveObject.h"
#include "world/props/Burger.h"
#include "world/props/Chess.h"
#include "world/props/GameManager.h"
#include "world/props/Painting.h"
#include "world/props/SceneModeController.h"
#include "world/props/Shows.h"
#include "world/props/tests/PropsTest.h"

namespace zevrin::world::props {
namespace {

using namespace engine;
using MiniScenesTest = PropsTest;

TEST_F(MiniScenesTest, AModeScrollsWhatIsSharedAndEndsTheEffects) {
  // TearDown compares the whole list of warnings, so exactly these two must come, in this order.
  complaints = {"Ein oder mehrere Renderer-Komponenten fehlen.",
                "Ein oder mehrere Materialien fehlen."};
  Build(
      R"({"name": "Stage", "components": [{"type": "Light"}, {"type": "Button"}, {"type": "MeshRenderer"},
    {"type": "SceneModeController", "spotLights": ["."], "buttonFastMusic": ".", "laserEffects": "."}]})");
  auto& stage = Find<SceneModeController>("Stage");
  stage.portalEffects2Reversed = &Assets::Make<Material>("Slow");
  world.Seconds(1);
  // One second brings 0.3, read from the very material that was assigned and not from a copy.
  EXPECT_NEAR(stage.portalEffects2Reversed->textureOffset.y, 0.3f, 0.01f);
  stage.ToggleMusicFXMode();
  world.Seconds(1);
  EXPECT_NE(stage.spotLights[0]->color, Color::blue);
  // Raised by hand, as a click would do; the light must then end at exactly red.
  stage.buttonFastMusic->OnClick.Raise();
  world.Seconds(1);
  EXPECT_EQ(stage.spotLights[0]->color, Color::red);
  EXPECT_NEAR(stage.laserEffects->OwnMaterial().textureOffset.x, 1, 0.03f);
}

TEST_F(MiniScenesTest, PaintSplashesAndTheDinosaurWalksAroundAWallToItsGoal) {
  // The bucket has no gravity, so it falls only by being pushed, and its HitFloor event starts the
  // splash. The wall is 10 wide around x = 0 and stands at z = 10, between the dinosaur and its
  // goal at z = 20, so the straight way is blocked. "Three" alone of the music objects starts
  // inactive.
  Build(
      R"({"name": "Room", "components": [{"type": "MeshRenderer"}, {"type": "PaintController", "walls": ".", "floor": ".",
      "dino": "Dino", "dinoCap": "Dino", "dinoAnimator": "Dino", "dinoTransform": "Dino", "goalDino": "Goal", "trigger": "Trigger",
      "plankUnderBucket": "Plank", "plankUnderBucketCopy": "Goal", "bucket": "Bucket", "bucketCopyEndPos": "Goal", "paint": "Paint",
      "music_1": "One", "music_2": "Two", "music_3": "Three", "splashes": ["Splash"]}]},
    {"name": "Dino", "scale": [0.1, 0.1, 0.1], "components": [{"type": "MeshRenderer"}, {"type": "Animator"}, {"type": "NavigationAgent"}]},
    {"name": "Wall", "position": [0, 0, 10], "scale": [10, 4, 1], "components": [{"type": "BoxCollider"}]},
    {"name": "Bucket", "components": [{"type": "Rigidbody", "useGravity": false}, {"type": "SphereCollider", "isTrigger": true},
      {"type": "Bucket", "HitFloor": [{"to": "Room", "call": "StartSplashRoutine"}]}]},
    {"name": "Goal", "position": [0, 0, 20], "components": [{"type": "Floor"}, {"type": "BoxCollider", "size": [3, 0.2, 3]}]},
    {"name": "Paint", "components": [{"type": "ParticleSystem"}]}, {"name": "Splash", "components": [{"type": "Image"}]},
    {"name": "Trigger"}, {"name": "Plank"}, {"name": "One"}, {"name": "Two"}, {"name": "Three", "active": false})");
  auto& room = Find<PaintController>("Room");
  room.MaterialPainted = &Assets::Make<Material>("Painted");
  // The scene gives the animator no controller, so the flags read below are added here, both false
  // at first.
  GiveFlags(*room.dinoAnimator, {"walk", "idle"});
  room.PushBucket();
  world.Seconds(3.3);
  EXPECT_TRUE(IsSeen("One"));
  world.Seconds(0.6);
  // This is 3.9 seconds after the push: the third music object has taken over from the first.
  EXPECT_TRUE(IsSeen("Three") && !IsSeen("One"));
  EXPECT_EQ(Find<Renderer>("Room").sharedMaterials.at(0), room.MaterialPainted);

  // Waits for the flag rather than a fixed time, for at most 12 seconds; without ASSERT the later
  // checks would run on a dinosaur that never set off.
  ASSERT_TRUE(world.Until([&] { return room.dinoAnimator->GetBool("walk"); }, 12));
  EXPECT_FALSE(IsSeen("Two"));
  EXPECT_EQ(Find<Image>("Splash").color.a, 0);
  ASSERT_TRUE(world.Until([&] { return room.dinoTransform->Position().z > 10; }));
  // The wall reaches from x = -5 to 5, so whoever passes z = 10 beyond 5 has gone round it and not
  // through.
  EXPECT_GT(std::abs(room.dinoTransform->Position().x), 5);
  world.Seconds(2);
  // It comes to rest short of the goal, between 2.55 and 3.05 away, and not on top of it.
  EXPECT_NEAR(Distance(room.dinoTransform->Position(), room.goalDino->Position()), 2.8f, 0.25f);
  EXPECT_TRUE(room.dinoAnimator->GetBool("idle"));
}

TEST_F(MiniScenesTest, APaintingPalesWithinItsBand) {
  auto& painting = world.Add<PaintingOpacity>();
  auto& material = painting.Owner().Add<MeshRenderer>().OwnMaterial();
  auto& you = Somebody();
  // Called directly, since the visitor stands far from the painting and no physics would report
  // him.
  painting.WhenTriggerEntered(you);
  // The order matters: 130 and 5 lie outside the band and keep the alpha of the step before, 245
  // and 157. Within it the numbers fit a fall of 19.5 per unit from 255 at distance 30: 0.5 units
  // give 245.25 and 5 units give 157.5. At 80 the lowest value, 60, is reached.
  for (const auto& [distance, alpha] :
       {std::pair{30.5f, 245}, {130, 245}, {35, 157}, {5, 157}, {80, 60}}) {
    you.GetTransform().SetPosition({distance, 0, 0});
    world.Frames(2);
    EXPECT_EQ(ToColor32(material.colors["_Color"]).a, alpha) << distance;
  }
}

// The pawn is both the figure to be taken and the end point, so the queen must arrive at x = 3.
// The end of the move calls Collapse through onEnd, without any call from the test.
TEST_F(MiniScenesTest, TheLastMoveOfChessBringsTheBoardDown) {
  Build(
      R"({"name": "Move", "components": [{"type": "ChessController", "figure": "Queen", "Xfigure": "Pawn", "endPoint": "Pawn",
      "nextTrigger": "Next", "onEnd": [{"to": "Pieces", "call": "Collapse"}]}]},
    {"name": "Pieces", "children": [{"name": "Queen"}, {"name": "Pawn", "position": [3, 0, 0]}], "components": [{"type": "ChessCollapse",
      "center": "Move", "platform": "Platform", "platformPawn": "Next", "quadBoard": "Board", "letters": "Board"}]},
    {"name": "Next", "active": false}, {"name": "Platform"}, {"name": "Board"})");
  Find<ChessController>("Move").Move();
  world.Seconds(4.1);
  EXPECT_THAT(Find<Transform>("Queen"), IsAt(Vector3{3, 0, 0}));
  // After 4.1 seconds the move is over, but the board still stands.
  EXPECT_TRUE(IsSeen("Next") && IsSeen("Board") && !IsSeen("Pawn"));
  world.Seconds(9.5);
  // The board goes before the pieces: at 13.6 seconds the queen is still there, at 17.6 no longer.
  EXPECT_TRUE(IsSeen("Queen") && !IsSeen("Board"));
  world.Seconds(4);
  EXPECT_FALSE(IsSeen("Queen"));
  EXPECT_FLOAT_EQ(Find<Transform>("Platform").Position().y, 0.08f);
}

TEST_F(MiniScenesTest, ABurgerTakesSixIngredientsInOrder) {
  auto& point = world.Add<CookingPoint>();
  auto& use = point.Owner().Add<player::interaction::InteractiveObject>();
  point.vcam = point.cylinderBarrel = &SceneObject::Make("Close");
  Collider& cook = Somebody();
  // Made below the cook under this very name, so that the checks can tell when the model is hidden
  // and when it returns.
  SceneObject::Make("Zev Character Model", &cook.GetTransform());
  // The cast reaches the handler through the listener interface, where it is public.
  static_cast<TriggerListener&>(point).WhenTriggerEntered(cook);
  point.vCamOnPlayer = &SceneObject::Make("Follow");
  point.EnterCookingGame();
  EXPECT_FALSE(IsSeen("Zev Character Model"));
  std::vector<BurgerIngredient*> ingredients;
  for (int i = 0; i < 6; ++i) {
    ingredients.push_back(&world.Add<BurgerIngredient>());
    ingredients[i]->Ref = &PlaceAt({1, 0, 0}).Owner();
    ingredients[i]->cookingPoint = &point;
    ingredients[i]->IngredientNumber = i;
  }
  for (int i = 0; i < 6; ++i) {
    // Checked before each ingredient, so the camera on the player must stay off even after the
    // fifth.
    EXPECT_FALSE(IsSeen("Follow"));
    // All six are clicked in each round, yet the number may rise by one only; clicks out of turn
    // must not count.
    for (auto* each : ingredients) each->OnPointerClick({});
    ingredients[i]->MoveToDefault();
    world.Seconds(1.1);
    EXPECT_EQ(point.CurrentIngredientNumber, i + 1);
  }
  // After the sixth the game gives back camera and model, and the point can't be used again.
  EXPECT_TRUE(IsSeen("Follow") && IsSeen("Zev Character Model") && !use.canBeUsed);
}

TEST_F(MiniScenesTest, AllScenesCountForTheFirstScoreWhichEndsAtTen) {
  Build(R"({"name": "Score", "components": [{"type": "Label"}, {"type": "Image"},
    {"type": "GameManager", "textScore": ".", "barScore": ".", "endScreen": "End"}]}, {"name": "End", "active": false})");
  auto& score = *GameManager::Instance;
  score.SetGlobalScore(8);
  // The first manager outlives its label, so it needs a new one from a scene that comes later.
  DestroyNow(score.textScore.Get());  // as with its scene
  Build(
      R"({"name": "Later", "components": [{"type": "GameManager", "textScore": "Sign", "barScore": "Sign"}]},
    {"name": "Sign", "components": [{"type": "Label"}, {"type": "Image"}]})");
  // The new sign shows the old score, so the later manager has handed over its label instead of
  // starting from 0.
  EXPECT_EQ(Find<Label>("Sign").text, "8");
  EXPECT_FALSE(IsSeen("Later"));
  // FindObject passes over inactive objects, so the later manager is looked up among the roots.
  const auto roots = Scenes::Active().Roots();
  (*std::ranges::find(roots, "Later", &SceneObject::name))->Send("AddScore");
  world.Seconds(1.1);
  EXPECT_FALSE(IsSeen("End"));
  // The point sent to the later manager counted for the first: 8 + 1 = 9, and 9 of 10 fill 0.9 of
  // the bar.
  EXPECT_FLOAT_EQ(score.barScore->FillAmount(), 0.9f);
  score.AddScore();
  EXPECT_TRUE(IsSeen("End"));
}

TEST_F(MiniScenesTest, TheTeenagerTidiesUpAfterTheTalk) {
  // One person serves as template for both adult and teenager.
  Build(R"({"name": "Person", "components": [{"type": "NavigationAgent"}, {"type": "Animator"}]},
    {"name": "Home", "components": [{"type": "AudioSource"}, {"type": "MoveNPC", "door": ".", "StartAnimation": true,
      "adultTemplate": "Person", "teenTemplate": "Person"}]})");
  // The template gets its flags before StartBad, so that they are there when the talk begins.
  GiveFlags(Find<Animator>("Person"), {"talk", "walk", "pick"});
  auto& home = Find<MoveNPC>("Home");
  // The adult's first two points are the teenager's third and fourth, so two places do for both
  // ways.
  home.adultPoint1 = home.teenPoint3 = &PlaceAt({-46, 0, -14});
  home.adultPoint2 = home.teenPoint4 = &PlaceAt({-50, 0, -14});
  home.StartBad();
  // The checks fall at 20, 27 and 32 seconds: talking, picking up, and standing at teenPoint4.
  world.Seconds(20);
  EXPECT_TRUE(home.adult->Get<Animator>()->GetBool("talk"));
  world.Seconds(7);
  EXPECT_TRUE(home.teen->Get<Animator>()->GetBool("pick"));
  world.Seconds(5);
  EXPECT_THAT(home.teen->GetTransform(), IsAt(Vector3{-50, 0, -14}));
}

TEST_F(MiniScenesTest, FireworksWaitForTheNight) {
  Build(
      R"({"name": "Show", "components": [{"type": "ParticleSystem"}, {"type": "Light"}, {"type": "Atmosphere"},
    {"type": "FireworkController", "Firework": ".", "Sun": "."}]})");
  const auto sky = Atmosphere::Current().skyMaterial = &Assets::Make<Material>("Sky");
  auto& show = Find<FireworkController>("Show");
  show.StartFirework();
  // Nightfall takes about five seconds: at 4.8 nothing plays yet, at 5.2 it does.
  world.Seconds(4.8);
  EXPECT_FALSE(show.Firework->IsPlaying());
  world.Seconds(0.4);
  EXPECT_TRUE(show.Firework->IsPlaying());
  EXPECT_NEAR(sky->numbers["_Exposure"], 0.2f, 1e-5f);

  show.EndNight();
  EXPECT_FALSE(show.Firework->IsPlaying());
  world.Seconds(2);
  show.StartFirework();  // called off
  // A start from full daylight would bring the exposure back to 1 and fail here.
  EXPECT_LT(sky->numbers["_Exposure"], 0.9f) << "it goes on from where it is";
  show.EndNight();
  // Longer than the five seconds of nightfall, so a start that was not really called off would
  // show itself by playing.
  world.Seconds(5.2);
  EXPECT_EQ(sky->numbers["_Exposure"], 1);
  EXPECT_FALSE(show.Firework->IsPlaying());
}

TEST_F(MiniScenesTest, TheMainCameraComesBackAlsoAfterAScenarioWasStartedTwice) {
  Build(R"({"name": "Main", "tag": "MainCamera", "components": [{"type": "Camera"}]},
    {"name": "Other", "active": false, "components": [{"type": "Camera"}]},
    {"name": "Scenario", "components": [{"type": "SetPosition", "camera": "Other"}]})");
  // The second start finds the main camera already switched off, and must still know which one to
  // bring back.
  for (int i = 0; i < 2; ++i) Find<SetPosition>("Scenario").StartScenario(true);
  EXPECT_TRUE(IsSeen("Other") && !IsSeen("Main"));
  world.Seconds(3.1);
  EXPECT_TRUE(IsSeen("Main") && !IsSeen("Other"));
}

}  // namespace
}  // namespace zevrin::world::props
