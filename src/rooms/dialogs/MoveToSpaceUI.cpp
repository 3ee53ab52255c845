/*
 * Turns the list of spaces from a GetSpaceAlias request into rows of clickable cells. Enabling the
 * panel subscribes to the request, draws the cached response if there is one and then sends the
 * request; a response that differs from what is drawn replaces all the rows. The panel makes rows,
 * each row makes its cells, and a cell keeps the scene name and catalog that its click hands to
 * the scene loader. Rows and cells are copies of templates, owned by the lists that ClearList and
 * DestroyLocations empty.
 */
#include "rooms/dialogs/MoveToSpaceUI.h"

#include <algorithm>

#include "content/AddressableCatalogLoader.h"
#include "engine/text/Format.h"
#include "ui/Extensions.h"

namespace zevrin::rooms::dialogs {

using content::GetSpaceAlias, content::SpaceAliaseData, content::SpaceAliaseResponse;
using engine::LogError, engine::LogInfo, engine::LogWarning;

namespace {

// Copies the whole object that holds the component and switches the copy on, so the template
// itself may stay inactive.
template <class T>
T* ActiveCopy(const T& original, engine::Transform& parent) {
  auto& copy = engine::Copy(original.Owner(), &parent);
  copy.SetActive(true);
  return copy.template Get<T>();
}

}  // namespace

void MoveToSpaceLocation::Setup(const SpaceAliaseData& space) {
  // Without a scene name there is nothing to load, so the cell returns before its button gets a
  // listener.
  if (space.engine_name.empty()) {
    return LogError("[MoveToSpaceLocation] No scene name for " + space.public_name, this);
  }
  if (space.image_url.empty()) {
    LogWarning("[MoveToSpaceLocation] No image url for " + space.engine_name + "(" +
                   space.public_name + ")",
               this);
  } else {
    _cachedTextureDownloader->DownloadOrApplyFromCache(space.image_url);
  }
  sceneName_ = space.engine_name;
  catalog_ = space.module_link;
  ui::SetSingleListener(*_button, this, &MoveToSpaceLocation::Go);
  if (space.public_name.empty()) {
    LogWarning("[MoveToSpaceLocation] No public name for " + space.engine_name, this);
  }
  _nameText->text = space.public_name.empty() ? space.engine_name : space.public_name;
  _description->text = space.description;
}

/// He sees at once where he goes, can cancel it, and the latest click counts, whichever host is
/// slow: the loader waits for the same catalog.
void MoveToSpaceLocation::Go() {
  if (!catalog_.empty()) {
    LogInfo("[MoveToSpaceLocation] Loading catalog from " + catalog_ + " for " + sceneName_);
    // Captures copies of the strings and not the cell, since ClearList may destroy the cell before
    // the catalog arrives.
    const auto tell = [from = catalog_, scene = sceneName_](const auto& catalog) {
      if (!catalog) return LogError("[MoveToSpaceLocation] Failed to load catalog from " + from);
      LogInfo("[MoveToSpaceLocation] Loaded catalog from " + from + " for " + scene);
    };
    content::AddressableCatalogLoader::LoadFrom(catalog_, tell).Forget();
  }
  // Set even when empty, so that no catalog from an earlier click is left for this scene.
  _addressableSceneLoader->customCatalogPath = catalog_;
  _addressableSceneLoader->LoadSceneAsync(sceneName_);
}

void MoveToSpaceRow::CreateLocationCell(const SpaceAliaseData& space) {
  currentLocations_.emplace_back(ActiveCopy(*_locationTemplate, GetTransform()))->Setup(space);
}

void MoveToSpaceRow::DestroyLocations() {
  // The exchange empties the list first, so the count is 0 again and no reference to a destroyed
  // cell remains in it.
  for (const auto& cell : std::exchange(currentLocations_, {})) engine::Destroy(&cell->Owner());
}

void MoveToSpaceUI::WhenEnabled() {
  if (!_getSpaceAliasRequest) {
    return LogError(
        "[MoveToSpaceUI]: _getSpaceAliasRequest is null! Please assign it in the inspector.", this);
  }
  // Subscribed before Send, so that no answer can come unheard.
  _getSpaceAliasRequest->onSuccess.Add(this, &MoveToSpaceUI::OnAliaseSuccess);
  _getSpaceAliasRequest->onError.Add(this, &MoveToSpaceUI::OnAliaseError);
  if (GetSpaceAlias::cachedResponse) OnAliaseSuccess(*GetSpaceAlias::cachedResponse);
  _getSpaceAliasRequest->Send();
}

void MoveToSpaceUI::WhenDisabled() {
  if (!_getSpaceAliasRequest) return;
  _getSpaceAliasRequest->onSuccess.Remove(this, &MoveToSpaceUI::OnAliaseSuccess);
  _getSpaceAliasRequest->onError.Remove(this, &MoveToSpaceUI::OnAliaseError);
}

void MoveToSpaceUI::OnAliaseSuccess(const SpaceAliaseResponse& response) {
  // What is the same stays: somebody may be pressing it.
  const std::string list = WriteJson(engine::ToJson(response));
  if (list == shown_) return;
  ClearList();
  CreateNewRows(response);
  shown_ = list;
}

void MoveToSpaceUI::OnAliaseError(engine::WebResult result, const std::string& error) {
  LogInfo(engine::Format("[MoveToSpaceUI]: Request Error type:{0}! message:{1}", result, error));
}

void MoveToSpaceUI::OnAliaseSuccessRaw(const std::string& answer) {
  LogInfo("[MoveToSpaceUI]: Request Success! Raw data:" + answer);
}

void MoveToSpaceUI::ClearList() {
  // ClearList can also be called from the scene. Forgetting the text lets the same response draw
  // its rows again.
  shown_.clear();
  for (const auto& row : std::exchange(currentRows_, {})) {
    row->DestroyLocations();
    engine::Destroy(&row->Owner());
  }
}

void MoveToSpaceUI::CreateNewRows(const SpaceAliaseResponse& response) {
  MoveToSpaceRow* row = nullptr;
  for (const SpaceAliaseData& space : response.data) {
    if (space.IsHidden()) continue;
    // A row is begun only when a visible space needs one: with columns at 2, five visible spaces
    // give rows of 2, 2 and 1, and hidden ones take no place. Columns of 0 or less count as 1.
    if (!row || row->CurrentLocationsCount() >= std::max(columns, 1)) {
      row = ActiveCopy(*_rowTemplate, GetTransform());
      currentRows_.emplace_back(row);
    }
    row->CreateLocationCell(space);
  }
}

}  // namespace zevrin::rooms::dialogs
