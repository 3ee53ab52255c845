/*
 * Tests the cues, the common playing position and the viewers on the simulated world of MediaTest.
 * Objects are built in code, the world is moved on by frames or seconds, and the effect is read
 * from the components or from a counter hooked to an event. Several tests go through a series of
 * steps on the same object, so the order of their lines and table rows matters.
 */
#include "engine/loop/Clock.h"
#include "ui/utility/OutputSettings.h"
#include "world/media/Cues.h"
#include "world/media/PlaysForAll.h"
#include "world/media/Viewers.h"
#include "world/media/tests/MediaTest.h"

namespace zevrin::world::media {
namespace {

using namespace engine;
using CuesTest = MediaTest;
using ViewersTest = MediaTest;

TEST_F(CuesTest, ALinkSetsVolumeAndTrackUnlessItCannotBeRead) {
  auto& source = world.Add<AudioSource>();
  source.Owner().Add<ui::utility::VolumeMod>();
  auto& music = source.Owner().Add<LoadMusic>();
  world.Frames();
  // The comma makes the number unreadable. The volume is still 1 afterwards, and the single
  // request counted at the end shows that this call fetched nothing.
  EXPECT_ANY_THROW(music.GetLink(R"({"link": "https://media.test/bell", "mod": "0,5"})"));
  EXPECT_EQ(source.volume, 1);
  music.GetLink(R"({"link": "https://media.test/bell", "mod": "0.5"})");
  Await([&] { return source.IsPlaying(); });
  EXPECT_EQ(source.volume, 0.5f);
  EXPECT_EQ(web.Requests().size(), 1u);
}

TEST_F(CuesTest, CuesComeOneAFrameAndOnce) {
  auto& cues = world.Add<VideoTimecodeEvents>();
  cues.videoPlayer = &world.Add<VideoPlayer>();
  cues.TimeVideoEvents = {{{}, 2}, {{}, 2}};
  for (auto& cue : cues.TimeVideoEvents) cue.Event.Add(&count, &Count::Add);
  // Both cues are set to 2. Being exactly at 2 raises nothing; at 3 they come in two successive
  // frames, and going back to 0 and forward again doesn't repeat them.
  for (const auto& [time, raised] : {std::pair{2, 0}, {3, 1}, {3, 2}, {0, 2}, {3, 2}}) {
    cues.videoPlayer->SetTime(time);
    world.Frames();
    EXPECT_EQ(count.times, raised);
  }
}

TEST_F(CuesTest, MusicIsAtTheSamePlaceWhoeverCameWhen) {
  FrameClock::SetUtc(std::chrono::sys_days(std::chrono::May / 6 / 2030));
  // Seven seconds of silence: 7 * 8000 samples, one channel, 8000 a second.
  auto& tune = AudioClip::Make("Tune", {std::vector<float>(7 * 8000), 1, 8000});
  const auto come = [&]() -> AudioSource& {
    auto& source = world.Add<AudioSource>();
    source.clip = &tune;
    source.loop = true;
    source.Owner().Add<PlaysForAll>();
    source.Play();
    return source;
  };
  const auto& first = come();
  world.Seconds(2.5);
  auto& second = come();
  world.Frames(2);
  EXPECT_NEAR(second.Time(), first.Time(), 0.05);
  second.SetTime(0);  // as after a stutter
  // Outlasts the five seconds PlaysForAll rests after a correction, so the jump to 0 is noticed
  // whether or not the source has just been moved.
  world.Seconds(5.1);
  EXPECT_NEAR(second.Time(), first.Time(), 0.05);
}

TEST_F(CuesTest, ACountdownRoundsUp) {
  auto& timer = world.Add<SmUnTimer>();
  timer.text = &world.Add<Label>();
  timer.TimerEnd.Add(&count, &Count::Add);
  // Rounding up makes 59.5 a full minute and 0.5 one second. The last row would read 00:01 if the
  // frame didn't use up its thousandth of a second; it is also the row that raises TimerEnd.
  for (const auto& [left, text] : {std::pair{59.5f, "01:00"}, {0.5f, "00:01"}, {0.001f, "00:00"}}) {
    timer.TimerLeft = left;
    world.Frames();
    EXPECT_EQ(timer.text->text, text);
  }
  EXPECT_EQ(count.times, 1);
}

TEST_F(ViewersTest, ACarouselStaysWithinItsList) {
  auto& carousel = world.Add<EnableNextItem>();
  EXPECT_ANY_THROW(carousel.EnableNext3D());
  carousel.activeChildren = {&SceneObject::Make("A")};
  // The index starts at 1, outside a list of one, so this shows A and leaves 0.
  carousel.EnableNext3D();
  EXPECT_TRUE(IsSeen("A"));
  carousel.activeChildren.push_back(&SceneObject::Make("B"));
  EXPECT_ANY_THROW(carousel.SetFirstModel("3"));
  // Shows A and leaves the index at 1, so the next step must switch A off and B on. The refused
  // "3" before it has changed neither.
  carousel.SetFirstModel("1");
  carousel.EnableNext3D();
  EXPECT_TRUE(IsSeen("B") && !IsSeen("A"));
}

TEST_F(ViewersTest, OnlyALinkThatLeadsToTheModelHostIsValid) {
  struct Verdict : Component {
    bool isValid = false;
    void Take(bool value) { isValid = value; }
  };
  auto& verdict = world.Add<Verdict>();
  auto& validator = world.Add<RPMLinkValidator>();
  validator.host = "m.test";
  validator.OnValidate.Add(&verdict, &Verdict::Take);
  // The rows differ from a good link in one respect each: scheme, query, a link inside another's
  // query, a further ending, a letter in place of the host's dot, and blanks around it.
  const std::pair<std::string, bool> cases[] = {
      {"https://m.test/a1.glb", true},       {"http://m.test/a1.glb", false},
      {"https://m.test/a1.glb?lod=1", true}, {"https://evil.test/?https://m.test/a1.glb", false},
      {"https://m.test/a1.glb.exe", false},  {"https://mxtest/a1.glb", false},
      {" https://m.test/a1.glb\n", true}};
  for (const auto& [link, isValid] : cases) {
    validator.Validate(link);
    EXPECT_EQ(verdict.isValid, isValid) << link;
  }
}

TEST_F(ViewersTest, TheNearSideOfAModelFollowsTheDrag) {
  auto& viewer = world.Add<RotateObjectController>();
  viewer.cam = &world.Add<Camera>();
  viewer.GetTransform().SetPosition({0, 0, 5});
  PointerEvent drag;
  // At 0.4 degrees a pixel this is 225 pixels, a quarter turn at the mobile speed. The side that
  // faced the camera, opposite to Forward, must then point right, the way the drag went.
  drag.delta = {90 / viewer.MobileRotationSpeed, 0};
  viewer.OnDrag(drag);
  EXPECT_LT(Distance(-viewer.GetTransform().Forward(), Vector3::right), 0.001f);
}

}  // namespace
}  // namespace zevrin::world::media
