#include "ui/media/MediaTypes.h"

#include "engine/scene/Types.h"
#include "ui/media/CachedTextureDownloader.h"
#include "ui/media/RawImageDownloader.h"
#include "ui/media/RawImageExtensions.h"

namespace zevrin::ui::media {

using engine::Types;

void RegisterMediaTypes() {
  Types::Add<CachedTextureDownloader>();
  Types::Add<RawImageDownloader>();
  Types::Add<RawImageExtensionsHelper>();
  Types::Add<VideoPlayerExtensionsHelper>();
}

}  // namespace zevrin::ui::media
