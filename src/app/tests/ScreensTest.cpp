/*
 * Opens the program's screens by presses, keys and direct calls, and measures where panels,
 * controls and texts lie in the window. ScreensTest runs its cases at each window size listed
 * where it is instantiated: ComeTo leads into a space, Take opens a screen and demands that no
 * other is open, and Look measures its panels in each language. KeysTest enters by a link and
 * tries the keys, the chat and the mouse. The selected language is shared by the whole program and
 * stays until another is selected.
 */
#include "app/Screens.h"

#include <cstdlib>
#include <ranges>

#include "app/PlayerAvatar.h"
#include "app/tests/ProgramTest.h"
#include "engine/animation/Animator.h"
#include "engine/input/InputAsset.h"
#include "engine/media/Microphone.h"
#include "engine/media/VideoDevices.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Files.h"
#include "engine/platform/Locales.h"
#include "engine/scene/PersonsAct.h"
#include "engine/text/Format.h"
#include "engine/ui/AreasOnScreen.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Dropdown.h"
#include "engine/ui/PanelFitter.h"
#include "engine/ui/Slider.h"
#include "engine/view/View.h"
#include "local/backend/City.h"
#include "map/ZevMapManager.h"
#include "player/interaction/InteractiveObject.h"
#include "rooms/MeetupRightsCheck.h"
#include "rooms/QuellinRoomControlUI.h"
#include "rooms/ZevChatGui.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

using engine::Key, engine::Rect, engine::SceneObject, engine::Scenes, engine::Screen;
using engine::Vector2;

// The name of a screen's object and what opens it. The call only has to set the opening off, since
// Take waits until the screen is seen.
struct Opening {
  std::string screen;
  std::function<void()> open;
};

/// A member, alone, before a window of some size. With SCREEN_PICTURES=FOLDER, a picture of each
/// screen is left there.
struct ScreensTest : ProgramTest, testing::WithParamInterface<std::pair<int, int>> {
  void SetUp() override {
    engine::CommandLine::Set({"test", "--alone"});
    Start([] { Screen::Set(GetParam().first, GetParam().second); });
  }
  void TearDown() override {
    // Asked at the end, so that whatever a case logs on its way counts against it.
    EXPECT_THAT(world.lines.Texts(engine::LogLevel::Error), testing::IsEmpty());
    EXPECT_THAT(world.lines.Texts(), testing::Each(testing::Not(testing::HasSubstr(".json: "))));
  }
  void ComeTo(const std::string& space) {
    // The name has to be set before the scene is opened, which leads him to that space.
    session::ZevConfig::defaultSceneName = space;
    AskForAccount();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    NextToast();
    ASSERT_TRUE(Until([] { return IsSeen("OpenMenu") && !IsSeen("LoadingSheet"); }));
    world.Frames(2);
  }

  // The open screens by the names of their objects, to be compared as a whole: an empty list means
  // that he is back in the world.
  static std::vector<std::string> Open() {
    std::vector<std::string> names;
    for (const OpenScreen* screen : OpenScreen::All()) names.push_back(screen->Owner().name);
    return names;
  }
  Opening ByMenu(const std::string& screen, const std::string& entry) {
    return {screen, [this, entry] { Press(entry); }};
  }
  /// As the world or the backend opens it, whatever the person is doing.
  static Opening ByItself(const std::string& screen) {
    // Goes past the buttons, so it works even where another screen covers them.
    return {screen, [screen] { Find(screen)->SetActive(true); }};
  }
  void Take(const Opening& way) {
    way.open();
    ASSERT_TRUE(Until([&] { return IsSeen(way.screen); })) << way.screen;
    world.Frames();
    // Whatever was open before must have made way. This is what checks that one screen is open at
    // a time.
    ASSERT_THAT(Open(), testing::ElementsAre(way.screen));
    ExpectWithinWindow(*Scenes::FindObject(way.screen)->GetDownwards<engine::PanelFitter>());
  }

