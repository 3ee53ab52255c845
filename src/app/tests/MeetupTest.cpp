/*
 * Leads a guest into private meetups and out of them again: by name and password, by a link, or
 * from his own list. The fixture puts a meetup into the local backend and the tests move the clock
 * to its start or end, so nothing waits for real hours. Where he arrives is read from the name of
 * his room, in which a private one has _meetup_ after the space. WayTest adds a small model of
 * where he should be, which each step updates and Look compares with the program.
 */
#include "app/OwnMeetups.h"
#include "app/Presence.h"
#include "app/tests/ProgramTest.h"
#include "content/AddressableSceneLoader.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Clipboard.h"
#include "engine/platform/Locales.h"
#include "engine/text/DateFormat.h"
#include "engine/text/Passwords.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "rooms/MeetupLink.h"
#include "rooms/ZevChatGui.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/BaseZevApiRequest.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

using std::chrono::minutes, std::chrono::seconds;

constexpr auto kNone = "There is no such meetup";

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
  void Enter(const std::string& password) {
    Type("MeetupPassword", password);
    Click("MeetupEnter");
  }
  static std::string TextOf(const std::string& label) {
    return engine::Scenes::FindObject(label)->Get<engine::Label>()->text;
  }
  void OpenPlanner() {
    Click("GoToMeetup");
    Click("MeetupPlan");
    EXPECT_TRUE(Until([] { return IsSeen("PlannerSheet"); }));
  }

  // Both times are fixed before the constructor's body runs, which already writes them to the
  // backend. Tests set the clock to these same values, so start and end are hit without a wait.
  const Time start = engine::Clock::Utc() + minutes(60);
  const Time end = engine::Clock::Utc() + minutes(120);
};

