/*
 * Makes the server's own records by writing their bits and having the schema read them back, so
 * that callers get the schema's own types. Each function fills a fresh Record, which is then
 * flushed and opened for reading. The order and widths of the writes are the format: one bit more
 * or less would shift all that follows. Moved also goes the other way, having the schema write a
 * position that it then copies field by field.
 */
#include "local/replication/BuiltInRecords.h"

#include <algorithm>
#include <limits>

#include "quellin/foundation/BuiltIn.h"
#include "quellin/foundation/Log.h"
#include "quellin/wire/InProtocolBitStream.h"
#include "quellin/wire/OutOctetStream.h"
#include "quellin/wire/OutProtocolBitStream.h"

namespace zevrin::local {
namespace {

using namespace quellin;
using namespace quellin::wire;

constexpr int kClientIDBits = 31;
constexpr int kConnectionTypeBits = 3;
constexpr std::uint32_t kMostOctets = 64;  // of one record

const Logger& ServerLog() {
  static const Logger logger = quellin::Log::GetLogger("ReplicationServer");
  return logger;
}

// Adds as double and stays within float, because casting a larger double is undefined: 3e38 and
// 1e38 give the largest float, about 3.4e38.
float Sum(float a, double b) {
  constexpr double kLargest = std::numeric_limits<float>::max();
  return static_cast<float>(std::clamp(a + b, -kLargest, kLargest));
}

/// The bits of one record.
struct Record {
  // Each writer is built on the one above it, so the order of these three must stay.
  OutOctetStream octets{kMostOctets};
  OutBitStream bits{octets};
  OutProtocolBitStream fields{bits};

  ComponentData ReadAs(const IDefinition& schema, std::uint32_t component,
                       AbsoluteSimulationFrame frame = {}) {
    InBitStream written = Written();
    InProtocolBitStream in(written);
    return schema.ReadComponentUpdate(component, frame, in, ServerLog());
  }
  InBitStream Written() {
    // Bits that don't fill an octet yet could otherwise be missing from what is read.
    bits.Flush();
    return InBitStream(octets.Octets());
  }
};

}  // namespace

ComponentData MakeConnection(const IDefinition& schema, ClientID client, ConnectionType type) {
  Record record;
  record.fields.WriteMask(false);  // nothing has come to rest
  // A set mask says that the field behind it follows. Both are given here, first the id, then the
  // type.
  record.fields.WriteMask(true);
  record.fields.WriteBits(client.id, kClientIDBits);
  record.fields.WriteMask(true);
  record.fields.WriteBits(static_cast<std::uint32_t>(type), kConnectionTypeBits);
  return record.ReadAs(schema, BuiltIn::Connection);
}

ComponentData MakeConnectionScene(const IDefinition& schema, std::uint32_t scene) {
  Record record;
  record.fields.WriteMask(false);
  record.fields.WriteMask(true);
  record.fields.WriteBits(scene, 32);
  return record.ReadAs(schema, BuiltIn::ConnectionScene);
}

std::shared_ptr<IEntityCommand> MakeQuerySynced(const IDefinition& schema, Entity connection,
                                                bool isLive, bool isGlobal) {
  Record record;
  // A command's fields have no masks before them, so it is just two flags in a row.
  record.fields.WriteBool(isLive);
  record.fields.WriteBool(isGlobal);
  InBitStream written = record.Written();
  InProtocolBitStream in(written);
  return schema.ReadCommand(BuiltIn::QuerySynced, connection, MessageTarget::All, in, ServerLog());
}

ComponentData Moved(const IDefinition& schema, const IQuellinComponentData& position,
                    const Vector3d& by) {
  const std::uint32_t type = position.GetComponentType();
  // The same frame goes into the write and into the last read. The field's own frame is stored as
  // a difference from it, so two different ones would shift the position in time.
  const AbsoluteSimulationFrame frame = position.GetMinSimulationFrame().value_or(0);
  Record record;
  schema.WriteComponentUpdate(position, type, true, frame, record.fields, ServerLog());
  InBitStream written = record.Written();
  InProtocolBitStream in(written);

  Record moved;
  // WriteMask hands back the bit it was given, so each mask is copied and, if it is set, what
  // belongs to it as well. A position without a place passes through unchanged.
  if (moved.fields.WriteMask(in.ReadMask())) moved.fields.WriteMaskBits(in.ReadMaskBits(1), 1);
  if (moved.fields.WriteMask(in.ReadMask())) {
    moved.fields.WriteFieldSimFrameDelta(in.ReadFieldSimFrameDelta());
    const auto place = in.ReadVector3(FloatMeta::NoCompression());
    moved.fields.WriteVector3({Sum(place.x, by.x), Sum(place.y, by.y), Sum(place.z, by.z)},
                              FloatMeta::NoCompression());
  }
  return moved.ReadAs(schema, type, frame);
}

}  // namespace zevrin::local
