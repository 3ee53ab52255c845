/*
 * Drives links from outside the program through their handlers and checks what each leaves behind.
 * A link comes in by the command line, by Application::LinkOpened or by a direct call of
 * HandleDeepLink, and its effect is read from the handler, the shared ZevConfig and ZevLogin, the
 * preferences or the web requests. The fixture puts up the session objects first and lets them
 * outlive a change of scene, as some tests open the map halfway. Where an effect comes later, the
 * test has to run some frames before it looks.
 */
#include "content/AddressableSceneLoader.h"
#include "engine/platform/Application.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/Preferences.h"
#include "links/DeepLinking.h"
#include "links/LinkBack.h"
#include "links/MapEntry.h"
#include "links/PortalHandler.h"
#include "links/SchemeClaim.h"
#include "links/SessionHandlers.h"
#include "rooms/ZevPrivateMeetupConfig.h"
#include "session/AuthPopUp.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"
#include "session/account/OutsideSignIn.h"
#include "session/tests/SessionTest.h"

namespace zevrin::links {
namespace {

using engine::Application, engine::SceneObject;
using session::ZevConfig, session::ZevLogin;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

class Noting : public AbstractDeepLinkHandler {
 public:
  std::vector<std::string> links;
  void HandleDeepLink(const std::string& parameters) override { links.push_back(parameters); }
};

struct LinksTest : session::SessionTest {
  LinksTest() {
    world.Add<ZevConfig>().Owner().KeepAcrossScenes();
    world.Add<ZevLogin>().Owner().KeepAcrossScenes();
    world.Add<session::AuthPopUp>().Owner().KeepAcrossScenes();
  }

