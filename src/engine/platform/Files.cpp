/*
 * Reads, replaces and appends to files through file descriptors, and turns a failure into an
 * exception with the file's name and the system's reason. That reason travels in errno from the
 * failing call to Fail(), so nothing that may change errno can come between them.
 */
#include "engine/platform/Files.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <stdexcept>

namespace engine {
namespace {

[[noreturn]] void Fail(const std::filesystem::path& file, const char* what) {
  // Fetched first, because building the message may change errno.
  const std::string why = std::strerror(errno);
  throw std::runtime_error(file.string() + " can't be " + what + ": " + why);
}

// The system would take the name to end at a NUL, and so lose the ending that the program gave it.
int Open(const std::filesystem::path& file, int flags) {
  if (file.native().find('\0') == std::string::npos)
    return open(file.c_str(), flags | O_CLOEXEC, 0600);
  errno = EINVAL;
  return -1;
}

class OpenFile {
 public:
  OpenFile(const std::filesystem::path& file, int flags) : number_(Open(file, flags)) {}
  ~OpenFile() { Close(); }
  OpenFile(const OpenFile&) = delete;
  OpenFile& operator=(const OpenFile&) = delete;

  bool IsOpen() const { return number_ >= 0; }
  bool Sync() const { return fsync(number_) == 0; }
  // Gives up the number before closing, so that the destructor doesn't close it a second time.
  bool Close() { return number_ < 0 || close(std::exchange(number_, -1)) == 0; }

  bool Write(std::string_view content) const {
    while (!content.empty()) {
      const auto written = write(number_, content.data(), content.size());
      if (written < 0 && errno == EINTR) continue;
      if (written < 0) return false;
      // The system may take less than it was offered: after 60 of 100 bytes, the next round offers
      // the other 40.
      content.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
  }

  bool Read(std::string& content) const {
    char part[1 << 16];
    for (;;) {
      const auto count = read(number_, part, sizeof part);
      if (count < 0 && errno == EINTR) continue;
      // 0 is the end of the file, less is an error.
      if (count <= 0) return count == 0;
      content.append(part, static_cast<std::size_t>(count));
    }
  }

 private:
  int number_;
};

void MakeFolderOf(const std::filesystem::path& file) {
  std::error_code error;
  if (file.has_parent_path()) std::filesystem::create_directories(file.parent_path(), error);
  if (!error) return;
  // This error came as a value, but Fail() looks in errno.
  errno = error.value();
  Fail(file, "written");
}

}  // namespace

std::string ReadFile(const std::filesystem::path& file) {
  const OpenFile open(file, O_RDONLY);
  std::string content;
  if (!open.IsOpen() || !open.Read(content)) Fail(file, "read");
  return content;
}

void WriteFile(const std::filesystem::path& file, std::string_view content) {
  MakeFolderOf(file);
  // In the same folder, because a rename replaces a file in one step only within one file system.
  const std::filesystem::path fresh = file.string() + "." + std::to_string(getpid()) + ".new";
  OpenFile open(fresh, O_WRONLY | O_CREAT | O_TRUNC);
  if (!open.IsOpen()) Fail(file, "written");
  // The order matters: if the rename came before the sync, a crash could leave the final name with
  // incomplete content. Closing is checked as well, since some file systems report a failed write
  // only then.
  if (!open.Write(content) || !open.Sync() || !open.Close() ||
      rename(fresh.c_str(), file.c_str()) != 0) {
    const int why = errno;
    unlink(fresh.c_str());
    errno = why;
    Fail(file, "written");
  }
}

void AppendToFile(const std::filesystem::path& file, std::string_view content) {
  MakeFolderOf(file);
  // O_APPEND puts each write at the present end, even if another process has added something
  // meanwhile.
  OpenFile open(file, O_WRONLY | O_CREAT | O_APPEND);
  if (!open.IsOpen() || !open.Write(content) || !open.Close()) Fail(file, "written");
}

}  // namespace engine
