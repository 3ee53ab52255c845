#pragma once
#include <bit>
#include <cmath>
#include <concepts>
#include <cstring>

#include "engine/math/Quaternion.h"
#include "engine/math/Vector.h"
#include "rooms/IDataSync.h"

// Numbers as scripts write them into their octets: in the order of this machine, lowest first.

namespace zevrin::rooms {

static_assert(std::endian::native == std::endian::little);

template <class T>
concept Plain = std::is_arithmetic_v<T> || std::same_as<T, engine::Vector3> ||
    std::same_as<T, engine::Quaternion>;

template <Plain T>
bool IsFinite(const T& value) {
  if constexpr (std::is_arithmetic_v<T>) {
    return std::isfinite(value);
  } else {
    return engine::IsNumber(value);
  }
}

template <Plain... T>
void WriteAll(Bytes& data, const T&... values) {
  const auto write = [&](const auto& value) {
    const auto* octets = reinterpret_cast<const std::uint8_t*>(&value);
    data.insert(data.end(), octets, octets + sizeof value);
  };
  (write(values), ...);
}

/// Takes values one by one. False, and the value stays, once there are too few octets left, and for
/// a number that is not finite.
class OctetReader {
 public:
  explicit OctetReader(const Bytes& data) : data_(data) {}

  template <Plain T>
  bool Read(T& value) {
    if (data_.size() - at_ < sizeof value) {
      at_ = data_.size();
      return false;
    }
    T read;
    std::memcpy(&read, data_.data() + at_, sizeof read);
    at_ += sizeof read;
    if (!rooms::IsFinite(read)) return false;
    value = read;
    return true;
  }

 private:
  const Bytes& data_;
  std::size_t at_ = 0;
};

}  // namespace zevrin::rooms
