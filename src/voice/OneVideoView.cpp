/*
 * Shows one person at a time on a single surface, which other views may share, and counts the
 * views in which the player himself is streaming. Show() points the surface at a person and
 * remembers the channel's name; removal goes through DisableVideoSurface(), which acts only while
 * the surface still bears that name.
 */
#include "voice/OneVideoView.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "voice/AgoraMainBehaviour.h"

namespace zevrin::voice {

std::vector<engine::SceneObject*> OneVideoView::GetUserVideos() const {
  if (!videoSurface) return {};
  return {&videoSurface->Owner()};
}

VideoSurface* OneVideoView::Show(std::uint32_t uid, rtc::VIDEO_SOURCE_TYPE source) {
  if (!videoSurface || !Channel()) {
    engine::LogError("There is no surface to see somebody on", this);
    return nullptr;
  }
  auto& object = videoSurface->Owner();
  // OnRemoteVideoStats() finds people by this name among the active objects; without it each
  // report with a bitrate would set him up again.
  object.name = std::to_string(uid);
  object.SetActive(true);
  engine::LogInfo(engine::Format("[{0}] {1} SetupVideoSurface for {2} {3}", Owner().name,
                                 Channel()->channelName, uid, source));
  shownIn_ = Channel()->channelName;
  videoSurface->SetForUser(uid, shownIn_, source);
  videoSurface->SetEnable(true);
  return videoSurface.Get();
}

bool OneVideoView::RemoveUserVideoSurface(std::uint32_t uid) {
  if (!videoSurface || videoSurface->Uid() != uid) return false;
  DisableVideoSurface();
  return true;
}

// Other channels may use the same surface.
void OneVideoView::DisableVideoSurface() {
  // An empty name means that this view has shown nobody yet. If it showed "a" and another view has
  // since set the surface to "b", the names differ and the other's picture stays.
  if (!videoSurface || shownIn_.empty() || videoSurface->ChannelId() != shownIn_) return;
  videoSurface->SetEnable(false);
  videoSurface->Owner().SetActive(false);
}

void OneVideoView::WhenDisabled() {
  // Letting go of the channel hides the surface but leaves the count alone, so a view that is
  // disabled while streaming has to be taken out of it separately.
  BaseVideoManager::WhenDisabled();
  SetStreaming(false);
}

void OneVideoView::SetStreaming(bool isStreaming) {
  // Only a real change goes on, so repeated calls can't count a view twice. With two views
  // streaming, the first to stop brings the count from 2 to 1 and still raises true; the second
  // brings it to 0 and raises false.
  if (std::exchange(isStreaming_, isStreaming) == isStreaming) return;
  streamingViews_ += isStreaming ? 1 : -1;
  (isStreaming ? onStartedVideoStreaming : onStoppedVideoStreaming).Raise();
  if (auto* owner = AgoraMainBehaviour::instance.Get()) {
    owner->onAnyChannelPublishingVideo.Raise(streamingViews_ > 0);
  }
}

}  // namespace zevrin::voice
