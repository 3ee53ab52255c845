/*
 * Makes the media components known to the engine's type registry, so it has to run before anything
 * looks them up there.
 */
#include "world/media/MediaTypes.h"

#include "engine/scene/ForSpaces.h"
#include "world/media/ConfiguredScreens.h"
#include "world/media/Cues.h"
#include "world/media/MusicShelf.h"
#include "world/media/PlaysForAll.h"
#include "world/media/Screens.h"
#include "world/media/Viewers.h"

namespace zevrin::world::media {

using namespace engine;

void RegisterMediaTypes() {
  // Lives until the function returns and so spans every registration below.
  const engine::ForSpaces all;
  Types::Add<AlbumsLoader>();
  Types::Add<MusicAlbum>();
  Types::Add<MusicAlbumsShelf>();
  Types::Add<MusicAlbumsShelfStopButton>();
  Types::Add<MusicAlbumsShelfExitButton>();

  Types::Add<GetVideoUrl>();
  Types::Add<GetLang>();
  Types::Add<CompareLang>();
  // Pairs the field with its setter, so that a value given by name goes through SetIndexSynch()
  // instead of straight into the field.
  Types::Add<VideoStreamController>()
      .Property<&VideoStreamController::indexSynch, &VideoStreamController::SetIndexSynch>(
          "indexSynch");
  Types::Add<ScreenVideoStream>()
      .Property<&ScreenVideoStream::Volume, &ScreenVideoStream::SetVolume>("Volume");
  Types::Add<PictureUpload>();
  Types::Add<NFTstand>();

  Types::Add<LoadMusic>();
  Types::Add<SoundManager>();
  // Added by hand, because the class's description leaves this field out and the registered name
  // is spelled differently.
  Types::Add<VideoTimecodeEvents>().Field<&VideoTimecodeEvents::videoPlayer>("VideoPlayer");
  Types::Add<SmUnTimer>();
  Types::Add<PlaysForAll>();

  Types::Add<StartScreen>();
  Types::Add<EnableNextItem>();
  Types::Add<RotateObjectController>();
  Types::Add<RPMLinkValidator>();
  Types::Add<ButtonTextInteractable>();
  Types::Add<ImageSetMaterial>();
  Types::Add<SpaleSpaceNameHolder>();
  Types::Add<RotateMoveCamera2>();
}

}  // namespace zevrin::world::media
