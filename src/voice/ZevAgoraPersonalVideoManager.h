#pragma once
#include "voice/OneVideoView.h"

namespace zevrin::voice {

/// Lets the one be seen whose personal channel it is told, wherever that channel is in the scene:
/// above his avatar, for instance.
class ZevAgoraPersonalVideoManager : public OneVideoView {
 public:
  /// By user or name, as soon as there is such a channel.
  void SetupForChannel(std::uint32_t uid) { SetupForChannel(std::to_string(uid)); }
  void SetupForChannel(const std::string& channelName);
  void SetupForChannel(engine::Ref<ZevAgoraChannelManager> channel);

  VideoSurface* SetupVideoSurfaceForUser(std::uint32_t uid, rtc::VIDEO_SOURCE_TYPE source) override;

 protected:
  void OnVideoPublished(bool isPublishing) override;
  void OnRemoteVideoState(const std::string& channelName, std::uint32_t uid,
                          bool isActive) override;

 private:
  engine::Routine WaitForChannel(std::string name);

  engine::RunningRoutine waiting_;
};
BOOST_DESCRIBE_STRUCT(ZevAgoraPersonalVideoManager, (OneVideoView), ())

}  // namespace zevrin::voice
