/*
 * Runs a lap in the program against its local backend and looks for the best result there. The
 * fixture enters the track, then carries the avatar over the five lines in order, waiting for each
 * to be seen. One test lets the server refuse the record and starts the program a second time; the
 * other crosses high above the ground.
 */
#include "app/tests/ProgramTest.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "local/backend/Backend.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

struct LapTest : ProgramTest {
  void EnterTheTrack() {
    Register();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(ComesTo("Wardrobe"));
    session::ZevConfig::Instance->LoadSceneRequest("Track");
    ASSERT_TRUE(ComesTo("Track"));
  }
  /// So many metres above the ground where the lines are.
  void RunTheTrack(float height = 0) {
    for (const char* next : {"Start line", "First checkpoint", "Second checkpoint",
                             "Third checkpoint", "Finish line"}) {
      ASSERT_TRUE(Until([&] { return IsSeen(next); }, 100)) << next;
      const auto& line = engine::Scenes::FindObject(next)->GetTransform();
      const auto above = line.Position() + engine::Vector3{0, height, 0};
      // A frame passes after each step of 0.1, so the way from 1.5 behind the line to 1.5 beyond
      // it is some thirty places and not one leap.
      for (float way = -1.5f; way < 1.5f; way += 0.1f) {
        PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(above + line.Forward() * way);
        world.Frames();
      }
    }
  }
  int BestResult() {
    // Zero means that no card holds a result yet, which the tests rely on when they wait for more
    // than 0.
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
    EnterTheTrack();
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
  // No lap is run after this start, so a result can come only from what the earlier run left
  // behind.
  EXPECT_TRUE(Until([this] { return BestResult() > 0; }));
}

TEST_F(LapTest, CountsThoughTheRunnerJumpsOverEachLine) {
  constexpr float kBoughtJump = 3.5f;
  engine::CommandLine::Set({"test", "--alone"});
  Start();
  EnterTheTrack();
  RunTheTrack(kBoughtJump);
  EXPECT_TRUE(Until([this] { return BestResult() > 0; }));
}

}  // namespace
}  // namespace zevrin::app
