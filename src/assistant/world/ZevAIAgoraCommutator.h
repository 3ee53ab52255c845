#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "assistant/OpenAIRealtimeAPI.h"
#include "assistant/ZevAIBehaviour.h"
#include "voice/ZevAgoraRemoteClient.h"

namespace zevrin::assistant::world {

/// Lets the assistant listen to the voice chat. It hears one speaker, the focused one; each of the
/// others is lent a session that writes down what he says, and the assistant reads that.
class ZevAIAgoraCommutator : public engine::Component {
 public:
  /// Somebody in a voice channel.
  struct AgoraUser {
    AgoraUser(std::string channelId, std::uint32_t uid)
        : channelId(std::move(channelId)), uid(uid) {}
    /// From "channel_7". Throws std::invalid_argument, also for a channel with "_" in its name.
    explicit AgoraUser(const std::string& combinedId);

    std::string ToString() const { return channelId + "_" + std::to_string(uid); }
    friend auto operator<=>(const AgoraUser&, const AgoraUser&) = default;

    std::string channelId;
    std::uint32_t uid = 0;
  };

  engine::Ref<ZevAIBehaviour> realtimeAPI;                        // none: the one on its object
  std::vector<engine::Ref<OpenAIRealtimeAPI>> transcriptionAPIs;  // to lend
  engine::Ref<voice::WaveformAnalyzer> ownVoice;  // the player's; none: only others are heard
  float sourceTimeout = 10;                       // seconds of silence that cost focus or session
  bool autoFocusOnActiveStream = true;            // whoever speaks gets a focus that nobody has
  /// Is kept at the focused speaker, else here.
  engine::Ref<engine::SceneObject> highlightIndicator;
  engine::Event<std::string> OnFocusedStreamChanged;  // at most once a frame; empty: nobody

  void onReceivedAudioFrame(const std::string& channel, std::uint32_t uid,
                            const voice::AgoraVADAudioFrame& frame);

  void SelectVoiceStream(std::optional<AgoraUser> source);
  /// Empty: nobody.
  void SelectVoiceStream(const std::string& combinedId);
  const std::optional<AgoraUser>& focusedStream() const { return focusedStream_; }
  /// As it was last told.
  const std::string& focusedStreamIdString() const { return focusedStreamIdString_; }

  void RegisterTranscriptionAPI(const AgoraUser& source, OpenAIRealtimeAPI& session);
  void UnregisterTranscriptionAPI(const AgoraUser& source);
  void SendTranscriptionToOpenAI(const std::string& transcript, const std::string& sourceId);
  void HighlightFocusedStream();

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;

 private:
  /// Listens to a session for as long as somebody has it, and knows whose words these are.
  struct Loan : engine::Object {
    engine::Ref<ZevAIAgoraCommutator> lender;
    engine::Ref<OpenAIRealtimeAPI> session;
    std::string sourceId;

    void PassOn(const std::string& transcript);
  };

  OpenAIRealtimeAPI* SessionOf(const AgoraUser& source) const;
  OpenAIRealtimeAPI* LendSession(const AgoraUser& source);
  void ReleaseForFocus(const AgoraUser& source);
  void HearVoice(const AgoraUser& source, const voice::AgoraVADAudioFrame& frame);
  void HearSilence(const AgoraUser& source, const voice::AgoraVADAudioFrame& frame);
  void HearPlayer();

  void AnnounceFocus();
  void DropSilentSources();
  void PassFocusOn(const AgoraUser& lastActive);

  std::optional<AgoraUser> focusedStream_;
  std::string focusedStreamIdString_;
  std::map<AgoraUser, std::unique_ptr<Loan, engine::Expiring>> loans_;
  std::map<AgoraUser, double> sourceLastActiveTime_;  // unscaled
};
BOOST_DESCRIBE_STRUCT(ZevAIAgoraCommutator, (),
                      (realtimeAPI, transcriptionAPIs, sourceTimeout, autoFocusOnActiveStream,
                       highlightIndicator, OnFocusedStreamChanged, HighlightFocusedStream))

}  // namespace zevrin::assistant::world
