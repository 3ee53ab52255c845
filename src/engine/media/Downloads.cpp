/*
 * Turns web answers into textures, sounds and films: waits for the request, reads the data in the
 * background and hands the result to the awaiting task. ReadAsset() serves both kinds of asset and
 * answers failure with null, whereas DownloadFilm() goes through a temporary file and throws.
 */
#include "engine/media/Downloads.h"

#include <filesystem>

#include "engine/core/Console.h"
#include "engine/loop/Background.h"
#include "engine/platform/ProcessFolder.h"
#include "engine/text/Hash.h"
#include "engine/web/Address.h"

namespace engine {
namespace {

constexpr std::uint64_t kLargestFilm = 2ull << 30;

/// What a space has asked for is of no use after the visit, and takes the line from others.
Task<> AbortWhenLeft(WebRequest request) {
  const Space* visit = Acting::Now().WhichSpace();
  // Outside a space there is no visit, and the task ends at once. Otherwise it looks once a frame
  // until the request is done, be it by its own abort.
  while (visit && !request.IsDone()) {
    if (visit->isLeft) request.Abort();
    co_await NextFrame();
  }
}

template <class Data, class Made, Data (*Read)(std::string_view), Made& (*Make)(std::string, Data)>
Task<Ref<Made>> ReadAsset(WebRequest request) {
  AbortWhenLeft(request).Forget();
  const auto end = request.Completion();
  co_await end;
  if (request.Result() != WebResult::Success) co_return nullptr;
  // Only the decoding runs in the background, on its own copy of the request. Make() is called
  // after this task has resumed.
  const auto reading = InBackground(
      [request] { return std::make_shared<Data>(Read(request.Body())); }, IfLeft::IsGivenUp);
  try {
    co_await reading;
  } catch (const Cancelled&) {
    // Being cancelled says nothing about the data, so it must not end as a warning and null.
    throw;
  } catch (const std::exception& error) {
    LogWarning(std::string(WithoutQuery(request.Address())) + ": " + error.what());
    co_return nullptr;
  }
  co_return &Make(std::string(WithoutQuery(request.Address())), std::move(*reading.Result()));
}

}  // namespace

Task<Ref<Texture>> ReadTexture(WebRequest request) {
  return ReadAsset<Picture, Texture, ReadPicture, Texture::Make>(std::move(request));
}

Task<Ref<AudioClip>> ReadAudioClip(WebRequest request) {
  return ReadAsset<Sound, AudioClip, ReadSound, AudioClip::Make>(std::move(request));
}

Task<std::shared_ptr<Film>> DownloadFilm(std::string address, CancelToken token) {
  // An open file outlives its name, so that nothing is left behind.
  const struct Remover {
    // Kept in the coroutine's frame, so the file goes on every way out, be it success, an
    // exception or cancellation.
    std::filesystem::path file;
    ~Remover() {
      std::error_code ignored;
      std::filesystem::remove(file, ignored);
    }
  } remover{ProcessFolder::Path() + "/film-" + NewGuidDigits()};
  WebRequest request("GET", address);
  request.SetMaximumSize(kLargestFilm);
  request.SaveTo(remover.file);
  request.Send();
  token.WhenCancelled([request]() mutable { request.Abort(); });
  const auto end = request.Completion();
  co_await end;
  if (request.Result() != WebResult::Success) throw std::runtime_error(request.Error());

  // The path is copied, so that the background work doesn't depend on this coroutine's frame.
  const auto opening = InBackground([file = remover.file] { return std::make_shared<Film>(file); },
                                    IfLeft::IsGivenUp);
  co_return co_await opening;
}

}  // namespace engine
