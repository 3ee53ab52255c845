/*
 * Checks which texts pass as an e-mail address, and how an address gets from an input field to the
 * pop-up and the backend. The panel tests add a label to an inactive object, wire its fields and
 * then switch it on, so that it starts with all of them set. Submitting the button stands for the
 * person's click.
 */
#include "session/AuthLabels.h"
#include "session/tests/SessionTest.h"

namespace zevrin::session {
namespace {

TEST(EmailAuthLabel, KnowsWhatAnAddressLooksLike) {
  for (const char* address :
       {"ada@home.test", "Ada.L+x@Home.Test", "guest@x.org", R"("a b"@home.test)"}) {
    EXPECT_TRUE(EmailAuthLabel::IsEmail(address)) << address;
  }
  // Each text breaks one rule, such as a dot at either end of the name, two dots in a row or a
  // domain without a dot. The last has a blank at its end: IsEmail doesn't trim.
  for (const char* text : {"", "ada", ".ada@home.test", "ada.@home.test", "a..b@home.test",
                           "ada@home", "ada@-.org", "ada@home.test "}) {
    EXPECT_FALSE(EmailAuthLabel::IsEmail(text)) << text;
  }
}

using AuthPopUpTest = SessionTest;

TEST_F(AuthPopUpTest, ACallWaitsForAPopUpThatIsStillLoading) {
  world.Add<AuthPopUpCall>().AuthPopUpEnableCall();
  // Over ten seconds pass without a pop-up, so the call has to keep looking for one that is added
  // later.
  world.Seconds(10.2);
  auto& popUp = world.Add<AuthPopUp>();
  popUp.SetPanel(false);
  world.Seconds(1);
  EXPECT_TRUE(popUp.Owner().IsActive());
}

TEST_F(AuthPopUpTest, WhoeverCorrectsHisAddressBeforeTheAnswerGoesOnWithTheRightOne) {
  auto& panel = engine::SceneObject::Make("AskEmail");
  panel.SetActive(false);
  auto& label = panel.Add<EmailAuthLabel>();
  label.authPopUp = &world.Add<AuthPopUp>();
  label.inputField = &world.Add<engine::InputField>();
  label.nextButton = &world.Add<engine::Button>();
  label.authExistsApiRequest = &world.Add<AuthExistsApiRequest>();
  panel.SetActive(true);
  // Holds the answers back, so the first address is still being checked when the second is typed.
  web.paused = true;
  for (const char* address : {"ada@hom.test", " ada@home.test "}) {
    label.inputField->SetText(address);
    world.Frames(2);
    ASSERT_TRUE(label.nextButton->interactable) << address;
    label.nextButton->OnSubmit();
    world.Frames(2);
    EXPECT_FALSE(label.nextButton->interactable);
  }
  EXPECT_EQ(label.authPopUp->Email(), "ada@home.test");
  EXPECT_EQ(label.inputField->Text(), " ada@home.test ") << "he may take it back himself";
}

TEST_F(AuthPopUpTest, AMailForANewPasswordGoesToAnAddressWithBlanksAroundIt) {
  auto& panel = engine::SceneObject::Make("Recover");
  panel.SetActive(false);
  auto& label = panel.Add<PasswordRecoverAuthLabel>();
  label.authPopUp = &world.Add<AuthPopUp>();
  label.inputField = &world.Add<engine::InputField>();
  label.sendButton = &world.Add<engine::Button>();
  label.apiRequest = &world.Add<ForgotPasswordApiRequest>();
  panel.SetActive(true);
  label.inputField->SetText(" ada@home.test ");
  label.sendButton->OnSubmit();
  world.Frames(2);
  ASSERT_EQ(web.Requests().size(), 1u);
  EXPECT_EQ(web.Requests()[0].Form().Get("email"), "ada@home.test");
}

}  // namespace
}  // namespace zevrin::session
