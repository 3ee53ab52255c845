#pragma once
#include <filesystem>
#include <optional>

#include "engine/web/Http.h"

namespace engine {

/// Answers with the files of a folder, or with a range of one. The file's name is what the last
/// star of the route stands for: `server.Answer("/content/**", ServedFolder("assets"))`.
class ServedFolder {
 public:
  explicit ServedFolder(const std::filesystem::path& folder);

  HttpResponse operator()(const HttpRequest& request) const;
  /// The file of that name. None if it isn't there, or a link leads out of the folder.
  std::optional<std::filesystem::path> Find(const std::filesystem::path& name) const;

 private:
  std::filesystem::path folder_;
};

}  // namespace engine
