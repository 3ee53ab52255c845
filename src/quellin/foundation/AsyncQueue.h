#pragma once
#include <deque>
#include <memory>
#include <mutex>
#include <optional>
#include <utility>

#include "engine/loop/MainThread.h"
#include "engine/loop/Task.h"

namespace quellin {

/// Brings items from any thread to whoever waits for them on the main thread: in order, and each to
/// one of them. Waits that are left when the queue goes end as cancelled.
template <class T>
class AsyncQueue {
 public:
  AsyncQueue() = default;
  ~AsyncQueue() {
    for (const auto& consumer : std::exchange(state_->consumers, {})) consumer.Cancel();
  }
  AsyncQueue(const AsyncQueue&) = delete;
  AsyncQueue& operator=(const AsyncQueue&) = delete;

  /// From any thread.
  void Enqueue(T item) {
    {
      const std::lock_guard lock(state_->mutex);
      state_->items.push_back(std::move(item));
    }
    engine::MainThread::Post([state = state_] { state->Serve(); });
  }

  /// The next item; at once if there is one. A wait that is cancelled takes none.
  engine::Task<T> DequeueAsync(const engine::CancelToken& token = {}) {
    const engine::TaskSource<T> consumer;
    token.WhenCancelled([consumer] { consumer.Cancel(); });
    const auto state = state_;  // who is served may end the queue
    state->consumers.push_back(consumer);
    state->Serve();
    return consumer.Get();
  }

 private:
  struct State {
    void Serve() {
      while (!consumers.empty()) {
        const auto consumer = consumers.front();
        std::optional<T> item;
        if (!consumer.Get().IsDone() && !(item = Take())) return;
        consumers.pop_front();
        if (item) consumer.Succeed(*std::move(item));
      }
    }
    std::optional<T> Take() {
      const std::lock_guard lock(mutex);
      if (items.empty()) return {};
      std::optional<T> item = std::move(items.front());
      items.pop_front();
      return item;
    }

    std::mutex mutex;  // of the items
    std::deque<T> items;
    std::deque<engine::TaskSource<T>> consumers;
  };

  const std::shared_ptr<State> state_ = std::make_shared<State>();
};

}  // namespace quellin
