/*
 * Tests presentations from two sides. The first tests open several clients in one Meeting, each
 * with a screen of its own, call RenderPresentation() as if a page's answer had come, let time
 * pass and compare what the screens show. Those on PresenterTest have a single world without a
 * room; they work the presenter's panel and list and check which requests go out. Both rely on
 * FakeWeb for the answers, and on RegisterTypes() having run before a screen is added.
 */
#include "engine/scene/PersonsAct.h"
#include "engine/web/FakeWeb.h"
#include "rooms/presentations/PresentationCanvas.h"
#include "rooms/presentations/PresentationTypes.h"
#include "rooms/presentations/PresenterUI.h"
#include "rooms/tests/Meeting.h"
#include "session/Environment.h"
#include "ui/media/MediaTypes.h"

namespace zevrin::rooms::presentations {
namespace {

using engine::SceneObject;
using testing::ElementsAre;
using ui::media::RawImageDownloader;

void RegisterTypes() {
  Meeting::RegisterTypes();
  ui::media::RegisterMediaTypes();
  RegisterPresentationTypes();
  session::Environment::Instance().Current().mediaHosts = {"pages.test"};
}

PresentationCanvas& AddScreen() {
  return *engine::Copy(*engine::Template("templates/PresentationScreen")).Get<PresentationCanvas>();
}

bool Shows(const PresentationCanvas& screen) {
  // Says that the picture's object is switched on, not that a picture has arrived.
  return screen._rawImageDownloader->Owner().IsActive();
}

TEST(Presentations, AllSeeThePageOfWhoeverHasTurnedOneLast) {
  RegisterTypes();
  Meeting meeting;
  const auto enter = [&] {
    const auto client = meeting.Open("Rooftop");
    const engine::Ref<PresentationCanvas> screen = &AddScreen();
    meeting.Refresh(client);
    client.launcher->CreateOrJoinCurrentSceneRoom();
    EXPECT_TRUE(meeting.Until([&] { return client.launcher->isConnectedToRoom(); }));
    meeting.Pass(1);
    return screen;
  };
  auto& ann = *enter();
  auto& ben = *enter();
  engine::FakeWeb web;
  const auto present = [&](PresentationCanvas& screen, const std::string& link) {
    PDFPageResponse page;
    page.data.path = link;
    // Takes the place of the answer to a page request, so no document or page number is needed.
    screen.RenderPresentation(page);
    meeting.Pass(1);
  };

  present(ann, "https://pages.test/a");
  EXPECT_EQ(ben.CurrentLink(), "https://pages.test/a");
  EXPECT_TRUE(Shows(ben));
  EXPECT_FALSE(ben.IsRendering);
  present(ben, "https://pages.test/b");
  EXPECT_EQ(ann.CurrentLink(), "https://pages.test/b");

  auto& mirror = meeting.world.Add<PDFDuplicator>();
  mirror._rawImageDownloader = &meeting.world.Add<RawImageDownloader>();
  // Counted before the link to an unnamed host is set, so that the comparison below catches a
  // download by a screen or by the mirror, which is switched on by hand to ask as well.
  const std::size_t asked = web.Requests().size();
  ben.SetCurrentLink("http://127.0.0.1:9/x?y");
  meeting.Pass(1);
  mirror._rawImageDownloader->Owner().SetActive(true);
  mirror.DownloadCurrentPDFLink();
  meeting.Pass(0.1);
  EXPECT_EQ(ann.CurrentLink(), "http://127.0.0.1:9/x?y");
  EXPECT_FALSE(Shows(ann));
  EXPECT_EQ(web.Requests().size(), asked) << "nobody is sent to a host of another's choice";
  present(ben, "http://127.0.0.1:9/d");
  EXPECT_FALSE(Shows(ben)) << "he would believe that they see it";
  present(ben, "https://pages.test/c");
  EXPECT_TRUE(Shows(ann));

  ben.StopPresentation();
  meeting.Pass(1);
  EXPECT_FALSE(Shows(ann));
  EXPECT_FALSE(ann.IsRendering);
}

TEST(Presentations, WhoeverLosesTheScreenToAnotherFollowsHim) {
  RegisterTypes();
  Meeting meeting;
  std::vector<engine::Ref<PresentationCanvas>> screens;
  for (int i = 0; i < 3; ++i) {
    const auto client = meeting.Open("Rooftop");
    screens.push_back(&AddScreen());
    meeting.Join(client);
    meeting.Pass(1);
  }
  engine::FakeWeb web;
  const auto present = [&](int who, const std::string& page) {
    PDFPageResponse response;
    response.data.path = "https://pages.test/" + page;
    screens[who]->RenderPresentation(response);
  };
  // Client 0 holds the screen first, so that both others have to ask for it, and they do so with
  // no time passing between them.
  present(0, "held");
  meeting.Pass(1);
  present(1, "first");
  present(2, "second");
  meeting.Pass(4);
  // Which of the two wins is left open; the three have to agree.
  for (const auto& screen : screens) EXPECT_EQ(screen->CurrentLink(), screens[0]->CurrentLink());
  present(0, "later");
  meeting.Pass(4);
  for (const auto& screen : screens) EXPECT_EQ(screen->CurrentLink(), "https://pages.test/later");
}

TEST(Presentations, BeginAlsoWhileTheProgramOrTheConnectionHangs) {
  RegisterTypes();
  Meeting meeting;
  std::vector<Meeting::Client> clients;
  std::vector<engine::Ref<PresentationCanvas>> screens;
  for (int i = 0; i < 2; ++i) {
    clients.push_back(meeting.Open("Rooftop"));
    screens.push_back(&AddScreen());
    meeting.Join(clients[i]);
    meeting.Pass(1);
  }
  engine::FakeWeb web;
  const auto hang = [&](int who) {
    clients[who].bridge->Client()->DebugSetNetworkCondition(
        {.sendDropRate = 1, .receiveDropRate = 1});
    meeting.Pass(3);
    clients[who].bridge->Client()->DebugSetNetworkCondition({});
  };
  const std::pair<const char*, std::function<void(int)>> cases[] = {
      {"the program", [&](int) { meeting.world.Frames(1, 3); }},
      {"his connection", [&](int who) { hang(who); }},
      {"the other's", [&](int who) { hang(1 - who); }},
  };
  int who = 0;
  for (const auto& [what, stutter] : cases) {
    SCOPED_TRACE(what);
    PDFPageResponse page;
    page.data.path = std::string("https://pages.test/") + what;
    // Runs 1, 0, 1, so from the second case on the presenter must win the screen from the one who
    // has it.
    who = 1 - who;
    screens[who]->RenderPresentation(page);
    // The stutter follows at once, while the new page is still on its way to the other.
    stutter(who);
    meeting.Pass(2);
    for (const auto& screen : screens) EXPECT_EQ(screen->CurrentLink(), page.data.path);
  }
}

TEST(Presentations, EndWithWhoeverPresents) {
  RegisterTypes();
  Meeting meeting;
  const auto enter = [&] {
    const auto client = meeting.Open("Rooftop");
    const engine::Ref<PresentationCanvas> screen = &AddScreen();
    meeting.Join(client);
    meeting.Pass(1);
    return std::pair(client, screen);
  };
  const auto [ann, annsScreen] = enter();
  const auto [ben, bensScreen] = enter();
  std::optional<engine::FakeWeb> web(std::in_place);
  PDFPageResponse page;
  page.data.path = "https://pages.test/a";
  annsScreen->RenderPresentation(page);
  meeting.Pass(1);
  ASSERT_TRUE(Shows(*bensScreen));

  // She keeps her own picture, while Ben's screen empties its link once the room has lost her.
  // That moment isn't fixed, hence Until().
  ann.bridge->Disconnect();
  EXPECT_TRUE(Shows(*annsScreen)) << "she presents to whoever she meets next";
  EXPECT_TRUE(meeting.Until([&] { return !Shows(*bensScreen); }));
  EXPECT_EQ(bensScreen->CurrentLink(), "");

  bensScreen->RenderPresentation(page);
  meeting.Pass(1);
  // He was the last in the room, so his link must not greet whoever enters next.
  ben.bridge->Disconnect();
  meeting.Pass(1);
  // enter() ran without the FakeWeb before, and does so again for Eve.
  web.reset();
  const auto [eve, evesScreen] = enter();
  EXPECT_FALSE(Shows(*evesScreen)) << "the room was empty";
}

TEST(Presentations, GoOnOnceWhoeverPresentsIsBackFromAnOutage) {
  RegisterTypes();
  Meeting meeting;
  std::vector<Meeting::Client> clients;
  std::vector<engine::Ref<PresentationCanvas>> screens;
  for (int i = 0; i < 3; ++i) {
    clients.push_back(meeting.Open("Rooftop"));
    screens.push_back(&AddScreen());
    meeting.Join(clients[i]);
    meeting.Pass(1);
  }
  engine::FakeWeb web;
  const auto show = [&](int who, const std::string& page) {
    PDFPageResponse response;
    response.data.path = "https://pages.test/" + page;
    screens[who]->RenderPresentation(response);
    meeting.Pass(0.5);
  };
  const auto setLine = [&](int who, float lost) {
    // A rate of 1 loses everything, 0 nothing; both directions get the same.
    clients[who].bridge->Client()->DebugSetNetworkCondition(
        {.sendDropRate = lost, .receiveDropRate = lost});
  };
  meeting.eachFrame = [&] {  // each tries to come back
    for (const auto& client : clients) {
      if (client.bridge->Client()->IsDisconnected()) client.bridge->Reconnect();
    }
  };
  const auto seen = [&] {
    std::set<std::string> links;
    // A screen without a picture counts as an empty link. One element in the set means that the
    // screens agree.
    for (const auto& screen : screens) links.insert(Shows(*screen) ? screen->CurrentLink() : "");
    return links;
  };
  enum Meanwhile {
    Nothing,
    HeTurnsAPage,
    AnotherPresents,
    AnotherHasPresented,
    AllAreAway,
    HeEnds
  };
  // What happens during the outage, how long it lasts, and what the screens show at the end. A
  // page that he turns while cut off is there afterwards; another's page stays only if that other
  // still presents.
  const struct {
    Meanwhile meanwhile;
    double seconds;
    const char* expected;
  } cases[] = {
      {Nothing, 6, "https://pages.test/1"},
      {Nothing, 15, "https://pages.test/1"},
      {HeTurnsAPage, 6, "https://pages.test/2"},
      {HeTurnsAPage, 15, "https://pages.test/2"},
      {AnotherPresents, 15, "https://pages.test/b"},
      {AnotherHasPresented, 15, "https://pages.test/1"},
      {AllAreAway, 15, "https://pages.test/1"},
      {HeEnds, 15, ""},
  };
  for (const auto& [meanwhile, seconds, expected] : cases) {
    for (const int who : {0, 2}) {
      SCOPED_TRACE(std::to_string(meanwhile) + " for " + std::to_string(seconds));
      const int other = 1;
      show(who, "1");
      ASSERT_EQ(seen().size(), 1);
      // The bool becomes the rate: 1 for him alone, or for the three with AllAreAway, else 0.
      for (int i = 0; i < 3; ++i) setLine(i, i == who || meanwhile == AllAreAway);
      meeting.Pass(seconds);
      if (meanwhile == HeTurnsAPage) show(who, "2");
      if (meanwhile == HeEnds) screens[who]->StopPresentation();
      if (meanwhile == AnotherPresents || meanwhile == AnotherHasPresented) show(other, "b");
      // The screen is free again when he returns, so his page 1 is expected and not b.
      if (meanwhile == AnotherHasPresented) screens[other]->StopPresentation();
      meeting.Pass(0.5);
      for (int i = 0; i < 3; ++i) setLine(i, 0);
      meeting.Pass(20);
      EXPECT_THAT(seen(), ElementsAre(expected));
      EXPECT_EQ(screens[who]->IsRendering, meanwhile != AnotherPresents && meanwhile != HeEnds);
      for (const auto& screen : screens) {
        if (screen->IsRendering) screen->StopPresentation();
      }
      meeting.Pass(1);
      ASSERT_THAT(seen(), ElementsAre(""));
    }
  }
}

// One world without a room. Members are made before the constructor's body runs, so world and web
// are there when the types are registered and the answers set.
struct PresenterTest : testing::Test {
  PresenterTest() {
    RegisterTypes();
    quellin::RuntimeSettings::SetInstance({});
    // The wildcard takes the rest of the path: a request for page/42/2 gets a link that ends in
    // 42/2.
    web.Answer("GET /api/v1/pdf/page/**", [](const engine::HttpRequest& request) {
      return R"({"data": {"path": "https://pages.test/)" + request.wildcards[0] + "\"}}";
    });
  }

