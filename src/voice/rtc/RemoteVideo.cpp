/*
 * Turns arriving pieces into the newest picture. Receive joins them and queues readable pictures
 * in waiting_, Unpack hands the whole queue to the background, and Give takes the result and
 * starts on what has come since. Just one batch is unpacked at a time, as the decoder needs
 * pictures in order.
 */
#include "voice/rtc/RemoteVideo.h"

#include "engine/loop/Background.h"
#include "engine/loop/Clock.h"

namespace zevrin::voice::rtc {

using engine::Picture, engine::VideoDecoder;

namespace {

constexpr std::size_t kMostWaiting = 15;  // a second of them

std::shared_ptr<const Picture> Read(VideoDecoder& decoder, const std::vector<std::string>& packed) {
  std::optional<Picture> newest;
  for (const auto& octets : packed) {
    // Each is decoded, though just the last is kept, because later ones build on those before.
    newest = decoder.Decode(octets);
    if (!newest) return nullptr;
  }
  return std::make_shared<const Picture>(std::move(*newest));
}

}  // namespace

void RemoteVideo::Receive(std::uint32_t number, std::string_view piece) {
  octets_ += piece.size();
  // The delay counts from the first piece after an idle time.
  if (waiting_.empty() && !isUnpacking_) begun_ = engine::Clock::UnscaledNow();
  auto packed = joiner_.Add(number, piece);
  if (!packed) return;
  if (packed->whole) {
    waiting_.clear();
    needsWhole_ = false;
  } else if (number != last_ + 1 || waiting_.size() == kMostWaiting) {
    needsWhole_ = true;
  }
  last_ = number;
  if (needsWhole_) return;
  waiting_.push_back(std::move(packed->octets));
  Unpack();
}

void RemoteVideo::Unpack() {
  if (isUnpacking_ || waiting_.empty()) return;
  isUnpacking_ = true;
  if (!decoder_) decoder_ = std::make_shared<VideoDecoder>();
  const auto reading =
      engine::InBackground([decoder = decoder_, packed = std::exchange(waiting_, {})] {
        return Read(*decoder, packed);
      });
  // The video may be gone by the time the result is here.
  reading.WhenDone([self = weak_from_this(), reading] {
    if (const auto video = self.lock()) video->Give(reading.Result());
  });
}

void RemoteVideo::Give(std::shared_ptr<const Picture> picture) {
  isUnpacking_ = false;
  if (picture) {
    newest_ = std::move(picture);
    isNew_ = true;
    delay_ = engine::Clock::UnscaledNow() - begun_;
  } else {
    needsWhole_ = true;
    waiting_.clear();
  }
  Unpack();
}

}  // namespace zevrin::voice::rtc
