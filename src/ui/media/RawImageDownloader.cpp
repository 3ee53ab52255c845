/*
 * A request enters at StartDownloading, which answers it from the kept pictures or passes it to
 * Download. There a coroutine fetches the picture while its Loading holds one of two places, and
 * hands the result to Complete. Complete keeps what came, but shows it and raises events only if
 * _currUri still names it. The kept list runs from the next to go to the last shown: Show moves a
 * picture to the end, and MakeRoom drops from the front.
 */
#include "ui/media/RawImageDownloader.h"

#include <algorithm>
#include <numeric>

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/web/Address.h"

namespace zevrin::ui::media {

using namespace engine;

/// While one lives, a picture is on its way. Then the next has its turn.
struct RawImageDownloader::Loading {
  explicit Loading(RawImageDownloader& downloader) : of(&downloader) {
    downloader.loading_.push_back(givenUp);
  }
  ~Loading() {
    if (!of) return;
    // The place must be free before Download counts the places, or the waiting request would only
    // be put off again. Only the newest request waits, as _currUri holds just one.
    std::erase(of->loading_, givenUp);
    if (std::exchange(of->isWaiting_, false)) of->Download(of->_currUri);
  }
  Loading(const Loading&) = delete;
  Loading& operator=(const Loading&) = delete;

  Ref<RawImageDownloader> of;
  std::shared_ptr<CancelSource> givenUp = std::make_shared<CancelSource>();
};

void RawImageDownloader::WhenEnabled() {
  if (!downloadedTexture && !defaultURL.empty()) StartDownloading(defaultURL);
}

void RawImageDownloader::StartDownloading(const std::string& url) {
  if (!Owner().IsActiveInHierarchy()) return;
  _currUri = url;
  // The new request replaces one that waits; otherwise a cached hit would still be followed by a
  // download when a place falls free.
  isWaiting_ = false;
  onStartDownloading.Raise();
  if (Texture* cached = Cached(url)) {
    Show(url);
    // The pointer outlasts Show, which moves this picture to the end, where MakeRoom spares it.
    onDownloaded.Raise(cached);
  } else if (url.empty()) {
    onError.Raise("url not set");
    if (auto* own = Owner().Get<RawImage>()) own->texture = nullptr;
  } else {
    Download(url);
  }
}

void RawImageDownloader::ClearDict() {
  LogInfo("Clearing Dict");
  downloadedTextures.clear();
}

void RawImageDownloader::Download(const std::string& url) {
  constexpr std::size_t kMostAtOnce = 2;
  if (loading_.size() >= kMostAtOnce) {
    isWaiting_ = true;
    // The copy keeps the source alive through Cancel, even if its Loading ends meanwhile and
    // erases it from the list.
    return std::shared_ptr(loading_.front())->Cancel();
  }
  LogInfo("[RawImageDownloader] Start downloading " + std::string(WithoutQuery(url)));
  // Captures would die with the lambda object, so the coroutine gets what it needs as parameters,
  // which live in its frame.
  [](Ref<RawImageDownloader> self, std::string url) -> Task<> {
    const Loading loading(*self);
    const auto download = DownloadTexture(url, loading.givenUp->Token());
    co_await download;
    const Hold memory(self.Get());
    // The component may have gone during the wait.
    if (self) self->Complete(url, *download.Result());
  }(this, url)
                                                           .Forget();
}

void RawImageDownloader::Complete(const std::string& url, DownloadedTexture& result) {
  const bool isPicture = result.texture.Get() != nullptr;
  if (isPicture) {
    // If the same address was loaded twice, the first texture stays and the second is released
    // with its result.
    if (!Cached(url)) {
      const auto first = downloadedTextures.begin();  // nobody has looked at it yet
      downloadedTextures.insert(first, {url, std::move(result.texture)});
    }
    downloadedTexture = Cached(url);
  }
  if (url != _currUri) return MakeRoom();
  // Before the event, whose listeners fit the raw image to its new picture.
  Show(url);
  if (isPicture) {
    onDownloaded.Raise(downloadedTexture);
  } else {
    const std::string why = result.error.empty() ? "The answer is no picture" : result.error;
    LogWarning("There is no picture " + std::string(WithoutQuery(url)) + ": " + why, this);
    onError.Raise(why);
  }
}

Texture* RawImageDownloader::Cached(const std::string& url) const {
  const auto found = std::ranges::find(downloadedTextures, url, &Kept::url);
  return found == downloadedTextures.end() ? nullptr : found->texture.Get();
}

void RawImageDownloader::Show(const std::string& url) {
  const auto shown = std::ranges::find(downloadedTextures, url, &Kept::url);
  if (shown == downloadedTextures.end()) return;
  std::rotate(shown, shown + 1, downloadedTextures.end());
  if (rawImage) rawImage->texture = Cached(url);
  MakeRoom();
}

void RawImageDownloader::MakeRoom() {
  const auto pixels = [](std::size_t sum, const Kept& each) {
    const Texture* texture = each.texture.Get();
    return texture ? sum + std::size_t(texture->Width()) * texture->Height() : sum;
  };
  const auto isTooMuch = [&] {
    return std::accumulate(downloadedTextures.begin(), downloadedTextures.end(), std::size_t{0},
                           pixels) > kMostPixels;
  };
  // Two pictures of 4096 by 2048 just fill the limit of 16,777,216 pixels; a third drops the
  // first. The last one stays however large it is.
  while (downloadedTextures.size() > 1 && isTooMuch()) {
    downloadedTextures.erase(downloadedTextures.begin());
  }
}

}  // namespace zevrin::ui::media