  // The area in pixels of the window, in which parts of differently scaled canvases can be
  // compared.
  static Rect Pixels(const engine::Component& part) {
    return engine::AreaOnScreen(part.Owner().Need<engine::RectTransform>());
  }
  /// On a phone, whose window is the narrow one.
  static void ExpectFitForThumb(const engine::Selectable& control) {
    constexpr float kThumb = 44, kSlack = 0.5f;
    // 420 is the width of the phone among the sizes at the end of the suite; change both together,
    // or nothing is measured here.
    if (Screen::Width() != 420 || dynamic_cast<const engine::Scrollbar*>(&control)) return;
    const Vector2 size = Pixels(control).Size();
    if (!control.interactable || size.x == 0) return;
    // The shorter side decides: 60 by 40 is too small, 50 by 43.6 still passes because of the
    // slack. What is switched off or has no width is left out above.
    EXPECT_GE(std::min(size.x, size.y), kThumb - kSlack) << control.Owner().name << " is too small";
  }
  static void ExpectWithinWindow(const engine::PanelFitter& panel) {
    const Rect area = Pixels(panel);
    EXPECT_TRUE(area.x >= 0 && area.y >= 0 && area.Max().x <= Screen::Width() &&
                area.Max().y <= Screen::Height())
        << panel.Owner().name << " lies outside the window";
    for (const auto* control : panel.Owner().GetAllDownwards<engine::Selectable>()) {
      ExpectFitForThumb(*control);
      const auto* view = control->Owner().GetUpwards<engine::ScrollView>();
      // In a view that scrolls sideways, controls may well lie beyond the edge. For the others
      // only left and right are compared, as a list may reach beyond its panel above and below.
      if (view && view->horizontal) continue;
      EXPECT_TRUE(Pixels(*control).x >= area.x && Pixels(*control).Max().x <= area.Max().x)
          << control->Owner().name << " lies beside its panel";
    }
  }
  static void ExpectReadable(const engine::Label& label) {
    constexpr float kSmallest = 13, kSlack = 3;
    if (label.text.empty() || label.Owner().GetUpwards<engine::InputField>()) return;
    const Vector2 room = label.GetRect().Size(), text = label.Layout().size;
    // The size as it appears: the font's size times the pixels for each unit of the label's own
    // height. A font of 20 in a label 30 units high and shown 20 pixels high comes to 13.3 and
    // passes, one of 18 comes to 12 and fails.
    EXPECT_GE(label.fontSize * Pixels(label).height / room.y, kSmallest - 0.01f) << label.text;
    EXPECT_TRUE(text.x <= room.x + kSlack && text.y <= room.y + kSlack)
        << '"' << label.text << "\" doesn't fit into " << label.Owner().name;
  }
  /// Those who look at them speak two of the languages.
  void TakePicture(const std::string& name, const std::string& language) {
    const char* folder = std::getenv("SCREEN_PICTURES");
    // Without the variable the method ends here, so a usual run doesn't spend the frames below.
    if (!folder || (language != "en" && language != "de")) return;
    Until([] { return false; }, 50);  // servers are asked again, too
    const std::string file =
        engine::Format("{0}/{1}-{2}-{3}.png", folder, name, Screen::Width(), language);
    engine::WriteFile(file, engine::WritePng(engine::View::TakePicture()));
  }
  /// The panels on an object and below it, in each language.
  void Look(const std::string& name, const std::string& state = "") {
    SCOPED_TRACE(name + state);
    // A condition that can't come true just lets this many frames pass; the result is dropped on
    // purpose.
    Until([] { return false; }, 15);
    const auto panels = Scenes::FindObject(name)->GetAllDownwards<engine::PanelFitter>();
    // Without a panel the loops below would measure nothing and the test would pass.
    EXPECT_FALSE(panels.empty());
    // Backwards, so that the first language is the one left selected for the steps that follow.
    for (const auto& locale : engine::Locales::All() | std::views::reverse) {
      engine::Locales::Select(locale);
      world.Frames();
      TakePicture(name + state, locale.code);
      for (const auto* panel : panels) {
        ExpectWithinWindow(*panel);
        for (auto* label : panel->Owner().GetAllDownwards<engine::Label>()) ExpectReadable(*label);
      }
    }
  }

  // Tries both ways of closing, then each change between two screens in both directions. For A, B
  // and C it goes A, B, A, C, A, then B, C, B, then C. The first Take of a round starts from the
  // world, as nothing is open by then.
  void OpenEachAfterEachOther(const std::vector<Opening>& ways) {
    // A fatal failure in Take or Look leaves only that method, so the loops have to ask for it
    // themselves.
    for (auto one = ways.begin(); one != ways.end() && !HasFatalFailure(); ++one) {
      SCOPED_TRACE(one->screen);
      Take(*one);
      Look(one->screen);
      Close(one->screen);
      ASSERT_THAT(Open(), testing::IsEmpty());
      Take(*one);
      for (auto other = one + 1; other != ways.end() && !HasFatalFailure(); ++other) {
        Take(*other);
        Take(*one);
      }
      Hit(Key::Escape);
      ASSERT_THAT(Open(), testing::IsEmpty());
    }
  }
};

