/*
 * Sends a GET request that the token can abort, reads the answer as a texture, and shares it with
 * the request's error in one result.
 */
#include "ui/media/TextureDownload.h"

#include "engine/media/Downloads.h"

namespace zevrin::ui::media {

TextureDownload DownloadTexture(std::string url, engine::CancelToken token) {
  engine::WebRequest request("GET", url);
  request.Send();
  token.WhenCancelled([request]() mutable { request.Abort(); });
  const auto reading = engine::ReadTexture(request);
  co_await reading;
  co_return std::make_shared<DownloadedTexture>(OwnedTexture(reading.Result()), request.Error());
}

}  // namespace zevrin::ui::media
