#include "avatar/AvatarStateKeeper.h"

#include "session/ZevConfig.h"

namespace zevrin::avatar {

using session::ZevConfig;

void AvatarStateKeeper::WhenStarted() {
  ZevConfig::onProfileSet.Add(this, &AvatarStateKeeper::WhenProfileSet);
  getRequest->onSuccess.Add(this, &AvatarStateKeeper::WhenRead);  // behind the handler
}

void AvatarStateKeeper::WhenProfileSet(const session::UserProfile& profile) {
  if (profile.user_id == userId_) return;
  if (std::exchange(userId_, profile.user_id) != 0) Forget();
  isRead_ = false;
  chosenBody_.reset();
  bodyAtSignIn_ = avatar->BodyVariant.Get();
}

void AvatarStateKeeper::Forget() {
  avatar->SetAllVariants(0);
  avatar->SavePlayerPrefs();
  for (auto* link : {&avatar->ReadyPlayerMeLink, &avatar->RPM1, &avatar->RPM2, &avatar->RPM3,
                     &avatar->RPM4, &avatar->RPM5}) {
    link->Set("");
  }
}

void AvatarStateKeeper::WhenRead() {
  isRead_ = true;
  if (!chosenBody_) return;
  avatar->BodyVariant.Set(*std::exchange(chosenBody_, {}));
  Save();
}

void AvatarStateKeeper::Save() {
  if (userId_ == 0) return;
  const int body = avatar->BodyVariant.Get();
  if (!isRead_) {
    if (chosenBody_ || body != bodyAtSignIn_) chosenBody_ = body;
    if (!getRequest->IsBusy()) getRequest->Send();
    return;
  }
  // A state with a model in use would come back as that model, whatever its body.
  if (body != AvatarCustomizationAPI::kServiceBody) avatar->ReadyPlayerMeLink.Set("");
  avatar->SavePlayerPrefs();
  postRequest->Send();
}

}  // namespace zevrin::avatar
