/*
 * Keeps the items of a list and passes selection, deletion and marks on to them.
 */
#include "rooms/presentations/UIPrefab.h"

namespace zevrin::rooms::presentations {

void UiPrefabHandler::WhenCreated() {
  const auto items = Owner().GetAllDownwards<UIPrefab>(engine::Seen::All);
  uiPrefabs_.assign(items.begin(), items.end());
}

void UiPrefabHandler::SetPrefabActive(engine::Ref<UIPrefab> enabledController) {
  for (const auto& item : uiPrefabs_) item->SetPrefabActive(item == enabledController);
}

void UiPrefabHandler::ReturnLastActive() {
  // The sign is the record of the selection, so each item is told what it already shows.
  for (const auto& item : uiPrefabs_) item->SetPrefabActive(item->SelectedSign().IsActive());
}

void UiPrefabHandler::PreformDeletion() {
  for (const auto& item : uiPrefabs_) item->DeleteMarkedPrefabContent();
  // Unmarks also what the items have left marked.
  RefreshDeletionMarks();
}

void UiPrefabHandler::RefreshDeletionMarks() {
  for (const auto& item : uiPrefabs_) item->MarkedOnDeletion = false;
}

}  // namespace zevrin::rooms::presentations
