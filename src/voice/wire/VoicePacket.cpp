/*
 * Turns a voice packet into the octets of one datagram and back. Write and Read share one layout:
 * mark, kind, length of the channel's name, the name, user, number, and then the content up to the
 * end. WriteSpeakers and ReadSpeakers do the same for lists that travel as content, so a change to
 * one of a pair needs the same change in the other.
 */
#include "voice/wire/VoicePacket.h"

namespace zevrin::voice::wire {
namespace {

// The first octets of every packet; the last is the version.
constexpr std::string_view kMark{"ZV\2"};
constexpr std::size_t kNumberSize = 4;

// The highest octet goes first on any machine: 258 is appended as 0, 0, 1, 2.
void Append(std::string& octets, std::uint32_t number) {
  for (int shift = 24; shift >= 0; shift -= 8) octets += static_cast<char>(number >> shift);
}

// Takes four octets off the front without checking that they are there, so callers compare sizes
// first.
std::uint32_t TakeNumber(std::string_view& octets) {
  std::uint32_t number = 0;
  for (std::size_t i = 0; i < kNumberSize; ++i) {
    number = number << 8 | static_cast<unsigned char>(octets[i]);
  }
  octets.remove_prefix(kNumberSize);
  return number;
}

}  // namespace

std::string VoicePacket::Write() const {
  std::string octets(kMark);
  octets += static_cast<char>(kind);
  octets += static_cast<char>(channel.size());
  octets += channel;
  Append(octets, user);
  Append(octets, number);
  return octets + content;
}

std::optional<VoicePacket> VoicePacket::Read(std::string_view octets) {
  if (!octets.starts_with(kMark) || octets.size() < kMark.size() + 2) return std::nullopt;
  octets.remove_prefix(kMark.size());
  const auto kind = static_cast<Kind>(octets[0]);
  const std::size_t nameSize = static_cast<unsigned char>(octets[1]);
  octets.remove_prefix(2);
  // Kinds beyond the last enumerator are refused. A name of 5 octets needs 13 here: 5 + 4 + 4.
  if (kind > Kind::Watch || octets.size() < nameSize + 2 * kNumberSize) return std::nullopt;
  VoicePacket packet{.kind = kind, .channel = std::string(octets.substr(0, nameSize))};
  octets.remove_prefix(nameSize);
  packet.user = TakeNumber(octets);
  packet.number = TakeNumber(octets);
  packet.content = octets;
  return packet;
}

std::string VoicePacket::WriteSpeakers(const std::vector<Speaker>& speakers) {
  std::string content;
  for (const auto& speaker : speakers) {
    Append(content, speaker.user);
    content += static_cast<char>(speaker.shows);
  }
  return content;
}

std::vector<VoicePacket::Speaker> VoicePacket::ReadSpeakers(std::string_view content) {
  std::vector<Speaker> speakers;
  // A record has five octets, so an incomplete one at the end is dropped: 12 octets give two
  // speakers.
  while (content.size() > kNumberSize) {
    const auto user = TakeNumber(content);
    speakers.push_back({user, content[0] != 0});
    content.remove_prefix(1);
  }
  return speakers;
}

}  // namespace zevrin::voice::wire
