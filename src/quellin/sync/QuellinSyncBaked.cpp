/*
 * Holds the registered tables in one list for the whole process and searches it in order, so of
 * two with the same name the one registered first is found.
 */
#include "quellin/sync/QuellinSyncBaked.h"

#include <algorithm>
#include <deque>

namespace quellin::sync {
namespace {

// Pushing to a deque's end moves no element, so pointers from Find stay good; the list is never
// freed.
std::deque<QuellinSyncBaked>& Tables() {
  static auto* tables = new std::deque<QuellinSyncBaked>;
  return *tables;
}

}  // namespace

void QuellinSyncBaked::Register(QuellinSyncBaked baked) {
  Tables().push_back(std::move(baked));
}

const QuellinSyncBaked* QuellinSyncBaked::Find(std::string_view name) {
  const auto found = std::ranges::find(Tables(), name, &QuellinSyncBaked::name);
  return found == Tables().end() ? nullptr : &*found;
}

const QuellinSyncBaked::Member* QuellinSyncBaked::FindMember(std::string_view member) const {
  const auto found =
      std::ranges::find(members, member, [](const Member& row) { return row.descriptor.name; });
  return found == members.end() ? nullptr : &*found;
}

}  // namespace quellin::sync
