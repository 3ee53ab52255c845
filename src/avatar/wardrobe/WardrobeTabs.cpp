/*
 * Keeps a wardrobe's tabs and clothes in step with the body. When the API reports that it has
 * loaded, the saved clothes are noted for the saved body, and the row of tabs for the current one
 * is chosen. Later changes of body come in through two separate calls, one for the tabs and one
 * for the clothes. Clothes are handled as an array whose index is the place in one table of slots.
 * Two smaller components click usable buttons at random and swap icons by the body's number.
 */
#include "avatar/wardrobe/WardrobeTabs.h"

#include "engine/animation/Animator.h"
#include "engine/core/Console.h"
#include "engine/math/Random.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/FindInScenes.h"

namespace zevrin::avatar::wardrobe {

using namespace engine;
using ui::widgets::TabGroup;

namespace {

using Api = AvatarCustomizationAPI;
using Tabs = WardrobeButtonsCollectionSetup;

struct Slot {
  std::string_view preference;
  IntReference Tabs::*variant;
};
// The place in this table is the index into Clothes, for reading, loading and putting on alike, so
// a new slot needs a row here and a larger Clothes.
constexpr Slot kSlots[] = {{Api::SKIN_VARIANT_NAME, &Tabs::SkinVariant},
                           {Api::FACE_VARIANT_NAME, &Tabs::FaceVariant},
                           {Api::EYES_VARIANT_NAME, &Tabs::EyesVariant},
                           {Api::HAIR_VARIANT_NAME, &Tabs::HairVariant},
                           {Api::HAIR_COLOR_VARIANT_NAME, &Tabs::HairColorVariant},
                           {Api::TOP_VARIANT_NAME, &Tabs::TopVariant},
                           {Api::TOP_COLOR_VARIANT_NAME, &Tabs::TopColorVariant},
                           {Api::BOTTOM_VARIANT_NAME, &Tabs::BottomVariant},
                           {Api::BOTTOM_VARIANT_COLOR_NAME, &Tabs::BottomColorVariant},
                           {Api::SHOES_VARIANT_NAME, &Tabs::ShoesVariant},
                           {Api::SHOES_COLOR_VARIANT_NAME, &Tabs::ShoesColorVariant},
                           {Api::ACCESSORIES_VARIANT_NAME, &Tabs::AccessoriesVariant},
                           {Api::HATS_VARIANT_NAME, &Tabs::HatsVariant}};

bool IsBuiltIn(int body) {
  return body == Tabs::FEMALE_BODY_VALUE || body == Tabs::MALE_BODY_VALUE;
}

Animator* RunningAnimator(const Ref<Button>& button) {
  auto* animator = button ? button->Owner().Get<Animator>() : nullptr;
  return animator && animator->IsActiveAndEnabled() ? animator : nullptr;
}

void RandomizeGroup(TabGroup& group) {
  const auto buttons = group.GetActiveButtons();
  const int count = static_cast<int>(buttons.size());
  LogInfo("WardrobeRandomize: " + group.Owner().name + " - count:" + ToText(count), &group);
  // Range must leave out its upper end, as count is no index: with one button it can only give 0.
  if (count > 0) buttons[static_cast<std::size_t>(Random::Range(0, count))]->OnClick.Raise();
}

}  // namespace

void WardrobeButtonsCollectionSetup::WhenEnabled() {
  if (!customizationAPI) customizationAPI = FindInScenes<Api>();
  if (customizationAPI) customizationAPI->OnLoaded.Add(this, &Tabs::OnLoadedListener);
}

void WardrobeButtonsCollectionSetup::WhenDisabled() {
  if (customizationAPI) customizationAPI->OnLoaded.Remove(this, &Tabs::OnLoadedListener);
}

void WardrobeButtonsCollectionSetup::OnLoadedListener() {
  const int body = customizationAPI->GetSavedPlayerPref(std::string(Api::BODY_VARIANT_NAME));
  // What was known of both bodies is forgotten first. Any saved body but the female one counts as
  // male here, as there are only two places.
  clothes_ = {};
  if (isLoadValues) {
    clothes_[body == FEMALE_BODY_VALUE ? FEMALE_BODY_VALUE : MALE_BODY_VALUE] = SavedClothes();
  }
  LogInfo("Wardrobe:  OnLoadedListener", this);
  LogInfo("Wardrobe:  UpdateButtons", this);
  GenderChangedListener(bodyTypeVariable->Get());
}

Tabs::Clothes WardrobeButtonsCollectionSetup::WornClothes() const {
  static_assert(std::size(kSlots) == std::tuple_size_v<Clothes>);
  Clothes worn;
  std::ranges::transform(kSlots, worn.begin(),
                         [this](const Slot& slot) { return (this->*slot.variant).Get(); });
  return worn;
}

Tabs::Clothes WardrobeButtonsCollectionSetup::SavedClothes() const {
  Clothes saved = WornClothes();
  for (std::size_t i = 0; i < std::size(kSlots); ++i) {
    const std::string name(kSlots[i].preference);
    if (Preferences::Has(name)) saved[i] = customizationAPI->GetSavedPlayerPref(name);
  }
  return saved;
}

void WardrobeButtonsCollectionSetup::GenderChangedListener(int gender) {
  if (!IsBuiltIn(gender)) return;
  currElements_ = gender == FEMALE_BODY_VALUE ? &femaleElements : &maleElements;
  SetButtonsInteractivity();
  LogInfo("Wardrobe:  GenderChangedListener: gender:" + ToText(gender), this);
}

void WardrobeButtonsCollectionSetup::ResetCharacterSetAtomValues(int gender) {
  if (!IsBuiltIn(gender) || !customizationAPI || gender == prevGender_) return;
  // prevGender_ starts at -1, so on the first change there is no body yet whose clothes could be
  // noted.
  const bool isFirst = std::exchange(prevGender_, gender) < 0;
  // Only 0 and 1 get this far, so 1 - gender is the body that is left.
  if (isLoadValues && !isFirst) clothes_[1 - gender] = WornClothes();
  // A body not known yet keeps what is worn on the first change and gets zeros on later ones. With
  // hats 2 on body 1, going to 0 gives hats 0, and going back gives 2 again. The copy is complete
  // before the first Set below.
  const Clothes clothes = clothes_[gender].value_or(isFirst ? WornClothes() : Clothes{});
  for (std::size_t i = 0; i < std::size(kSlots); ++i) {
    (this->*kSlots[i].variant).Set(clothes[i]);
  }
}

void WardrobeButtonsCollectionSetup::SetButtonsInteractivity() {
  if (!currElements_) return;
  // This can't go round in circles, as AllButtonsEnable(false) doesn't call back.
  if (BodySubtypeVariant.Get() != 0) return AllButtonsEnable(false);
  for (const auto& [group, button] : *currElements_) {
    Animator* animator = RunningAnimator(button);
    if (!group || !animator) continue;
    const bool hasChoice = !group->GetActiveButtons().empty();
    // A selected tab that has lost its last choice gives up its mark too, as it can't be used any
    // more.
    if (!hasChoice && animator->CurrentClip() == "Selected") animator->SetBool("IsSelected", false);
    button->interactable = hasChoice;
    LogInfo("Wardrobe: SetButtonsInteractivity: " + button->Owner().name +
                " - isActive:" + ToText(hasChoice),
            this);
  }
}

void WardrobeButtonsCollectionSetup::AllButtonsEnable(bool isEnable) {
  if (isEnable) {
    SetButtonsInteractivity();
    return OnBodySubtypeStandard.Raise();
  }
  // Both rows are closed here, while opening goes through SetButtonsInteractivity and touches the
  // current row alone.
  for (const auto* tabs : {&maleElements, &femaleElements}) {
    for (const auto& tab : *tabs) {
      if (RunningAnimator(tab.Button)) tab.Button->interactable = false;
    }
  }
  OnBodySubtypeSpecial.Raise();
}

void WardrobeRandomize::Randomize() {
  const bool isFemale = gender == Tabs::FEMALE_BODY_VALUE;
  for (const auto& group : isFemale ? femaleTabs : maleTabs) RandomizeGroup(*group);
  for (const auto& group : isFemale ? femaleWithChanceTabs : maleWithChanceTabs) {
    // With a chance of 0.9, values below 0.9 leave the group as it is, so about one call in ten
    // clicks.
    if (Random::Value() >= (isFemale ? femaleGroupChance : maleGroupChance)) RandomizeGroup(*group);
  }
}

void IconReplacerUITarget::ReplaceIcon(int index) const {
  // With two sprites, 0 and 1 pass; 2 and -1 leave the icon as it is.
  if (index < 0 || index >= std::ssize(sprites)) return;
  icon->sprite = sprites[static_cast<std::size_t>(index)];
  LogInfo("WardrobeIconsReplacer: set icon with index:" + ToText(index));
}

void WardrobeIconsReplacer::ReplaceIconsByGender(int gender) {
  for (const auto& target : iconReplacers) {
    target.ReplaceIcon(gender);
    LogInfo("WardrobeIconsReplacer: replace with gender:" + ToText(gender), this);
  }
}

}  // namespace zevrin::avatar::wardrobe
