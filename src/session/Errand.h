#pragma once
#include "session/Outcome.h"
#include "ui/AppConstants.h"

namespace engine {
class Component;
}

namespace zevrin::session {

/// The part of a component that has the backend do something for a person. It knows how that went,
/// and is the one place that tells him: of each failure, and of a success that he can't see.
class Errand {
 public:
  /// Of the last one that has ended. Whoever hears of an error learns here whether it was refused.
  const Outcome& outcome() const { return outcome_; }
  /// For a screen that has no other way to show it. However many ask for that, he is told once.
  void TellOfSuccess();

 protected:
  ~Errand() = default;

  virtual Outcome Judge(const engine::WebRequest& request) const { return Outcome::Of(request); }
  /// Not if somebody else tells him, or if he hasn't asked for it.
  virtual bool TellsFailure() const { return true; }
  /// The toasts. An unknown outcome has the same one everywhere; a success may have none.
  virtual const char* RefusalKey() const { return ui::AppConstants::Error; }
  virtual const char* SuccessKey() const { return nullptr; }
  /// It is done, and nobody is there any more to go on from this answer.
  virtual void TakeOrphanedAnswer(const engine::WebRequest&) {}

  /// Takes the outcome of a request that has ended, and tells of it.
  void Settle(const engine::Component& sender, const engine::WebRequest& request);

 private:
  Outcome outcome_;
  bool isSuccessTold_ = false;
};

}  // namespace zevrin::session
