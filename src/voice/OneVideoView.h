#pragma once
#include <boost/describe/class.hpp>

#include "voice/BaseVideoManager.h"

namespace zevrin::voice {

/// Base of video managers with one surface, on which one person at a time is seen. Its object is
/// hidden while there is nobody.
class OneVideoView : public BaseVideoManager {
 public:
  engine::Ref<VideoSurface> videoSurface;
  engine::Event<> onStartedVideoStreaming;  // the player himself is seen
  engine::Event<> onStoppedVideoStreaming;

  std::vector<engine::SceneObject*> GetUserVideos() const override;
  bool RemoveUserVideoSurface(std::uint32_t uid) override;
  void DisableVideoSurface() override;

  bool IsStreaming() const { return isStreaming_; }

 protected:
  VideoSurface* Show(std::uint32_t uid, rtc::VIDEO_SOURCE_TYPE source);
  void SetStreaming(bool isStreaming);

  void WhenDisabled() override;

 private:
  std::string shownIn_;  // the name that its channel had when somebody was shown last
  bool isStreaming_ = false;
  inline static int streamingViews_ = 0;  // of all there are
};
BOOST_DESCRIBE_STRUCT(OneVideoView, (BaseVideoManager),
                      (videoSurface, onStartedVideoStreaming, onStoppedVideoStreaming))

}  // namespace zevrin::voice
