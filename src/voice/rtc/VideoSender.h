#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/media/VideoEncoder.h"

namespace zevrin::voice::rtc {

/// Sends pictures to others, packed in the background and in pieces. Main thread only.
class VideoSender {
 public:
  using Send = std::function<void(std::uint32_t number, std::string piece)>;
  explicit VideoSender(Send send) : send_(std::move(send)) {}

  /// While it packs one, others have to be left out.
  bool IsBusy() const { return isBusy_; }
  /// A whole picture helps those who have missed one.
  void Add(std::shared_ptr<const engine::Picture> picture, bool whole,
           const engine::VideoForm& form);

 private:
  Send send_;
  bool isBusy_ = false;
  std::uint32_t number_ = 0;
  engine::VideoForm form_;
  std::shared_ptr<engine::VideoEncoder> encoder_;
  std::shared_ptr<bool> alive_ = std::make_shared<bool>(true);
};

}  // namespace zevrin::voice::rtc
