#include <unistd.h>

#include <set>

#include "engine/platform/Application.h"
#include "engine/view/tests/ViewTest.h"
#include "engine/xr/OpenXRLoader.h"
#include "engine/xr/testing/StandInHeadset.h"
#include "engine/xr/tests/XRTest.h"

namespace engine {
namespace {

using ::testing::Contains, ::testing::HasSubstr;

/// A rig, and a headset that OpenXR's loader finds.
struct OpenXRTest : XRTest {
  OpenXRTest() {
    manager.loaders = {&Assets::Make<OpenXRLoader>("OpenXR")};
    origin->camera->Owner().tag = "MainCamera";
    // Black all around, so that Find meets the ball's colour only where the ball is.
    origin->camera->clear = CameraClear::Color;
    origin->camera->background = Color::black;
    world.Add<Atmosphere>().fogDistance = 0;
  }
  // Runs before the members of XRTest go, so the loader is stopped while the manager is still
  // there.
  ~OpenXRTest() override { manager.DeinitializeLoader(); }

  // Success is judged by a head device turning up within three frames, so a start that failed
  // quietly also gives false.
  bool PutOn() {
    XRTest::PutOn();
    world.Frames(3);
    return XRDevices::At(XRNode::Head) != nullptr;
  }

  void PutBall(const Vector3& position, const Color& color) {
    auto& ball = world.Add<MeshRenderer>("Ball");
    ball.mesh = Assets::Load<Mesh>("meshes/Ball");
    ball.OwnMaterial().shader = "Unlit";
    ball.OwnMaterial().colors["_Color"] = color;
    ball.GetTransform().SetPosition(position);
  }

  /// How far right of its middle an eye sees that colour, as a share of the picture; none if it
  /// doesn't.
  std::optional<float> Find(int eye, const Color& color) const {
    const Picture& seen = worn.pictures.at(static_cast<std::size_t>(eye));
    float sum = 0, count = 0;
    for (std::size_t i = 0; i < seen.pixels.size(); ++i) {
      if (!::testing::Matches(IsColor(color))(seen.pixels[i])) continue;
      // The remainder is the pixel's column. An average column of 76.8 in a picture 128 wide is
      // 0.6 of it, which gives 0.1 right of the middle.
      sum += static_cast<float>(i % static_cast<std::size_t>(seen.width));
      ++count;
    }
    if (count == 0) return std::nullopt;
    return sum / count / static_cast<float>(seen.width) - 0.5f;
  }

