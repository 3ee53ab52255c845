/*
 * Downloads textures through one map of downloads that all components share, and tells listeners
 * when a picture is ready. StartDownloading runs Download as a routine, which joins or creates the
 * map entry, waits for it, lets Shrunk make a smaller copy and ends in Apply, where the events are
 * raised. Requests of one component may overlap, so asked_ numbers them and newest_ holds the
 * highest number answered so far. handedOut_ shares ownership of the results, so they outlast
 * their entry in the map.
 */
#include "ui/media/CachedTextureDownloader.h"

#include <bit>

#include "engine/core/Console.h"
#include "engine/core/Visit.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/view/GpuTextures.h"
#include "engine/web/Address.h"
#include "ui/media/GPUTextureScaler.h"

namespace zevrin::ui::media {

using namespace engine;

namespace {

constexpr double kSecondsBetweenChecks = 1;

// Made at first use and never deleted, so a component that is destroyed late while the program
// ends can still erase its entry.
std::map<std::string, TextureDownload>& DownloadingHandles() {
  static auto* handles = new std::map<std::string, TextureDownload>;
  return *handles;
}

template <class... T>
std::string Line(std::string_view format, const T&... values) {
  return "[CachedTextureDownloader] " + Format(format, values...);
}

}  // namespace

void CachedTextureDownloader::WhenEnabled() {
  if (!defaultURL.empty()) StartDownloading(defaultURL);
}

void CachedTextureDownloader::WhenDestroyed() {
  if (!_notNeedToBeDisposed) DownloadingHandles().erase(_url);
  handedOut_.clear();
}

void CachedTextureDownloader::StartDownloading(const std::string& url) {
  Owner().SetActive(true);
  // Still false if, for example, a parent is inactive. The address then waits in defaultURL until
  // WhenEnabled fetches it.
  if (IsActiveAndEnabled()) {
    StartRoutine(Download(url));
    return;
  }
  LogWarning(Line("can't download when inactive! DefaultUrl set {0}", WithoutQuery(url)), this);
  defaultURL = url;
}

void CachedTextureDownloader::ClearCache() {
  DownloadingHandles().clear();
  LogInfo(Line("cache cleared"));
}

void CachedTextureDownloader::CompressTextire(Ref<Texture> texture) {
  if (texture) GpuTextures::Compress(*texture);
}

int CachedTextureDownloader::NearestPowerOfTwo(int x) {
  if (x < 0) return -1;
  if (x < 2) return x + 1;
  // Keeps only the highest bit that is set: 300 gives 256, and 512 stays 512.
  return static_cast<int>(std::bit_floor(static_cast<unsigned>(x)));
}

Routine CachedTextureDownloader::Download(std::string url) {
  const int number = ++asked_;
  if (url.empty()) {
    // Counts as an answer, so earlier requests that are still loading are dropped when they
    // arrive.
    newest_ = number;
    LogError(Line("url not set"), this);
    onError.Raise("Bad url");
    co_return;
  }
  const std::string shownUrl(WithoutQuery(url));
  // Without a slash rfind gives npos, and npos + 1 wraps to 0, so the whole text is taken.
  const std::string file = shownUrl.substr(shownUrl.rfind('/') + 1);
  Visit::Changes(DownloadingHandles());
  // A copy: the entry may leave the cache meanwhile.
  TextureDownload download = DownloadingHandles()[url];
  if (download) {
    // Waits at least one frame even if the download has long been done.
    do co_await NextFrame();
    while (!download.IsDone());
    LogInfo(Line("{0} texture was loaded from cache ({1})", Owner().name, file));
  } else {
    LogInfo(Line("{0} start downloading {1}", Owner().name, file));
    // The entry is filled before the first wait, so whoever asks for the same address meanwhile
    // joins this download.
    download = DownloadingHandles()[url] = DownloadTexture(url);
    _url = url;
    while (!download.IsDone()) co_await Delay(kSecondsBetweenChecks);
  }
  const bool isGivenUp = download.Status() == TaskStatus::Cancelled;  // with a space that was left
  // If requests 1 and 2 overlap and 2 is answered first, newest_ is 2 and 1 ends here. If 1 comes
  // first, both are delivered.
  if (number < newest_ || isGivenUp) co_return;
  const Result result = download.Result();
  if (const auto shrinking = Shrunk(result)) co_await shrinking;
  // Checked again, since a later request may have been answered during the shrinking.
  if (number < newest_) co_return;
  newest_ = number;
  Apply(shownUrl, result);
}

bool CachedTextureDownloader::IsToFit(const Texture& texture) const {
  return texture.Width() == texture.Height() && !_notNeedToBeCompressed;
}

/// No task if it can stay as it is.
GPUTextureScaler::Scaling CachedTextureDownloader::Shrunk(const Result& result) {
  Texture* texture = result->texture.Get();
  if (!texture || !IsToFit(*texture)) return {};
  const int side = NearestPowerOfTwo(texture->Width());
  auto& shrunk = handedOut_[result];
  // A task from an earlier request for the same result is used again. A side of 300 is scaled to
  // 256, while one of 256 needs no task.
  if (!shrunk && side != texture->Width()) {
    shrunk = GPUTextureScaler::Scaled(*texture, side, side, FilterMode::Trilinear);
  }
  return shrunk;
}

void CachedTextureDownloader::Apply(const std::string& shownUrl, const Result& result) {
  if (!result->error.empty()) {
    LogError(Line("{0} error: {1}", shownUrl, result->error), this);
    onError.Raise(result->error);
    return;
  }
  Texture* texture = result->texture.Get();
  if (!texture) {
    LogError(Line("Texture corrupted after finished downloading {0}", shownUrl), this);
    return;
  }
  downloadedTexture = texture;
  // Also makes an entry for a picture that isn't to be fitted, and its key keeps that texture
  // alive as long as this component.
  const auto& shrunk = handedOut_[result];
  LogInfo(
      Line("Texture downloaded {0} size {1}x{2}", shownUrl, texture->Width(), texture->Height()));
  if (IsToFit(*texture)) {
    if (shrunk) {
      downloadedTexture = shrunk.Result()->Get();
      LogInfo(Line("{0} newSize {1}x{1}", Owner().name, downloadedTexture->Width()));
    }
    CompressTextire(downloadedTexture);
  }
  onDownloaded.Raise(downloadedTexture);
}

}  // namespace zevrin::ui::media
