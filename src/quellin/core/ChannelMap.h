#pragma once
#include <map>
#include <memory>
#include <stdexcept>

#include "quellin/foundation/Channel.h"
#include "quellin/foundation/Text.h"

namespace quellin::core {

/// The channels of one direction of a connection, those with low numbers first.
template <class Kind>
using ChannelMap = std::map<ChannelID, std::unique_ptr<Kind>>;

/// Throws for none, and for a number that no channel can have or that is taken.
template <class Kind>
void AddChannelTo(ChannelMap<Kind>& channels, ChannelID id, std::unique_ptr<Kind> channel) {
  if (!channel) throw std::invalid_argument("channel must not be null");
  if (!id.IsValid()) {
    throw std::invalid_argument(TextOf("Invalid ChannelID ", id, ", only channels ",
                                       ChannelID::MinValue, "-", ChannelID::MaxValue,
                                       " are supported"));
  }
  if (!channels.try_emplace(id, std::move(channel)).second) {
    throw std::invalid_argument(TextOf("Failed to add channel, duplicate ChannelID ", id));
  }
}

}  // namespace quellin::core
