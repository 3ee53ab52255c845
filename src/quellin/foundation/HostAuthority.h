#pragma once
#include <string>

namespace quellin {

/// What a hosting simulator decides in place of the replication server. Flags.
enum class HostAuthority : unsigned { CreateEntities = 1, ValidateConnection = 2 };

constexpr HostAuthority operator|(HostAuthority a, HostAuthority b) {
  return static_cast<HostAuthority>(static_cast<unsigned>(a) | static_cast<unsigned>(b));
}

constexpr bool HasFeatures(HostAuthority flags) {
  return static_cast<unsigned>(flags) != 0;
}
constexpr bool Can(HostAuthority flags, HostAuthority feature) {
  return (static_cast<unsigned>(flags) & static_cast<unsigned>(feature)) != 0;
}

/// As servers take them: create-entities,validate-connection
std::string GetCommaSeparatedFeatures(HostAuthority flags);

}  // namespace quellin
