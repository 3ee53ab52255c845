/*
 * Takes pictures from a device in the background, one at a time, while somebody keeps calling See.
 * Step opens the device when a picture is due and closes it once nobody has asked for a second. A
 * failure drops the device, so that a later Step opens it anew.
 */
#include "voice/rtc/VideoInput.h"

#include <algorithm>
#include <utility>

#include "engine/core/Console.h"
#include "engine/loop/Background.h"
#include "engine/loop/Clock.h"

namespace zevrin::voice::rtc {

using engine::Clock;

namespace {

// In seconds.
constexpr double kPicturePatience = 1;  // after the last who asked
constexpr double kRetryInterval = 3;    // a camera may be plugged in again

}  // namespace

const std::shared_ptr<const engine::Picture>& VideoInput::See() {
  asked_ = Clock::UnscaledNow();
  return newest_;
}

void VideoInput::Close() {
  asked_ = -1e9;
  newest_.reset();
  const bool hasFailed = std::exchange(hasFailed_, false);
  // After a failure there is no device left, but its end is still told.
  if (!device_ && !hasFailed) return;
  // Some take their time to stop.
  engine::Background::Post([device = std::exchange(device_, nullptr)] {});
  tell_(LOCAL_VIDEO_STATE_STOPPED, "");
}

void VideoInput::Step(int picturesPerSecond) {
  const double now = Clock::UnscaledNow();
  if (now - asked_ > kPicturePatience) return Close();
  if (isTaking_ || now < due_) return;
  // With 10 pictures a second, one due at 5.0 and taken at 5.02 puts the next at 5.1, which keeps
  // the pace. After a long pause the present time wins, so nothing is caught up.
  due_ = std::max(due_ + 1.0 / picturesPerSecond, now);
  if (!device_) device_ = open_();
  Take();
}

void VideoInput::Take() {
  isTaking_ = true;
  const auto taking = engine::InBackground(
      [device = device_, now = Clock::UnscaledNow()] { return device->Take(now); });
  taking.WhenDone([this, alive = std::weak_ptr(alive_), device = device_, taking] {
    if (alive.expired()) return;
    isTaking_ = false;
    // Otherwise a late picture would fill newest_ again after Close emptied it.
    if (device != device_) return;  // closed meanwhile
    try {
      if (!taking.Result()) return;
      hasFailed_ = false;
      if (!newest_) tell_(LOCAL_VIDEO_STATE_CAPTURING, "");
      newest_ = taking.Result();
      ++count_;
    } catch (const std::exception& failure) {
      Fail(failure.what());
    }
  });
}

void VideoInput::Fail(const std::string& reason) {
  due_ = Clock::UnscaledNow() + kRetryInterval;
  device_.reset();
  newest_.reset();
  // A failure counts as well, or VideoChannel::Show would take it for no change.
  ++count_;
  if (std::exchange(hasFailed_, true)) return;
  engine::LogWarning("Nothing can be shown to others: " + reason);
  tell_(LOCAL_VIDEO_STATE_FAILED, reason);
}

}  // namespace zevrin::voice::rtc
