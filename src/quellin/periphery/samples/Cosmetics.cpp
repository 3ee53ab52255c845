/*
 * Swaps what a character wears by index into lists of items. Each change handler ignores equal
 * indices, switches the look, stores the new index and lets sparks play. CosmeticsInput hands its
 * action on to the changer beside it, which draws random indices and sends them through the same
 * handlers.
 */
#include "quellin/periphery/samples/Cosmetics.h"

#include "engine/math/Random.h"
#include "quellin/periphery/samples/Gestures.h"

namespace quellin::periphery::samples {

namespace {

// Gives null for kNone, kNeverSet and indices past the end, so callers need just one check.
template <class T>
T* ItemAt(const std::vector<engine::Ref<T>>& items, int index) {
  return index >= 0 && index < std::ssize(items) ? items[index].Get() : nullptr;
}

// Starting at kNone makes "nothing" one of the possible draws.
int Pick(int first, const auto& items) {
  return engine::Random::Range(first, static_cast<int>(items.size()));
}

}  // namespace

void CosmeticsChanger::ChangeAllCosmetics(int newHat, int newHairStyle, int newFacialHair,
                                          int newBackpack, int newSkinTone) {
  OnHatChanged(currentHat, newHat);
  OnHairStyleChanged(currentHairStyle, newHairStyle);
  OnFacialHairChanged(currentFacialHair, newFacialHair);
  OnBackpackChanged(currentBackpack, newBackpack);
  OnSkinToneChanged(currentSkinTone, newSkinTone);
}

void CosmeticsChanger::Randomise() {
  const int hat = Pick(0, hats);
  const int hairStyle = Pick(kNone, hairstyles);
  const int beard = Pick(kNone, facialHair);
  const int backpack = Pick(kNone, backpacks);
  ChangeAllCosmetics(hat, hairStyle, beard, backpack, Pick(0, skinTones));
}

void CosmeticsChanger::OnSkinToneChanged(int from, int to) {
  if (from == to) return;
  // An index without a texture keeps the old skin visible, but is stored all the same.
  if (auto* tone = ItemAt(skinTones, to)) {
    auto& textures = bodyRenderer->OwnMaterial().textures;
    textures["_BaseMap"] = textures["_MainTex"] = tone;  // of the two the latter is seen
  }
  currentSkinTone = to;
  Sparkle(from);
}

void CosmeticsChanger::Change(const Items& items, int& current, int from, int to) {
  if (from == to) return;
  // Works from the index passed in, not the stored one; a first change from kNeverSet finds
  // nothing to hide.
  if (auto* item = ItemAt(items, from)) item->SetActive(false);
  if (auto* item = ItemAt(items, to)) item->SetActive(true);
  current = to;
  Sparkle(from);
}

void CosmeticsChanger::Sparkle(int from) {
  // Going from -2 to 0 is silent, from -1 to 0 sparkles. Several changes at once share one burst,
  // as a running one is not restarted.
  if (from != kNeverSet && !sparks->IsPlaying()) sparks->Play();
}

void CosmeticsInput::WhenEnabled() {
  EnableMapOf(*randomiseCosmeticsAction);
  randomiseCosmeticsAction->OnPerformed.Add(this, &CosmeticsInput::Randomise);
}

void CosmeticsInput::WhenDisabled() {
  if (!randomiseCosmeticsAction) return;
  randomiseCosmeticsAction->OnPerformed.Remove(this, &CosmeticsInput::Randomise);
}

void CosmeticsInput::Randomise() {
  engine::Ref(Owner().Get<CosmeticsChanger>())->Randomise();
}

}  // namespace quellin::periphery::samples
