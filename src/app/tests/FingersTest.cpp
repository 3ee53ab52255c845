/*
 * Plays the program with fingers on a simulated touchscreen and checks where its controls lie and
 * what they do. The base fixture starts it as on Android, signs an account in and waits for the
 * lounge, so a test begins inside the running program. Gestures and object rectangles are both in
 * pixels and can be compared directly; At turns shares of the screen into them. Tests that change
 * the screen's size let three frames pass before they measure.
 */
#include "app/PlayerAvatar.h"
#include "app/PlayerControls.h"
#include "app/Screens.h"
#include "app/tests/ProgramTest.h"
#include "engine/input/TextInput.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Locales.h"
#include "engine/platform/PixelDensity.h"
#include "engine/scene/FindInScenes.h"
#include "engine/text/Format.h"
#include "engine/ui/Camera.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/ClipArea.h"
#include "engine/ui/PanelFitter.h"
#include "engine/ui/Picking.h"
#include "map/DistrictBehaviour.h"
#include "map/ZevMapManager.h"
#include "player/AbstractPawn.h"
#include "player/building/PlaceableObject.h"
#include "rooms/MeetupLink.h"
#include "rooms/ZevChatGui.h"
#include "rooms/presentations/PresenterUI.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

using engine::Scenes, engine::Vector2, engine::Vector3;

/// Somebody with a phone: all that he has is its screen, and the keyboard that it shows.
struct OnPhoneTest : ProgramTest {
  // SetUp asks for this through a virtual call, so a derived fixture can begin with another size.
  // GoogleTest calls SetUp after the whole fixture has been constructed, so the override counts.
  virtual std::pair<int, int> Size() const { return {1080, 2340}; }

  void SetUp() override {
    engine::CommandLine::Set({"test", "--alone", "--platform", "Android"});
    Start([this] {
      engine::Screen::Set(Size().first, Size().second);
      session::ZevConfig::defaultSceneName = "Rooftop";
    });
    EXPECT_FALSE(engine::TextInput::Place()) << "he may be signed in by himself";
    AskForAccount();
    // The visit is loaded beside the scenes that are already open. If the lounge doesn't come, the
    // fatal failure ends SetUp, and GoogleTest then leaves out the body of the test.
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    ASSERT_TRUE(Until([] { return IsSeen("Lounge") && !IsSeen("LoadingSheet"); }));
    world.Frames(2);
  }

