/*
 * Shows the video of one channel: the player's own under user id 0, or a remote user's under his.
 * Given a name, it looks for the channel frame by frame and then binds itself to it; after that,
 * reports of publishing and of remote video open and close the surface.
 */
#include "voice/ZevAgoraPersonalVideoManager.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::voice {

using engine::Format, engine::LogInfo, engine::LogWarning;

void ZevAgoraPersonalVideoManager::SetupForChannel(const std::string& channelName) {
  // Only one wait may run, or an older name whose channel turns up late would replace the newer
  // one.
  waiting_.Stop();
  waiting_ = StartRoutine(WaitForChannel(channelName));
}

engine::Routine ZevAgoraPersonalVideoManager::WaitForChannel(std::string name) {
  while (!ZevAgoraChannelManager::Find(name)) co_await engine::NextFrame();
  SetupForChannel(ZevAgoraChannelManager::Find(name));
}

void ZevAgoraPersonalVideoManager::SetupForChannel(engine::Ref<ZevAgoraChannelManager> channel) {
  if (channel == Channel()) return;
  LogInfo("[PersonalVideoManager] Initializing for channel: " + channel->channelName);
  SetChannel(channel);
}

VideoSurface* ZevAgoraPersonalVideoManager::SetupVideoSurfaceForUser(
    std::uint32_t uid, rtc::VIDEO_SOURCE_TYPE source) {
  // User 0 passes, being the player himself. A remote user is refused with null while the player
  // publishes video here.
  if (uid == 0 || !Channel() || !Channel()->IsPublishingVideo()) return Show(uid, source);
  LogWarning(Format("[PersonalVideoManager] Oops. Someone else is streaming! That shouldn't "
                    "happen! My uid: {0} other: {1} ",
                    Channel()->Connection().localUid, uid),
             this);
  return nullptr;
}

void ZevAgoraPersonalVideoManager::OnVideoPublished(bool isPublishing) {
  SetStreaming(isPublishing);
  if (isPublishing) {
    SetupVideoSurfaceForUser(0, Channel()->IsSharingScreen() ? rtc::VIDEO_SOURCE_SCREEN_PRIMARY
                                                             : rtc::VIDEO_SOURCE_CAMERA_PRIMARY);
  } else {
    RemoveUserVideoSurface(0);
  }
}

void ZevAgoraPersonalVideoManager::OnRemoteVideoState(const std::string&, std::uint32_t uid,
                                                      bool isActive) {
  if (isActive) {
    SetupVideoSurfaceForUser(uid, rtc::VIDEO_SOURCE_REMOTE);
  } else {
    RemoveUserVideoSurface(uid);
  }
}

}  // namespace zevrin::voice
