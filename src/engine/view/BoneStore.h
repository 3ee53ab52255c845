#pragma once
#include <array>
#include <span>
#include <vector>

#include "engine/math/Matrix4x4.h"

namespace engine {

/// The upper three rows of a matrix, as shaders take it.
using MatrixRows = std::array<Vector4, 3>;

inline MatrixRows RowsOf(const Matrix4x4& m) {
  const auto row = [&m](int i) { return Vector4{m(i, 0), m(i, 1), m(i, 2), m(i, 3)}; };
  return {row(0), row(1), row(2)};
}

/// Somebody's share of the one list that holds the bones of all that is drawn. They stay from
/// picture to picture, so only those that move cost anything.
class BoneStore {
 public:
  static constexpr int kBonesInRow = 256;  // of their texture; the list holds whole rows

  BoneStore() = default;
  BoneStore(const BoneStore&) = delete;
  BoneStore& operator=(const BoneStore&) = delete;
  ~BoneStore() { Release(); }

  /// Room for so many bones, to be filled at once.
  std::span<MatrixRows> Rewrite(std::size_t count);
  std::size_t Count() const { return count_; }
  /// Where they are in the list.
  int First() const { return static_cast<int>(first_); }

  static const std::vector<MatrixRows>& All();
  /// Whether the list has changed since this was last asked.
  static bool TakeChange();

 private:
  void Release();

  std::size_t first_ = 0, count_ = 0;
};

}  // namespace engine