  /// No finger comes up just where it went down.
  void Tap(Vector2 place) override {
    // The finger comes up 1.2 percent of the shorter side further right, about 13 pixels at 1080
    // by 2340 and 5 at 420 by 900, so a control that takes such a slip for a drag misses the tap.
    // The frame in between shows the program the finger while it is down.
    devices->touchscreen.Begin(1, place);
    world.Frames();
    devices->touchscreen.End(1, place + Vector2{0.012f * std::min(At(1, 1).x, At(1, 1).y), 0});
    world.Frames(2);
  }
  /// In shares of the screen.
  static Vector2 At(float x, float y) {
    return {x * static_cast<float>(engine::Screen::Width()),
            y * static_cast<float>(engine::Screen::Height())};
  }
  void Drag(Vector2 from, Vector2 to, double seconds) {
    devices->touchscreen.Begin(1, from);
    world.Frames();
    devices->touchscreen.Move(1, to);
    world.Seconds(seconds);
    devices->touchscreen.End(1, to);
    world.Frames(2);
  }
  /// Two fingers, in shares of the screen's width.
  void Spread(Vector2 middle, float from, float to) {
    // The middle is in pixels; from and to are the distance between the fingers, so 0.2 to 0.6 of
    // 1080 pixels means from 216 to 648 apart. With from above to the loop wouldn't run. The
    // fingers are lifted at exactly the last distance, which the added float steps may miss.
    auto& screen = devices->touchscreen;
    const auto side = [&](float width) { return Vector2{At(width / 2, 0).x, 0}; };
    screen.Begin(1, middle - side(from));
    screen.Begin(2, middle + side(from));
    for (float width = from; width <= to; width += 0.05f) {
      world.Frames();
      screen.Move(1, middle - side(width));
      screen.Move(2, middle + side(width));
    }
    world.Frames();
    screen.End(1, middle - side(to));
    screen.End(2, middle + side(to));
    world.Frames(2);
  }
  static engine::Transform& Body() { return PlayerAvatar::Current->Avatar()->GetTransform(); }
  // Corners 0 and 2 are taken as the lower left and the upper right one, which holds for objects
  // that aren't rotated. The y axis points up.
  static engine::Rect OnScreen(const engine::SceneObject& object) {
    const auto corners = object.Get<engine::RectTransform>()->WorldCorners();
    return {corners[0].x, corners[0].y, corners[2].x - corners[0].x, corners[2].y - corners[0].y};
  }
  static engine::Rect OnScreen(const std::string& name) {
    const auto* seen = Scenes::FindObject(name);
    return OnScreen(seen ? *seen : *Find(name));
  }
  static bool Covers(const std::string& one, const std::string& other) {
    return OnScreen(one).Overlaps(OnScreen(other));
  }
  // The keyboard is taken to cover the lower half, so the field's lower edge has to be at
  // mid-height or above. Then the field and its parents are climbed, and it has to lie within any
  // ClipArea found there from bottom to top, give or take a pixel. Sideways clipping isn't looked
  // at.
  static void ExpectInSight(const std::string& field) {
    const auto area = OnScreen(field);
    EXPECT_GE(area.y, At(0, 0.5f).y) << field << " is under the keyboard";
    for (const auto* at = &Scenes::FindObject(field)->GetTransform(); at; at = at->Parent()) {
      if (!at->Owner().Get<engine::ClipArea>()) continue;
      const auto shown = OnScreen(at->Owner());
      EXPECT_TRUE(shown.y - 1 <= area.y && area.Max().y <= shown.Max().y + 1)
          << field << " is cut off by " << at->Owner().name;
    }
  }
  // Looks at direct children that are active, and at their lower and upper edges alone. The child
  // named View is left out, so it may be taller than the panel.
  static void ExpectWhole(const engine::PanelFitter& panel) {
    const auto area = OnScreen(panel.Owner());
    for (const auto* part : panel.GetTransform().Children()) {
      if (!part->Owner().IsActive() || part->Owner().name == "View") continue;
      const auto place = OnScreen(part->Owner());
      EXPECT_TRUE(area.y - 1 <= place.y && place.Max().y <= area.Max().y + 1)
          << part->Owner().name << " sticks out of " << panel.Owner().name;
    }
  }
  static Vector3 Look() {
    return EulerAngles(Body().Owner().Get<player::AbstractPawn>()->LookRotation());
  }
};

struct FingersTest : OnPhoneTest, testing::WithParamInterface<std::pair<int, int>> {
  std::pair<int, int> Size() const override { return GetParam(); }
};

TEST_F(OnPhoneTest, TheKeyboardStaysAwayUntilHeTapsTheFieldAgain) {
  constexpr std::pair<int, int> kSizes[] = {{720, 1280},  {720, 1600},  {750, 1334},  {828, 1792},
                                            {1080, 1920}, {1080, 2340}, {1080, 2400}, {1125, 2436},
                                            {1170, 2532}, {1179, 2556}, {1290, 2796}, {1440, 3120},
                                            {1536, 2048}};
  int asked = 0;
  const int listener = engine::TextInput::Changed().Add([&] { ++asked; });
  for (const auto& [width, height] : kSizes) {
    for (const bool isTurned : {false, true}) {
      SCOPED_TRACE(engine::Format("{0}x{1} {2}", width, height, isTurned));
      engine::Screen::Set(isTurned ? height : width, isTurned ? width : height);
      world.Frames(3);
      Press("WritingToOthers");
      world.Frames(3);
      ASSERT_TRUE(engine::TextInput::IsKeyboardWanted());
      // The count starts anew here, because opening the field and putting the keyboard away may
      // raise Changed themselves. Ten idle frames after that must not raise it once.
      engine::TextInput::PutKeyboardAway();
      asked = 0;
      world.Frames(10);
      EXPECT_EQ(asked, 0);
      // This letter comes from a keyboard that isn't on the screen, so writing with it must not
      // call the other one back.
      devices->keyboard.Type("a");
      world.Frames(3);
      EXPECT_FALSE(engine::TextInput::IsKeyboardWanted()) << "he has another one";
      Press("Line");
      EXPECT_TRUE(engine::TextInput::IsKeyboardWanted());
      Hit(engine::Key::Escape);
      while (OpenScreen::IsAnyOpen()) Hit(engine::Key::Escape);
    }
  }
  engine::TextInput::Changed().Remove(listener);
}

