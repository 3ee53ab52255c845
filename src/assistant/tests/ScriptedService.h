#pragma once
#include <chrono>
#include <thread>

#include "engine/testing/TestWorld.h"
#include "engine/web/HttpServer.h"
#include "engine/web/NetworkThread.h"

namespace zevrin::assistant {

/// Lives frames until something has come over the network.
template <class Condition>
bool UntilNetwork(engine::TestWorld& world, Condition condition, int mostFrames = 10'000,
                  double frame = 1.0 / 60) {
  for (int i = 0; i < mostFrames && !condition(); ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    world.Frames(1, frame);
  }
  return condition();
}

/// A service that only takes down what it is told over a web socket, and says what the test wants.
/// The world's clock stands still while a test waits for it.
class ScriptedService {
 public:
  ScriptedService(engine::TestWorld& world, std::string_view path) : world_(world) {
    server_.AnswerSockets(path, [this](const engine::HttpRequest& request, const auto& client) {
      opening_ = request;
      link_ = client;
      engine::WebSocketListener listener;
      listener.received = [this](const auto& message) { heard_.push_back(message.data); };
      return listener;
    });
  }

  std::string Address() const { return server_.SocketAddress(); }

  /// What the last client has asked for, once there is one.
  engine::HttpRequest Opening() {
    engine::HttpRequest opening;
    Until([&] {
      engine::NetworkThread::Run([&] { opening = opening_; });
      return !opening.address.empty();
    });
    return opening;
  }
  void Say(const std::string& message) {
    Opening();
    engine::NetworkThread::Run([&] { link_->Send({message}); });
  }
  /// What it has heard since the last time, once it is so much.
  std::vector<std::string> Heard(std::size_t count) {
    std::vector<std::string> taken;
    Until([&] {
      engine::NetworkThread::Run([&] {
        if (taken.empty() && heard_.size() >= count) taken = std::exchange(heard_, {});
      });
      return !taken.empty();
    });
    return taken;
  }

  template <class Condition>
  bool Until(Condition condition) {
    return UntilNetwork(world_, condition, 10'000, 0);
  }

 private:
  engine::TestWorld& world_;
  // These belong to the network thread.
  engine::HttpRequest opening_;
  std::vector<std::string> heard_;
  std::shared_ptr<engine::WebSocketLink> link_;

  engine::HttpServer server_;
};

}  // namespace zevrin::assistant
