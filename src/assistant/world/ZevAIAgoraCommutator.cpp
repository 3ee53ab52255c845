/*
 * Routes voice frames either to the assistant's own session or to a lent one that transcribes
 * them. Frames of remote speakers arrive by event, the player's are polled in EachFrame, and both
 * go through onReceivedAudioFrame, which parts voice from silence. The focused speaker's frames go
 * to realtimeAPI; another speaker needs a loan, whose transcripts come back through Loan::PassOn
 * as text. Taking the focus ends a speaker's loan, and DropSilentSources takes focus or loan from
 * those whose last voice in sourceLastActiveTime_ is too old.
 */
#include "assistant/world/ZevAIAgoraCommutator.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/media/PcmEncoder.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraSpatialAudioChat.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::assistant::world {

using namespace engine;
using voice::AgoraVADAudioFrame, voice::ZevAgoraRemoteClient;

namespace {

template <class... T>
std::string Line(std::string_view format, const T&... values) {
  return "[ZevAIAgoraCommutator] " + Format(format, values...);
}

/// Warns when it hasn't.
bool HasRightRate(const AgoraVADAudioFrame& frame, const char* kind, const std::string& source) {
  if (frame.sampleRate == 24000) return true;
  LogWarning(Line("Warning: {0} '{1}' has unexpected sample rate {2}, expected 24000 Hz", kind,
                  source, frame.sampleRate));
  return false;
}

}  // namespace

ZevAIAgoraCommutator::AgoraUser::AgoraUser(const std::string& combinedId) {
  const auto parts = Split(combinedId, "_");
  // Exactly two parts are needed: "a_b_4" gives three and "a" gives one. The number must fit 32
  // bits without a sign, so "a_4294967296", one above the largest, is refused too.
  const auto number = parts.size() == 2 ? ParseNumber<std::uint32_t>(parts[1]) : std::nullopt;
  if (!number) throw std::invalid_argument("Invalid combinedId format: " + combinedId);
  channelId = parts[0];
  uid = *number;
}

void ZevAIAgoraCommutator::Loan::PassOn(const std::string& transcript) {
  if (lender) lender->SendTranscriptionToOpenAI(transcript, sourceId);
}

void ZevAIAgoraCommutator::WhenEnabled() {
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Add(this,
                                                     &ZevAIAgoraCommutator::onReceivedAudioFrame);
  if (!realtimeAPI) realtimeAPI = Owner().Get<ZevAIBehaviour>();
  if (!realtimeAPI) LogError(Line("No ZevAIBehaviour found on {0}", Owner().name));
}

// Focus, loans and activity times are kept; only the remote frames stop coming.
void ZevAIAgoraCommutator::WhenDisabled() {
  ZevAgoraRemoteClient::OnClientVADFrameReceived.Remove(
      this, &ZevAIAgoraCommutator::onReceivedAudioFrame);
}

// The order decides when listeners learn of a change: a focus that the player gets in HearPlayer
// is announced in the same frame, one that DropSilentSources passes on in the next.
void ZevAIAgoraCommutator::EachFrame() {
  HearPlayer();
  AnnounceFocus();
  HighlightFocusedStream();
  DropSilentSources();
}

// Where a voice goes.

void ZevAIAgoraCommutator::onReceivedAudioFrame(const std::string& channel, std::uint32_t uid,
                                                const AgoraVADAudioFrame& frame) {
  const AgoraUser source(channel, uid);
  frame.hasVoiceActivity ? HearVoice(source, frame) : HearSilence(source, frame);
}

/// He is one of those who talk here, while they hear him.
void ZevAIAgoraCommutator::HearPlayer() {
  const auto* chat = voice::AgoraMainBehaviour::instance.Get();
  if (!ownVoice || !chat) return;
  auto said = AgoraVADAudioFrame::Take(*ownVoice);
  // While he is muted an empty frame replaces whatever was taken, so none of his samples are
  // passed on.
  if (chat->IsLocalAudioMuted()) said = AgoraVADAudioFrame{};
  const auto uid = voice::AgoraMainBehaviour::DeviceProcessUID();
  // His uid serves as the channel too, as he may have none: uid 7 becomes the source "7_7", which
  // can also be parsed back into an AgoraUser.
  if (said) onReceivedAudioFrame(std::to_string(uid), uid, *said);
}