TEST_F(OnPhoneTest, AStickIsAsLargeInTheHandOnATabletAsOnAPhone) {
  struct {
    // pixelsPerInch is the density with which the test computes the size in the hand; told is what
    // the program hears. In two rows they differ, and the stick has to come out right there too.
    int width, height;
    float pixelsPerInch, told;
  } constexpr kScreens[] = {{1080, 2400, 409, 409}, {1170, 2532, 460, 460}, {1536, 2048, 264, 264},
                            {1536, 2048, 264, 96},  {1600, 2560, 299, 0},   {2048, 2732, 264, 264}};
  for (const auto& screen : kScreens) {
    SCOPED_TRACE(engine::Format("{0}x{1} {2}", screen.width, screen.height, screen.told));
    engine::PixelDensity::Set(screen.told);
    for (const bool isTurned : {false, true}) {
      engine::Screen::Set(isTurned ? screen.height : screen.width,
                          isTurned ? screen.width : screen.height);
      world.Frames(3);
      const auto& ring = *Find("Walking")->GetTransform().Find("Ring");
      // Pixels divided by pixels per inch are inches, and 2.54 makes centimetres of them. From 1.9
      // to 2.6 centimetres pass, which is a ring of about 306 to 419 pixels at 409 per inch, but
      // of 197 to 270 at 264.
      const float centimetres = OnScreen(ring.Owner()).width / screen.pixelsPerInch * 2.54f;
      EXPECT_NEAR(centimetres, 2.25, 0.35);
    }
  }
}

/// As short phones are as wide as others, the stick reaches up to there.
TEST_F(OnPhoneTest, WhatHeIsOfferedLeavesTheStickFree) {
  // The component is switched off first and the object shown by hand, so that the test alone
  // decides whether the offer is there.
  Find("Using")->Get<InteractionPrompt>()->SetEnabled(false);
  Find("Offer")->SetActive(true);
  constexpr std::pair<int, int> kSizes[] = {{360, 640}, {375, 667}, {750, 1334}, {1080, 1920}};
  for (const auto& [width, height] : kSizes) {
    for (const bool isTurned : {false, true}) {
      SCOPED_TRACE(engine::Format("{0}x{1} {2}", width, height, isTurned));
      engine::Screen::Set(isTurned ? height : width, isTurned ? width : height);
      world.Frames(3);
      const auto offer = OnScreen("Offer");
      EXPECT_FALSE(offer.Overlaps(OnScreen(Find("Walking")->GetTransform().Find("Ring")->Owner())));
      EXPECT_TRUE(offer.x >= 0 && offer.Max().x <= At(1, 1).x) << "it sticks out";
    }
  }
}

