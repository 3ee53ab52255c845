/*
 * Tests the requests and components that deal with rights, the second factor and verification. A
 * scripted web gives the answers, a few frames let them arrive, and Rights writes each event it
 * hears as a line, so that one list shows which events came and in what order. RightsTest sets a
 * token first, as the privileges and requirements requests refuse to go without one.
 */
#include "engine/scene/Scene.h"
#include "session/ZevConfig.h"
#include "session/account/DoubleAuthRequests.h"
#include "session/account/Privileges.h"
#include "session/account/Verification.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session::account {
namespace {

using engine::Scenes;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::Not;

/// Writes down which events were raised.
class Rights : public Heard {
 public:
  void Place() { Hear("place"); }
  void Mute() { Hear("mute"); }
  void Kick() { Hear("kick"); }
  void Yes() { Hear("yes"); }
  void No() { Hear("no"); }
};

struct RightsTest : SessionTest {
  RightsTest() { ZevConfig::ZevAuthorizationToken = "mine"; }
  Rights& heard = world.Add<Rights>();
};

TEST_F(RightsTest, TheSecondFactorIsTurnedOnWithoutItsSecretInTheLog) {
  web.Answer("POST /api/v1/2fa/init", R"({"data": {"secret": "SHARED", "qr": "q"}})");
  auto& init = world.Add<DoubleAuthInitRequest>();
  // Debug logging is on, and all the same no line may contain the secret.
  init.isDebug = true;
  init.Send();
  auto& on = world.Add<DoubleAuthOnRequest>();
  on.Secret = "SHARED";
  on.SetCode("123456");
  on.Send();
  world.Frames(3);

  const auto& sent = web.Requests().at(1);
  EXPECT_EQ(sent.headers.Get("Authorization"), "Bearer mine");
  EXPECT_EQ(sent.Form().Get("code") + sent.Form().Get("secret"), "123456SHARED");
  EXPECT_THAT(world.lines.Texts(), Not(Contains(HasSubstr("SHARED"))));
}

TEST_F(RightsTest, VerifiedIsWhoHasDoneEverything) {
  auto& request = world.Add<GetRequirementsRequest>();
  auto& object = engine::SceneObject::Make("Verification");
  // Off while it is put together: WhenEnabled uses requirementsRequest, so that must be set before
  // the object is switched on.
  object.SetActive(false);
  auto& verification = object.Add<ZevVerification>();
  verification.requirementsRequest = &request;
  verification.OnVerfified.Add(&heard, &Heard::HearFlag);
  object.SetActive(true);
  // A status of 0, or a missing "two", which stays false, makes the result False. "broken" isn't
  // JSON and raises nothing, so four answers give three lines.
  for (const char* answer : {R"({"data": {"two": true, "kyc": true, "status": 2}})",
                             R"({"data": {"two": true, "kyc": true, "status": 0}})",
                             R"({"data": {"kyc": true, "status": 1}})", "broken"}) {
    web.Answer("GET /api/v1/verified/requirments", answer);
    request.Send();
    world.Frames(3);
  }
  EXPECT_THAT(heard.lines, ElementsAre("True", "False", "False"));

  // Without a token CanBeSent refuses, so Send leaves the request idle.
  ZevConfig::ZevAuthorizationToken.clear();
  request.Send();
  EXPECT_FALSE(request.IsBusy());
}

TEST_F(RightsTest, TheIdentityCheckIsLookedUpByTheVeryAddress) {
  // Both + and & have a meaning in a query, so this address comes through whole only if it is
  // encoded.
  ZevConfig::SetProfile({.user_id = 1, .email = "a+b&c@home.test"});
  auto& verify = world.Add<ZevKycVerify>();
  verify.SuccessKyc.Add(&heard, &Rights::Yes);
  verify.OnNoKyc.Add(&heard, &Rights::No);
  for (const char* answer : {R"({"data": true})", R"({"data": false})"}) {
    web.Answer("GET /api/v1/brinel/verify", answer);
    verify.Send();
    world.Frames(3);
  }
  EXPECT_EQ(web.Requests().at(0).Query().Get("email"), "a+b&c@home.test");
  EXPECT_THAT(heard.lines, ElementsAre("yes", "no"));
}

TEST_F(RightsTest, RightsAreToldInOrderUpToTheFirstThatMakesNoSense) {
  auto& privileges = world.Add<NewPrivileges>();
  privileges.OnStreamingRights.Add(&heard, &Heard::HearFlag);
  privileges.OnObjectPlacingRights.Add(&heard, &Rights::Place);
  privileges.OnMuteRights.Add(&heard, &Rights::Mute);
  privileges.OnKickRights.Add(&heard, &Rights::Kick);
  // In order: stream_kick tells False and stops there, the false mute tells nothing, mute_and_kick
  // raises both, and 1 isn't accepted as a flag, so objectplacing is not reached.
  web.Answer("GET /api/v1/privileges/space-privileges",
             R"({"data": {"stream_kick": false, "mute": false, "mute_and_kick": "TRUE",
                          "kick": 1, "objectplacing": true}})");
  privileges.CheckPrivileges("Hall & Yard");
  world.Frames(3);
  EXPECT_EQ(web.Requests().at(0).Query().Get("space_name"), "Hall & Yard");
  EXPECT_THAT(heard.lines, ElementsAre("False", "mute", "kick"));
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("Failed to parse privileges data")));
}

TEST_F(RightsTest, WithoutANameTheyAreThoseInTheSpaceNotInWhatItAdds) {
  Scenes::Load("Hall", [] {});
  // Garden is added to Hall and made active, yet the space asked for stays Hall, the main scene.
  const auto added = Scenes::Load(
      "Garden", [] {}, engine::LoadMode::Additive);
  world.Frames();
  ASSERT_TRUE(Scenes::SetActive(added.GetScene()));
  world.Add<NewPrivileges>().Check();
  world.Frames(3);
  EXPECT_EQ(web.Requests().at(0).Query().Get("space_name"), "Hall");
}

}  // namespace
}  // namespace zevrin::session::account
