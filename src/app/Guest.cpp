#include "app/Guest.h"

#include "engine/platform/Preferences.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "local/backend/Backend.h"
#include "session/Constants.h"
#include "session/Outcome.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::app {

using engine::Credentials;
using session::ZevConfig, session::ZevLogin;

namespace {

constexpr auto kEmail = "GuestEmail", kPassword = "GuestPassword";
constexpr auto kToken = "GuestToken";  // of a guest from before passwords were kept
constexpr auto kHome = ".guests.zevrin.example";

std::string NewEmail() {
  if (!Guest::Name.empty()) return Guest::Name + std::string(local::kVisitorsHome);
  return "Guest" + std::to_string(100 + engine::SecureRandom(900)) + "@" +
         engine::ToHex(engine::RandomOctets(6)) + kHome;
}

/// Both answer with the request that is then under way.
session::RequestSender* ComeBack(ZevLogin& login) {
  login.SetDriver(session::Constants::DRIVER_PASSWORD);
  if (!Credentials::Has(kPassword)) {
    login.OnRightToken(Credentials::Get(kToken));
    return login.getProfileRequest.Get();
  }
  login.SetLogin(Credentials::Get(kEmail));
  login.SetPassword(Credentials::Get(kPassword));
  login.AttemptLogin();
  return login.loginRequest.Get();
}

session::RequestSender* Register(ZevLogin& login) {
  auto& request = *login.registerRequest;
  request.Email = NewEmail();
  request.Password = engine::ToHex(engine::RandomOctets(16));
  // Now, since the account can come to be although the answer gets lost.
  Credentials::Set(kEmail, request.Email);
  Credentials::Set(kPassword, request.Password);
  Credentials::Delete(kToken);
  login.SetDriver(session::Constants::DRIVER_PASSWORD);
  request.Send();
  return &request;
}

}  // namespace

void Guest::WhenCreated() {
  Instance = this;
  for (const auto* name : {kEmail, kPassword, kToken}) engine::Preferences::Reserve(name);
  arrival->OnNobody.Add(this, &Guest::SignIn);
  ZevConfig::onProfileSet.Add(this, &Guest::KeepToken);
  if (ZevConfig::IsLoggedIn()) KeepToken();
}

bool Guest::IsKept() {
  return Credentials::Has(kPassword) || Credentials::Has(kToken);
}

void Guest::SignIn() {
  if (!signingIn_.IsRunning()) signingIn_ = StartRoutine(GetToken());
}

engine::Routine Guest::GetToken() {
  constexpr double kAgain = 5;  // seconds
  while (!ZevConfig::IsLoggedIn()) {
    const bool isKept = IsKept();
    if (isKept) co_await WaitFor(ComeBack(*ZevLogin::instance));
    if (!isKept || failure_ == 401) co_await WaitFor(Register(*ZevLogin::instance));
    if (!failure_) co_return;
    co_await engine::Delay(kAgain);
    if (IsOvertaken()) co_return;
  }
}

engine::Routine Guest::WaitFor(engine::Ref<session::RequestSender> request) {
  failure_.reset();
  wish_ = ZevLogin::instance->LatestWish();
  request->onError.Add(this, &Guest::NoteFailure);
  while (request->IsBusy() && !IsOvertaken()) co_await engine::NextFrame();
  request->onError.Remove(this, &Guest::NoteFailure);
}

bool Guest::IsOvertaken() const {
  return wish_ != ZevLogin::instance->LatestWish();
}

void Guest::NoteFailure(engine::WebResult result, const std::string& error) {
  failure_ = session::Outcome::Of(result, error).status;
}

void Guest::KeepToken() {
  if (Credentials::Has(kPassword) || !ZevConfig::userProfile()->email.ends_with(kHome)) return;
  Credentials::Set(kToken, ZevConfig::ZevAuthorizationToken);
}

}  // namespace zevrin::app
