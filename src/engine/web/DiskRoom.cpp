/*
 * Works out how much of a disk may be filled and how much has to stay free. Need() compares a
 * request with ToLeave(), which rests on the free room and on what this run has taken.
 */
#include "engine/web/DiskRoom.h"

#include <algorithm>
#include <stdexcept>

#include "engine/core/Acting.h"

namespace engine {

namespace fs = std::filesystem;

/// The folder may yet have to be made. Some disks don't tell: there only writing does.
std::uint64_t DiskRoom::Free(const fs::path& folder) {
  fs::path place = folder;
  std::error_code unknown;
  while (place.has_relative_path() && !exists(place, unknown)) place = place.parent_path();
  const fs::space_info disk = space(place, unknown);
  // A failed query reports the largest numbers, so that too ends as most_.
  return disk.capacity > 0 ? std::min<std::uint64_t>(disk.available, most_) : most_.load();
}

static std::uint64_t LastPart(std::uint64_t free) {
  return std::min(DiskRoom::kMostToLeave, free / 8);
}

std::uint64_t DiskRoom::ToLeave(const fs::path& folder) {
  const std::uint64_t left = LastPart(Free(folder));
  static const std::uint64_t leftBySpaces = left;
  // With 800 MiB free and 3200 taken, the program leaves max(100, 500 / 2) = 250 MiB. Others get
  // the value of the very first call.
  return Acting::Now() == Actor::Program ? std::max(left, Reserve(folder) / 2) : leftBySpaces;
}

std::uint64_t DiskRoom::Reserve(const fs::path& folder, std::uint64_t kept) {
  return LastPart(Free(folder) + taken_ + kept);
}

bool DiskRoom::Has(const fs::path& folder, std::uint64_t octets, std::uint64_t toLeave) {
  const std::uint64_t free = Free(folder);
  // Compared first, as the unsigned difference would wrap around.
  return octets <= free && free - octets >= toLeave;
}

void DiskRoom::Need(const fs::path& folder, std::uint64_t octets) {
  if (octets > 0 && !Has(folder, octets, ToLeave(folder))) throw std::runtime_error(kNone);
}

}  // namespace engine
