#pragma once
#include <array>
#include <vector>

#include "avatar/AvatarCustomizationAPI.h"
#include "avatar/CharacterCustomization.h"
#include "engine/ui/Image.h"
#include "ui/widgets/TabGroup.h"
#include "ui/widgets/VariantPickers.h"

// A wardrobe with a row of tabs for each body; each tab opens a group of things to wear.

namespace zevrin::avatar::wardrobe {

/// Lets a tab be used only while there is something to choose in it, and none with a special body.
/// Only tabs whose button has a running animator count. It also remembers what each of the two
/// bodies wore. Scenes wire it to the changes of body, subtype and what the player owns.
class WardrobeButtonsCollectionSetup : public engine::Component {
 public:
  static constexpr int FEMALE_BODY_VALUE = 0;
  static constexpr int MALE_BODY_VALUE = 1;

  engine::Event<> OnBodySubtypeStandard;
  engine::Event<> OnBodySubtypeSpecial;
  std::vector<ui::widgets::TabGroupWithButton> maleElements, femaleElements;
  engine::Ref<engine::SharedInt> bodyTypeVariable;
  engine::Ref<AvatarCustomizationAPI> customizationAPI;  // none: the first in the scenes
  engine::IntReference SkinVariant, FaceVariant, EyesVariant, HairVariant, HatsVariant,
      HairColorVariant, TopVariant, TopColorVariant, BottomVariant, BottomColorVariant,
      ShoesVariant, ShoesColorVariant, AccessoriesVariant;
  /// Starts from the clothes in the preferences, and remembers those of a body that is left. What
  /// the preferences don't have is as he wears it.
  bool isLoadValues = true;
  engine::IntReference BodySubtypeVariant;

  /// Turns to the tabs of that body. Other bodies than the two change nothing, here and below.
  void GenderChangedListener(int gender);
  /// Puts on what that body wore last. At first he keeps on what he wears.
  void ResetCharacterSetAtomValues(int gender);

  void SetButtonsInteractivity();
  void AllButtonsEnable(bool isEnable);
  void AllButtonsEnableByInt(int bodySubtype) { AllButtonsEnable(bodySubtype == 0); }

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  using Clothes = std::array<int, 13>;

  void OnLoadedListener();
  Clothes WornClothes() const;
  Clothes SavedClothes() const;

  const std::vector<ui::widgets::TabGroupWithButton>* currElements_ = nullptr;
  std::array<std::optional<Clothes>, 2> clothes_;  // by body; none: not known yet
  int prevGender_ = -1;                            // whose are worn
};
BOOST_DESCRIBE_STRUCT(WardrobeButtonsCollectionSetup, (),
                      (OnBodySubtypeStandard, OnBodySubtypeSpecial, maleElements, femaleElements,
                       bodyTypeVariable, customizationAPI, SkinVariant, FaceVariant, EyesVariant,
                       HairVariant, HatsVariant, HairColorVariant, TopVariant, TopColorVariant,
                       BottomVariant, BottomColorVariant, ShoesVariant, ShoesColorVariant,
                       AccessoriesVariant, isLoadValues, BodySubtypeVariant, GenderChangedListener,
                       ResetCharacterSetAtomValues, SetButtonsInteractivity, AllButtonsEnable,
                       AllButtonsEnableByInt))

/// Dresses the avatar at random, by clicking one of the usable buttons of each group.
class WardrobeRandomize : public engine::Component {
 public:
  using Groups = std::vector<engine::Ref<ui::widgets::TabGroup>>;

  Groups maleTabs, maleWithChanceTabs;
  float maleGroupChance = 0.5f;  // that one of the latter is left as it is
  Groups femaleTabs, femaleWithChanceTabs;
  float femaleGroupChance = 0.5f;
  int gender = 0;

  void GenderChangedListener(int body) { gender = body; }
  void Randomize();
};
BOOST_DESCRIBE_STRUCT(WardrobeRandomize, (),
                      (maleTabs, maleWithChanceTabs, maleGroupChance, femaleTabs,
                       femaleWithChanceTabs, femaleGroupChance, gender, GenderChangedListener,
                       Randomize))

struct IconReplacerUITarget {
  engine::Ref<engine::Image> icon;
  std::vector<engine::Ref<engine::Texture>> sprites;  // by body

  /// Nothing happens if there is no such sprite.
  void ReplaceIcon(int index) const;
};
BOOST_DESCRIBE_STRUCT(IconReplacerUITarget, (), (icon, sprites))

/// Gives the tabs the icons that go with a body.
class WardrobeIconsReplacer : public engine::Component {
 public:
  std::vector<IconReplacerUITarget> iconReplacers;

  void ReplaceIconsByGender(int gender);
};
BOOST_DESCRIBE_STRUCT(WardrobeIconsReplacer, (), (iconReplacers, ReplaceIconsByGender))

/// Only names the parts of a wardrobe's screen.
class WardrobeUI : public engine::Component {
 public:
  engine::Ref<CharacterCustomization> characterCustomization;
  engine::Ref<ui::widgets::ElementVariantsUI> bodyVariantsUI, faceVariantsUI, eyesVariantsUI,
      hairVariantsUI, topVariantsUI, bottomVariantsUI, shoesVariantsUI, accessoriesVariantsUI,
      hatsVariantsUI, glassesVariantsUI;
};
BOOST_DESCRIBE_STRUCT(WardrobeUI, (),
                      (characterCustomization, bodyVariantsUI, faceVariantsUI, eyesVariantsUI,
                       hairVariantsUI, topVariantsUI, bottomVariantsUI, shoesVariantsUI,
                       accessoriesVariantsUI, hatsVariantsUI, glassesVariantsUI))

}  // namespace zevrin::avatar::wardrobe
