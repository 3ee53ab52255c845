#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace zevrin::voice::rtc {

/// Puts packed pictures together again that were cut up for their way. One of which something is
/// lost is given up as soon as the next one comes.
class PictureJoiner {
 public:
  static constexpr std::size_t kLongestPiece = 1103;  // in octets

  /// The pieces of a picture, each small enough for any network. A whole picture can be read
  /// without those before it. None for one that is far too large.
  static std::vector<std::string> Cut(std::string_view octets, bool whole);

  struct Packed {
    bool whole = false;
    std::string octets;
  };
  /// The picture, once its last piece is here.
  std::optional<Packed> Add(std::uint32_t number, std::string_view piece);

 private:
  std::uint32_t number_ = 0;
  std::vector<std::string> pieces_;  // those that are missing are empty
  std::size_t missing_ = 0;
};

}  // namespace zevrin::voice::rtc
