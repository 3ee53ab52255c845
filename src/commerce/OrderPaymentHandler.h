#pragma once
#include "commerce/BasePaymentHandler.h"
#include "commerce/NftPurchaseStatusCheck.h"
#include "engine/text/Format.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce {

/// A payment handler whose request makes an order, which it then has followed to its end. While
/// the request is under way, no second one is sent. Only for people who have signed in.
template <class Request>
class OrderPaymentHandler : public BasePaymentHandler {
 public:
  using Response = typename Request::Answer;

  engine::Ref<NftPurchaseStatusCheck> PurchaseStatusCheck;
  Response debugResponse;  // the last one

  void RequestPayment() override {
    const auto request = BuyRequest();
    if (!session::ZevConfig::IsLoggedIn()) return;
    if (request->IsBusy()) return request->RefuseMeanwhile();
    if (Fill(*request)) request->Send();
  }

 protected:
  virtual engine::Ref<Request> BuyRequest() const = 0;
  /// Answers whether it can be sent.
  virtual bool Fill(Request& request) = 0;
  /// How the log calls a failure.
  virtual const char* FailureName() const = 0;
  virtual void Take(const Response& response) = 0;
  /// Nobody knows whether there is an order.
  virtual void TakeDoubt() {}

  void Follow(int orderId, const std::string& paymentUrl) {
    PurchaseStatusCheck->StartChecking(orderId);
    if (!paymentUrl.empty()) onPaymentUrlReceived.Raise(paymentUrl);
  }

  void ListenToRequests(bool listens) override {
    BasePaymentHandler::ListenToRequests(listens);
    if (const auto request = BuyRequest()) {
      engine::Listen(listens, request->onSend, this, &OrderPaymentHandler::OnBuySend);
      engine::Listen(listens, request->onError, this, &OrderPaymentHandler::OnBuyError);
      engine::Listen(listens, request->onSuccess, this, &OrderPaymentHandler::OnBuySuccess);
    }
  }

 private:
  void OnBuySend() { onPaymentRequested.Raise(); }
  void OnBuyError(engine::WebResult result, const std::string& error) {
    const auto outcome = BuyRequest()->outcome();
    onPaymentError.Raise();
    if (outcome.kind == session::Outcome::Unknown) {
      OnPaymentUnknown.Raise();
      TakeDoubt();
    }
    session::NoteFailure(
        outcome,
        engine::Format("{0}! Request result:{1} message:{2}", FailureName(), result, error), this);
  }
  void OnBuySuccess(const Response& response) {
    debugResponse = response;
    Take(response);
  }

  BOOST_DESCRIBE_CLASS(OrderPaymentHandler, (BasePaymentHandler),
                       (PurchaseStatusCheck, debugResponse), (), ())
};

}  // namespace zevrin::commerce
