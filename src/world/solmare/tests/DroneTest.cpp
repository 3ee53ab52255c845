/*
 * Flies the drone through its whole round in a simulated world and checks what the player sees,
 * hears and steers on the way, and which picture files are left on disk. The fixture wires drone,
 * panel and audio together by hand, as a scene would. The tests then press buttons, push sticks or
 * call methods, let world time pass and look at the result. Order matters: the panel opens before
 * the drone is started, and the drone has to be up before it accepts a landing.
 */
#include <gmock/gmock.h>

#include "engine/physics/PhysicsTypes.h"
#include "engine/physics/SphereCollider.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Screen.h"
#include "engine/scene/PersonsAct.h"
#include "engine/scene/SceneTypes.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/UiTypes.h"
#include "engine/view/MeshRenderer.h"
#include "engine/view/ViewTypes.h"
#include "world/solmare/AudioManager.h"
#include "world/solmare/Capture.h"
#include "world/solmare/DroneUIController.h"
#include "world/solmare/SolmareTypes.h"

namespace zevrin::world::solmare {
namespace {

using namespace engine;
using testing::ElementsAre;
namespace fs = std::filesystem;

struct DroneTest : testing::Test {
  DroneTest() {
    RegisterSceneTypes();
    RegisterPhysicsTypes();
    RegisterUiTypes();
    RegisterViewTypes();
    RegisterSolmareTypes();
    // The screenshot test expects a picture of this width, which sets it apart from the drone's
    // own texture of 8 pixels.
    Screen::Set(32, 16);

    drone.Owner().Add<Rigidbody>();
    drone.Owner().Add<SphereCollider>();
    drone.droneUIController = &panel;
    drone.landingPad = &SceneObject::Make("Pad").GetTransform();
    // Turned and tilted on purpose: after landing, the drone must have the pad's heading of 90
    // degrees but not its slope of 10.
    drone.landingPad->SetPositionAndRotation({2, 0, 0}, Quaternion::Euler(10, 90, 0));
    drone.droneCamera = panel.droneCamera = &SceneObject::Make("Eye", &body).Add<Camera>();
    drone.drone3DScreen = &world.Add<MeshRenderer>().Owner();
    Make(drone.leftJoystickController, drone.rightJoystickController,
         drone.ascendJoystickController);
    // The empty first entry checks that the drone passes over a missing renderer; this is why
    // PropellerAngle reads entry 1.
    drone.propellerRenderers = {nullptr, &world.Add<MeshRenderer>()};
    PropellerAngle() = 0;

    panel.droneController = &drone;
    panel.startPanel = &SceneObject::Make("Start");
    panel.droneUIPanel = &SceneObject::Make("Drone");
    Make(panel.playerCamera, panel.playerController, panel.startButton, panel.exitButton,
         panel.droneStartButton, panel.droneLandButton, panel.screenshotButton, panel.videoButton,
         panel.droneUIScreen, panel.batteryBar, panel.batteryWarningText,
         panel.batteryLowWarningText, panel.batteryLowWarningIcon, panel.flashEffect,
         panel.recordingTimerText, audio.playerAudioListener, audio.droneAudioListener);
  }
  // Runs after each test, so a test also fails if it leaves a warning in the log, even when its
  // own checks hold.
  void TearDown() override { EXPECT_THAT(world.lines.Texts(LogLevel::Warning), ElementsAre()); }

