#include "avatar/AvatarStateKeeper.h"

#include "engine/platform/Preferences.h"
#include "engine/text/Texts.h"
#include "session/ZevConfig.h"

namespace zevrin::avatar {

using engine::Delay, engine::NextFrame, engine::Preferences, engine::Routine;
using session::ZevConfig;

namespace {

constexpr double kAgain = 5;  // seconds until what has failed is tried again

constexpr engine::TextReference AvatarCustomizationAPI::*kPlaces[] = {
    &AvatarCustomizationAPI::RPM1, &AvatarCustomizationAPI::RPM2, &AvatarCustomizationAPI::RPM3,
    &AvatarCustomizationAPI::RPM4, &AvatarCustomizationAPI::RPM5};

}  // namespace

void AvatarStateKeeper::WhenStarted() {
  ZevConfig::onProfileSet.Add(this, &AvatarStateKeeper::WhenProfileSet);
  getRequest->onSuccessRawData.Add(this, &AvatarStateKeeper::WhenAnswered);  // before the handler
  getRequest->onSuccess.Add(this, &AvatarStateKeeper::WhenRead);             // behind it
  getRequest->onError.Add(this, &AvatarStateKeeper::WhenNotRead);
  postRequest->onSuccess.Add(this, &AvatarStateKeeper::WhenSaved);
}

void AvatarStateKeeper::WhenProfileSet(const session::UserProfile& profile) {
  if (profile.user_id == userId_) return;
  running_.Stop();
  kept_.reset();
  chosenBody_.reset();
  if (std::exchange(userId_, profile.user_id) != 0) Forget();
  bodyAtSignIn_ = avatar->BodyVariant.Get();
}

/// Whatever the backend does meanwhile: a space may load it at any time.
void AvatarStateKeeper::EachFrame() {
  const std::pair body(avatar->BodyVariant.Lasting(), avatar->BodySubtypeVariant.Lasting());
  if (std::exchange(body_, body) != body) avatar->SavePlayerPrefs();
}

void AvatarStateKeeper::Forget() {
  avatar->SetAllVariants(0);
  avatar->SavePlayerPrefs();
  avatar->ReadyPlayerMeLink.Set("");
  for (const auto place : kPlaces) (*avatar.*place).Set("");
  spareModel.Set("");
}

void AvatarStateKeeper::WhenNotRead() {
  if (userId_ != 0 && !kept_) running_ = StartRoutine(ReadAgain());
}

Routine AvatarStateKeeper::ReadAgain() {
  co_await Delay(kAgain);
  getRequest->Send();
}

void AvatarStateKeeper::WhenAnswered() {
  const int body = avatar->BodyVariant.Lasting();
  if (!kept_ && body != bodyAtSignIn_) chosenBody_ = body;
}

void AvatarStateKeeper::WhenRead(const AvatarResponse& response) {
  if (userId_ == 0 || kept_) return;
  // Where nothing is saved, a body that he has chosen meanwhile is still to be.
  kept_ = response.data.data_state ? AvatarValues::Of(*avatar) : AvatarValues();
  spares_ = engine::Split(Preferences::Text(SparesKey()), " ");
  std::erase(spares_, "");
  spareModel.Set(spares_.empty() ? "" : spares_.front());
  PlaceModels();  // the one that he had on, before he has another body on
  if (chosenBody_) avatar->BodyVariant.Set(*chosenBody_);
  running_ = StartRoutine(SaveChanges());
}

Routine AvatarStateKeeper::SaveChanges() {
  constexpr double kPause = 0.3;  // seconds: one choice follows another
  for (;; co_await NextFrame()) {
    PlaceModels();
    if (AvatarValues::Of(*avatar) == *kept_) continue;
    co_await Delay(kPause);
    PlaceModels();
    sent_ = AvatarValues::Of(*avatar);
    postRequest->Send();
    while (postRequest->IsBusy()) co_await NextFrame();
    if (*kept_ != sent_) co_await Delay(kAgain);
  }
}

void AvatarStateKeeper::WhenSaved() {
  if (kept_) kept_ = sent_;
}

void AvatarStateKeeper::PlaceModels() {
  const auto before = spares_;
  if (!spares_.empty() && spareModel.Get().empty()) spares_.erase(spares_.begin());

  // A state with a model in use would come back as that model, whatever its body.
  const bool wearsModel = avatar->BodyVariant.Lasting() == AvatarCustomizationAPI::kServiceBody;
  if (!wearsModel) avatar->ReadyPlayerMeLink.Set("");
  const std::string& worn = avatar->ReadyPlayerMeLink.Get();
  if (!worn.empty() && !std::ranges::count(spares_, worn)) spares_.push_back(worn);
  std::erase_if(spares_, [this](const std::string& model) {
    return std::ranges::any_of(kPlaces, [&](auto at) { return (*avatar.*at).Get() == model; });
  });
  for (const auto place : kPlaces) {
    if (spares_.empty() || !(*avatar.*place).Get().empty()) continue;
    (*avatar.*place).Set(spares_.front());
    spares_.erase(spares_.begin());
  }
  spareModel.Set(spares_.empty() ? "" : spares_.front());
  if (spares_ != before) Preferences::Set(SparesKey(), engine::Join(spares_, " "));
}

}  // namespace zevrin::avatar
