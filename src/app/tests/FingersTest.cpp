#include "app/PlayerAvatar.h"
#include "app/tests/ProgramTest.h"
#include "engine/input/TextInput.h"
#include "engine/platform/CommandLine.h"
#include "engine/scene/FindInScenes.h"
#include "engine/ui/Camera.h"
#include "player/AbstractPawn.h"
#include "player/building/PlaceableObject.h"
#include "rooms/ZevChatGui.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

using engine::Scenes, engine::Vector2, engine::Vector3;

/// Somebody with a phone: all that he has is its screen, and the keyboard that it shows.
struct FingersTest : ProgramTest, testing::WithParamInterface<std::pair<int, int>> {
  void SetUp() override {
    engine::CommandLine::Set({"test", "--alone", "--platform", "Android"});
    Start([] {
      engine::Screen::Set(GetParam().first, GetParam().second);
      session::ZevConfig::defaultSceneName = "Rooftop";
    });
    AskForAccount();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(Until([] { return IsSeen("Lounge") && !IsSeen("LoadingSheet"); }));
    world.Frames(2);
  }

  void Tap(Vector2 place) override {
    devices->touchscreen.Begin(1, place);
    world.Frames();
    devices->touchscreen.End(1, place);
    world.Frames(2);
  }
  /// In shares of the screen.
  static Vector2 At(float x, float y) {
    return {x * static_cast<float>(engine::Screen::Width()),
            y * static_cast<float>(engine::Screen::Height())};
  }
  void Drag(Vector2 from, Vector2 to, double seconds) {
    devices->touchscreen.Begin(1, from);
    world.Frames();
    devices->touchscreen.Move(1, to);
    world.Seconds(seconds);
    devices->touchscreen.End(1, to);
    world.Frames(2);
  }
  static engine::Transform& Body() { return PlayerAvatar::Current->Avatar()->GetTransform(); }
  static Vector3 Look() {
    return EulerAngles(Body().Owner().Get<player::AbstractPawn>()->LookRotation());
  }
};

TEST_P(FingersTest, WalkLookWriteAndBuild) {
  EXPECT_FALSE(IsSeen("KeyLine")) << "keys mean nothing to him";
  const Vector3 start = Body().Position();
  Drag(At(0.15f, 0.2f), At(0.15f, 0.4f), 0.5);
  EXPECT_GT(Distance(Body().Position(), start), 0.5) << "the stick is there at once";
  const float yaw = Look().y;
  Drag(At(0.4f, 0.7f), At(0.6f, 0.7f), 0.3);
  EXPECT_GT(std::abs(Look().y - yaw), 5) << "wherever he drags the picture";

  Press("WritingToOthers");
  ASSERT_TRUE(IsSeen("Line"));
  EXPECT_TRUE(engine::TextInput::Place()) << "the keyboard comes";
  world.Frames();
  devices->keyboard.Type("Hello");
  Hit(engine::Key::Enter);
  EXPECT_THAT(rooms::ZevChatGui::messages, testing::Contains("ada: Hello"));
  EXPECT_FALSE(engine::TextInput::Place());

  Press("BeginBuilding");
  world.Frames(2);
  Press(*Scenes::FindObject("Things")->GetTransform().Children().front());
  world.Frames(2);
  const engine::Ref crate = engine::FindInScenes<player::building::PlaceableObject>();
  ASSERT_TRUE(crate);
  for (int i = 0; i < 60 && (Look().x < 25 || !crate->CanBePlaced()); ++i) {
    Drag(At(0.6f, 0.35f), At(0.6f, 0.25f), 0.05);
  }
  Press("PutDown");
  world.Frames(3);
  EXPECT_NEAR(crate->GetTransform().Position().y, 0.3, 0.02);
  const float size = crate->GetTransform().LocalScale().x;
  Press("Larger");
  EXPECT_GT(crate->GetTransform().LocalScale().x, size);
  Press("TakeAway");
  world.Frames(2);
  EXPECT_FALSE(crate);
}

INSTANTIATE_TEST_SUITE_P(At, FingersTest,
                         testing::Values(std::pair{420, 900}, std::pair{1080, 2340}),
                         [](const auto& size) {
                           return engine::Format("{0}x{1}", size.param.first, size.param.second);
                         });

}  // namespace
}  // namespace zevrin::app
