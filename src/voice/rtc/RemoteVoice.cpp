#include "voice/rtc/RemoteVoice.h"

#include <opus/opus.h>

#include <algorithm>
#include <cmath>
#include <new>
#include <utility>

#include "engine/media/PcmEncoder.h"

namespace zevrin::voice::rtc {
namespace {

// In pieces of 20 ms.
constexpr std::size_t kAhead = 3;  // wait for these before the first is played
constexpr std::size_t kMost = 25;  // more than these would be heard too late
constexpr int kBridged = 3;        // lost ones in a row; then it is silence
constexpr int kPause = 100;        // so long his time goes on while he is silent
constexpr int kRestart = 50;       // a piece so much older than expected comes from a new beginning
constexpr int kSample = 50;        // so many tell how early pieces arrive
constexpr int kHaste = 16;  // a piece that is heard faster takes so many parts in place of one more

}  // namespace

void RemoteVoice::Closer::operator()(OpusDecoder* decoder) const {
  opus_decoder_destroy(decoder);
}

RemoteVoice::RemoteVoice() : decoder_(opus_decoder_create(kVoiceRate, 1, nullptr)) {
  if (!decoder_) throw std::bad_alloc();
}

void RemoteVoice::Receive(std::uint32_t number, std::string opus) {
  const std::lock_guard lock(mutex_);
  auto late = static_cast<std::int32_t>(next_ - number);
  const bool isPause = lost_ > kBridged;
  if (late > 0 && late <= lost_ && !isPause) {
    // It was only a moment too late: all is heard one piece later from now on.
    --next_;
    --lost_;
    --late;
  }
  if (late > 0 && late < kRestart && !isPause) return;
  if (late > 0) {
    waiting_.clear();
    playing_ = false;
    lost_ = 0;
    next_ = number;
  }
  if (playing_) NoteArrival(number);
  waiting_.emplace(number, std::move(opus));
  if (waiting_.size() <= kMost) return;
  waiting_.erase(waiting_.begin());
  next_ = waiting_.begin()->first;
}

// Those who draw few pictures a second send many pieces at once, and need the time that others have
// to make up for.
void RemoteVoice::NoteArrival(std::uint32_t number) {
  const auto early = static_cast<std::int32_t>(number - next_);
  leastEarly_ = arrived_ == 0 ? early : std::min(leastEarly_, early);
  if (++arrived_ < kSample) return;
  arrived_ = 0;
  shorter_ = std::max(leastEarly_ - static_cast<int>(kAhead), 0) * (kHaste + 1);
}

RemoteVoice::Due RemoteVoice::TakeDue(std::string& opus) {
  const std::lock_guard lock(mutex_);
  if (waiting_.empty() && !playing_) return Due::Silence;
  if (!playing_) {
    if (waiting_.size() < kAhead && ++held_ < static_cast<int>(kAhead)) return Due::Silence;
    playing_ = true;
    held_ = 0;
    next_ = waiting_.begin()->first;
  }
  auto due = waiting_.extract(next_++);
  if (due) {
    lost_ = 0;
    opus = std::move(due.mapped());
    return Due::Sound;
  }
  if (++lost_ <= kBridged) return Due::Lost;
  // Nothing was lost: he fell silent. What he says after a short pause is heard after one as long.
  if (lost_ < kPause) return Due::Silence;
  playing_ = false;
  next_ -= std::exchange(lost_, 0);
  return Due::Silence;
}

std::span<const float, RemoteVoice::kBlock> RemoteVoice::Next() {
  while (heard_.Size() < kBlock) HearPiece();
  heard_.Take(block_);
  return block_;
}

void RemoteVoice::HearPiece() {
  std::string opus;
  const Due due = TakeDue(opus);
  if (due == Due::Sound) isSpoken_ = VoiceEncoder::IsSpoken(opus);
  if (due == Due::Silence) {
    piece_.fill(0);
  } else {
    Decode(opus);
  }
  if (shorter_ == 0) {
    heard_.Write(piece_);
  } else {
    --shorter_;
    heard_.Write(engine::PcmEncoder::Resample(piece_, kHaste + 1, kHaste));
  }
}

// Without anything to decode, the decoder goes on as it thinks best.
void RemoteVoice::Decode(const std::string& opus) {
  const auto* octets = opus.empty() ? nullptr : reinterpret_cast<const unsigned char*>(opus.data());
  const int samples = opus_decode_float(decoder_.get(), octets, static_cast<int>(opus.size()),
                                        piece_.data(), static_cast<int>(piece_.size()), 0);
  std::fill(piece_.begin() + std::max(samples, 0), piece_.end(), 0.f);
  float peak = peak_;
  for (float& sample : piece_) {
    sample = std::clamp(sample, -1.f, 1.f);  // more would be heard at any distance
    peak = std::max(peak, std::abs(sample));
  }
  peak_ = peak;
}

}  // namespace zevrin::voice::rtc
