/*
 * Loads the asset from its JSON file and looks up its one named scheme; the maps are made in the
 * header, from asset_, which therefore has to be declared before them.
 */
#include "player/ZevrinInputAsset.h"

namespace zevrin::player {

using engine::Assets;

ZevrinInputAsset::ZevrinInputAsset()
    : asset_(&engine::InputAsset::Make(
          Assets::ReadJson(Assets::FindFile("input/ZevrinInputAsset", ".actions.json")))) {}

ZevrinInputAsset::~ZevrinInputAsset() = default;

const engine::InputScheme& ZevrinInputAsset::ALLScheme() const {
  const auto& schemes = asset_->Schemes();
  const auto found = std::ranges::find(schemes, "ALL", &engine::InputScheme::name);
  if (found == schemes.end()) throw std::out_of_range("The input asset has no scheme ALL");
  return *found;
}

}  // namespace zevrin::player
