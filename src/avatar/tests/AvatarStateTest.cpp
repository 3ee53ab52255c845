/*
 * Follows an avatar through sign-ins against a fake backend: what is read when a person comes,
 * what is posted after a choice, and what waits when either fails. A test sets the backend's
 * answer with Keeps, signs in, changes shared variables such as the body or the hat, lets time
 * pass and compares the posted states as JSON text. Keeps must come before SignIn, as signing in
 * starts the reading. Clothes take a second path through ClothesKeeper, with requests of their
 * own.
 */
#include <gmock/gmock.h>

#include "avatar/AvatarStateKeeper.h"
#include "avatar/AvatarTypes.h"
#include "avatar/BodyChoice.h"
#include "avatar/ClothesKeeper.h"
#include "avatar/ZevAvatarApiRequestHandler.h"
#include "engine/core/Visit.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/PersonsAct.h"
#include "engine/scene/SceneFile.h"
#include "engine/testing/TestWorld.h"
#include "engine/web/FakeWeb.h"
#include "session/SessionTypes.h"
#include "session/ZevConfig.h"
#include "ui/UiTypes.h"

namespace zevrin::avatar {
namespace {

using namespace engine;
using session::ZevConfig;
using testing::ElementsAre, testing::IsEmpty;

// Lets states be compared whole, and makes a failed check readable. The values stand in the order
// body, subtype, link in use, then the five saved links.
std::string TextOf(const AvatarValues& state) {
  return WriteJson(ToJson(state));
}

/// The program's own object that keeps the avatar.
struct AvatarStateTest : testing::Test {
  AvatarStateTest() {
    ui::RegisterUiTypes();
    session::RegisterSessionTypes();
    RegisterAvatarTypes();
    Assets::AddFolder(ASSETS);
    avatar = Copy(*Template("templates/AvatarState")).Get<AvatarCustomizationAPI>();
    // Set before the first frame, so that a save at the start finds an answer.
    AcceptStates();
    world.Frames();
  }

  void AcceptStates() {
    web.Answer("POST /api/v1/avatar/state/set", [this](const HttpRequest& request) {
      posted.push_back(request.Query().Get("data_state"));
      return "{}";
    });
  }

  // Without a value the backend answers null, as for somebody who has never saved anything.
  void Keeps(const std::optional<AvatarValues>& state) {
    web.Answer("GET /api/v1/avatar/state/get",
               R"({"data": {"data_state": )" + (state ? TextOf(*state) : "null") + "}}");
  }
  // The frames let the reading finish. User 0 means that nobody is signed in.
  void SignIn(int user) {
    ZevConfig::SetProfile({.user_id = user});
    world.Frames(3);
  }
  /// What is posted soon after he has chosen that body.
  std::vector<std::string> Choose(int body) {
    avatar->BodyVariant.Set(body);
    return Posted();
  }
  // Waits long enough for a save to go out and empties the list, so each call gives what was
  // posted since the last one.
  std::vector<std::string> Posted() {
    world.Seconds(1);
    return std::exchange(posted, {});
  }