TEST_P(FingersTest, WalkLookWriteAndBuild) {
  EXPECT_FALSE(IsSeen("KeyLine")) << "keys mean nothing to him";
  const Vector3 start = Body().Position();
  // The finger goes down and is pushed before a frame passes, so the program meets both at once,
  // and the frames after that last a tenth of a second each. A stick that took the pushed place
  // for its middle wouldn't move him.
  devices->touchscreen.Begin(1, At(0.15f, 0.2f));
  devices->touchscreen.Move(1, At(0.15f, 0.4f));
  world.Frames(4, 0.1);
  devices->touchscreen.End(1, At(0.15f, 0.4f));
  world.Frames(2);
  EXPECT_GT(Distance(Body().Position(), start), 0.5)
      << "the stick is there at once, and a push counts that falls into one long frame";
  const float yaw = Look().y;
  Drag(At(0.4f, 0.7f), At(0.6f, 0.7f), 0.3);
  EXPECT_GT(std::abs(Look().y - yaw), 5) << "wherever he drags the picture";

  // After the tap on the picture no field may hold the keyboard. The second press has to bring it,
  // and the place reported for it must begin at the line's own lower left corner, to within a
  // pixel.
  Press("WritingToOthers");
  ASSERT_TRUE(IsSeen("Line"));
  Tap(At(0.5f, 0.6f));
  EXPECT_FALSE(engine::TextInput::Place()) << "he looks first";
  Press("WritingToOthers");
  world.Frames(2);
  ASSERT_TRUE(engine::TextInput::Place()) << "the keyboard comes";
  EXPECT_LT(Distance(engine::TextInput::Place()->Min(), OnScreen("Line").Min()), 1);
  EXPECT_GT(OnScreen("Line").y, At(0, 0.5f).y) << "the keyboard lies over the lower half";
  devices->keyboard.Type("Hello");
  world.Frames(2);
  EXPECT_EQ(TextIn("Line"), "Hello") << "though the button was a key of another keyboard";
  Hit(engine::Key::Enter);
  EXPECT_THAT(rooms::ZevChatGui::messages, testing::Contains("ada: Hello"));
  EXPECT_FALSE(engine::TextInput::Place());

  Press("WritingToOthers");
  ASSERT_TRUE(IsSeen("Line"));
  Tap(At(0.5f, 0.6f));
  EXPECT_FALSE(IsSeen("Line")) << "he has nothing to say";
  Press("BeginBuilding");
  world.Frames(2);
  Press("WritingToOthers");
  EXPECT_TRUE(IsSeen("Line")) << "though he was building";

  // Presses the first thing on offer and returns whatever PlaceableObject the scenes then hold.
  // That is the new one if none was left before, so the test checks for leftovers in between. The
  // Ref turns false once its object is gone.
  const auto take = [this] {
    Press(*Scenes::FindObject("Things")->GetTransform().Children().front());
    world.Frames(2);
    return engine::Ref(engine::FindInScenes<player::building::PlaceableObject>());
  };
  Press("BeginBuilding");
  world.Frames(2);
  ASSERT_TRUE(take());
  Press("ChooseNext");
  world.Frames(2);
  EXPECT_FALSE(engine::FindInScenes<player::building::PlaceableObject>()) << "he wants another";
  ASSERT_TRUE(take());
  Press("TakeAway");
  world.Frames(2);
  EXPECT_FALSE(engine::FindInScenes<player::building::PlaceableObject>());
  Press("ChooseNext");
  world.Frames(2);
  const engine::Ref crate = take();
  ASSERT_TRUE(crate);
  // A turn pulls the picture down by a tenth of the height, 234 pixels at 2340, until the tilt
  // reaches 25 degrees and the crate has room. The limit of 60 lets a view that doesn't follow
  // fail the checks below instead of hanging the test.
  for (int i = 0; i < 60 && (Look().x < 25 || !crate->CanBePlaced()); ++i) {
    Drag(At(0.6f, 0.35f), At(0.6f, 0.25f), 0.05);
  }
  Press("PutDown");
  world.Frames(3);
  EXPECT_NEAR(crate->GetTransform().Position().y, 0.3, 0.02);
  const float size = crate->GetTransform().LocalScale().x;
  Press("Larger");
  EXPECT_GT(crate->GetTransform().LocalScale().x, size);
  Press("TakeAway");
  world.Frames(2);
  EXPECT_FALSE(crate);
}

