#pragma once
#include <boost/describe/class.hpp>

#include "voice/BaseVideoManager.h"

namespace zevrin::voice {

/// The gallery of the channel beside it: a surface for each who shows something there.
class ZevAgoraVideoManager : public BaseVideoManager {
 public:
  engine::Ref<engine::Transform> videoSpawnPoint;  // the surfaces come below it
  engine::Ref<VideoSurface> videoSurfaceTemplate;

  std::vector<engine::SceneObject*> GetUserVideos() const override;
  VideoSurface* SetupVideoSurfaceForUser(std::uint32_t uid, rtc::VIDEO_SOURCE_TYPE source) override;
  bool RemoveUserVideoSurface(std::uint32_t uid) override;
  void DisableVideoSurface() override;

 protected:
  void WhenEnabled() override;
  void OnVideoPublished(bool isPublishing) override;

 private:
  std::map<std::uint32_t, engine::Ref<VideoSurface>> surfaces_;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraVideoManager, (BaseVideoManager),
                      (videoSpawnPoint, videoSurfaceTemplate))

}  // namespace zevrin::voice
