/*
 * Brings a WebSocketLink's events to the main thread and keeps the state, the listener and the
 * open sends there. The link's callbacks go through OnMainThread, which posts them and drops them
 * once the Connection has gone; Send and Close go the other way, straight to the link. A message
 * handed to the link has a numbered TaskSource, which its callback finishes or the Connection's
 * destructor cancels.
 */
#include "engine/web/WebSocket.h"

#include <map>
#include <stdexcept>

#include "engine/core/Guard.h"
#include "engine/loop/MainThread.h"

namespace engine {

struct WebSocket::Connection {
  WebSocketListener listener;
  std::shared_ptr<WebSocketLink> link;
  WebSocketState state = WebSocketState::Connecting;
  std::map<int, TaskSource<>> sends;  // on their way, by number
  int lastSend = 0;
  TaskSource<> closed;
  Actor actor = Acting::Now();  // whose it is

  ~Connection() {
    for (const auto& [number, send] : sends) send.Cancel();
    closed.Cancel();
  }
};

namespace {

// Makes a call of the network thread one of the main thread, if the connection is still wanted
// then. The network thread must not keep the connection, or it could be released there.
template <class Connection, class Call>
auto OnMainThread(const std::shared_ptr<Connection>& connection, Call call) {
  return [weak = std::weak_ptr(connection), call](const auto&... args) {
    MainThread::Post([weak, call, args...] {
      // Holds the connection during the call, even if the listener destroys the WebSocket from
      // inside it.
      const auto kept = weak.lock();
      if (!kept) return;
      const Acting as(kept->actor);
      call(*kept, args...);
    });
  };
}

template <class Call, class... Args>
void Tell(const Call& call, const Args&... args) {
  if (call) Guarded("A web socket's listener failed", nullptr, [&] { call(args...); });
}

}  // namespace

WebSocket::WebSocket(const std::string& address, WebSocketListener listener,
                     WebSocketOptions options)
    : connection_(std::make_shared<Connection>()) {
  auto* link = (connection_->link = WebSocketLink::To(address, std::move(options))).get();
  connection_->listener = std::move(listener);

  const auto opened = [](Connection& self) {
    // Close may have been called while this was on its way; the state must not go back from
    // Closing to Open.
    if (self.state != WebSocketState::Connecting) return;
    self.state = WebSocketState::Open;
    Tell(self.listener.opened);
  };
  const auto received = [](Connection& self, const WebSocketMessage& message) {
    self.link->unread -= message.data.size();
    Tell(self.listener.received, message);
  };
  const auto failed = [](Connection& self, WebSocketFault fault, const std::string& text) {
    Tell(self.listener.failed, fault, text);
  };
  const auto closed = [](Connection& self, WebSocketCode code, const std::string& reason) {
    self.state = WebSocketState::Closed;
    Tell(self.listener.closed, code, reason);
    self.closed.Succeed();
  };
  // Runs on the network thread: it raises unread before the message is posted, and received lowers
  // it on the main thread, so the link can hold back reading while messages pile up. The pointer
  // is plain because the link keeps this callback and would otherwise keep itself.
  const auto count = [link, next = OnMainThread(connection_, received)](const auto& message) {
    link->unread += message.data.size();
    next(message);
  };
  link->Start({OnMainThread(connection_, opened), count, OnMainThread(connection_, failed),
               OnMainThread(connection_, closed)});
}

WebSocket::~WebSocket() {
  connection_->link->Close();
}

WebSocketState WebSocket::State() const {
  return connection_->state;
}

Task<> WebSocket::Send(std::string text) {
  return Send(WebSocketMessage{std::move(text)});
}

Task<> WebSocket::SendBinary(std::string data) {
  return Send(WebSocketMessage{std::move(data), true});
}

Task<> WebSocket::Send(WebSocketMessage message) {
  const TaskSource<> send;
  if (connection_->state != WebSocketState::Open) {
    send.Fail(std::runtime_error("The web socket is not open"));
    return send.Get();
  }
  const int number = ++connection_->lastSend;
  connection_->sends.emplace(number, send);
  const auto ended = [number](Connection& self, bool sent) {
    // Taken out of the map first, so that the destructor cancels only sends still under way.
    const auto task = std::move(self.sends.extract(number).mapped());
    if (sent) {
      task.Succeed();
    } else {
      task.Fail(std::runtime_error("The web socket closed before a message went out"));
    }
  };
  connection_->link->Send(std::move(message), OnMainThread(connection_, ended));
  return send.Get();
}

Task<> WebSocket::Close(WebSocketCode code, std::string reason) {
  // True for Connecting and Open. A second call changes nothing and waits for the same end.
  if (connection_->state < WebSocketState::Closing) {
    connection_->state = WebSocketState::Closing;
    connection_->link->Close(code, std::move(reason));
  }
  return connection_->closed.Get();
}

}  // namespace engine
