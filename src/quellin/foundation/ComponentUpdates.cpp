/*
 * Keeps the changed fields of an entity's components in a vector sorted for sending, one entry for
 * each type. Update finds the place by binary search and merges or inserts there, while Find has
 * only the type to go by and searches linearly. ClearMask takes fields out again and drops entries
 * that become empty. Entries hold shared records, so a change to a record shows wherever it is
 * held; Clone gives an independent one.
 */
#include "quellin/foundation/ComponentUpdates.h"

#include <algorithm>
#include <bit>
#include <ranges>
#include <utility>

namespace quellin {
namespace {

auto SendOrder(const ComponentChange& change) {
  // The component's order counts first and the type breaks ties: type 7 with order 0 goes before
  // type 3 with order 1.
  return std::pair(change.data->GetComponentOrder(), change.data->GetComponentType());
}

std::string Binary(std::uint32_t mask, int width) {
  std::string digits;
  // Digits are gathered from the lowest bit up, padded and then reversed: mask 5 at width 4 goes
  // from "101" over "1010" to "0101".
  for (; mask != 0; mask >>= 1) digits += mask & 1 ? '1' : '0';
  // At least one digit. The inner max also catches the width of -1 that an empty initial mask
  // gives, which would be huge as a size_t.
  digits.resize(std::max<std::size_t>(digits.size(), std::max(width, 1)), '0');
  return {digits.rbegin(), digits.rend()};
}

}  // namespace

void ComponentChange::Update(const ComponentChange& newer) {
  componentSerializeType = newer.componentSerializeType;
  data->MergeWith(*newer.data);
}

ComponentChange ComponentChange::Clone() const {
  ComponentChange clone(data->Clone());
  clone.componentSerializeType = componentSerializeType;
  return clone;
}

std::string ComponentChange::ToString() const {
  const int width = static_cast<int>(std::bit_width(data->InitialFieldsMask())) - 1;
  return TextOf("(T: ", componentSerializeType, " M: ", Binary(data->fieldsMask, width),
                " D: ", *data, ")");
}

ComponentUpdates::ComponentUpdates(std::span<const ComponentData> records) {
  for (const auto& record : records) {
    // Makes a later record of the same type replace the earlier one. Merging them would write into
    // a record that the caller holds too.
    Remove(record->GetComponentType());
    Update(ComponentChange(record));
  }
}

const ComponentChange* ComponentUpdates::Find(std::uint32_t componentType) const {
  const auto found = std::ranges::find(changes_, componentType, [](const ComponentChange& change) {
    return change.data->GetComponentType();
  });
  return found == changes_.end() ? nullptr : &*found;
}

void ComponentUpdates::Update(const ComponentChange& change) {
  const auto place = std::ranges::lower_bound(changes_, SendOrder(change), {}, SendOrder);
  if (place != changes_.end() && SendOrder(*place) == SendOrder(change)) {
    place->Update(change);
  } else {
    // The entry shares its record with the given change, so later merges into it reach the
    // caller's record as well. Pass a clone to prevent that.
    changes_.insert(place, change);
  }
}

void ComponentUpdates::ClearMask(const IQuellinComponentData& data) {
  const auto* change = Find(data.GetComponentType());
  if (!change) return;
  // Pending fields 0b0110 less a given 0b0010 leave 0b0100. Only the masks count here; field
  // values aren't compared.
  change->data->fieldsMask &= ~data.fieldsMask;
  if (change->data->fieldsMask == 0) {
    // Erasing the entry makes the change pointer invalid, so it must not be used after this.
    Remove(data.GetComponentType());
  } else {
    change->data->stoppedMask &= ~data.fieldsMask;
  }
}

void ComponentUpdates::Remove(std::uint32_t componentType) {
  if (const auto* change = Find(componentType)) {
    // Turns the pointer from Find into an index, as erase needs an iterator.
    changes_.erase(changes_.begin() + (change - changes_.data()));
  }
}

bool ComponentUpdates::ContainsOrderedComponent() const {
  return std::ranges::any_of(changes_, [](auto& change) { return change.data->IsSendOrdered(); });
}

bool ComponentUpdates::ContainsWorldPositionComponent() const {
  return std::ranges::any_of(changes_,
                             [](auto& change) { return change.data->IsWorldPositionComponent(); });
}

std::string ComponentUpdates::ToString() const {
  const auto types = std::views::transform(
      changes_, [](const ComponentChange& change) { return change.data->GetComponentType(); });
  return TextOf("Comps:[", JoinText(types, ", "), "] Store: ", JoinText(changes_, ", "));
}

std::string ToString(std::span<const ComponentData> records) {
  return records.empty() ? "None" : JoinText(records, ", ");
}

}  // namespace quellin
