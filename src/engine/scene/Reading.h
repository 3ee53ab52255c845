#pragma once
#include <string>
#include <string_view>
#include <utility>

#include "engine/core/Acting.h"

namespace engine {

/// While one lives, a file is read for somebody.
class Reading {
 public:
  explicit Reading(Actor actor, std::string_view file = "")
      : acting_(actor), before_(std::exchange(file_, file)) {}
  ~Reading() { file_ = before_; }
  Reading(const Reading&) = delete;
  Reading& operator=(const Reading&) = delete;

  /// The asset key of the file; none while something else asks for a stranger.
  static std::string_view File() { return file_; }
  /// The folder of the space whose file it is, "spaces/Rooftop"; else that of the space that acts.
  static std::string Folder();
  /// Whether what lies there belongs to another space.
  static bool IsOthers(std::string_view key);
  /// Whoever reads for a stranger gets what the program or another space has as the stranger's own:
  /// read once more and kept in this place, where it ends with his space. So whatever is done to it
  /// there changes nothing for others.
  static std::string PlaceOfOwn(std::string_view key);

 private:
  static inline std::string_view file_;
  Acting acting_;
  std::string_view before_;
};

/// "spaces/Rooftop" for what lies there.
std::string FolderOfSpace(std::string_view key);

}  // namespace engine
