#pragma once
#include "engine/media/AudioSource.h"
#include "engine/scene/SharedVariable.h"
#include "engine/ui/Image.h"
#include "engine/ui/PointerEvent.h"
#include "engine/view/Renderer.h"
#include "ui/media/LoadAudio.h"
#include "ui/media/TextureDownload.h"
#include "world/PlayerTrigger.h"

namespace zevrin::world::media {

class MusicAlbumsShelfStopButton : public engine::Component, public engine::ClickHandler {
 public:
  engine::Event<> OnStopMusic;

  void OnPointerClick(const engine::PointerEvent&) override { OnStopMusic.Raise(); }
};
BOOST_DESCRIBE_STRUCT(MusicAlbumsShelfStopButton, (), (OnStopMusic))

class MusicAlbumsShelfExitButton : public engine::Component, public engine::ClickHandler {
 public:
  engine::Event<> OnPlayerExit;

  void OnPointerClick(const engine::PointerEvent&) override { OnPlayerExit.Raise(); }
};
BOOST_DESCRIBE_STRUCT(MusicAlbumsShelfExitButton, (), (OnPlayerExit))

/// A slot of a music shelf. A tap fetches its album and plays it in place of any other; the video
/// streams of the scene are silent meanwhile.
class MusicAlbum : public engine::Component, public engine::ClickHandler {
 public:
  using Albums = std::vector<engine::Ref<MusicAlbum>>;
  using StopButtons = std::vector<engine::Ref<MusicAlbumsShelfStopButton>>;

  engine::Ref<engine::SceneObject> cover;
  engine::Ref<engine::SceneObject> frame;  // seen while it is chosen
  engine::Ref<engine::Image> loader;       // how far the download has come
  engine::Ref<engine::SceneObject> audioSourceTemplate;
  engine::Ref<engine::AudioClip> audioClip;  // kept from the first download
  std::string urlAudioClip;
  Albums musicAlbums;  // all of the shelf, and all its stop buttons
  engine::Ref<engine::AudioSource> audioSource;
  StopButtons allStopBtn;
  bool isActive = true;  // it takes taps
  float MusicVolume = 1;
  engine::Ref<engine::SharedFloat> streamVolume;
  float LastStreamVolume = 0;  // to go back to

  void OnPointerClick(const engine::PointerEvent&) override;

  void SetMusicVolume(float volume);
  void SetCoverImage(engine::Ref<engine::Texture> texture);
  void SetStopBtn(StopButtons buttons) { allStopBtn = std::move(buttons); }
  void SetAudioSource(engine::Ref<engine::AudioSource> source) { audioSource = source; }
  void SetMusicAlbums(Albums albums) { musicAlbums = std::move(albums); }
  /// The clip of another address is forgotten.
  void SetURLAudioClip(const std::string& url);
  void SetAudioClip(engine::Ref<engine::AudioClip> clip) { audioClip = clip; }

  void MakeActiveTrue() { isActive = true; }
  void MakeActiveFalse() { isActive = false; }
  void SpawnAudioSource();
  void DeleteAudioSource();
  void EnableFrame();
  void DisableFrame();
  /// Only hides its progress.
  void StopAllDownload() { loader->Owner().SetActive(false); }

  void MakeActiveTrueAllAudioSource() { OnAll(&MusicAlbum::MakeActiveTrue); }
  void MakeActiveFalseAllAudioSource() { OnAll(&MusicAlbum::MakeActiveFalse); }
  void DeleteAllAudioSource() { OnAll(&MusicAlbum::DeleteAudioSource); }
  void DisableAllAlbumsFrames() { OnAll(&MusicAlbum::DisableFrame); }
  void StopAllDownloadOnAllAlbums() { OnAll(&MusicAlbum::StopAllDownload); }

 protected:
  void WhenCreated() override;
  void WhenDisabled() override;

 private:
  void OnAll(void (MusicAlbum::*operation)());
  void SetShelfBusy(bool isBusy);
  engine::Routine Play();
  engine::Routine Download();

  std::shared_ptr<ui::media::OwnedClip> downloaded_;
  bool keepsShelfBusy_ = false;
};
BOOST_DESCRIBE_STRUCT(MusicAlbum, (),
                      (cover, frame, loader, audioSourceTemplate, audioClip, urlAudioClip, isActive,
                       MusicVolume, streamVolume, LastStreamVolume, SetMusicVolume, SetCoverImage,
                       SetAudioSource, SetURLAudioClip, SetAudioClip, MakeActiveTrue,
                       MakeActiveFalse, SpawnAudioSource, DeleteAudioSource, EnableFrame,
                       DisableFrame, StopAllDownload, MakeActiveTrueAllAudioSource,
                       MakeActiveFalseAllAudioSource, DeleteAllAudioSource, DisableAllAlbumsFrames,
                       StopAllDownloadOnAllAlbums))

/// A section of a music shelf: fetches a list of albums and puts them into its slots, in order.
class AlbumsLoader : public engine::Component {
 public:
  struct Album {
    std::string id, title;
    std::string cover, sound;  // addresses
    BOOST_DESCRIBE_CLASS(Album, (), (id, title, cover, sound), (), ())
  };
  struct AlbumArray {
    std::vector<Album> album;
    BOOST_DESCRIBE_CLASS(AlbumArray, (), (album), (), ())
  };

  std::string url;
  MusicAlbum::Albums musicAlbums;
  engine::Ref<MusicAlbumsShelfStopButton> stopBtn;
  std::vector<engine::Ref<AlbumsLoader>> albumsLoaders;  // all of the shelf, this one too
  MusicAlbum::Albums allMusicAlbums;
  MusicAlbum::StopButtons allStopBtn;
  AlbumArray albumArray;

  /// Takes its albums from another list.
  void SetIconURL(const std::string& address) { StartRoutine(GetDataFromJson_Routine(address)); }
  void StopBtn_OnStopMusic();

 protected:
  void WhenCreated() override;
  void WhenStarted() override { SetIconURL(url); }

 private:
  engine::Routine GetDataFromJson_Routine(std::string address);
  engine::Routine DownloadCoverByURL_Routine(std::string address, std::size_t slot);

  std::map<std::size_t, std::shared_ptr<ui::media::DownloadedTexture>> covers_;  // by slot
};
BOOST_DESCRIBE_STRUCT(AlbumsLoader, (),
                      (url, musicAlbums, stopBtn, albumsLoaders, SetIconURL, StopBtn_OnStopMusic))

/// Lets a music shelf fill the view, without the player in front of it.
class MusicAlbumsShelf : public CloseUp {
 public:
  MusicAlbumsShelf() : CloseUp("Zev Character Model") {}

  engine::Ref<MusicAlbumsShelfExitButton> exitBtn;
  engine::Event<> OnExitShelf;

  // Nothing happens before the player has been in its trigger.
  void EnterShelf();
  void ExitShelf();

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(MusicAlbumsShelf, (CloseUp), (exitBtn, OnExitShelf, EnterShelf, ExitShelf))

}  // namespace zevrin::world::media
