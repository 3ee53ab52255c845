// packet_words [udp|tcp]: prints captured packets in plain words. Standard input has one packet a
// line, in hexadecimal, with the header of its transport. For example:
//   tshark -r capture.pcap -T fields -e udp.payload | packet_words
#include <charconv>
#include <iostream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "quellin/wire/PacketWords.h"

namespace {

using namespace quellin;

/// Stands in for the application's schema: knows no component, command or input, so that a packet
/// is told up to the first of them.
class NoSchema : public ISchemaSpecificComponentDeserialize {
 public:
  ComponentData ReadComponentUpdate(std::uint32_t type, AbsoluteSimulationFrame,
                                    wire::InProtocolBitStream&, const Logger&) const override {
    throw std::out_of_range(TextOf("no schema for component ", type));
  }
  std::shared_ptr<IEntityCommand> ReadCommand(std::uint32_t type, Entity, MessageTarget,
                                              wire::InProtocolBitStream&,
                                              const Logger&) const override {
    throw std::out_of_range(TextOf("no schema for command ", type));
  }
  std::shared_ptr<IEntityInput> ReadInput(std::uint32_t type, Entity, std::int64_t,
                                          wire::InProtocolBitStream&,
                                          const Logger&) const override {
    throw std::out_of_range(TextOf("no schema for input ", type));
  }
};

/// Anything between the digits is passed over.
std::vector<std::uint8_t> OctetsOf(std::string line) {
  std::erase_if(line, [](unsigned char c) { return !std::isxdigit(c); });
  std::vector<std::uint8_t> octets(line.size() / 2);
  for (std::size_t i = 0; i < octets.size(); ++i) {
    std::from_chars(&line[2 * i], &line[2 * i + 2], octets[i], 16);
  }
  return octets;
}

}  // namespace

int main(int argc, char** argv) {
  const std::string_view transport = argc > 1 ? argv[1] : "udp";
  if (transport != "udp" && transport != "tcp") {
    std::cerr << "usage: packet_words [udp|tcp] < packets\n";
    return 2;
  }
  const std::size_t headerSize = transport == "udp" ? 4 : 2;
  for (std::string line; std::getline(std::cin, line);) {
    const auto octets = OctetsOf(line);
    std::cout << octets.size() << " octets\n";
    if (octets.size() < headerSize) continue;
    std::cout << wire::DescribePacket(std::span(octets).subspan(headerSize), NoSchema()) << '\n';
  }
}
