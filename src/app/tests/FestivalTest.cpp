/*
 * Plays visits to the festival from end to end: a test starts the program in that scene, puts the
 * avatar beside things, presses keys and buttons, and waits for what the screen, the scene or the
 * backend then shows. The fixture brings the visitor in by one of two ways, and one of them must
 * have run before the avatar is touched. From there Use walks up to a thing and takes its offer,
 * and the test works whatever opens. Steps build on the state that earlier ones left, so their
 * order within a test matters.
 */
#include "app/PlayerAvatar.h"
#include "app/tests/ProgramTest.h"
#include "engine/core/Console.h"
#include "engine/media/Picture.h"
#include "engine/media/VideoPlayer.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/platform/Files.h"
#include "engine/ui/Label.h"
#include "engine/view/View.h"
#include "player/AbstractPawn.h"
#include "rooms/presentations/PresentationCanvas.h"
#include "rooms/presentations/PresenterUI.h"
#include "session/ZevConfig.h"
#include "session/account/ZevLocalization.h"
#include "ui/media/RawImageDownloader.h"

namespace zevrin::app {
namespace {

using engine::Json, engine::Scenes;
using rooms::presentations::PresentationPrefab;

/// Somebody who goes from thing to thing, as one does there.
struct FestivalVisit : ProgramTest {
  void Come() {
    Start([] { session::ZevConfig::defaultSceneName = "Festival"; });
    Register();
    ASSERT_TRUE(ComesTo("Festival"));
  }
  /// With all that the program offers during a visit.
  void ComeToStay() {
    Start([] { session::ZevConfig::defaultSceneName = "Festival"; });
    AskForAccount();
    // Loaded additively, so it joins the scenes that are open instead of replacing them.
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(ComesTo("Festival"));
  }
  // Takes the last person in the backend for the visitor, so nobody may be added after him. Tests
  // also use it just to look at what the backend has stored.
  void Change(const std::function<void(local::Person&)>& change) {
    local->GetBackend().Change([&](local::BackendData& data) { change(data.people.back()); });
  }

  // Asks for the current avatar at each call, since a change of scene can replace it. Both
  // pointers are followed unchecked, so an avatar must be there.
  static engine::Transform& Self() { return PlayerAvatar::Current->Avatar()->GetTransform(); }
  /// Comes up to a thing from where it looks, and presses E.
  void Use(const std::string& thing) { Use(*Find(thing)); }
  // Stands on the side from which the thing's forward points away, and looks along it. The feet go
  // 1 below the thing but not under the ground, plus 0.05: a thing at height 1.4 gives 0.45, one
  // at 0.8 gives 0.05.
  void Use(const engine::SceneObject& thing) {
    const auto forward = thing.GetTransform().Forward();
    auto place = thing.GetTransform().Position();
    place.y = std::max(place.y - 1, 0.f) + 0.05f;
    Self().Owner().Get<player::AbstractPawn>()->SetLookRotation(
        engine::Quaternion::LookRotation(forward));
    // First a stop farther off: an offer still seen from the thing used before would end the wait
    // below at once.
    Self().SetPosition(place - forward * 2.5f);
    world.Seconds(1.5);
    Self().SetPosition(place - forward * 0.6f);
    EXPECT_TRUE(Until([] { return IsSeen("Offer"); })) << thing.name;
    Hit(engine::Key::E);
  }
  // The name must belong to an object with a Label, as neither is checked.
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

