#include "avatar/ClothesKeeper.h"

#include "engine/platform/Preferences.h"
#include "session/ZevConfig.h"

namespace zevrin::avatar {

using engine::Preferences;
using session::ZevConfig;

namespace {

using Api = AvatarCustomizationAPI;

struct Part {
  std::string_view name;
  engine::IntReference Api::*variant;
};
constexpr Part kKeptParts[] = {{Api::SKIN_VARIANT_NAME, &Api::SkinVariant},
                               {Api::FACE_VARIANT_NAME, &Api::FaceVariant},
                               {Api::EYES_VARIANT_NAME, &Api::EyesVariant},
                               {Api::HAIR_VARIANT_NAME, &Api::HairVariant},
                               {Api::HAIR_COLOR_VARIANT_NAME, &Api::HairColorVariant},
                               {Api::TOP_VARIANT_NAME, &Api::TopVariant},
                               {Api::TOP_COLOR_VARIANT_NAME, &Api::TopColorVariant},
                               {Api::BOTTOM_VARIANT_NAME, &Api::BottomVariant},
                               {Api::BOTTOM_VARIANT_COLOR_NAME, &Api::BottomColorVariant},
                               {Api::SHOES_VARIANT_NAME, &Api::ShoesVariant},
                               {Api::SHOES_COLOR_VARIANT_NAME, &Api::ShoesColorVariant},
                               {Api::ACCESSORIES_VARIANT_NAME, &Api::AccessoriesVariant},
                               {Api::HATS_VARIANT_NAME, &Api::HatsVariant}};

}  // namespace

void ClothesKeeper::WhenStarted() {
  ZevConfig::onProfileSet.Add(this, &ClothesKeeper::WhenProfileSet);
}

std::string ClothesKeeper::KeyOf(std::string_view part) const {
  return std::string(part) + '.' + engine::ToText(userId_);
}

void ClothesKeeper::WhenProfileSet(const session::UserProfile& profile) {
  if (std::exchange(userId_, profile.user_id) == userId_) return;
  for (const auto& [name, variant] : kKeptParts) {
    (*avatar.*variant).Set(userId_ == 0 ? 0 : Preferences::Int(KeyOf(name)));
  }
  kept_.fill(-1);  // of somebody else
  Keep();
}

/// Under the plain names, too, where wardrobes look for what is worn now.
void ClothesKeeper::Keep() {
  for (std::size_t i = 0; i < std::size(kKeptParts); ++i) {
    const auto& [name, variant] = kKeptParts[i];
    const int chosen = (*avatar.*variant).Get();
    if (std::exchange(kept_[i], chosen) == chosen) continue;
    Preferences::Set(name, chosen);
    if (userId_ != 0) Preferences::Set(KeyOf(name), chosen);
  }
}

}  // namespace zevrin::avatar