TEST_P(FingersTest, TheFieldThatHeWritesInIsInSight) {
  // A row is the way to one field: its names are pressed from left to right, and the last is the
  // field itself.
  const std::vector<std::vector<std::string>> ways{
      {"OpenAccount", "ChangeName", "NewName"},
      {"GoToMeetup", "MeetupPassword"},
      {"GoToMeetup", "MeetupPlan", "PlannerLink"},
      {"AskAssistant", "Sentence"},
      {"OpenWallet", "TopUpTab", "TopUpAmount"},
      {"OpenWallet", "WithdrawalTab", "WithdrawalAmount"},
      {"OpenWallet", "ProfileTab", "SetUp", "FirstCode"},
  };
  const auto [width, height] = GetParam();
  for (const bool isTurned : {false, true}) {
    SCOPED_TRACE(isTurned ? "lengthwise" : "upright");
    engine::Screen::Set(isTurned ? height : width, isTurned ? width : height);
    world.Frames(3);
    for (const auto& way : ways) {
      const auto canWrite = [&] {
        const auto* field = Scenes::FindObject(way.back());
        return field && field->Get<engine::InputField>()->IsInteractable();
      };
      // Steps are skipped once the field shows, but the field itself is pressed in any case, as
      // that press begins the writing. It also has to take input by then, and not just be seen.
      for (const auto& step : way) {
        if (step != way.back() && IsSeen(way.back())) continue;  // as he has left it
        ASSERT_TRUE(Until([&] { return step == way.back() ? canWrite() : IsSeen(step); })) << step;
        if (way[0] == "GoToMeetup") {
          EXPECT_FALSE(engine::TextInput::IsKeyboardWanted()) << "most come for something else";
        }
        Press(step);
      }
      if (way.back() == "TopUpAmount") {
        ASSERT_TRUE(Until([] { return IsSeen("RateLine"); })) << "it comes above the field";
      }
      if (way.back() == "Sentence") Find("Away")->SetActive(true);  // it can't be reached
      world.Frames(2);
      ExpectInSight(way.back());
      ExpectWhole(*Scenes::FindObject(way.back())->GetUpwards<engine::PanelFitter>());
      int asked = 0;
      const int listener = engine::TextInput::Changed().Add([&] { ++asked; });
      // He is writing in this field already, so the second tap doesn't move the focus. It must
      // raise Changed all the same, or a keyboard that he has put away would stay away.
      Tap(OnScreen(way.back()).Center());
      EXPECT_GT(asked, 0) << "the keyboard was put away, and is wanted again";
      // The listener writes to the local count by reference, so it has to go before the count does
      // at the end of this turn.
      engine::TextInput::Changed().Remove(listener);
      if (way.back() == "PlannerLink") {
        Scenes::FindObject("PlannerLink")
            ->Get<engine::InputField>()
            ->SetText(rooms::MeetupLink("Rooftop_55ba98a3ecf59751"));
        Press("PlannerStart");
        ASSERT_TRUE(Until([] { return IsSeen("PlannerRefused"); }));
        world.Frames(2);
        if (!isTurned) ExpectInSight("PlannerRefused");  // else only the field has room
      }
      while (OpenScreen::IsAnyOpen()) Hit(engine::Key::Escape);
    }
  }
}

TEST_P(FingersTest, WhileHeBuildsTheStickForWalkingIsFree) {
  const auto [width, height] = GetParam();
  for (const bool isTurned : {false, true}) {
    SCOPED_TRACE(isTurned ? "lengthwise" : "upright");
    engine::Screen::Set(isTurned ? height : width, isTurned ? width : height);
    world.Frames(3);
    Press("BeginBuilding");
    world.Frames(3);
    const auto panel = [] { return OnScreen(*FindBelow(*Scenes::FindObject("Builder"), "Panel")); };
    EXPECT_FALSE(panel().Overlaps(OnScreen("Walking")));
    Press(*Scenes::FindObject("Things")->GetTransform().Children().front());
    world.Frames(3);
    EXPECT_FALSE(panel().Overlaps(OnScreen("Walking")));
    // It is the centre that has to lie in the panel, so a tool may stick out by less than half and
    // still pass.
    for (const char* tool : {"PutDown", "ChooseNext"}) {
      EXPECT_TRUE(panel().Contains(OnScreen(tool).Center())) << tool << " isn't in sight";
    }
    Press("TakeAway");
    Hit(engine::Key::Escape);
  }
}

