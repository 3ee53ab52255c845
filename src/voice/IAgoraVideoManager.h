#pragma once
#include <cstdint>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "voice/VideoSurface.h"
#include "voice/rtc/RtcTypes.h"

namespace zevrin::voice {

/// Decides on which surfaces those are seen who show something in a channel. User 0 is the player
/// himself.
class IAgoraVideoManager {
 public:
  virtual ~IAgoraVideoManager() = default;

  /// The objects on which somebody is seen.
  virtual std::vector<engine::SceneObject*> GetUserVideos() const = 0;
  /// Lets somebody be seen. None when there is no room for him.
  virtual VideoSurface* SetupVideoSurfaceForUser(std::uint32_t uid,
                                                 rtc::VIDEO_SOURCE_TYPE source) = 0;
  /// False when he wasn't seen.
  virtual bool RemoveUserVideoSurface(std::uint32_t uid) = 0;
  /// Removes all.
  virtual void DisableVideoSurface() = 0;
};

}  // namespace zevrin::voice
