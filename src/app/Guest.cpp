#include "app/Guest.h"

#include <algorithm>
#include <filesystem>

#include "app/PlayerAvatar.h"
#include "app/WorldAddress.h"
#include "engine/platform/Folders.h"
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
constexpr auto kOthers = "GuestsBefore";
constexpr auto kHome = ".guests.zevrin.example";

/// Another world can answer where the last one did, such as the same program with other data, and
/// the last one can be back later. So the guests that he was there are all kept.
struct KeptGuest {
  std::string email, password, token;
};
BOOST_DESCRIBE_STRUCT(KeptGuest, (), (email, password, token))

std::vector<KeptGuest> Others() {
  try {
    return engine::FromJson<std::vector<KeptGuest>>(engine::ParseJson(Credentials::Get(kOthers)));
  } catch (const engine::JsonError&) {
    return {};  // mostly there are none
  }
}

void SetOrDelete(const char* name, const std::string& value) {
  value.empty() ? Credentials::Delete(name) : Credentials::Set(name, value);
}

/// The one before goes to the end of the others.
void Become(const KeptGuest& next, std::vector<KeptGuest> others) {
  constexpr std::size_t kMost = 8;
  if (Guest::IsKept()) {
    others.push_back(
        {Credentials::Get(kEmail), Credentials::Get(kPassword), Credentials::Get(kToken)});
  }
  if (others.size() > kMost) others.erase(others.begin());
  SetOrDelete(kOthers, others.empty() ? "" : WriteJson(engine::ToJson(others)));
  SetOrDelete(kEmail, next.email);
  SetOrDelete(kPassword, next.password);
  SetOrDelete(kToken, next.token);
}

/// One who has never come to be isn't kept.
void BecomeNext(bool isKept) {
  auto others = Others();
  if (!isKept) {
    for (const auto* name : {kEmail, kPassword, kToken}) Credentials::Delete(name);
  }
  if (others.empty()) return;
  const auto next = others.front();
  others.erase(others.begin());
  Become(next, std::move(others));
}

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
  Become({request.Email, request.Password, ""}, Others());
  login.SetDriver(session::Constants::DRIVER_PASSWORD);
  request.Send();
  return login.registerRequest;
}

}  // namespace

void Guest::WhenCreated() {
  Instance = this;
  for (const auto* name : {kEmail, kPassword, kToken, kOthers}) engine::Preferences::Reserve(name);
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
    bool isUnknown = true;
    for (auto left = Others().size() + 1; left > 0 && isUnknown && IsKept(); --left) {
      co_await Go(ComeBack);
      isUnknown = outcome_.status == 401;
      if (isUnknown) BecomeNext(!std::exchange(isNew_, false));
    }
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

/// Each world but the small one of his own has a folder there.
static bool WasInAnotherWorld() {
  const std::filesystem::path present = engine::Folders::Persistent();
  std::error_code none;
  const std::filesystem::directory_iterator worlds(present.parent_path(), none);
  return std::ranges::any_of(worlds, [&](const auto& each) { return each.path() != present; });
}

void Guest::Welcome() {
  const bool isNew = std::exchange(isNew_, false) && IsHere();
  const bool isOwn = WorldAddress::Used().isOwn;
  if (isNew && !isOwn && WasInAnotherWorld()) StartRoutine(TellThatHeIsNew());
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
