#pragma once
#include <map>
#include <string>

#include "avatar/CharacterCustomization.h"

namespace zevrin::avatar {

/// What somebody wears: which variant of each part, {"Hair": 2, "Top": 1}. Parts that aren't named
/// are the first variant.
using Look = std::map<std::string, int>;

/// Has the link to an avatar's model, and tells its template whether there is one to load. Links
/// come from other people: one that leads to a host which the world doesn't name counts as none.
class AvatarLoader : public engine::Component {
 public:
  std::string avatarUrl;  // replicated; empty: a built-in body
  engine::Event<std::string> OnModelWanted;
  engine::Event<> OnBuiltInBodyWanted;
  /// Of the built-in body: "Skin", "Hair", "HairColor", "Hat", "Top", "Trousers", "Shoes". Several
  /// may have one name.
  std::vector<CharacterCustomizationModule> parts;

  /// The link that it has already isn't loaded again.
  void SetAvatarURL(const std::string& link);
  void OnAvatarUrlSynced(const std::string&, const std::string&) { Load(); }

  /// A body and what the parts show, as one number. Who chooses a body by the number alone, of up
  /// to four, gets the right one.
  int OutfitWith(int body) const;
  /// Puts on the parts' share of that.
  void WearOutfit(int outfit);

 private:
  void Load();
  void Wear(const Look& look);
};
BOOST_DESCRIBE_STRUCT(AvatarLoader, (),
                      (avatarUrl, OnModelWanted, OnBuiltInBodyWanted, parts, SetAvatarURL,
                       WearOutfit))

}  // namespace zevrin::avatar