  static SceneObject& Hidden(SceneObject* parent = nullptr) {
    auto& object = SceneObject::Make("Part", parent ? &parent->GetTransform() : nullptr);
    object.SetActive(false);
    return object;
  }
  static PresentationPrefab& AddItem(SceneObject& list) {
    // Hidden until the fields are set, as WhenEnabled() needs _getPdfPageApiRequest.
    auto& object = Hidden(&list);
    auto& item = object.Add<PresentationPrefab>();
    item._chooseButton = &Hidden(&object).Add<engine::Button>();
    item._selectedSign = &Hidden(&object);
    item._rawImage = &object.Add<engine::RawImage>();
    item._rawImageDownloader = &object.Add<RawImageDownloader>();
    item._getPdfPageApiRequest = &object.Add<GetPdfPageApiRequest>();
    item._deletePdfApiRequest = &object.Add<DeletePdfApiRequest>();
    return item;
  }
  /// Since the last call, as "GET /page/42/3".
  std::vector<std::string> Asked() {
    world.Frames(4);
    std::vector<std::string> asked;
    for (; seen < web.Requests().size(); ++seen) {
      const auto& request = web.Requests()[seen];
      const auto place = request.address.find("/api/v1/pdf");
      if (place == std::string::npos) continue;
      // 11 is the length of /api/v1/pdf. What follows it is kept, so the list's own request is
      // just the method and a space. Picture downloads have been skipped above.
      asked.push_back(request.method + " " + request.address.substr(place + 11));
    }
    return asked;
  }

