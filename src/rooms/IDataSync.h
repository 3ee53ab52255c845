#pragma once
#include <cstdint>
#include <vector>

namespace zevrin::rooms {

using Bytes = std::vector<std::uint8_t>;

/// A script that puts its state into octets itself and restores it from those of its twin at
/// another client.
class IDataSync {
 public:
  virtual ~IDataSync() = default;

  /// The same for the script and its twins.
  virtual std::int32_t UID() const = 0;
  virtual void OnSerialize(Bytes& data) = 0;
  virtual void OnDeserialize(const Bytes& data) = 0;
};

}  // namespace zevrin::rooms
