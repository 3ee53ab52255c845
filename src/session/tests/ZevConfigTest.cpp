/*
 * Checks the session's shared state: how a token leads to a profile, what signing out clears, how
 * an Asker tells whether its person is still there, and how a scene name is taken apart. SetToken
 * starts the path, ZevLogin fetches the profile through its request, and the session counts as
 * logged in once that answer has come, which takes frames.
 */
#include "session/ZevConfig.h"

#include "engine/platform/Preferences.h"
#include "session/Asker.h"
#include "session/ZevLogin.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

using testing::Each;
using testing::HasSubstr;
using testing::Not;

TEST_F(SessionTest, ATokenBringsTheProfileAndSigningOutForgetsBoth) {
  web.Answer("GET /api/v1/profile",
             R"({"data": {"user_id": 7, "name": "Ada", "kyc": 1, "links": [{"id": 1}]}})");
  auto& session = world.Add<ZevConfig>("Session");
  auto& login = session.Owner().Add<ZevLogin>();
  login.getProfileRequest = &session.Owner().Add<GetProfileApiRequest>();
  // The login was added before it had its profile request. Switching it off and on runs its
  // enabling again with the request in place.
  login.SetEnabled(false);
  login.SetEnabled(true);

  session.SetToken("token-of-ada");
  // A token alone does not make a signed-in person; the profile is still on its way.
  EXPECT_FALSE(ZevConfig::IsLoggedIn());
  world.Frames(2);
  EXPECT_TRUE(ZevConfig::IsLoggedIn());
  EXPECT_EQ(ZevConfig::userProfile()->kyc, 1);
  EXPECT_EQ(ZevConfig::userProfile()->links.size(), 1u);

  // Put into the credentials by hand, to show that ResetToken clears the kept copy along with the
  // one in memory.
  engine::Credentials::Set("ZevAuthorizationToken", "token-of-ada");
  session.ResetToken();
  EXPECT_FALSE(ZevConfig::IsTokenSet());
  EXPECT_FALSE(ZevConfig::IsLoggedIn());
  EXPECT_EQ(engine::Credentials::Get("ZevAuthorizationToken"), "");
  EXPECT_THAT(world.lines.Texts(), Each(Not(HasSubstr("token-of-ada"))));
}

TEST_F(SessionTest, AnAskerHasLeftOnceHeSignsOutAndMayComeBack) {
  auto& session = world.Add<ZevConfig>("Session");
  auto& login = session.Owner().Add<ZevLogin>();
  login.getProfileRequest = &session.Owner().Add<GetProfileApiRequest>();
  login.SetEnabled(false);
  login.SetEnabled(true);
  // Returns before the profile has come. A caller that needs the profile has to run frames
  // afterwards.
  const auto signIn = [&](const char* person) {
    web.Answer("GET /api/v1/profile", std::string(R"({"data": {"user_id": )") + person + "}}");
    session.SetToken(std::string("token of ") + person);
  };
  signIn("7");
  const Asker whoseProfileNeverCame;
  signIn("8");
  EXPECT_TRUE(whoseProfileNeverCame.HasLeft());
  world.Frames(2);

  const Asker asker;
  // The same person signing in again does not count as leaving.
  signIn("8");
  world.Frames(2);
  EXPECT_FALSE(asker.HasLeft());
  session.ResetToken();
  EXPECT_TRUE(asker.HasLeft());
  EXPECT_FALSE(asker.IsHere());
  signIn("7");
  world.Frames(2);
  EXPECT_FALSE(asker.IsHere());
  // Person 7 is here now, but this asker was made before the profile of 7 had come, so it has no
  // known person to find again.
  EXPECT_FALSE(whoseProfileNeverCame.IsHere());
  session.ResetToken();
  signIn("8");
  world.Frames(2);
  // The two questions are separate: HasLeft stays true after one sign-out, while IsHere turns true
  // again when the same person returns.
  EXPECT_TRUE(asker.HasLeft());
  EXPECT_TRUE(asker.IsHere());
}

TEST_F(SessionTest, ASceneMayBeSomebodysPlot) {
  auto& session = world.Add<ZevConfig>();
  struct {
    const char* given;
    const char* scene;
    const char* parcel;
    bool isPlot;
  } cases[] = {
      {"ZevFarmParcel_12", "ZevFarmParcel", "12", true},
      {"ZevFarmParcel_", "ZevFarmParcel", "", true},
      {"ZevFarmParcel_1_2", "ZevFarmParcel_1_2", "", false},
      {"Rooftop", "Rooftop", "", false},
  };
  // One session goes through all cases, so the parcel 12 of the first must not linger in the later
  // ones. "ZevFarmParcel_" is a plot with an empty ParcelId, so an empty id does not mean that the
  // scene is no plot. A second underscore leaves the name whole.
  for (const auto& [given, scene, parcel, isPlot] : cases) {
    session.SetSceneName(given);
    EXPECT_EQ(ZevConfig::defaultSceneName, scene);
    EXPECT_EQ(ZevConfig::enterSceneData.ParcelId, parcel);
    EXPECT_EQ(ZevConfig::IsEnterZevFarmParcelById(), isPlot);
  }
  EXPECT_EQ(ZevConfig::nextSceneName, "Rooftop");
}

}  // namespace
}  // namespace zevrin::session
