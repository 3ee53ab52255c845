/*
 * Writes and checks the greeting, puts a 16-bit length before packets, and cuts received octets
 * into packets again. The reader collects pieces in one buffer and moves taken_ past what it has
 * given out.
 */
#include "quellin/wire/TcpFrames.h"

#include <stdexcept>

#include "quellin/foundation/ConnectionException.h"
#include "quellin/wire/InOctetStream.h"

namespace quellin::wire {
namespace {

constexpr std::uint16_t kMagicCode = 1337;

}  // namespace

void TcpGreeting::Serialize(OutOctetStream& stream) const {
  stream.WriteUint16(kMagicCode);
  stream.WriteUint64(uniqueRoomId);
}

TcpGreeting TcpGreeting::Deserialize(std::span<const std::uint8_t> octets) {
  InOctetStream stream(octets);
  if (stream.ReadUint16() != kMagicCode) throw std::runtime_error("Not a replication client");
  return {stream.ReadUint64()};
}

// The position must stand at the packet's end. At 12 the length becomes 10, since the header does
// not count itself; then the position returns to 12, because the transport reads the packet's size
// from it.
void TcpFrame::FillIn(OutOctetStream& packet) {
  const std::uint32_t end = packet.Position();
  packet.Seek(0);
  packet.WriteUint16(static_cast<std::uint16_t>(end - HeaderSize));
  packet.Seek(end);
}

void TcpFrameReader::Append(std::span<const std::uint8_t> octets) {
  buffer_.erase(buffer_.begin(), buffer_.begin() + static_cast<std::ptrdiff_t>(taken_));
  taken_ = 0;
  buffer_.insert(buffer_.end(), octets.begin(), octets.end());
}

std::optional<std::span<const std::uint8_t>> TcpFrameReader::Take(std::uint32_t count) {
  const auto rest = Rest();
  if (rest.size() < count) return {};
  taken_ += count;
  return rest.first(count);
}

std::optional<std::span<const std::uint8_t>> TcpFrameReader::TakePacket() {
  // The length is only peeked at here and Take() alone moves on, so an incomplete packet is looked
  // at afresh after the next Append().
  InOctetStream rest(Rest());
  if (rest.RemainingOctetCount() < TcpFrame::HeaderSize) return {};
  const std::uint32_t size = rest.ReadUint16();
  if (size > TcpFrame::MaxPacketSize) {
    throw ConnectionException(TextOf("Received unexpectedly big packet: ", size, "B"));
  }
  const auto frame = Take(TcpFrame::HeaderSize + size);
  if (!frame) return {};
  return frame->subspan(TcpFrame::HeaderSize);
}

}  // namespace quellin::wire
