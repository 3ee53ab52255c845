/*
 * Defines the five built-in channels as constants and finds them by name or id with a linear
 * search over one table of pointers. That table leaves out Voice, so the lookups treat it as
 * unknown although the constant itself can be used directly. TryGetByName answers a miss with
 * null; GetByName builds on it and throws std::invalid_argument instead, as GetByID does.
 */
#include "quellin/foundation/Channel.h"

#include <algorithm>
#include <stdexcept>

#include "quellin/foundation/Text.h"

namespace quellin {

constexpr Channel Channel::Voice{
    ChannelID::Voice, "Voice",
    "Reliable channel that guarantees eventual consistency, but does not guarantee receive order. "
    "Handles data of any size by splitting it into fragments. Should be used only for sending "
    "voice "
    "data, since it has top priority.",
    false};
constexpr Channel Channel::Default{
    ChannelID::Default, "Default",
    "Default reliable channel that guarantees eventual consistency, but does not guarantee receive "
    "order.",
    true};
constexpr Channel Channel::Ordered{
    ChannelID::Ordered, "Ordered",
    "Reliable channel that guarantees receive order of sent commands. (Does not support entity "
    "syncing yet.)",
    false};
constexpr Channel Channel::Fragmented{
    ChannelID::Fragmented, "Fragmented",
    "Reliable channel that guarantees eventual consistency, but does not guarantee receive order. "
    "Handles data of any size by splitting it into fragments. Shouldn't be used for data requiring "
    "low latency.",
    true};
// The name has a space that the identifier lacks: a lookup must ask for "Fragmented Ordered".
constexpr Channel Channel::FragmentedOrdered{
    ChannelID::FragmentedOrdered, "Fragmented Ordered",
    "Reliable channel that guarantees receive order of sent commands. Handles data of any size by "
    "splitting it into fragments. Shouldn't be used for data requiring low latency. (Does not "
    "support entity syncing yet.)",
    false};

std::span<const Channel* const> Channel::GetAll() {
  // Static, because the returned span only points at the array and must outlive the call.
  static constexpr const Channel* kBuiltIn[] = {&Default, &Ordered, &Fragmented,
                                                &FragmentedOrdered};
  return kBuiltIn;
}

const Channel* Channel::TryGetByName(std::string_view name) {
  // Compares whole names with their case, so "ordered" finds nothing.
  const auto found = std::ranges::find(GetAll(), name, [](auto* channel) { return channel->name; });
  return found == GetAll().end() ? nullptr : *found;
}

const Channel& Channel::GetByName(std::string_view name) {
  if (const auto* channel = TryGetByName(name)) return *channel;
  throw std::invalid_argument(TextOf("Channel with name '", name, "' does not exist."));
}

const Channel& Channel::GetByID(ChannelID id) {
  // An id can pass IsValid() and still throw here: 5 to 14 have no channel, and 0 is Voice, which
  // the table omits.
  const auto found = std::ranges::find(GetAll(), id, [](auto* channel) { return channel->id; });
  if (found != GetAll().end()) return **found;
  throw std::invalid_argument(TextOf("Channel with id ", id, " does not exist."));
}

std::string Channel::ToString() const {
  return TextOf(name, "[", id, "]");
}

}  // namespace quellin
