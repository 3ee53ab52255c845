#include "app/HandPlaces.h"
#include "app/PlayerAvatar.h"
#include "app/Presence.h"
#include "app/tests/ProgramTest.h"
#include "engine/platform/CommandLine.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScreenBoard.h"
#include "engine/xr/OpenXRLoader.h"
#include "engine/xr/testing/StandInHeadset.h"
#include "player/xr/StartUp.h"
#include "rooms/QuellinRoomControl.h"
#include "session/ZevConfig.h"

namespace zevrin::app {
namespace {

using engine::Pose, engine::Quaternion, engine::Scenes, engine::Transform, engine::Vector3;

/// Somebody on the rooftop, with a headset at hand.
struct HeadsetProgramTest : ProgramTest {
  void SetUp() override {
    if (isAlone) engine::CommandLine::Set({"test", "--alone"});
    Start([] { session::ZevConfig::defaultSceneName = "Rooftop"; });
    AskForAccount();
    engine::OpenScene("scenes/Visit", engine::LoadMode::Additive);
    EXPECT_EQ(NextToast(), "You are signed in");
    ASSERT_TRUE(Until([] { return IsSeen("Lounge") && !IsSeen("LoadingSheet"); }));
    world.Frames(2);
    worn.right.aim = worn.right.grip = {{0.25f, 1.2f, 0.3f}};
    worn.left.aim = worn.left.grip = {{-0.25f, 1.2f, 0.3f}};
  }
  void TearDown() override {
    if (auto* headsets = engine::XRManager::Instance()) headsets->DeinitializeLoader();
  }

  void PutOn() {
    auto& headsets = engine::Assets::Make<engine::XRManager>("Headsets");
    headsets.loaders = {&engine::Assets::Make<engine::OpenXRLoader>("OpenXR")};
    Scenes::FindObject("Headset")->Need<player::xr::ManualXRControl>().StartXR();
    ASSERT_TRUE(Until([] { return Scenes::FindObject("Person") != nullptr; }));
    world.Frames(3);
  }

  static Transform& Person() { return Scenes::FindObject("Person")->GetTransform(); }
  static Transform& Eyes() { return engine::Camera::Main()->GetTransform(); }
  static Transform& Body() { return PlayerAvatar::Current->Avatar()->GetTransform(); }
  static float AsideOfBody() {
    const Vector3 way = Eyes().Position() - Body().Position();
    return Length(Vector3{way.x, 0, way.z});
  }

  /// The right hand points at something on the screen that hangs before him, and pulls the trigger.
  void PressByHand(const std::string& name) {
    const auto* control = Scenes::FindObject(name);
    ASSERT_TRUE(control) << name << " is not there";
    const auto corners = control->Need<engine::RectTransform>().WorldCorners();
    const Vector3 place =
        TransformPoint(engine::ScreenBoard::Current()->FromScreen(), (corners[0] + corners[2]) / 2);
    Pose& hand = worn.right.aim;
    hand.rotation = Quaternion::LookRotation(Person().ToLocalPoint(place) - hand.position);
    world.Frames(2);
    worn.right.buttons["input/trigger/value"] = 1;
    world.Frames(2);
    worn.right.buttons["input/trigger/value"] = 0;
    world.Frames(2);
  }
  void Push(engine::Vector2 stick, double seconds, engine::StandInHeadset::Hand& hand) {
    hand.stick = stick;
    world.Seconds(seconds);
    hand.stick = {};
    world.Frames(3);
  }

