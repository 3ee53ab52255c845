#pragma once
#include <string_view>

#include "engine/scene/SharedReference.h"
#include "engine/scene/Types.h"

namespace zevrin::avatar {

/// The look of the player's avatar: a number for each part, and links to models of the outside
/// avatar service. The numbers are shared; what each looks like is up to the selectors that listen
/// to them.
///
/// Scenes call an operation for each part, here for "Hair": SelectHairNext, SelectHairPrev,
/// SelectHairVariant(n), and SelectHairVariantID(name), which chooses by the name of an object
/// below this one: its place among its siblings.
class AvatarCustomizationAPI : public engine::Component {
 public:
  // Where choices are kept between two runs.
  static constexpr std::string_view SKIN_VARIANT_NAME = "SkinVariant";
  static constexpr std::string_view BODY_VARIANT_NAME = "BodyVariant";
  static constexpr std::string_view BODYSUBTYPE_VARIANT_NAME = "BodySubtypeVariant";
  static constexpr std::string_view FACE_VARIANT_NAME = "FaceVariant";
  static constexpr std::string_view EYES_VARIANT_NAME = "EyesVariant";
  static constexpr std::string_view HAIR_VARIANT_NAME = "HairVariant";
  static constexpr std::string_view HAIR_COLOR_VARIANT_NAME = "HairColorVariant";
  static constexpr std::string_view TOP_VARIANT_NAME = "TopVariant";
  static constexpr std::string_view TOP_COLOR_VARIANT_NAME = "TopColorVariant";
  static constexpr std::string_view BOTTOM_VARIANT_NAME = "BottomVariant";
  static constexpr std::string_view BOTTOM_VARIANT_COLOR_NAME = "BottomColorVariant";
  static constexpr std::string_view SHOES_VARIANT_NAME = "ShoesVariant";
  static constexpr std::string_view SHOES_COLOR_VARIANT_NAME = "ShoesColorVariant";
  static constexpr std::string_view ACCESSORIES_VARIANT_NAME = "AccessoriesVariant";
  static constexpr std::string_view HATS_VARIANT_NAME = "HatsVariant";
  static constexpr std::string_view SPECIALTYPE_VARIANT_NAME = "SpecialTypeID";

  static constexpr int kServiceBody = 2;  // of BodyVariant; 0 is a woman, 1 a man

  engine::IntReference SkinVariant, BodyVariant, BodySubtypeVariant, FaceVariant, EyesVariant,
      HairVariant, HatsVariant, HairColorVariant, TopVariant, TopColorVariant, BottomVariant,
      BottomColorVariant, ShoesVariant, ShoesColorVariant, AccessoriesVariant,
      AccessoriesColorVariant, SpecialTypeVariant;
  engine::TextReference ReadyPlayerMeLink;             // the model in use; empty: a built-in body
  engine::TextReference RPM1, RPM2, RPM3, RPM4, RPM5;  // saved ones

  bool loadOnStart = true;
  engine::Event<> OnSaved;
  engine::Event<> OnLoaded;
  /// Triggers of the avatar's animator: how it may react to a change.
  std::vector<std::string> reactionAnims{"Excited",  "Happy",    "Cheering",
                                         "Clapping", "Reacting", "Salute"};

  // What scenes call for one part. The avatar reacts to most of them.
  template <engine::IntReference AvatarCustomizationAPI::*part, bool reacts>
  void Select(int n) {
    (this->*part).Set(n);
    if (reacts) PlayReaction();
  }
  template <engine::IntReference AvatarCustomizationAPI::*part, bool reacts>
  void SelectNext() {
    Select<part, reacts>(std::min((this->*part).Get(), std::numeric_limits<int>::max() - 1) + 1);
  }
  template <engine::IntReference AvatarCustomizationAPI::*part, bool reacts>
  void SelectPrev() {
    Select<part, reacts>(std::max((this->*part).Get(), std::numeric_limits<int>::min() + 1) - 1);
  }
  template <engine::IntReference AvatarCustomizationAPI::*part, bool reacts>
  void SelectID(const std::string& name) {
    if (const int n = FindChildN(name); n >= 0) Select<part, reacts>(n);
  }

  /// Of the body and its subtype, which alone are kept on this machine.
  void SetAllVariants(int value);
  void LoadPlayerPrefs();
  void SavePlayerPrefs();
  int GetSavedPlayerPref(const std::string& key) const;

  /// At most once in ten seconds.
  void PlayReaction();
  /// One of `reactionAnims`; empty if there is none.
  std::string GetRandomAnimName() const;
  /// Tells an embedding page which body it is.
  void SendCharacterSetInfo();

  /// The place among its siblings of the first object of that name, this one's own included; or -1.
  int FindChildN(const std::string& name) const;

 protected:
  void WhenStarted() override;

 private:
  double lastReactionTime_ = 0;
};
BOOST_DESCRIBE_STRUCT(AvatarCustomizationAPI, (),
                      (SkinVariant, BodyVariant, BodySubtypeVariant, FaceVariant, EyesVariant,
                       HairVariant, HatsVariant, HairColorVariant, TopVariant, TopColorVariant,
                       BottomVariant, BottomColorVariant, ShoesVariant, ShoesColorVariant,
                       AccessoriesVariant, AccessoriesColorVariant, SpecialTypeVariant,
                       ReadyPlayerMeLink, RPM1, RPM2, RPM3, RPM4, RPM5, loadOnStart, OnSaved,
                       OnLoaded, reactionAnims, SetAllVariants, LoadPlayerPrefs, SavePlayerPrefs,
                       GetSavedPlayerPref, PlayReaction, GetRandomAnimName, SendCharacterSetInfo))

/// Enters the component and its operations for each part into the registry.
void RegisterAvatarCustomization();

}  // namespace zevrin::avatar
