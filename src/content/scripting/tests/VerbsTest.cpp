/*
 * Tries out the small components that scenes use as verbs: triggers, movers, enablers, pop-ups,
 * links and films. Scenes are built by ScriptingTest; a verb is set off by a command, by a direct
 * call or by passing time, and is judged by the notes of its events or the state of the objects.
 * Timed verbs are checked shortly before and shortly after they are due.
 */
#include "content/scripting/MediaVerbs.h"
#include "content/scripting/ObjectVerbs.h"
#include "content/scripting/tests/ScriptingTest.h"
#include "engine/platform/Device.h"
#include "engine/web/FakeWeb.h"

namespace zevrin::content::scripting {
namespace {

using namespace engine;
using testing::ElementsAre;
using testing::IsEmpty;
using Verbs = ScriptingTest;

TEST_F(Verbs, TriggersFollowThePlatform) {
  const std::string triggers = R"(
      {"type": "OnStartMobilePlatformTrigger",
       "OnMobilePlatform": [{"to": ".", "call": "Note", "with": "mobile"}],
       "OnOtherPlatforms": [{"to": ".", "call": "Note", "with": "other"}]},
      {"type": "OnEnablePlatformSpecific",
       "onEnableMobile": [{"to": ".", "call": "Note", "with": "touch"}],
       "onDisableOther": [{"to": ".", "call": "Note", "with": "no mouse"}]})";
  // Set before Open, because the triggers act while the scene starts.
  Device::SetProfile(Platform::Headset);
  Open(triggers);
  host->SetActive(false);
  // A headset counts as mobile. Enabling comes before the start, and disabling adds nothing, since
  // onDisableOther is for the other platforms.
  EXPECT_THAT(Heard(), ElementsAre("touch", "mobile"));

  Device::SetProfile(Platform::Desktop);
  Open(triggers);
  host->SetActive(false);
  EXPECT_THAT(Heard(), ElementsAre("other", "no mouse"));
}

TEST_F(Verbs, OtherObjectsAreShownForSixSeconds) {
  Open(R"({"type": "ObjectsToggleWithDelayHandler", "_initialListOfObjects": ["Door", "Both"],
           "_listOfObjectsToBeShown": ["Both"]})",
       R"({"name": "Door"}, {"name": "Both"})");
  Say("ManageObjectsWithDelay");
  // "Both" is on both lists and has to stay visible during the wait, then go off with the objects
  // shown. 5.9 and 0.2 seconds enclose the six.
  world.Seconds(5.9);
  EXPECT_TRUE(!Child("Door").IsActive() && Child("Both").IsActive());
  world.Seconds(0.2);
  EXPECT_TRUE(Child("Door").IsActive() && !Child("Both").IsActive());
}

TEST_F(Verbs, WhoEnablesAnObjectBeforeItsStartIsNotOverruled) {
  Open(R"({"type": "GameObjectEnabler", "enablingObject": "Hint"})",
       R"({"name": "Hint"}, {"name": "Panel", "active": false,
           "components": [{"type": "GameObjectEnabler", "enablingObject": "."}]})");
  EXPECT_FALSE(Child("Hint").IsActive());
  // Panel is inactive, so its enabler hasn't started yet. Starting is what hides Hint above, and
  // it must not undo this call.
  Child("Panel").Get<GameObjectEnabler>()->SetEnable();
  EXPECT_TRUE(Child("Panel").IsActive());
}

TEST_F(Verbs, ObjectsAreMovedAndTurned) {
  Open(R"({"type": "SimpleTransformRotate", "speed": 1, "axis": [0, 1, 0]})",
       R"({"name": "Seat", "components": [
           {"type": "ObjectsMoverToTarget", "_targetGameObject": "Host", "_offset": [2, 0, 0]}]})");
  // One degree a frame, however long the frame takes: these 89 and the one in Open make 90.
  world.Frames(89, 0.1);
  EXPECT_NEAR(host->GetTransform().Angles().y, 90, 0.01);
  Child("Seat").Get<ObjectsMoverToTarget>()->MoveToTargetWithOffset();
  // The offset is not turned along with Host; after its quarter turn x would otherwise be about 0.
  EXPECT_NEAR(Child("Seat").GetTransform().Position().x, 2, 0.001);
}

