#pragma once
#include <functional>

namespace boost::asio {
class io_context;
}

namespace engine {

/// The thread on which sockets and the servers of a local world live: whatever happens to them runs
/// here, one call after another, so what belongs to them needs no lock. It starts with its first
/// use and lasts until the program ends. Nothing on it may wait for long.
class NetworkThread {
 public:
  static boost::asio::io_context& Context();

  /// Runs a call there and waits for it, from any thread. What it throws comes back.
  static void Run(const std::function<void()>& call);

  /// From now on there is none: calls run in place, and no socket hears anything. For a test that
  /// forks itself, which threads would not survive. Comes before its first use.
  static void DoWithout();
};

}  // namespace engine
