#pragma once
#include <algorithm>
#include <string>

#include "quellin/foundation/Log.h"
#include "quellin/wire/InBitStream.h"
#include "quellin/wire/OutOctetStream.h"
#include "quellin/wire/SerializerContext.h"

namespace quellin::wire {

/// A packet to write into and to read from again, and its bits as 0s and 1s.
struct TestPacket {
  explicit TestPacket(std::uint32_t octetCount = 1280, BitTags tags = BitTags::None)
      : octets(octetCount), bits(octets, tags), ctx(bits, logger) {}

  std::string Text() {
    bits.Flush();
    std::string text;
    for (std::uint32_t i = 0; i < bits.Position(); ++i) {
      text += octets.Octets()[i / 8] >> (7 - i % 8) & 1 ? '1' : '0';
    }
    return text;
  }

  InBitStream Read() {
    bits.Flush();
    return InBitStream(octets.Octets(), static_cast<int>(bits.Position()),
                       ctx.UseDebugStreams() ? BitTags::Debug : BitTags::None);
  }

  Logger logger = Log::GetLogger<TestPacket>();
  OutOctetStream octets;
  OutBitStream bits;
  SerializerContext ctx;
};

/// Bits that are written in groups, to be legible.
inline std::string Joined(std::string groups) {
  std::erase(groups, ' ');
  return groups;
}

}  // namespace quellin::wire
