#include "engine/web/NetworkThread.h"

#include <openssl/ssl.h>
#include <boost/asio/executor_work_guard.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/post.hpp>
#include <future>
#include <thread>

#include "engine/core/Guard.h"

namespace engine {
namespace {

namespace asio = boost::asio;

class Loop {
 public:
  explicit Loop(asio::io_context& context) : context_(context) {
    OPENSSL_init_ssl(0, nullptr);  // so that it is torn down after this thread has ended
    thread_ = std::thread([this] { Run(); });
  }
  ~Loop() {
    context_.stop();
    thread_.join();
  }

 private:
  void Run() {
    const auto work = asio::make_work_guard(context_);
    while (!context_.stopped()) {
      Guarded("Work on the network failed", nullptr, [this] { context_.run(); });
    }
  }

  asio::io_context& context_;
  std::thread thread_;
};

bool isThere = true;

}  // namespace

void NetworkThread::DoWithout() {
  isThere = false;
}

asio::io_context& NetworkThread::Context() {
  static auto& context = *new asio::io_context(1);  // never torn down: sockets outlast the thread
  if (isThere) static const Loop loop(context);
  return context;
}

void NetworkThread::Run(const std::function<void()>& call) {
  auto& context = Context();
  // At the program's end nothing can happen meanwhile.
  const bool isGone = !isThere || context.stopped();
  if (isGone || context.get_executor().running_in_this_thread()) return call();
  std::packaged_task<void()> task(call);
  auto done = task.get_future();
  asio::post(context, std::move(task));
  done.get();
}

}  // namespace engine
