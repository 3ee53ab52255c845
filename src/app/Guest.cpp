#include "app/Guest.h"

#include <algorithm>
#include <filesystem>

#include "app/PlayerAvatar.h"
#include "app/WorldAddress.h"
#include "engine/platform/Folders.h"
#include "engine/platform/Preferences.h"
#include "engine/platform/ProcessLock.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "engine/ui/Button.h"
#include "engine/ui/LocalizedText.h"
#include "local/backend/Backend.h"
#include "session/Constants.h"
#include "session/Toast.h"
#include "session/ZevAutoLogin.h"
#include "session/ZevConfig.h"
#include "ui/AppConstants.h"

namespace zevrin::app {

using engine::Credentials;
using session::ZevConfig, session::ZevLogin;

struct KeptGuest {
  std::string email, password, token;
};
BOOST_DESCRIBE_STRUCT(KeptGuest, (), (email, password, token))

namespace {

constexpr auto kGuests = "Guests";
// Of one from before several were kept, and before that without a password.
constexpr auto kEmail = "GuestEmail", kPassword = "GuestPassword", kToken = "GuestToken";
constexpr auto kHome = ".guests.zevrin.example";
constexpr auto kWasHere = "WasGuestLast";

/// All that he was here, the latest first. Another world can answer where the last one did, such as
/// the same program with other data, and the last one can be back later.
std::vector<KeptGuest> Guests() {
  try {
    return engine::FromJson<std::vector<KeptGuest>>(engine::ParseJson(Credentials::Get(kGuests)));
  } catch (const engine::JsonError&) {
  }
  if (!Credentials::Has(kPassword) && !Credentials::Has(kToken)) return {};
  return {{Credentials::Get(kEmail), Credentials::Get(kPassword), Credentials::Get(kToken)}};
}

/// With this one as the latest.
void Keep(const KeptGuest& latest, std::vector<KeptGuest> guests) {
  constexpr std::size_t kMost = 20;  // each is asked for before he becomes somebody new
  std::erase_if(guests, [&](const auto& each) { return each.email == latest.email; });
  guests.insert(guests.begin(), latest);
  if (guests.size() > kMost) guests.pop_back();
  Credentials::Set(kGuests, WriteJson(engine::ToJson(guests)));
}

std::string NewEmail() {
  if (!Guest::Name.empty()) return Guest::Name + std::string(local::kVisitorsHome);
  return "Guest" + std::to_string(100 + engine::SecureRandom(900)) + "@" +
         engine::ToHex(engine::RandomOctets(6)) + kHome;
}

// Both answer with the request that is then under way.

engine::Ref<session::RequestSender> ComeBack(ZevLogin& login, const KeptGuest& guest) {
  login.SetDriver(session::Constants::DRIVER_PASSWORD);
  if (guest.password.empty()) {
    login.OnRightToken(guest.token);
    return login.getProfileRequest;
  }
  login.SetLogin(guest.email);
  login.SetPassword(guest.password);
  login.AttemptLogin();
  return login.loginRequest;
}

engine::Ref<session::RequestSender> Register(ZevLogin& login, const KeptGuest& guest) {
  login.SetDriver(session::Constants::DRIVER_PASSWORD);
  login.registerRequest->Email = guest.email;
  login.registerRequest->Password = guest.password;
  login.registerRequest->Send();
  return login.registerRequest;
}

}  // namespace

void Guest::WhenCreated() {
  Instance = this;
  for (const auto* name : {kGuests, kEmail, kPassword, kToken, kWasHere})
    engine::Preferences::Reserve(name);
  arrival->OnNobody.Add(this, &Guest::WelcomeNobody);
  ZevConfig::onProfileSet.Add(this, &Guest::KeepLatest);
  ZevConfig::onProfileSet.Add(this, &Guest::Welcome);
  if (ZevConfig::IsLoggedIn()) return KeepLatest();
  TellNoEnd();
  if (auto* start = session::ZevAutoLogin::instance.Get()) {  // which may be still to come
    start->OnAutoLoginStarted.Add(this, &Guest::TellNoEnd);
  }
}

void Guest::TellNoEnd() {
  if (engine::Preferences::Int(kWasHere) != 0) ZevLogin::instance->LeaveTellingToSender();
}

bool Guest::IsHere() {
  return ZevConfig::IsLoggedIn() && ZevConfig::userProfile()->email.ends_with(kHome);
}

void Guest::WelcomeNobody() {
  // Earlier versions didn't note who was here: then a token may be that of an account.
  const int wasHere = ZevLogin::instance->Token().empty() ? 1 : 0;
  if (engine::Preferences::Int(kWasHere, wasHere) != 0) SignIn();
}

void Guest::SignIn() {
  if (!signingIn_.IsRunning()) signingIn_ = StartRoutine(GetToken());
}

engine::Routine Guest::GetToken() {
  constexpr double kAgain = 5, kShortly = 0.2;  // seconds
  double patience = 20;
  while (!ZevConfig::IsLoggedIn()) {
    // If he has started two programs at once, the second comes as the guest that the first makes.
    const engine::ProcessLock lock("Guest", 0);
    if (!lock.IsHeld() && patience > 0) {
      patience -= kShortly;
      co_await engine::Delay(kShortly);
      continue;
    }
    bool isUnknown = true;
    const bool wasNew = isNew_;
    auto guests = Guests();
    for (std::size_t i = 0; i < guests.size() && isUnknown; ++i) {
      isNew_ = wasNew && i == 0;
      co_await Go(ComeBack, guests[i]);
      isUnknown = outcome_.status == 401 && outcome_.IsTurnedAway();
    }
    if (isUnknown) {
      if (wasNew && !guests.empty()) guests.erase(guests.begin());  // he has never come to be
      isNew_ = true;
      const KeptGuest fresh{NewEmail(), engine::ToHex(engine::RandomOctets(16)), ""};
      Keep(fresh, guests);  // now, since the account can come to be although the answer gets lost
      co_await Go(Register, fresh);
    }
    if (outcome_.IsDone()) co_return;
    // He has typed nothing that could be wrong.
    const auto tell = isUnknown ? session::ShowFailedChange : session::ShowFailure;
    tell(outcome_, outcome_.reason.empty() ? ui::AppConstants::Error : "refusedbecause");
    if (outcome_.IsTurnedAway()) co_return;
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

engine::Routine Guest::Go(Way* way, KeptGuest guest) {
  auto& newWish = ZevLogin::instance->OnNewWish;
  newWish.Remove(this, &Guest::GiveUp);
  const auto request = way(*ZevLogin::instance, guest);
  newWish.Add(this, &Guest::GiveUp);
  ZevLogin::instance->LeaveTellingToSender();
  while (request->IsBusy()) co_await engine::NextFrame();
  outcome_ = request->outcome();
}

/// Not if he has signed in as somebody else since, in another window.
static bool IsKeptForNextStart() {
  const auto saver = ZevLogin::instance->tokenSaver;
  return !saver || Credentials::Get(saver->preferenceName) == ZevConfig::ZevAuthorizationToken;
}

/// Whoever is here is the latest. Of one who has no password, the token is kept.
void Guest::KeepLatest() {
  const bool isLatest = ZevConfig::IsLoggedIn() && (!IsHere() || IsKeptForNextStart());
  if (isLatest) engine::Preferences::Set(kWasHere, IsHere() ? 1 : 0);
  if (!IsHere()) return;
  const auto& email = ZevConfig::userProfile()->email;
  auto guests = Guests();
  const auto self = std::ranges::find(guests, email, &KeptGuest::email);
  if (self != guests.end() && !self->password.empty()) return Keep(*self, guests);
  std::erase_if(guests, [](const auto& each) { return each.email.empty(); });  // that is he
  Keep({email, "", ZevConfig::ZevAuthorizationToken}, guests);
}

void GuestOffer::EachFrame() {
  Owner().Need<engine::Button>().interactable = !Arrival::MayBeKnown();
}

void GuestText::WhenEnabled() {
  if (Guest::IsHere()) Owner().Need<engine::LocalizedText>().SetEntry(entry);
}

}  // namespace zevrin::app
