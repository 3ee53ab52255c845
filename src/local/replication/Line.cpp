/*
 * Builds a packet for an out-of-band message and sends it once: it skips the octets that Send
 * needs in front, then writes both headers and the message.
 */
#include "local/replication/Line.h"

#include "quellin/foundation/Version.h"
#include "quellin/wire/FendleHeader.h"
#include "quellin/wire/OstelHeader.h"

namespace zevrin::local {

using namespace quellin::wire;

void Line::Tell(const OobMessage& message) {
  OutOctetStream packet(quellin::ConnectionSettings::DefaultMtu);
  packet.Seek(HeaderSize());
  OstelHeader().Serialize(packet);
  FendleHeader{FendleHeader::Mode::OobMode}.Serialize(packet);
  SerializeOobMessage(packet, message, quellin::Version::CurrentVersion);
  Send(packet);
}

}  // namespace zevrin::local
