#pragma once
#include <string>
#include <string_view>

#include "engine/json/Json.h"
#include "engine/scene/Component.h"
#include "engine/web/WebRequest.h"
#include "session/Environment.h"

// For requests that are put together by hand.

namespace zevrin::session {

/// What a space may do with a request that changes something in somebody's name. Whatever he buys,
/// books or collects there it may send. What else outlasts his visit waits for his own click, or is
/// none of its business. All may read.
enum class SpacesMay { NotSend, SendAtClick, Send };

/// As the person who is signed in.
engine::WebRequest BearerGet(std::string url);
engine::WebRequest BearerPost(std::string url, const engine::WebForm& form,
                              SpacesMay spaces = SpacesMay::NotSend);
engine::WebRequest BearerPostJson(std::string url, const engine::Json& body,
                                  SpacesMay spaces = SpacesMay::NotSend);

/// Carries out a request, and logs a failure. Unlike the standard routine it tells the host page
/// nothing.
engine::Routine SendAndLog(engine::WebRequest request);

inline bool HasSucceeded(const engine::WebRequest& request) {
  return request.Result() == engine::WebResult::Success;
}

/// The JSON object that a request has brought, whatever its status. Null if there is none.
engine::Json ObjectIn(const engine::WebRequest& request);

/// Starts the routine that carries out a request, so that neither a closed screen nor a change of
/// scene ends it. Since nothing else would, the request gets a time limit.
engine::RunningRoutine StartLasting(engine::WebRequest request, engine::Routine routine);
/// The same without a request, or with one that has been sent.
engine::RunningRoutine StartLasting(engine::Routine routine);

/// Write down what a request has brought, and why it has failed.
void LogAnswer(const engine::WebRequest& request);
void LogFailure(const engine::WebRequest& request);

/// Has one request under way at a time. Switched off and on again, it is free for the next.
class SingleRequest : public engine::Component {
 public:
  /// If not, a warning names the operation that has to wait.
  bool MayStart(std::string_view operation = "PostDate") const;
  bool IsBusy() const { return running_.IsRunning(); }

 protected:
  virtual void Start(engine::WebRequest request);
  void End(const engine::WebRequest& request, bool hasSucceeded);

  virtual void Succeed(const engine::WebRequest& request) = 0;
  virtual void Fail(const engine::WebRequest& request) { LogFailure(request); }

  void WhenDisabled() override { running_ = {}; }

  engine::RunningRoutine running_;

 private:
  engine::Routine CarryOut(engine::WebRequest request);
};

}  // namespace zevrin::session
