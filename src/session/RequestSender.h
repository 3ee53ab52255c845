#pragma once
#include <optional>
#include <string>

#include "engine/json/Json.h"
#include "engine/scene/Types.h"
#include "engine/web/WebRequest.h"
#include "session/Asker.h"
#include "session/Errand.h"

namespace zevrin::session {

/// A request to a server as a component, whatever its answer is: scenes and code send it and listen
/// to how it went. It has one request under way at a time. Nothing is tried again.
///
/// A request that goes out is answered by either success or onError; an answer that says no is an
/// error, whatever its status. One that only asks ends with its screen, when the component is
/// switched off. One that changes something is heard all the same, and a toast tells the person if
/// it fails. What was asked as somebody who has signed out since is heard by nobody.
class RequestSender : public engine::Component, public Errand {
 public:
  /// Raised before the request is put together: listeners can still set what goes into it.
  engine::Event<> onSend;
  /// How it failed, and the reason: "HTTP/1.1 404 Not Found".
  engine::Event<engine::WebResult, std::string> onError;
  engine::Event<std::string> onSuccessRawData;

  bool isDebug = false;               // logs answers, other than those that hold a credential
  bool isCanBeReplacedByNew = false;  // otherwise a second request is refused meanwhile

  /// Its screen shows what it brings, although the rule of IsAwaited() leaves it out.
  bool isAwaited = false;

  /// It is sent, and its answer comes, also while its object is not active.
  bool worksWhileHidden = false;

  virtual void Send();
  void SetCanBeReplacedByNew(bool replaced) { isCanBeReplacedByNew = replaced; }

  bool IsBusy() const { return running_.IsRunning(); }
  /// Stops waiting for the answer; nothing is raised any more.
  void ForceStop();

 protected:
  virtual bool CanBeSent(std::string& reasonAgainst) const;
  virtual engine::WebRequest CreateRequest() = 0;
  virtual engine::Routine RequestRoutine(engine::WebRequest request);
  /// What he orders by it, under way from now on. None if it orders nothing.
  virtual std::unique_ptr<Order> BeginOrder() const;
  void Start(engine::WebRequest request);
  /// Whether a request that is under way goes on whatever becomes of the component.
  virtual bool OutlastsScreen() const { return worksWhileHidden; }
  /// Whether a second one waits for the first instead of being refused. The last one counts.
  virtual bool IsQueued() const { return false; }
  /// Whether the person who is signed in asks.
  virtual bool IsPersonal() const { return false; }
  /// Whether an open screen shows what it brings. A failure is told then, and it asks again until
  /// it has an answer or the screen is closed. So does whatever only reads, unless it works while
  /// hidden, or whoever sends it asks again himself.
  virtual bool IsAwaited() const { return isAwaited; }
  /// Whether he has signed out since.
  bool IsOutdated() const;
  Outcome Judge(const engine::WebRequest& request) const override;
  bool TellsFailure() const override { return false; }
  /// Raises the events. Such a request may end when the component has been destroyed.
  virtual void Finish(const engine::WebRequest& request);

  virtual void TakeAnswer(const engine::Json& answer, const std::string& body) = 0;
  virtual void OnErrorCallback(engine::WebResult result, const std::string& error) {
    onError.Raise(result, error);
  }
  virtual void OnSuccessRawDataCallback(const std::string& body) { onSuccessRawData.Raise(body); }

  void Fail(engine::WebResult result, const std::string& error);

  void WhenDisabled() override;

 private:
  void AskAgain();

  engine::RunningRoutine running_;
  std::optional<engine::WebRequest> next_;
  Asker asker_;  // of the last one
};
BOOST_DESCRIBE_STRUCT(RequestSender, (),
                      (onSend, onError, onSuccessRawData, isDebug, isCanBeReplacedByNew, isAwaited,
                       worksWhileHidden, Send, SetCanBeReplacedByNew, ForceStop))

}  // namespace zevrin::session
