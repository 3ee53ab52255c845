/*
 * Gathers the steps that the media components share for getting files and lists from the web:
 * resolving an address, sending the request, and logging when nothing usable comes back.
 * PictureFrame joins them into one routine that downloads a picture, fits the surface to it and
 * keeps it loaded.
 */
#include "world/media/Fetching.h"

#include "content/AddressablesConfig.h"
#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "engine/web/Address.h"
#include "session/ReadAnswer.h"

namespace zevrin::world::media {

using namespace engine;

std::string MediaUrl(const std::string& url) {
  return content::AddressablesConfig::AddressOf(url);
}

bool HasAddress(const Component& who, std::string_view what, const std::string& url) {
  if (url.empty()) LogError(Format("{0} {1} IsNullOrEmpty", who.Owner().name, what), &who);
  return !url.empty();
}

WebRequest Fetch(const std::string& url) {
  WebRequest request("GET", MediaUrl(url));
  request.Send();
  return request;
}

std::optional<Json> ReadList(const WebRequest& request) {
  if (request.Result() != WebResult::ConnectionError) return session::ReadAnswer<Json>(request);
  LogInfo("Error getting request");
  return std::nullopt;
}

Texture* PictureIn(const ui::media::TextureDownload& download, const std::string& url) {
  // Needs a download that has ended, since the result is dereferenced unasked.
  const auto& [texture, error] = *download.Result();
  if (!texture.Get()) {
    // The query is left out of the log.
    LogWarning(Format("There is no picture at {0}: {1}", WithoutQuery(url),
                      error.empty() ? "it can't be read" : error));
  }
  return texture.Get();
}

Routine PictureFrame::Load(Ref<SceneObject> surface, std::string url) {
  const auto download = ui::media::DownloadTexture(MediaUrl(url));
  co_await download;
  Texture* texture = PictureIn(download, url);
  if (!texture) co_return;

  const float widening =
      static_cast<float>(texture->Width()) / static_cast<float>(texture->Height());
  Vector3 scale = surface->GetTransform().LocalScale();
  // Takes out the previous picture's ratio before putting in the new one, or the widths would
  // multiply. A surface 2 wide becomes 4 for a picture of 1600 by 800, and 2 again for a square
  // one.
  scale.x = scale.x / std::exchange(widening_, widening) * widening;
  surface->GetTransform().SetLocalScale(scale);
  Ref(surface->Get<Renderer>())->OwnMaterial().textures["_MainTex"] = texture;
  // Comes last: the earlier picture is let go only when the material already shows the new one.
  picture_ = download.Result();
}

}  // namespace zevrin::world::media
