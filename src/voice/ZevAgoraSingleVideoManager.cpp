#include "voice/ZevAgoraSingleVideoManager.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::voice {

using engine::Format, engine::LogInfo, engine::LogWarning;

void ZevAgoraSingleVideoManager::WhenEnabled() {
  SetChannel(Owner().Get<ZevAgoraChannelManager>());
}

VideoSurface* ZevAgoraSingleVideoManager::SetupVideoSurfaceForUser(std::uint32_t uid,
                                                                   rtc::VIDEO_SOURCE_TYPE source) {
  if (!videoSurface) videoSurface = VideoSurface::FindInScenes();
  if (uid == 0 || !Channel() || !Channel()->IsPublishingVideo()) return Show(uid, source);
  if (!giveAwayStream) {
    LogWarning(Format("[ZevSingleVideoManager] Oops. Someone else is streaming! That shouldn't "
                      "happen! My uid: {0} other: {1} ",
                      Channel()->Connection().localUid, uid),
               this);
    return nullptr;
  }
  LogInfo(
      Format("[ZevSingleVideoManager] Someone else has started streaming instead of local "
             "user. Mute local video. Give away streaming surface for {0} ",
             uid));
  Channel()->AllowVideoStreaming(false);
  return Show(uid, rtc::VIDEO_SOURCE_REMOTE);
}

void ZevAgoraSingleVideoManager::OnVideoPublished(bool isPublishing) {
  if (IsTaken()) {
    if (Channel()->WantsToPublishVideo()) {
      LogWarning(Format("[ZevSingleVideoManager] Can't change local streaming! Someone else is "
                        "already streaming: {0} ",
                        videoSurface->Uid()),
                 this);
    }
    SetStreaming(false);
    if (Channel()->videoStreamingAllowed) Channel()->AllowVideoStreaming(false);
  } else {
    if (!isPublishing) RemoveUserVideoSurface(0);
    SetStreaming(isPublishing);
  }
}

}  // namespace zevrin::voice
