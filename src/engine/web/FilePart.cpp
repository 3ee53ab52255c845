/*
 * Reads a range of a file through a descriptor that stays open, and compares size and time of
 * change with those at opening on each read.
 */
#include "engine/web/FilePart.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <stdexcept>

namespace engine {

FilePart::FilePart(const std::filesystem::path& file)
    : file_(open(file.c_str(), O_RDONLY | O_CLOEXEC)), opened_(Now()) {
  if (file_ < 0) throw std::runtime_error("The file cannot be read");
  size_ = static_cast<std::uint64_t>(opened_.size);
}

FilePart::~FilePart() {
  close(file_);
}

void FilePart::Narrow(std::uint64_t first, std::uint64_t size) {
  // Counts from the start of the file, not of an earlier part, and is not checked against its
  // size.
  first_ = first;
  size_ = size;
}

std::string FilePart::Read(std::uint64_t from, std::size_t most) const {
  // With size_ 10, reading 5 from 8 gives 2 octets, and from 12 none.
  std::string octets(std::min<std::uint64_t>(most, size_ - std::min(from, size_)), '\0');
  const auto place = static_cast<off_t>(first_ + from);
  const auto size = pread(file_, octets.data(), octets.size(), place);
  // Asked after reading, so that a change during the read is noticed too.
  if (Now() != opened_) throw std::runtime_error("The file has changed meanwhile");
  if (size != std::ssize(octets)) throw std::runtime_error("The file cannot be read");
  return octets;
}

FilePart::Version FilePart::Now() const {
  struct stat state {};
  fstat(file_, &state);
  return {state.st_size, state.st_mtim.tv_sec, state.st_mtim.tv_nsec};
}

}  // namespace engine
