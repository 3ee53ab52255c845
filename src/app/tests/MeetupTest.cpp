#include "app/Presence.h"
#include "app/tests/ProgramTest.h"
#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Passwords.h"

namespace zevrin::app {
namespace {

using std::chrono::minutes, std::chrono::seconds;

/// A guest, and a meetup on the rooftop that lasts from in an hour to in two.
struct MeetupTest : ProgramTest {
  MeetupTest() {
    Start();
    local->GetBackend().Change([&](local::BackendData& data) {
      data.meetups.push_back({.id = 1,
                              .name = "Rooftop_tea",
                              .event_start = Text(start),
                              .event_end = Text(end),
                              .password = engine::HashPassword("sesame")});
    });
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
  }

  using Time = std::chrono::system_clock::time_point;
  static std::string Text(Time time) {
    return engine::FormatDate(engine::DateTime(time), "yyyy-MM-dd HH:mm:ss");
  }
  /// The room that he is in; none if there is none.
  static std::string Room() {
    const auto* launcher = Presence::Instance->Owner().Get<rooms::QuellinRoomLauncher>();
    return launcher->isConnectedToRoom() ? launcher->currentRoomName() : "";
  }
  void Enter(const std::string& password) {
    Type("MeetupPassword", password);
    Click("MeetupEnter");
  }

  const Time start = engine::Clock::Utc() + minutes(60);
  const Time end = engine::Clock::Utc() + minutes(120);
};

TEST_F(MeetupTest, APrivateMeetupIsForThoseWithThePasswordAndItsTime) {
  ASSERT_TRUE(Until([] { return Presence::Instance && Room().starts_with("Wardrobe"); }));
  Click("GoToMeetup");
  Type("MeetupName", "Rooftop_tea");
  Enter("open");
  ASSERT_TRUE(Until([] { return IsSeen("MeetupRefused"); }));
  EXPECT_THAT(Room(), testing::StartsWith("Wardrobe"));

  Enter("sesame");
  ASSERT_TRUE(Until([] { return IsSeen("MeetupNews") && !IsSeen("LoadingSheet"); }));
  EXPECT_EQ(engine::Scenes::Active().Name(), "Rooftop");
  EXPECT_FALSE(Until([] { return !Room().empty(); }, 300)) << "it has not begun";

  engine::FrameClock::SetUtc(start);
  EXPECT_TRUE(Until([] { return Room() == "Rooftop_meetup_tea"; }));
  EXPECT_FALSE(IsSeen("MeetupNews"));
  EXPECT_TRUE(Until([] { return IsSeen("MeetupTime"); }));

  engine::FrameClock::SetUtc(end);
  EXPECT_TRUE(Until([] { return Room().empty(); }));
  EXPECT_TRUE(IsSeen("MeetupNews"));
  EXPECT_FALSE(IsSeen("MeetupTime"));
}

}  // namespace
}  // namespace zevrin::app