  TestWorld world;
  FakeWeb web;
  Ref<AvatarCustomizationAPI> avatar;
  std::vector<std::string> posted;
};

TEST_F(AvatarStateTest, TheModelInUseIsKeptAmongTheSavedOnes) {
  struct Counter : Component {
    int count = 0;
    void Count() { ++count; }
  };
  auto& filled = world.Add<Counter>();
  avatar->Owner().Get<ZevAvatarApiRequestHandler>()->OnEverythingFilled.Add(&filled,
                                                                            &Counter::Count);
  // The link in use goes to the first free place: with "a", nothing and "c" saved, L lands in
  // between. If it is saved already or all five places are taken, nothing changes.
  const struct {
    const char* what;
    AvatarValues kept, taken;
  } cases[] = {
      {"saved nowhere", {0, 0, "L", "a", "", "c"}, {2, 0, "L", "a", "L", "c"}},
      {"saved already", {2, 0, "L", "", "L"}, {2, 0, "L", "", "L"}},
      {"the last place", {2, 0, "L", "a", "b", "c", "d"}, {2, 0, "L", "a", "b", "c", "d", "L"}},
      {"no place", {2, 0, "M", "a", "b", "c", "d", "e"}, {2, 0, "M", "a", "b", "c", "d", "e"}}};
  int user = 7;
  // A new user for each case, so nothing carries over from the one before.
  for (const auto& each : cases) {
    Keeps(each.kept);
    SignIn(++user);
    EXPECT_EQ(TextOf(AvatarValues::Of(*avatar)), TextOf(each.taken)) << each.what;
    EXPECT_EQ(Preferences::Text("ReadyPlayerMeURL"), each.kept.RPM);
    EXPECT_EQ(avatar->GetSavedPlayerPref(std::string(AvatarCustomizationAPI::BODY_VARIANT_NAME)),
              AvatarCustomizationAPI::kServiceBody)
        << "a space may load that";
    // Exchanged for 0, so the next case counts from the start again.
    EXPECT_EQ(std::exchange(filled.count, 0), 1);
  }
}

TEST_F(AvatarStateTest, AChoiceIsSavedWithoutLosingTheSavedLinks) {
  Keeps({{2, 0, "L", "a"}});
  SignIn(7);
  EXPECT_THAT(Choose(2), IsEmpty()) << "it is what he wears";
  // Leaving the model body empties the link in use, but L was given the second place on signing in
  // and can be chosen again.
  EXPECT_THAT(Choose(1), ElementsAre(TextOf({1, 0, "", "a", "L"})));
  EXPECT_EQ(Preferences::Int("BodyVariant"), 1);

  Keeps({{1, 3, "", "", "b"}});
  SignIn(8);
  EXPECT_THAT(Choose(0), ElementsAre(TextOf({0, 3, "", "", "b"})));
}

TEST_F(AvatarStateTest, AModelWithoutAPlaceWaitsForOne) {
  auto& spare = *Assets::Load<SharedText>("variables/SpareModel");
  Keeps({{2, 0, "M", "a", "b", "c", "d", "e"}});
  SignIn(7);
  EXPECT_THAT(Choose(1), ElementsAre(TextOf({1, 0, "", "a", "b", "c", "d", "e"})));
  // All five places are taken, so the link would be lost with the change of body; this variable
  // holds it until one is free.
  EXPECT_EQ(spare.Get(), "M");
  Keeps({});
  SignIn(8);
  EXPECT_EQ(spare.Get(), "") << "it isn't his";
  Keeps({{1, 0, "", "a", "b", "c", "d", "e"}});
  SignIn(7);
  EXPECT_EQ(spare.Get(), "M");
  // Frees the third place. M moves in there and the variable is emptied, which is saved at once.
  avatar->RPM3.Set("");
  EXPECT_THAT(Posted(), ElementsAre(TextOf({1, 0, "", "a", "b", "M", "d", "e"})));
  EXPECT_EQ(spare.Get(), "");
}

TEST_F(AvatarStateTest, NothingIsSavedBeforeTheStateHasBeenRead) {
  // Three ways to fail: an error status, an answer that says so itself, and one without any data.
  const HttpResponse failures[] = {503, R"({"data": {"success": false, "message": "busy"}})",
                                   R"({"message": "busy"})"};
  int user = 7;
  for (const auto& failure : failures) {
    web.Answer("GET /api/v1/avatar/state/get", failure);
    SignIn(++user);
    // Posting now would overwrite saved links that haven't been read yet.
    EXPECT_THAT(Choose(1), IsEmpty()) << failure.body;
    Keeps({{0, 0, "", "a"}});
    world.Seconds(5);
    // The state read on the second try supplies the link "a", and the waiting choice supplies body
    // 1.
    EXPECT_THAT(Posted(), ElementsAre(TextOf({1, 0, "", "a"}))) << "his choice has waited";
  }
  web.Answer("GET /api/v1/avatar/state/get", 503);
  SignIn(++user);
  // The state arrives late here too, but without a choice it is taken over and not sent back.
  Keeps({{1, 0}});
  world.Seconds(5);
  EXPECT_THAT(Posted(), IsEmpty()) << "he has chosen nothing";
  EXPECT_EQ(avatar->BodyVariant.Get(), 1);
}

TEST_F(AvatarStateTest, ABodyThatIsChosenBeforeTheFirstReadingIsSaved) {
  const struct {
    std::optional<AvatarValues> kept;
    AvatarValues saved;
  } cases[] = {{{}, {1, 0}},
               {{{2, 0, "M", "a", "b", "c", "d", "e"}}, {1, 0, "", "a", "b", "c", "d", "e"}}};
  int user = 7;
  for (const auto& each : cases) {
    web.Answer("GET /api/v1/avatar/state/get", 503);
    SignIn(++user);
    avatar->BodyVariant.Set(1);
    Keeps(each.kept);
    world.Seconds(5);
    EXPECT_THAT(Posted(), ElementsAre(TextOf(each.saved)));
    EXPECT_EQ(Assets::Load<SharedText>("variables/SpareModel")->Get(),
              each.kept ? each.kept->RPM : "");
  }
}

TEST_F(AvatarStateTest, ABodyChosenJustBeforeHeLeftIsHisWhenHeIsBack) {
  Keeps({{0, 0, "", "a", "L"}});
  // Nothing may be posted once he has left, so an unsaved choice has to be remembered for him
  // until he is back.
  const auto signOut = [this] {
    SignIn(0);
    EXPECT_THAT(Posted(), IsEmpty());
  };
  SignIn(7);
  // No frame passes before he leaves, so the choice can't have been sent yet.
  avatar->BodyVariant.Set(1);
  signOut();
  SignIn(7);
  EXPECT_THAT(Posted(), ElementsAre(TextOf({1, 0, "", "a", "L"})));

  // The backend now has what was posted above; a link chosen together with the body must come back
  // with it.
  Keeps({{1, 0, "", "a", "L"}});
  avatar->ReadyPlayerMeLink.Set("L");
  avatar->BodyVariant.Set(2);
  signOut();
  SignIn(7);
  EXPECT_THAT(Posted(), ElementsAre(TextOf({2, 0, "L", "a", "L"})));

  avatar->BodyVariant.Set(0);
  signOut();
  // The last state sent had body 2, so a 1 from the backend is newer than his unsaved 0 and wins.
  // The second round shows that the 0 is dropped for good.
  Keeps({{1, 0, "", "a", "L"}});  // chosen elsewhere since
  for (int i = 0; i < 2; ++i) {
    SignIn(7);
    EXPECT_THAT(Posted(), IsEmpty());
    EXPECT_EQ(avatar->BodyVariant.Get(), 1);
    signOut();
  }

  web.Answer("GET /api/v1/avatar/state/get", 503);
  // Two people each choose 1 and then 0 while the backend can't be read. The last choice counts,
  // and it is kept for each of them separately.
  for (const int user : {7, 8}) {
    SignIn(user);
    avatar->BodyVariant.Set(1);
    world.Frames();
    avatar->BodyVariant.Set(0);
    signOut();
  }
  Keeps({{1, 0}});
  for (const int user : {7, 8}) {
    SignIn(user);
    EXPECT_THAT(Posted(), ElementsAre(TextOf({0, 0}))) << user;
    signOut();
  }
}

TEST_F(AvatarStateTest, ASpaceLoadsTheBodyThatHeHasJustChosenWhateverTheBackendDoes) {
  // A space brings a second component that shares the body variable and loads the kept value when
  // it starts. If the choice weren't kept on the machine by then, loading would bring back the old
  // body.
  const auto enterSpace = [this] {
    world.Frames();
    auto& space = world.Add<AvatarCustomizationAPI>();
    space.BodyVariant = avatar->BodyVariant;
    world.Frames();
    DestroyNow(&space.Owner());
  };
  web.Answer("GET /api/v1/avatar/state/get", 500);
  web.Answer("POST /api/v1/avatar/state/set", 503);
  SignIn(7);
  for (const int body : {1, 0, 1}) {
    avatar->BodyVariant.Set(body);
    enterSpace();
    EXPECT_EQ(avatar->BodyVariant.Get(), body);
    // After the second choice the state can be read while saving still fails, so the third one
    // runs with a state known.
    if (body == 0) Keeps({{0, 0}});
    world.Seconds(body == 0 ? 6 : 1);
  }
}

TEST_F(AvatarStateTest, WhatCouldNotBeSavedIsSavedLater) {
  Keeps({{0, 0}});
  SignIn(7);
  for (const HttpResponse& failure :
       {HttpResponse(503), HttpResponse(R"({"data": {"success": false}})")}) {
    web.Answer("POST /api/v1/avatar/state/set", failure);
    // Swaps between 0 and 1, so it is a real change in both rounds.
    const int body = 1 - avatar->BodyVariant.Get();
    EXPECT_THAT(Choose(body), IsEmpty());
    AcceptStates();
    // The same user with another name must not count as a new sign-in, which would read the old
    // state over the unsaved body.
    ZevConfig::SetProfile({.user_id = 7, .name = "Bob"});
    world.Seconds(5);
    EXPECT_EQ(avatar->BodyVariant.Get(), body) << "his new name doesn't bring the old body back";
    EXPECT_THAT(Posted(), ElementsAre(TextOf({body, 0})));
  }
}

TEST_F(AvatarStateTest, WhoChangesBackAfterALostAnswerIsSavedAsHeIs) {
  ClothesKeeper::accountPath = "/look";
  Keeps({{0, 0}});
  web.Answer("GET /look", R"({"data": {"look": {}}})");
  std::vector<std::string> looks;
  web.Answer("POST /look", [&](const HttpRequest& request) {
    looks.push_back(request.Form().Get("look"));
    // The first answer is an error although the request arrived, so the backend may well have kept
    // the look.
    return looks.size() == 1 ? HttpResponse(502)
                             : HttpResponse(R"({"data": {"look": )" + looks.back() + "}}");
  });
  SignIn(7);
  auto& hat = *Assets::Load<SharedInt>("variables/HatsVariant");
  web.Answer("POST /api/v1/avatar/state/set", 502);
  hat.Set(1);
  EXPECT_THAT(Choose(1), IsEmpty());
  AcceptStates();
  // Back to what was last known to be saved. It still has to be posted, since the failed request
  // may have changed the backend.
  hat.Set(0);
  EXPECT_THAT(Choose(0), IsEmpty()) << "it waits after a failure";
  world.Seconds(5);
  EXPECT_THAT(Posted(), ElementsAre(TextOf({0, 0})));
  // A value of 0 is left out, so taking the hat off is sent as an empty object.
  EXPECT_THAT(looks, ElementsAre(R"({"Hat":1})", "{}"));
  // Longer than the pause after a failure: once it has worked, nothing is sent again.
  world.Seconds(6);
  EXPECT_THAT(Posted(), IsEmpty());
  EXPECT_EQ(looks.size(), 2u);
}

TEST_F(AvatarStateTest, EachPersonGetsHisClothesBack) {
  Keeps({});
  auto& hat = *Assets::Load<SharedInt>("variables/HatsVariant");
  SignIn(7);
  hat.Set(1);
  world.Frames();
  // The plain key holds the clothes of whoever is signed in, so it has to change with the person.
  EXPECT_EQ(Preferences::Int("HatsVariant"), 1) << "where wardrobes look for it";
  SignIn(0);
  EXPECT_EQ(hat.Get(), 0);
  SignIn(8);
  EXPECT_EQ(hat.Get(), 0);
  EXPECT_EQ(Preferences::Int("HatsVariant"), 0);
  SignIn(7);
  EXPECT_EQ(hat.Get(), 1);
}

TEST_F(AvatarStateTest, ClothesGoWithTheAccountFromMachineToMachine) {
  ClothesKeeper::accountPath = "/look";
  Keeps({});
  auto& hat = *Assets::Load<SharedInt>("variables/HatsVariant");
  const auto answer = [this](int chosen) {
    return R"({"data": {"look": {"Hat": )" + ToText(chosen) + "}}}";
  };
  web.Answer("GET /look", answer(1));
  SignIn(7);
  EXPECT_EQ(hat.Get(), 1);

  SignIn(0);
  web.Answer("GET /look", answer(2));  // chosen elsewhere
  SignIn(7);
  EXPECT_EQ(hat.Get(), 2);
  // The key with the user's number is what this machine remembers of him, brought up to date from
  // the account.
  EXPECT_EQ(Preferences::Int("HatsVariant.7"), 2);

  std::vector<std::string> saved;
  web.Answer("POST /look", [&](const HttpRequest& request) {
    saved.push_back(request.Form().Get("look"));
    return HttpResponse(R"({"data": {"look": )" + saved.back() + "}}");
  });
  hat.Set(3);
  hat.Set(1);
  world.Seconds(1);
  EXPECT_THAT(std::exchange(saved, {}), ElementsAre(R"({"Hat":1})")) << "once for both";

  hat.Set(3);
  // A frame is enough to remember the choice here but not to post it. The account still says 1, as
  // when he chose, so his 3 wins on his return.
  world.Frames();
  SignIn(0);
  web.Answer("GET /look", answer(1));
  SignIn(7);
  EXPECT_EQ(hat.Get(), 3) << "it was chosen just before he left";
  world.Seconds(1);
  EXPECT_THAT(std::exchange(saved, {}), ElementsAre(R"({"Hat":3})"));
  hat.Set(1);
  world.Seconds(1);
  saved.clear();

  SignIn(0);
  for (const HttpResponse& failure :
       {HttpResponse(502), HttpResponse(R"({"data": {"result": "error"}})")}) {
    web.Answer("GET /look", failure);
    SignIn(7);
    // A failed reading falls back to the value left on this machine at the end of the round
    // before.
    EXPECT_EQ(hat.Get(), 1) << "what this machine remembers";
    hat.Set(3);
    web.Answer("GET /look", answer(2));
    world.Seconds(6);
    // The account says 2, but he chose 3 while it couldn't be read, and that goes first.
    EXPECT_EQ(hat.Get(), 3) << "his own choice has waited";
    EXPECT_THAT(std::exchange(saved, {}), ElementsAre(R"({"Hat":3})"));
    // Puts the hat back and empties the list, so the second failure starts from the same state.
    hat.Set(1);
    world.Seconds(1);
    saved.clear();
    SignIn(0);
  }
}

TEST_F(AvatarStateTest, WhatASpacePutsOnHimByItselfEndsWithTheVisit) {
  auto& hat = *Assets::Load<SharedInt>("variables/HatsVariant");
  const auto dressBySpace = [&] {
    // Ends with the lambda, so what the test sets outside it counts as the person's own choice.
    const Acting space(Actor::Stranger);
    hat.Set(2);
    avatar->BodyVariant.Set(1);
  };
  Keeps({{2, 0, "L", "L"}});
  SignIn(7);
  hat.Set(1);

  dressBySpace();
  EXPECT_THAT(Posted(), IsEmpty());
  EXPECT_EQ(hat.Get(), 2);
  EXPECT_EQ(avatar->BodyVariant.Get(), 1);
  // The person's key keeps his own hat even while he wears another, so nothing has to be undone if
  // the program stops during the visit.
  EXPECT_EQ(Preferences::Int("HatsVariant.7"), 1) << "the program can end there";
  Visit::End();
  EXPECT_THAT(Posted(), IsEmpty());
  EXPECT_EQ(hat.Get(), 1);
  EXPECT_EQ(TextOf(AvatarValues::Of(*avatar)), TextOf({2, 0, "L", "L"}));

  dressBySpace();
  // Set outside the stranger's scope, over the same variable, so the end of the visit leaves it
  // alone.
  hat.Set(3);
  Visit::End();
  EXPECT_EQ(hat.Get(), 3) << "he has chosen it there";

  {
    // While this lives, what the space sets counts as done by the person: the body is posted and
    // the hat outlasts the visit.
    const PersonsAct click;
    dressBySpace();
  }
  EXPECT_THAT(Posted(), ElementsAre(TextOf({1, 0, "", "L"})));
  Visit::End();
  EXPECT_EQ(hat.Get(), 2) << "a space can have a wardrobe";

  auto& panel = world.Add<BodyChoice>();
  panel.body = Assets::Load<SharedInt>("variables/BodyVariant");
  panel.clothes = {&hat};
  hat.Set(1);
  dressBySpace();
  // The panel knows the hat as well, but choosing a body must not make the space's hat his own; it
  // goes back from 2 to 1.
  panel.Choose(0);
  Visit::End();
  EXPECT_EQ(hat.Get(), 1) << "he has chosen a body alone";
}

TEST_F(AvatarStateTest, NewcomersAreDressedByChanceUntilTheyChoose) {
  ClothesKeeper::accountPath = "/look";
  // An empty look tells that he has never chosen, which is what makes him a newcomer.
  web.Answer("GET /look", R"({"data": {"look": {}}})");
  std::string saved;
  web.Answer("POST /look", [&](const HttpRequest& request) {
    saved = request.Form().Get("look");
    return HttpResponse(R"({"data": {"look": )" + saved + "}}");
  });
  Keeps({});
  avatar->Owner().Get<ClothesKeeper>()->newcomers = {{"Top", 5}};
  const auto& top = *Assets::Load<SharedInt>("variables/TopColorVariant");
  std::set<int> tops;
  // Twenty people share five possible tops, and each of the five has to turn up.
  for (int user = 20; user < 40; ++user) {
    SignIn(user);
    world.Seconds(1);
    tops.insert(top.Get());
    if (top.Get() == 3) {
      EXPECT_EQ(saved, R"({"Top":3})") << "so others see it, too";
    }
    SignIn(0);
  }
  EXPECT_EQ(tops.size(), 5u);

  web.Answer("GET /look", R"({"data": {"look": {"Hat": 1}}})");
  // A saved hat is enough to show that he has chosen, so the top is left at 0 and not drawn.
  SignIn(50);
  EXPECT_EQ(top.Get(), 0) << "he has chosen on another machine";
}

TEST_F(AvatarStateTest, WhoHasNoNameIsCalledByHisAddress) {
  world.Add<ZevConfig>();
  const auto& name = *Assets::Load<SharedText>("variables/PublicName");
  const char* nameless = R"({"data": {"user_id": 7, "email": "bob@home.test"}})";
  // Whatever is sent to the profile, the answer still has no name in it.
  web.Answer("/api/v1/profile", nameless);
  const auto renamings = [this] {
    return std::ranges::count(web.Requests(), "PATCH", &HttpRequest::method);
  };
  // The part of the address before the @ becomes the name. The second profile lacks a name as
  // well, but the backend isn't asked again, so the count stays at 1.
  for (int i = 0; i < 2; ++i) {
    ZevConfig::SetProfile({.user_id = 7, .email = "bob@home.test"});
    world.Seconds(1);
    EXPECT_EQ(renamings(), 1) << "also if the backend doesn't take it";
    EXPECT_EQ(name.Get(), "bob");
  }
  ZevConfig::SetProfile({.user_id = 7, .name = "Bobby"});
  EXPECT_EQ(name.Get(), "Bobby");
}

TEST_F(AvatarStateTest, TheNextPersonGetsNothingOfTheLastOne) {
  Keeps({{2, 0, "L", "a"}});
  SignIn(7);
  // Set before he leaves, so the next person finds nothing saved, and any link in the later post
  // would have come from the one before.
  Keeps({});
  SignIn(0);
  EXPECT_EQ(avatar->BodyVariant.Get(), 0);
  // With nobody signed in there is no one to save for.
  EXPECT_THAT(Choose(0), IsEmpty());
  SignIn(8);
  EXPECT_THAT(Choose(1), ElementsAre(TextOf({1, 0})));
}

}  // namespace
}  // namespace zevrin::avatar
