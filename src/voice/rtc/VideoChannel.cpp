/*
 * Carries the pictures of one channel both ways. Show passes the input's newest picture to the
 * sender, but only while Watch packets naming this user keep coming in. In the other direction See
 * notes that somebody here looks at a user, and Step then sends that user Watch packets and tells
 * how his pictures arrive. Receive serves both: a Watch packet renews the leave to send, and what
 * else comes from a known user goes to his RemoteVideo.
 */
#include "voice/rtc/VideoChannel.h"

#include <cmath>
#include <utility>

#include "engine/loop/Clock.h"

namespace zevrin::voice::rtc {

using engine::Clock;
using wire::VoicePacket;

namespace {

// Seconds.
constexpr double kWatchInterval = 1;
constexpr double kWholeInterval = 0.3;  // between requests for a whole picture
constexpr double kStatsInterval = 2;
constexpr double kFrozen = 3;

std::shared_ptr<const engine::Picture> Dark(const engine::VideoForm& form) {
  const auto pixels = static_cast<std::size_t>(form.width) * static_cast<std::size_t>(form.height);
  const std::vector<engine::Color32> black(pixels, {0, 0, 0, 255});
  return std::make_shared<const engine::Picture>(engine::Picture{form.width, form.height, black});
}

}  // namespace

VideoChannel::VideoChannel(RtcConnection connection, Link link)
    : connection_(std::move(connection)),
      link_(std::move(link)),
      since_(Clock::UnscaledNow()),
      sender_([this](std::uint32_t number, std::string piece) {
        link_.send({.kind = VoicePacket::Kind::Picture,
                    .channel = connection_.channelId,
                    .user = connection_.localUid,
                    .number = number,
                    .content = std::move(piece)});
      }) {}

int VideoChannel::Elapsed() const {
  return static_cast<int>((Clock::UnscaledNow() - since_) * 1000);
}

void VideoChannel::SetState(STREAM_PUBLISH_STATE state) {
  // The lambda holds the source and both states as they are now, so Show may change source_ right
  // after without altering the event.
  link_.raise([channel = connection_.channelId, source = source_,
               before = std::exchange(state_, state), state, elapsed = Elapsed()](auto& handler) {
    handler.OnVideoPublishStateChanged(source, channel, before, state, elapsed);
  });
}

void VideoChannel::Show(VideoInput* input, const engine::VideoForm& form) {
  const bool isAnother = input && input->source != source_;
  // Stays set over several frames, until the new source has delivered its first picture or nothing
  // is shown any more.
  showsFormer_ = input && (showsFormer_ || (Shows() && isAnother));
  // The old source has to be ended before source_ changes below, as SetState reports whatever
  // source_ holds.
  if (Shows() && (!input || isAnother)) SetState(PUB_STATE_NO_PUBLISHED);
  if (!input) return;
  if (!Shows()) {
    source_ = input->source;
    SetState(PUB_STATE_PUBLISHING);
    SetState(PUB_STATE_PUBLISHED);
  }
  // Returning before See matters: an input nobody asks gives its device back.
  if (Clock::UnscaledNow() - watched_ > VoicePacket::kWatchSeconds) return;
  auto picture = input->See();
  // See comes before this check so that a busy sender doesn't let the input fall asleep. Count
  // also rises with a failure, so a failed input gets past here without a picture.
  if (sender_.IsBusy() || input->Count() == shown_) return;
  if (picture) {
    showsFormer_ = false;
  } else {
    // Without a picture there is only one reason to send: the others still look at the former
    // source, and the new one has failed. A dark picture then replaces it.
    if (!showsFormer_ || !input->HasFailed()) return;
    picture = Dark(form);
    wholeIsWanted_ = true;
  }
  shown_ = input->Count();
  // The wish for a whole picture is cleared only here, so one that comes in while the sender is
  // busy waits for the next picture.
  sender_.Add(picture, std::exchange(wholeIsWanted_, false), form);
}

void VideoChannel::TellState(std::uint32_t uid, REMOTE_VIDEO_STATE state) {
  link_.raise([connection = connection_, uid, state, elapsed = Elapsed()](auto& handler) {
    handler.OnRemoteVideoStateChanged(connection, uid, state, elapsed);
  });
}

// Compares the new set with the known users: whoever is missing is told as stopped and loses his
// decoder, whoever is new starts with a fresh one, and the rest keep theirs.
void VideoChannel::SetOthers(const std::set<std::uint32_t>& users) {
  std::erase_if(others_, [&](const auto& each) {
    if (users.contains(each.first)) return false;
    TellState(each.first, REMOTE_VIDEO_STATE_STOPPED);
    return true;
  });
  for (const auto uid : users) {
    if (others_.try_emplace(uid).second) TellState(uid, REMOTE_VIDEO_STATE_STARTING);
  }
}

std::shared_ptr<const engine::Picture> VideoChannel::See(std::uint32_t uid) {
  const auto other = others_.find(uid);
  if (other == others_.end()) return nullptr;
  // Watch reads this time; once it is more than a second old, that user is no longer asked, unless
  // he has stalled.
  other->second.seen = Clock::UnscaledNow();
  return other->second.video->Newest();
}

void VideoChannel::Receive(const VoicePacket& packet) {
  if (packet.kind == VoicePacket::Kind::Watch) {
    if (packet.number != connection_.localUid) return;
    watched_ = Clock::UnscaledNow();
    // Adds to an earlier wish, so that a plain Watch from one viewer doesn't cancel another's
    // request for a whole picture.
    wholeIsWanted_ |= !packet.content.empty();
  } else if (const auto other = others_.find(packet.user); other != others_.end()) {
    other->second.video->Receive(packet.number, packet.content);
  }
}

void VideoChannel::Step() {
  for (auto& [uid, other] : others_) Watch(uid, other);
}

void VideoChannel::Watch(std::uint32_t uid, Other& other) {
  const double now = Clock::UnscaledNow();
  // A stalled user is asked on even if nobody looks, until the statistics show that something came
  // again.
  if (now - other.seen > kWatchInterval && !other.isStalled) {
    // Moving both times along keeps the unwatched span out of the frozen check and out of the next
    // bitrate.
    other.came = other.told = now;  // nothing is missed
    return;
  }
  const bool needsWhole = other.video->NeedsWhole();
  // A missing whole picture is asked for every 0.3 s instead of every second, since waiting for it
  // holds up the display.
  if (now - other.asked >= (needsWhole ? kWholeInterval : kWatchInterval)) {
    other.asked = now;
    link_.send({.kind = VoicePacket::Kind::Watch,
                .channel = connection_.channelId,
                .user = connection_.localUid,
                .number = uid,
                .content = needsWhole ? "w" : ""});
  }
  if (other.video->TakeIsNew()) {
    other.came = now;
    if (!std::exchange(other.flows, true)) TellState(uid, REMOTE_VIDEO_STATE_DECODING);
  } else if (other.flows && now - other.came > kFrozen) {
    other.flows = false;
    TellState(uid, REMOTE_VIDEO_STATE_FROZEN);
  }
  if (now - other.told >= kStatsInterval) TellStats(uid, other);
}

void VideoChannel::TellStats(std::uint32_t uid, Other& other) {
  const double now = Clock::UnscaledNow();
  const auto& picture = other.video->Newest();
  // For example, 50,000 octets in 2 s are 400 kilobits, told as 200. Rounding up turns even a
  // single octet into 1, so that 0, which marks the user as stalled, means that nothing came.
  const double kilobits = static_cast<double>(other.video->TakeOctets()) * 8 / 1000;
  const RemoteVideoStats stats{.uid = uid,
                               .width = picture ? picture->width : 0,
                               .height = picture ? picture->height : 0,
                               .receivedBitrate = static_cast<int>(
                                   std::ceil(kilobits / (now - std::exchange(other.told, now)))),
                               .delay = static_cast<int>(other.video->Delay() * 1000)};
  other.isStalled = stats.receivedBitrate == 0;
  link_.raise([connection = connection_, stats](auto& handler) {
    handler.OnRemoteVideoStats(connection, stats);
  });
}

}  // namespace zevrin::voice::rtc
