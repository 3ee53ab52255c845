#pragma once
#include <atomic>
#include <cstddef>

namespace engine {

/// The processor time that a thread has for reading one thing that strangers have sent. Whoever
/// reads makes one, large enough for honest content on a slow computer, and asks in between whether
/// it lasts. Whatever has parts has one for all of them as well, which the parts' own don't
/// prolong. All end with the space that the work in the background was for.
class Allowance {
 public:
  explicit Allowance(double seconds);
  ~Allowance();
  Allowance(const Allowance&) = delete;
  Allowance& operator=(const Allowance&) = delete;

  /// What has been read shows that there is more to do.
  void Extend(double seconds) { end_ += seconds; }

  /// Whether this thread may go on: for libraries, which can only be told to stop. What they have
  /// read by then isn't whole, so Check() comes after them.
  static bool Lasts();
  /// Throws std::runtime_error that names the limit, or Cancelled if nobody waits any more.
  static void Check();

  /// Tells this thread where it stands whether the work that it does is given up.
  static void EndWith(const std::atomic<bool>* isGivenUp) { isGivenUp_ = isGivenUp; }

 private:
  static const Allowance* Spent();

  static inline thread_local const Allowance* now_ = nullptr;
  static inline thread_local const std::atomic<bool>* isGivenUp_ = nullptr;
  const Allowance* before_;
  double begin_, end_;  // by the processor time of the thread
};

/// Memory that is needed for a while to read something. Small things get it at once. Large ones
/// wait until those before them are done, without holding up other work in the background.
class MemoryTurn {
 public:
  explicit MemoryTurn(std::size_t octets);
  ~MemoryTurn();
  MemoryTurn(const MemoryTurn&) = delete;
  MemoryTurn& operator=(const MemoryTurn&) = delete;

 private:
  std::size_t taken_ = 0;
};

}  // namespace engine
