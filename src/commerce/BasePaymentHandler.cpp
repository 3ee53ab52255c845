/*
 * Chooses who carries out a payment, and asks for the two facts that this depends on: the user's
 * privilege and whether he is in Russia. Answers arrive through the listeners set up in
 * ListenToRequests, pass through the two setters, which work out the driver anew, and are then
 * announced by an event. All handlers share the last answers, so one that opens later can do
 * without asking.
 */
#include "commerce/BasePaymentHandler.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "session/Constants.h"
#include "session/ZevConfig.h"

namespace zevrin::commerce {

using engine::Format, engine::LogInfo;
using session::PrivilegeCheckResponse;

namespace {

/// What was last heard, whichever handler asked.
struct Heard {
  double askedAt = 0;  // seconds of real time
  std::optional<PrivilegeCheckResponse> privilege;
  std::optional<IpapiResponse> location;
};
// Made on first use and never deleted, so it outlives every handler and isn't torn down at exit.
Heard& LastHeard() {
  static auto* heard = new Heard;
  return *heard;
}

template <class Request>
void MakeIfMissing(engine::Ref<Request>& request, const char* name, engine::Transform& parent) {
  // A request assigned beforehand is kept; otherwise one is made on a child object of the handler.
  if (!request) request = &engine::SceneObject::Make(name, &parent).template Add<Request>();
}

}  // namespace

void BasePaymentHandler::WhenCreated() {
  MakeIfMissing(privilegeApiRequest, "PrivilegesCheckApiRequest", GetTransform());
  MakeIfMissing(ipLocationRequest, "IpLocationRequest", GetTransform());
}

void BasePaymentHandler::ListenToRequests(bool listens) {
  if (auto* request = privilegeApiRequest.Get()) {
    engine::Listen(listens, request->onError, this, &BasePaymentHandler::OnPrivilegeError);
    engine::Listen(listens, request->onSuccess, this, &BasePaymentHandler::OnPrivilegeSuccess);
  }
  if (auto* request = ipLocationRequest.Get()) {
    engine::Listen(listens, request->onError, this, &BasePaymentHandler::OnIpRequestError);
    engine::Listen(listens, request->onSuccess, this, &BasePaymentHandler::OnIpRequestSuccess);
  }
}

void BasePaymentHandler::SetPaymentType(PaymentType type) {
  paymentDriver = GetPaymentDriver(type);
  paymentType = type;
  LogInfo(Format("{0} (BasePaymentHandler) payment driver set to:{1} by requested type:{2}",
                 Owner().name, paymentDriver, paymentType),
          this);
}

PaymentDriver BasePaymentHandler::GetPaymentDriver(PaymentType type) const {
  switch (type) {
    case PaymentType::BankCard:
      // Either fact alone is enough for Odb; Nearpay needs both to be false.
      return IsPrivilegedUser || IsRuRegion ? PaymentDriver::Odb : PaymentDriver::Nearpay;
    case PaymentType::Transak:
      return PaymentDriver::Transak;
    case PaymentType::Crypto:
      return PaymentDriver::Oton;
    case PaymentType::ZVN:
      return PaymentDriver::Zvn;
  }
  throw std::out_of_range("type");
}

void BasePaymentHandler::UpdatePrivilegeUserInfo() {
  const auto& profile = session::ZevConfig::userProfile();
  privilegeApiRequest->Email = profile ? profile->email : "";
  privilegeApiRequest->Privilege = session::Constants::DirectOdbPaymentPrivilege;
  privilegeApiRequest->Send();
}

void BasePaymentHandler::UpdateRuRegionInfo() {
  constexpr double kFreshFor = 60;  // seconds
  const double now = engine::Clock::UnscaledNow();
  auto& [askedAt, privilege, location] = LastHeard();
  // Both answers must be there, and the time is that of the last location request. Asked at 100 s,
  // they are used again at 159 s but not at 160 s.
  if (now - askedAt < kFreshFor && privilege && location) {
    LogInfo("[BasePaymentHandler] Using cached region info update", this);
    // Goes through the same methods as fresh answers, so flags, driver and events follow as usual.
    OnPrivilegeSuccess(*privilege);
    OnIpRequestSuccess(*location);
    return;
  }
  // Without a service the region counts as not Russian, and the time of asking stays as it was.
  if (!ipLocationRequest->HasService()) return SetIsRuRegion(false);
  askedAt = now;
  ipLocationRequest->Send();
}

void BasePaymentHandler::OnPrivilegeSuccess(const PrivilegeCheckResponse& response) {
  LastHeard().privilege = response;
  LogInfo(Format("{0} OnPrivilegeSuccess response.data{1}", Owner().name, response.data), this);
  SetIsPrivilegedUser(response.data);
}

void BasePaymentHandler::OnIpRequestSuccess(const IpapiResponse& response) {
  LastHeard().location = response;
  LogInfo(Owner().name + " OnIpRequestSuccess response.country" + response.country, this);
  SetIsRuRegion(response.country == "RU");
}

void BasePaymentHandler::SetIsPrivilegedUser(bool isPrivileged) {
  IsPrivilegedUser = isPrivileged;
  // The driver is settled before the event, so listeners already read the new one.
  paymentDriver = GetPaymentDriver(paymentType);
  OnPrivilegedUserUpdated.Raise(isPrivileged);
}

void BasePaymentHandler::SetIsRuRegion(bool isRuRegion) {
  IsRuRegion = isRuRegion;
  paymentDriver = GetPaymentDriver(paymentType);
  OnRuRegionUpdated.Raise(isRuRegion);
}

}  // namespace zevrin::commerce
