/*
 * Encodes a picture in the background, cuts it into pieces and hands these on under one number;
 * callers check IsBusy first, as Add itself doesn't.
 */
#include "voice/rtc/VideoSender.h"

#include "engine/loop/Background.h"
#include "voice/rtc/PictureJoiner.h"

namespace zevrin::voice::rtc {

void VideoSender::Add(std::shared_ptr<const engine::Picture> picture, bool whole,
                      const engine::VideoForm& form) {
  isBusy_ = true;
  if (!encoder_ || form != form_) {
    encoder_ = std::make_shared<engine::VideoEncoder>(form);
    form_ = form;
    // A new encoder has no earlier picture to build on.
    whole = true;
  }
  const auto packing = engine::InBackground([encoder = encoder_, picture, whole] {
    return PictureJoiner::Cut(encoder->Encode(*picture, whole), whole);
  });
  packing.WhenDone([this, alive = std::weak_ptr(alive_), packing] {
    if (alive.expired()) return;
    isBusy_ = false;
    ++number_;
    for (const auto& piece : packing.Result()) send_(number_, piece);
  });
}

}  // namespace zevrin::voice::rtc
