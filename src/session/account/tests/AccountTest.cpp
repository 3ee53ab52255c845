/*
 * Tests the account components against a scripted web, with frames stepped by hand. Objects whose
 * components refer to each other are built from JSON, others are added to the world directly. The
 * checks look at what comes out: requests, stored preferences and credentials, texts, events and
 * log lines. An answer has to be set before the frames that need it, and some frames must follow a
 * request before its effects can be checked.
 */
#include "engine/loop/Clock.h"
#include "engine/platform/Locales.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneFile.h"
#include "engine/scene/SceneTypes.h"
#include "engine/ui/UiTypes.h"
#include "session/ZevLogin.h"
#include "session/account/AccountTypes.h"
#include "session/account/AppleAuthentication.h"
#include "session/account/ConfigLoaders.h"
#include "session/account/OutsideSignIn.h"
#include "session/account/PublicNameProfileUI.h"
#include "session/account/ZevLocalization.h"
#include "session/account/ZevVRCode.h"
#include "session/tests/SessionTest.h"
#include "ui/UiTypes.h"

namespace zevrin::session::account {
namespace {

using engine::Credentials, engine::Preferences;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

struct AccountTest : SessionTest {
  // Build finds types by the names in its JSON, so they must be registered before it runs.
  AccountTest() {
    engine::RegisterSceneTypes();
    engine::RegisterUiTypes();
    ui::RegisterUiTypes();
    RegisterAccountTypes();
  }

  /// An object from its "components" and "children".
  static engine::SceneObject& Build(const std::string& members) {
    engine::Building building;
    // The object opened here is closed after members, which must therefore come without braces of
    // its own.
    engine::BuildObjects(engine::ParseJson(R"({"objects": [{"name": "It", )" + members + "}]}"),
                         "test");
    building.Finish();
    return *engine::Scenes::FindObject("It");
  }

  static engine::SceneObject& BuildCode() {
    engine::FrameClock::SetUtc(std::chrono::sys_days(std::chrono::year(2026) / 7 / 13));
    // A dot refers to the object itself, which carries the request, the label and the image.
    // isDebug is on so that searching the log for the code means something.
    return Build(R"("components": [{"type": "Label"}, {"type": "Image"},
      {"type": "GenerateCodeRequest", "isDebug": true},
      {"type": "ZevVRCode", "geneateCodeRequest": ".", "codeText": ".", "fillImage": "."}])");
  }
  // Four frames of a quarter second make a second, so Wait(120) runs 480 frames.
  void Wait(int seconds) { world.Frames(seconds * 4, 0.25); }

  static engine::SceneObject& BuildLogin() {
    // The children Driver and Token store under the preferences "d" and "t", which the tests read
    // back.
    return Build(R"("components": [{"type": "LoginServiceApiRequest"}, {"type": "OtonApiRequest"},
      {"type": "ZevLogin", "loginServiceRequest": ".", "driverSaver": "Driver"},
      {"type": "AppleAuthentication", "loginServiceApiRequest": "."}, {"type": "AuthSignRequest"},
      {"type": "ZevWalletConnect", "authSignRequest": "."},
      {"type": "ZevOton", "otonApiRequest": ".", "loginServiceApiRequest": ".",
       "tokenSaver": "Token"}], "children": [
      {"name": "Driver", "components": [{"type": "PlayerPrefsStringSaver", "preferenceName": "d"}]},
      {"name": "Token", "components": [{"type": "PlayerPrefsStringSaver", "preferenceName": "t"}]}
    ])");
  }
};

TEST_F(AccountTest, AHeadsetCodeIsShownAgainWithItsTimeLeftAndThenRenewed) {
  web.Answer("POST /api/v1/vr/generate-code", R"({"data": {"verification_code": "424242"}})");
  auto& panel = BuildCode();
  panel.Get<GenerateCodeRequest>()->Send();
  world.Frames(3);
  // Switched off for two minutes, the panel runs no countdown; the age has to come back from the
  // stored time.
  panel.SetActive(false);
  Wait(120);
  panel.SetActive(true);
  world.Frames();
  EXPECT_EQ(panel.Get<engine::Label>()->text, "424242");
  // 120 of 300 seconds are gone, and 1 - 120 / 300 = 0.6.
  EXPECT_NEAR(panel.Get<engine::Image>()->FillAmount(), 0.6, 0.01);
  // This ends at about 297 seconds, just short of 300; the 6 after it cross the limit and send the
  // second request.
  Wait(177);
  EXPECT_EQ(Asked("/generate-code"), 1);
  Wait(6);
  EXPECT_EQ(Asked("/generate-code"), 2);

  panel.SetActive(false);
  // Six minutes exceed the five of validity, so the panel comes back empty and asks for nothing by
  // itself.
  Wait(360);
  panel.SetActive(true);
  Wait(1);
  EXPECT_EQ(panel.Get<engine::Label>()->text, "");
  EXPECT_EQ(Asked("/generate-code"), 2);
  EXPECT_FALSE(Preferences::Has("VRCode"));
  EXPECT_THAT(world.lines.Texts(), Not(Contains(HasSubstr("424242"))));
}