TEST_P(ScreensTest, InASpaceOneIsOpenAtATimeWithinTheWindowUntilEscape) {
  ComeTo("Rooftop");
  Look("Chat");
  // Shown by hand, since nothing in this case cuts him off or takes his microphone away.
  for (const char* remark : {"CutOff", "MicrophoneMissing"}) Find(remark)->SetActive(true);
  Look("Remarks");
  const auto& hints = *Scenes::FindObject("Hints")->Get<engine::Image>();
  const auto& remark = *Scenes::FindObject("CutOff")->Get<engine::Image>();
  EXPECT_FALSE(Pixels(hints).Overlaps(Pixels(remark)));
  rooms::ZevChatGui::AddMessageFromOther("Ada", "Shall we meet at the fire, or by the bar?");
  for (const auto corner : {engine::Alignment::LowerLeft, engine::Alignment::UpperLeft}) {
    Find("Talk")->Get<engine::PanelFitter>()->alignment = corner;  // the upper one on a phone
    // The panel needs frames to move to its new corner before it is measured.
    world.Frames(2);
    EXPECT_FALSE(Pixels(*Find("Messages")->Get<engine::Image>()).Overlaps(Pixels(remark)));
  }
  for (const char* remark : {"CutOff", "MicrophoneMissing"}) Find(remark)->SetActive(false);
  const Opening booking{"Booking", [this] {
                          // While he is held, he can use nothing of the space.
                          if (OpenScreen::IsPlayerHeld()) Hit(Key::Escape);
                          // Lives until the end of the lambda, so both calls below fall within it.
                          const engine::PersonsAct use;
                          Find("Booking")->SetActive(true);
                          Find("Booking")->Send("SendRequest");
                        }};
  // Leads through the form for meetups. Take then finds the planner alone, which shows that the
  // form has closed behind it.
  const Opening planner{"PlannerSheet", [this] {
                          Press("GoToMeetup");
                          Press("MeetupPlan");
                        }};
  const Opening people{"PeopleList", [this] {
                         Find("PeopleMenu")->SetActive(true);  // as for an administrator
                         Press("PeopleButton");
                       }};
  // Fourteen ways make 14 * 13 / 2 = 91 pairs, and each pair is gone through in both directions.
  OpenEachAfterEachOther({ByMenu("Menu", "OpenMenu"), ByMenu("SpacesSheet", "ChooseSpace"),
                          ByMenu("MeetupForm", "GoToMeetup"), ByMenu("Clothes", "ChangeClothes"),
                          ByMenu("Wallet", "OpenWallet"), ByMenu("Assistant", "AskAssistant"),
                          ByMenu("Devices", "ChooseDevices"), ByMenu("Account", "OpenAccount"),
                          ByMenu("Builder", "BeginBuilding"), planner, people, booking,
                          ByItself("MeetupNews"), ByItself("Leaving")});
}

TEST_P(ScreensTest, WhatAModeratorIsOfferedCanBeRead) {
  // Screen and sound source are there before he enters, so that the entries pressed below have
  // something to offer.
  engine::VideoDevices::SetScreen(ASSETS "/pictures/Rooftop.jpg");
  engine::Microphone::AddStandIn("Monitor of the loudspeakers", {{0.5f}, 1, 48000});
  ComeTo("Rooftop");
  ASSERT_TRUE(Until([] { return !Room().empty(); }));
  Until([] { return false; }, 100);  // he hears of his rights
  // Set only after the wait, as rights that arrive later would replace these.
  rooms::MeetupRightsCheck::currRights = rooms::MeetupRights::ADMIN;
  for (const char* entry : {"ShowScreen", "ShowOnStage", "AddSound"}) {
    world.Seconds(1);
    Press(entry);
    Look("Menu", entry);
  }
  EXPECT_TRUE(IsSeen("EndSound") && IsSeen("ShowOnAllStages"));
  Find("PeopleMenu")->SetActive(true);
  Press("PeopleButton");
  // Switched off first, so that it can't hide again the parts that are shown by hand in the next
  // line.
  Find("PeopleMenu")->Need<rooms::QuellinRoomControlUI>().SetEnabled(false);
  for (const char* part : {"MuteAll", "UnmuteAll", "Person"}) Find(part)->SetActive(true);
  Look("PeopleList");
}

