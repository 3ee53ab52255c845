#include "engine/core/SpareStack.h"

#include <array>
#include <csignal>

namespace engine {

void MakeSpareStack() {
  static thread_local std::array<char, 1 << 16> memory;
  const stack_t stack = {memory.data(), 0, memory.size()};
  sigaltstack(&stack, nullptr);
}

}  // namespace engine
