#pragma once
#include <string>

#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "ui/media/CachedTextureDownloader.h"

namespace zevrin::app {

/// Shows which space somebody is about to enter: its name and picture. One that the program doesn't
/// have is fetched.
class SpacePreview : public engine::Component {
 public:
  engine::Ref<engine::Label> title;
  engine::Ref<engine::Image> picture;
  engine::Ref<ui::media::CachedTextureDownloader> downloader;

  void Show(const std::string& scene);

 protected:
  /// The picture fills the screen, whatever the shapes of the two are.
  void EachFrame() override;
};
BOOST_DESCRIBE_STRUCT(SpacePreview, (), (title, picture, downloader, Show))

}  // namespace zevrin::app