TEST_P(ScreensTest, TheWalletsPagesCanBeRead) {
  ComeTo("Wardrobe");
  // Puts a paid order straight into the backend before the wallet is opened, so that its page has
  // a row to show. It belongs to the first of the people, who is the member of this test.
  local->GetBackend().Change([](local::BackendData& data) {
    data.orders.push_back({.id = 1,
                           .user_id = data.people[0].profile.user_id,
                           .plots = {local::City::PlotsOf(local::City::Districts()[0])[0].id},
                           .amount = 900,
                           .paid = 1});
  });
  Take(ByMenu("Wallet", "OpenWallet"));
  for (const std::string page :
       {"TopUp", "Withdrawal", "Orders", "Stacking", "Batteries", "Profile"}) {
    // "TopUp" presses "TopUpTab" and gives the picture "WalletTopUp".
    Press(page + "Tab");
    Look("Wallet", page);
  }
  // The loop has ended on the profile, and the order is opened from its own page.
  Press("OrdersTab");
  ASSERT_TRUE(Until([] { return IsSeen("Order"); }));
  Press("Order");
  Look("Wallet", "Order");
}

TEST_P(ScreensTest, SoItIsOnTheMarket) {
  ComeTo("Market");
  // Gives a way to open something by using a thing of the space, without walking up to it. The
  // inner lambda keeps the bare pointer, so the name has to be a literal or live as long.
  const auto use = [this](const char* thing) {
    return [this, thing] {
      if (IsSeen("Wallet")) Hit(Key::Escape);  // while that is open, he can use nothing
      Scenes::FindObject(thing)->GetDownwards<player::interaction::InteractiveObject>()->Interact();
    };
  };
  ASSERT_TRUE(Until([] { return IsSeen("Rooftop card"); }));
  Until([] { return false; }, 100);
  rooms::ZevChatGui::AddMessageFromOther("Ada", "Shall we meet at the fire, or by the bar?");
  Find("CutOff")->SetActive(true);
  Take({"Shop", use("Stall")});
  world.Frames(2);
  for (const char* name : {"Messages", "CutOff"}) {
    const auto& part = *Find(name);
    // Either is enough: the group has faded out, or the part lies beside the shop's panel.
    EXPECT_TRUE(part.GetUpwards<engine::CanvasGroup>()->alpha == 0 ||
                !Pixels(*part.Get<engine::Image>())
                     .Overlaps(Pixels(*Find("Shop")->GetDownwards<engine::PanelFitter>())))
        << name << " lies on it, since the shop belongs to a space";
  }
  Find("CutOff")->SetActive(false);
  Close("Shop");
  OpenEachAfterEachOther(
      {{"Shop", use("Stall")}, {"Offer", use("Rooftop card")}, ByMenu("Wallet", "OpenWallet")});

  Take({"Shop", use("Stall")});
  // Take returns once the shop is seen, which doesn't mean that it is filled. So the figure is
  // awaited before anything is bought.
  ASSERT_TRUE(Until([] { return Find("Most")->Need<engine::Label>().text == "30"; }));
  Press("BuyBoxes");
  // Serves twice: as the condition, null until the row has a button, and then to fetch that
  // button.
  const auto box = [] { return Find("Closed row")->GetDownwards<engine::Button>(); };
  ASSERT_TRUE(Until(box));
  Press(box()->GetTransform());
  Look("Shop", "Box");
  Press("Open");
  ASSERT_TRUE(Until([] { return IsSeen("Prize"); }));
  Look("Shop", "Prize");
}

TEST_P(ScreensTest, SoItIsOnTheMapWhichEscapeThenCloses) {
  ComeTo("Wardrobe");
  Press("Map");
  // Both kinds of marks are awaited, as the map is seen before what lies on it.
  ASSERT_TRUE(Until([] { return IsSeen("POI_2") && IsSeen("[PORTAL] Track"); }));
  Look("Screen");
  // Sends the message of a click to the mark itself, so it works even while another card lies over
  // it.
  const Opening place{"PlaceCard", [] { Scenes::FindObject("POI_2")->Send("OnPOIClick"); }};
  const Opening batteries{"Batteries", [this] {
                            map::ZevMapManager::instance()->ShowPOIDescription({.id = 24});
                            // Until they are there the panel's "x" moves.
                            EXPECT_TRUE(Until([] { return IsSeen("IdleBattery"); }));
                          }};
  OpenEachAfterEachOther({place, batteries, ByItself("OfferCard"), ByItself("Chooser")});
  // The round above has ended with no screen open, so this Escape goes to the map itself and leads
  // back to the space.
  Hit(Key::Escape);
  EXPECT_TRUE(Until([] { return Scenes::Active().Name() == "Wardrobe"; }));
}

