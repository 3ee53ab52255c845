#pragma once
#include <memory>
#include <memory_resource>

#include "quellin/foundation/Pool.h"

namespace quellin {

namespace detail {
std::pmr::memory_resource& RecycledMemory();
}

/// A T that several holders may share. When the last one lets go, it clears itself with
/// ResetState() and is kept, with the memory that it holds, for the next call. From every thread.
template <class T>
std::shared_ptr<T> RentShared() {
  static const auto* pool =
      new auto(Pool<T>::Builder().Prefill(0).Concurrent().WithReusables().Build());
  Rented<T> object = pool->Rent();
  const auto giveBack = object.get_deleter();
  return {object.release(), giveBack,
          std::pmr::polymorphic_allocator<T>(&detail::RecycledMemory())};
}

}  // namespace quellin
