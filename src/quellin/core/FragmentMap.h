#pragma once
#include <span>
#include <vector>

#include "quellin/wire/SequenceNumbers.h"

namespace quellin::core {

/// A set of fragments of one channel packet, as runs: from the first to the last, with gaps between
/// them. To add a fragment that is there, or remove one that is not, throws and changes nothing.
class FragmentMap {
 public:
  std::span<const wire::FragmentSection> FragmentSections() const { return sections_; }
  bool IsEmpty() const { return sections_.empty(); }
  /// Whether the fragments from 0 to `count` - 1 are there, and no others.
  bool IsWhole(std::uint32_t count) const {
    return sections_.size() == 1 && sections_[0] == wire::FragmentSection(0, count);
  }

  void Add(const wire::FragmentSection& section);
  void Remove(const wire::FragmentSection& section);
  void Clear() { sections_.clear(); }

 private:
  std::vector<wire::FragmentSection>::iterator FirstBehind(std::uint32_t index);

  std::vector<wire::FragmentSection> sections_;
};

}  // namespace quellin::core