TEST_P(FingersTest, ClocksLeaveTheChatFree) {
  session::ZevConfig::Instance->LoadSceneRequest("Track");
  ASSERT_TRUE(ComesTo("Track"));
  Find("Hud")->SetActive(true);
  const auto [width, height] = GetParam();
  for (const bool isTurned : {false, true}) {
    SCOPED_TRACE(isTurned ? "lengthwise" : "upright");
    engine::Screen::Set(isTurned ? height : width, isTurned ? width : height);
    world.Frames(3);
    // A message is sent and the line opened again, so that the chat has something in it when the
    // clocks are measured against it.
    Press("WritingToOthers");
    devices->keyboard.Type("Hello");
    Hit(engine::Key::Enter);
    Press("WritingToOthers");
    Find("MeetupTime")->SetActive(true);
    world.Frames(3);
    for (const char* clock : {"MeetupClock", "SmallWatch"}) {
      EXPECT_TRUE(IsSeen(clock));
      for (const char* other : {"Talk", "OpenMenu", "Microphone"}) {
        EXPECT_FALSE(Covers(clock, other)) << clock << " covers " << other;
      }
    }
    EXPECT_FALSE(Covers("MeetupClock", "SmallWatch"));
    Hit(engine::Key::Escape);
  }
}

/// A free plot in the picture of the map, before which nothing stands.
std::optional<Vector2> FreePlotInSight() {
  // Searches row by row from the lower left and returns the first hit in pixels, ready for Tap.
  // Nothing found is an ordinary result, so it can be asked repeatedly while the map is loading.
  for (float y = 0.4f; y < 0.75f; y += 0.02f) {
    for (float x = 0.1f; x < 0.9f; x += 0.05f) {
      const Vector2 place = FingersTest::At(x, y);
      const auto seen = engine::Pick(place);
      // A hit on a canvas is dropped, because a control in front would get the tap instead of the
      // plot. What was hit may also belong to no district, and a district may have no parcel at
      // that place.
      const auto* district =
          seen && !seen->isOnCanvas ? seen->object->GetUpwards<map::DistrictBehaviour>() : nullptr;
      const auto* plot = district ? district->TryGetParcel(seen->place) : nullptr;
      if (plot && map::ZevMapManager::IsFree(plot->status_id)) return place;
    }
  }
  return std::nullopt;
}

TEST_P(FingersTest, BuyAPlotOnTheMap) {
  Press("Map");
  ASSERT_TRUE(Until([] { return IsSeen("Buy") && FreePlotInSight(); }));
  const auto width = [] {
    const auto& camera = *engine::Camera::Main();
    return camera.WorldToScreen({1, 0, 0}).x - camera.WorldToScreen({0, 0, 0}).x;
  };
  const float before = width();
  Spread(At(0.5f, 0.55f), 0.2f, 0.6f);
  world.Seconds(1);
  EXPECT_GT(width(), 1.5f * before) << "plots are too small for a finger until one comes closer";
  // Coming closer has moved the plots on the screen, so a place found earlier would be out of
  // date.
  const auto place = FreePlotInSight();
  ASSERT_TRUE(place);
  Tap(*place);
  ASSERT_TRUE(Until([] { return Find("Buy")->Get<engine::Button>()->IsInteractable(); }));
  Press("Buy");
  // Change serves just for reading here: the callback gets the backend's data and carries the
  // result out through isPaid. The waiting ends when there is exactly one order and it is paid.
  EXPECT_TRUE(Until([this] {
    bool isPaid = false;
    local->GetBackend().Change([&](const local::BackendData& data) {
      isPaid = data.orders.size() == 1 && data.orders[0].paid;
    });
    return isPaid;
  }));
}

