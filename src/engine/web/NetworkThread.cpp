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
  Loop() {
    OPENSSL_init_ssl(0, nullptr);  // so that it is torn down after this thread has ended
    thread_ = std::thread([this] { Run(); });
  }
  ~Loop() {
    context.stop();
    thread_.join();
  }

  // Never torn down: sockets may outlast the thread.
  asio::io_context& context = *new asio::io_context(1);

 private:
  void Run() {
    const auto work = asio::make_work_guard(context);
    while (!context.stopped()) {
      Guarded("Work on the network failed", nullptr, [this] { context.run(); });
    }
  }

  std::thread thread_;
};

}  // namespace

asio::io_context& NetworkThread::Context() {
  static Loop loop;
  return loop.context;
}

void NetworkThread::Run(const std::function<void()>& call) {
  auto& context = Context();
  if (context.get_executor().running_in_this_thread()) return call();
  std::packaged_task<void()> task(call);
  auto done = task.get_future();
  asio::post(context, std::move(task));
  done.get();
}

}  // namespace engine