  // Tried before the first key is won, to see the chest refuse.
  Use("Open the chest");
  ASSERT_TRUE(Until([] { return IsSeen("Keys missing"); }));
  Close("Keys missing");
  // One digit for each question, two for each raven: the first wants 3 and 2, the second 1 and 1,
  // the fifth 3 and 3. The pointer moves on with each press, so an additional press would shift
  // the answers that follow.
  const char* right = "3211223233";
  for (int raven = 1; raven <= 5; ++raven) {
    SCOPED_TRACE(raven);
    const auto* bird = Find("Raven " + std::to_string(raven));
    ASSERT_TRUE(Until([&] { return FindBelow(*bird, "Ask"); })) << "it waits for him";
    const auto* task = Find("Task " + std::to_string(raven) + " text");
    // The marker has to stand level with the line of the task whose turn it is.
    EXPECT_NEAR(Find("Next raven")->GetTransform().Position().y, task->GetTransform().Position().y,
                0.01);
    Use(*FindBelow(*bird, "Ask"));
    for (int question = 1; question <= 2; ++question) {
      // Waits past the "…" too. If that were taken for the question, the arrival of the real one
      // would look like the reaction to the answer.
      ASSERT_TRUE(Until([&] { return IsSeen("Question") && TextOn("Question text") != "…"; }));
      const std::string asked = TextOn("Question text");
      world.Seconds(0.6);  // he reads it
      Press(std::string("Answer ") + *right++);
      // The first right answer brings another question, the second brings the key, so either one
      // ends the wait.
      ASSERT_TRUE(Until([&] { return IsSeen("Key won") || TextOn("Question text") != asked; }));
      EXPECT_FALSE(IsSeen("Not right"));
    }
    ASSERT_TRUE(Until([] { return IsSeen("Key won"); }));
    const char* way = raven == 5 ? "They open the chest" : "where the next raven waits";
    EXPECT_TRUE(Until([&] { return TextOn("Key won text").find(way) != std::string::npos; }));
    world.Seconds(0.6);
    Press("Take key");
  }
  EXPECT_TRUE(Until([] { return TextOn("Key count") == "5"; }));
  EXPECT_FALSE(IsSeen("Next raven"));
  Use("Open the chest");
  EXPECT_TRUE(Until([] { return IsSeen("Feather given"); }));
  EXPECT_TRUE(IsSeen("Treasure"));
  // Two items although five keys were won: keys don't count as part of the collection.
  Change([](const local::Person& self) { EXPECT_EQ(self.collection.items.size(), 2); });
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(FestivalVisit, TheSwitchesKnowTheWordForTheDoorBehindTheStage) {
  Come();
  ASSERT_TRUE(Until([] { return TextOn("arc0 text") == "Stage"; }));
  session::account::ZevLocalization::Instance->ChangeLang(1);
  EXPECT_TRUE(Until([] { return TextOn("arc0 text") == "Bühne"; }));
  session::account::ZevLocalization::Instance->ChangeLang(0);
  Use("Knock");
  Type("Word field", "sesame");
  Press("Say it");
  EXPECT_TRUE(Until([] { return IsSeen("Wrong word"); }));
  Close("Password");

  // Five turns with the second lever used twice. The word must still be hidden before each turn,
  // the fifth included, so four turns are not enough.
  for (const char* lever : {"Lever 2", "Lever 1", "Lever 3", "Lever 4", "Lever 2"}) {
    EXPECT_FALSE(IsSeen("The word"));
    Use(*FindBelow(*Find(lever), "Turn"));
  }
  ASSERT_TRUE(IsSeen("The word")) << "like the lanterns above the stage";
  const std::string said = TextOn("The word");
  // The panel was closed while it showed the complaint, and must open again without it.
  Use("Knock");
  EXPECT_FALSE(IsSeen("Wrong word"));
  // Types what follows the last space: "It is moon" gives "moon". Without a space, rfind returns
  // npos, adding 1 wraps to 0, and the whole text is typed.
  Type("Word field", said.substr(said.rfind(' ') + 1));
  Press("Say it");
  ASSERT_TRUE(ComesTo("Backstage"));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(FestivalVisit, TheCinemaAdmitsItsGuestsAndRewardsWhoStays) {
  Come();
  Use("Ask the doorman");
  // The visitor's own address is filled in beforehand.
  EXPECT_EQ(TextIn("Guest address"), kEmail);
  Type("Guest address", "nobody@home.test");
  Press("Go in");
  EXPECT_TRUE(Until([] { return IsSeen("Refused"); }));
  Type("Guest address", kEmail);
  Press("Go in");
  EXPECT_TRUE(Until([] { return !IsSeen("Guest list"); }));
  world.Seconds(3.1);
  EXPECT_FALSE(IsSeen("Barrier"));

  // Searches anew at each call, because the player comes and goes with the audience. Null means
  // that the films or the player below them are not there.
  const auto player = [] {
    const auto* films = Scenes::FindObject("Films");
    return films ? films->GetDownwards<engine::VideoPlayer>() : nullptr;
  };
  EXPECT_FALSE(player()) << "nobody is there";
  Self().SetPosition({-14, 0.1f, 3.5f});
  ASSERT_TRUE(Until([&] { return player() && player()->IsPrepared(); }));
  // Counted from when the film is ready, as the coin needs this time to grow.
  world.Seconds(61);
  const auto* coin = Scenes::FindObject("Coin");
  ASSERT_TRUE(coin && FindBelow(*coin, "Take")) << "it is grown";
  const auto place = coin->GetTransform().Position();
  // Walking onto the spot is enough, without a key. The height is the visitor's, not the coin's.
  Self().SetPosition({place.x, 0.1f, place.z});
  EXPECT_TRUE(Until([] { return TextOn("Coins number") == "1"; }));
  Change([](const local::Person& self) { EXPECT_EQ(self.filmCoins.all, 1); });
  Self().SetPosition({0, 0.1f, 2});
  EXPECT_TRUE(Until([&] { return !player(); }));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty())
      << "that somebody isn't invited is no error";
}

TEST_F(FestivalVisit, WhoeverLooksAtTheMapInTheCinemaCanStillLeaveIt) {
  ComeToStay();
  Self().SetPosition({-13, 0.1f, 2});
  world.Seconds(0.5);
  Press("Map");
  ASSERT_TRUE(ComesTo("ZevMap"));
  Close("Top");
  ASSERT_TRUE(ComesTo("Festival"));
  // The scene has been entered again, and Self follows both pointers.
  ASSERT_TRUE(Until([] { return PlayerAvatar::Current && PlayerAvatar::Current->Avatar(); }));
  EXPECT_LT(Self().Position().x, -11) << "he stands where he was";
  // Being back at the old place is not enough: he must also get from below -11 to beyond -10.5 on
  // his own feet.
  Hit(engine::Key::D, 2);
  EXPECT_GT(Self().Position().x, -10.5f);
}

TEST_F(FestivalVisit, ThePondIsCleanedAndSailedAndKeepsNobody) {
  Come();
  Use("Play");
  Press("Start game");
  EXPECT_FALSE(IsSeen("Start game"));
  // A narrow upright screen, whose width of 720 is the limit for the net below.
  engine::Screen::Set(720, 1560);
  // Held for two seconds each way, to drive the net against both edges.
  for (const engine::Key side : {engine::Key::D, engine::Key::A}) {
    Hit(side, 2);
    const auto net = Find("Net")->Get<engine::RectTransform>()->WorldCorners();
    EXPECT_TRUE(net[0].x >= 0 && net[2].x <= 720) << net[0].x << " to " << net[2].x;
  }
  EXPECT_TRUE(world.Until([] { return IsSeen("Play again"); }, 40)) << "the time is up";
  Press("Leave game");
  EXPECT_FALSE(IsSeen("Catching"));

  auto& boat = Scenes::FindObject("Boat")->GetTransform();
  const auto moored = boat.Position();
  // Three lines of approach across the jetty. The boat is put back each time, so that one walk
  // can't spoil the next.
  for (const float z : {2.6f, 3.0f, 3.4f}) {
    Self().SetPosition({13, 0.05f, z});
    boat.SetPositionAndRotation(moored, engine::Quaternion::identity);
    world.Seconds(1);
    Hit(engine::Key::D, 1.5);
    // In the boat's own coordinates, so the result holds even if it has drifted or turned. A
    // height between 0.05 and 0.25 means he stands on its floor.
    const auto place = boat.ToLocalPoint(Self().Position());
    EXPECT_LT(std::abs(place.x), 1) << z << ": he has walked on board, and not over it";
    EXPECT_NEAR(place.y, 0.15, 0.1) << z;
  }
  Self().SetPosition({15, 0.05f, 3});
  EXPECT_TRUE(Until([] { return IsSeen("Offer"); })) << "on the jetty";
  Hit(engine::Key::E);
  world.Seconds(1);
  Hit(engine::Key::W, 3);
  EXPECT_GT(Distance(boat.Position(), moored), 2);
  Hit(engine::Key::E);
  // Occupies the landing place, so whoever is pulled out next must be put down beside it, more
  // than 0.5 away. It has to exist until that distance is measured.
  auto& other = engine::SceneObject::Make("Somebody who was pulled out before");
  other.tag = "Player";
  other.Add<engine::CapsuleCollider>();
  other.GetTransform().SetPosition(Scenes::FindObject("Landing")->GetTransform().Position());
  Self().SetPosition({28, 0, 6});
  EXPECT_TRUE(world.Until([] { return Self().Position().x < 12; }, 10)) << "he is on land again";
  EXPECT_GT(Distance(Self().Position(), other.GetTransform().Position()), 0.5f);
  DestroyNow(&other);
  Use("Call the boat");
  EXPECT_TRUE(world.Until([&] { return Distance(boat.Position(), moored) < 1; }, 5));
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(FestivalVisit, ACameraLooksBackAtHimAndAnotherFlies) {
  Come();
  Self().SetPosition({-13, 0.1f, -7.6f});
  EXPECT_TRUE(Until([] { return IsSeen("Photo view"); }));
  Self().SetPosition({-10, 0.1f, -4});
  EXPECT_TRUE(Until([] { return !IsSeen("Photo view"); }));

  // Steps away first, because on the second call he already stands on the pad and has to arrive
  // anew.
  const auto goToPad = [&] {
    Self().SetPosition({-10, 0.1f, -4});
    world.Seconds(0.2);
    Self().SetPosition({-16.8f, 0.1f, -6.4f});
    ASSERT_TRUE(Until([] { return IsSeen("Fly"); }));
    Press("Fly");
  };
  goToPad();
  Hit(engine::Key::Escape);
  EXPECT_FALSE(IsSeen("Drone panel") || IsSeen("Leaving")) << "he has thought better of it";
  goToPad();
  Press("Take off");
  const auto& drone = Scenes::FindObject("Drone")->GetTransform();
  EXPECT_TRUE(world.Until([&] { return drone.Position().y > 5; }, 10));
  world.Seconds(3);  // until it obeys
  const auto from = drone.Position();
  const float heading = drone.Angles().y;
  Hit(engine::Key::W, 0.5);
  EXPECT_GT(Distance(drone.Position(), from), 2);
  Hit(engine::Key::RightArrow, 0.5);
  // A plain difference would fail where the angle wraps: from 355 to 10 it gives -345 for a turn
  // of 15.
  EXPECT_GT(engine::DeltaAngle(heading, drone.Angles().y), 10);
  Hit(engine::Key::Escape);
  Hit(engine::Key::Escape);
  EXPECT_FALSE(IsSeen("Leaving")) << "it is on its way";
  // The panel stays until the drone has come home, so by then it must be down and the visitor free
  // to walk.
  EXPECT_TRUE(world.Until([] { return !IsSeen("Drone panel"); }, 30));
  EXPECT_LT(drone.Position().y, 1);
  EXPECT_TRUE(CanWalk());
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

TEST_F(FestivalVisit, TheDronesPhotoShowsWhatItSeesAndNothingThatLiesOnTheScreen) {
  constexpr engine::Color32 kOfScreen{255, 0, 255, 255};
  // Part of the pixels that match, from 0 to 1. An empty picture gives 0/0, which is not a number
  // and fails the comparisons below.
  const auto share = [](const engine::Picture& picture, const auto& isCounted) {
    return static_cast<double>(std::ranges::count_if(picture.pixels, isCounted)) /
           static_cast<double>(picture.pixels.size());
  };
  const auto isOfScreen = [&](engine::Color32 pixel) { return pixel == kOfScreen; };
  // Sum of the three channels: 40, 40, 40 makes 120 and counts, 30, 30, 30 makes 90 and doesn't.
  const auto isBright = [](engine::Color32 pixel) { return pixel.r + pixel.g + pixel.b > 100; };
  ComeToStay();
  Self().SetPosition({-16.8f, 0.1f, -6.4f});
  ASSERT_TRUE(Until([] { return IsSeen("Fly"); }));
  Press("Fly");
  Press("Take off");
  const auto& drone = Scenes::FindObject("Drone")->GetTransform();
  ASSERT_TRUE(world.Until([&] { return drone.Position().y > 5; }, 10));

  auto scenes = Scenes::All();
  scenes.push_back(Scenes::Kept());
  for (const auto& scene : scenes) {
    for (const auto* root : scene.Roots()) {
      for (auto* graphic : root->GetAllDownwards<engine::Graphic>()) {
        const auto* canvas = graphic->Owner().GetUpwards<engine::Canvas>();
        // Paints just what lies flat on the screen. Graphics that stand in the world keep their
        // colour, as the drone may rightly see them.
        if (canvas && canvas->IsOverlay()) graphic->color = engine::Color(kOfScreen);
      }
    }
  }
  // Proves that the paint shows on the screen; otherwise its absence from the photo would mean
  // nothing.
  EXPECT_GT(share(engine::View::TakePicture(), isOfScreen), 0.01);
  // Lets older toasts go, so that the one read at the end belongs to the photo.
  Until([] { return Toasts().empty(); });
  Press("Drone photo");
  EXPECT_TRUE(IsSeen("Drone view")) << "he goes on seeing where he flies";
  const std::filesystem::path photos = engine::Folders::Persistent() + "/Screenshots";
  // Asks for existence first, since is_empty throws on a missing folder. The first entry is then
  // taken for the photo, so nothing else may lie there.
  ASSERT_TRUE(Until([&] { return exists(photos) && !is_empty(photos); }));
  const auto file = std::filesystem::directory_iterator(photos)->path();
  const auto photo = engine::ReadPicture(engine::ReadFile(file));
  EXPECT_EQ(share(photo, isOfScreen), 0);
  // A black photo would also be free of the paint, so more than half must be bright.
  EXPECT_GT(share(photo, isBright), 0.5);
  EXPECT_THAT(NextToast(), testing::EndsWith(photos.string()));
}

TEST_F(FestivalVisit, WhoeverHasMadeAMeetupThereShowsPages) {
  Come();
  const auto offers = [] { return FindBelow(*Find("Document"), "Choose"); };
  Use("Present");
  // Here the wait has to run out: without a meetup no document may be offered.
  EXPECT_FALSE(Until(offers, 200));
  Close("Presenter");
  // Makes the visitor administrator of a meetup, matched by his user id, which is what opens the
  // choice of documents.
  local->GetBackend().Change([](local::BackendData& data) {
    const int self = data.people.back().profile.user_id;
    data.meetups = {
        {.id = 1, .name = "Festival_tea", .participants = {{self, "event administrator"}}}};
  });
  Use("Present");
  ASSERT_TRUE(Until(offers));
  Press("Choose");
  const auto* page = Find("Slides")->GetDownwards<ui::media::RawImageDownloader>(engine::Seen::All);
  ASSERT_TRUE(Until([&] { return !!page->downloadedTexture; }));
  const auto first = page->downloadedTexture;
  Press("On a page");
  EXPECT_TRUE(Until([&] { return page->downloadedTexture != first; }));
  const auto second = page->downloadedTexture;
  // Sets the page directly instead of pressing a button, and the new picture must load all the
  // same.
  rooms::presentations::PresentationCanvas::Instance->SetCurrentLink(
      "http://tower/spaces/Festival/pages/4.png?9");
  EXPECT_TRUE(Until([&] { return page->downloadedTexture != second; })) << "entered by that name";
  Press("End of it");
  EXPECT_FALSE(page->Owner().IsActive());

  // Ids in the order shown. Entries whose button is hidden are left out, so leftovers of a longer
  // list count only if they can be seen.
  const auto documents = [] {
    std::vector<int> ids;
    for (auto* item : Find("Documents")->GetAllDownwards<PresentationPrefab>()) {
      if (item->_chooseButton->Owner().IsActiveInHierarchy()) ids.push_back(item->ID());
    }
    return ids;
  };
  // The list first shrinks, then grows at the front, and is unsorted: a stale 7, a missing 2 or a
  // changed order would show. The first element names its type so that the others can be deduced
  // from it.
  for (const std::vector<int>& own : {std::vector{4, 1, 7}, {4, 1}, {2, 4, 1, 7}}) {
    // Captures by copy, as the handler is called after this statement and needs its own ids.
    local->GetBackend().AnswerMembers("GET /api/v1/pdf", [=](auto&, auto&, auto&) {
      Json list = Json::List();
      for (const int id : own) list.Add(Json::Object{{"id", id}});
      return list;
    });
    Use("Present");
    EXPECT_TRUE(Until([&] { return documents() == own; })) << own.size();
    Close("Presenter");
  }
  EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
}

}  // namespace
}  // namespace zevrin::app
