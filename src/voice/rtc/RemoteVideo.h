#pragma once
#include <memory>
#include <vector>

#include "engine/media/VideoDecoder.h"
#include "voice/rtc/PictureJoiner.h"

namespace zevrin::voice::rtc {

/// What somebody else shows, as it arrives. Pictures are unpacked in the background; those that
/// can't be read, for one before them was lost, are left out. Main thread only.
class RemoteVideo : public std::enable_shared_from_this<RemoteVideo> {
 public:
  void Receive(std::uint32_t number, std::string_view piece);

  /// Nothing more can be seen until a whole picture comes.
  bool NeedsWhole() const { return needsWhole_; }
  /// None until the first is here.
  const std::shared_ptr<const engine::Picture>& Newest() const { return newest_; }

  // Since the last call.
  std::size_t TakeOctets() { return std::exchange(octets_, 0); }
  bool TakeIsNew() { return std::exchange(isNew_, false); }
  /// How long the newest one was on its way through here, in seconds.
  double Delay() const { return delay_; }

 private:
  void Unpack();
  void Give(std::shared_ptr<const engine::Picture> picture);

  PictureJoiner joiner_;
  std::uint32_t last_ = 0;
  bool needsWhole_ = true;
  std::vector<std::string> waiting_;

  bool isUnpacking_ = false;
  std::shared_ptr<engine::VideoDecoder> decoder_;
  std::shared_ptr<const engine::Picture> newest_;
  bool isNew_ = false;

  std::size_t octets_ = 0;
  double begun_ = 0;
  double delay_ = 0;
};

}  // namespace zevrin::voice::rtc