TEST_P(FingersTest, ControlsLieApartHoweverThePhoneIsHeld) {
  // Before a slash stands the object and after it the child to be measured, as both sticks have a
  // child named Ring.
  const std::vector<std::string> controls{"Looking/Ring", "Walking/Ring",    "Jumping",  "Waving",
                                          "Cheering",     "WritingToOthers", "Offer",    "OpenMenu",
                                          "Back a page",  "On a page",       "End of it"};
  const auto place = [](const std::string& name) {
    const auto slash = name.find('/');
    if (slash == name.npos) return OnScreen(name);
    const auto* ring = Find(name.substr(0, slash))->GetTransform().Find(name.substr(slash + 1));
    const auto corners = ring->Owner().Get<engine::RectTransform>()->WorldCorners();
    return engine::Rect{corners[0].x, corners[0].y, corners[2].x - corners[0].x,
                        corners[2].y - corners[0].y};
  };
  Find("Using")->Get<InteractionPrompt>()->SetEnabled(false);
  Find("Offer")->SetActive(true);
  engine::Copy(*engine::Template("templates/Presenting"));
  Find("Turning")->Get<rooms::presentations::PresentationHandler>()->SetEnabled(false);
  Find("Turning")->SetActive(true);  // as for whoever presents
  const auto [width, height] = GetParam();
  // The third turn goes back to upright, which catches a layout that doesn't recover from having
  // been turned. It also leaves the screen upright for the labels further down.
  for (const bool isTurned : {false, true, false}) {
    SCOPED_TRACE(isTurned ? "lengthwise" : "upright");
    engine::Screen::Set(isTurned ? height : width, isTurned ? width : height);
    world.Frames(3);
    const engine::Rect screen{0, 0, At(1, 1).x, At(1, 1).y};
    for (auto one = controls.begin(); one != controls.end(); ++one) {
      const auto area = place(*one);
      EXPECT_TRUE(screen.Contains(area.Min()) && screen.Contains(area.Max())) << *one;
      // This width is the parameter's and isn't swapped with the turn, so the limit stays a tenth
      // of the shorter side: 42 pixels at 420 by 900 and 108 at 1080 by 2340.
      EXPECT_GE(std::min(area.width, area.height), 0.1f * static_cast<float>(width)) << *one;
      for (auto other = one + 1; other != controls.end(); ++other) {
        EXPECT_FALSE(area.Overlaps(place(*other))) << *one << " and " << *other;
      }
    }
    const auto& camera = *engine::Camera::Main();
    for (const float height : {0.1f, 0.5f, 1.0f, 1.6f}) {
      const auto part = camera.WorldToScreen(Body().Position() + Vector3{0, height, 0});
      EXPECT_FALSE(place("Offer").Contains({part.x, part.y})) << "it hides him at " << height;
    }
  }
  const auto isBarSeen = [] { return Find("Turning")->Need<engine::CanvasGroup>().alpha > 0; };
  Press("ChangeClothes");
  EXPECT_FALSE(isBarSeen()) << "he wants to see himself";
  Close("Clothes");
  EXPECT_TRUE(isBarSeen());
  for (const auto& locale : engine::Locales::All()) {
    engine::Locales::Select(locale);
    world.Frames();
    for (const char* part : {"Touch controls", "Turning"}) {
      // Texts differ in length between languages, so the labels are laid out in each one. None may
      // be wider than its rectangle or need a third line.
      for (auto* label : Find(part)->GetAllDownwards<engine::Label>()) {
        EXPECT_LE(label->Layout().size.x, label->GetRect().Size().x) << label->text;
        EXPECT_LE(label->Layout().lines.size(), 2u) << label->text;
      }
    }
  }
}

// GoogleTest allows letters, digits and underscores in these names, which 420x900 satisfies. The
// smaller number comes first in both pairs, and the tests count on that when they call the
// unturned screen upright.
INSTANTIATE_TEST_SUITE_P(At, FingersTest,
                         testing::Values(std::pair{420, 900}, std::pair{1080, 2340}),
                         [](const auto& size) {
                           return engine::Format("{0}x{1}", size.param.first, size.param.second);
                         });

}  // namespace
}  // namespace zevrin::app
