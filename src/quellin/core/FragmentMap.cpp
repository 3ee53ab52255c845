/*
 * Keeps the runs sorted by index, never overlapping or touching, so that a binary search finds the
 * place and only the neighbours matter. Both changes check first and write afterwards, which is
 * why a refused one leaves the set as it was.
 */
#include "quellin/core/FragmentMap.h"

#include <algorithm>
#include <iterator>
#include <stdexcept>

namespace quellin::core {
namespace {

using wire::FragmentSection;

void CheckApart(const FragmentSection& added, const FragmentSection& existing) {
  if (added.LastIndex() < existing.Index() || existing.LastIndex() < added.Index()) return;
  throw std::logic_error(TextOf("New ", added, " overlaps with an existing ", existing, "."));
}

}  // namespace

std::vector<FragmentSection>::iterator FragmentMap::FirstBehind(std::uint32_t index) {
  return std::ranges::upper_bound(sections_, index, {}, &FragmentSection::Index);
}

void FragmentMap::Add(const FragmentSection& section) {
  auto next = FirstBehind(section.Index());
  if (next != sections_.begin()) CheckApart(section, *std::prev(next));
  if (next != sections_.end()) CheckApart(section, *next);

  // Runs that touch become one.
  FragmentSection joined = section;
  // With runs 0-2 and 5-6, adding 3-4 first takes in the run behind, giving 3-6, and then extends
  // the run in front to 0-6. Erasing invalidates the iterator, hence the new one.
  if (next != sections_.end() && section.LastIndex() + 1 == next->Index()) {
    joined = {joined.Index(), joined.Count() + next->Count()};
    next = sections_.erase(next);
  }
  if (next != sections_.begin() && std::prev(next)->LastIndex() + 1 == section.Index()) {
    --next;
    *next = {next->Index(), next->Count() + joined.Count()};
  } else {
    sections_.insert(next, joined);
  }
}

void FragmentMap::Remove(const FragmentSection& section) {
  const auto next = FirstBehind(section.Index());
  if (next == sections_.begin() || std::prev(next)->LastIndex() < section.LastIndex()) {
    throw std::logic_error(TextOf("Trying to remove non-existing fragments: ", section));
  }
  const auto place = std::prev(next);
  // A copy, because the run in the vector is overwritten below. Removing 3-6 from 0-9 gives before
  // 3 and behind 3: the run shrinks to 0-2, and 7-9 goes in after it.
  const FragmentSection existing = *place;
  const std::uint32_t before = section.Index() - existing.Index();
  const std::uint32_t behind = existing.LastIndex() - section.LastIndex();
  if (before == 0 && behind == 0) {
    sections_.erase(place);
  } else if (before == 0) {
    *place = {section.LastIndex() + 1, behind};
  } else {
    *place = {existing.Index(), before};
    if (behind > 0) sections_.insert(next, {section.LastIndex() + 1, behind});
  }
}

}  // namespace quellin::core
