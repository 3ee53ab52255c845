/*
 * Shows a space by its scene name and a picture of the program's own, then takes a better name
 * and, where that picture is missing, a link to one from the cached list of spaces, if there is
 * one.
 */
#include "app/SpacePreview.h"

#include <algorithm>

#include "content/GetSpaceAlias.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::app {

void SpacePreview::Show(const std::string& scene) {
  title->text = scene;
  const std::string own = "pictures/" + scene;
  const bool isOwn = !engine::Assets::FindFile(own, ".jpg").empty();
  if (isOwn) picture->sprite = engine::Assets::Load<engine::Texture>(own);
  // Otherwise the picture of the space shown before would stay.
  picture->Owner().SetActive(isOwn);
  const auto& known = content::GetSpaceAlias::cachedResponse;
  if (!known) return;
  const auto space = std::ranges::find(known->data, scene, &content::SpaceAliaseData::engine_name);
  if (space == known->data.end()) return;
  if (!space->public_name.empty()) title->text = space->public_name;
  if (!isOwn && !space->image_url.empty()) downloader->DownloadOrApplyFromCache(space->image_url);
}

void SpacePreview::EachFrame() {
  if (!picture->IsActiveAndEnabled() || !picture->sprite) return;
  auto& place = picture->GetRect();
  const engine::Vector2 screen = place.Size() - place.SizeDelta();
  const engine::Vector2 shape{static_cast<float>(picture->sprite->Width()),
                              static_cast<float>(picture->sprite->Height())};
  // The larger ratio covers both ways: a picture of 800 x 400 for 1000 x 1000 gets 2.5, so 2000 x
  // 1000.
  place.SetSize(shape * std::max(screen.x / shape.x, screen.y / shape.y));
}

}  // namespace zevrin::app
