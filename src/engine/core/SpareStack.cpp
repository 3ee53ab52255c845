#include "engine/core/SpareStack.h"

#include <sys/mman.h>

#include <csignal>
#include <cstddef>

namespace engine {

/// A thread_local one would be taken from the usual stack of every thread. That of some, as for
/// sound, is no larger than this.
void MakeSpareStack() {
  constexpr std::size_t kSize = 1 << 16;
  void* memory = mmap(nullptr, kSize, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (memory == MAP_FAILED) return;
  const stack_t stack = {memory, 0, kSize};
  sigaltstack(&stack, nullptr);
}

}  // namespace engine
