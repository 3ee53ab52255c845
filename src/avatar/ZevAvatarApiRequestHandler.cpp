/*
 * Fetches the saved avatar when a profile is set, and puts it on. WhenProfileSet sends the
 * request, and the answer arrives in OnAvatarSuccess, which first copies the saved links into the
 * AvatarCustomizationAPI. Then an empty RPM link leads to a built-in body, restored through the
 * preferences, and any other link to a model. wearer_ keeps the user id of the last answer, so
 * that repeated news of the same profile doesn't fetch the state again.
 */
#include "avatar/ZevAvatarApiRequestHandler.h"

#include "engine/core/Console.h"
#include "engine/platform/Preferences.h"
#include "session/ZevConfig.h"

namespace zevrin::avatar {

using namespace engine;
using session::ZevConfig;

void ZevAvatarApiRequestHandler::WhenEnabled() {
  getAvatarApiRequest->onError.Add(this, &ZevAvatarApiRequestHandler::OnAvatarError);
  getAvatarApiRequest->onSuccess.Add(this, &ZevAvatarApiRequestHandler::OnAvatarSuccess);
}

void ZevAvatarApiRequestHandler::WhenDisabled() {
  if (!getAvatarApiRequest) return;
  getAvatarApiRequest->onError.Remove(this, &ZevAvatarApiRequestHandler::OnAvatarError);
  getAvatarApiRequest->onSuccess.Remove(this, &ZevAvatarApiRequestHandler::OnAvatarSuccess);
}

void ZevAvatarApiRequestHandler::WhenStarted() {
  LogInfo("[ZevAvatarApiRequestHandler] Start", this);
  // Unlike the request's events, this one is held until the component is destroyed, so disabling
  // doesn't end it.
  ZevConfig::onProfileSet.Add(this, &ZevAvatarApiRequestHandler::WhenProfileSet);
}

void ZevAvatarApiRequestHandler::WhenDestroyed() {
  ZevConfig::onProfileSet.Remove(this, &ZevAvatarApiRequestHandler::WhenProfileSet);
}

void ZevAvatarApiRequestHandler::WhenProfileSet(const session::UserProfile& profile) {
  LogInfo("[ZevAvatarApiRequestHandler] ZevConfig_onProfileSet", this);
  // With wearer_ at 7, a profile with id 7 stops here, while 8 goes on to the request. An id of 0
  // doesn't count as the same user and goes on as well.
  if (profile.user_id != 0 && profile.user_id == wearer_) return;  // he may have changed since
  // Forgotten before sending: if the request fails, the next news of the same profile asks again.
  wearer_ = 0;
  getAvatarApiRequest->Send();
}

void ZevAvatarApiRequestHandler::OnAvatarSuccess(const AvatarResponse& response) {
  // Set before the state is checked, so a user who has saved nothing counts as answered too.
  wearer_ = ZevConfig::userProfile() ? ZevConfig::userProfile()->user_id : 0;
  const auto& state = response.data.data_state;
  if (!state) return;
  LogInfo("[ZevAvatarApiRequestHandler] On Success avatar request with RPM " + state->RPM, this);
  // Has to come before TakeModel, because OfferFreePlace reads the five places from the
  // AvatarCustomizationAPI and would otherwise compare the link with the previous ones.
  TakeLinks(*state);
  if (state->RPM.empty()) {
    TakeBuiltInBody(*state);
  } else {
    TakeModel(*state);
  }
}

/// Also beside a built-in body: the next state that is saved would lose them otherwise.
void ZevAvatarApiRequestHandler::TakeLinks(const AvatarValues& state) {
  auto& avatar = *avatarCustomizationAPI;
  avatar.ReadyPlayerMeLink.Set(state.RPM);
  avatar.RPM1.Set(state.RPM1);
  avatar.RPM2.Set(state.RPM2);
  avatar.RPM3.Set(state.RPM3);
  avatar.RPM4.Set(state.RPM4);
  avatar.RPM5.Set(state.RPM5);
}

void ZevAvatarApiRequestHandler::TakeBuiltInBody(const AvatarValues& state) {
  LogInfo("[ZevAvatarApiRequestHandler] SetAvatarFromApiRequest", this);
  // Both preferences are written before LoadPlayerPrefs, so that it finds the saved body there.
  Preferences::Set(AvatarCustomizationAPI::BODY_VARIANT_NAME, state.Body);
  Preferences::Set(AvatarCustomizationAPI::BODYSUBTYPE_VARIANT_NAME, state.BodS);
  LogInfo("ZevCharacter PlayerPrefs saved", this);
  avatarCustomizationAPI->LoadPlayerPrefs();
}

void ZevAvatarApiRequestHandler::TakeModel(const AvatarValues& state) {
  avatarCustomizationAPI->BodyVariant.Set(AvatarCustomizationAPI::kServiceBody);
  avatarCustomizationAPI->SavePlayerPrefs();  // a space may load them
  OfferFreePlace(state.RPM);
  playerPrefsStringSaver->SaveString(state.RPM);
  OnEverythingFilled.Raise();
}

// Raises at most one event. With RPM1 "a", RPM2 empty and RPM3 "b", the link "c" raises
// OnNullRPM2, while "b" raises nothing because it has a place already. If all five are taken by
// other links, nothing is raised either.
void ZevAvatarApiRequestHandler::OfferFreePlace(const std::string& link) {
  const auto& avatar = *avatarCustomizationAPI;
  // The order of the pairs decides which free place is offered first. They hold references, so
  // Raise works on the members themselves.
  const std::pair<const TextReference&, Event<std::string>&> places[] = {{avatar.RPM1, OnNullRPM1},
                                                                         {avatar.RPM2, OnNullRPM2},
                                                                         {avatar.RPM3, OnNullRPM3},
                                                                         {avatar.RPM4, OnNullRPM4},
                                                                         {avatar.RPM5, OnNullRPM5}};
  // The returned predicate refers to the text and doesn't copy it, so the text must live as long
  // as the search.
  const auto holds = [](const std::string& text) {
    return [&text](const auto& place) { return place.first.Get() == text; };
  };
  if (std::ranges::any_of(places, holds(link))) return;
  const std::string nothing;
  const auto free = std::ranges::find_if(places, holds(nothing));
  if (free != std::end(places)) free->second.Raise(link);
}

void ZevAvatarApiRequestHandler::OnAvatarError(WebResult result, const std::string& error) {
  LogInfo("[ZevAvatarApiRequestHandler] On Error avatar request with result" + ToText(result) +
              " and error " + error,
          this);
}

void ZevAvatarApiRequestHandler::SetReadyPlayerMeURLPrefsToNull() {
  Preferences::Set("ReadyPlayerMeURL", std::string_view());
}

}  // namespace zevrin::avatar
