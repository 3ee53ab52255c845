/*
 * Carries the operations by which scenes change the look of the player's avatar. Selecting by
 * number, by step or by name ends in Select(), which sets the shared number and, for parts
 * registered so, calls PlayReaction(). Only the body and its subtype go to and from the
 * preferences. An embedding page is told of the start and, on request, of the body.
 */
#include "avatar/AvatarCustomizationAPI.h"

#include "engine/animation/Animator.h"
#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/SceneObject.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::avatar {

using namespace engine;
using session::ZevWebGLBrige;

namespace {

struct CharacterSetInfo {
  int BodySubtypeID;
  int BodyTypeID;
};
BOOST_DESCRIBE_STRUCT(CharacterSetInfo, (), (BodySubtypeID, BodyTypeID))

const Transform* FindDown(const Transform& from, std::string_view name) {
  // The search goes depth first, so a match deep below the first child wins over a second child of
  // that name.
  if (from.Owner().name == name) return &from;
  for (const Transform* child : from.Children()) {
    if (const Transform* found = FindDown(*child, name)) return found;
  }
  return nullptr;
}

}  // namespace

void AvatarCustomizationAPI::WhenStarted() {
  if (!loadOnStart) return;
  LogInfo("AvatarCustomizationAPI Start()", this);
  ZevWebGLBrige::DispatchEngineCustomEvent("OnCharacterCustomizationStart", "");
  LoadPlayerPrefs();
}

void AvatarCustomizationAPI::SetAllVariants(int value) {
  BodyVariant.Set(value);
  BodySubtypeVariant.Set(value);
}

void AvatarCustomizationAPI::LoadPlayerPrefs() {
  SetAllVariants(-1);  // so that everybody hears of the loaded ones, even if they are the old ones
  BodyVariant.Set(Preferences::Int(BODY_VARIANT_NAME));
  BodySubtypeVariant.Set(Preferences::Int(BODYSUBTYPE_VARIANT_NAME));
  LogInfo("ZevCharacter PlayerPrefs loaded! Body: " + ToText(BodyVariant.Get()) +
              " Subtype: " + ToText(BodySubtypeVariant.Get()),
          this);
  OnLoaded.Raise();
}

void AvatarCustomizationAPI::SavePlayerPrefs() {
  // Lasting() can differ from Get() while a space has put something on the avatar, and that is not
  // to be kept.
  Preferences::Set(BODY_VARIANT_NAME, BodyVariant.Lasting());
  Preferences::Set(BODYSUBTYPE_VARIANT_NAME, BodySubtypeVariant.Lasting());
  LogInfo("ZevCharacter PlayerPrefs saved", this);
  OnSaved.Raise();
}

int AvatarCustomizationAPI::GetSavedPlayerPref(const std::string& key) const {
  return Preferences::Int(key);
}

void AvatarCustomizationAPI::PlayReaction() {
  if (Clock::Now() <= lastReactionTime_ + 10) return;
  // The time is noted even if no animator is found. It begins at 0, so nothing plays while the
  // clock is at 10 or below; after a reaction at 25 the next one comes only past 35.
  lastReactionTime_ = Clock::Now();
  auto* animator = Owner().GetUpwards<Animator>();
  if (animator && !reactionAnims.empty()) animator->SetTrigger(GetRandomAnimName());
}

std::string AvatarCustomizationAPI::GetRandomAnimName() const {
  if (reactionAnims.empty()) return "";
  const int index = Random::Range(0, static_cast<int>(reactionAnims.size()));
  return reactionAnims[static_cast<std::size_t>(index)];
}

void AvatarCustomizationAPI::SendCharacterSetInfo() {
  // The values go by the order of the fields, subtype first; both are int, so a swap would
  // compile.
  const CharacterSetInfo info{BodySubtypeVariant.Get(), BodyVariant.Get()};
  const std::string json = WriteJson(ToJson(info));
  ZevWebGLBrige::DispatchEngineCustomEvent("OnCharacterSet", json);
  LogInfo("OnCharacterSet: " + json, this);
}

int AvatarCustomizationAPI::FindChildN(const std::string& name) const {
  const Transform* found = FindDown(GetTransform(), name);
  // The index counts within the found object's own parent, so the objects that SelectID() chooses
  // from have to lie in the order of their variants.
  return found ? static_cast<int>(found->SiblingIndex()) : -1;
}

namespace {

using Api = AvatarCustomizationAPI;

// The part is a template argument, so each one gets methods of its own that the registry can hold.
// Scenes call them by the text put together here, so another name breaks those calls.
template <IntReference Api::*part, bool reacts = true>
void AddPart(TypeEntry<Api>& entry, const std::string& name) {
  entry.Method<&Api::Select<part, reacts>>("Select" + name + "Variant")
      .template Method<&Api::SelectNext<part, reacts>>("Select" + name + "Next")
      .template Method<&Api::SelectPrev<part, reacts>>("Select" + name + "Prev")
      .template Method<&Api::SelectID<part, reacts>>("Select" + name + "VariantID");
}

}  // namespace

void RegisterAvatarCustomization() {
  auto entry = Types::Add<Api>();
  AddPart<&Api::SkinVariant, false>(entry, "Skin");
  AddPart<&Api::BodyVariant, false>(entry, "Body");
  AddPart<&Api::FaceVariant>(entry, "Face");
  AddPart<&Api::EyesVariant>(entry, "Eyes");
  AddPart<&Api::HairVariant>(entry, "Hair");
  AddPart<&Api::HairColorVariant>(entry, "HairColor");
  AddPart<&Api::TopVariant>(entry, "Top");
  AddPart<&Api::TopColorVariant, false>(entry, "TopColor");
  AddPart<&Api::BottomVariant>(entry, "Bottom");
  AddPart<&Api::BottomColorVariant>(entry, "BottomColor");
  AddPart<&Api::ShoesVariant>(entry, "Shoes");
  AddPart<&Api::AccessoriesVariant>(entry, "Accessories");
}

}  // namespace zevrin::avatar