TEST_F(AccountTest, AnEmptyCodeIsAskedForAgainAndAClearedOneStaysGone) {
  // Data without a code starts the wait of 60 seconds. After 59 the count is still 1; three more
  // seconds let the retry go out and its answer arrive.
  web.Answer("POST /api/v1/vr/generate-code", R"({"data": {}})");
  auto& panel = BuildCode();
  panel.Get<GenerateCodeRequest>()->Send();
  Wait(59);
  web.Answer("POST /api/v1/vr/generate-code", R"({"data": {"verification_code": "7"}})");
  EXPECT_EQ(Asked("/generate-code"), 1);
  Wait(3);
  EXPECT_EQ(Credentials::Get("VRCode"), "7");
  panel.Get<ZevVRCode>()->ClearPrefs();
  // Destroyed after the clearing, to show that the teardown doesn't store the code again.
  engine::DestroyNow(&panel);
  EXPECT_FALSE(Credentials::Has("VRCode"));
}

TEST_F(AccountTest, ATokenOfOtonIsTradedForASessionThatIsKept) {
  Environment::Instance().Current().otonApiLink = "https://oton.test/user";
  auto& login = BuildLogin();
  web.Answer("POST /api/v1/auth/login", R"({"data": {"token": "session"}})");
  // This answer has no "auth", and no login request may follow it.
  web.Answer("POST /user", R"({"message": [1], "data": {"id": 5}})");
  ZevOton::instance->SendOtonRequest("zevrin", "theirs");
  world.Frames(5);
  EXPECT_EQ(Asked("/auth/login"), 0);

  // A login for another service comes after the failed attempt, and no driver may be stored by it.
  ZevLogin::instance->ServiceLoginToken("google", "another");
  world.Frames(5);
  EXPECT_FALSE(Preferences::Has("d"));

  web.Answer("POST /user", R"({"data": {"id": 5, "name": {}, "auth": "proof"}})");
  // The proof is there now, but the backend refuses it with 422, so no driver may be kept.
  web.Answer("POST /api/v1/auth/login", 422);
  login.Get<ZevOton>()->SendOtonRequest("zevrin", "theirs");
  world.Frames(8);
  EXPECT_EQ(ZevLogin::instance->Driver(), "") << "he hasn't signed in so";
  web.Answer("POST /api/v1/auth/login", R"({"data": {"token": "session"}})");
  login.Get<ZevOton>()->SendOtonRequest("zevrin", "theirs");
  world.Frames(8);
  EXPECT_EQ(web.Requests().back().Form().Get("token"), "proof");
  // "d" holds oton, and "t" holds session, the token from the login answer.
  EXPECT_EQ(Preferences::Text("d") + Preferences::Text("t"), "otonsession");
}

TEST_F(AccountTest, AWalletGetsTheTextToSign) {
  auto& login = BuildLogin();
  auto& heard = world.Add<Heard>();
  ZevWalletConnect::Instance->OnSignValueComes.Add(&heard, &Heard::Hear);
  // The empty text comes first and must raise nothing, so only the second answer is heard.
  for (const char* answer : {R"({"data": ""})", R"({"data": "Sign this"})"}) {
    web.Answer("POST /api/v1/auth/sign", answer);
    login.Get<AuthSignRequest>()->Send();
    world.Frames(3);
  }
  EXPECT_THAT(heard.lines, ElementsAre("Sign this"));
  EXPECT_EQ(Preferences::Text("d"), "wallet-connect");
}

/// Is turned down the first time.
class Sheet : public AppleIdSheet {
  void SignIn(std::function<void(const Credential&)> onCredential,
              std::function<void(const Failure&)> onFailure) override {
    // Copies of both callbacks are kept, since the parameters end with this call. isFirst is
    // worked out now, so the first call fails and later ones succeed.
    due_ = [=, isFirst = attempts_++ == 0] {
      if (isFirst) return onFailure({1001, "sheet"});
      onCredential({.userId = "u1", .givenName = "Ada", .authorizationCode = "granted"});
    };
  }
  void Update() override {
    // Emptied before the call, so an attempt is answered once and a callback may start another.
    if (due_) std::exchange(due_, {})();
  }
  std::function<void()> due_;
  int attempts_ = 0;
};

TEST_F(AccountTest, WhatTheAppleSheetGrantsGoesToTheBackend) {
  // Set before the component exists, so that it can only get this sheet.
  AppleIdSheet::Make = [] { return std::make_unique<Sheet>(); };
  auto& apple = *BuildLogin().Get<AppleAuthentication>();
  world.Frames();
  apple.LoginToApple();
  world.Frames(2);
  EXPECT_EQ(apple.Error(), "Retrieving Apple Id Token failed.");
  // A refusal at the sheet must not reach the backend.
  EXPECT_THAT(web.Requests(), IsEmpty());

  apple.LoginToApple();
  world.Frames(3);
  const auto form = web.Requests().at(0).Form();
  EXPECT_EQ(form.Get("driver") + form.Get("code") + form.Get("id"), "applegrantedu1");
  EXPECT_THAT(world.lines.Texts(), Not(Contains(HasSubstr("granted"))));
}