  /// One that stays, and is set up before it comes alive.
  template <class T>
  static T& Make(const std::function<void(T&)>& setUp = [](T&) {}) {
    auto& object = SceneObject::Make("Object");
    object.SetActive(false);
    auto& component = object.Add<T>();
    setUp(component);
    object.SetActive(true);
    object.KeepAcrossScenes();
    return component;
  }
  Noting& Handler() {
    return Make<Noting>([](Noting& handler) { handler.linkType = "token"; });
  }
  void OpenMap() {
    // Two frames pass after the request to load, so that what waits for the map has had its turn
    // when this returns.
    engine::Scenes::Load("ZevMap", [] {});
    world.Frames(2);
  }
};

TEST_F(LinksTest, TheFirstHandlerOfATypeGetsTheParametersAndTheLogDoesNot) {
  // This is the first "secret" that is expected below: of "--token=secret=b" the part between the
  // first and the second equals sign counts. The program's path has a blank in it, and "--alone"
  // has no value; neither may disturb the reading.
  engine::CommandLine::Set({"/my programs/zevrin", "--token=secret=b", "--alone"});
  auto &first = Handler(), &second = Handler();
  // The list begins with an empty entry, which has to be passed over. Both receivers get the same
  // list, yet each link may be delivered only once.
  const auto listAll = [&](DeepLinking& linking) { linking.handlersList = {{}, &first, &second}; };
  Make<DeepLinking>(listAll);
  Make<DeepLinking>(listAll);
  for (const char* link : {"z://token/?secret?more", "z://token", "z://other?secret", "z://?secret",
                           "token=secret", ""}) {
    Application::LinkOpened().Raise(link);
  }
  EXPECT_THAT(first.links, ElementsAre("secret", "secret", ""));
  EXPECT_THAT(second.links, IsEmpty());
  // The parameters may be somebody's token, so the log must not repeat them, not even for links
  // that nobody took.
  EXPECT_THAT(world.lines.Texts(), Not(Contains(HasSubstr("secret"))));
}

TEST_F(LinksTest, TheOlderReceiverWantsAnAddressWithParameters) {
  engine::CommandLine::Set({"zevrin", "--link", "z://token?a"});
  auto& handler = Handler();
  Make<DeepLinkingBehaviour>([&](auto& linking) { linking.handlersList = {&handler}; });
  for (const char* link : {"z://token", "z://token/?b", "x -token=c", "z://token?d?e"}) {
    Application::LinkOpened().Raise(link);
  }
  EXPECT_THAT(handler.links, ElementsAre("a", "d"));
}

TEST_F(LinksTest, APortalLinkLeadsToItsSpaceOnce) {
  auto& portal = Make<PortalHandler>();
  portal.authPopUpCall = &portal.Owner().Add<session::AuthPopUpCall>();
  auto& started = Make<session::Heard>();
  portal.Owner().Add<content::AddressableSceneLoader>();
  content::AddressableSceneLoader::OnSceneLoadStartedGlobal.Add(&started, &session::Heard::Hear);
  // What follows the underscore decides. "Rooftop_123" loads Rooftop and keeps 123 as the parcel,
  // the sixteen hexadecimal digits after "Hall_" make a private meetup, and "Hall_x" is neither,
  // so it stays whole as the name of a scene.
  for (const char* link : {"Rooftop", "Rooftop_123", "Hall_0123456789abcdef", "Hall_x", "Other&x",
                           "Merla&Adult", "Merla&Kid"}) {
    portal.HandleDeepLink(link);
    const std::string meetup = "Hall_0123456789abcdef";
    // Asked after each link, so this also shows that the link after the meetup clears the wish for
    // it.
    EXPECT_EQ(rooms::ZevPrivateMeetupConfig::Wanted(), link == meetup ? meetup : "") << link;
    portal.Owner().SetActive(false);  // gives up the load
    portal.Owner().SetActive(true);
  }
  // The list is compared only after the map has opened, so a load that the map set off would have
  // to be in it too.
  OpenMap();
  EXPECT_THAT(started.lines,
              ElementsAre("Rooftop", "Rooftop", "Hall", "Hall_x", "Wardrobe", "Wardrobe Merla"));
  EXPECT_EQ(ZevConfig::parcelId, 123);
  EXPECT_EQ(ZevConfig::nextSceneName, "Merla");
  EXPECT_FALSE(session::AuthPopUp::Instance->Owner().IsActive());
}

TEST_F(LinksTest, WhoSignsInAfterALinkBeginsThereAndTheNextPersonDoesNot) {
  auto& portal = Make<PortalHandler>([](PortalHandler& handler) { handler.isSignInNeeded = true; });
  portal.authPopUpCall = &portal.Owner().Add<session::AuthPopUpCall>();
  // The later link replaces the earlier one, so the start is at Rooftop and not at Track.
  for (const char* link : {"Track", "Rooftop"}) portal.HandleDeepLink(link);
  EXPECT_EQ(ZevConfig::defaultSceneName, "Rooftop");
  // A reset of the token ends the session, and the place goes back to the usual one with it.
  ZevLogin::instance->OnZevTokenReset();
  EXPECT_EQ(ZevConfig::defaultSceneName, "Wardrobe");
}

TEST_F(LinksTest, AReferralCountsAtOnceAndAPartnersTokenForWhoeverIsNotSignedIn) {
  auto& saver = Make<ui::PlayerPrefsStringSaver>([](auto& it) { it.preferenceName = "ref"; });
  ZevLogin::instance->referralSaver = &saver;
  Make<session::account::ZevOton>().otonApiRequest = &Make<session::account::OtonApiRequest>();
  Make<ReferralHandler>().HandleDeepLink("partner/7");
  EXPECT_EQ(saver.RestoreSavedString(), "partner/7");
  auto& oton = Make<OtonHandler>();
  // With a user id somebody counts as signed in, so the partner's token has to wait until the map
  // opens.
  ZevConfig::SetProfile({.user_id = 1});
  // Of "token=theirs=x" only "theirs" is the token, wherever it stands among the parameters. The
  // two links after it bring none and must not wipe out the one that waits.
  for (const char* link : {"lang=en&token=theirs=x", "", "a=b&c"}) oton.HandleDeepLink(link);
  world.Frames(2);
  EXPECT_THAT(web.Requests(), IsEmpty());
  OpenMap();
  EXPECT_EQ(web.Requests().at(0).Form().Get("token"), "theirs");

  // With an empty profile nobody is signed in, and the next token goes out without the map.
  ZevConfig::SetProfile({});
  oton.HandleDeepLink("token=another");
  world.Frames(2);
  EXPECT_EQ(web.Requests().back().Form().Get("token"), "another");
  // A token is spent once it is sent. The map opens again here, and the number of requests has to
  // stay the same.
  const auto asked = web.Requests().size();
  OpenMap();
  EXPECT_EQ(web.Requests().size(), asked) << "the token would sign the last person in again";
}

TEST_F(LinksTest, APageLeadsBackByOneLinkOfTheTypeThatIsWaitedFor) {
  std::vector<std::string> links;
  const int listener =
      Application::LinkOpened().Add([&](const std::string& link) { links.push_back(link); });
  auto& back = Make<LinkBack>([](LinkBack& it) { it.linkType = "oton"; });
  const auto open = [&](const std::string& link) {
    // The status is 0 if somebody waits at the place and 1 if nobody does. It does not tell
    // whether the link was wanted, and the link itself is raised only in the frames that follow.
    const int status = LinkBack::HandOver(LinkBack::Place(), link);
    world.Frames(2);
    return status;
  };
  EXPECT_EQ(open("zevrin://oton?token=early"), 1);
  back.Open();
  // These are taken in but dropped: another type, a longer type that merely begins alike, and a
  // foreign scheme. None of them ends the wait, or the right link below would come too late.
  for (const char* link : {"zevrin://token?theirs", "zevrin://otonx?a", "https://oton?a"}) {
    EXPECT_EQ(open(link), 0) << link;
  }
  EXPECT_THAT(links, IsEmpty());
  EXPECT_EQ(open("zevrin://oton/?token=ours"), 0);
  EXPECT_EQ(open("zevrin://oton?token=late"), 1);
  EXPECT_THAT(links, ElementsAre("zevrin://oton/?token=ours"));
  back.Open();
  // Switching the object off ends the wait just as a link does.
  back.Owner().SetActive(false);
  EXPECT_EQ(open("zevrin://oton?token=late"), 1);
  EXPECT_THAT(world.lines.Texts(), Not(Contains(HasSubstr("token="))));
  // The listener writes to a local list, so it has to go before the test ends.
  Application::LinkOpened().Remove(listener);

  // A desktop entry is unescaped twice, as a value and then as a quoted argument. So a quote or a
  // dollar gets two backslashes, a backslash becomes four, and a percent sign is doubled because a
  // single one begins a field code.
  EXPECT_EQ(SchemeClaim::Quoted({"/my \"$5\"/100%/a\\b", "-l"}),
            R"("/my \\"\\$5\\"/100%%/a\\\\b" -l)");
}

TEST_F(LinksTest, OfTwoThatWaitForALinkTheEarlierHasTheNextOne) {
  const std::string& home = world.platform.folder;
  // An xdg-mime that does nothing, in the only folder of the PATH, keeps the test from changing
  // the settings of the machine.
  engine::WriteFile(home + "/xdg-mime", "#!/bin/sh\n");
  std::filesystem::permissions(home + "/xdg-mime", std::filesystem::perms::owner_all);
  setenv("PATH", home.c_str(), 1);
  setenv("XDG_DATA_HOME", home.c_str(), 1);
  const std::string entry = home + "/applications/zevrin-links.desktop";
  std::optional<SchemeClaim> first, second;
  first.emplace("zevrin", std::vector<std::string>{"first"});
  second.emplace("zevrin", std::vector<std::string>{"second"});
  // The claim made last holds the entry while it lives, and renewing the older one does not take
  // it back. Once the newer is gone, the same call does, and the last to go removes the file.
  first->Renew();
  EXPECT_THAT(engine::ReadFile(entry), HasSubstr("Exec=second"));
  second.reset();
  first->Renew();
  EXPECT_THAT(engine::ReadFile(entry), HasSubstr("Exec=first"));
  first.reset();
  EXPECT_FALSE(std::filesystem::exists(entry));
}

TEST_F(LinksTest, ATokenSignsIn) {
  auto& heard = Make<session::Heard>();
  ZevLogin::instance->OnTokenReceived.Add(&heard, &session::Heard::Hear);
  web.Answer("GET /api/v1/profile", R"({"data": {"user_id": 1}})");
  // The empty link brings no token and must not be reported. In the other "%7C" is decoded, so
  // "12|abc" arrives.
  for (const char* link : {"", "12%7Cabc"}) Make<TokenHandler>().HandleDeepLink(link);
  world.Frames(3);
  EXPECT_THAT(heard.lines, ElementsAre("12|abc"));
  EXPECT_EQ(ZevLogin::instance->Driver(), "standalone");
}

TEST_F(LinksTest, OnlyAnotherContentHostOfTheWebEndsTheProgram) {
  engine::Preferences::Set("AddressablesConfig.BaseURL", "https://a.test");
  auto& handler = Make<AddressablesConfigHandler>();
  // The address already in use, one that is a file and a bare path all leave the program running.
  for (const char* link : {"https://a.test", "file:///home", "/home"}) handler.HandleDeepLink(link);
  EXPECT_FALSE(Application::IsQuitting());
  handler.HandleDeepLink("https://b.test");
  EXPECT_TRUE(Application::IsQuitting());
  EXPECT_EQ(engine::Preferences::Text("AddressablesConfig.BaseURL"), "https://b.test");
}

TEST_F(LinksTest, AStrangerIsInvitedOnHisFirstVisitToTheMap) {
  auto& visits = engine::Assets::Make<engine::SharedInt>("Visits");
  auto& isHeldBack = engine::Assets::Make<engine::SharedFlag>("HeldBack");
  auto& popUp = SceneObject::Make("Reward");
  popUp.SetActive(false);
  auto& opener = Make<RegisterRewardOpener>([&](auto& it) {
    it.registerRewardPopUp = &popUp;
    it.mapOpenedCount = &visits;
    it.forceHideStarterPopUps = &isHeldBack;
  });
  EXPECT_TRUE(popUp.IsActive());

  // The counter raises the visits as it comes alive. While the flag is set, the check leaves the
  // pop-up as it is; without the flag the same check closes it, as this is no longer the first
  // visit.
  Make<MapOpenCounter>([&](auto& counter) { counter.mapOpenCount = &visits; });
  isHeldBack.Set(true);
  opener.ForceCheck();
  EXPECT_TRUE(popUp.IsActive());
  isHeldBack.Set(false);
  opener.ForceCheck();
  EXPECT_FALSE(popUp.IsActive());
}

}  // namespace
}  // namespace zevrin::links
