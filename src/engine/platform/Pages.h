#pragma once
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Opens an address in the user's browser or mail program. Only http, https and mailto: others are
/// refused with a warning. Without a display a console line says where the page lies. Answers
/// whether the address was taken.
bool OpenPage(std::string_view address);

/// Shows a folder in the user's file manager.
bool OpenFolder(const std::filesystem::path& folder);

/// While it lives, nothing opens: what would have is noted here.
class CaughtPages {
 public:
  CaughtPages();
  ~CaughtPages();
  CaughtPages(const CaughtPages&) = delete;
  CaughtPages& operator=(const CaughtPages&) = delete;

  std::vector<std::string> opened;

 private:
  CaughtPages* outer_;
};

}  // namespace engine
