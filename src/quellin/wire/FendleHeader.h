#pragma once
#include <cstdint>

#include "quellin/wire/InOctetStream.h"
#include "quellin/wire/OutOctetStream.h"

namespace quellin::wire {

/// Stands behind the OstelHeader and says what the packet carries.
struct FendleHeader {
  enum class Mode : std::uint8_t {
    NormalMode = 1,  // the client core's payload
    OobMode = 2,     // one OobMessage
  };

  Mode mode = Mode::NormalMode;

  void Serialize(OutOctetStream& stream) const {
    stream.WriteUint8(static_cast<std::uint8_t>(mode));
  }
  static FendleHeader Deserialize(InOctetStream& stream) {
    return {static_cast<Mode>(stream.ReadUint8())};
  }
};

}  // namespace quellin::wire
