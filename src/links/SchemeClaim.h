#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace zevrin::links {

/// While it lives, the desktop opens links of a scheme, as in "zevrin", with a command. The link
/// comes behind its arguments. Of several programs the latest has the links, until its claim ends.
class SchemeClaim {
 public:
  /// Throws when the desktop can't be told.
  SchemeClaim(const std::string& scheme, const std::vector<std::string>& command);
  ~SchemeClaim();
  SchemeClaim(const SchemeClaim&) = delete;
  SchemeClaim& operator=(const SchemeClaim&) = delete;

  /// Takes the links again that a later claim had until now.
  void Renew();

  /// A command as the entries of desktops want it.
  static std::string Quoted(const std::vector<std::string>& command);

 private:
  std::filesystem::path entry_;
  std::string text_;
};

}  // namespace zevrin::links
