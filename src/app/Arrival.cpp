/*
 * Brings a person from the start of the program into a space, and keeps trying when something
 * fails. WhenCreated() ties the handlers to the session and the scene loader; Begin() decides what
 * to ask for first, and from then on the Take and Miss handlers carry the state on. LosePatience()
 * deals with silence, AskLater() with failure. The flags for starting and being stuck can be asked
 * without an object, which is how ForNobody decides whether to show its part of the screen.
 */
#include "app/Arrival.h"

#include <algorithm>

#include "app/Journal.h"
#include "content/AddressableCatalogLoader.h"
#include "content/AddressableSceneLoader.h"
#include "content/LoadAllCatalogs.h"
#include "content/PersonsWay.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/view/Window.h"
#include "session/Outcome.h"
#include "session/Toast.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::app {

using content::AddressableSceneLoader, content::GetSpaceAlias, content::LoadAllCatalogs;
using content::PersonsWay;
using session::ZevConfig, session::ZevLogin;

namespace {

// Searches below the session's object at each call, and relies on finding a T there.
template <class T>
T& OfTheSession() {
  return *engine::Ref<T>(ZevConfig::Instance->Owner().GetDownwards<T>());
}

// Does nothing when the list is there or already on its way, so it may be called at any time.
void AskForSpaces(LoadAllCatalogs& spaces) {
  if (!GetSpaceAlias::cachedResponse && !spaces.inProgress()) spaces.RequestCatalogsInfo();
}

/// Of the space of a scene, "spaces/Rooftop/Rooftop", as the backend lists it: no word is of the
/// space's choosing. Of several in one catalog it is the one that is called like the scene, or else
/// the first.
std::string NameOfSpace(const std::string& scene) {
  using content::AddressableCatalogLoader;
  // Cuts the example into the place "spaces/Rooftop" and the name "Rooftop". Without a slash, cut
  // is npos: the place is then the whole text, and cut + 1 wraps to 0, so the name is too.
  const auto cut = scene.rfind('/');
  const std::string place = scene.substr(0, cut);
  const auto& list = GetSpaceAlias::cachedResponse;
  std::optional<std::string> name;
  // While no list has come the loop runs over nothing, and the place itself is returned.
  for (const auto& space : list ? list->data : std::vector<content::SpaceAliaseData>()) {
    const std::string address = AddressableCatalogLoader::AddressOf(space.module_link);
    if (AddressableCatalogLoader::PlaceOf(address) != place) continue;
    if (!name || space.engine_name == scene.substr(cut + 1)) name = space.public_name;
  }
  return name.value_or(place);
}

// The time between a token and its profile: he has signed in, but who he is isn't known yet.
bool LacksProfile() {
  return ZevConfig::IsTokenSet() && !ZevConfig::IsLoggedIn();
}

}  // namespace

void Arrival::WhenCreated() {
  isStarting_ = true;
  ZevConfig::onProfileSet.Add(this, &Arrival::TakeProfile);
  ZevLogin::instance->getProfileRequest->onError.Add(this, &Arrival::MissProfile);
  ZevLogin::instance->OnGivenUp.Add(this, &Arrival::StopWaiting);
  OfTheSession<GetSpaceAlias>().onSuccess.Add(this, &Arrival::TakeSpaces);
  OfTheSession<GetSpaceAlias>().onError.Add(this, &Arrival::Miss);
  AddressableSceneLoader::OnSceneLoadSuccessGlobal.Add(this, &Arrival::TakeSpace);
  AddressableSceneLoader::OnSceneUnavailableGlobal.Add(this, &Arrival::MissSpace);
}

bool Arrival::MayBeKnown() {
  const auto& login = *ZevLogin::instance;
  // Being stuck counts as asked for, since another try is to follow.
  const bool isAskedFor = login.IsWaitingForGetProfileResponse() || isStuck_;
  return login.IsTryingToken() || (LacksProfile() && isAskedFor);
}

bool Arrival::IsAwaited() {
  const auto& login = *ZevLogin::instance;
  const bool isGuest = login.IsSigningIn() && login.IsToldBySender();
  return isStarting_ || isGuest || MayBeKnown();
}

// False once he is stuck, even if he is still awaited, so that ForNobody shows what it has hidden.
bool Arrival::ComesByHimself() {
  return !isStuck_ && IsAwaited();
}

void Arrival::WhenStarted() {
  StartRoutine(Begin());
  patience_ = StartRoutine(LosePatience());
}

/// A backend that never answers doesn't fail either.
engine::Routine Arrival::LosePatience() {
  constexpr double kPatience = 5;  // seconds
  co_await engine::Delay(kPatience);
  if (!ZevConfig::IsLoggedIn() && ComesByHimself()) SetStuck(true);
}

engine::Routine Arrival::Begin() {
  auto& login = *ZevLogin::instance;
  co_await engine::NextFrame();  // the automatic sign-in has had its turn
  // What has failed before this scene was there is asked for again.
  if (!isStuck_) AskForSpaces(OfTheSession<LoadAllCatalogs>());
  while (login.IsSigningIn()) co_await engine::NextFrame();
  // While this waited, a profile may have come or the waiting been given up; both clear
  // isStarting_.
  if (!isStarting_ || ZevConfig::IsLoggedIn()) co_return;
  if (ZevConfig::IsTokenSet()) {
    // One request is enough: it may be under way, or again_ may be about to send it.
    if (!login.IsWaitingForGetProfileResponse() && !again_.IsRunning()) login.GetProfile();
  } else if (login.Driver().empty() && !login.Token().empty()) {
    // The preferences are lost; the token lies in another file.
    login.SetDriver(session::Constants::DRIVER_PASSWORD);
    // Hands over a copy, which stays whole even if the login replaces its own token meanwhile.
    login.OnRightToken(std::string(login.Token()));
  } else {
    FindNobody();
  }
}

