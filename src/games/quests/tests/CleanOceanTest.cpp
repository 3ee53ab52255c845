/*
 * Plays the net-and-trash game in a simulated world: pieces fall from a spawn area, a net moved by
 * keys or buttons catches them, and a timer ends the round. The fixture lays out the controls and
 * wires the finish event to EndGame; the tests then start the game through its button, let time
 * pass and compare texts, positions and speeds. Whether a piece is trash or fish depends on the
 * manager's list that holds it.
 */
#include "games/quests/CleanOcean.h"

#include "engine/ui/tests/UiTest.h"

namespace zevrin::games::quests {
namespace {

using namespace engine;

struct CleanOcean : UiTest {
  // The manager is a member with an initialiser, so it already exists when this body fills its
  // fields.
  CleanOcean() {
    game.gameStartButton = &Put<Button>({-400, 200});
    game.endGameButton = &Put<Button>({-200, 200});
    game.restartGameButton = &Put<Button>({200, 200});
    game.leftButton = &Put<Button>({-400, 0});
    game.timeSlider = &Put<Slider>({400, 200});
    game.catchCounterText = &world.Add<Label>();
    game.messageText = &world.Add<Label>();
    game.spawnArea = &Put({0, 200}, {10, 10}).GetRect();
    game.fishingNet = &Put({0, 50}, {40, 40}).GetRect();
    game.fishingNet->Owner().Add<Collider2D>();
    game.netLimitLeft = -300;
    game.netLimitRight = 300;
    game.OnGameFinish.Add(&game, &CleanOceanGameManager::EndGame);
  }

  SceneObject& Piece(std::vector<Ref<SceneObject>>& list) {
    return *list.emplace_back(&Put<Collider2D>({}, {10, 10}).Owner());
  }
  void Start() {
    world.Frames();
    game.gameStartButton->OnClick.Raise();
  }
  float NetX() const { return game.fishingNet->AnchoredPosition().x; }
  // The piece is put back up first; its drop within one frame, times 60 frames, gives units a
  // second.
  float SpeedOf(SceneObject& piece) {
    game.ResetObjectPosition(&piece);
    const float before = piece.GetTransform().Position().y;
    world.Frames();
    return (before - piece.GetTransform().Position().y) * 60;
  }

  CleanOceanGameManager& game = world.Add<CleanOceanGameManager>();
};

TEST_F(CleanOcean, TrashIsAPointAndComesBackAndAFishCostsOne) {
  auto& trash = Piece(game.trashObjects);
  Start();
  ASSERT_TRUE(world.Until([&] { return !trash.IsActive(); }));
  world.Frames(10);
  EXPECT_EQ(game.catchCounterText->text, "Points collected: 1");
  EXPECT_EQ(game.messageText->text, "Trash collected!");
  world.Seconds(0.4);
  EXPECT_TRUE(trash.IsActive());
  // The spawn area is 10 high around 200, so the piece returns between 195 and 205 and has sunk a
  // little since.
  EXPECT_NEAR(trash.GetTransform().LocalPosition().y, 195, 12);
  world.Seconds(1.5);
  EXPECT_EQ(game.messageText->text, "");

  // With the lists swapped the same piece is a fish, and the score goes from 1 through 0 to -1: it
  // isn't held at zero.
  std::swap(game.trashObjects, game.fishObjects);
  EXPECT_TRUE(world.Until([&] { return game.catchCounterText->text == "Points collected: -1"; }));
  EXPECT_EQ(game.messageText->text, "Oh no, it`s a fish!");
}

TEST_F(CleanOcean, KeysAndButtonsMoveTheNetWithinItsLimits) {
  Start();
  devices.keyboard.Press(Key::D);
  world.Seconds(0.5);
  // The net makes 200 units a second, so half a second brings it to 100. With both directions held
  // it stays there.
  EXPECT_NEAR(NetX(), 100, 4);
  devices.keyboard.Press(Key::LeftArrow);
  world.Seconds(0.5);
  EXPECT_NEAR(NetX(), 100, 4);
  devices.keyboard.Release(Key::LeftArrow);
  world.Seconds(2);
  // Two more seconds would lead to 500, but netLimitRight stops it at exactly 300.
  EXPECT_EQ(NetX(), 300);

  devices.keyboard.Release(Key::D);
  // This point lies on the left button, which moves the net back by 100 in half a second; after
  // the release it rests.
  Press({100, 250});
  world.Seconds(0.5);
  Release();
  world.Seconds(0.5);
  EXPECT_NEAR(NetX(), 200, 8);
}

TEST_F(CleanOcean, SpeedsUpWarnsAndEndsForGood) {
  auto& trash = Piece(game.trashObjects);
  // Pieces fall near x = 0, so a net at 300 misses them and the score is still 0 at the end.
  game.fishingNet->SetAnchoredPosition({300, 0});
  Start();
  world.Seconds(19);
  EXPECT_GT(trash.GetTransform().Position().y, -251) << "what sinks too far is put back";
  EXPECT_NEAR(SpeedOf(trash), 50, 0.1);
  world.Seconds(5);
  EXPECT_NEAR(SpeedOf(trash), 56, 0.2);
  EXPECT_EQ(game.messageText->text, "");
  world.Seconds(2);
  EXPECT_EQ(game.messageText->text, "Zeit läuft ab!");
  // 19 + 5 + 2 seconds have passed of a round of 30, which leaves 4 on the slider.
  EXPECT_NEAR(game.timeSlider->Value(), 4, 0.2);
  world.Seconds(8);
  EXPECT_EQ(game.messageText->text, "Spiel beendet!");
  EXPECT_EQ(game.catchCounterText->text, "Points collected: 0");
  EXPECT_FALSE(trash.IsActive());

  game.restartGameButton->OnClick.Raise();
  EXPECT_EQ(game.messageText->text, "");
  EXPECT_NEAR(SpeedOf(trash), 65, 0.2);
}

TEST_F(CleanOcean, NothingIsReleasedAfterTheEnd) {
  Piece(game.trashObjects);
  auto& fish = Piece(game.fishObjects);
  Start();
  game.endGameButton->OnClick.Raise();
  world.Seconds(3);
  EXPECT_FALSE(fish.IsActive());
}

TEST_F(CleanOcean, TheBottomSendsOnlyPiecesUpAgain) {
  auto& bottom = Put<Collider2D>({0, -200});
  bottom.isTrigger = true;
  bottom.Owner().Add<BottomTriggerHandler>();
  // All three objects share one spot, so only the tag can explain why the fish goes up and the
  // stone stays.
  auto &fish = Put<Collider2D>({0, -200}).Owner(), &stone = Put<Collider2D>({0, -200}).Owner();
  fish.tag = "Fish";
  world.Frames(2);
  EXPECT_NEAR(fish.GetTransform().LocalPosition().y, 200, 5);
  EXPECT_EQ(stone.GetTransform().LocalPosition().y, -200);
}

}  // namespace
}  // namespace zevrin::games::quests
