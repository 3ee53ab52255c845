// packet_words [udp|tcp]: prints captured packets in plain words. Standard input has one packet a
// line, in hexadecimal, with the header of its transport. For example:
//   tshark -r capture.pcap -T fields -e udp.payload | packet_words
#include <charconv>
#include <iostream>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "quellin/foundation/RuntimeSettings.h"
#include "quellin/wire/PacketWords.h"
#include "schema/Definition.h"

namespace {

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
  quellin::RuntimeSettings::SetInstance({});
  const auto& schema = zevrin::schema::Definition::Instance();
  const std::size_t headerSize = transport == "udp" ? 4 : 2;
  for (std::string line; std::getline(std::cin, line);) {
    const auto octets = OctetsOf(line);
    std::cout << octets.size() << " octets\n";
    if (octets.size() < headerSize) continue;
    const auto packet = std::span(octets).subspan(headerSize);
    std::cout << quellin::wire::DescribePacket(packet, schema) << '\n';
  }
}