  // Gives each reference a new component of its own type, in the order of the arguments. The type
  // comes from the Ref, so a further field only has to be added to the call.
  template <class... T>
  void Make(Ref<T>&... parts) {
    ((parts = &world.Add<T>()), ...);
  }
  static bool IsShown(const auto& part) { return part->Owner().IsActive(); }
  // A reference into the renderer's own material, so the constructor can set the angle through it
  // and the tests read the current one.
  float& PropellerAngle() {
    return drone.propellerRenderers[1]->OwnMaterial().numbers["_Rotation"];
  }
  // The frame comes before the click so that the components have run once when the button is
  // raised.
  void Open() {
    world.Frames();
    panel.startButton->OnClick.Raise();
  }
  // Two seconds are enough for the climb: tests that call this go on from a drone that hovers and
  // can be steered or landed.
  void TakeOff() {
    Open();
    panel.droneStartButton->OnClick.Raise();
    world.Seconds(2);
  }
  // The player's camera is the sign that a flight is over. Returns false if it isn't shown before
  // the time runs out.
  bool IsBackWithin(double seconds) {
    return world.Until([&] { return IsShown(panel.playerCamera); }, seconds);
  }
  // The stick gets its background first, since the position of the finger is measured on it. The
  // finger stays down until the test lifts it.
  void Push(JoystickController& stick, Vector2 to) {
    Make(stick.joystickBackground);
    PointerEvent finger;
    finger.position = to;
    stick.OnPointerDown(finger);
  }
  // Throws if the folder doesn't exist, so even an expected empty list proves that the folder is
  // there. The order of the files is not fixed.
  static auto FilesIn(const char* folder) {
    return std::vector<fs::path>(fs::directory_iterator(Folders::Persistent() + folder), {});
  }

