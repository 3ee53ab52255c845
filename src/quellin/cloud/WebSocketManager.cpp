/*
 * Runs one loop that opens a socket, waits for its end, weighs the fault and pauses before the
 * next attempt. Each request becomes a call, which an answer, a failed send or a timeout
 * completes; Receive() sorts the frames into pushes, answers and the rest. The two halves share
 * isBlocked_: a failed connection, silence or an oversized message can set it, and a frame or a
 * new opening clears it. Connect() has to come first, since a request without an open socket gets
 * 503 at once.
 */
#include "quellin/cloud/WebSocketManager.h"

#include <algorithm>

#include "engine/loop/Clock.h"
#include "quellin/cloud/RequestException.h"
#include "quellin/cloud/Tell.h"
#include "quellin/foundation/QuellinJson.h"

namespace quellin::cloud {
namespace {

constexpr double kAnswerTimeout = 15;  // seconds
constexpr double kMaxBackoff = 10;
constexpr std::size_t kMaximumMessage = 1 << 20;

/// The first line of what the cloud sends.
struct ResponseMeta {
  std::int32_t id = 0;    // the counter of the request that it answers, or 0
  std::string requestId;  // the whole id of that request, or the path of a push
  std::string logId;      // the same, as older servers call it
  std::int32_t code = 0;
  std::string resumeId;
  std::int64_t ts = 0;
  static constexpr engine::JsonName jsonNames[] = {{"resumeId", "resume_id"}};
};
BOOST_DESCRIBE_STRUCT(ResponseMeta, (), (id, requestId, logId, code, resumeId, ts))

bool IsUnknownToCloud(ErrorCode code) {
  // On one of these ConsiderFault() ends the attempts until Connect() is called again.
  return code == ErrorCode::ProjectNotFound || code == ErrorCode::SchemaNotFound ||
         code == ErrorCode::RSVersionNotFound;
}

log::Error LogIdOf(engine::WebSocketFault fault) {
  switch (fault) {
    case engine::WebSocketFault::Address:
      return log::Error::RuntimeWebsocketOpenFailed;
    case engine::WebSocketFault::Connect:
      return log::Error::RuntimeWebsocketCloudFailed;
    default:
      return log::Error::RuntimeWebsocketReceiveException;
  }
}

}  // namespace

struct WebSocketManager::Call {
  std::int32_t counter;
  std::string requestId;
  bool canRepeat;
  engine::TaskSource<Answer> answer;

