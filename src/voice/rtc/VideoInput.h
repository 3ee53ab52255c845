#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/media/PictureSource.h"
#include "voice/rtc/RtcTypes.h"

namespace zevrin::voice::rtc {

/// What this client's camera sees, or its screen shows: in use only while somebody asks for it.
/// Main thread only; pictures are taken in the background.
class VideoInput {
 public:
  using Open = std::function<std::shared_ptr<engine::PictureSource>()>;
  using Tell = std::function<void(LOCAL_VIDEO_STATE state, const std::string& reason)>;
  VideoInput(VIDEO_SOURCE_TYPE source, Open open, Tell tell)
      : source(source), open_(std::move(open)), tell_(std::move(tell)) {}

  const VIDEO_SOURCE_TYPE source;

  /// The newest picture, none if there is none yet. Ask again and again.
  const std::shared_ptr<const engine::Picture>& See();
  /// How many there have been, and how often there was none.
  std::uint32_t Count() const { return count_; }
  bool HasFailed() const { return hasFailed_; }

  /// Gives the device back, until somebody asks again.
  void Close();
  /// Lives a frame.
  void Step(int picturesPerSecond);

 private:
  void Take();
  void Fail(const std::string& reason);

  Open open_;
  Tell tell_;
  std::shared_ptr<engine::PictureSource> device_;
  bool hasFailed_ = false;  // and is tried again now and then while somebody asks
  double asked_ = -1e9;
  double due_ = 0;
  bool isTaking_ = false;
  std::shared_ptr<const engine::Picture> newest_;
  std::uint32_t count_ = 0;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace zevrin::voice::rtc
