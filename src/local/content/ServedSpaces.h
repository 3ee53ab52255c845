#pragma once
#include <filesystem>
#include <string>
#include <vector>

#include "engine/json/Json.h"
#include "engine/web/Http.h"

namespace zevrin::local {

/// Serves the spaces that lie in an asset folder, as the application's content host does:
///   server.Answer("/1/**", ServedSpaces(assets));
/// The catalog of a space is made when it is asked for, so what was changed in the folder counts. A
/// space may be a link to a folder that lies elsewhere.
class ServedSpaces {
 public:
  explicit ServedSpaces(const std::filesystem::path& assets);

  engine::HttpResponse operator()(const engine::HttpRequest& request) const;

  /// The spaces as the backend lists them. What people read of a space stands in its "space.json",
  /// where a text may be written in several languages, {"en": "...", "de": "..."}. One that can't
  /// be read is left out, with an error line.
  static engine::Json List(const std::filesystem::path& assets, const std::string& language = "");

  /// Writes each space's catalog into its folder, and that of "preload-shaders", if there is one,
  /// so that any web server can offer `assets`. Returns the files. Throws std::runtime_error when
  /// there are no spaces, or one can't be written.
  static std::vector<std::filesystem::path> WriteCatalogs(const std::filesystem::path& assets);

 private:
  std::filesystem::path assets_;
};

}  // namespace zevrin::local
