#pragma once
#include "commerce/IpLocationRequest.h"
#include "commerce/LastingListener.h"
#include "commerce/PaymentTypes.h"
#include "engine/scene/Listen.h"
#include "session/ProfileRequests.h"

namespace zevrin::commerce {

/// Carries out a purchase: sends the request for it and says where people pay. Who carries out
/// their payment follows from how they want to pay, what they may do and where they are; a scene
/// has the latter two asked for.
class BasePaymentHandler : public LastingListener {
 public:
  engine::Event<> onPaymentRequested;
  engine::Event<> onPaymentError;
  engine::Event<> OnPaymentUnknown;  // after that, if it may have been paid all the same
  engine::Event<std::string> onPaymentUrlReceived;
  engine::Event<bool> OnRuRegionUpdated;
  engine::Event<bool> OnPrivilegedUserUpdated;
  engine::Ref<IpLocationRequest> ipLocationRequest;  // none: one of its own, as is the next
  engine::Ref<session::PrivilegesCheckApiRequest> privilegeApiRequest;
  bool IsRuRegion = false;
  bool IsPrivilegedUser = false;
  PaymentDriver paymentDriver = PaymentDriver::Oton;
  PaymentType paymentType = PaymentType::BankCard;

  void SetPaymentType(PaymentType type);
  /// Throws std::out_of_range for a type that there isn't.
  PaymentDriver GetPaymentDriver(PaymentType type) const;

  void UpdatePrivilegeUserInfo();
  /// Asks once a minute at most, and otherwise goes by the last answers.
  void UpdateRuRegionInfo();

  virtual void RequestPayment() = 0;

 protected:
  void WhenCreated() override;
  void ListenToRequests(bool listens) override;

 private:
  void OnPrivilegeSuccess(const session::PrivilegeCheckResponse& response);
  void OnPrivilegeError() { SetIsPrivilegedUser(false); }
  void OnIpRequestSuccess(const IpapiResponse& response);
  void OnIpRequestError() { SetIsRuRegion(false); }
  void SetIsPrivilegedUser(bool isPrivileged);
  void SetIsRuRegion(bool isRuRegion);
};
BOOST_DESCRIBE_STRUCT(BasePaymentHandler, (),
                      (onPaymentRequested, onPaymentError, OnPaymentUnknown, onPaymentUrlReceived,
                       OnRuRegionUpdated, OnPrivilegedUserUpdated, ipLocationRequest,
                       privilegeApiRequest, IsRuRegion, IsPrivilegedUser, paymentDriver,
                       paymentType, SetPaymentType, UpdatePrivilegeUserInfo, UpdateRuRegionInfo,
                       RequestPayment))

}  // namespace zevrin::commerce
