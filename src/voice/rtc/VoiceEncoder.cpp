/*
 * Cuts samples into pieces of 20 ms and packs each with Opus, leaving out lasting silence. Add
 * keeps the remainder for the next call and numbers each full piece, sent or not. What the program
 * says itself is marked by padding, which IsSpoken looks for at the other end.
 */
#include "voice/rtc/VoiceEncoder.h"

#include <opus/opus.h>

#include <algorithm>
#include <cmath>
#include <new>

namespace zevrin::voice::rtc {
namespace {

constexpr std::size_t kPiece = kVoiceRate / 50;
constexpr int kMostOctets = 1275;  // of one piece of Opus

// Whoever is softer than this for a quarter of a second is silent.
constexpr float kQuiet = 0.003f;
// The first 11 quiet pieces are still sent and the twelfth is left out, after 240 ms.
constexpr int kQuietPieces = 12;

// What the program says itself has padding, which every decoder skips, and nothing else has.
constexpr std::size_t kLeastPadding = 2;

// A packet of one frame needs one octet more for its frame count and one for the padding, so 80
// octets become 82.
void Pad(std::string& opus) {
  const auto size = static_cast<opus_int32>(opus.size());
  opus.resize(opus.size() + kLeastPadding);
  opus_packet_pad(reinterpret_cast<unsigned char*>(opus.data()), size, size + kLeastPadding);
}

}  // namespace

void VoiceEncoder::Closer::operator()(OpusEncoder* encoder) const {
  opus_encoder_destroy(encoder);
}

VoiceEncoder::VoiceEncoder(const VoiceQuality& quality)
    : encoder_(opus_encoder_create(kVoiceRate, 1, OPUS_APPLICATION_AUDIO, nullptr)) {
  if (!encoder_) throw std::bad_alloc();
  opus_encoder_ctl(encoder_.get(), OPUS_SET_COMPLEXITY(5));
  SetQuality(quality);
}

void VoiceEncoder::SetQuality(const VoiceQuality& quality) {
  opus_encoder_ctl(encoder_.get(), OPUS_SET_BITRATE(quality.bitsPerSecond));
  opus_encoder_ctl(encoder_.get(),
                   OPUS_SET_SIGNAL(quality.isMusic ? OPUS_SIGNAL_MUSIC : OPUS_SIGNAL_VOICE));
}

std::vector<VoiceEncoder::Piece> VoiceEncoder::Add(std::span<const float> samples, bool isSpoken) {
  waiting_.insert(waiting_.end(), samples.begin(), samples.end());
  std::vector<Piece> pieces;
  while (waiting_.size() >= kPiece) {
    // Counted before the silence check, so that left out pieces show as a gap in the numbers.
    ++number_;
    if (!IsSilence()) {
      std::string opus(kMostOctets, '\0');
      const int size =
          opus_encode_float(encoder_.get(), waiting_.data(), kPiece,
                            reinterpret_cast<unsigned char*>(opus.data()), kMostOctets);
      // Opus returns a negative number on failure; such a piece is dropped, though its number is
      // used up.
      opus.resize(std::max(size, 0));
      if (size > 0 && !isSpoken) Pad(opus);
      if (size > 0) pieces.push_back({number_, std::move(opus)});
    }
    waiting_.erase(waiting_.begin(), waiting_.begin() + kPiece);
  }
  return pieces;
}

bool VoiceEncoder::IsSpoken(const std::string& opus) {
  // In an Opus packet the low two bits of the first octet are 3 if a frame count follows in the
  // second, where 0x40 then stands for padding.
  constexpr char kAnyFrames = 3, kPadded = 0x40;
  return opus.size() < 2 || (opus[0] & kAnyFrames) != kAnyFrames || !(opus[1] & kPadded);
}

// The numbers go on, so what follows is not taken for earlier pieces.
void VoiceEncoder::Interrupt() {
  waiting_.clear();
  opus_encoder_ctl(encoder_.get(), OPUS_RESET_STATE);
}

// Moves the count of quiet pieces on, so it has to be called once for each piece, with at least
// kPiece samples waiting. One sample at or above kQuiet starts the count over.
bool VoiceEncoder::IsSilence() {
  const bool isQuiet = std::all_of(waiting_.begin(), waiting_.begin() + kPiece,
                                   [](float sample) { return std::abs(sample) < kQuiet; });
  quietPieces_ = isQuiet ? std::min(quietPieces_ + 1, kQuietPieces) : 0;
  return quietPieces_ == kQuietPieces;
}

}  // namespace zevrin::voice::rtc
