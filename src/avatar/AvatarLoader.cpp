/*
 * Decides between a model from a link and a built-in body, and packs a body with its clothes into
 * one number and back. A new link is stored before Load() judges it. A link that may not be loaded
 * ends in OnBuiltInBodyWanted.
 */
#include "avatar/AvatarLoader.h"

#include "engine/core/Console.h"
#include "engine/text/Texts.h"
#include "engine/web/Address.h"
#include "session/Environment.h"

namespace zevrin::avatar {

namespace {

constexpr int kBodies = 12;   // a multiple of how many there may be
constexpr int kVariants = 8;  // of each part
// OutfitWith() and WearOutfit() both follow this order, so a change here gives the numbers another
// meaning.
constexpr std::string_view kParts[] = {"Skin", "Hair",     "HairColor", "Hat",
                                       "Top",  "Trousers", "Shoes"};

}  // namespace

void AvatarLoader::SetAvatarURL(const std::string& link) {
  const std::string wanted = engine::Trim(link);  // a blank comes along easily
  if (std::exchange(avatarUrl, wanted) != wanted) Load();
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

// The body is the lowest digit, of base 12, and each part is a digit of base 8 above it. Body 1
// with Skin 2 and Hair 3 gives 1 + 2 * 12 + 3 * 96 = 313; WearOutfit() divides by 12 to get 26,
// then reads 26 % 8 = 2 and 26 / 8 = 3.
int AvatarLoader::OutfitWith(int body) const {
  int outfit = std::clamp(body, 0, kBodies - 1);
  int weight = kBodies;
  for (const auto name : kParts) {
    const auto part = std::ranges::find(parts, name, &CharacterCustomizationModule::name);
    const int variant = part == parts.end() ? 0 : part->selector->SelectedVariant();
    outfit += std::min(variant, kVariants - 1) * weight;
    weight *= kVariants;
  }
  return outfit;
}

void AvatarLoader::WearOutfit(int outfit) {
  Look look;
  int clothes = outfit / kBodies;
  for (const auto name : kParts) {
    look[std::string(name)] = clothes % kVariants;
    clothes /= kVariants;
  }
  Wear(look);
}

}  // namespace zevrin::avatar
