/*
 * Plays through a world whose three spaces are written by the test itself and served from its own
 * folder. The test forks at once: the parent is Ann, who opens the world, puts a visitor out,
 * finds a space again after it has moved to another host, rents a room and goes to its meetup; the
 * child is Ben, that visitor. The two meet through files in Ann's folder, where the one ending in
 * ".open" tells Ben to start, and through his exit code, which tells Ann's side whether he saw
 * what he should. It runs once for each value of the parameter.
 */
#include <sys/prctl.h>

#include <csignal>

#include "app/PlayerAvatar.h"
#include "app/tests/RealServices.h"
#include "engine/loop/Clock.h"
#include "engine/text/DateFormat.h"
#include "engine/ui/Label.h"
#include "local/content/ServedSpaces.h"

namespace zevrin::app {
namespace {

using engine::Json;
using engine::Scenes;

// A list of objects without its brackets, as are the other fragments here; Serve joins them with
// commas and puts the brackets round them.
constexpr char kGround[] = R"({"template": "templates/Player"},
  {"template": "templates/Block", "name": "Floor", "position": [0, -0.5, 0], "scale": [40, 1, 40]})";

// The screen starts inactive, and the desk's two calls go in this order: it is switched on first
// and asked to send its request afterwards.
constexpr char kDesk[] = R"({"template": "templates/Booking", "name": "Booking", "active": false,
    "components": [{"type": "PostCalendarRequest", "RoomName": "Hall"}]},
  {"name": "Desk", "position": [8, 0, 8], "components": [{"type": "OnDistanceEvent", "target": "You",
    "onApproach": [{"to": "Booking", "call": "SetActive", "with": true},
                   {"to": "Booking", "call": "SendRequest"}]}]})";

// The name "To the ..." is what the test walks to. The door stands at x -8 and the desk at x 8, so
// whoever goes to one doesn't come near the other.
std::string DoorTo(const std::string& space) {
  return R"({"template": "templates/Portal", "name": "To the )" + space +
         R"(", "position": [-8, 0, 8], "components": [
           {"type": "AddressableSceneLoader", "defaultSceneName": ")" +
         space + R"("}, {"type": "OnDistanceEvent", "target": "You"}]})";
}

/// A club's own world, with none of the spaces that come with the program. Whether it has money and
/// land.
struct ElsewhereTest : ServicesTest, testing::WithParamInterface<bool> {
  void OpenWorld() override {
    // Ben runs no servers; he reaches Ann's through the file that he takes over when he starts.
    if (isVisitor) return;
    // The doors form a ring, Garden to Hall to Lobby and back to Garden, so each space leads to
    // just one other.
    Serve("Garden", DoorTo("Hall"));
    Serve("Hall", DoorTo("Lobby") + ',' + kDesk);
    Serve("Lobby", DoorTo("Garden"));
    local.emplace(local::WorldServers::Settings{.assets = Served(),
                                                .data = world.platform.folder + "/backend.json"});
  }
  std::string Served() const { return world.platform.folder + "/served"; }
  // The folder, the engine_name and the scene file all carry the same name, by which a space is
  // found; change them together.
  void Serve(const std::string& space, const std::string& objects) const {
    const std::string folder = Served() + "/spaces/" + space;
    std::filesystem::create_directories(folder + "/scenes");
    engine::WriteFile(folder + "/space.json",
                      R"({"engine_name": ")" + space + R"(", "public_name": "The )" + space +
                          R"(", "description": "Ours", "room_rental_price": 10})");
    // The inner brackets matter: "," is joined to a std::string first, since two character arrays
    // can't be added.
    engine::WriteFile(folder + "/scenes/" + space + ".json",
                      R"({"objects": [)" + (kGround + ("," + objects)) + "]}");
  }

  /// In a process of his own, when somebody has opened the world.
  void BeBen() {
    // Set before Start, because OpenWorld goes by it.
    isVisitor = true;
    // A folder of his own below the shared one, so that what the program keeps for him doesn't
    // overwrite what it keeps for Ann.
    engine::Folders::SetRoot(world.platform.folder + "/ben/zevrin");
    Start([this] {
      while (!std::filesystem::exists(file + ".open")) usleep(10'000);
      UseFile();
    });
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    RegisterAs("ben");
    ASSERT_TRUE(GetsInto("Garden_"));
    EXPECT_TRUE(Until([] { return IsSeen("Removed"); }, kLong));
  }
  void WalkInto(const std::string& thing) {
    PlayerAvatar::Current->Avatar()->GetTransform().SetPosition(
        Scenes::FindObject(thing)->GetTransform().Position());
  }
  void Moderate() {
    ASSERT_TRUE(Until([] { return IsSeen("PeopleButton"); }));
    // Written only once Ann is in and can see the button, so Ben doesn't look for a world that
    // isn't open yet.
    engine::WriteFile(file + ".open", "");
    Press("PeopleButton");
    ASSERT_TRUE(Until([] { return IsSeen("PersonRemove"); }, kLong));
    Press("PersonRemove");
  }
  /// To another host, of which only the backend's list tells.
  void Move(const std::string& space) {
    // The old host answers 404 for this one space, while a second server offers the same folder.
    // The links in the list are relative and get that server's address in front.
    const std::string pattern = "/1/spaces/" + space + "/**";
    local->GetContent().Answer(pattern, 404);
    models->Answer("/1/**", local::ServedSpaces(Served()));
    Json::List list = local::ServedSpaces::List(Served()).Items();
    for (Json& each : list) {
      each.Set("module_link", models->Address() + "/1/" + each["module_link"].Text());
    }
    // The list is captured by value, as the answer is given long after this function has returned.
    local->GetBackend().Answer("GET /api/v1/virtual-space/space-aliases",
                               [list](auto&, auto&) { return Json(list); });
  }
  /// Answers which meetup that is.
  local::Meetup Rent() {
    WalkInto("Desk");
    EXPECT_TRUE(Until([] { return IsSeen("Booking") && !IsSeen("Loading"); }));
    EXPECT_EQ(IsSeen("Prices"), GetParam());
    Press(*Scenes::FindObject("raw7")->GetTransform().Find("12"));
    Press("Rent");
    EXPECT_TRUE(Until([] { return IsSeen("Rented") && !IsSeen("Loading"); }));
    EXPECT_TRUE(IsSeen("ByMail"));
    EXPECT_FALSE(IsSeen("ByMeetup"));
    Press("Ok");
    Close("Booking");
    local::Meetup rented;
    // Change serves for reading here: it gives access to the backend's data, and the meetup added
    // last is copied out of it.
    local->GetBackend().Change([&](auto& data) { rented = data.meetups.back(); });
    return rented;
  }

  bool isVisitor = false;
  static constexpr int kLong = 100'000;  // frames, for what the other has to do first
};

