#pragma once
#include "quellin/foundation/Pool.h"
#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OstelHeader.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {

/// A packet on its way out. Its stream stands behind the headers.
struct OutPacket {
  Rented<OutOctetStream> stream;
  SequenceID sequenceID;  // 0 for an unreliable one
};

/// A normal packet that has come. Its stream stands behind the headers.
struct InPacket {
  Rented<InOctetStream> stream;
  SequenceID sequenceID;  // 0 for an unreliable one
  bool isReliable = false;
};

}  // namespace quellin::wire