/// What is told in passing leaves in sight what one reads, in any language.
TEST_P(ScreensTest, NoToastHidesTheHeadOfAScreen) {
  ComeTo("Wardrobe");
  // A reference to the living list, so back() below gives the newest toast.
  const auto& notices = Scenes::FindObject("NoticeList")->GetTransform().Children();
  // Shows each text for toasts over the given screen, in each language, and measures it against
  // the named parts.
  const auto expectBeside = [&](const SceneObject& screen, const std::vector<const char*>& parts) {
    for (const auto& [key, translations] :
         engine::Assets::Load<engine::StringTable>("texts/Toasts")->texts) {
      std::string reason;  // a backend's, as long as it can be
      while (key.ends_with("because") && reason.size() < 300) reason += "Write to us. ";
      session::ShowToast(ui::NotificationType::Failed, key.c_str(), 2, reason);
      auto& toast = notices.back()->Owner();
      for (const auto& locale : engine::Locales::All()) {
        SCOPED_TRACE(screen.name + ' ' + key + ' ' + locale.code);
        engine::Locales::Select(locale);
        // A tiny step of time lays the text out in the new language while the toast hardly gets
        // older, so it outlasts the languages.
        world.Frames(1, 0.001);
        ExpectReadable(*toast.GetDownwards<engine::Label>());
        // Heights count from the lower edge, so a negative one lies below the window.
        EXPECT_GE(Pixels(*toast.Get<engine::Image>()).y, 0) << "it ends below the window";
        if (!reason.empty()) continue;  // that takes more lines than there are above it
        for (const char* part : parts) {
          const auto& seen = FindBelow(screen, part)->Need<engine::Graphic>();
          EXPECT_FALSE(Pixels(*toast.Get<engine::Image>()).Overlaps(Pixels(seen))) << part;
        }
      }
      // Gone at once, or the next toast would have to share the place with it and be measured
      // elsewhere.
      engine::DestroyNow(&toast);
    }
  };
  expectBeside(*Scenes::FindObject("Chat"), {"KeyLine"});
  for (const auto& way : {ByMenu("Wallet", "OpenWallet"), ByMenu("Clothes", "ChangeClothes"),
                          ByMenu("Menu", "OpenMenu")}) {
    // Opening one screen closes the one before, so none has to be closed in between.
    Take(way);
    expectBeside(*Scenes::FindObject(way.screen), {"Title", "Close"});
  }
  Press("Map");
  ASSERT_TRUE(Until([] { return IsSeen("Cart") && !IsSeen("LoadingSheet"); }));
  expectBeside(*Scenes::FindObject("Screen"), {"Title", "Close", "Cart"});
}

/// Beside these one can go on reading what others write.
TEST_P(ScreensTest, NoPanelHidesTheChat) {
  ComeTo("Rooftop");
  // Lines enough to give the messages some height; an empty list would hardly be in the way of
  // anything.
  for (int i = 0; i < 11; ++i) {
    rooms::ZevChatGui::AddMessageFromOther("Ada", "Shall we meet at the fire, or by the bar?");
  }
  for (const auto& way : {ByMenu("Clothes", "ChangeClothes"), ByMenu("Builder", "BeginBuilding"),
                          ByMenu("Assistant", "AskAssistant")}) {
    Take(way);
    world.Frames(2);
    TakePicture("ChatBeside" + way.screen, "en");
    const auto& panel = *Scenes::FindObject(way.screen)->GetDownwards<engine::PanelFitter>();
    EXPECT_FALSE(Pixels(panel).Overlaps(Pixels(Find("Messages")->GetTransform()))) << way.screen;
  }
}

