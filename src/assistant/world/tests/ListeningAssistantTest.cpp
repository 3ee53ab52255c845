/*
 * Tests the assistant of a space from end to end, with a simulated voice chat and two scripted
 * services: "talk" receives what he hears, "scribe" is the one that writes down what others say.
 * The tests let time pass and then look at what arrived there.
 */
#include "assistant/world/ListeningAssistant.h"

#include <gmock/gmock.h>

#include "assistant/AssistantServer.h"
#include "assistant/AssistantTypes.h"
#include "assistant/tests/ScriptedService.h"
#include "engine/text/Encoding.h"
#include "voice/tests/SpatialVoices.h"

namespace zevrin::assistant::world {
namespace {

using voice::AgoraMainBehaviour;

/// An assistant of the space, whom this client runs.
class ListeningAssistantTest : public voice::SpatialVoices {
 protected:
  ListeningAssistantTest() {
    RegisterAssistantTypes();
    AssistantServer::Current() = {.address = talk.Address(),
                                  .botId = "1",
                                  .realtimeAddress = scribe->Address(),
                                  .realtimeKey = "key"};
    AddAvatar("Me", true);
    guide = &world.Add<ListeningAssistant>("Guide");
    talk.Until([&] {
      const auto* socket = guide->backendWs();
      return socket && socket->State() == engine::WebSocketState::Open;
    });
  }

  /// Whether the assistant hears a voice within some seconds.
  bool HearsSomebody() {
    // A text sent after three seconds marks the end: messages are read up to it, and the loudest
    // sample among them decides. HasFailure ends the loop if the text doesn't come.
    Live(3);
    guide->SendSystemMessage("That is all");
    float peak = 0;
    for (bool isAll = false; !isAll && !HasFailure();) {
      for (const std::string& message : talk.Heard(1)) {
        isAll = message.find("That is all") != std::string::npos;
        const auto said = engine::FromBase64(engine::ParseJson(message)["audio"].Text());
        for (const float sample : engine::PcmEncoder::Decode(said.value_or(""))) {
          peak = std::max(peak, sample);
        }
      }
    }
    // The bound sits above zero, so that near silence doesn't count as a voice.
    return peak > 0.05f;
  }

  ScriptedService talk{world, "/api/realtime/backend-proxy"};
  std::optional<ScriptedService> scribe{std::in_place, world, "/v1/realtime"};
  engine::Ref<ListeningAssistant> guide;
};

TEST_F(ListeningAssistantTest, HearsThePlayerToo) {
  auto& chat = *AgoraMainBehaviour::instance;
  EXPECT_FALSE(HearsSomebody()) << "his microphone is off";
  chat.EnableAudioStream(true);
  EXPECT_TRUE(HearsSomebody()) << "he is alone here";
  chat.BlockLocalAudioStream(true);
  // The result is ignored: this call uses up the audio from before the block, so that the next one
  // judges only what came after it.
  HearsSomebody();
  EXPECT_FALSE(HearsSomebody()) << "nor do others";
}

TEST_F(ListeningAssistantTest, WritesDownWhatOthersSayAlsoWhenThatServiceWasAway) {
  EXPECT_NE(scribe->Opening().address, "");
  // emplace destroys the old service before it makes the new one, so the connection is lost. The
  // new address must be set for the assistant to find it, and twelve seconds leave time for
  // another try.
  scribe.emplace(world, "/v1/realtime");
  AssistantServer::Current().realtimeAddress = scribe->Address();
  Live(12);
  EXPECT_NE(scribe->Opening().address, "");
}

}  // namespace
}  // namespace zevrin::assistant::world
