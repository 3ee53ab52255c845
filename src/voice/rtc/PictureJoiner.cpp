/*
 * Cuts a packed picture into numbered pieces and joins them again in whatever order they arrive.
 * Just one picture is gathered at a time, so a piece with another number starts afresh.
 */
#include "voice/rtc/PictureJoiner.h"

namespace zevrin::voice::rtc {
namespace {

// Each piece begins with an octet for whether the picture is whole, its index and their count.
constexpr std::size_t kHead = 3;
constexpr std::size_t kPicturePiece = PictureJoiner::kLongestPiece - kHead;
constexpr std::size_t kMostPieces = 255;

}  // namespace

std::vector<std::string> PictureJoiner::Cut(std::string_view octets, bool whole) {
  // Rounded up: 2500 octets at 1100 a piece make 3 pieces, of 1100, 1100 and 300.
  const std::size_t count = (octets.size() + kPicturePiece - 1) / kPicturePiece;
  if (count > kMostPieces) return {};
  std::vector<std::string> pieces;
  for (std::size_t i = 0; i < count; ++i) {
    std::string piece{static_cast<char>(whole), static_cast<char>(i), static_cast<char>(count)};
    pieces.push_back(piece.append(octets.substr(i * kPicturePiece, kPicturePiece)));
  }
  return pieces;
}

std::optional<PictureJoiner::Packed> PictureJoiner::Add(std::uint32_t number,
                                                        std::string_view piece) {
  // A piece without content is refused, since an empty string in pieces_ stands for a missing one.
  if (piece.size() <= kHead) return std::nullopt;
  const std::size_t index = static_cast<unsigned char>(piece[1]);
  const std::size_t count = static_cast<unsigned char>(piece[2]);
  if (index >= count) return std::nullopt;
  if (number != number_ || pieces_.empty()) {
    number_ = number;
    pieces_.assign(count, {});
    missing_ = count;
  }
  // A piece that comes twice must not lower missing_ again, or the picture would seem complete too
  // early.
  if (count != pieces_.size() || !pieces_[index].empty()) return std::nullopt;
  pieces_[index] = piece.substr(kHead);
  if (--missing_ > 0) return std::nullopt;
  Packed packed{.whole = piece[0] != 0, .octets = {}};
  for (const auto& each : pieces_) packed.octets += each;
  pieces_.clear();
  return packed;
}

}  // namespace zevrin::voice::rtc
