#pragma once
#include <optional>

#include "engine/media/AudioClip.h"
#include "engine/view/Renderer.h"
#include "engine/web/WebRequest.h"
#include "ui/media/TextureDownload.h"

namespace zevrin::world::media {

/// See content::AddressablesConfig::AddressOf().
std::string MediaUrl(const std::string& url);

/// Whether there is an address. If not, an error says so: "Shelf url IsNullOrEmpty".
bool HasAddress(const engine::Component& who, std::string_view what, const std::string& url);

/// A plain GET that has been sent.
engine::WebRequest Fetch(const std::string& url);

/// The answer to a request for a list, whatever its status. None, which is logged, where there was
/// no connection or the answer is no JSON.
std::optional<engine::Json> ReadList(const engine::WebRequest& request);

/// The picture that an ended download has brought; none, with a warning, if there is none.
engine::Texture* PictureIn(const ui::media::TextureDownload& download, const std::string& url);

/// A surface that shows a downloaded picture, as wide as that is beside its height.
class PictureFrame {
 public:
  /// Leaves the surface as it is when the download fails. The frame must outlive the routine.
  engine::Routine Load(engine::Ref<engine::SceneObject> surface, std::string url);

 private:
  std::shared_ptr<ui::media::DownloadedTexture> picture_;
  float widening_ = 1;  // for the picture that it shows
};

}  // namespace zevrin::world::media
