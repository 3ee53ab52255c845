#pragma once
#include <string>

#include "engine/web/WebRequest.h"

namespace zevrin::session {

/// How a request went.
struct Outcome {
  enum Kind {
    Done,
    // Nothing has changed:
    Refused,    // the backend has understood and said no
    SignedOut,  // it doesn't know any more who asks
    Later,      // it can't be reached, or has too much to do
    // It may have been done:
    Unknown  // the server has failed or its answer is lost
  };
  static constexpr int kTooMany = 429, kFullDisk = 507;  // statuses that say so

  Kind kind = Unknown;
  int status = 0;       // none if no answer came that has one
  bool saysNo = false;  // the answer itself, which it does with any status, mostly 200
  std::string reason;   // the backend's; "" if none is given
  std::string error;    // for events and the log; empty when it is done

  static Outcome Of(const engine::WebRequest& request);
  /// The same where the answer must be a JSON object: any other says nothing. The "no" of a verdict
  /// is an answer, and no refusal.
  static Outcome OfRecord(const engine::WebRequest& request, bool isVerdict = false);
  /// By what a request's onError tells, which knows the status alone.
  static Outcome Of(engine::WebResult result, const std::string& error);
  /// What seemed done is not, for that reason.
  void Overrule(Kind instead, const std::string& reason);

  bool IsDone() const { return kind == Done; }
  /// Why a purchase was refused. The status 400 says so unless there is another reason.
  bool IsBalanceTooLow() const;
  /// Whether the backend itself doesn't let him in, and not something on the way there.
  bool IsTurnedAway() const;
  /// Whether the same may soon bring another answer.
  bool IsPassing() const { return kind == Later || kind == Unknown; }
};

}  // namespace zevrin::session
