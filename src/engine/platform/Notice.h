#pragma once
#include <functional>
#include <map>

#include "engine/core/Guard.h"

namespace engine {

/// Something that happens to the whole program, told to plain functions. Each is called under a
/// guard, in order of adding. Main thread only.
template <class... Args>
class Notice {
 public:
  using Listener = std::function<void(Args...)>;

  explicit Notice(const char* name) : name_(name) {}
  Notice(const Notice&) = delete;
  Notice& operator=(const Notice&) = delete;

  /// Returns a number for Remove().
  int Add(Listener listener) {
    listeners_.emplace(++last_, std::move(listener));
    return last_;
  }
  void Remove(int listener) { listeners_.erase(listener); }

  void Raise(Args... args) const {
    const auto listeners = listeners_;
    for (const auto& [number, listener] : listeners) {
      if (listeners_.contains(number)) Guarded(name_, nullptr, [&] { listener(args...); });
    }
  }

 private:
  const char* name_;
  std::map<int, Listener> listeners_;
  int last_ = 0;
};

}  // namespace engine
