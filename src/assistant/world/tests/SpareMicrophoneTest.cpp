/*
 * Checks that the streamer records only while the player's audio is on, the chat streams him
 * nowhere and the component is enabled. Each step changes one of these and lets a second pass
 * before it looks.
 */
#include "assistant/AssistantTypes.h"
#include "assistant/world/SpareMicrophone.h"
#include "assistant/world/WorldTypes.h"
#include "voice/tests/SpatialVoices.h"

namespace zevrin::assistant::world {
namespace {

using SpareMicrophoneTest = voice::SpatialVoices;

TEST_F(SpareMicrophoneTest, RecordsWhoeverWantsToBeHeardAndHasNoChannel) {
  auto& voice = *voice::AgoraMainBehaviour::instance;
  auto& streamer = world.Add<MicAudioStreamer>("Assistant");
  auto& spare = streamer.Owner().Add<SpareMicrophone>();
  const auto records = [&] {
    Live(1);
    return streamer.IsRecording();
  };
  voice.EnableAudioStream(false);
  EXPECT_FALSE(records());
  voice.EnableAudioStream(true);
  EXPECT_TRUE(records());

  auto& avatar = AddAvatar("Me", true).Owner();
  EXPECT_FALSE(records()) << "the voice chat does";
  // With his avatar gone the chat streams him nowhere again.
  engine::DestroyNow(&avatar);
  EXPECT_TRUE(records());
  spare.SetEnabled(false);
  EXPECT_FALSE(records());
}

}  // namespace
}  // namespace zevrin::assistant::world