  bool IsDone() const { return answer.Get().IsDone(); }
  // Completes the call with a status code instead of an exception, so whoever waits treats local
  // failures like answers of the cloud.
  void Fail(int statusCode) const { answer.Succeed(Answer{statusCode, "", requestId}); }
};

WebSocketManager::WebSocketManager(const RuntimeSettings& settings,
                                   std::shared_ptr<RequestIdSource> idSource)
    : settings_(settings), idSource_(std::move(idSource)) {}

void WebSocketManager::Connect() {
  isEnabled_ = true;
  // A loop that still runs sees isEnabled_ by itself, as when Disconnect() and Connect() follow
  // each other closely. A second loop would replace the socket_ and ended_ of the first.
  if (!isKeepingConnected_) KeepConnected().Forget();
}

void WebSocketManager::Disconnect() {
  isEnabled_ = false;
  const auto ended = ended_;  // a listener may connect again
  ended.Succeed(Ending{.wasOpen = IsConnected()});
}

void WebSocketManager::Dispose() {
  isEnabled_ = false;
  // The list is emptied before the first cancel, so that code woken by it cannot change the list
  // in mid-loop.
  for (const auto& call : std::exchange(calls_, {})) call->answer.Cancel();
  socket_.reset();
  ended_.Cancel();
}

bool WebSocketManager::IsConnected() const {
  return socket_ && socket_->State() == engine::WebSocketState::Open;
}

engine::Task<> WebSocketManager::KeepConnected() {
  // The loop holds the manager while it waits, so letting go of the other pointers does not stop
  // it; clearing isEnabled_ does.
  const auto self = shared_from_this();
  isKeepingConnected_ = true;
  while (isEnabled_) {
    const double begun = engine::Clock::UnscaledNow();
    const Ending ending = co_await ConnectOnce();
    // Dropped before listeners hear of the loss, so that IsConnected() is already false for them.
    socket_.reset();
    if (ending.wasOpen)
      Tell(OnEvent, WebSocketEvent::Disconnected, "WebSocket connection was lost.");
    if (ending.fault) co_await ConsiderFault(ending);
    // Counted from the start of the attempt: a connection that lasted longer than backoff_ is
    // reopened without a pause. Clearing isEnabled_ cuts the pause short.
    co_await engine::Until(
        [&] { return !isEnabled_ || engine::Clock::UnscaledNow() >= begun + backoff_; });
  }
  isKeepingConnected_ = false;
}

engine::Task<WebSocketManager::Ending> WebSocketManager::ConnectOnce() {
  ended_ = {};
  // The callbacks for opening and failing only take notes here. The one for closing hands the
  // record to the loop, so a fault has to be noted before it.
  const auto ending = std::make_shared<Ending>();
  engine::WebSocketListener listener;
  listener.opened = [this, ending] {
    ending->wasOpen = true;
    isBlocked_ = false;
    Tell(OnEvent, WebSocketEvent::Connected, std::string());
  };
  listener.received = [this](const engine::WebSocketMessage& message) { Receive(message.data); };
  listener.failed = [ending](engine::WebSocketFault fault, const std::string& text) {
    ending->fault = fault;
    ending->text = text;
  };
  listener.closed = [this, ending](engine::WebSocketCode code, const std::string&) {
    const auto self = shared_from_this();  // whoever waits may end this
    const auto ended = ended_;
    if (code == engine::WebSocketCode::TooBig) {
      // Set before the calls fail, so that whoever repeats one at once already finds the socket
      // blocked.
      isBlocked_ = true;  // until the next one is open
      GiveUpRepeatableCalls();
    }
    ended.Succeed(*ending);
  };
  socket_ = std::make_unique<engine::WebSocket>(
      Address(), std::move(listener), engine::WebSocketOptions{.maximumMessage = kMaximumMessage});
  return ended_.Get();
}

engine::Task<> WebSocketManager::ConsiderFault(Ending ending) {
  // While the socket is known to be blocked, further failures are expected and stay out of the
  // log.
  if (!isBlocked_) logger_.Error(LogIdOf(*ending.fault), {{"exception", ending.text}});
  // A fault in a message ends just this connection: the pause does not grow and ConnectionError is
  // not raised.
  if (ending.fault == engine::WebSocketFault::Message) co_return;  // the cloud can be reached
  if (ending.fault == engine::WebSocketFault::Connect) {
    try {
      // The socket's fault does not tell what is wrong. If this plain request gets through, the
      // cloud is there and only web sockets are held up, so requests go around them. If it fails
      // as well, going around would not help.
      const Request validation{.method = "GET", .basePath = "/validate"};
      co_await validation.Execute(settings_, idSource_->Next(), true);
      isBlocked_ = true;
    } catch (const std::exception& error) {
      isBlocked_ = false;
      const auto* refusal = dynamic_cast<const RequestException*>(&error);
      if (isEnabled_ && refusal && IsUnknownToCloud(refusal->errorCode)) {
        logger_.Warning(log::Warning::RuntimeWebsocketWebError, error.what());
        isEnabled_ = false;
        Tell(OnEvent, WebSocketEvent::ParametersNotValid, error.what());
        co_return;
      }
    }
  }
  if (!isEnabled_) co_return;  // disposed meanwhile
  // Doubled before the loop pauses: starting from 1.05, failures in a row give 2.1, 4.2, 8.4 and
  // then 10 seconds.
  backoff_ = std::min(2 * backoff_, kMaxBackoff);
  Tell(OnEvent, WebSocketEvent::ConnectionError,
       "WebSocket connection failed because of a server error.");
}

std::string WebSocketManager::Address() const {
  return TextOf(settings_.WebSocketEndpoint(), "?runtime_key=", settings_.runtimeKey,
                "&client=", ClientVersion(settings_), "&engine=", settings_.RsVersion(),
                "&schema_id=", settings_.schemaID, "&req_id=", idSource_->Next());
}

engine::Task<WebSocketManager::Answer> WebSocketManager::SendRequest(const Request& request) {
  const auto counter = idSource_->GetNextRequestCounter();
  // Receive() accepts either the bare counter or this whole id, so an answer needs to carry only
  // one of them.
  const auto call = std::make_shared<Call>(counter, TextOf(idSource_->IdBase(), ":", counter),
                                           request.canRepeat || request.method == "GET");
  // A failed send and the timeout both end here, perhaps after the answer has come: the first to
  // complete the call wins, and later ones do not even log. The copies it holds let it work when
  // the manager is gone.
  const auto fail = [call, logger = logger_, path = request.basePath, method = request.method](
                        log::Warning warning, int statusCode) {
    if (call->IsDone()) return;
    logger.Warning(warning, {{"requestID", call->requestId}, {"path", path}, {"method", method}});
    call->Fail(statusCode);
  };
  if (!IsConnected()) {
    fail(log::Warning::RuntimeWebsocketRequestFailed, 503);
    return call->answer.Get();
  }

  engine::Json headers, meta;
  headers.Set(RequestIDHeader, call->requestId);
  if (!request.sessionToken.empty()) headers.Set(SessionTokenHeader, request.sessionToken);
  for (const auto& [header, value] : request.headers) headers.Set(header, value);
  meta.Set("id", counter);
  meta.Set("method", request.method);
  meta.Set("headers", headers);
  meta.Set("path", request.Path());
  if (!resumeId_.empty()) meta.Set("resume_id", resumeId_);
  const auto sending =
      socket_->Send(TextOf(engine::WriteJson(meta), "\n", request.body.value_or("{}")));
  sending.WhenDone([fail, sending] {
    if (sending.Failure()) fail(log::Warning::RuntimeWebsocketRequestFailed, 503);
  });

  // Finished calls stay listed until the next send, so whoever goes through the list has to skip
  // them.
  std::erase_if(calls_, [](const auto& earlier) { return earlier->IsDone(); });
  calls_.push_back(call);
  const double begun = engine::Clock::UnscaledNow();
  engine::Until([call, begun] {
    return call->IsDone() || engine::Clock::UnscaledNow() >= begun + kAnswerTimeout;
  }).WhenDone([fail, call, begun, weak = weak_from_this()] {
    // The network may have gone through which the socket leads: until somebody is heard there
    // again, requests go another way.
    const auto self = weak.lock();
    // For a request sent at 100 with no frame since, the socket counts as blocked at 115. Had any
    // frame come at 103, even for another call, the socket would be alive and only this call would
    // fail.
    if (self && !call->IsDone() && self->lastHeard_ < begun) self->isBlocked_ = true;
    fail(log::Warning::RuntimeWebsocketRequestTimedOut, 408);
  });
  return call->answer.Get();
}

/// Which of them the message answered can't be told any more.
void WebSocketManager::GiveUpRepeatableCalls() {
  // Goes through a copy, because whoever waits for a failed call may send the next request, which
  // alters calls_. Calls that must not be repeated keep waiting for an answer or their timeout.
  for (const auto& call : std::vector(calls_)) {
    if (call->canRepeat && !call->IsDone()) call->Fail(kTooLong);
  }
}

void WebSocketManager::Receive(std::string_view frame) {
  lastHeard_ = engine::Clock::UnscaledNow();
  // Even a frame that cannot be read proves that the way is open.
  isBlocked_ = false;
  if (frame.empty()) return;  // only shows that somebody is there
  // Without a line break the whole frame is the meta line, and the body is empty.
  const auto lineEnd = frame.find('\n');
  const std::string body(lineEnd == frame.npos ? "" : frame.substr(lineEnd + 1));
  ResponseMeta meta;
  try {
    meta = QuellinJson::DeserializeObject<ResponseMeta>(frame.substr(0, lineEnd));
  } catch (const std::exception& error) {
    logger_.Error(log::Error::RuntimeWebsocketFailedToDeserializeResponse,
                  {idSource_->IdBaseLogParam(), {"exception", error}});
    return;
  }
  // A frame that names no resume id clears the old one, and SendRequest() then leaves it out.
  resumeId_ = meta.resumeId;
  serverTimestamp_ = meta.ts;
  const auto& id = meta.requestId.empty() ? meta.logId : meta.requestId;
  // A push carries its path where an answer carries its id, so paths are tried first. Looking up
  // with find() adds no entry for ids that nobody listens to.
  if (const auto push = pushes_.find(id); push != pushes_.end()) return push->second.Raise(body);

  const auto call = std::ranges::find_if(calls_, [&](const auto& call) {
    return !call->IsDone() && (call->counter == meta.id || call->requestId == id);
  });
  if (call == calls_.end()) {
    // What fits no call is one of three: without number and requestId it goes to OnReceive, with a
    // path alone it is dropped, and with a number it is logged, for example an answer that came
    // after its timeout.
    if (meta.id == 0 && meta.requestId.empty()) return Tell(OnReceive, body);
    if (meta.id == 0) return;  // a push that nobody waits for
    logger_.Error(log::Error::RuntimeWebsocketMissingResponseCallback,
                  {idSource_->IdBaseLogParam(), {"requestID", id}, {"statusCode", meta.code}});
    return;
  }
  const auto answer = (*call)->answer;  // whoever waits for it may end this
  answer.Succeed(Answer{meta.code, body, id});
}

}  // namespace quellin::cloud
