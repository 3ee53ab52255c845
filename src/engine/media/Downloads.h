#pragma once
#include <memory>
#include <string>

#include "engine/media/AudioClip.h"
#include "engine/media/Film.h"
#include "engine/media/Texture.h"
#include "engine/web/WebRequest.h"

namespace engine {

/// What a request brings, which has been sent. It is read off the main thread. None when the
/// request fails, which it tells itself, or when its answer is something else, with a warning.
/// Whoever asks releases the asset. If that is a space, the task is cancelled when it is left.
///
///   WebRequest request("GET", address);
///   request.Send();
///   const auto picture = ReadTexture(request);
///   if (const Ref<Texture> texture = co_await picture) Show(texture);
Task<Ref<Texture>> ReadTexture(WebRequest request);
Task<Ref<AudioClip>> ReadAudioClip(WebRequest request);

/// Fetches a film and opens it. The task fails with what went wrong.
Task<std::shared_ptr<Film>> DownloadFilm(std::string address, CancelToken token = {});

}  // namespace engine
