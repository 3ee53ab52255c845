#pragma once
#include <boost/describe/class.hpp>
#include <memory>
#include <string>

#include "engine/math/Vector.h"
#include "engine/media/Texture.h"
#include "engine/scene/Component.h"
#include "voice/rtc/RtcTypes.h"

namespace zevrin::voice {

/// Shows what somebody in a channel shows, on the renderer or the raw image of its object, which
/// takes on the shape of the pictures. Without one it isn't seen.
class VideoSurface : public engine::Component {
 public:
  /// The first one that there is, hidden ones included, but for those below a video manager: they
  /// are its own.
  static VideoSurface* FindInScenes();

  engine::Event<int, int> OnTextureSizeModify;  // width and height of the pictures
  float maxAspect = 2;

  /// User 0 is the player himself.
  void SetForUser(std::uint32_t uid, std::string channelId, rtc::VIDEO_SOURCE_TYPE source);
  void SetEnable(bool enable);
  std::uint32_t Uid() const { return uid_; }
  const std::string& ChannelId() const { return channel_; }

  /// Gives the object a shape, width by height. One that is too wide becomes lower instead.
  void UpdateAspect(float aspectRatio);

 protected:
  void WhenCreated() override { SetSeen(false); }
  void EachFrame() override;
  void WhenDestroyed() override;

 private:
  void SetSeen(bool isSeen);
  void Show(const engine::Picture& picture);

  std::uint32_t uid_ = 0;
  std::string channel_;
  rtc::VIDEO_SOURCE_TYPE source_ = rtc::VIDEO_SOURCE_CAMERA_PRIMARY;
  bool isOn_ = false;
  std::shared_ptr<const engine::Picture> shown_;
  engine::Ref<engine::Texture> texture_;

  float aspect_ = 0;
  engine::Vector3 originalScale_;
};
BOOST_DESCRIBE_STRUCT(VideoSurface, (), (OnTextureSizeModify, maxAspect, SetEnable, UpdateAspect))

/// Does nothing; there are scenes that name it.
class VideoSurfaceExt : public engine::Component {};
BOOST_DESCRIBE_STRUCT(VideoSurfaceExt, (), ())

}  // namespace zevrin::voice
