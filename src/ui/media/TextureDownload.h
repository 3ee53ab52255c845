#pragma once
#include <memory>
#include <string>

#include "engine/loop/Task.h"
#include "engine/media/Texture.h"
#include "ui/media/OwnedAsset.h"

namespace zevrin::ui::media {

using OwnedTexture = OwnedAsset<engine::Texture>;

/// How the download of a picture has ended. With neither texture nor error the answer was no
/// picture.
struct DownloadedTexture {
  OwnedTexture texture;
  std::string error;  // of the request
};

/// The texture lasts for as long as somebody keeps the task or its result. Once the picture has
/// come whole, its reading goes on to its end.
using TextureDownload = engine::Task<std::shared_ptr<DownloadedTexture>>;
TextureDownload DownloadTexture(std::string url, engine::CancelToken token = {});

}  // namespace zevrin::ui::media
