#pragma once
#include <boost/describe/class.hpp>
#include <string>
#include <vector>

#include "engine/ui/Image.h"
#include "ui/media/TextureDownload.h"

namespace zevrin::ui::media {

/// Fetches pictures into a raw image, and keeps the last few for when they are asked for again.
class RawImageDownloader : public engine::Component {
 public:
  engine::Ref<engine::RawImage> rawImage;
  std::string defaultURL;  // fetched when it is enabled and has no picture yet
  engine::Event<> onStartDownloading;
  // Of the picture that was asked for last. One before it that takes longer is only kept.
  engine::Event<engine::Ref<engine::Texture>> onDownloaded;
  engine::Event<std::string> onError;
  engine::Ref<engine::Texture> downloadedTexture;  // the last one

  /// Does nothing on an inactive object. What has been started goes on to its end, unless two
  /// others have been asked for since: who turns pages wildly, for all, costs them no more.
  void StartDownloading(const std::string& url);
  /// Above this, the ones that were shown longest ago go.
  static constexpr std::size_t kMostPixels = 16 << 20;

  /// Releases all its pictures, also the one that is shown.
  void ClearDict();

 protected:
  void WhenEnabled() override;
  void WhenDestroyed() override { downloadedTextures.clear(); }

 private:
  struct Loading;
  void Download(const std::string& url);
  void Complete(const std::string& url, DownloadedTexture& result);
  engine::Texture* Cached(const std::string& url) const;
  void Show(const std::string& url);
  void MakeRoom();

  struct Kept {
    std::string url;
    OwnedTexture texture;
  };
  std::string _currUri;
  bool isWaiting_ = false;  // that one, for its turn
  std::vector<std::shared_ptr<engine::CancelSource>> loading_;
  std::vector<Kept> downloadedTextures;  // that of the last look at the end
};
BOOST_DESCRIBE_STRUCT(RawImageDownloader, (),
                      (rawImage, defaultURL, onStartDownloading, onDownloaded, onError,
                       downloadedTexture, StartDownloading, ClearDict))

}  // namespace zevrin::ui::media
