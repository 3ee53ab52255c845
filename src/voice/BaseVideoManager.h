#pragma once
#include <boost/describe/class.hpp>

#include "engine/loop/Clock.h"
#include "voice/IAgoraVideoManager.h"
#include "voice/ZevAgoraChannelManager.h"

namespace zevrin::voice {

/// What all video managers do: whoever leaves their channel is seen no more, and nobody once the
/// player has left it.
class BaseVideoManager : public engine::Component, public IAgoraVideoManager {
 public:
  /// Brings the surfaces in line with what arrives: nothing, and he is seen no more.
  void OnRemoteVideoStats(const rtc::RtcConnection& connection, const rtc::RemoteVideoStats& stats);

 protected:
  /// The channel whose people are seen. None: no more.
  void SetChannel(engine::Ref<ZevAgoraChannelManager> channel);
  ZevAgoraChannelManager* Channel() const { return channel_.Get(); }
  /// Those that are told meanwhile have been there before him.
  bool HasJustCome() const { return came_ == engine::Clock::Frame(); }

  void WhenDisabled() override { SetChannel(nullptr); }

  /// The player shows something there, or no more.
  virtual void OnVideoPublished(bool isPublishing) = 0;
  virtual void OnRemoteVideoState(const std::string& /*channel*/, std::uint32_t /*uid*/,
                                  bool /*isActive*/) {}

 private:
  void OnConnected(bool isConnected);

  engine::Ref<ZevAgoraChannelManager> channel_;
  std::int64_t came_ = 0;  // the frame in which the player last joined it
};
BOOST_DESCRIBE_STRUCT(BaseVideoManager, (), (OnRemoteVideoStats))

}  // namespace zevrin::voice
