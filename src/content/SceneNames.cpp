/*
 * Translates between the names that people and spaces use for scenes and the assets and catalogs
 * behind them. Find goes from a name to an asset, CatalogOfSpace from "space/scene" to a catalog
 * path, and the last three methods from a scene back to a name that leads to it. They read the
 * known catalogs, the map of LoadAllCatalogs and the cached list of spaces, and change none of
 * them.
 */
#include "content/SceneNames.h"

#include <algorithm>

#include "content/AddressableCatalogLoader.h"
#include "content/LoadAllCatalogs.h"
#include "content/PersonsWay.h"
#include "engine/text/Texts.h"
#include "ui/AppConstants.h"

namespace zevrin::content {

using engine::Content, engine::ContentKind;

UnknownScene::UnknownScene(const std::string& scene)
    : NoSuchPlace("Scene '" + scene +
                  "' not found in Addressable catalogs. Please check the scene name or "
                  "ensure it is included in the Addressables settings.") {}

/// To the components of a space a name means one of its own, if there is such; to all others that
/// of the catalog which the list of spaces names for it. Only then does any other count. Of the
/// program's own scenes a space gets the city map.
std::string SceneNames::Find(const std::string& scene, bool isAskedBySpace,
                             const std::string& listed) {
  const std::string address = AddressableCatalogLoader::AddressOf(listed);
  std::string found;
  // Ranks must be below this to count. With 4 a catalog of rank 3, neither own nor listed, will
  // do; with 3 it won't, so a listed name never ends up in an unrelated catalog.
  int best = listed.empty() ? 4 : 3;
  for (const auto& catalog : Content::Catalogs()) {
    const auto scenes = catalog->Find(scene, ContentKind::Scene);
    if (scenes.empty()) continue;
    const bool isOfProgram = catalog->address.empty();
    const bool isMap = scenes.front().key == ui::AppConstants::ZevMapSceneName;
    if (isOfProgram && isAskedBySpace && !isMap) continue;
    const bool isOwn =
        catalog->folder == PersonsWay::LastSpace() && (isAskedBySpace || listed.empty());
    const int rank = isOfProgram ? 0 : isOwn ? 1 : catalog->address == address ? 2 : 3;
    // Of two catalogs with the same rank the first stays.
    if (rank >= best) continue;
    best = rank;
    found = scenes.front().asset;
  }
  return found;
}

std::string SceneNames::CatalogOfSpace(const std::string& scene) {
  const auto& catalogs = LoadAllCatalogs::sceneCatalogs;
  const auto cut = scene.find('/');
  // A name that is listed with its slash is a scene by itself, not one within a space.
  if (cut == scene.npos || catalogs.find(scene) != catalogs.end()) return "";
  auto space = catalogs.find(scene.substr(0, cut));
  // "Hall/attic" looks for "Hall" first and for "hall" only if that isn't listed.
  if (space == catalogs.end()) space = catalogs.find(engine::ToLower(scene.substr(0, cut)));
  return space == catalogs.end() ? "" : space->second;
}

std::vector<std::string> SceneNames::Offered() {
  std::vector<std::string> names;
  const auto& list = GetSpaceAlias::cachedResponse;
  for (const auto& space : list ? list->data : std::vector<SpaceAliaseData>()) {
    if (!space.engine_name.empty() && !space.IsHidden()) names.push_back(space.engine_name);
  }
  return names;
}

std::string SceneNames::Listed(const std::string& sceneAsset) {
  const std::string scene = sceneAsset.substr(sceneAsset.rfind('/') + 1);
  for (const auto& catalog : Content::Catalogs()) {
    if (catalog->Find(sceneAsset, ContentKind::Scene).empty()) continue;
    // Empty too if the catalog has the scene but isn't in the list.
    return catalog->address.empty() ? scene : LoadAllCatalogs::ListedName(scene, catalog->address);
  }
  return "";
}

std::string SceneNames::ToComeBackTo(const std::string& scene) {
  const std::string address = LoadAllCatalogs::AddressOfSpace();
  const auto hasIt = [&](const auto& catalog) {
    return catalog->address == address && !catalog->Find(scene, ContentKind::Scene).empty();
  };
  const bool isIts = std::ranges::any_of(Content::Catalogs(), hasIt);
  const std::string listed = LoadAllCatalogs::ListedName(scene, address);
  // The bare name will do if the space isn't listed, or if the scene is its own and the list
  // doesn't give that name to another space. Otherwise "attic" becomes "hall/attic" if "hall" has
  // it, and just "hall" if not.
  if (listed.empty() || (isIts && !LoadAllCatalogs::IsOfAnother(scene))) return scene;
  return isIts ? listed + '/' + scene : listed;  // another space can be called like the scene
}

std::string SceneNames::FromElsewhere(const std::string& scene) {
  const std::string space = LoadAllCatalogs::ListedName(scene, LoadAllCatalogs::AddressOfSpace());
  const std::string back = ToComeBackTo(scene);
  // From outside, a bare "attic" needs its space in front: "hall/attic". The space's own name,
  // "hall", stays as it is.
  return back == scene && !space.empty() && space != scene ? space + '/' + scene : back;
}

}  // namespace zevrin::content
