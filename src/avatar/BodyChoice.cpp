#include "avatar/BodyChoice.h"

namespace zevrin::avatar {

void BodyChoice::Choose(int chosen) {
  std::vector<int> worn;
  for (const auto& part : clothes) worn.push_back(part->Get());
  body->Set(chosen);
  for (std::size_t i = 0; i < worn.size(); ++i) clothes[i]->Set(worn[i]);
}

}  // namespace zevrin::avatar
