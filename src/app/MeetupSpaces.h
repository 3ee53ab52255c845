#pragma once
#include <map>
#include <string>

#include "content/GetSpaceAlias.h"
#include "rooms/meetups/MeetupCreation.h"
#include "ui/media/CachedTextureDownloader.h"

namespace zevrin::app {

/// Offers a meetup in each space of the world that people see in their list of spaces.
class MeetupSpaces : public content::GetSpaceAlias {
 public:
  engine::Ref<rooms::meetups::MeetupPagesHandler> pages;
  engine::Ref<engine::Image> mark;                          // to copy, beside itself, for each page
  engine::Ref<ui::media::CachedTextureDownloader> picture;  // gets that of the page's space
  engine::Event<bool> OnOffered;                            // whether there are any

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;
  void OnSuccessCallback(const content::SpaceAliaseResponse& response) override;

 private:
  void Offer(const content::SpaceAliaseResponse& response);
  void MarkPages();
  void ShowPicture(const std::string& space);

  std::string shown_;                            // the list as the backend has told it
  std::map<std::string, std::string> pictures_;  // their addresses, by the space's name
};
BOOST_DESCRIBE_STRUCT(MeetupSpaces, (content::GetSpaceAlias), (pages, mark, picture, OnOffered))

}  // namespace zevrin::app
