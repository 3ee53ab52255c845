#pragma once
#include <compare>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>

namespace quellin {

/// The number of a channel: four bits in a packet.
struct ChannelID {
  static const ChannelID Voice, Default, Ordered, Fragmented, FragmentedOrdered;
  static const ChannelID EndOfChannels;  // a marker, no channel
  static const ChannelID MinValue, MaxValue;

  std::uint8_t value = 0;

  constexpr ChannelID() = default;
  constexpr explicit ChannelID(std::uint8_t number) : value(number) {}
  constexpr explicit operator std::uint8_t() const { return value; }

  constexpr bool IsValid() const;
  std::string ToString() const { return std::to_string(value); }
  friend constexpr auto operator<=>(const ChannelID&, const ChannelID&) = default;
};

inline constexpr ChannelID ChannelID::Voice{0};
inline constexpr ChannelID ChannelID::Default{1};
inline constexpr ChannelID ChannelID::Ordered{2};
inline constexpr ChannelID ChannelID::Fragmented{3};
inline constexpr ChannelID ChannelID::FragmentedOrdered{4};
inline constexpr ChannelID ChannelID::EndOfChannels{15};
inline constexpr ChannelID ChannelID::MinValue{0};
inline constexpr ChannelID ChannelID::MaxValue{14};

constexpr bool ChannelID::IsValid() const {
  return MinValue <= *this && *this <= MaxValue;
}

/// A built-in channel with the name that networked objects store.
class Channel {
 public:
  static const Channel Voice;  // found neither by name nor by id
  static const Channel Default;
  static const Channel Ordered;
  static const Channel Fragmented;
  static const Channel FragmentedOrdered;

  ChannelID id;
  std::string_view name;
  std::string_view description;
  bool supportsEntitySyncing;

  /// All but Voice.
  static std::span<const Channel* const> GetAll();

  /// By exact name; none when there is no such channel, while GetByName then throws.
  static const Channel* TryGetByName(std::string_view name);
  static const Channel& GetByName(std::string_view name);
  static const Channel& GetByID(ChannelID id);

  operator ChannelID() const { return id; }
  std::string ToString() const;  // Default[1]
};

}  // namespace quellin

template <>
struct std::hash<quellin::ChannelID> {
  std::size_t operator()(quellin::ChannelID id) const noexcept { return id.value; }
};