TEST_P(ElsewhereTest, PeopleLiveThereAsInASmallWorld) {
  // Forked before anything is started, so that the child begins with a program and servers of
  // neither.
  const pid_t ben = fork();
  if (ben == 0) {
    // Should Ann's process die early, Ben's is killed with it and doesn't wait on for a file that
    // never comes.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    BeBen();
    engine::Application::End();
    // Leaves without returning into the test runner, which belongs to the parent; a failed
    // expectation becomes exit code 1.
    _exit(HasFailure());
  }
  Enter(GetParam() ? std::vector<std::string>{"without"} : std::vector<std::string>());
  local->GetBackend().Change([](local::BackendData& data) {
    data.meetups.push_back({.id = 1,
                            .name = "Garden",
                            .participants = {{.user_id = 1, .rights = "event administrator"}}});
  });
  RegisterAs("ann");
  ASSERT_TRUE(GetsInto("Garden_")) << "where people begin";
  Moderate();
  int status = -1;
  // Asks without blocking, since Ann's world has to go on running for Ben to be put out. The
  // status is looked at first, because a process that has been waited for once can't be waited for
  // again.
  EXPECT_TRUE(Until([&] { return status != -1 || waitpid(ben, &status, WNOHANG) == ben; }, kLong));
  EXPECT_EQ(status, 0) << "Ben wasn't put out";

  Move("Hall");
  WalkInto("To the Hall");
  EXPECT_THAT(NextToast(), testing::StartsWith("The space hasn't opened"));
  // He has to step away from the door, as only a new approach sets it off again. By the second try
  // the new host has to be found.
  PlayerAvatar::Current->Avatar()->GetTransform().SetPosition({});
  world.Seconds(5);  // a space must not hold him by leading on and on
  WalkInto("To the Hall");
  ASSERT_TRUE(GetsInto("Hall_"));

  const auto rented = Rent();
  Click("GoToMeetup");
  Click("MeetupPlan");
  ASSERT_TRUE(Until([] { return IsSeen("PlannerSheet"); }));
  Type("PlannerLink", "https://club.test/en/try-demo?room=" + rented.name);
  Click("PlannerStart");
  ASSERT_TRUE(Until([] { return IsSeen("MeetupNews") && !IsSeen("LoadingSheet"); }));
  // Puts the clock at the start of the meetup by adding the difference. If it is 10:00 and the
  // meetup begins at 12:00, two hours are added to now.
  const auto now = engine::Clock::Utc();
  engine::FrameClock::SetUtc(
      now + std::chrono::duration_cast<std::chrono::system_clock::duration>(
                *engine::ParseAnyDate(rented.event_start) - engine::DateTime(now)));
  ASSERT_TRUE(GetsInto("Hall_meetup_"));

  WalkInto("To the Lobby");
  EXPECT_TRUE(GetsInto("Lobby_"));
  // The 404 of the old host may leave error lines about Hall's catalogue, and no others are
  // accepted. No error lines at all would pass as well.
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error),
              testing::Each(testing::HasSubstr("spaces/Hall/catalog.json")));
}
INSTANTIATE_TEST_SUITE_P(Money, ElsewhereTest, testing::Bool());

}  // namespace
}  // namespace zevrin::app