  engine::TestWorld world;
  engine::FakeWeb web;
  std::size_t seen = 0;
};

TEST_F(PresenterTest, TurnsPagesOnScreenAndMirrorUntilHisPanelIsHidden) {
  auto& screen = AddScreen();
  auto& mirror = world.Add<PDFDuplicator>();
  mirror._rawImageDownloader = &Hidden(&mirror.Owner()).Add<RawImageDownloader>();
  auto& panel = Hidden().Add<PresentationHandler>();
  panel._pageCount = &world.Add<engine::Label>();
  panel._previousButton = &world.Add<engine::Button>();
  // It stays in a hidden parent, so it never asks for its own picture and the requests below are
  // the screen's.
  auto& document = AddItem(Hidden());
  document.SetID(42);
  web.Answer("GET /api/v1/pdf/page/42/5", 404);

  panel.StartPresentation(&document);
  panel.PreviousPage();
  EXPECT_THAT(Asked(), ElementsAre("GET /page/42/1"));
  EXPECT_FALSE(panel._previousButton->interactable);
  panel.NextPage();
  EXPECT_THAT(Asked(), ElementsAre("GET /page/42/2"));
  EXPECT_EQ(panel._pageCount->text, "2");
  EXPECT_EQ(screen.CurrentLink(), "https://pages.test/42/2");
  EXPECT_TRUE(mirror._rawImageDownloader->IsActiveAndEnabled());

  // There is no frame between the two, so the second must count on from a page whose answer hasn't
  // come: 2, 3, 4.
  for (int i = 0; i < 2; ++i) panel.NextPage();
  world.Frames(4);
  EXPECT_EQ(screen.CurrentLink(), "https://pages.test/42/4") << "he turns two at once";
  // Page 5 is answered with 404; the canvas falls back to 4, and the panel reads the number from
  // there.
  panel.NextPage();
  world.Frames(4);
  EXPECT_EQ(panel._pageCount->text, "4") << "there is no fifth";
  EXPECT_EQ(screen.CurrentLink(), "https://pages.test/42/4");

  panel.NextPage();
  panel.Owner().SetActive(false);
  world.Frames(4);
  EXPECT_FALSE(Shows(screen)) << "the page that was on its way comes too late";
  EXPECT_FALSE(mirror.Owner().IsActive());

  panel.StartPresentation(&document);
  world.Frames(4);
  EXPECT_TRUE(Shows(screen));
  // The empty link ends it on the canvas, and the panel's next EachFrame() sees IsRendering false
  // and hides itself.
  screen.SetCurrentLink("");  // by somebody else
  world.Frames();
  EXPECT_FALSE(panel.Owner().IsActive());
}

TEST_F(PresenterTest, InASmallWorldEachGetsThePagesFromTheBackendThatHeKnows) {
  session::Environment::Instance().Current().apiRequestBaseUrl = "http://localhost:4711";
  auto& screen = AddScreen();
  auto& mirror = world.Add<PDFDuplicator>();
  mirror._rawImageDownloader = &Hidden(&mirror.Owner()).Add<RawImageDownloader>();
  // The first two links start with the path of pages, so they are asked for at localhost:4711, and
  // ?7 is kept. The third has /spaces/ only further on in its path. The fourth has no path of
  // pages to go by, nor a host that the world names; the fifth has such a host and stays as it is.
  const struct {
    const char *path, *link, *asked;
  } cases[] = {
      {"/spaces/", "http://tower:4711/spaces/Hall/1.png?7",
       "http://localhost:4711/spaces/Hall/1.png?7"},
      {"/spaces/", "http://localhost:4711/spaces/Hall/2.png",
       "http://localhost:4711/spaces/Hall/2.png"},
      {"/spaces/", "http://tower:4711/api/v1/spaces/", nullptr},
      {"", "http://tower:4711/spaces/Hall/3.png", nullptr},
      {"", "https://pages.test/spaces/Hall/4.png", "https://pages.test/spaces/Hall/4.png"},
  };
  for (const auto& [path, link, asked] : cases) {
    PresentationCanvas::pathOfPages = path;
    const std::size_t before = web.Requests().size();
    screen.SetCurrentLink(link);
    world.Frames(4);
    EXPECT_EQ(screen.CurrentLink(), link) << "the others go by that";
    EXPECT_EQ(Shows(screen), asked != nullptr) << link;
    // Two, as the screen and the mirror download it separately.
    ASSERT_EQ(web.Requests().size() - before, asked ? 2 : 0) << link;
    for (std::size_t i = before; i < web.Requests().size(); ++i) {
      EXPECT_EQ(web.Requests()[i].address, asked);
    }
  }
}

TEST_F(PresenterTest, HisDocumentsFillTheListFromItsEndAndCanBeDeleted) {
  web.Answer("GET /api/v1/pdf", R"({"data": [{"id": 7}, {"id": 8}]})");
  auto& list = Hidden().Add<PresentationPrefabHandler>();
  list._getPdfApiRequest = &list.Owner().Add<GetPdfApiRequest>();
  const std::array items{&AddItem(list.Owner()), &AddItem(list.Owner()), &AddItem(list.Owner())};
  // The items must be below the list by now, for WhenCreated() gathers them once.
  list.Owner().SetActive(true);
  EXPECT_THAT(Asked(), ElementsAre("GET ", "GET /page/7/1", "GET /page/8/1"));
  EXPECT_EQ(items[0]->ID(), 0);

  for (auto* chosen : {items[2], items[1]}) list.SetPrefabActive(chosen);
  world.Frames();
  EXPECT_TRUE(items[1]->SelectedSign().IsActive());
  EXPECT_FALSE(items[2]->SelectedSign().IsActive());

  items[1]->MarkedOnDeletion = true;
  list.PreformDeletion();
  EXPECT_THAT(Asked(), ElementsAre("DELETE /7"));
  EXPECT_FALSE(items[1]->MarkedOnDeletion);
  EXPECT_FALSE(items[1]->_chooseButton->Owner().IsActive());

  PDFResponse tooMany;
  tooMany.data = {{.id = 1}, {.id = 2}, {.id = 3}, {.id = 4}};
  // Documents 2, 3 and 4 fill the three items. The second one, emptied by the deletion, gets 3 and
  // its button back.
  list.OnPdfSuccess(tooMany);
  EXPECT_THAT(Asked(), ElementsAre("GET /page/2/1", "GET /page/3/1", "GET /page/4/1"));
  EXPECT_TRUE(items[1]->_chooseButton->Owner().IsActive());

  // Document 3 is selected on the second item, then moves to the first when 9 joins at the end.
  list.SetPrefabActive(items[1]);
  web.Answer("GET /api/v1/pdf", R"({"data": [{"id": 3}, {"id": 4}, {"id": 9}]})");
  world.Seconds(10);
  EXPECT_THAT(Asked(), ElementsAre("GET ", "GET /page/3/1", "GET /page/4/1", "GET /page/9/1"));
  EXPECT_TRUE(items[0]->SelectedSign().IsActive()) << "the mark stays with its document";
  EXPECT_FALSE(items[1]->SelectedSign().IsActive());
  world.Seconds(10);
  EXPECT_THAT(Asked(), ElementsAre("GET ")) << "nothing has changed";

  web.Answer("DELETE /api/v1/pdf/4", 403);
  // Document 4 is on the second item. The list that comes next is the one known already, but a
  // refused deletion has it filled again.
  items[1]->MarkedOnDeletion = true;
  list.PreformDeletion();
  EXPECT_THAT(Asked(), ElementsAre("DELETE /4"));
  world.Seconds(10);
  EXPECT_EQ(items[1]->ID(), 4) << "he still has it";
  Asked();

  items[1]->MarkedOnDeletion = true;
  web.Answer("GET /api/v1/pdf", R"({"data": [{"id": 4}, {"id": 9}, {"id": 10}]})");
  // The new list would put 9 where the marked 4 stands. The mark holds it back, so the deletion
  // still hits 4.
  world.Seconds(10);
  list.PreformDeletion();
  EXPECT_THAT(Asked(), ElementsAre("GET ", "DELETE /4")) << "that is what he has marked";

  // No frame passes before the list closes, so the choice is applied by WhenDisabled().
  list.SetPrefabActive(items[2]);
  list.Owner().SetActive(false);
  EXPECT_TRUE(items[2]->SelectedSign().IsActive()) << "the click that chooses closes the list";
  EXPECT_FALSE(items[0]->SelectedSign().IsActive());
}

TEST_F(PresenterTest, ASpaceLeavesHisDocumentsAsTheyAreUntilHeClicks) {
  const engine::Acting space(engine::Actor::Stranger);
  auto& post = world.Add<PostPdfApiRequest>();
  auto& remove = world.Add<DeletePdfApiRequest>();
  EXPECT_THROW(post.Send(), std::invalid_argument);
  EXPECT_THROW(remove.Send(), std::invalid_argument);
  // Counts from here to the end of the scope. The ID was never set, hence DELETE /0.
  const engine::PersonsAct click;
  post.Send();
  remove.Send();
  EXPECT_THAT(Asked(), ElementsAre("POST ", "DELETE /0"));
}

TEST_F(PresenterTest, ANewDocumentIsNamedAfterItsFile) {
  auto& request = world.Add<PostPdfApiRequest>();
  // The slash in the query must not count: the name is the last part of the path, tea.pdf, while
  // pdf_url keeps the whole.
  request.SetURL("https://files.test/talks/tea.pdf?key=a/b");
  request.Send();
  EXPECT_THAT(Asked(), ElementsAre("POST "));
  EXPECT_EQ(web.Requests()[0].Form().Get("name"), "tea.pdf");
  EXPECT_EQ(web.Requests()[0].Form().Get("pdf_url"), request.URL);
}

}  // namespace
}  // namespace zevrin::rooms::presentations
