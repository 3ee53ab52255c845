#pragma once
#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <variant>
#include <vector>

#include "quellin/foundation/Entity.h"

namespace quellin::core {

/// Values by entity, all ids relative. They lie side by side and the map keeps its memory, so that
/// walking it is quick and using it allocates nothing once warm. Removing a value moves the last
/// one into the gap.
template <class Value>
class EntityMap {
 public:
  struct Entry {
    Entity entity;
    Value value;
  };

  bool IsEmpty() const { return entries_.empty(); }
  std::size_t Count() const { return entries_.size(); }
  auto begin() { return entries_.begin(); }
  auto end() { return entries_.end(); }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }

  bool Contains(const Entity& entity) const { return Find(entity) != nullptr; }
  Value* Find(const Entity& entity) {
    return const_cast<Value*>(std::as_const(*this).Find(entity));
  }
  const Value* Find(const Entity& entity) const {
    if (IsEmpty()) return nullptr;
    const std::uint32_t position = slots_[SlotOf(entity)];
    return position == kFree ? nullptr : &entries_[position].value;
  }

  /// False, and nothing changed, when the entity is there already.
  bool Add(const Entity& entity, Value value = {}) {
    if (Contains(entity)) return false;
    if (2 * (entries_.size() + 1) > slots_.size()) Grow();
    slots_[SlotOf(entity)] = static_cast<std::uint32_t>(entries_.size());
    entries_.push_back({entity, std::move(value)});
    return true;
  }
  /// Adds a fresh value when there is none.
  Value& operator[](const Entity& entity) {
    Add(entity);
    return *Find(entity);
  }

  bool Remove(const Entity& entity) {
    if (!Contains(entity)) return false;
    const std::size_t slot = SlotOf(entity);
    const std::uint32_t position = slots_[slot];
    if (position + 1 < entries_.size()) {
      slots_[SlotOf(entries_.back().entity)] = position;
      entries_[position] = std::move(entries_.back());
    }
    entries_.pop_back();
    Free(slot);
    return true;
  }
  /// Removes a value that is there and hands it over.
  Value Take(const Entity& entity) {
    Value value = std::move(*Find(entity));
    Remove(entity);
    return value;
  }

  template <class Condition>
  void RemoveIf(Condition condition) {
    for (std::size_t position = entries_.size(); position-- > 0;) {
      if (condition(entries_[position])) Remove(entries_[position].entity);
    }
  }

  void Clear() {
    if (IsEmpty()) return;
    entries_.clear();
    std::ranges::fill(slots_, kFree);
  }

 private:
  static constexpr std::uint32_t kFree = 0xFFFFFFFF;

  std::size_t FirstSlotOf(const Entity& entity) const {
    const std::uint32_t id = entity.index | std::uint32_t{entity.version} << Entity::NumIndexBits;
    return (id * 0x9E3779B1u >> 8) & (slots_.size() - 1);
  }
  std::size_t Next(std::size_t slot) const { return (slot + 1) & (slots_.size() - 1); }

  /// Where the entity's position stands, or would stand.
  std::size_t SlotOf(const Entity& entity) const {
    std::size_t slot = FirstSlotOf(entity);
    while (slots_[slot] != kFree && !(entries_[slots_[slot]].entity == entity)) slot = Next(slot);
    return slot;
  }

  /// Moves those behind the slot up that were only there because it was taken.
  void Free(std::size_t gap) {
    const std::size_t mask = slots_.size() - 1;
    for (std::size_t slot = Next(gap); slots_[slot] != kFree; slot = Next(slot)) {
      const std::size_t first = FirstSlotOf(entries_[slots_[slot]].entity);
      if (((slot - first) & mask) < ((slot - gap) & mask)) continue;
      slots_[gap] = slots_[slot];
      gap = slot;
    }
    slots_[gap] = kFree;
  }

  void Grow() {
    slots_.assign(std::max<std::size_t>(16, 2 * slots_.size()), kFree);
    for (std::size_t i = 0; i < entries_.size(); ++i) {
      slots_[SlotOf(entries_[i].entity)] = static_cast<std::uint32_t>(i);
    }
  }

  std::vector<Entry> entries_;
  std::vector<std::uint32_t> slots_;  // positions in entries_, by hash; at most half are taken
};

using EntitySet = EntityMap<std::monostate>;

}  // namespace quellin::core
