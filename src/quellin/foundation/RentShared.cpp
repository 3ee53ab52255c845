#include "quellin/foundation/RentShared.h"

namespace quellin::detail {

std::pmr::memory_resource& RecycledMemory() {
  static auto* memory = new std::pmr::synchronized_pool_resource;  // outlives every holder
  return *memory;
}

}  // namespace quellin::detail