  // Has to stay the first member: the ones below are created in it, in the order of their
  // declaration, and it must outlive them.
  TestWorld world;
  DroneController& drone = world.Add<DroneController>();
  Transform& body = drone.GetTransform();
  DroneUIController& panel = world.Add<DroneUIController>();
  AudioManager& audio = world.Add<AudioManager>();
};

TEST_F(DroneTest, TakesViewSoundAndControlsAndGivesThemBackOnThePad) {
  // The second flight shows that the first one has put everything back.
  for (int flight = 0; flight < 2; ++flight) {
    TakeOff();
    // The climb is 5 from wherever it starts: first from 0, then from the 0.4 at which the drone
    // rests on the pad, which gives 5.4.
    EXPECT_NEAR(body.Position().y, 5 + 0.4 * flight, 0.11);
    EXPECT_FALSE(IsShown(panel.playerCamera) || panel.playerController->IsEnabled());
    EXPECT_EQ(AudioListener::Current(), audio.droneAudioListener.Get());
    EXPECT_TRUE(drone.droneCamera->target &&
                drone.droneCamera->target == panel.droneUIScreen->texture);
    EXPECT_GT(PropellerAngle(), 500);

    panel.droneLandButton->OnClick.Raise();
    // A start during the landing must not call it off, or the player would not be back in time.
    drone.StartDrone();
    ASSERT_TRUE(IsBackWithin(10));
    // The view returns before all has settled; the propellers need this time to come to a stop at
    // 0.
    world.Seconds(3);
    EXPECT_LT(Distance(body.Position(), {2, 0.4f, 0}), 0.01f);
    EXPECT_LT(Angle(body.Rotation(), Quaternion::Euler(0, 90, 0)), 0.1f);
    EXPECT_TRUE(panel.playerController->IsEnabled());
    EXPECT_EQ(AudioListener::Current(), audio.playerAudioListener.Get());
    EXPECT_FALSE(drone.droneCamera->target || panel.droneUIPanel->IsActive());
    EXPECT_EQ(PropellerAngle(), 0);
  }
}

TEST_F(DroneTest, FliesBySticksWithinItsAreaAndRightsItself) {
  TakeOff();
  Push(*drone.ascendJoystickController, {0, 500});
  world.Seconds(2);
  EXPECT_NEAR(body.Position().y, 10, 0.2);
  drone.ascendJoystickController->OnPointerUp({});
  world.Frames();
  // One frame after the finger is lifted, 5/6 of the push is still there: the stick eases back
  // instead of jumping to the middle.
  EXPECT_NEAR(drone.ascendJoystickController->GetJoystickInput().y, 5 / 6.f, 0.01);

  Push(*drone.leftJoystickController, {25, 0});
  world.Seconds(1);
  EXPECT_NEAR(body.Position().x, 4.6, 0.2);
  world.Seconds(5);
  // At the pace of the first second, six seconds would lead beyond 27. The drone stays near 19.5
  // because its area ends there.
  EXPECT_NEAR(body.Position().x, 19.5, 1.5);

  body.SetRotation(Quaternion::Euler(0, 0, -80));
  world.Seconds(2);
  // Angles run from 0 to 360, so 330 is a tilt of -30: the drone has come back from -80, with the
  // left stick still pushed sideways.
  EXPECT_NEAR(body.Angles().z, 330, 2);
}

TEST_F(DroneTest, FliesAheadWhileAButtonIsHeldAndStopsWhereItIsLetGo) {
  TakeOff();
  panel.StartMovingForward();
  world.Seconds(1);
  panel.StopMovingDrone();
  // Taken right after the release, with no frame between, so that any drift afterwards would show.
  const Vector3 place = body.Position();
  EXPECT_GT(place.z, 5);
  world.Seconds(0.4);
  EXPECT_LT(Distance(body.Position(), place), 0.01f);
}

TEST_F(DroneTest, WarnsAndLandsByItselfOnAnEmptyBatteryAlsoWithAButtonHeld) {
  // Set before the start. The take-off alone uses two of these four seconds, and the warning
  // follows at 15 percent.
  drone.maxBatteryLife = 4;
  TakeOff();
  panel.StartMovingForward();
  ASSERT_TRUE(world.Until([&] { return IsShown(panel.batteryLowWarningText); }));
  EXPECT_NEAR(panel.batteryBar->FillAmount(), 0.15, 0.01);
  // The forward button was never let go, so the landing has to win against it.
  ASSERT_TRUE(IsBackWithin(25));
  EXPECT_EQ(panel.batteryWarningText->text, "No Power! Landing Drone!");
  EXPECT_TRUE(IsShown(panel.batteryWarningText) && !IsShown(panel.batteryLowWarningText));
  EXPECT_EQ(panel.batteryBar->FillAmount(), 1);

  // Brings up the warning with the drone already back. Opening the panel anew must clear it: Until
  // returns false only if neither text shows up for two seconds.
  panel.ShowBatteryLowMessage();
  Open();
  EXPECT_FALSE(world.Until(
      [&] { return IsShown(panel.batteryWarningText) || IsShown(panel.batteryLowWarningText); },
      2));
}

TEST_F(DroneTest, ArrivesUnderALowCeilingAndInLongFrames) {
  // Lower than the usual climb of 5, so the take-off has to count as finished at the ceiling, or
  // landing would stay refused.
  drone.maxFlightHeight = 2;
  Open();
  panel.droneStartButton->OnClick.Raise();
  panel.droneLandButton->OnClick.Raise();
  EXPECT_TRUE(IsShown(panel.droneLandButton)) << "it can't land yet";
  // Steps of 0.3 seconds may carry the drone past its goal in one frame; it still has to notice
  // that it has arrived.
  world.Frames(10, 0.3);
  panel.droneLandButton->OnClick.Raise();
  world.Frames(30, 0.3);
  EXPECT_TRUE(IsShown(panel.playerCamera));
}

TEST_F(DroneTest, IsOfferedToPlayersAtTheStationUnlessItsPanelIsOpen) {
  auto& zone = world.Add<SphereCollider>();
  zone.SetTrigger(true);
  auto& trigger = zone.Owner().Add<StartPanelTrigger>();
  trigger.droneUIController = &panel;
  auto& player = world.Add<SphereCollider>();
  player.Owner().tag = "Player";
  player.Owner().Add<InteractionManager>();
  // Far from the zone, so that physics reports no contact and the trigger gets only the calls made
  // here.
  player.GetTransform().SetPosition({0, 50, 0});
  world.Frames();
  trigger.WhenTriggerLeft(player);
  EXPECT_FALSE(panel.startPanel->IsActive());
  trigger.WhenTriggerEntered(player);
  EXPECT_TRUE(panel.startPanel->IsActive());
  Open();
  // The drone's panel is open by now, so coming in again must not bring back the offer.
  trigger.WhenTriggerEntered(player);
  EXPECT_FALSE(panel.startPanel->IsActive());
}

TEST_F(DroneTest, TheRecordingButtonGoesThroughItsCaptions) {
  Open();
  const auto press = [&] {
    panel.videoButton->OnClick.Raise();
    return panel.recordingTimerText->text;
  };
  EXPECT_EQ(press(), "00:00");
  // 260 frames of a quarter of a second make 65 seconds, shown as 01:05.
  world.Frames(260, 0.25);
  EXPECT_EQ(panel.recordingTimerText->text, "01:05");
  EXPECT_EQ(press(), "Download Video");
  EXPECT_EQ(press(), "Stop Recording");
  // The captions repeat after three presses, and the clock starts from zero again.
  EXPECT_EQ(press(), "00:00");
}

TEST_F(DroneTest, SavesWhatItSeesOrTheScreenWithoutItsPanelAndFlashes) {
  drone.droneRenderTexture = &Texture::Make("Small", 8, 8);
  Open();
  panel.screenshotButton->OnClick.Raise();
  EXPECT_TRUE(panel.droneUIPanel->IsActive()) << "that isn't in the picture";
  world.Seconds(0.45);
  EXPECT_NEAR(panel.flashEffect->color.a, 0.5, 0.15);
  const auto files = FilesIn("/Screenshots");
  ASSERT_EQ(files.size(), 1u);
  EXPECT_THAT(files[0].filename().string(),
              testing::MatchesRegex("Screenshot_[-0-9]{10}_[-0-9]{8}.png"));
  EXPECT_EQ(ReadPicture(ReadFile(files[0])).width, 32);

  panel.screenshotButton->OnClick.Raise();
  // The landing falls into the time in which the picture is being taken. What follows the picture
  // must not show the panel again after the landing has closed it.
  world.Seconds(0.1);
  drone.OnDroneLanded.Raise();
  world.Seconds(0.5);
  EXPECT_FALSE(panel.droneUIPanel->IsActive()) << "or it would stay before the player's eyes";
  panel.TakeScreenshot();
  world.Seconds(0.5);
  EXPECT_FALSE(panel.droneUIPanel->IsActive()) << "it wasn't there before";

  panel.droneUIPanel->SetActive(true);
  panel.TakeScreenshot();
  EXPECT_FALSE(panel.droneUIPanel->IsActive());
  // Switches the owner off while the panel is hidden for the picture. The panel has to be back
  // within this very call, as no frame follows before the check.
  panel.Owner().SetActive(false);
  EXPECT_TRUE(panel.droneUIPanel->IsActive()) << "nobody else would bring it back";
}

TEST_F(DroneTest, ARecordingBecomesNumberedFilesUpToItsLimit) {
  drone.droneRenderTexture = &Texture::Make("Small", 8, 8);
  auto& capture = world.Add<WebGLCapture>();
  // Stopping without a start does no harm and writes no picture.
  capture.StopRecording();
  EXPECT_THAT(FilesIn("/VideoFrames"), ElementsAre());
  capture.StartRecording();
  // A second start while recording must change nothing: half a second still gives about 15
  // pictures, or 30 a second.
  capture.StartRecording();
  world.Seconds(0.5);
  capture.StopRecording();
  EXPECT_NEAR(FilesIn("/VideoFrames").size(), 15, 1);

  // Removes the folder too, so the next recording has to create it again. Numbers start from 0000
  // once more.
  fs::remove_all(Folders::Persistent() + "/VideoFrames");
  capture.maxFrames = 1;
  capture.StartRecording();
  world.Seconds(0.5);
  capture.StopRecording();
  EXPECT_THAT(FilesIn("/VideoFrames"),
              ElementsAre(Folders::Persistent() + "/VideoFrames/Frame_0000.png"));
}

TEST_F(DroneTest, ASpaceTakesSoManyPhotosBesidesThoseThatThePersonTakes) {
  const Acting as(Actor::Stranger);
  // Without a click each photo counts towards the limit: 100 pass, and the next one throws.
  for (int i = 0; i < 100; ++i) SavePhoto(nullptr, IsPhotoAskedFor());
  EXPECT_THROW(SavePhoto(nullptr, IsPhotoAskedFor()), std::runtime_error);
  // Lasts to the end of the test, but the first question after it uses it up, so the second one is
  // answered with no.
  const PersonsAct click;
  EXPECT_NO_THROW(SavePhoto(nullptr, IsPhotoAskedFor()));
  EXPECT_FALSE(IsPhotoAskedFor()) << "one for each click";
}

}  // namespace
}  // namespace zevrin::world::solmare
