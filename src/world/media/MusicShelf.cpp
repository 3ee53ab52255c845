/*
 * Runs shelves of albums of which one plays at a time. A tap on an album mutes the streams,
 * downloads its clip if needed, silences the others and plays from a fresh audio source, while the
 * whole shelf counts as busy. AlbumsLoader joins the albums of several sections into one list,
 * which lets an album act on all others, and fills them from a downloaded list. MusicAlbumsShelf
 * handles stepping up to a shelf and leaving it, including what the camera shows.
 */
#include "world/media/MusicShelf.h"

#include "engine/core/Console.h"
#include "world/Layers.h"
#include "world/media/Fetching.h"

namespace zevrin::world::media {

using namespace engine;

void MusicAlbum::WhenCreated() {
  loader->SetFillAmount(0);
  StopAllDownload();
  frame->SetActive(false);
}

/// Its download ends with it, and the others must not wait for that.
void MusicAlbum::WhenDisabled() {
  if (!keepsShelfBusy_) return;
  StopRoutines();
  StopAllDownload();
  SetShelfBusy(false);
}

void MusicAlbum::OnAll(void (MusicAlbum::*operation)()) {
  for (const auto& album : Albums(musicAlbums)) {
    // Slots may be empty.
    if (album) (*album.*operation)();
  }
}

void MusicAlbum::OnPointerClick(const PointerEvent&) {
  if (!isActive) return;
  // The order matters: hiding the frames puts the stream volume back, and EnableFrame() then reads
  // the value before that and mutes. The other way round the streams would sound over the music.
  DisableAllAlbumsFrames();
  StopAllDownloadOnAllAlbums();
  EnableFrame();
  // Without an address the album is still framed, but nothing plays.
  if (HasAddress(*this, "url", urlAudioClip)) StartRoutine(Play());
}

Routine MusicAlbum::Play() {
  // Longer than the 1 second after which DeleteAudioSource() has the old objects destroyed, so
  // they are gone before the new source appears.
  constexpr double kUntilOthersHaveGone = 1.2;
  SetShelfBusy(true);
  // A clip from an earlier tap is used again. If the download brings none, the music that is
  // playing goes on and the shelf is merely freed.
  if (!audioClip) co_await Download();
  if (audioClip) {
    DeleteAllAudioSource();
    co_await Delay(kUntilOthersHaveGone);
    SpawnAudioSource();
    audioSource->clip = audioClip;
    audioSource->volume = MusicVolume;
    audioSource->Play();
  }
  StopAllDownload();
  SetShelfBusy(false);
}

Routine MusicAlbum::Download() {
  loader->Owner().SetActive(true);
  const WebRequest request = Fetch(urlAudioClip);
  const auto reading = ui::media::ReadOwnedClip(request);
  // Polls frame by frame instead of awaiting the reading, so that the loader can show the
  // progress.
  while (!reading.IsDone()) {
    loader->SetFillAmount(request.Progress());
    co_await NextFrame();
  }
  if (!request.Error().empty()) LogError("[MusicAlbum] " + request.Error(), this);
  // Keeps the clip alive, as audioClip only refers to it.
  downloaded_ = reading.Result();
  audioClip = downloaded_->Get();
}

void MusicAlbum::SetShelfBusy(bool isBusy) {
  // Remembers which album holds the shelf, so that only this one frees it when it is disabled.
  keepsShelfBusy_ = isBusy;
  OnAll(isBusy ? &MusicAlbum::MakeActiveFalse : &MusicAlbum::MakeActiveTrue);
  for (const auto& button : allStopBtn) {
    if (button) button->Owner().SetActive(!isBusy);
  }
}

void MusicAlbum::SetMusicVolume(float volume) {
  // Kept even without a source, for Play() to hand to the next one.
  MusicVolume = volume;
  if (audioSource) audioSource->volume = volume;
}

void MusicAlbum::SetCoverImage(Ref<Texture> texture) {
  Material& material = Ref(cover->Get<Renderer>())->OwnMaterial();
  material.textures["_MainTex"] = texture;
  material.textures["_EmissionMap"] = texture;
}

void MusicAlbum::SetURLAudioClip(const std::string& url) {
  // Drops the clip of another address so that the next tap downloads anew. A clip that was set
  // while there was no address yet stays.
  if (!urlAudioClip.empty() && url != urlAudioClip) audioClip = nullptr;
  urlAudioClip = url;
}

void MusicAlbum::SpawnAudioSource() {
  audioSource = Copy(*audioSourceTemplate, &GetTransform()).Get<AudioSource>();
}

void MusicAlbum::DeleteAudioSource() {
  if (!audioSource) return;
  // Silent at once, though the object itself goes a second later.
  audioSource->Stop();
  audioSource->clip = nullptr;
  Destroy(&audioSource->Owner(), 1);
}

void MusicAlbum::EnableFrame() {
  frame->SetActive(true);
  // Hiding the frames has just written the variable: what was in force is its previous value.
  if (const float before = streamVolume->Previous(); before != 0) {
    // A previous value of 0 means that the streams were muted already, and storing it would lose
    // the real volume. All albums get the value, because any of them may be the one that restores
    // it.
    for (const auto& album : musicAlbums) {
      if (album) album->LastStreamVolume = before;
    }
  }
  streamVolume->Set(0);
}

void MusicAlbum::DisableFrame() {
  frame->SetActive(false);
  streamVolume->Set(LastStreamVolume);
}

void AlbumsLoader::WhenCreated() {
  stopBtn->OnStopMusic.Add(this, &AlbumsLoader::StopBtn_OnStopMusic);
  // Joins the sections, so that an album in one can silence those in the others.
  for (const auto& section : albumsLoaders) {
    std::ranges::copy(section->musicAlbums, std::back_inserter(allMusicAlbums));
    section->allStopBtn.push_back(stopBtn);
  }
  for (const auto& album : allMusicAlbums) {
    album->SetMusicAlbums(allMusicAlbums);
    album->SetStopBtn(allStopBtn);
  }
}

void AlbumsLoader::StopBtn_OnStopMusic() {
  if (musicAlbums.empty()) return;
  MusicAlbum& first = *musicAlbums.front();
  first.DeleteAllAudioSource();
  // Before any tap there is no volume to go back to, and the streams would fall silent.
  const auto isChosen = [](const auto& album) { return album && album->frame->IsActive(); };
  // One album suffices to find a raised frame anywhere, since it holds the list of the others.
  if (std::ranges::any_of(first.musicAlbums, isChosen)) first.DisableAllAlbumsFrames();
  first.StopAllDownloadOnAllAlbums();
}

Routine AlbumsLoader::GetDataFromJson_Routine(std::string address) {
  const WebRequest request = Fetch(address);
  const auto end = request.Completion();
  co_await end;
  const auto list = ReadList(request);
  if (!list) co_return;
  LogInfo(request.Body());
  albumArray = FromJson<AlbumArray>(*list);
  // Stops at the shorter of the two: with five albums and three records, the last two albums keep
  // what they have.
  for (std::size_t i = 0; i < std::min(musicAlbums.size(), albumArray.album.size()); ++i) {
    // Each cover has a routine of its own, so a slow one holds up neither the others nor the sound
    // addresses.
    StartRoutine(DownloadCoverByURL_Routine(albumArray.album[i].cover, i));
    musicAlbums[i]->SetURLAudioClip(albumArray.album[i].sound);
  }
}

Routine AlbumsLoader::DownloadCoverByURL_Routine(std::string address, std::size_t slot) {
  if (!HasAddress(*this, "url", address)) co_return;
  const auto download = ui::media::DownloadTexture(MediaUrl(address));
  co_await download;
  Texture* texture = PictureIn(download, address);
  if (!texture) co_return;
  musicAlbums.at(slot)->SetCoverImage(texture);
  // Assigned after the material has changed, so that the previous cover isn't released while still
  // shown.
  covers_[slot] = download.Result();
}

void MusicAlbumsShelf::WhenStarted() {
  exitBtn->OnPlayerExit.Add(this, &MusicAlbumsShelf::ExitShelf);
  exitBtn->Owner().SetActive(false);
}

void MusicAlbumsShelf::EnterShelf() {
  if (!vCamOnPlayer) return;
  SetClose(true);
  exitBtn->Owner().SetActive(true);
  // Includes inactive parts, which would otherwise show up if switched on later.
  for (Transform* part : playerModel->GetAllDownwards<Transform>(Seen::All)) {
    part->Owner().layer = NumberOf(Layer::Player);
  }
  // Leaves out the Player layer, so the player's model doesn't stand in the picture. ExitShelf()
  // widens the mask again and can leave the parts on their layer.
  Ref(Camera::Main())->layers = MaskOf(Layer::Default) | MaskOf(Layer::UI);
}

void MusicAlbumsShelf::ExitShelf() {
  if (!vCamOnPlayer) return;
  SetClose(false);
  exitBtn->Owner().SetActive(false);
  Ref(Camera::Main())->layers = kNamedLayers;
  // Raised last, so that listeners find the shelf left and the camera restored.
  OnExitShelf.Raise();
}

}  // namespace zevrin::world::media