  // Initialised before the constructor's body runs, so the headset is plugged in when the loader
  // is made.
  StandInHeadset& worn = StandInHeadset::Plug();
};

TEST_F(OpenXRTest, PuttingItOnLeavesTheEnvironmentToThreadsThatReadIt) {
  // Holds whole "NAME=value" texts, so a changed value is noticed as well as a new name. What Plug
  // sets is already in the first set.
  const auto variables = [] {
    std::set<std::string> all;
    for (char** each = environ; *each; ++each) all.emplace(*each);
    return all;
  };
  const auto before = variables();
  EXPECT_TRUE(PutOn());
  EXPECT_TRUE(variables() == before);
}

TEST_F(OpenXRTest, EachEyeSeesTheWorldFromItsOwnPlace) {
  const Color amber{1, 0.5f, 0.25f, 1};
  PutBall({0, 1.7f, 1}, amber);
  ASSERT_TRUE(PutOn());
  const auto left = Find(0, amber), right = Find(1, amber);
  ASSERT_TRUE(left && right);
  // Straight ahead is 0.1 off the middle of each; the eyes are 64 mm apart, and the ball 1 m away.
  EXPECT_NEAR(*left, 0.1f + 0.016f, 0.01f);
  // Half the eyes' distance, 0.032 m, over a picture 2 m wide at the ball's distance is 0.016.
  EXPECT_NEAR(*right, -0.1f - 0.016f, 0.01f);

  worn.head.rotation = Quaternion::Euler(0, 180, 0);
  world.Frames();
  EXPECT_FALSE(Find(0, amber));
  EXPECT_THAT(origin->camera->GetTransform().Forward(), IsNear(Vector3{0, 0, -1}, 0.001f));
}

TEST_F(OpenXRTest, HandsAndButtonsComeAsThoseOfAnyHeadset) {
  auto& hand = Hand<XRDirectInteractor>();
  worn.right.grip.position = {0.3f, 1, 0.2f};
  worn.right.aim = {{0.3f, 1.1f, 0.3f}, Quaternion::Euler(0, 30, 0)};
  ASSERT_TRUE(PutOn());
  const auto* right = XRDevices::At(XRNode::RightHand);
  EXPECT_THAT(right->Get("devicePosition").Read<Vector3>(), IsNear(Vector3{0.3f, 1, 0.2f}, 1e-5f));
  // Thirty degrees to the right look along (sin 30, 0, cos 30) = (0.5, 0, 0.866).
  EXPECT_THAT(hand.GetTransform().Forward(), IsNear(Vector3{0.5f, 0, 0.866f}, 0.001f))
      << "what points goes where the controller points";

  worn.right.buttons = {{"input/squeeze/value", 0.8f}, {"input/a/click", 1}};
  worn.left.buttons = {{"input/menu/click", 1}};
  worn.left.stick = {0, 0.7f};
  world.Frames(2);
  const auto* left = XRDevices::At(XRNode::LeftHand);
  EXPECT_TRUE(XRDevices::IsPressed(right, XRButton::GripButton));
  EXPECT_TRUE(XRDevices::IsPressed(right, XRButton::PrimaryButton));
  EXPECT_FALSE(XRDevices::IsPressed(left, XRButton::PrimaryButton));
  EXPECT_TRUE(XRDevices::IsPressed(left, XRButton::MenuButton));
  EXPECT_TRUE(XRDevices::IsPressed(left, XRButton::PrimaryAxis2DUp));
  XRManager::Vibrate(XRNode::LeftHand, 0.4f, 0.1f);
  EXPECT_FLOAT_EQ(worn.left.shaking, 0.4f);
  EXPECT_EQ(worn.right.shaking, 0);
}

TEST_F(OpenXRTest, ABareHandPointsAndPinches) {
  auto& hand = Hand<XRRayInteractor>();
  worn.right.isBare = true;
  auto& joints = worn.right.joints;
  // Wrist and index finger lie along x, so the hand points right. The thumb's tip is about 0.14 m
  // from the index finger's, too far for a pinch.
  joints[XRHand::kWrist].position = {0, 1, 0};
  joints[XRHand::kIndexProximal].position = {0.1f, 1, 0};
  joints[XRHand::kIndexTip].position = {0.2f, 1, 0};
  joints[XRHand::kThumbTip].position = {0.1f, 1, 0.1f};
  ASSERT_TRUE(PutOn());
  EXPECT_THAT(hand.GetTransform().Forward(), IsNear(Vector3::right, 0.001f));
  EXPECT_TRUE(XRDevices::Hand(XRNode::RightHand).isTracked);
  const auto* pinch = Input::Current("MetaAimHand")->Find("indexPressed");
  EXPECT_FALSE(pinch->IsPressed());
  joints[XRHand::kThumbTip] = joints[XRHand::kIndexTip];
  world.Frames(2);
  EXPECT_TRUE(pinch->IsPressed());
  // The tips still touch, so it is the loss of tracking that has to let go of the pinch.
  worn.right.isTracked = false;
  world.Frames(2);
  EXPECT_FALSE(pinch->IsPressed());
}

TEST_F(OpenXRTest, TheProgramGoesOnWhenNoPictureIsWanted) {
  ASSERT_TRUE(PutOn());
  worn.wantsPictures = false;
  // Lets a frame already under way finish before the pictures are counted.
  world.Frames(2);
  const int shown = worn.shown;
  world.Frames(3);
  EXPECT_EQ(worn.shown, shown);
  EXPECT_TRUE(XRDevices::All().empty()) << "nobody wears it";

  Application::SetFocus(false);
  EXPECT_FALSE(Application::HasFocus());
  worn.wantsPictures = true;
  EXPECT_TRUE(world.Until([&] { return worn.shown > shown; }));
  EXPECT_TRUE(Application::HasFocus()) << "whichever window the desktop shows";
  EXPECT_TRUE(XRDevices::At(XRNode::Head));
  // WaitFrame now doesn't return, yet the world's frames have to go on without it.
  worn.hangs = true;
  world.Frames(5);
  const int before = worn.shown;
  world.Frames(3);
  EXPECT_EQ(worn.shown, before);
  worn.hangs = false;
  EXPECT_TRUE(world.Until([&] { return worn.shown > before; })) << "and comes back";
}

TEST_F(OpenXRTest, AHeadsetThatGoesLeavesTheProgramAsItWas) {
  ASSERT_TRUE(PutOn());
  worn.Unplug();
  world.Frames(2);
  EXPECT_TRUE(XRDevices::All().empty());
  EXPECT_FALSE(manager.ActiveLoader());
  EXPECT_FALSE(EyeDisplay::InUse());
  // GetSystem refuses while the headset is unplugged.
  EXPECT_FALSE(PutOn()) << "it isn't there";
  // Gives the same headset back, so worn still refers to it.
  StandInHeadset::Plug();
  EXPECT_TRUE(PutOn());
}

TEST_F(OpenXRTest, ItIsSaidWhyARuntimeCantBeUsed) {
  worn.lacks = "XR_MNDX_egl_enable";
  EXPECT_FALSE(PutOn());
  EXPECT_THAT(world.lines.Texts(LogLevel::Error),
              Contains(HasSubstr("it lacks XR_MNDX_egl_enable")));
  // Cleared so that the next failure has the missing file as its cause, and because the headset
  // outlives this test.
  worn.lacks.clear();
  // Overrides the manifest that Plug named; the next fixture's Plug sets it again.
  setenv("XR_RUNTIME_JSON", "/nowhere.json", 1);
  EXPECT_FALSE(PutOn());
  EXPECT_THAT(world.lines.Texts(LogLevel::Error), Contains(HasSubstr("there is no such file")));
}

}  // namespace
}  // namespace engine