  engine::StandInHeadset& worn = engine::StandInHeadset::Plug();
  bool isAlone = true;
};

TEST_F(HeadsetProgramTest, APersonSignsInByTheCodeOfTheAccountScreen) {
  Press("OpenAccount");
  Press("AskForCode");
  const auto code = [] { return Scenes::FindObject("HeadsetCode")->Get<engine::Label>()->text; };
  ASSERT_TRUE(Until([&] { return code().size() == 6; }));
  const std::string digits = code();
  SignOut();
  ASSERT_TRUE(Until([] { return IsSeen("SignIn"); }));

  PutOn();
  ASSERT_TRUE(IsSeen("AccountCode"));
  PressByHand("AccountCode");
  ASSERT_TRUE(IsSeen("Keyboard"));
  for (const char digit : digits) PressByHand(std::string(1, digit));
  EXPECT_EQ(TextIn("AccountCode"), digits);
  PressByHand("Return");
  EXPECT_FALSE(IsSeen("Keyboard"));
  EXPECT_TRUE(Until([] { return session::ZevConfig::IsLoggedIn(); }));
}

TEST_F(HeadsetProgramTest, OneLooksWalksTurnsAndTeleportsAsOneself) {
  PutOn();
  EXPECT_NEAR(Eyes().Position().y - Body().Position().y, 1.7, 0.05);
  EXPECT_LT(AsideOfBody(), 0.05);
  const auto before = worn.pictures[0].pixels;
  worn.head.rotation = Quaternion::Euler(0, 90, 0);
  world.Frames(2);
  EXPECT_NE(worn.pictures[0].pixels, before);

  const Vector3 start = Body().Position();
  Push({0, 1}, 0.5, worn.left);
  const Vector3 walked = Body().Position() - start;
  EXPECT_GT(Dot(walked, Eyes().Forward()), 1) << "to where he looks";
  EXPECT_LT(AsideOfBody(), 0.1);

  const Vector3 ahead = Eyes().Forward();
  Push({1, 0}, 1, worn.right);
  EXPECT_NEAR(Angle(ahead, Eyes().Forward()), 45, 1);

  Body().SetPosition({0, 0, 0});
  world.Frames(3);
  worn.right.aim.rotation = Quaternion::Euler(30, 0, 0);
  Push({0, 1}, 0.2, worn.right);
  world.Seconds(1);
  EXPECT_NEAR(Length(Body().Position()), 2.1, 0.6) << "where the ray met the floor";
  EXPECT_LT(AsideOfBody(), 0.1);
}

TEST_F(HeadsetProgramTest, ButtonsOpenTheMenuAndLeadBack) {
  PutOn();
  const auto press = [this](auto& hand, const char* button) {
    hand.buttons[button] = 1;
    world.Frames(2);
    hand.buttons[button] = 0;
    world.Frames(2);
  };
  press(worn.left, "input/menu/click");
  EXPECT_TRUE(IsSeen("Menu"));
  press(worn.right, "input/b/click");
  EXPECT_FALSE(Scenes::FindObject("Menu"));
  press(worn.right, "input/b/click");
  EXPECT_TRUE(IsSeen("Leaving"));
  PressByHand("Stay");
  EXPECT_FALSE(Scenes::FindObject("Leaving"));
}

struct SeenInHeadsetTest : HeadsetProgramTest {
  SeenInHeadsetTest() { isAlone = false; }
};

TEST_F(SeenInHeadsetTest, TheAvatarsHandsAreWhereTheControllersAreAlsoForOthers) {
  const auto ann = []() -> rooms::QuellinPawn* {
    for (const auto& person :
         Presence::Instance->Owner().Get<rooms::QuellinRoomControl>()->RoomClientInfos()) {
      if (person.pawn && person.pawn->playerName == "Ann") return person.pawn.Get();
    }
    return nullptr;
  };
  const auto rightHand = [](const engine::SceneObject& avatar) {
    return FindBelow(avatar, "RightHand")->GetTransform().Position();
  };
  PutOn();
  worn.right.grip.position = {0.3f, 1.3f, 0.35f};
  world.Frames(3);
  const Vector3 held = Person().ToWorldPoint(worn.right.grip.position);
  EXPECT_LT(Distance(rightHand(Body().Owner()), held), 0.15);

  // What this client sends about its hands, as if Ann's had sent it.
  ASSERT_TRUE(Until([&] { return ann() != nullptr; }));
  auto& own = *Body().Owner().GetDownwards<HandPlaces>();
  auto& hers = *ann()->Owner().GetDownwards<HandPlaces>();
  EXPECT_EQ(own.UID(), hers.UID());
  rooms::Bytes data;
  own.OnSerialize(data);
  for (int i = 0; i < 30; ++i) {
    hers.OnDeserialize(data);
    world.Frames();
  }
  const Vector3 wanted = ann()->GetTransform().ToWorldPoint(Body().ToLocalPoint(held));
  EXPECT_LT(Distance(rightHand(ann()->Owner()), wanted), 0.3);
}

TEST_F(HeadsetProgramTest, WithoutTheHeadsetTheWindowIsBack) {
  PutOn();
  worn.Unplug();
  ASSERT_TRUE(world.Until([] { return !Scenes::FindObject("Person"); }, 3));
  world.Seconds(1);
  EXPECT_NEAR(Distance(Eyes().Position(), Body().Position()), 6, 1) << "behind him again";
  Press("OpenMenu");
  EXPECT_TRUE(Scenes::FindObject("Menu"));
}

}  // namespace
}  // namespace zevrin::app
