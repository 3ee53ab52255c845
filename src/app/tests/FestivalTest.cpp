#include "app/PlayerAvatar.h"
#include "app/tests/ProgramTest.h"
#include "engine/core/Console.h"
#include "engine/media/VideoPlayer.h"
#include "engine/ui/Label.h"
#include "player/AbstractPawn.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

using engine::Scenes;

/// Somebody who goes from thing to thing, as one does there.
struct FestivalVisit : ProgramTest {
  void Come() {
    Start([] { session::ZevConfig::defaultSceneName = "Festival"; });
    Register();
    ASSERT_TRUE(ComesTo("Festival"));
  }
  void Change(const std::function<void(local::Person&)>& change) {
    local->GetBackend().Change([&](local::BackendData& data) { change(data.people.back()); });
  }

  static engine::Transform& Self() { return PlayerAvatar::Current->Avatar()->GetTransform(); }
  /// Comes up to a thing from where it looks, and presses E.
  void Use(const std::string& thing) { Use(*Find(thing)); }
  void Use(const engine::SceneObject& thing) {
    const auto forward = thing.GetTransform().Forward();
    auto place = thing.GetTransform().Position();
    place.y = std::max(place.y - 1, 0.f) + 0.05f;
    Self().Owner().Get<player::AbstractPawn>()->SetLookRotation(
        engine::Quaternion::LookRotation(forward));
    Self().SetPosition(place - forward * 2.5f);
    world.Seconds(1.5);
    Self().SetPosition(place - forward * 0.6f);
    EXPECT_TRUE(Until([] { return IsSeen("Offer"); }, 500)) << thing.name;
    Hit(engine::Key::E);
  }
  static std::string TextOn(const std::string& label) {
    return Find(label)->Get<engine::Label>()->text;
  }
};

TEST_F(FestivalVisit, FiveRavensGiveFiveKeysAndTheChestAFeather) {
  Come();
  ASSERT_TRUE(Until([] { return IsSeen("Take a gift"); }));
  Use("Take a gift");
  ASSERT_TRUE(Until([] { return IsSeen("Lantern given"); }));
  Close("Lantern given");

  Use("Open the chest");
  ASSERT_TRUE(Until([] { return IsSeen("Keys missing"); }));
  Close("Keys missing");
  const char* right = "3211223233";
  for (int raven = 1; raven <= 5; ++raven) {
    SCOPED_TRACE(raven);
    const auto* bird = Find("Raven " + std::to_string(raven));
    ASSERT_TRUE(Until([&] { return FindBelow(*bird, "Ask"); })) << "it waits for him";
    Use(*FindBelow(*bird, "Ask"));
    for (int question = 1; question <= 2; ++question) {
      ASSERT_TRUE(Until([&] { return IsSeen("Question") && TextOn("Question text") != "…"; }));
      const std::string asked = TextOn("Question text");
      Press(std::string("Answer ") + *right++);
      ASSERT_TRUE(
          Until([&] { return IsSeen("Key won") || TextOn("Question text") != asked; }, 3000));
      EXPECT_FALSE(IsSeen("Not right"));
    }
    ASSERT_TRUE(Until([] { return IsSeen("Key won"); }));
    Press("Take key");
  }
  EXPECT_TRUE(Until([] { return TextOn("Key count") == "5"; }));
  Use("Open the chest");
  EXPECT_TRUE(Until([] { return IsSeen("Feather given"); }));
  EXPECT_TRUE(IsSeen("Treasure"));
  Change([](const local::Person& self) { EXPECT_EQ(self.collection.items.size(), 2); });
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

}  // namespace
}  // namespace zevrin::app
