#include "app/Guest.h"

#include "app/PlayerAvatar.h"
#include "app/WorldAddress.h"
#include "engine/platform/Preferences.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/ui/LocalizedText.h"
#include "local/backend/Backend.h"
#include "session/Constants.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"
#include "ui/AppConstants.h"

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

// Both ways answer with the request that is then under way.

engine::Ref<session::RequestSender> ComeBack(ZevLogin& login) {
  login.SetDriver(session::Constants::DRIVER_PASSWORD);
  if (!Credentials::Has(kPassword)) {
    login.OnRightToken(Credentials::Get(kToken));
    return login.getProfileRequest;
  }
  login.SetLogin(Credentials::Get(kEmail));
  login.SetPassword(Credentials::Get(kPassword));
  login.AttemptLogin();
  return login.loginRequest;
}

engine::Ref<session::RequestSender> Register(ZevLogin& login) {
  auto& request = *login.registerRequest;
  request.Email = NewEmail();
  request.Password = engine::ToHex(engine::RandomOctets(16));
  // Now, since the account can come to be although the answer gets lost.
  Credentials::Set(kEmail, request.Email);
  Credentials::Set(kPassword, request.Password);
  Credentials::Delete(kToken);
  login.SetDriver(session::Constants::DRIVER_PASSWORD);
  request.Send();
  return login.registerRequest;
}

}  // namespace

void Guest::WhenCreated() {
  Instance = this;
  for (const auto* name : {kEmail, kPassword, kToken}) engine::Preferences::Reserve(name);
  arrival->OnNobody.Add(this, &Guest::SignIn);
  ZevConfig::onProfileSet.Add(this, &Guest::KeepToken);
  ZevConfig::onProfileSet.Add(this, &Guest::Welcome);
  if (ZevConfig::IsLoggedIn()) KeepToken();
}

bool Guest::IsKept() {
  return Credentials::Has(kPassword) || Credentials::Has(kToken);
}

bool Guest::IsHere() {
  return ZevConfig::IsLoggedIn() && ZevConfig::userProfile()->email.ends_with(kHome);
}

void Guest::SignIn() {
  if (!signingIn_.IsRunning()) signingIn_ = StartRoutine(GetToken());
}

engine::Routine Guest::GetToken() {
  constexpr double kAgain = 5;  // seconds
  while (!ZevConfig::IsLoggedIn()) {
    const bool isKept = IsKept();
    if (isKept) co_await Go(ComeBack);
    const bool isUnknown = !isKept || outcome_.status == 401;
    if (isUnknown) {
      isNew_ = true;  // also if only the next attempt hears of it
      co_await Go(Register);
    }
    if (outcome_.IsDone()) co_return;
    // He has typed nothing that could be wrong.
    const auto tell = isUnknown ? session::ShowFailedChange : session::ShowFailure;
    tell(outcome_, ui::AppConstants::Error);
    co_await engine::Delay(kAgain);
  }
}

void Guest::Welcome() {
  const bool isNew = std::exchange(isNew_, false) && IsHere();
  if (isNew && !WorldAddress::Used().isOwn) StartRoutine(TellThatHeIsNew());
}

/// Worlds are told apart by their address. Whoever has been in this one under another looks in vain
/// for what he had.
engine::Routine Guest::TellThatHeIsNew() {
  constexpr float kLong = 10;  // seconds
  while (!PlayerAvatar::Current) co_await engine::NextFrame();
  if (IsHere()) session::ShowToast(ui::NotificationType::Success, "newhere", kLong);
}

engine::Routine Guest::Go(Way* way) {
  auto& newWish = ZevLogin::instance->OnNewWish;
  newWish.Remove(this, &Guest::GiveUp);
  const auto request = way(*ZevLogin::instance);
  newWish.Add(this, &Guest::GiveUp);
  ZevLogin::instance->LeaveTellingToSender();
  while (request->IsBusy()) co_await engine::NextFrame();
  outcome_ = request->outcome();
}

void Guest::KeepToken() {
  if (Credentials::Has(kPassword) || !IsHere()) return;
  Credentials::Set(kToken, ZevConfig::ZevAuthorizationToken);
}

void GuestText::WhenEnabled() {
  if (Guest::IsHere()) Owner().Need<engine::LocalizedText>().SetEntry(entry);
}

}  // namespace zevrin::app