TEST_F(MeetupTest, APrivateMeetupIsForThoseWithThePasswordAndItsTime) {
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  Click("GoToMeetup");
  Type("MeetupName", "Rooftop_coffee");
  Enter("sesame");
  ASSERT_TRUE(Until([] { return IsSeen("MeetupRefused"); }));
  EXPECT_EQ(TextOf("MeetupRefused"), kNone);
  Type("MeetupName", "Rooftop_tea");
  Enter("open");
  ASSERT_TRUE(Until([] { return IsSeen("MeetupRefused"); }));
  EXPECT_THAT(TextOf("MeetupRefused"), testing::HasSubstr("the password is wrong"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty()) << "he was told";
  EXPECT_THAT(Room(), testing::StartsWith("Wardrobe"));

  // Nothing is expected to answer at this address, so the guest must be told of the server and not
  // of a wrong password. The real address is put back before the next try.
  SetBackend("http://127.0.0.1:1");
  Enter("sesame");
  ASSERT_TRUE(Until([] { return IsSeen("MeetupRefused"); }));
  EXPECT_THAT(TextOf("MeetupRefused"), testing::StartsWith("The server can't be reached"));
  SetBackend(local->GetBackend().Address());

  Enter("sesame");
  ASSERT_TRUE(Until([] { return IsSeen("MeetupNews") && !IsSeen("LoadingSheet"); }));
  EXPECT_EQ(engine::Scenes::Active().Name(), "Rooftop");
  EXPECT_FALSE(Until([] { return !Room().empty(); }, 300)) << "it has not begun";
  EXPECT_THAT(TextOf("MeetupInfo"), testing::HasSubstr("Starting at "));
  engine::Locales::Select(engine::Locales::All()[1]);
  EXPECT_THAT(TextOf("MeetupInfo"), testing::HasSubstr("Es beginnt am "));

  engine::FrameClock::SetUtc(start);
  // The room's name is made of the meetup's by putting _meetup_ after the space: Rooftop_tea
  // becomes Rooftop_meetup_tea.
  EXPECT_TRUE(Until([] { return Room() == "Rooftop_meetup_tea"; }));
  EXPECT_FALSE(IsSeen("MeetupNews") || IsSeen("MeetupClosed"));
  EXPECT_TRUE(Until([] { return IsSeen("MeetupTime"); }));
  const auto mayTakeStage = [] { return Find("ShowOnStage")->Get<engine::Button>()->interactable; };
  EXPECT_FALSE(mayTakeStage()) << "he has no right to";

  // He is put out while the meetup still lasts, so that both notices compete; the end must win and
  // take the other away.
  rooms::QuellinPawn::OnRemoved.Raise();
  EXPECT_TRUE(IsSeen("Removed"));
  engine::FrameClock::SetUtc(end);
  EXPECT_TRUE(Until([] { return Room().empty(); }));
  EXPECT_TRUE(IsSeen("MeetupNews"));
  EXPECT_FALSE(IsSeen("MeetupTime") || IsSeen("Removed"));
  Find("MeetupNews")->SetActive(false);
  EXPECT_TRUE(Until([] { return IsSeen("MeetupClosed"); })) << "why he is alone";

  session::ZevConfig::Instance->LoadSceneRequest("Rooftop");
  EXPECT_TRUE(Until([] { return Room().starts_with("Rooftop_"); })) << "the public one";
  // Rooftop_ also begins the name of the private room, so this second check is what tells the
  // public one from it.
  EXPECT_FALSE(Room().starts_with("Rooftop_meetup_"));
  EXPECT_TRUE(mayTakeStage());
}

TEST_F(MeetupTest, AWayToAnotherOneThatIsCancelledLeavesHimInHis) {
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  engine::FrameClock::SetUtc(start);
  // The private room is announced before the scene is loaded. The loader is handed back so that
  // the caller can cancel the way.
  const auto setOutFor = [&](const std::string& scene, const std::string& id) {
    rooms::ZevPrivateMeetupConfig::EnablePrivateRoom(
        rooms::PrivateMeetupData::Make(scene, id, engine::DateTime(start), engine::DateTime(end)));
    auto& loader = *Find("Meetup")->Get<content::AddressableSceneLoader>();
    loader.LoadNextSceneAsync();
    return &loader;
  };
  setOutFor("Rooftop", "tea");
  ASSERT_TRUE(Until([] { return Room() == "Rooftop_meetup_tea"; }));

  auto* loader = setOutFor("Track", "run");
  world.Frames(2);
  loader->CancelAllLoads();
  // Leaving the room forces a new choice. The cancelled way has announced run last, yet coming
  // back must lead to tea.
  rooms::QuellinRoomLauncher::Instance->Disconnect();
  ASSERT_TRUE(Until([] { return Room().empty(); }));
  Presence::Instance->ComeBack();
  ASSERT_TRUE(Until([] { return !Room().empty(); }));
  EXPECT_EQ(Room(), "Rooftop_meetup_tea");

  session::ZevConfig::Instance->LoadSceneRequest("Track");
  EXPECT_TRUE(Until([] { return Room().starts_with("Track_"); }));
  EXPECT_FALSE(Room().starts_with("Track_meetup_")) << "he has chosen the space";
}

TEST_F(MeetupTest, WhoeverSeeksItsRoomWhenItEndsComesIntoNoOther) {
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  Click("GoToMeetup");
  Type("MeetupName", "Rooftop_tea");
  Enter("sesame");
  ASSERT_TRUE(ComesTo("Rooftop"));
  engine::FrameClock::SetUtc(start);
  ASSERT_TRUE(Until([] { return Room() == "Rooftop_meetup_tea"; }));
  // No frame passes between these calls, so the end falls while he is still seeking the room.
  rooms::QuellinRoomLauncher::Instance->Disconnect();
  Presence::Instance->ComeBack();
  engine::FrameClock::SetUtc(end);
  EXPECT_FALSE(Until([] { return !Room().empty(); }, 500));
  EXPECT_TRUE(IsSeen("MeetupNews"));
}

/// Somebody's way through spaces and a meetup on the rooftop that is open now, and where that
/// should have led him.
struct WayTest : MeetupTest {
  WayTest() {
    local->GetBackend().Change([&](local::BackendData& data) {
      // With start one hour ahead, 120 minutes earlier is an hour ago, so this meetup is open now
      // and for two more hours. It has no password, so the link alone is enough.
      data.meetups.push_back({.id = 2,
                              .name = "Rooftop_open",
                              .event_start = Text(start - minutes(120)),
                              .event_end = Text(end)});
    });
  }

  // Does what one letter stands for and keeps the expected place in step with it. The steps l and
  // L are the same here; the test leaves out Look after l, so the next step comes before he has
  // arrived.
  void Take(char step) {
    const auto& launcher = rooms::QuellinRoomLauncher::Instance;
    switch (step) {
      case 'l':  // he sets out by a link, and the next step comes on the way
      case 'L':  // he follows it
        rooms::ZevPrivateMeetupConfig::Want("Rooftop_open");
        return GoTo("Rooftop", true);
      case 'R':
        return GoTo("Rooftop", false);
      case 'G':
        return GoTo("Gallery", false);
      case 'M':  // he looks at the city map
        engine::OpenScene("scenes/ZevMap");
        ASSERT_TRUE(ComesTo("ZevMap"));
        // Whoever goes to the map after the end has left the meetup for good, so he is then
        // expected in the public room; before the end he returns to the meetup.
        isInMeetup = isInMeetup && !isOver;
        return Presence::Return();
      case 'O':  // he is put out
        launcher->Disconnect();
        rooms::QuellinPawn::OnRemoved.Raise();
        EXPECT_FALSE(Until([] { return !Room().empty(); }, 50));
        return Presence::Instance->ComeBack();
      case 'A':  // his line is away
        launcher->Disconnect();
        // Nothing calls ComeBack here, unlike when he is put out: after an error he must return by
        // himself.
        return launcher->onError.Raise("The line is away");
      default:  // the meetup ends
        // Three hours are more than the two that the meetup has left at first. The end changes
        // isOver alone, so in a public room it makes no difference to what Look expects.
        engine::FrameClock::SetUtc(engine::Clock::Utc() + minutes(180));
        isOver = true;
    }
  }
  void GoTo(const std::string& scene, bool isForMeetup) {
    space = scene;
    isInMeetup = isForMeetup;
    isOver = false;
    session::ZevConfig::Instance->LoadSceneRequest(scene);
    world.Frames(2);
  }
  /// That he is where he should be.
  void Look() {
    ASSERT_TRUE(ComesTo(space));
    if (isInMeetup && isOver) {
      EXPECT_TRUE(Until([] { return Room().empty(); }));
      EXPECT_FALSE(Until([] { return !Room().empty(); }, 100));
    } else {
      EXPECT_TRUE(Until([] { return !Room().empty(); }));
      EXPECT_THAT(Room(), testing::StartsWith(space + '_'));
      // The name must be that of the meetup exactly when he is expected in it; the check before
      // holds for Rooftop_meetup_open and a public room alike.
      EXPECT_EQ(Room() == "Rooftop_meetup_open", isInMeetup);
    }
  }

  // What should be, set by the steps and never read from the program. Wardrobe is where the visit
  // begins.
  std::string space = "Wardrobe";
  bool isInMeetup = false;
  bool isOver = false;
};

TEST_F(WayTest, LeadsIntoTheRoomThatHeHasChosenLastWhateverTheOrder) {
  Look();
  std::string taken;
  for (const char step : std::string("LLRMLGLOLALMLERRGRORARMREGGOGAGMGEOOAOMOEAAMAEMMEElRlGlL")) {
    // The letter is added within the macro, so a failure names the whole way up to it, LLR after
    // three steps.
    SCOPED_TRACE(taken += step);  // each step comes after each
    Take(step);
    if (step != 'l') Look();
    if (HasFailure()) return;
  }
}

TEST_F(WayTest, WhoeverComesAmongOthersFromItIsToldSo) {
  const auto isTold = [&] {
    return Until(
        [] {
          return std::ranges::any_of(Toasts(), [](const std::string& text) {
            return text.find("left the private meetup") != text.npos;
          });
        },
        200);
  };
  Look();
  Take('L');
  Look();
  Take('M');
  Look();
  EXPECT_FALSE(isTold()) << "he is still there";
  for (const char way : {'G', 'R'}) {
    Take(way);
    Look();
    EXPECT_TRUE(isTold()) << way;
    // The notice must have gone before the next round, or it would be found there as a new one.
    EXPECT_TRUE(world.Until([] { return Toasts().empty(); }, 30));
    Take('L');
    Look();
  }
  // The last meetup is the open one that the fixture added. Its end moves by an hour; the clock
  // waits 30 seconds before the old end until the entry knows the new one, then goes 30 seconds
  // beyond it, and Look must still find him in the room.
  local->GetBackend().Change(
      [&](local::BackendData& data) { data.meetups.back().event_end = Text(end + minutes(60)); });
  engine::FrameClock::SetUtc(end - seconds(30));
  const auto& entry = Presence::Instance->entry;
  ASSERT_TRUE(Until([&] { return entry->Meetup()->EndDate > engine::DateTime(end); }));
  engine::FrameClock::SetUtc(end + seconds(30));
  Look();
  Take('G');
  Look();
  EXPECT_TRUE(isTold()) << "it goes on for another hour";
  EXPECT_TRUE(world.Until([] { return Toasts().empty(); }, 30));
  Take('L');
  Look();
  SignOut();
  world.Seconds(1);
  Click("GoOnAsGuest");
  ASSERT_TRUE(Until([] { return !Room().empty(); }));
  EXPECT_FALSE(isTold()) << "somebody else may have come";
  Take('L');
  Look();
  Take('E');
  Look();
  Take('G');
  Look();
  EXPECT_FALSE(isTold()) << "it was over";
}

TEST_F(MeetupTest, AnybodyCanMakeOneButNoLinkLeadsPastAPassword) {
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  OpenPlanner();
  Type("PlannerLink", "room=Rooftop_coffee");
  Click("PlannerStart");
  ASSERT_TRUE(Until([] { return IsSeen("PlannerRefused"); }));
  EXPECT_EQ(TextOf("PlannerRefused"), kNone);
  Type("PlannerLink", "room=Rooftop_tea");
  Click("PlannerStart");
  ASSERT_TRUE(Until([] { return IsSeen("PlannerRefused"); }));
  EXPECT_THAT(TextOf("PlannerRefused"), testing::HasSubstr("one with a password"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty()) << "he was told";
  EXPECT_FALSE(rooms::ZevPrivateMeetupConfig::IsPrivateMeetupAvailable());

  const auto& space = *Find("PlannerSpace")->Get<engine::Label>();
  std::vector<std::string> spaces;
  // Goes on until Track is shown, which is not put on the list itself. The limit of 10 ends the
  // loop if Track never comes.
  while (spaces.size() < 10 && space.text != "Track") {
    spaces.push_back(space.text);
    Click("PlannerNext");
  }
  EXPECT_THAT(spaces, testing::Contains("Festival")) << "its stage is for who has made one there";
  // While the backend is paused no answer can come, so the state between the question and the link
  // can be looked at: no copying yet, and a press on start that must not spoil the link.
  local->GetBackend().SetPaused(true);
  Click("PlannerNew");
  const auto canCopy = [] { return Find("PlannerCopy")->Get<engine::Button>()->interactable; };
  EXPECT_FALSE(canCopy()) << "the link is still on its way";
  Click("PlannerStart");
  local->GetBackend().SetPaused(false);
  const std::string before = "room=Track_";
  ASSERT_TRUE(Until([&] { return TextIn("PlannerLink").find(before) != std::string::npos; }));
  EXPECT_TRUE(canCopy());
  const std::string shown = TextIn("PlannerLink");
  EXPECT_TRUE(Until([] { return IsSeen("PlannerOwn"); })) << "it is his, whoever enters first";
  world.Frames(400, 0.1);
  EXPECT_EQ(TextIn("PlannerLink"), shown) << "he may have copied it by the keyboard";
  Click("PlannerCopy");
  const std::string link = engine::Clipboard::Get();
  EXPECT_TRUE(IsSeen("PlannerCopied"));
  Click("PlannerStart");
  // What follows room=Track_ in the link names the room: a link that ends in room=Track_ab12 leads
  // to Track_meetup_ab12.
  const std::string room = "Track_meetup_" + link.substr(link.find(before) + before.size());
  EXPECT_TRUE(Until([&] { return Room() == room; }));
  EXPECT_FALSE(IsSeen("PlannerSheet"));
}

TEST_F(MeetupTest, ALinkInTheChatLeadsThereAndCanBeCopied) {
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  const std::string link = rooms::MeetupLink("Track_run");
  // The full stop behind the link must not become part of it. The second message must give no
  // button, as the last button is pressed below and has to lead to the first link.
  rooms::ZevChatGui::AddMessageFromOther("Ada", "Come to " + link + ".");
  rooms::ZevChatGui::AddMessageFromOther("Ada", "https://home.test/tea <b>or</b> room=Track_tea");
  world.Frames(4);
  const auto links = engine::Scenes::FindObject("Lines")->GetAllDownwards<engine::Button>();
  // A link may be split into several buttons, one for each line, and the last of them must still
  // stand for the whole.
  ASSERT_GE(links.size(), 1u);
  for (const auto* part : links) {
    const auto area = part->Owner().Need<engine::RectTransform>().WorldCorners();
    EXPECT_LT(area[2].y - area[0].y, 40) << "a line of it";
  }
  Press(links.back()->GetTransform());
  ASSERT_TRUE(Until([] { return IsSeen("PlannerSheet"); }));
  world.Frames(2);
  EXPECT_EQ(TextIn("PlannerLink"), link);
  Click("PlannerCopy");
  EXPECT_EQ(engine::Clipboard::Get(), link);
  Click("PlannerLink");
  Hit(engine::Key::Enter);
  EXPECT_TRUE(Until([] { return IsSeen("PlannerRefused"); })) << "there is no such meetup";
}

TEST_F(MeetupTest, ALinkThatCannotBeHadIsToldOfOnce) {
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  EXPECT_TRUE(Until([] { return Toasts().empty(); }));
  OpenPlanner();
  local->GetBackend().AnswerRaw("POST /api/v1/events/createTimedEvent",
                                [](auto&, auto&) { return 503; });
  for (int press = 0; press < 2; ++press) {
    Click("PlannerNew");
    EXPECT_THAT(NextToast(), testing::StartsWith("The server can't be reached"));
  }
  // A press is answered with a notice each time; a try that the program makes by itself later must
  // stay silent.
  world.Seconds(31);
  EXPECT_FALSE(Until([] { return !Toasts().empty(); }, 300)) << "it is asked for again by itself";
}

TEST_F(MeetupTest, NothingMovesUnderThePointerWhenTheListOfOwnOnesComesAgain) {
  local->GetBackend().Change([&](local::BackendData& data) {
    // Four meetups of his own, 2 to 5, give the list a length that could push what stands below
    // it.
    for (int id = 2; id < 6; ++id) {
      data.meetups.push_back({.id = id,
                              .name = "Rooftop_own" + std::to_string(id),
                              .event_start = Text(start),
                              .event_end = Text(end),
                              .participants = {{.user_id = 1}}});
    }
  });
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  OpenPlanner();
  ASSERT_TRUE(Until([] { return IsSeen("PlannerOwn"); }));
  world.Frames(4);
  const auto place = [] {
    return Find("PlannerStart")->Need<engine::RectTransform>().WorldCorners()[0].y;
  };
  const float before = place();
  auto& own = Find("PlannerSheet")->Need<OwnMeetups>();
  own.Send();
  bool hasMoved = false;
  // The place is compared at each try before the request is asked whether it is done, and hasMoved
  // never goes back to false, so a jump for a single frame counts, too.
  Until([&] { return hasMoved |= place() != before, !own.IsBusy(); });
  for (int frame = 0; frame < 4; ++frame) world.Frames(), hasMoved |= place() != before;
  EXPECT_FALSE(hasMoved);
}

TEST_F(MeetupTest, ALinkToAMeetupThatIsOverLeadsNowhere) {
  local->GetBackend().Change([&](local::BackendData& data) {
    data.meetups.push_back({.id = 2,
                            .name = "Rooftop_old",
                            .event_start = Text(start - minutes(300)),
                            .event_end = Text(start - minutes(240))});
  });
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  OpenPlanner();
  Type("PlannerLink", "room=Rooftop_old");
  Click("PlannerStart");
  ASSERT_TRUE(Until([] { return IsSeen("PlannerRefused"); }));
  EXPECT_FALSE(Until([] { return !Room().starts_with("Wardrobe"); }, 200));
  EXPECT_FALSE(rooms::ZevPrivateMeetupConfig::IsPrivateMeetupAvailable());
}

TEST_F(MeetupTest, WhoeverHasRentedASpaceGetsInAsItsAdministrator) {
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  // Books with a request of its own in the guest's name, and waits for the answer so that the
  // planner's list can have it when it opens.
  engine::WebRequest booking("POST", session::ApiUrl("/api/v1/events/book"));
  session::AddBearer(booking);
  // Sixteen characters keep yyyy-MM-dd HH:mm and drop the seconds.
  booking.SetBody(R"({"prefix": "Track", "payment_method": "balance", "dates": [")" +
                      Text(start).substr(0, 16) + "\"]}",
                  "application/json");
  booking.Send();
  booking.Await();

  OpenPlanner();
  ASSERT_TRUE(Until([] { return IsSeen("PlannerOwn"); }));
  world.Frames();
  const auto hours =
      engine::Scenes::FindObject("PlannerOwnList")->GetAllDownwards<engine::Button>();
  ASSERT_EQ(hours.size(), 1);
  Press(hours[0]->GetTransform());
  Click("PlannerStart");
  ASSERT_TRUE(ComesTo("Track"));
  engine::FrameClock::SetUtc(start);
  EXPECT_TRUE(Until([] { return Room().starts_with("Track_meetup_") && IsSeen("PeopleButton"); }));
}

TEST_F(MeetupTest, TheListOfSpacesLeadsToThemAndTheirAdministratorsKeepOrderThere) {
  ASSERT_TRUE(Until([] { return Room().starts_with("Wardrobe"); }));
  Click("ChooseSpace");
  ASSERT_TRUE(Until([] { return IsSeen("SpacesCell"); }));
  const std::string first = engine::Scenes::FindObject("SpaceName")->Get<engine::Label>()->text;
  EXPECT_NE(first, "Wardrobe") << "he is there already";
  // There is no such button before, so its later appearance comes from the right that is given to
  // him next.
  EXPECT_FALSE(IsSeen("PeopleButton"));
  local->GetBackend().Change([&](local::BackendData& data) {
    data.meetups.push_back({.id = 2,
                            .name = first,
                            .participants = {{.user_id = 1, .rights = "event administrator"}}});
  });
  Click("SpacesCell");
  EXPECT_TRUE(Until([&] { return Room().starts_with(first + '_'); })) << first;
  EXPECT_TRUE(Until([] { return IsSeen("PeopleButton"); }));
  EXPECT_FALSE(IsSeen("SpacesSheet"));
}

}  // namespace
}  // namespace zevrin::app
