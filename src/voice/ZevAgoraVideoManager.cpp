/*
 * Keeps a surface for each uid in surfaces_, copied from a template when first needed and
 * destroyed when its user is removed. The player's own is under uid 0. WhenEnabled sets the
 * channel, without which no surface is set up.
 */
#include "voice/ZevAgoraVideoManager.h"

#include "engine/core/Console.h"

namespace zevrin::voice {

void ZevAgoraVideoManager::WhenEnabled() {
  SetChannel(Owner().Get<ZevAgoraChannelManager>());
}

std::vector<engine::SceneObject*> ZevAgoraVideoManager::GetUserVideos() const {
  std::vector<engine::SceneObject*> objects;
  for (const auto& [uid, surface] : surfaces_) {
    if (surface) objects.push_back(&surface->Owner());
  }
  return objects;
}

VideoSurface* ZevAgoraVideoManager::SetupVideoSurfaceForUser(std::uint32_t uid,
                                                             rtc::VIDEO_SOURCE_TYPE source) {
  if (!Channel() || !videoSurfaceTemplate) {
    engine::LogError("There is no surface to see somebody on", this);
    return nullptr;
  }
  // A missing entry is made empty here. One whose surface is gone is empty too, so both get a new
  // copy; a living one is just set up again.
  auto& surface = surfaces_[uid];
  if (!surface) {
    auto& object = engine::Copy(videoSurfaceTemplate->Owner(), videoSpawnPoint.Get());
    object.name = std::to_string(uid);
    object.SetActive(true);
    surface = object.Get<VideoSurface>();
  }
  surface->SetForUser(uid, Channel()->channelName, source);
  surface->SetEnable(true);
  return surface.Get();
}

bool ZevAgoraVideoManager::RemoveUserVideoSurface(std::uint32_t uid) {
  // The entry goes even if its surface no longer exists; then there is nothing to destroy, and the
  // answer is false.
  const auto surface = surfaces_.extract(uid);
  if (!surface || !surface.mapped()) return false;
  engine::Destroy(&surface.mapped()->Owner());
  return true;
}

void ZevAgoraVideoManager::DisableVideoSurface() {
  for (auto* object : GetUserVideos()) engine::Destroy(object);
  surfaces_.clear();
}

void ZevAgoraVideoManager::OnVideoPublished(bool) {
  if (!Channel()->WantsToPublishVideo()) RemoveUserVideoSurface(0);
}

}  // namespace zevrin::voice