TEST_F(AccountTest, AConfigurationIsHandedOnAsItWasSent) {
  auto& heard = world.Add<Heard>();
  auto& modules = world.Add<ZevModulesLoader>();
  modules.OnURLReceived.Add(&heard, &Heard::Hear);
  auto& loader = world.Add<ZevConfigsLoader>();
  loader.onConfigLoaded.Add(&heard, &Heard::Hear);
  world.Frames(3);
  // The loader has no key yet and must send nothing.
  EXPECT_THAT(web.Requests(), IsEmpty());

  loader.key = "modules";
  // The data goes on as raw text, hence " 5" with its blank; an answer without data raises nothing
  // and is logged.
  for (const char* answer : {R"({"data": 5})", "{}"}) {
    web.Answer("GET /api/v1/configurations", answer);
    loader.SendRequest();
    world.Frames(3);
  }
  modules.Parse(R"({"catalogs": [{"URI": "a", "scenes": ["Hall"]}, {"URI": "b"}]})");
  EXPECT_THAT(heard.lines, ElementsAre(" 5", "a", "b"));
  EXPECT_THAT(world.lines.Texts(), Contains(HasSubstr("config modules failed to load")));
}

TEST_F(AccountTest, TheChosenLanguageIsSpokenKeptAndMarked) {
  // Stored before the component is added, since WhenCreated reads it; language 1 is "de".
  Preferences::Set("LocalKey", 1);
  world.Add<ZevLocalization>();
  world.Frames();
  EXPECT_EQ(engine::Locales::Selected().code, "de");

  const auto button = [](const std::string& name) {
    return R"({"components": [{"type": "Image"}, {"type": "Button"}, {"type": "UIGradient"}],
               "name": ")" +
           name + "\"}";
  };
  // There are more languages than these three buttons, so the row has to add the rest; the last is
  // named by its upper-case code, BG.
  auto& row = Build(R"("components": [{"type": "LocalizationSettingsSelector"}], "children": [)" +
                    button("EN") + ',' + button("DE") + ',' + button("ES") + ']');
  EXPECT_EQ(row.GetTransform().Children().size(), engine::Locales::All().size());
  EXPECT_EQ(row.GetTransform().Children().back()->Owner().name, "BG") << "one for each is there";
  // The click chooses language 2. The 6 is out of range, so it must change neither the language
  // nor the stored number.
  row.GetAllDownwards<engine::Button>().at(2)->OnClick.Raise();
  ZevLocalization::Instance->ChangeLang(6);
  world.Frames();
  EXPECT_EQ(engine::Locales::Selected().code, "es");
  EXPECT_EQ(Preferences::Int("LocalKey"), 2);
  const auto images = row.GetAllDownwards<engine::Image>();
  EXPECT_TRUE(!images[0]->sprite && !images[1]->sprite && images[2]->sprite);
}

TEST_F(AccountTest, ANameIsSavedWithItsBlanksAndWithinItsLimits) {
  auto& name = *Build(R"("components": [
      {"type": "GetProfileApiRequest"}, {"type": "PatchProfileApiRequest"},
      {"type": "PublicNameProfileUI", "getProfileApiRequest": ".", "patchProfileApiRequest": ".",
       "viewGroup": "View", "viewText": "View", "editButton": "View", "editGroup": "Edit",
       "inputField": "Edit", "lengthText": "Edit", "saveButton": "Save", "cancelButton": "Edit",
       "minLengthLimit": 2, "lengthLimit": 12}], "children": [
      {"name": "View", "components": [{"type": "Label"}, {"type": "Button"}]},
      {"name": "Edit", "components": [{"type": "Label"}, {"type": "Button"}, {"type": "InputField"}]},
      {"name": "Save", "components": [{"type": "Button"}]}])")
                    .Get<PublicNameProfileUI>();
  EXPECT_EQ(name.viewText->text, "None");
  name.editButton->OnClick.Raise();
  // "A " has two characters but only one after trimming, below the minimum of 2. The others are
  // ideographic and no-break spaces, of which trimming leaves nothing.
  for (const char* unseen : {"A ", "\u3000\u3000", "\u00a0\u00a0"}) {
    name.inputField->SetText(unseen);
    EXPECT_FALSE(name.saveButton->interactable) << unseen;
  }
  // Only "Ada Lovelace" fits: 3 + 1 + 8 characters fill the limit of 12 exactly.
  name.inputField->SetText("Ada Lovelace, Countess");
  EXPECT_EQ(name.lengthText->text, "12/12");

  // Given without a method, the answer serves both the patch and the reload after it.
  web.Answer("/api/v1/profile", R"({"data": {"user_id": 1, "name": "Ada Lovelace"}})");
  name.saveButton->OnSubmit();
  world.Frames(6);
  EXPECT_EQ(web.Requests().at(0).Form().Get("name"), "Ada Lovelace");
  EXPECT_EQ(name.viewText->text, "Ada Lovelace");
}

}  // namespace
}  // namespace zevrin::session::account
