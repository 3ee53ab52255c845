#include "engine/ui/EventSystem.h"
#include "games/Partner.h"
#include "games/quests/CodePuzzle.h"
#include "games/quests/ZevQuarrowAccessRequest.h"
#include "session/ZevConfig.h"
#include "session/tests/SessionTest.h"

namespace zevrin::games::quests {
namespace {

using namespace engine;
using session::ZevConfig;
using testing::ElementsAre;

struct Count : Component {
  int times = 0;
  void Add() { ++times; }
};

struct Admission : session::SessionTest {
  // The returned reference points into a component that the world holds, so it goes on counting
  // after this returns, and tests read totals and not differences.
  template <class... T>
  int& Counted(Event<T...>& event) {
    auto& count = world.Add<Count>();
    event.Add(&count, &Count::Add);
    return count.times;
  }
};

TEST_F(Admission, SwitchesMakeANumberThatIsChecked) {
  auto& matrix = world.Add<ButtonsMatrixBehaviour>();
  auto& check = world.Add<CheckCodeBehaviour>();
  auto& heard = world.Add<session::Heard>();
  check.correctCode = 3;
  const int &right = Counted(check.onCorrectCode), &wrong = Counted(check.onIncorrectCode);
  matrix.onBitmaskChanged.Add(&check, &CheckCodeBehaviour::CheckCode);
  matrix.onBitmaskChangedBinary.Add(&heard, &session::Heard::Hear);
  matrix.onBitmaskChangedDecimal.Add(&heard, &session::Heard::Hear);
  matrix.SetButtonActive(0);
  // Numbers wrap at 32, so switch 33 is bit 1: with bit 0 already set the mask is 1 + 2 = 3, the
  // correct code.
  matrix.SetButtonActive(33);
  matrix.SetButtonInactive(0);
  // Bit 31 is the sign of an int, so with bit 1 still set the decimal is -2147483648 + 2 =
  // -2147483646, while the binary text has all 32 digits.
  matrix.SetButtonActive(31);
  matrix.ResetAllButtons();
  EXPECT_THAT(heard.lines,
              ElementsAre("00000001", "1", "00000011", "3", "00000010", "2",
                          "1" + std::string(29, '0') + "10", "-2147483646", "00000000", "0"));
  // Of the five masks 1, 3, 2, -2147483646 and 0 only the second is the code, so the other four
  // count as wrong.
  EXPECT_EQ(right, 1);
  EXPECT_EQ(wrong, 4);
}

TEST_F(Admission, WhatIsTypedIsForThePartnerAlone) {
  auto& access = world.Add<ZevQuarrowAccessRequest>();
  access.nextButton = &world.Add<Button>();
  access.inputField = &world.Add<InputField>();
  const int& profiles = Counted(ZevConfig::onProfileSet);
  access.EmailValueChange("a..b@home.test");
  EXPECT_FALSE(access.nextButton->interactable);
  EXPECT_EQ(PartnerEmail(), "");
  EXPECT_FALSE(ZevConfig::userProfile());

  session::UserProfile ada;
  ada.user_id = 4;
  ada.email = "ada@home.test";
  ZevConfig::SetProfile(ada);
  EXPECT_EQ(PartnerEmail(), "ada@home.test");
  // Switching off and on runs WhenEnabled again, now with somebody signed in, which is what fills
  // the field.
  access.SetEnabled(false);
  access.SetEnabled(true);
  EXPECT_EQ(access.inputField->Text(), "ada@home.test");
  access.EmailValueChange("ada@work.test ");
  EXPECT_TRUE(access.nextButton->interactable);
  EXPECT_EQ(PartnerEmail(), "ada@work.test");
  EXPECT_EQ(ZevConfig::userProfile()->email, "ada@home.test");
  EXPECT_TRUE(ZevConfig::IsLoggedIn());
  for (const char* unfinished : {"bob@", ""}) {
    access.EmailValueChange(unfinished);
    EXPECT_EQ(PartnerEmail(), "ada@home.test") << "or the rewards would reach nobody";
  }
  EXPECT_EQ(profiles, 1) << "typing doesn't make everybody load the profile anew";
}

TEST_F(Admission, ASpaceCannotSayWhereHisRewardsGo) {
  auto& access = world.Add<ZevQuarrowAccessRequest>();
  access.nextButton = &world.Add<Button>();
  auto& field = world.Add<InputField>();
  access.inputField = &field;
  ZevConfig::SetProfile({.user_id = 4, .email = "ada@home.test"});
  field.Activate();
  // From here on the calls count as foreign, so EmailValueChange lets an address through only if
  // IsHis agrees.
  const Acting as(Actor::Stranger);
  const auto tell = [&](const std::string& address) {
    access.EmailValueChange(address);
    EXPECT_TRUE(access.nextButton->interactable) << address;
    return PartnerEmail();
  };
  // The field doesn't hold this text, so it can't be his typing. The button still becomes usable,
  // because that is decided before the check.
  EXPECT_EQ(tell("eve@work.test"), "ada@home.test");
  field.SetText("eve@work.tes");
  field.TypeAtEnd("t");
  EXPECT_EQ(tell(field.Text()), "ada@home.test") << "he has pressed a key, perhaps to walk";
  // The field now begins with his own address, so the edit from "test" to "tess" is his, unlike
  // the letter added to eve's.
  field.SetText("ada@home.test");
  field.EraseAtEnd();
  field.TypeAtEnd("s");
  EXPECT_EQ(tell(field.Text()), "ada@home.tess") << "he has changed his own";
  while (!field.Text().empty()) field.EraseAtEnd();
  field.TypeAtEnd("ada@work.test");
  EventSystem::Select(nullptr);
  EXPECT_EQ(tell(field.Text()), "ada@work.test") << "also after Enter";
}

TEST_F(Admission, ThePartnerAdmitsOrSaysWhyNot) {
  auto& access = world.Add<ZevQuarrowAccessRequest>();
  access.Email = "a+b@home.test ";
  const int &admitted = Counted(access.OnSuccess), &early = Counted(access.OnErrorStart),
            &refused = Counted(access.OnErrorIvite);
  // Each call returns running totals. The second GetAccess comes while the first is under way and
  // must not raise an event of its own.
  const auto ask = [&](HttpResponse response) {
    web.Answer("GET /is-eligible", response);
    access.GetAccess();
    access.GetAccess();
    world.Frames(3);
    return std::array{admitted, early, refused};
  };
  EXPECT_THAT(ask({400, R"({"message": "Event doesn't start yet"})"}), ElementsAre(0, 1, 0));
  EXPECT_THAT(ask(403), ElementsAre(0, 1, 1));
  EXPECT_THAT(ask(503), ElementsAre(0, 1, 1)) << "that says nothing about him";
  EXPECT_THAT(ask(HttpResponse::HangUp()), ElementsAre(0, 1, 1));

  access.GetAccess();
  // A request cut short in this way must not keep the next one from starting once the object is on
  // again.
  access.Owner().SetActive(false);  // its window closes meanwhile
  access.Owner().SetActive(true);
  EXPECT_THAT(ask("yes"), ElementsAre(1, 1, 1));
  // The trailing space is cut off, and the plus survives because it is percent-encoded; a bare one
  // in a query can be read as a space.
  EXPECT_EQ(web.Requests()[0].Query().Get("email"), "a+b@home.test");
  EXPECT_EQ(web.Requests()[0].headers.Get("Authorization"), "");
}

}  // namespace
}  // namespace zevrin::games::quests
