/*
 * Fills the pages for planning a meetup with the spaces that the backend lists. A cached answer is
 * offered at once and a fresh one is requested; both go through Offer, which rebuilds the pages
 * only if the list has changed. The page handler's event then leads to ShowPicture, which finds
 * the address in pictures_.
 */
#include "app/MeetupSpaces.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"

namespace zevrin::app {

using content::SpaceAliaseData, content::SpaceAliaseResponse;

void MeetupSpaces::WhenEnabled() {
  pages->OnCurrentPageNumberChangedEvent.Add(this, &MeetupSpaces::ShowPicture);
  // Forgotten, so that the cached list is offered again even if it is the same as last time.
  shown_.clear();
  if (cachedResponse) Offer(*cachedResponse);
  Send();
}

void MeetupSpaces::WhenDisabled() {
  GetSpaceAlias::WhenDisabled();
  if (pages) pages->OnCurrentPageNumberChangedEvent.Remove(this, &MeetupSpaces::ShowPicture);
}

void MeetupSpaces::OnSuccessCallback(const SpaceAliaseResponse& response) {
  GetSpaceAlias::OnSuccessCallback(response);
  Offer(response);
}

void MeetupSpaces::Offer(const SpaceAliaseResponse& response) {
  // What is the same stays: he may be planning something there.
  const std::string list = engine::WriteJson(engine::ToJson(response));
  if (std::exchange(shown_, list) == list) return;
  pages->_meetupSpaces.clear();
  for (const SpaceAliaseData& space : response.data) {
    if (space.engine_name.empty() || space.IsHidden()) continue;
    const auto& name = space.public_name.empty() ? space.engine_name : space.public_name;
    pages->_meetupSpaces.push_back({name, space.engine_name, picture->DefaultImage});
    pictures_[space.engine_name] = space.image_url;
  }
  MarkPages();
  const int last = static_cast<int>(pages->_meetupSpaces.size()) - 1;
  // With 3 spaces, page 5 becomes 2. With none, last is -1, and the inner max keeps the upper
  // bound from falling below 0, which clamp doesn't allow.
  const int page = std::clamp(pages->CurrentPageNumber(), 0, std::max(last, 0));
  pages->_currentPageNumber = -1;  // what it shows may be another space now
  pages->SetCurrentPageNumber(page);
  OnOffered.Raise(last >= 0);
}

void MeetupSpaces::MarkPages() {
  constexpr std::size_t kMost = 12;  // there is no room for more
  for (const auto& old : std::exchange(pages->_indicatorsList, {})) {
    old->Owner().SetActive(false);
    engine::Destroy(&old->Owner());
  }
  const std::size_t count = pages->_meetupSpaces.size();
  // Beyond kMost there are no marks at all, rather than the first twelve.
  for (std::size_t i = 0; i < count && count <= kMost; ++i) {
    auto& copy = engine::Copy(mark->Owner(), mark->GetTransform().Parent());
    copy.SetActive(true);
    pages->_indicatorsList.emplace_back(copy.Get<engine::Image>());
  }
}

void MeetupSpaces::ShowPicture(const std::string& space) {
  // An unknown space gets an empty address here, and so the default picture.
  const std::string& address = pictures_[space];
  address.empty() ? picture->ResetImageToDefault() : picture->DownloadOrApplyFromCache(address);
}

}  // namespace zevrin::app
