#pragma once
#include <functional>

#include "session/BaseZevApiRequest.h"
#include "session/Order.h"
#include "session/PlainRequests.h"

// Requests that pay, book, withdraw or collect. What holds for all of them: docs/payments.md.

namespace zevrin::session {

/// Sees to it that who double-clicks pays once, however fast the answer is, and who presses again
/// before he has heard of the last time, wherever that was.
class ClickedOnce {
 public:
  /// Whether he has ordered the same and hasn't heard of it yet.
  bool IsUnderWay() const { return IsClicked() && Order::IsUnderWay(What()); }
  /// For whoever doesn't send it because the last one is still under way. He is told so, unless
  /// that was a double-click.
  void RefuseMeanwhile() const { RefuseMeanwhile(Ordered()); }
  void RefuseMeanwhile(const std::string& ordered) const;

 protected:
  ~ClickedOnce() = default;

  /// Whether he orders it by a button. What he walks into may follow one another at once.
  virtual bool IsClicked() const { return true; }
  /// Which it is, where he can order several one after the other, such as his batteries.
  virtual std::string Ordered() const { return ""; }
  /// Whether the same went out a moment ago, or from another window that has ended without an
  /// answer; he is told then. Otherwise this one goes out now.
  bool IsSecondClick();
  /// Whether he may have it since an earlier time, of which no answer came.
  bool MayBeDone() const { return Order::MayBeDone(What()); }
  /// For whoever carries it out, to keep meanwhile.
  std::unique_ptr<Order> Begin() const;

 private:
  std::string What() const;
  bool HasJustSent(const std::string& ordered) const;

  std::string ordered_;           // what went out last
  std::optional<double> sentAt_;  // seconds of real time
  bool isHeldBack_ = false;       // it wasn't sent: he looks first
};

/// The part of a component that carries out a transaction which was put together by hand. Its
/// request goes on when the screen is closed or the scene is left, and is never repeated.
class Transaction : public Errand, public ClickedOnce {
 protected:
  ~Transaction() = default;

  bool IsCostly() const override { return IsClicked(); }

  /// Does nothing at a second click. `then` comes when the outcome is known, unless the sender,
  /// which is this very component, has been destroyed, or the person has signed out.
  engine::RunningRoutine Transact(engine::Component& sender, engine::WebRequest request,
                                  std::function<void()> then);

 private:
  engine::Routine SeeThrough(engine::Component* sender, engine::Hold memory,
                             engine::WebRequest request, std::function<void()> then);
};

/// A transaction by a form, whose answer is a record. Whatever is not done comes by onError.
template <class Response>
class TransactionRequest : public BaseZevApiBearerPostRequest<Response>, public ClickedOnce {
 public:
  void Send() override {
    if (this->IsBusy() || IsUnderWay()) return RefuseMeanwhile();
    if (std::string why; this->CanBeSent(why) && IsSecondClick()) return;
    RequestSender::Send();
  }

 protected:
  bool OutlastsScreen() const final { return true; }
  bool IsCostly() const override { return IsClicked(); }
  SpacesMay Spaces() const override { return SpacesMay::Send; }
  engine::Routine RequestRoutine(engine::WebRequest request) override {
    auto order = Begin();
    co_await RequestSender::RequestRoutine(request);
    this->SettleOrder(*this, request, std::move(order));
  }

  BOOST_DESCRIBE_CLASS(TransactionRequest, (BaseZevApiBearerPostRequest<Response>), (), (), ())
};

/// The same for a request that is put together by hand. Whatever is not done comes to Fail().
class SingleTransaction : public SingleRequest, public Transaction {
 public:
  bool MayStart() const;

 protected:
  void Start(engine::WebRequest request) final;
  void WhenDisabled() override {}
};

}  // namespace zevrin::session
