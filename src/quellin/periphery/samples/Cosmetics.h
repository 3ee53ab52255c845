#pragma once
#include <boost/describe/class.hpp>
#include <vector>

#include "engine/input/InputAction.h"
#include "engine/view/ParticleSystem.h"

namespace quellin::periphery::samples {

/// Dresses a networked character. What it wears replicates as places in the lists of items.
class CosmeticsChanger : public engine::Component {
 public:
  static constexpr int kNone = -1, kNeverSet = -2;
  using Items = std::vector<engine::Ref<engine::SceneObject>>;

  int currentSkinTone = kNeverSet, currentHat = kNeverSet, currentHairStyle = kNeverSet,
      currentFacialHair = kNeverSet, currentBackpack = kNeverSet;
  Items hats, hairstyles, facialHair, backpacks;
  std::vector<engine::Ref<engine::Texture>> skinTones;
  engine::Ref<engine::Renderer> bodyRenderer;
  engine::Ref<engine::ParticleSystem> sparks;  // at each change but the first

  void ChangeAllCosmetics(int newHat, int newHairStyle, int newFacialHair, int newBackpack,
                          int newSkinTone);
  /// Always with a hat; the rest may be none.
  void Randomise();

  // Also for what arrives from others. A number beyond its list shows nothing.
  void OnSkinToneChanged(int from, int to);
  void OnHatChanged(int from, int to) { Change(hats, currentHat, from, to); }
  void OnHairStyleChanged(int from, int to) { Change(hairstyles, currentHairStyle, from, to); }
  void OnFacialHairChanged(int from, int to) { Change(facialHair, currentFacialHair, from, to); }
  void OnBackpackChanged(int from, int to) { Change(backpacks, currentBackpack, from, to); }

 private:
  void Change(const Items& items, int& current, int from, int to);
  void Sparkle(int from);
};
BOOST_DESCRIBE_STRUCT(CosmeticsChanger, (),
                      (currentSkinTone, currentHat, currentHairStyle, currentFacialHair,
                       currentBackpack, hats, hairstyles, facialHair, backpacks, skinTones,
                       bodyRenderer, sparks, ChangeAllCosmetics, Randomise))

/// Beside the player's own CosmeticsChanger: a random look at the start and at each press.
class CosmeticsInput : public engine::Component {
 public:
  engine::Ref<engine::InputAction> randomiseCosmeticsAction;

 protected:
  void WhenEnabled() override;
  void WhenStarted() override { Randomise(); }
  void WhenDisabled() override;

 private:
  void Randomise();
};
BOOST_DESCRIBE_STRUCT(CosmeticsInput, (), (randomiseCosmeticsAction))

}  // namespace quellin::periphery::samples
