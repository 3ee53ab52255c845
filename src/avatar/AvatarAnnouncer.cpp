#include "avatar/AvatarAnnouncer.h"

#include "avatar/AvatarCustomizationAPI.h"

namespace zevrin::avatar {

using engine::Delay, engine::Routine;

void AvatarAnnouncer::SetBody(int body) {
  body_ = body;
  Announce();
}

void AvatarAnnouncer::SetModelLink(const std::string& link) {
  modelLink_ = link;
  Announce();
}

void AvatarAnnouncer::SetBuiltInLink(const std::string& link) {
  builtInLink_ = link;
  Announce();
}

void AvatarAnnouncer::Announce() {
  if (!std::exchange(isOwn_, true)) OnAnyAppeared.Add(this, &AvatarAnnouncer::Announce);
  if (isDue_ && telling_.IsRunning()) return;
  isDue_ = true;
  telling_.Stop();
  telling_ = StartRoutine(Tell());
}

Routine AvatarAnnouncer::Tell() {
  co_await engine::NextFrame();  // body and link change one after the other
  isDue_ = false;
  const bool hasModel = body_ == AvatarCustomizationAPI::kServiceBody;
  loader->SetAvatarURL(hasModel ? modelLink_ : builtInLink_);
  if (std::exchange(toldBody_, body_) == 0 && body_ == 0) co_return;  // as every avatar begins
  OnBody.Raise(body_);
  // An event is lost on a client that has no copy of this avatar yet.
  constexpr double kPause = 2;  // seconds
  for (int again = 0; again < 2; ++again) {
    co_await Delay(kPause);
    OnBody.Raise(body_);
  }
}

void AvatarAnnouncer::MakeGesture(int gesture) {
  gesticulating_.Stop();
  gesticulating_ = StartRoutine(Gesticulate(gesture));
}

Routine AvatarAnnouncer::Gesticulate(int gesture) {
  constexpr double kLong = 0.3;  // seconds
  OnGesture.Raise(gesture);
  co_await Delay(kLong);
  OnGesture.Raise(0);
}

}  // namespace zevrin::avatar
