#pragma once
#include <functional>

#include "session/BaseZevApiRequest.h"
#include "session/Outcome.h"
#include "session/PlainRequests.h"
#include "ui/AppConstants.h"

// Requests that pay, book, withdraw or collect. What holds for all of them: docs/payments.md.

namespace zevrin::session {

/// Sees to it that who double-clicks pays once, however fast the answer is.
class ClickedOnce {
 protected:
  ~ClickedOnce() = default;

  /// Whether he orders it by a button. What he walks into may follow one another at once.
  virtual bool IsClicked() const { return true; }
  /// Whether the same was ordered a moment ago.
  bool IsSecondClick();

 private:
  std::optional<double> clickedAt_;  // seconds of real time
};

/// The part of a component that sees a transaction through. Its request goes on when the screen is
/// closed or the scene is left, and is never repeated. The person is told of each failure, and of a
/// success that he can't see.
class Transaction : public ClickedOnce {
 public:
  /// Of the last one that has ended.
  const Outcome& outcome() const { return outcome_; }
  /// For a screen that has no other way to show it. However many ask for that, he is told once.
  void TellOfSuccess();

 protected:
  ~Transaction() = default;

  virtual Outcome Judge(const engine::WebRequest& request) const { return Outcome::Of(request); }
  /// The toasts. An unknown outcome has the same one everywhere; a success may have none.
  virtual const char* RefusalKey() const { return ui::AppConstants::Error; }
  virtual const char* SuccessKey() const { return nullptr; }
  /// It is done, and nobody is there any more to go on from this answer.
  virtual void TakeOrphanedAnswer(const engine::WebRequest&) {}

  /// Carries out a request that was put together by hand, unless this is a second click. `then`
  /// comes when the outcome is known, unless the sender, which is this very component, has been
  /// destroyed, or the person has signed out.
  engine::RunningRoutine Transact(engine::Component& sender, engine::WebRequest request,
                                  std::function<void()> then);
  /// Takes the outcome of a request that has ended, and tells of it.
  void Settle(const engine::Component& sender, const engine::WebRequest& request);

 private:
  engine::Routine SeeThrough(engine::Component* sender, engine::Hold memory,
                             engine::WebRequest request, std::function<void()> then);

  Outcome outcome_;
  bool isSuccessTold_ = false;
};

/// A transaction by a form, whose answer is a record. Whatever is not done comes by onError.
template <class Response>
class TransactionRequest : public BaseZevApiBearerPostRequest<Response>, public Transaction {
 public:
  void Send() override {
    if (!IsSecondClick() && !this->IsBusy()) RequestSender::Send();
  }

 protected:
  bool OutlastsScreen() const final { return true; }

  Outcome Judge(const engine::WebRequest& request) const override {
    auto judged = Outcome::OfRecord(request);
    if (judged.IsDone() && !engine::FromJson<Response>(ObjectIn(request)).IsComplete()) {
      judged.Overrule(Outcome::Unknown, "The answer is not complete");
    }
    return judged;
  }

 private:
  void Finish(const engine::WebRequest& request) final {
    if (this->IsOutdated()) return;
    Settle(*this, request);
    if (!this->IsAlive()) return;
    if (!HasSucceeded(request) || outcome().IsDone()) return RequestSender::Finish(request);
    this->Fail(engine::WebResult::DataProcessingError, outcome().error);
  }

  BOOST_DESCRIBE_CLASS(TransactionRequest, (BaseZevApiBearerPostRequest<Response>), (), (), ())
};

/// The same for a request that is put together by hand. Whatever is not done comes to Fail().
class SingleTransaction : public SingleRequest, public Transaction {
 protected:
  void Start(engine::WebRequest request) final;
  void WhenDisabled() override {}
};

}  // namespace zevrin::session
