#pragma once
#include <memory>

#include "engine/scene/Routine.h"
#include "session/Outcome.h"
#include "ui/AppConstants.h"

namespace engine {
class Component;
}

namespace zevrin::session {

class Order;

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
  /// Whether doing it twice costs twice, or can't be undone.
  virtual bool IsCostly() const { return false; }
  /// Whether what it makes, such as a link, is nothing to anybody without the answer: if that is
  /// lost, nothing has changed.
  virtual bool IsLostWithAnswer() const { return false; }
  /// The toasts. Whatever is no refusal has the same one everywhere, and a refusal that of the
  /// backend's reason, if there is one. A success may have none.
  virtual const char* RefusalKey() const;
  virtual const char* SuccessKey() const { return nullptr; }
  /// Tells him where he can see whether something costly was done although its answer is lost.
  /// None: in his balance.
  virtual const char* DoubtKey() const { return nullptr; }
  /// It is done, and nobody is there any more to go on from this answer.
  virtual void TakeOrphanedAnswer(const engine::WebRequest&) {}

  /// To be awaited before that: until he knows what has become of something costly, it is under
  /// way, and can't be done again. If the answer is lost, he is told where to look.
  virtual engine::Routine Clarify(engine::WebRequest request);
  /// Takes the outcome of a request that has ended, and tells of it.
  void Settle(const engine::Component& sender, const engine::WebRequest& request);
  /// To be called after that for what he has ordered, if it was: keeps in mind what has become of
  /// it. Whoever has signed out meanwhile hears of it when he is back.
  void SettleOrder(engine::Component& sender, engine::WebRequest request,
                   std::unique_ptr<Order> order);

 private:
  engine::Routine AwaitReturn(engine::Component* sender, engine::Hold memory,
                              engine::WebRequest request, std::unique_ptr<Order> order);

  Outcome outcome_;
  bool isSuccessTold_ = false;
};

}  // namespace zevrin::session
