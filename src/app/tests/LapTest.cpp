#include "app/tests/ProgramTest.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "local/backend/Backend.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

struct LapTest : ProgramTest {
  void RunTheTrack() {
    for (const char* next : {"Start line", "First checkpoint", "Second checkpoint",
                             "Third checkpoint", "Finish line"}) {
      const auto place = engine::Scenes::FindObject(next)->GetTransform().Position();
      auto& runner = PlayerAvatar::Current->Avatar()->GetTransform();
      runner.SetPosition(place + engine::Vector3{0, 30, 0});
      world.Frames(2);
      runner.SetPosition(place);
      world.Seconds(0.5);
    }
  }
  int BestResult() {
    int best = 0;
    local->GetBackend().Change([&](const local::BackendData& data) {
      for (const auto& person : data.people) {
        for (const auto& card : person.raceCards) best = std::max(best, card.best_result);
      }
    });
    return best;
  }
};

TEST_F(LapTest, ArrivesThoughTheRunnerQuitsBeforeItIsSaved) {
  engine::CommandLine::Set({"test", "--alone"});
  InAnEarlierRun([this] {
    Register();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(ComesTo("Wardrobe"));
    session::ZevConfig::Instance->LoadSceneRequest("Track");
    ASSERT_TRUE(ComesTo("Track"));
    local->GetBackend().AnswerRaw("POST /api/v1/skyrush/records/user-record/set",
                                  [](auto&, auto&) { return engine::HttpResponse(503); });
    RunTheTrack();
    EXPECT_TRUE(Until([] {
      return std::ranges::count(Toasts(), "Your time isn't saved yet. We keep trying") > 0;
    }));
    EXPECT_EQ(BestResult(), 0);
    engine::Application::End();
  });
  Start();
  EXPECT_TRUE(Until([this] { return BestResult() > 0; }));
}

}  // namespace
}  // namespace zevrin::app
