#pragma once
#include <string>
#include <string_view>

#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"

namespace quellin {

struct HashCalc {
  /// 40 lower-case hexadecimal digits; none for an empty text.
  static std::string SHA1Hash(std::string_view text) {
    return text.empty() ? "" : engine::ToHex(engine::Sha1(text));
  }
};

}  // namespace quellin