TEST_P(ScreensTest, SigningInNeedsNoMouse) {
  // Types without choosing a field, so the right one has to have the focus by itself. The frames
  // before and after let the field take the focus and then the text, before Enter sends it.
  const auto write = [this](const std::string& text) {
    world.Frames();
    devices->keyboard.Type(text);
    world.Frames();
    Hit(Key::Enter);
  };
  engine::OpenScene("scenes/Welcome", engine::LoadMode::Additive);
  Look("SignIn");
  SayWho("NewPassword");
  Look("SignIn", "New");
  // Makes the account and enters with it. Only then is there somebody to sign in again by address
  // and password.
  ComeTo("Wardrobe");
  SignOut();
  ASSERT_TRUE(Until([] { return Scenes::Active().Name() == "Welcome"; }));
  write(kEmail);
  ASSERT_TRUE(Until([] { return IsSeen("Password"); }));
  Look("SignIn", "Again");
  write(kPassword);
  EXPECT_TRUE(Until([] { return IsSeen("OpenMenu"); }));
}

TEST_P(ScreensTest, AGuestsWayBackAndAWorldOutOfReachCanBeRead) {
  // Copied from its template and shown directly, so no server has to fail for it.
  auto& note = engine::Copy(*engine::Template("templates/Unreachable"));
  note.name = "Unreachable";
  note.SetActive(true);
  Look("SignIn", "Guest");
  Look("Unreachable");
}

INSTANTIATE_TEST_SUITE_P(At, ScreensTest,
                         testing::Values(std::pair{420, 720}, std::pair{720, 420},
                                         std::pair{1920, 1080}),
                         [](const auto& size) {
                           return engine::Format("{0}x{1}", size.param.first, size.param.second);
                         });

// Starts with a link that names a room, so the cases begin inside a space. The window keeps the
// size it has from the start.
struct KeysTest : ProgramTest {
  void SetUp() override {
    engine::CommandLine::Set({"test", "--alone", "--link", "zevrin://room?Rooftop"});
    Start();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(Until([] { return IsSeen("Lounge") && !IsSeen("LoadingSheet"); }));
    world.Seconds(1);
  }
};

TEST_F(KeysTest, ThoseOfTheWorldWaitWhileAScreenIsOpen) {
  for (const char* entry : {"ChooseDevices", "AskAssistant"}) {
    Press(entry);
    world.Frames(2);
    // Both keys open something in the world, as the lines after the loop show. Without those lines
    // this would pass with dead keys, too.
    Hit(Key::B);
    Hit(Key::Enter);
    EXPECT_FALSE(IsSeen("Builder") || IsSeen("Line")) << entry;
    Hit(Key::Escape);
  }
  Hit(Key::Enter);
  ASSERT_TRUE(IsSeen("Line"));
  // One Escape closes the line and is used up by that; it must not go on to open the sheet for
  // leaving.
  Hit(Key::Escape);
  EXPECT_FALSE(IsSeen("Line") || IsSeen("Leaving"));
  Hit(Key::B);
  EXPECT_TRUE(IsSeen("Builder"));
}

TEST_F(KeysTest, NoLineOfTheChatLiesOnWhatCanBeUsed) {
  PlayerAvatar::Current->Avatar()->GetTransform().SetPosition({-2.2f, 0, 4.8f});
  ASSERT_TRUE(Until([] { return IsSeen("Offer"); }));
  for (int i = 0; i < 4; ++i) {
    rooms::ZevChatGui::AddMessageFromOther("Ada", "Shall we meet at the fire, or by the bar?");
  }
  const auto areaOf = [](const char* name) {
    return engine::AreaOnScreen(*Scenes::FindObject(name)->Get<engine::RectTransform>());
  };
  for (const auto& [width, height] : {std::pair{1280, 720}, {960, 540}, {700, 700}, {540, 900}}) {
    Screen::Set(width, height);
    world.Frames(3);
    // So that the messages can't get out of the way by shrinking to nothing.
    EXPECT_GT(areaOf("Messages").height, 60);
    EXPECT_FALSE(areaOf("Messages").Overlaps(areaOf("Offer"))) << width;
  }
}

TEST_F(KeysTest, ALineOfTheChatLetsTheAvatarWave) {
  Hit(Key::Enter);
  devices->keyboard.Type("/emote 1");
  Hit(Key::Enter);
  const auto& body = *PlayerAvatar::Current->Avatar()->Owner().GetDownwards<engine::Animator>();
  EXPECT_TRUE(world.Until([&] { return body.CurrentClip() == "Wave"; }, 1));
  Hit(Key::Enter);
  devices->keyboard.Type("Hello");
  Hit(Key::Enter);
  // The command made him wave and left no message, so "Hello" is the only one.
  EXPECT_EQ(rooms::ZevChatGui::messages.size(), 1) << "the next line is one of its own";
}