void ZevAIAgoraCommutator::HearVoice(const AgoraUser& source, const AgoraVADAudioFrame& frame) {
  // Only voice renews the time. Somebody whose frames keep coming but are all silent still times
  // out.
  sourceLastActiveTime_[source] = Clock::UnscaledNow();
  // This comes before the comparison below, so the very frame that wins the focus already goes to
  // the assistant.
  if (autoFocusOnActiveStream && !focusedStream_) SelectVoiceStream(source);
  if (source == focusedStream_) {
    // RegisterTranscriptionAPI is public and can give the focused speaker a loan. HearSilence
    // looks for a loan first, so his pauses would then miss the assistant.
    ReleaseForFocus(source);
    if (!HasRightRate(frame, "focused source", source.ToString()) || !realtimeAPI) return;
    return realtimeAPI->SendAudioMessage(PcmEncoder::Encode(frame.floatBuffer));
  }
  auto* session = SessionOf(source);
  if (!session) session = LendSession(source);
  if (!session || !HasRightRate(frame, "source", source.ToString())) return;
  session->SendAudioMessage(PcmEncoder::Encode(frame.floatBuffer));
}

/// The assistant hears the pauses of the focused speaker: so it knows when he has ended.
void ZevAIAgoraCommutator::HearSilence(const AgoraUser& source, const AgoraVADAudioFrame& frame) {
  // One who has a loan needs no silent samples sent: his pause commits what he said. This runs for
  // each silent frame, not just for the first of a pause.
  if (auto* session = SessionOf(source)) return session->SendAudioMessageCommit();
  // Without a focus the comparison holds as well, since no source equals an empty optional.
  if (source != focusedStream_ || frame.floatBuffer.empty() || !realtimeAPI) return;
  realtimeAPI->SendAudioMessage(PcmEncoder::Encode(frame.floatBuffer));
}

void ZevAIAgoraCommutator::SendTranscriptionToOpenAI(const std::string& transcript,
                                                     const std::string& sourceId) {
  if (realtimeAPI) realtimeAPI->SendTextMessageFromOtherPlayer(transcript, sourceId);
}

// The sessions.

OpenAIRealtimeAPI* ZevAIAgoraCommutator::SessionOf(const AgoraUser& source) const {
  const auto found = loans_.find(source);
  return found == loans_.end() ? nullptr : found->second->session.Get();
}

OpenAIRealtimeAPI* ZevAIAgoraCommutator::LendSession(const AgoraUser& source) {
  if (transcriptionAPIs.empty()) return nullptr;  // only the focused speaker is listened to
  // The first free session in the order of the list is lent. If there is one and hall_2 has it,
  // hall_3 gets nullptr and HearVoice drops his frame; his next voice frame tries again.
  for (const auto& session : transcriptionAPIs) {
    const auto hasIt = [&](const auto& entry) { return entry.second->session == session; };
    if (!session || !session->IsActiveAndEnabled() || std::ranges::any_of(loans_, hasIt)) continue;
    LogInfo(Line("Assigning transcription API to source '{0}'", source.ToString()));
    RegisterTranscriptionAPI(source, *session);
    return session.Get();
  }
  LogWarning(Line("No available transcription API for source '{0}' out of {1} APIs",
                  source.ToString(), transcriptionAPIs.size()));
  for (const auto& [holder, loan] : loans_) {
    if (!loan->session) continue;
    LogWarning(Line("Registered source: {0} - {1}", loan->sourceId, loan->session->Describe()));
  }
  return nullptr;
}

void ZevAIAgoraCommutator::RegisterTranscriptionAPI(const AgoraUser& source,
                                                    OpenAIRealtimeAPI& session) {
  // For a new source this makes an empty entry, and for one who has a loan already the reset
  // replaces it, so nobody holds two.
  auto& loan = loans_[source];
  loan.reset(new Loan);
  loan->lender = this;
  loan->session = &session;
  loan->sourceId = source.ToString();
  // The loan is the listener, not the commutator. That way a transcript comes with the sourceId of
  // its speaker, and words completed after the loan was erased reach nobody.
  session.OnInputAudioTranscriptionCompletedEvent.Add(loan.get(), &Loan::PassOn);
}

void ZevAIAgoraCommutator::UnregisterTranscriptionAPI(const AgoraUser& source) {
  if (loans_.erase(source) == 0) return;
  LogInfo(Line("Releasing transcription API for source {0}", source.ToString()));
}

void ZevAIAgoraCommutator::ReleaseForFocus(const AgoraUser& source) {
  if (!loans_.contains(source)) return;
  LogInfo(Line("Releasing transcription API for focused source '{0}'", source.ToString()));
  UnregisterTranscriptionAPI(source);
}

