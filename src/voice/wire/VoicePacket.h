#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zevrin::voice::wire {

/// What clients and the voice relay tell each other, one in each datagram. A client says again and
/// again in which channels it is and hears each time who speaks there; so a lost datagram needs no
/// repeating, and whoever falls silent has left.
struct VoicePacket {
  enum class Kind : std::uint8_t {
    Present,   // from a client: I am here. Number: which of its joins. Content: a Presence
    Absent,    // from a client: I have left. Number: which of its joins
    Speakers,  // to a client: those who speak here. Number: its join. Content: Speaker records
    Sound,     // from and to clients. User: who speaks. Number: counts 20 ms. Content: Opus
    Picture,  // from and to clients. User: who shows it. Number: counts them. Content: a part of it
    Watch,    // from a client: I want to see somebody. Number: whom; he gets the packet, too.
              // Content: something if only a whole picture helps
  };
  enum Presence : char { kSpeaks = 1, kListens = 2, kShows = 4 };
  /// Pictures go to nobody who hasn't said for so long that he wants to see them.
  static constexpr int kWatchSeconds = 3;

  Kind kind = Kind::Present;
  std::string channel;  // up to 255 octets
  std::uint32_t user = 0;
  std::uint32_t number = 0;
  std::string content;

  std::string Write() const;
  /// None when the datagram is no such packet.
  static std::optional<VoicePacket> Read(std::string_view octets);

  struct Speaker {
    std::uint32_t user = 0;
    bool shows = false;  // pictures, too
  };
  static std::string WriteSpeakers(const std::vector<Speaker>& speakers);
  static std::vector<Speaker> ReadSpeakers(std::string_view content);
};

}  // namespace zevrin::voice::wire
