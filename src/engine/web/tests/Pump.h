#pragma once
#include <chrono>
#include <functional>
#include <thread>

#include "engine/loop/MainThread.h"

namespace engine {

/// Runs frames until something has come over the network. False when it never does.
inline bool Pump(const std::function<bool()>& until) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
  while (!until()) {
    if (std::chrono::steady_clock::now() > end) return false;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    MainThread::RunPosted();
  }
  return true;
}

}  // namespace engine
