#pragma once
#include <algorithm>
#include <cstdint>
#include <span>
#include <string>

namespace quellin::wire {

struct HexConverter {
  /// Two upper-case digits for each octet, and "..." for all behind the first `maxLength`.
  static std::string ToString(std::span<const std::uint8_t> data, std::size_t maxLength) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    for (const std::uint8_t octet : data.first(std::min(data.size(), maxLength))) {
      text += {kDigits[octet >> 4], kDigits[octet & 15]};
    }
    return data.size() > maxLength ? text + "..." : text;
  }
};

}  // namespace quellin::wire
