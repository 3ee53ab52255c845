#include "avatar/AvatarStateKeeper.h"

#include "engine/platform/Preferences.h"
#include "engine/text/Texts.h"
#include "session/ZevConfig.h"

namespace zevrin::avatar {

using engine::Delay, engine::NextFrame, engine::Preferences, engine::Routine;
using session::ZevConfig;

namespace {

constexpr double kAgain = 5;  // seconds until what has failed is tried again

// Bodies of each person: the one that he has on, and the last that the backend had.
constexpr auto kWorn = "WornBody", kSaved = "SavedBody";

/// The number of a built-in one, or the link to a model.
std::string BodyIn(const AvatarValues& state) {
  const bool isModel = state.Body == AvatarCustomizationAPI::kServiceBody && !state.RPM.empty();
  return isModel ? state.RPM : engine::ToText(state.Body);
}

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
  NoteBody();
  running_.Stop();
  kept_.reset();
  hasChosen_ = false;
  if (std::exchange(userId_, profile.user_id) != 0) Forget();
  worn_ = BodyIn(AvatarValues::Of(*avatar));
}

void AvatarStateKeeper::EachFrame() {
  NoteBody();
}

/// Whatever the backend does meanwhile: a space may load it at any time.
void AvatarStateKeeper::NoteBody() {
  const std::pair body(avatar->BodyVariant.Lasting(), avatar->BodySubtypeVariant.Lasting());
  if (std::exchange(body_, body) != body) avatar->SavePlayerPrefs();
  const std::string worn = BodyIn(AvatarValues::Of(*avatar));
  if (userId_ == 0 || std::exchange(worn_, worn) == worn) return;
  hasChosen_ = !kept_;
  Preferences::Set(KeyOf(kWorn), worn);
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
  if (!kept_) NoteBody();
}

void AvatarStateKeeper::WhenRead(const AvatarResponse& response) {
  if (userId_ == 0 || kept_) return;
  // Where nothing is saved, a body that he has chosen meanwhile is still to be.
  kept_ = response.data.data_state ? AvatarValues::Of(*avatar) : AvatarValues();
  spares_ = engine::Split(Preferences::Text(SparesKey()), " ");
  std::erase(spares_, "");
  spareModel.Set(spares_.empty() ? "" : spares_.front());
  PlaceModels();  // the one that he had on, before he has another body on
  ReturnToLastBody();
  running_ = StartRoutine(SaveChanges());
}

void AvatarStateKeeper::ReturnToLastBody() {
  const std::string now = BodyIn(*kept_), last = Preferences::Text(KeyOf(kSaved), now);
  const std::string worn = Preferences::Text(KeyOf(kWorn), last);
  if (hasChosen_ || (worn != last && last == now)) {
    const auto number = engine::ParseNumber<int>(worn);
    if (!number) avatar->ReadyPlayerMeLink.Set(worn);
    avatar->BodyVariant.Set(number.value_or(AvatarCustomizationAPI::kServiceBody));
  }
  worn_ = BodyIn(AvatarValues::Of(*avatar));
  Preferences::Set(KeyOf(kWorn), worn_);
  Preferences::Set(KeyOf(kSaved), now);
}

Routine AvatarStateKeeper::SaveChanges() {
  constexpr double kPause = 0.3;  // seconds: one choice follows another
  for (isSure_ = true;; co_await NextFrame()) {
    PlaceModels();
    if (isSure_ && AvatarValues::Of(*avatar) == *kept_) continue;
    co_await Delay(kPause);
    PlaceModels();
    sent_ = AvatarValues::Of(*avatar);
    isSure_ = false;
    postRequest->Send();
    while (postRequest->IsBusy()) co_await NextFrame();
    if (!isSure_) co_await Delay(kAgain);
  }
}

void AvatarStateKeeper::WhenSaved() {
  if (!kept_) return;
  kept_ = sent_;
  isSure_ = true;
  Preferences::Set(KeyOf(kSaved), BodyIn(sent_));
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
