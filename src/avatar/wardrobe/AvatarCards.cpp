/*
 * Keeps a row of cards with saved models in step with their links. The handler compares the links
 * each frame with those it showed last, and a change from anywhere runs the same refresh as
 * enabling does. Choosing a card goes through SetLinkActive(), which waits for the end of the
 * frame, then makes the card's link the model in use and saves it.
 */
#include "avatar/wardrobe/AvatarCards.h"

#include "engine/core/Console.h"
#include "engine/scene/FindInScenes.h"

namespace zevrin::avatar::wardrobe {

using namespace engine;

void AvatarPrefab::WhenEnabled() {
  if (!_avatarCustomizationAPI) _avatarCustomizationAPI = FindInScenes<AvatarCustomizationAPI>();
  if (_renderPanel) _renderPanel->Show(RPMLink());
}

void AvatarPrefab::EachFrame() {
  if (deletionMark) deletionMark->SetActive(MarkedOnDeletion);
  if (deletionButton) deletionButton->SetActive(RPMLink() != ReadyPlayerMeAvatar());
}

void AvatarPrefab::SetRpmLink(const std::string& rpmLink) {
  _rpmLink.Set(rpmLink);
  if (_renderPanel) _renderPanel->Show(rpmLink);
}

void AvatarPrefab::SetAvatarEnabled(bool avatarEnabled) {
  _rpmChooseButton->Owner().SetActive(avatarEnabled);
}

void AvatarPrefab::SetLinkActive(bool active) {
  if (Owner().IsActiveInHierarchy()) StartRoutine(SetLinkActiveDelaed(active));
}

Routine AvatarPrefab::SetLinkActiveDelaed(bool active) {
  co_await EndOfFrame();
  // The link is read after the wait, so a change made later in the same frame still counts.
  if (active) {
    _readyPlayerMeAvatar.Set(RPMLink());
    _readyPlayerMeSaver->SaveString(RPMLink());
    if (_avatarCustomizationAPI) _avatarCustomizationAPI->SavePlayerPrefs();
  }
  SelectedSign().SetActive(active);
}

void AvatarPrefab::DeleteMarkedAvatarLink() {
  if (!MarkedOnDeletion) return LogInfo("[AvatarPrefabController] Not marked to delete", this);
  // Logged first, because the next line empties the link.
  LogInfo("[AvatarPrefabController] Deleting " + RPMLink(), this);
  SetRpmLink("");
  SetAvatarEnabled(false);
}

void AvatartPrefabsHandler::WhenCreated() {
  // Inactive cards are included: WhenEnabled() has to know them to show them.
  const auto found = Owner().GetAllDownwards<AvatarPrefab>(Seen::All);
  cards_.assign(found.begin(), found.end());
}

std::vector<std::string> AvatartPrefabsHandler::Links() const {
  std::vector<std::string> links;
  for (const auto& card : cards_) links.push_back(card->RPMLink());
  return links;
}

void AvatartPrefabsHandler::WhenEnabled() {
  // Taken on each refresh; otherwise one change would make EachFrame() refresh in every later
  // frame.
  shown_ = Links();
  for (std::size_t i = 0; i < cards_.size(); ++i) {
    AvatarPrefab& card = *cards_[i];
    card.SetAvatarEnabled(!card.RPMLink().empty());
    if (card.RPMLink().empty()) continue;
    // The card before one with a model is shown too, even if it is free itself: with a link on
    // card 1 alone, cards 0 and 1 are switched on.
    if (i > 0) cards_[i - 1]->Owner().SetActive(true);
    // Comes before SetLinkActive(), which an inactive card ignores.
    card.Owner().SetActive(true);
    if (card._renderPanel) card._renderPanel->Show(card.RPMLink());
    card.SetLinkActive(card.RPMLink() == card.ReadyPlayerMeAvatar());
  }
}

void AvatartPrefabsHandler::EachFrame() {
  if (Links() != shown_) WhenEnabled();
  if (!deletionQuestion) return;
  const auto isMarked = [](const auto& card) { return card->MarkedOnDeletion; };
  deletionQuestion->SetActive(std::ranges::any_of(cards_, isMarked));
}

void AvatartPrefabsHandler::SetPrefabActive(Ref<AvatarPrefab> enabledController) {
  for (const auto& card : cards_) card->SetLinkActive(card == enabledController);
}

void AvatartPrefabsHandler::PreformDeletion() {
  for (const auto& card : cards_) card->DeleteMarkedAvatarLink();
  RefreshDeletionMarks();
}

void AvatartPrefabsHandler::RefreshDeletionMarks() {
  for (const auto& card : cards_) card->MarkedOnDeletion = false;
}

void AvatartPrefabsHandler::ReturnLastLink() {
  for (const auto& card : cards_) card->SetLinkActive(card->SelectedSign().IsActive());
}

}  // namespace zevrin::avatar::wardrobe
