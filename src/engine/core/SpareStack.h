#pragma once

namespace engine {

/// On the thread that calls it, signals can be handled even when its usual stack is full. Once.
void MakeSpareStack();

}  // namespace engine
