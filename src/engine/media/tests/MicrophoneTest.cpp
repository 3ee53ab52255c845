#include "engine/media/Microphone.h"

#include <gmock/gmock.h>

#include <functional>

#include "engine/media/MediaTypes.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

using testing::ElementsAre;

TEST(Microphone, RecordsRoundAndRoundFromWhatStandsInForADevice) {
  TestWorld world;
  RegisterMediaTypes();
  EXPECT_EQ(Microphone::Start("Nowhere", 1, 100), nullptr);
  // Only the first channel is recorded, so sample n is n % 3, and a 9 would show that the second
  // got in.
  Microphone::AddStandIn("Counting", {{0, 9, 1, 9, 2, 9}, 2, 100});  // two channels
  EXPECT_EQ(Microphone::Devices().front(), "Counting");
  AudioClip* clip = Microphone::Start("Counting", 1, 100);
  ASSERT_TRUE(clip);
  EXPECT_EQ(Microphone::Position("Counting"), 0);
  world.Seconds(0.5);
  EXPECT_EQ(Microphone::Position("Counting"), 50);
  EXPECT_THAT(clip->Read(0, 4), ElementsAre(0, 1, 2, 0));
  EXPECT_THAT(clip->Read(49, 2), ElementsAre(1, 0)) << "nothing there yet";
  world.Seconds(0.6);
  EXPECT_EQ(Microphone::Position("Counting"), 10);
  // 1.1 s make 110 samples for a clip of 100, so the last ten overwrite its start. Samples 98 and
  // 99 give 2 and 0, then 100 and 101, now at the start, give 1 and 2.
  EXPECT_THAT(clip->Read(98, 4), ElementsAre(2, 0, 1, 2)) << "across the end";

  const auto stream = Microphone::Listen("Counting", 100);
  world.Seconds(0.05);
  EXPECT_THAT(stream->Take(), ElementsAre(0, 1, 2, 0, 1)) << "for another listener";
  EXPECT_TRUE(Microphone::IsRecording("Counting"));

  Microphone::End("Counting");
  EXPECT_FALSE(Microphone::IsRecording("Counting"));
  EXPECT_EQ(Microphone::Position("Counting"), -1);
  EXPECT_EQ(clip->Length(), 1) << "the clip stays";
}

TEST(Microphone, AnotherTakesThePlaceOfOneThatIsUnplugged) {
  TestWorld world;
  RegisterMediaTypes();
  const auto chosen = Microphone::Listen("Headset", 100);
  const auto standard = Microphone::Listen("", 100);
  const auto heard = [&](MicrophoneStream& stream) {
    stream.Take();  // notices what has happened
    world.Seconds(0.05);
    const auto samples = stream.Take();
    // No samples and silence both give 0, which is why Records() is checked as well.
    return samples.empty() ? 0 : samples.back();
  };
  struct Step {
    const char* what;
    std::function<void()> act;
    float chosen, standard;
  };
  const auto plug = [](const char* name, float sample) {
    // The step runs after plug() has returned, so the name and the sample are copied.
    return [=] { Microphone::AddStandIn(name, {{sample}, 1, 100}); };
  };
  const auto unplug = [](const char* name) { return [=] { Microphone::RemoveStandIn(name); }; };
  // Each step builds on the devices that the earlier ones left. The samples 1 and 2 tell which
  // device is heard.
  for (const Step& step : std::vector<Step>{{"none yet", [] {}, 0, 0},
                                            {"one comes", plug("Lid", 1), 1, 1},
                                            {"the chosen one, too", plug("Headset", 2), 2, 1},
                                            {"it goes", unplug("Headset"), 1, 1},
                                            {"and is back", plug("Headset", 2), 2, 1},
                                            {"the other goes", unplug("Lid"), 2, 2},
                                            {"all are gone", unplug("Headset"), 0, 0}}) {
    step.act();
    EXPECT_EQ(heard(*chosen), step.chosen) << step.what;
    EXPECT_EQ(heard(*standard), step.standard) << step.what;
    EXPECT_EQ(standard->Records(), step.standard != 0) << step.what;
  }
}

}  // namespace
}  // namespace engine