// Doesn't go through SetStuck(), which is silent when nothing changes: here listeners are told in
// any case, and no reason is raised. Patience starts anew, with its full 5 seconds.
void Arrival::TryAgain() {
  isStuck_ = false;
  OnStuck.Raise(false);
  Ask();
  patience_.Stop();
  patience_ = StartRoutine(LosePatience());
}

// Asks for the first thing that is missing, judged anew at each call: with a profile the scene,
// with just a token the profile, with neither the list of spaces.
void Arrival::Ask() {
  if (ZevConfig::IsLoggedIn()) return ZevConfig::Instance->LoadDefaultScene();
  if (LacksProfile()) return ZevLogin::instance->GetProfile();
  AskForSpaces(OfTheSession<LoadAllCatalogs>());
}

void Arrival::TakeProfile(const session::UserProfile& profile) {
  // Stores the new name and compares the old one, so a profile that comes twice is announced once.
  const bool isNew = std::exchange(name_, profile.name) != profile.name;
  if (!ZevConfig::IsLoggedIn()) {
    Journal::Say("You are signed out");
  } else if (isNew && !profile.name.empty()) {
    Journal::Say("You are " + profile.name);
  }
  isStarting_ = false;
  isInside_ = isInside_ && ZevConfig::IsLoggedIn();
  // The next failure starts with the shortest pause again.
  pause_ = 0;
  again_.Stop();
  SetStuck(false);
}

void Arrival::MissProfile() {
  if (!LacksProfile()) return;
  auto& login = *ZevLogin::instance;
  again_.Stop();
  // A refusal is final and leads to GiveUp(); any other failure leaves him stuck and is tried
  // again later.
  SetStuck(!login.getProfileRequest->outcome().IsTurnedAway());
  if (isStuck_) {
    again_ = StartRoutine(AskLater());
    return;
  }
  // Read beforehand, as StopWaiting() is tied to OnGivenUp and clears it.
  const bool isAtStart = isStarting_;
  login.GiveUp();
  if (isAtStart) OnNobody.Raise();
}

engine::Routine Arrival::AskLater() {
  constexpr double kShortest = 2, kLongest = 30;
  // Doubles from try to try: 0 becomes 2, then 4, 8, 16, and 32 is cut to 30.
  pause_ = std::clamp(2 * pause_, kShortest, kLongest);
  co_await engine::Delay(pause_);
  const bool isOnHisWay = PersonsWay::Now() == PersonsWay::State::Going;
  // Much can happen during the pause. Without a profile it asks in any case, otherwise just if he
  // is neither inside a space nor on his way to one.
  if (LacksProfile() || !(isInside_ || isOnHisWay)) Ask();
}

void Arrival::TakeSpaces() {
  // The list alone doesn't free him while a retry is pending or his profile is still awaited.
  if (!again_.IsRunning() && !IsAwaited()) SetStuck(false);
}

void Arrival::TakeSpace() {
  constexpr float kToRead = 10;  // seconds
  isInside_ = true;
  SetStuck(false);
  // Emptied as it is read, so the notice comes once and not at each later space.
  if (const auto left = std::exchange(left_, {})) {
    session::ShowToast(ui::NotificationType::Failed, "left", kToRead, NameOfSpace(*left));
  }
}

void Arrival::Miss() {
  // Whoever is inside already doesn't need the list, so its failure doesn't disturb him.
  if (isInside_) return;
  SetStuck(true);
  AskIfNobodyCan();
}

void Arrival::MissSpace(const std::string& why) {
  if (isInside_) return;
  SetStuck(true, "The space can't be entered. " + why, "closed");
  AskIfNobodyCan();
}

/// At a window he is offered to try again, and may not want a large download a second time.
void Arrival::AskIfNobodyCan() {
  if (!engine::Window::IsOpen() && !again_.IsRunning()) again_ = StartRoutine(AskLater());
}

void Arrival::FindNobody() {
  // Kept before StopWaiting() clears it. OnNobody is raised at the start alone, and not if a
  // sign-in has begun meanwhile.
  const bool isAtStart = isStarting_;
  StopWaiting();
  if (isAtStart && !ZevLogin::instance->IsSigningIn()) OnNobody.Raise();
}

/// He isn't, or doesn't want to be, who he was last.
void Arrival::StopWaiting() {
  isStarting_ = false;
  // Without a list of spaces he stays stuck, as that has nothing to do with who he is.
  if (GetSpaceAlias::cachedResponse) SetStuck(false);
}

void Arrival::SetStuck(bool isStuck, const std::string& why, const std::string& reason) {
  // Goes on just when the state changes, so a second failure keeps the reason of the first. The
  // flag is set before the events are raised, and listeners who ask see the new state.
  if (std::exchange(isStuck_, isStuck) == isStuck) return;
  // Recognized by the wording of the message, so whoever changes that text has to change it here
  // too.
  const bool isDiskFull = why.find("The file cannot be written") != why.npos;
  OnReason.Raise(isDiskFull ? "diskFull" : reason);
  if (isStuck) Journal::Say(why);
  OnStuck.Raise(isStuck);
}

void ForNobody::EachFrameLate() {
  // Once seen it stays seen, even if TryAgain() makes him awaited again; the screen doesn't
  // flicker between tries.
  isSeen_ |= !Arrival::ComesByHimself();
  Owner().Need<engine::CanvasGroup>().Show(isSeen_);
}

}  // namespace zevrin::app
