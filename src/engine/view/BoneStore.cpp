#include "engine/view/BoneStore.h"

#include <map>
#include <utility>

namespace engine {
namespace {

struct BonesState {
  std::vector<MatrixRows> bones;
  std::size_t used = 0;
  std::multimap<std::size_t, std::size_t> free;  // by length, where they begin
  bool hasChanged = false;
};

BonesState& TheBones() {
  static auto* state = new BonesState;
  return *state;
}

// Few kinds of skeletons come again and again, so a gap is only ever filled by one of its length.
std::size_t Take(std::size_t count) {
  BonesState& state = TheBones();
  if (auto gap = state.free.extract(count)) return gap.mapped();
  constexpr std::size_t kRow = BoneStore::kBonesInRow;
  const std::size_t first = std::exchange(state.used, state.used + count);
  state.bones.resize((state.used + kRow - 1) / kRow * kRow);
  return first;
}

}  // namespace

std::span<MatrixRows> BoneStore::Rewrite(std::size_t count) {
  if (count != count_) {
    Release();
    first_ = Take(count);
    count_ = count;
  }
  TheBones().hasChanged = true;
  return std::span(TheBones().bones).subspan(first_, count_);
}

void BoneStore::Release() {
  if (count_ > 0) TheBones().free.emplace(std::exchange(count_, 0), first_);
}

const std::vector<MatrixRows>& BoneStore::All() {
  return TheBones().bones;
}

bool BoneStore::TakeChange() {
  return std::exchange(TheBones().hasChanged, false);
}

}  // namespace engine
