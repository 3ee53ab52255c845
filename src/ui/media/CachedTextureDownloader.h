#pragma once
#include <boost/describe/class.hpp>
#include <map>
#include <string>

#include "engine/scene/Component.h"
#include "ui/media/GPUTextureScaler.h"
#include "ui/media/TextureDownload.h"

namespace zevrin::ui::media {

/// Fetches a picture and hands it to its listeners. All of them share one cache, so an address is
/// asked once, also when that fails. Square pictures are cut down to a power of two and compressed.
/// What it has handed out lasts at least as long as it does itself. Nobody hears of a picture that
/// comes after one that was asked for later.
class CachedTextureDownloader : public engine::Component {
 public:
  engine::Ref<engine::Texture> DefaultImage;
  /// Fetched whenever it is enabled. An address that is asked for while it can't run waits here.
  std::string defaultURL;
  bool _notNeedToBeCompressed = false;
  /// Otherwise the address that it last put into the cache leaves that with it.
  bool _notNeedToBeDisposed = false;
  engine::Event<engine::Ref<engine::Texture>> onDownloaded;
  engine::Event<std::string> onError;
  engine::Ref<engine::Texture> downloadedTexture;

  /// Both activate its object first.
  void DownloadOrApplyFromCache(const std::string& url) { StartDownloading(url); }
  void StartDownloading(const std::string& url);
  void ResetImageToDefault() {
    newest_ = ++asked_;
    onDownloaded.Raise(DefaultImage);
  }
  /// For all of them.
  void ClearCache();
  void CompressTextire(engine::Ref<engine::Texture> texture);

  /// The largest that is not greater, but 1 for 0, 2 for 1 and -1 for what is negative.
  static int NearestPowerOfTwo(int x);

 protected:
  void WhenEnabled() override;
  void WhenDestroyed() override;

 private:
  using Result = std::shared_ptr<DownloadedTexture>;

  engine::Routine Download(std::string url);
  bool IsToFit(const engine::Texture& texture) const;
  GPUTextureScaler::Scaling Shrunk(const Result& result);
  void Apply(const std::string& shownUrl, const Result& result);

  std::string _url;
  int asked_ = 0;
  int newest_ = 0;                                         // of those that have come
  std::map<Result, GPUTextureScaler::Scaling> handedOut_;  // with a smaller one, if it needed such
};
BOOST_DESCRIBE_STRUCT(CachedTextureDownloader, (),
                      (DefaultImage, defaultURL, _notNeedToBeCompressed, _notNeedToBeDisposed,
                       onDownloaded, onError, downloadedTexture, DownloadOrApplyFromCache,
                       StartDownloading, ResetImageToDefault, ClearCache, CompressTextire))

}  // namespace zevrin::ui::media
