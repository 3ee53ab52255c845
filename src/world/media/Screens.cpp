/*
 * Runs the films and pictures that hang in a scene. A VideoStreamController has one screen at a
 * time: the loop point of its film raises the index, which removes the old screen and, after a
 * wait, spawns the next. An NFTstand keeps a single player instead and takes it through prepare,
 * rise, loop and stop, with isPlaying deciding whether the player's events still count.
 * PictureUpload fetches a list and hands its addresses to its frames.
 */
#include "world/media/Screens.h"

namespace zevrin::world::media {

using namespace engine;

namespace {

void OnAllStreams(void (VideoPlayer::*operation)()) {
  for (const Scene& scene : Scenes::All()) {
    for (const SceneObject* root : scene.Roots()) {
      for (const auto* stream : root->GetAllDownwards<ScreenVideoStream>()) {
        if (auto* player = stream->Owner().Get<VideoPlayer>()) (player->*operation)();
      }
    }
  }
}

}  // namespace

VideoPlayer& PlayOnNewScreen(const SceneObject& screenTemplate, Transform& place,
                             const std::string& url, float volume) {
  SceneObject& screen = Copy(screenTemplate, place.Position(), place.Rotation(), &place);
  VideoPlayer& player = screen.Need<VideoPlayer>();
  player.volume = volume;
  player.SetUrl(url);
  // Screen templates are sized with the number of their aspect in mind.
  Vector3 scale = screen.GetTransform().LocalScale();
  scale.x *= static_cast<float>(player.aspect);
  screen.GetTransform().SetLocalScale(scale);
  player.Play();
  return player;
}

/// It may have been switched off between two screens.
void VideoStreamController::WhenEnabled() {
  if (isReplacing_) BeginReplacing();
}

void VideoStreamController::WhenStarted() {
  hasStarted_ = true;
  SpawnPresent();
}

void VideoStreamController::SetIndexSynch(int value) {
  // Before the start only the index is stored, and WhenStarted then spawns the screen for it.
  // Setting the present value again changes nothing.
  if (std::exchange(index, value) == value || !hasStarted_) return;
  // Stays set until SpawnPresent, so a controller that is disabled now, or before the wait is
  // over, makes the change once it is enabled again.
  isReplacing_ = true;
  if (IsActiveAndEnabled()) BeginReplacing();
}

void VideoStreamController::BeginReplacing() {
  StopRoutines();  // a change that is under way would bring a second screen
  StartRoutine(ReplaceScreen());
}

void VideoStreamController::AddIndex() {
  // SpawnPresent turns an index past the list into 0: with three films, 2 becomes 3 here and 0
  // there. Only the largest int is wrapped here, as adding to it would overflow.
  SetIndexSynch(index < std::numeric_limits<int>::max() ? index + 1 : 0);
}

Routine VideoStreamController::ReplaceScreen() {
  if (videoPlayer) {
    videoPlayer->SetUrl("");
    Destroy(&videoPlayer->Owner(), 1);
  }
  // Slightly longer than the second after which the old screen is destroyed, so that it is gone
  // before the new one comes.
  co_await Delay(1.1);
  SpawnPresent();
}

void VideoStreamController::SpawnPresent() {
  isReplacing_ = false;
  if (index < 0 || index >= std::ssize(urls)) index = 0;
  if (!urls.empty()) SpawnScreen(urls[index]);
}

void VideoStreamController::SpawnScreen(const std::string& url) {
  videoPlayer = &PlayOnNewScreen(*screenTemplate, GetTransform(), url, streamVolume->Get());
  videoPlayer->OnLoopPoint.Add(this, &VideoStreamController::AddIndex);
}

void ScreenVideoStream::SetVolume(float value) {
  volume = value;
  // The unscaled value stays in volume: with a modificator of 0.5, a value of 0.8 plays at 0.4
  // while Volume() still says 0.8.
  if (videoPlayer) videoPlayer->volume = modificator * value;
}

Routine PictureUpload::Load(std::string address) {
  const WebRequest request = Fetch(address);
  const auto end = request.Completion();
  co_await end;
  const auto list = ReadList(request);
  if (!list) co_return;
  const auto data = FromJson<Data>(*list);
  std::vector urls{data.paint0, data.paint1, data.paint2, data.paint3};
  // Keeps painting[i] within its list: with two paintings the last two addresses are dropped.
  urls.resize(painting.size());
  for (std::size_t i = 0; i < urls.size(); ++i) {
    if (HasAddress(*this, "uri", urls[i])) StartRoutine(frames_[i].Load(painting[i], urls[i]));
  }
}

void NFTstand::WhenCreated() {
  startVideoPosition_ = video->GetTransform().LocalPosition();
  videoPlayer_ = video->Get<VideoPlayer>();
  videoPlayer_->OnPrepared.Add(this, &NFTstand::Rise);
  videoPlayer_->OnLoopPoint.Add(this, &NFTstand::StartOver);
}

void NFTstand::UploadDataFromURL(const std::string& url) {
  if (HasAddress(*this, "uri", url)) StartRoutine(frame_.Load(image, url));
}

void NFTstand::PlayVideo() {
  if (StreamingVideoQuad && StreamingVideoQuad->IsActive()) return;
  if (isPlaying) return StopVideo();
  StopVideosOnAllNFTStands();
  videoPlayer_->SetUrl(urlVideo);
  isPlaying = true;
  videoPlayer_->Prepare();
}

void NFTstand::Rise() {
  // The stand may have been stopped while its film was being prepared; it then stays down and
  // silent.
  if (!isPlaying) return;
  video->GetTransform().SetLocalPosition(startVideoPosition_ + Vector3::up * 0.06f);
  videoPlayer_->Play();
}

void NFTstand::StartOver() {
  if (!isPlaying) return;
  StopVideo();
  // StopVideo has cleared the flag. Without setting it again, the next PlayVideo would start the
  // film over instead of stopping it, and the next loop point would be ignored.
  isPlaying = true;
  videoPlayer_->Play();
}

void NFTstand::StopVideo() {
  if (!videoPlayer_) return;  // it has never been active
  video->GetTransform().SetLocalPosition(startVideoPosition_);
  videoPlayer_->Stop();
  isPlaying = false;
}

void NFTstand::StopVideosOnAllNFTStands() {
  for (const auto& stand : NFTstands) {
    if (stand) stand->StopVideo();
  }
}

void NFTstand::StopAllVideoStreams() {
  OnAllStreams(&VideoPlayer::Pause);
}

void NFTstand::PlayAllVideoStreams() {
  OnAllStreams(&VideoPlayer::Play);
}

}  // namespace zevrin::world::media
