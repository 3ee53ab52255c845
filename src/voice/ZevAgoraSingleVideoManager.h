#pragma once
#include "voice/OneVideoView.h"

namespace zevrin::voice {

/// The stage of the channel beside it: one surface, for one streamer at a time. While the player is
/// seen there, others have to wait, or get it when he gives it away.
class ZevAgoraSingleVideoManager : public OneVideoView {
 public:
  bool giveAwayStream = false;

  VideoSurface* SetupVideoSurfaceForUser(std::uint32_t uid, rtc::VIDEO_SOURCE_TYPE source) override;

 protected:
  void WhenEnabled() override;
  void OnVideoPublished(bool isPublishing) override;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraSingleVideoManager, (OneVideoView), (giveAwayStream))

}  // namespace zevrin::voice
