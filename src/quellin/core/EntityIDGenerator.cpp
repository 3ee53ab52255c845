/*
 * Draws ids from two sources: a counter that runs up to endID_, and a queue of released ones that
 * is touched only when the counter has passed the end. The queue is first in, first out, so an
 * index rests as long as possible before it returns.
 */
#include "quellin/core/EntityIDGenerator.h"

#include <stdexcept>

#include "quellin/foundation/Text.h"

namespace quellin::core {

EntityIDGenerator::EntityIDGenerator(std::uint32_t startID, std::uint32_t endID, bool isAbsolute)
    : startID_(startID), endID_(endID), isAbsolute_(isAbsolute), runningID_(startID) {
  if (startID == 0) throw std::invalid_argument("can not use startID == 0");
  if (!isAbsolute && endID > Entity::MaxRelativeID) {
    throw std::invalid_argument(
        TextOf("endID: ", endID, " is greater than MaxID: ", Entity::MaxRelativeID));
  }
  if (startID > endID) {
    throw std::invalid_argument(TextOf("invalid startID: ", startID, " and endID: ", endID,
                                       " -- endID should be greater than or equal to startID"));
  }
}

std::optional<Entity> EntityIDGenerator::GetEntity() {
  // From 1 to 3, the first three calls give 1, 2 and 3 with version 0 and leave runningID_ at 4;
  // the fourth turns to the queue.
  if (runningID_ <= endID_) return Entity{runningID_++, 0, isAbsolute_};
  if (reusableIDs_.empty()) return {};
  const Entity entity = reusableIDs_.front();
  reusableIDs_.pop_front();
  isReusable_[entity.index - startID_] = false;
  return entity;
}

void EntityIDGenerator::ReleaseEntity(const Entity& entity) {
  const auto refuse = [&](const auto&... why) {
    throw std::logic_error(TextOf("trying to recycle invalid ID: ", entity, " ", why...));
  };
  if (entity.index < startID_) refuse("< ", startID_);
  if (entity.index > endID_) refuse("> ", endID_);
  if (entity.index >= runningID_) refuse("not assigned");
  // One flag for each index handed out so far, new ones false. This must follow the range checks
  // and precede the lookup: with startID_ 10 and runningID_ 14 there are four flags, and index 12
  // has flag 2.
  isReusable_.resize(runningID_ - startID_);
  if (isReusable_[entity.index - startID_]) refuse("already released");
  if (entity.isAbsolute != isAbsolute_) {
    throw std::logic_error(TextOf("trying to recycle incorrect type of entity. Expected ",
                                  Entity::TypeToString(isAbsolute_), " got ",
                                  Entity::TypeToString(entity.isAbsolute)));
  }
  isReusable_[entity.index - startID_] = true;
  reusableIDs_.push_back({entity.index, entity.NextVersion(), isAbsolute_});
}

void EntityIDGenerator::Reset() {
  runningID_ = startID_;
  reusableIDs_.clear();
  isReusable_.clear();
}

}  // namespace quellin::core