// The focus.

void ZevAIAgoraCommutator::SelectVoiceStream(std::optional<AgoraUser> source) {
  focusedStream_ = source;
  if (!source) return;
  ReleaseForFocus(*source);
  // A new focus counts as activity, so its holder has the whole sourceTimeout to say something.
  // The entry is needed as well: DropSilentSources looks only at sources in this map, and a focus
  // without one would not time out.
  sourceLastActiveTime_[*source] = Clock::UnscaledNow();
}

void ZevAIAgoraCommutator::SelectVoiceStream(const std::string& combinedId) {
  // The id is parsed before anything changes, so one that throws leaves the focus as it was.
  SelectVoiceStream(combinedId.empty() ? std::nullopt : std::optional(AgoraUser(combinedId)));
}

void ZevAIAgoraCommutator::AnnounceFocus() {
  const std::string focus = focusedStream_ ? focusedStream_->ToString() : "";
  // The comparison is with what was last announced, so a focus that changes and returns between
  // two frames goes unmentioned.
  if (focus == focusedStreamIdString_) return;
  LogInfo(Line("Switching to focused stream to '{0}' from '{1}'", focus, focusedStreamIdString_));
  // Set before the event is raised, so that listeners who ask for focusedStreamIdString() get the
  // new value.
  focusedStreamIdString_ = focus;
  OnFocusedStreamChanged.Raise(focus);
}

void ZevAIAgoraCommutator::HighlightFocusedStream() {
  if (!highlightIndicator) return;
  // Also the place if the chat knows no speaker with the focused uid. If there is no spatial chat
  // at all, the indicator stays where it was.
  const Component* marked = this;
  if (focusedStream_) {
    const auto& owner = voice::AgoraMainBehaviour::instance;
    const auto* chat = owner ? owner->Owner().Get<voice::AgoraSpatialAudioChat>() : nullptr;
    if (!chat) return;
    if (const auto* speaker = chat->GetSpeakerByUID(focusedStream_->uid)) marked = speaker;
  }
  highlightIndicator->GetTransform().SetPosition(marked->GetTransform().Position());
}

void ZevAIAgoraCommutator::DropSilentSources() {
  const auto timeOf = [](const auto& entry) { return entry.second; };
  const auto isSilent = [&](double time) { return Clock::UnscaledNow() - time > sourceTimeout; };
  // Beyond saving work, this ensures that the map has an entry below, without which max_element
  // would have nothing to point to.
  if (std::ranges::none_of(sourceLastActiveTime_, isSilent, timeOf)) return;

  // The loop works on a copy because it erases from the map and PassFocusOn writes to it.
  // lastActive refers into the copy and so stays valid throughout.
  const auto tracked = sourceLastActiveTime_;
  const AgoraUser& lastActive = std::ranges::max_element(tracked, {}, timeOf)->first;
  for (const auto& [source, time] : tracked) {
    if (!isSilent(sourceLastActiveTime_.at(source))) continue;  // he may have got the focus by now
    sourceLastActiveTime_.erase(source);
    if (source == focusedStream_) {
      PassFocusOn(lastActive);
      continue;
    }
    LogInfo(Line("Source '{0}' timed out due to inactivity. Unregistering its transcription API.",
                 source.ToString()));
    UnregisterTranscriptionAPI(source);
  }
}

// Expects that somebody has the focus. The text is made first, as SelectVoiceStream replaces the
// name that it tells.
void ZevAIAgoraCommutator::PassFocusOn(const AgoraUser& lastActive) {
  const auto silent =
      Line("Focused source '{0}' timed out due to inactivity", focusedStream_->ToString());
  // If he is himself the last active one, nobody tracked has spoken since, so all the others are
  // past the timeout too and there is nobody to turn to.
  if (lastActive != focusedStream_) {
    LogInfo(silent + ". Changing focus to last active source '" + lastActive.ToString() + "'");
    return SelectVoiceStream(lastActive);
  }
  LogInfo(silent + " after " + ToText(sourceTimeout) +
          " seconds. No other active sources to switch to. Releasing focus.");
  focusedStream_.reset();
  if (!realtimeAPI) return;
  realtimeAPI->SendSystemMessageAndCreateResponse(
      "[If you have unanswered questions from other users, try continuing the conversation or call "
      "them out specifically. If not, just ignore and wait for new input.]");
}

}  // namespace zevrin::assistant::world