// Takes the place of the map's camera and keeps what it was asked for.
struct Glider : Component {
  void MoveToCoords(float x, float z, float seconds) { asked = {x, z, seconds}; }
  std::vector<float> asked;
};

TEST_F(Verbs, TheMapsCameraIsSentToAPlaceOnTheGround) {
  // Glider has no description, so its method is made known by name here.
  Types::Add<Glider>().Method<&Glider::MoveToCoords>("MoveToCoords");
  Open(R"({"type": "FocusCameraOnMe", "zevCamera": "Eye", "moveTime": 2})",
       R"({"name": "Eye", "components": [{"type": "Glider"}]})");
  host->GetTransform().SetPosition({3, 4, 5});
  Say("Focus");
  // From the position (3, 4, 5) x and z are passed on, the height 4 is dropped, and moveTime comes
  // last.
  EXPECT_THAT(Child("Eye").Get<Glider>()->asked, ElementsAre(3, 5, 2));
}

TEST_F(Verbs, APopUpOpensByItsExactNameAMomentLater) {
  Open(R"({"type": "ExitPopUpFixer", "EventsList": [
      {"TriggerText": "Shop", "TriggerEvent": [{"to": ".", "call": "Note", "with": "first"}]},
      {"TriggerText": "shop", "TriggerEvent": [{"to": ".", "call": "Note", "with": "small"}]},
      {"TriggerText": "Shop", "TriggerEvent": [{"to": ".", "call": "Note", "with": "second"}]}]})");
  // Both entries for "Shop" answer, in the order of the list; "shop" differs in case and stays
  // silent.
  Say("SetPopUpName", "Shop");
  Say("ProduceOpening");
  // Nothing after 0.15 seconds, both after 0.25: the delay lies in between.
  world.Seconds(0.15);
  EXPECT_THAT(Heard(), IsEmpty());
  world.Seconds(0.1);
  EXPECT_THAT(Heard(), ElementsAre("first", "second"));
}

TEST_F(Verbs, ALinkOpensAPageAndNothingElse) {
  Open(R"({"type": "LinkOpener"})");
  // Both links arrive percent-encoded and take the same path, but the one with the file scheme
  // must not be opened.
  for (const char* link : {"https%3A%2F%2Fshop.test%2Fhats", "file%3A%2F%2F%2Fbin%2Fsh"}) {
    Say("SetURLUnmarshal", link);
    Say("OpenActionLink");
  }
  EXPECT_THAT(world.platform.pages.opened, ElementsAre("https://shop.test/hats"));
}

TEST_F(Verbs, AFilmThatCannotBeHadIsToldAndNotStopped) {
  FakeWeb web;
  // The answer has to be in place before the film is asked for; playOnEnable is false, so that
  // happens at the command.
  web.Answer("http://films.test/intro.mp4", 404);
  Open(R"({"type": "VideoPlayer", "playOnEnable": false, "url": "http://films.test/intro.mp4"},
          {"type": "VideoPlayerRunner", "videoPlayer": ".", "aspectRatio": "Stretch",
           "onPlay": [{"to": ".", "call": "Note", "with": "play"}],
           "onStop": [{"to": ".", "call": "Note", "with": "stop"}],
           "onError": [{"to": ".", "call": "Note"}]})");
  Say("isPlaying", "True");
  world.Frames(5);
  // onPlay is raised before the failure is known. The error then brings its own text, and onStop
  // is not raised.
  EXPECT_THAT(Heard(), ElementsAre("play", testing::HasSubstr("404")));
  EXPECT_EQ(host->Get<VideoPlayer>()->aspect, VideoAspect::Stretch);
}

}  // namespace
}  // namespace zevrin::content::scripting
