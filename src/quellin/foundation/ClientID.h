/*
 * Wraps a client's 32-bit number in a type of its own, so that it isn't mixed up with other
 * integers: conversions in both directions must be written out. Comparison, hash and text all rest
 * on that number alone.
 */
#pragma once
#include <compare>
#include <cstdint>
#include <functional>
#include <string>

namespace quellin {

/// Who is connected to a replication server; 0 is the server itself.
struct ClientID {
  static constexpr int SizeInBits = 32;
  static const ClientID Server;

  std::uint32_t id = 0;

  constexpr ClientID() = default;
  constexpr explicit ClientID(std::uint32_t number) : id(number) {}
  constexpr explicit operator std::uint32_t() const { return id; }

  std::string ToString() const { return std::to_string(id); }
  friend constexpr auto operator<=>(const ClientID&, const ClientID&) = default;
};

// Defined out here because a constexpr object needs its type to be complete.
inline constexpr ClientID ClientID::Server{0};

}  // namespace quellin

template <>
struct std::hash<quellin::ClientID> {
  std::size_t operator()(quellin::ClientID client) const noexcept { return client.id; }
};
