#include "avatar/BodyChoice.h"

namespace zevrin::avatar {

void BodyChoice::Choose(int chosen) {
  // What the space has put on him is not his.
  const auto worn = [](const auto& part) { return std::pair(part->Get(), part->Lasting()); };
  std::vector<std::pair<int, int>> before;
  for (const auto& part : clothes) before.push_back(worn(part));
  body->Set(chosen);
  for (std::size_t i = 0; i < before.size(); ++i) {
    if (worn(clothes[i]) != before[i]) clothes[i]->Set(before[i].second);
  }
}

}  // namespace zevrin::avatar
