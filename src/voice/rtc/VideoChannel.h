#pragma once
#include <map>
#include <set>

#include "voice/rtc/RemoteVideo.h"
#include "voice/rtc/VideoInput.h"
#include "voice/rtc/VideoSender.h"
#include "voice/wire/VoicePacket.h"

namespace zevrin::voice::rtc {

/// The pictures of one channel: what this client shows there, and what others do. They travel only
/// while somebody looks at them. Main thread only.
class VideoChannel {
 public:
  /// How it reaches the others, and the engine's event handler.
  struct Link {
    std::function<void(const wire::VoicePacket&)> send;
    std::function<void(RtcEvent)> raise;
  };
  VideoChannel(RtcConnection connection, Link link);
  VideoChannel(const VideoChannel&) = delete;
  VideoChannel& operator=(const VideoChannel&) = delete;

  /// What this client shows now; none ends it. To be told each frame.
  void Show(VideoInput* input, const engine::VideoForm& form);
  bool Shows() const { return state_ == PUB_STATE_PUBLISHED; }

  /// Who else shows something.
  void SetOthers(const std::set<std::uint32_t>& users);
  /// The newest picture of another, none if there is none yet. Ask again and again: whoever isn't
  /// asked for sends nothing.
  std::shared_ptr<const engine::Picture> See(std::uint32_t uid);

  /// A picture, or that somebody wants to see one.
  void Receive(const wire::VoicePacket& packet);
  /// Lives a frame.
  void Step();

 private:
  struct Other {
    std::shared_ptr<RemoteVideo> video = std::make_shared<RemoteVideo>();
    bool flows = false;      // and that was told
    bool isStalled = false;  // nothing came, and that was told
    double seen = -1e9;      // by somebody here
    double asked = -1e9;     // him to send
    double came = 0;         // something new
    double told = 0;         // how it comes
  };

  int Elapsed() const;
  void SetState(STREAM_PUBLISH_STATE state);
  void TellState(std::uint32_t uid, REMOTE_VIDEO_STATE state);
  void Watch(std::uint32_t uid, Other& other);
  void TellStats(std::uint32_t uid, Other& other);

  const RtcConnection connection_;
  const Link link_;
  const double since_;

  VIDEO_SOURCE_TYPE source_ = VIDEO_SOURCE_CAMERA_PRIMARY;
  STREAM_PUBLISH_STATE state_ = PUB_STATE_NO_PUBLISHED;
  double watched_ = -1e9;  // by somebody there
  bool wholeIsWanted_ = false;
  std::uint32_t shown_ = 0;
  /// The others still see what he showed before, such as his screen. They stop if nothing follows.
  bool showsFormer_ = false;
  VideoSender sender_;

  std::map<std::uint32_t, Other> others_;
};

}  // namespace zevrin::voice::rtc
