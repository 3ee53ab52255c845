#pragma once
#include <optional>
#include <string>

#include "engine/web/WebRequest.h"

namespace zevrin::session {

/// How a request went.
struct Outcome {
  enum Kind {
    Done,
    Refused,  // the backend has understood and said no: nothing has changed
    Unknown   // the server has failed or its answer is lost: it may have been done
  };
  Kind kind = Unknown;
  int status = 0;  // none if no answer came that has one
  /// The backend's reason, if the answer itself says no. It does so with any status, mostly 200.
  std::optional<std::string> refusal;
  std::string error;  // for events and the log; empty when it is done

  static Outcome Of(const engine::WebRequest& request);
  /// The same where the answer must be a JSON object: any other says nothing. The "no" of a verdict
  /// is an answer, and no refusal.
  static Outcome OfRecord(const engine::WebRequest& request, bool isVerdict = false);
  /// By what a request's onError tells, which knows the status alone.
  static Outcome Of(engine::WebResult result, const std::string& error);
  /// What seemed done is not, for that reason.
  void Overrule(Kind instead, const std::string& reason);

  bool IsDone() const { return kind == Done; }
};

}  // namespace zevrin::session
