#pragma once
#include <cstdint>
#include <optional>
#include <string_view>

#include "quellin/foundation/Entity.h"
#include "quellin/foundation/Logger.h"
#include "quellin/foundation/Version.h"
#include "quellin/wire/OutBitStream.h"

namespace quellin::wire {

/// One packet while it is filled: its bits, what must stay free in it, and where the writing is,
/// for whoever reports a failure.
///
/// Lists are written item by item. An item is written whole, and taken back with Seek() when it did
/// not fit. The marker that ends a list always does, because its bits are reserved as long as items
/// are tried.
class SerializerContext {
 public:
  static constexpr std::uint32_t NoComponent = 0xFFFFFFFF;

  OutBitStream& bitStream;
  const Logger& logger;
  const std::uint32_t protocolVersion;

  std::string_view section;  // empty between sections
  Entity entityId;
  std::uint32_t componentId = NoComponent;

  /// A packet that carries something already takes nothing that would make it longer than this.
  std::uint32_t preferredMaxBitCount;
  bool hasSerializedChanges = false;

  SerializerContext(OutBitStream& stream, const Logger& logger,
                    std::uint32_t protocolVersion = Version::CurrentVersion);

  bool UseDebugStreams() const { return bitStream.HasTags(); }

  void StartSection(std::string_view name);
  void EndSection() { StartSection({}); }
  void SetEntity(const Entity& entity);

  /// Keeps bits free for as long as it lives.
  class ReservationScope;
  ReservationScope NewReservationScope(std::uint32_t count);

  /// What a number of writes with so many bits in all take, tags included.
  std::uint32_t SizeInBits(int bits, int writes = 1) const {
    return UseDebugStreams() ? bits + DebugBitsSize(writes) : bits;
  }

  /// What is left for anything that has no bits reserved.
  std::uint32_t RemainingBitCount() const;
  bool IsStreamFull() const;
  bool PassedPreferredMaxBitCount() const;

  /// Ends the trial of an item that was written from `start` on: keeps it, or takes it back when
  /// the packet cannot or should not hold it.
  bool KeepOrRewind(std::uint32_t start);

  /// The room that an item would have in a packet of its own. Measured once, before the first
  /// channel writes; without that there is no limit.
  void SetBitsRemainingInEmptyPacket();
  std::int64_t FreeBitsInEmptyPacket() const;

  std::uint32_t ReservedBits() const { return reservedBits_; }

 private:
  std::uint32_t reservedBits_ = 0;
  std::optional<std::uint32_t> bitsRemainingInEmptyPacket_;
};

class SerializerContext::ReservationScope {
 public:
  ReservationScope(SerializerContext& context, std::uint32_t count)
      : context_(context), count_(count) {
    context_.reservedBits_ += count_;
  }
  ~ReservationScope() { context_.reservedBits_ -= count_; }
  ReservationScope(const ReservationScope&) = delete;
  ReservationScope& operator=(const ReservationScope&) = delete;

 private:
  SerializerContext& context_;
  const std::uint32_t count_;
};

}  // namespace quellin::wire
