#pragma once
#include "quellin/foundation/Pool.h"
#include "quellin/wire/OstelHeader.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {

/// A packet on its way out. Its stream stands behind the headers.
struct OutPacket {
  Rented<OutOctetStream> stream;
  SequenceID sequenceID;  // 0 for an unreliable one
};

}  // namespace quellin::wire
