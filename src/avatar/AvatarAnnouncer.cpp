#include "avatar/AvatarAnnouncer.h"

#include "avatar/AvatarCustomizationAPI.h"
#include "engine/loop/Clock.h"

namespace zevrin::avatar {

using engine::Clock, engine::Routine;

void AvatarAnnouncer::SetBody(int body) {
  if (!body_) {
    OnAnyAppeared.Add(this, &AvatarAnnouncer::WhenAnyAppeared);
    WhenAnyAppeared();
  }
  body_ = body;
}

/// An event is lost on a client that has no copy of this avatar yet: most have it soon, a slow one
/// later. Who comes in the meantime is told at the same time.
void AvatarAnnouncer::WhenAnyAppeared() {
  constexpr std::array kPauses{0.4, 2.0};  // seconds
  for (std::size_t i = 0; i < kPauses.size(); ++i) {
    tellsAgainAt_[i] = std::min(tellsAgainAt_[i], Clock::Now() + kPauses[i]);
  }
}

void AvatarAnnouncer::EachFrame() {
  if (!body_) return;
  const bool hasModel = body_ == AvatarCustomizationAPI::kServiceBody;
  loader->SetAvatarURL(hasModel ? modelLink_ : "");
  const int outfit = loader->OutfitWith(*body_);
  bool isDue = false;
  for (double& time : tellsAgainAt_) {
    if (Clock::Now() < time) continue;
    time = kNever;
    isDue = true;
  }
  if (std::exchange(told_, outfit) != outfit || (isDue && outfit != 0)) OnBody.Raise(outfit);
}

void AvatarAnnouncer::MakeGesture(int gesture) {
  gesticulating_.Stop();
  gesticulating_ = StartRoutine(Gesticulate(gesture));
}

Routine AvatarAnnouncer::Gesticulate(int gesture) {
  constexpr double kLong = 0.3;  // seconds
  OnGesture.Raise(gesture);
  co_await engine::Delay(kLong);
  OnGesture.Raise(0);
}

}  // namespace zevrin::avatar
