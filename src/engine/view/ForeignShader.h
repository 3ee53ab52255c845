#pragma once
#include <functional>
#include <set>
#include <string>

namespace engine {

/// A stranger's shader, made so that it comes to an end soon, whatever it says, both when it is
/// compiled and at each pixel: no more than some rounds of all its loops together.
class ForeignShader {
 public:
  explicit ForeignShader(const std::string& text);

  /// The text, to be compiled once behind lines that define words. Throws std::runtime_error if it
  /// can't be seen that it comes to an end there, and if it has been compiled too often.
  const std::string& Behind(const std::string& lines);

 private:
  void Read(const std::string& shader);

  std::string text_;
  std::set<std::string, std::less<>> words_;  // that it has outside of an #if
  std::string problem_;                       // with it, whatever stands before
  std::size_t longest_ = 0;                   // function, in letters
  std::size_t compiled_ = 0;                  // the same, each time
};

}  // namespace engine
