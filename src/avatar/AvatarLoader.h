#pragma once
#include <map>
#include <string>

#include "avatar/CharacterCustomization.h"

namespace zevrin::avatar {

/// What somebody wears: which variant of each part, {"Hair": 2, "Top": 1}. Parts that aren't named
/// are the first variant.
using Look = std::map<std::string, int>;

/// Dresses an avatar as the look behind a link says. Links come from other people: one that leads
/// nowhere, or to something else, gives the standard look.
class AvatarLoader : public engine::Component {
 public:
  std::string avatarUrl;  // replicated; empty: the standard look
  std::vector<CharacterCustomizationModule> parts;

  void Load();
  /// A new link has arrived.
  void OnAvatarUrlSynced(const std::string&, const std::string&) { Load(); }

 private:
  engine::Routine Fetch(std::string url);
  void Show(const Look& look);

  engine::RunningRoutine loading_;
};
BOOST_DESCRIBE_STRUCT(AvatarLoader, (), (avatarUrl, parts, Load))

}  // namespace zevrin::avatar
