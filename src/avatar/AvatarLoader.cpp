#include "avatar/AvatarLoader.h"

#include "engine/core/Console.h"
#include "engine/web/Address.h"
#include "session/Environment.h"

namespace zevrin::avatar {

void AvatarLoader::SetAvatarURL(const std::string& link) {
  if (std::exchange(avatarUrl, link) != link) Load();
}

void AvatarLoader::OnAvatarUrlSynced(const std::string&, const std::string&) {
  Load();
  OnAnyLinkArrived.Raise(this);
}

void AvatarLoader::Load() {
  if (session::MayLoadFrom(avatarUrl)) return OnModelWanted.Raise(avatarUrl);
  if (avatarUrl.find("://") != std::string::npos) {
    const std::string address(engine::WithoutQuery(avatarUrl));
    engine::LogWarning("This world loads no avatars from where " + address + " lies", this);
  }
  OnBuiltInBodyWanted.Raise();
}

void AvatarLoader::Wear(const Look& look) {
  for (const auto& part : parts) {
    const auto chosen = look.find(part.name);
    part.selector->SelectVariant(chosen == look.end() ? 0 : chosen->second);
  }
}

}  // namespace zevrin::avatar
