#pragma once
#include <functional>

#include "session/BaseZevApiRequest.h"
#include "session/Order.h"
#include "session/PlainRequests.h"

// Requests that pay, book, withdraw or collect. What holds for all of them: docs/payments.md.

namespace zevrin::session {

/// The toast for a purchase that the backend has refused, so that no page to pay on has opened. If
/// an earlier one of the same may have been done, nobody is told that he has paid nothing.
const char* KeyOfRefusedPurchase(const Outcome& outcome, bool mayBeDone, bool isFromBalance = true);

/// Sees to it that who double-clicks pays once, however fast the answer is, and who presses again
/// before he has heard of the last time, wherever that was.
class ClickedOnce {
 public:
  static constexpr double kDoubleClick = 0.7;  // seconds between two presses that are one

  /// Whether he has ordered the same and hasn't heard of it yet.
  bool IsUnderWay() const { return IsClicked() && Order::Find(What()) == Order::State::UnderWay; }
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
  /// Of what kind it is. Classes that sell the same in different ways say the same.
  virtual std::string Kind() const { return engine::NameOf(typeid(*this)); }
  /// To be asked at each press: whether it goes out now. Otherwise he is told why not, be it that
  /// he has double-clicked, that the last one is under way, or that its program has ended without
  /// an answer. In that case the next press counts.
  bool MayGoOut(bool isBusy);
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

  /// Sends it if it may go out. `then` comes when the outcome is known, unless the sender, which is
  /// this very component, has been destroyed, or the person has signed out.
  engine::RunningRoutine Transact(engine::Component& sender, engine::WebRequest request,
                                  std::function<void()> then);
  /// The same for one that may.
  engine::RunningRoutine SendOut(engine::Component& sender, engine::WebRequest request,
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
    if (std::string why; this->CanBeSent(why) && !MayGoOut(this->IsBusy())) return;
    RequestSender::Send();
  }

 protected:
  bool OutlastsScreen() const final { return true; }
  bool IsCostly() const override { return IsClicked(); }
  SpacesMay Spaces() const override { return SpacesMay::Send; }
  std::unique_ptr<Order> BeginOrder() const final { return Begin(); }

  BOOST_DESCRIBE_CLASS(TransactionRequest, (BaseZevApiBearerPostRequest<Response>), (), (), ())
};

/// The same for a request that is put together by hand. Whatever is not done comes to Fail().
class SingleTransaction : public SingleRequest, public Transaction {
 protected:
  /// To be asked at each press, before Start().
  bool MayStart();
  void Start(engine::WebRequest request) final;
  void WhenDisabled() override {}
};

}  // namespace zevrin::session
