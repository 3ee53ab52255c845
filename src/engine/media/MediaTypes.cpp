/*
 * Makes the types for sound, pictures and materials known by name, and sets up how their files are
 * read and when sound is stepped. A reader decodes the file at once and returns a function that
 * builds the asset from the result later, together with the size of that result in octets. The
 * frame step is added only once, however often registration runs.
 */
#include "engine/media/MediaTypes.h"

#include "engine/loop/Frame.h"
#include "engine/media/AudioListener.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/AudioSource.h"
#include "engine/media/Material.h"
#include "engine/media/Microphone.h"
#include "engine/media/Texture.h"
#include "engine/media/VideoPlayer.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/ReadAhead.h"
#include "engine/scene/Types.h"

namespace engine {
namespace {

void RegisterFiles() {
  for (const char* ending : {".png", ".jpg", ".jpeg"}) {
    ReadAhead::AddReader(ending, [](const std::filesystem::path& file) -> ReadAhead::Content {
      const auto picture = std::make_shared<Picture>(ReadPicture(Assets::ReadFile(file)));
      // Moves the pixels out of the shared picture, so it works only once; the size below is read
      // before that. It outlives this reader, hence the captures by value.
      const auto make = [=] { return &Texture::Make(file.stem(), std::move(*picture)); };
      return {make, picture->pixels.size() * sizeof(Color32)};
    });
  }
  for (const char* ending : {".wav", ".ogg", ".mp3"}) {
    ReadAhead::AddReader(ending, [](const std::filesystem::path& file) -> ReadAhead::Content {
      const auto sound = std::make_shared<Sound>(ReadSound(Assets::ReadFile(file)));
      const auto make = [=] { return &AudioClip::Make(file.stem(), std::move(*sound)); };
      // Samples of all channels count: a second of stereo at 48000 makes 384,000 octets.
      return {make, sound->samples.size() * sizeof(float)};
    });
  }
}

void RegisterFrameStep() {
  static bool done = false;
  // A second call would otherwise insert the step again, and output and microphones would be
  // stepped twice a frame.
  if (std::exchange(done, true)) return;
  Frame::InsertAfter("Render", "Draw", {"Sound", [] {
                                          AudioOutput::Step();
                                          Microphone::Step();
                                        }});
}

}  // namespace

void RegisterMediaTypes() {
  const ForSpaces all;
  Types::Add<AudioListener>();
  Types::Add<AudioSource>();
  Types::Add<StreamingAudioSource>()
      .Requires<AudioSource>()
      .Method<&StreamingAudioSource::PlayPcm>("PlayPcm", {"octets", "sampleRate"})
      .Method<&StreamingAudioSource::Clear>("Clear");
  Types::Add<VideoPlayer>()
      .Property<&VideoPlayer::Url, &VideoPlayer::SetUrl>("url")
      .Property<&VideoPlayer::Time, &VideoPlayer::SetTime>("time");
  Types::Add<AudioClip>();
  Types::Add<Texture>();
  Types::Add<Material>();
  RegisterFiles();
  RegisterFrameStep();
}

}  // namespace engine
