#pragma once
#include <string>

#include "session/BaseZevApiRequest.h"

namespace zevrin::games::race {

/// Hears the answers of a request while it is switched on. Failures are only logged.
template <class Request>
class AnswerListener : public engine::Component {
 protected:
  /// For log lines: who it is, and what is asked for.
  AnswerListener(const std::string& tag, const std::string& subject)
      : tag_("[" + tag + "] "), subject_(subject + " request ") {}

  virtual engine::Ref<Request> Heard() const = 0;
  virtual void Take(const typename Request::Answer& answer) = 0;
  const std::string& Tag() const { return tag_; }

  void WhenEnabled() override {
    Heard()->onError.Add(this, &AnswerListener::LogFailure);
    Heard()->onSuccess.Add(this, &AnswerListener::Take);
  }
  void WhenDisabled() override {
    if (!Heard()) return;
    Heard()->onError.Remove(this, &AnswerListener::LogFailure);
    Heard()->onSuccess.Remove(this, &AnswerListener::Take);
  }

 private:
  void LogFailure(engine::WebResult result, const std::string& error) {
    engine::LogInfo(tag_ + "On Error " + subject_ + "with result" + engine::ToText(result) +
                    " and error " + error);
  }

  std::string tag_;
  std::string subject_;
};

}  // namespace zevrin::games::race