TEST_F(KeysTest, TheMouseTurnsHimAsFastAsHeLikes) {
  const auto& look =
      *engine::Assets::Load<engine::InputAsset>("input/ZevrinInputAsset")->FindAction("Look", true);
  // What ten units of the mouse come to: twice the chosen speed, so 1 at a speed of 0.5 and 2 at
  // 1.
  const auto turn = [&] {
    devices->mouse.MoveBy({10, 0});
    world.Frames();
    return look.Read<Vector2>().x;
  };
  EXPECT_NEAR(turn(), 1, 1e-4);
  Press("ChooseDevices");
  Scenes::FindObject("MouseSpeed")->Get<engine::Slider>()->SetValue(1);
  // Closed before measuring, as the input of the world waits while a screen is open.
  Close("Devices");
  world.Frames();
  EXPECT_NEAR(turn(), 2, 1e-4);

  auto& mouse = *Scenes::FindObject("Player")->GetTransform().Find("Mouse");
  // Changes the speed for now without keeping it. LoadString then brings back the one chosen with
  // the slider.
  mouse.Owner().Send("SwitchSense", {0.5});
  EXPECT_NEAR(turn(), 1, 1e-4);
  mouse.Owner().Send("LoadString");
  EXPECT_NEAR(turn(), 2, 1e-4) << "as at the next start";
}

TEST_F(KeysTest, SoundIsChosenInWords) {
  Press("ChooseDevices");
  world.Frames(2);
  const auto& use = *Scenes::FindObject("ChooseScenario")->Get<engine::Dropdown>();
  EXPECT_THAT(use.options, testing::ElementsAre("Usual", "Game", "Chat", "Singing", "Meeting"));
  // The place in the list, not the word, is what stays when the language changes. The caption has
  // to show the new word for the same place.
  const int chosen = use.Value();
  engine::Locales::Select(engine::Locales::All()[1]);
  world.Frames(2);
  EXPECT_THAT(use.options,
              testing::ElementsAre("Üblich", "Spiel", "Gespräch", "Singen", "Besprechung"));
  EXPECT_EQ(use.caption->text, use.options[static_cast<std::size_t>(chosen)]);
}

TEST_F(KeysTest, TheirLineStepsBackAfterSomeStepsAndTheMenuBringsItBack) {
  // A reference, so each check reads the present value.
  const float& alpha = Scenes::FindObject("Hints")->Get<engine::CanvasGroup>()->alpha;
  EXPECT_EQ(alpha, 1);
  Hit(Key::D, 2);  // a railing may be near
  Hit(Key::A, 2);
  world.Seconds(1);
  EXPECT_EQ(alpha, 0);
  // Changed while the line is hidden: it has to come back in the new language, not as it was when
  // it went.
  engine::Locales::Select(engine::Locales::All()[1]);
  Press("ShowKeys");
  world.Seconds(1);
  EXPECT_EQ(alpha, 1);
  EXPECT_THAT(Scenes::FindObject("KeyLine")->Get<engine::Label>()->text,
              testing::AllOf(testing::HasSubstr("Gehen"), testing::HasSubstr("Bauen")));
}

TEST_F(KeysTest, NothingLiesOnTheirLineOnALaptopWhoseScreenWasTouched) {
  // A single touch that has ended again, on a device that goes on with keys.
  devices->touchscreen.Begin(1, {640, 300});
  world.Frames();
  devices->touchscreen.End(1, {640, 300});
  world.Frames(3);
  // Clock, key line and chat are all brought up by hand, so that they are there together when they
  // are measured.
  Find("MeetupTime")->SetActive(true);
  Press("ShowKeys");
  Find("Lines")->Get<engine::Label>()->text = "Ann: Hello!";
  world.Seconds(1);
  const auto area = [](const char* name) {
    return engine::AreaOnScreen(*Scenes::FindObject(name)->Get<engine::RectTransform>());
  };
  for (const char* other : {"MeetupClock", "Messages"}) {
    EXPECT_FALSE(area(other).Overlaps(area("Hints"))) << other;
  }
}

}  // namespace
}  // namespace zevrin::app
