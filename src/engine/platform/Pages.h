#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

/// Opens an address in the user's browser or mail program. Only http, https and mailto: others are
/// refused with a warning. Without a display a console line says where the page lies. Answers
/// whether the address was taken.
bool OpenPage(std::string_view address);
/// One more may open. Each click and each key allows one: nobody covers the screen with them.
void AllowPage();

/// Hears of each address that didn't open after all, as where the user has no browser.
void WhenPageFails(std::function<void(const std::string& address)> tell);

/// Has a say in each address before it opens, for pages that want to know something of the program.
void ChangePages(std::function<std::string(std::string)> change);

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
