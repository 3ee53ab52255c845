/*
 * Runs a function on the network thread again and again through a shared Ticker, which may outlive
 * the timer while a posted or waiting handler still holds it; Stop() empties call_, so that such a
 * handler returns without calling.
 */
#include "quellin/wire/PeriodicTimer.h"

#include <boost/asio/post.hpp>
#include <boost/asio/steady_timer.hpp>
#include <mutex>

#include "engine/core/Guard.h"
#include "engine/web/NetworkThread.h"

namespace quellin::wire {

class PeriodicTimer::Ticker : public std::enable_shared_from_this<Ticker> {
 public:
  Ticker(TimeSpan period, std::function<void()> call) : period_(period), call_(std::move(call)) {}

  void Tick() {
    const std::lock_guard lock(mutex_);
    if (!call_) return;
    engine::Guarded("A timer's call failed", nullptr, call_);
    // Counted from the end of the call: with a period of 100 ms and a call of 30 ms, calls start
    // about 130 ms apart.
    timer_.expires_after(period_);
    timer_.async_wait([self = shared_from_this()](const auto&) { self->Tick(); });
  }

  /// Waits for a running call.
  void Stop() {
    // Tick() holds mutex_ during the call, so the call must not destroy its own timer: it would
    // wait for itself.
    const std::lock_guard lock(mutex_);
    call_ = nullptr;
  }

 private:
  const TimeSpan period_;
  std::mutex mutex_;
  std::function<void()> call_;
  boost::asio::steady_timer timer_{engine::NetworkThread::Context()};
};

PeriodicTimer::PeriodicTimer(TimeSpan period, std::function<void()> call)
    : ticker_(std::make_shared<Ticker>(period, std::move(call))) {
  boost::asio::post(engine::NetworkThread::Context(), [ticker = ticker_] { ticker->Tick(); });
}

PeriodicTimer::~PeriodicTimer() {
  ticker_->Stop();
}

}  // namespace quellin::wire
