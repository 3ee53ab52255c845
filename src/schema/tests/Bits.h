/*
 * Turns bit patterns written by hand into packets, and packets back into text, so that tests can
 * compare what the schema writes with what was worked out on paper. Expected patterns pass through
 * Bits(). Coder writes a record or a command into a fresh packet and returns its bits, or feeds
 * such a string through ReadAll() to the schema's readers. Both directions count frames from the
 * same reference, so what one writes the other can read.
 */
#pragma once
#include <bitset>
#include <sstream>
#include <string>

#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/OutProtocolBitStream.h"
#include "quellin/wire/tests/TestPacket.h"
#include "schema/Definition.h"

namespace zevrin::schema {

/// Bits as one writes them down by hand: "1 010 #3F800000", where # is followed by octets.
inline std::string Bits(const std::string& groups) {
  std::istringstream stream(groups);
  std::string bits;
  // Blanks only part the groups. A # group gives eight bits for each pair of hex digits, so
  // "#3F80" becomes 0011111110000000; its digits must come in pairs.
  for (std::string group; stream >> group;) {
    if (group.front() != '#') {
      bits += group;
      continue;
    }
    for (std::size_t i = 1; i < group.size(); i += 2) {
      bits += std::bitset<8>(std::stoul(group.substr(i, 2), nullptr, 16)).to_string();
    }
  }
  return bits;
}

/// What the function reads, which must be all there is.
auto ReadAll(const std::string& bits, auto read) {
  quellin::wire::TestPacket packet;
  for (const char bit : bits) packet.bits.WriteBits(bit == '1', 1);
  quellin::wire::InBitStream stream = packet.Read();
  quellin::wire::InProtocolBitStream in(stream);
  auto result = read(in);
  // A reader that takes too few bits could still return a plausible result. This makes a field of
  // the wrong width fail.
  if (!stream.IsEof()) throw std::runtime_error("Some bits are left");
  return result;
}

/// Writes and reads records as packets hold them. Fields count their frames from 1000.
struct Coder {
  static constexpr quellin::AbsoluteSimulationFrame kReference = 1000;
  const Definition& schema = Definition::Instance();
  const quellin::Logger logger = quellin::Log::GetLogger<Coder>();

  // With hasReference false the age of the fields doesn't get through, and ReadComponent() then
  // gives them kReference.
  std::string Write(const quellin::IQuellinComponentData& record, bool hasReference = true) const {
    quellin::wire::TestPacket packet;
    quellin::wire::OutProtocolBitStream out(packet.bits);
    schema.WriteComponentUpdate(record, record.GetComponentType(), hasReference, kReference, out,
                                logger);
    return packet.Text();
  }
  std::string Write(const quellin::IEntityCommand& command) const {
    quellin::wire::TestPacket packet;
    quellin::wire::OutProtocolBitStream out(packet.bits);
    schema.WriteCommand(command, command.GetComponentType(), out, logger);
    return packet.Text();
  }

  quellin::ComponentData ReadComponent(std::uint32_t type, const std::string& bits) const {
    return ReadAll(
        bits, [&](auto& in) { return schema.ReadComponentUpdate(type, kReference, in, logger); });
  }
  std::shared_ptr<quellin::IEntityCommand> ReadCommand(std::uint32_t type,
                                                       const std::string& bits) const {
    return ReadAll(bits, [&](auto& in) {
      // Entity and target are not among the bits. They are handed in here and turn up in the
      // command that is read.
      return schema.ReadCommand(type, {5, 3}, quellin::MessageTarget::Other, in, logger);
    });
  }
};

}  // namespace zevrin::schema
