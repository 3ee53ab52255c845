#pragma once
#include <array>
#include <atomic>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <string>

#include "engine/media/RingBuffer.h"
#include "voice/rtc/VoiceEncoder.h"

struct OpusDecoder;

namespace zevrin::voice::rtc {

/// Somebody else's voice as it arrives. Pieces that overtake one another are put in order, lost
/// ones bridged. Whoever has fallen behind is heard a little faster until he has made up for it;
/// what would be heard far too late is left out.
class RemoteVoice {
 public:
  static constexpr std::size_t kBlock = kVoiceRate / 100;  // 10 ms

  RemoteVoice();

  /// From the network.
  void Receive(std::uint32_t number, std::string opus);

  /// The next 10 ms, silence when nothing is said. For one thread.
  std::span<const float, kBlock> Next();

  /// Whether he has said that himself, not his program.
  bool IsSpoken() const { return isSpoken_; }

  /// In percent.
  std::atomic<int> volume = 100;

  /// How loud it has been since the last call: up to 1.
  float TakePeak() { return peak_.exchange(0); }

 private:
  struct Closer {
    void operator()(OpusDecoder* decoder) const;
  };
  enum class Due { Silence, Sound, Lost };
  Due TakeDue(std::string& opus);
  void NoteArrival(std::uint32_t number);
  void HearPiece();
  void Decode(const std::string& opus);

  std::mutex mutex_;
  std::map<std::uint32_t, std::string> waiting_;  // by number
  bool playing_ = false;                          // else it waits for enough to be there
  std::uint32_t next_ = 0;
  int held_ = 0;  // how often the first piece has been made to wait
  int lost_ = 0;  // in a row
  int arrived_ = 0;
  int leastEarly_ = 0;            // of these: by so many pieces
  std::atomic<int> shorter_ = 0;  // so many pieces are still to be heard faster

  std::unique_ptr<OpusDecoder, Closer> decoder_;
  std::array<float, 2 * kBlock> piece_{};
  bool isSpoken_ = true;
  engine::RingBuffer<float> heard_{4 * kBlock};  // and not yet taken
  std::array<float, kBlock> block_{};
  std::atomic<float> peak_ = 0;
};

}  // namespace zevrin::voice::rtc
