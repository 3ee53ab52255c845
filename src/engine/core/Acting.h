#pragma once
#include <cstdint>
#include <utility>

namespace engine {

/// For whom something is done: the program, what the program has lent to a stranger, or a stranger.
/// Strangers write what is downloaded. The later ones may do less.
enum class Actor : std::uint8_t { Program, Lent, Stranger };

/// While one lives, that is who acts. The engine sets it around each callback, routine, delayed
/// call, task and wire, so whoever makes, keeps or changes something can ask. Main thread only.
class Acting {
 public:
  explicit Acting(Actor actor) : before_(std::exchange(now_, actor)) {}
  ~Acting() { now_ = before_; }
  Acting(const Acting&) = delete;
  Acting& operator=(const Acting&) = delete;

  static Actor Now() { return now_; }
  /// Hands on to the next of many, within the life of one that puts things back.
  static void Next(Actor actor) { now_ = actor; }

 private:
  static inline Actor now_ = Actor::Program;
  Actor before_;
};

}  // namespace engine
