#include "engine/media/VideoPlayer.h"

#include <algorithm>
#include <cmath>

#include "engine/loop/Background.h"
#include "engine/loop/Clock.h"
#include "engine/media/AudioListener.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/Downloads.h"

namespace engine {
namespace {

constexpr std::size_t kPicturesAhead = 8;
constexpr int kPicturesAtOnce = 4;
constexpr double kSoundAhead = 0.1;  // seconds that the mixer holds

Task<std::shared_ptr<Film>> OpenFilm(const std::string& url, const CancelToken& token) {
  if (url.starts_with("http://") || url.starts_with("https://")) return DownloadFilm(url, token);
  return InBackground([file = Assets::FindFile(url, "")] { return std::make_shared<Film>(file); });
}

}  // namespace

/// What another thread read of a film.
struct VideoPlayer::Batch {
  std::vector<Film::Piece> pieces;
  bool complete = false;
};

VideoPlayer::VideoPlayer() : sound_(std::make_shared<MixerStrip>()) {}
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::WhenEnabled() {
  AudioOutput::Add(sound_);
  if (playOnEnable && !url_.empty()) Play();
}

void VideoPlayer::WhenDisabled() {
  Stop();
  AudioOutput::Remove(*sound_);
}

void VideoPlayer::WhenDestroyed() {
  if (ownTexture_) Assets::Release(ownTexture_.Get());
}

void VideoPlayer::SetUrl(const std::string& url) {
  Stop();
  film_.reset();
  url_ = url;
  if (playOnEnable && !url.empty() && IsActiveAndEnabled()) Play();
}

void VideoPlayer::Prepare() {
  if (prepared_ || preparing_ || !IsActiveAndEnabled()) return;
  preparing_ = true;
  StartRoutine(Open());
}

Routine VideoPlayer::Open() {
  std::string error;
  try {
    if (!film_) {
      const auto opening = OpenFilm(url_, opening_.Token());
      film_ = co_await opening;
    } else {
      co_await NextFrame();
    }
  } catch (const std::exception& failure) {
    error = failure.what();
  }
  preparing_ = false;
  if (!error.empty()) {
    playing_ = false;
    OnError.Raise(error);
    co_return;
  }
  prepared_ = true;
  if (!texture) {
    texture = ownTexture_ = &Texture::Make("Film", film_->Width(), film_->Height());
  }
  OnSize.Raise(film_->Width(), film_->Height());
  OnPrepared.Raise();
}

void VideoPlayer::Play() {
  if (!IsActiveAndEnabled()) return;
  if (HasEnded()) SetTime(0);
  playing_ = true;
  sound_->SetPaused(false);
  Prepare();
}

void VideoPlayer::Pause() {
  playing_ = false;
  sound_->SetPaused(true);
}

void VideoPlayer::Stop() {
  StopRoutines();
  std::exchange(opening_, {}).Cancel();
  preparing_ = prepared_ = playing_ = false;
  SetTime(0);
}

void VideoPlayer::SetTime(double seconds) {
  time_ = seek_.emplace(std::isfinite(seconds) ? std::max(seconds, 0.0) : 0);
  ahead_.clear();
  complete_ = false;
  sound_->ClearStream();
}

double VideoPlayer::Length() const {
  return prepared_ ? film_->Seconds() : 0;
}

void VideoPlayer::EachFrame() {
  if (!prepared_) return;
  sound_->Set({.volume = AudioListener::Current() ? volume : 0});
  const double length = film_->Seconds();
  if (seek_ && length > 0 && time_ > length) SetTime(loop ? std::fmod(time_, length) : length);
  ReadAhead();
  // Without anything ahead the film waits for itself.
  if (playing_ && (!ahead_.empty() || complete_)) time_ += Clock::UnscaledDelta();
  ShowDue();
  if (!playing_ || !HasEnded()) return;
  playing_ = loop;
  if (loop) SetTime(0);
  OnLoopPoint.Raise();
}

bool VideoPlayer::HasEnded() const {
  return complete_ && ahead_.empty() && time_ >= film_->Seconds();
}

void VideoPlayer::ReadAhead() {
  const auto pictures = std::ranges::count_if(
      ahead_, [](const Film::Piece& piece) { return !piece.picture.pixels.empty(); });
  if (reading_ || complete_ || pictures >= static_cast<std::ptrdiff_t>(kPicturesAhead)) return;
  reading_ = true;
  const auto batch = InBackground([film = film_, seek = std::exchange(seek_, std::nullopt)] {
    if (seek) film->Seek(*seek);
    auto batch = std::make_shared<Batch>();
    for (int pictures = 0; pictures < kPicturesAtOnce;) {
      auto piece = film->Next();
      if (!piece) {
        batch->complete = true;
        break;
      }
      pictures += !piece->picture.pixels.empty();
      batch->pieces.push_back(std::move(*piece));
    }
    return batch;
  });
  batch.WhenDone([self = Ref<VideoPlayer>(this), film = film_, batch] {
    if (!self) return;
    self->reading_ = false;
    // What was read before a leap, or of an earlier film, is of no use.
    if (self->film_ == film && !self->seek_) self->Take(*batch.Result());
  });
}

void VideoPlayer::Take(Batch& batch) {
  std::ranges::move(batch.pieces, std::back_inserter(ahead_));
  complete_ = batch.complete;
}

void VideoPlayer::ShowDue() {
  std::optional<Picture> shown;
  std::erase_if(ahead_, [&](Film::Piece& piece) {
    if (!piece.picture.pixels.empty()) {
      if (piece.time > time_) return false;
      shown = std::move(piece.picture);
      return true;
    }
    if (!playing_ || piece.time > time_ + kSoundAhead) return false;
    if (piece.time > time_ - kSoundAhead) sound_->Stream(piece.sound, Film::kSoundRate, 2);
    return true;
  });
  if (!shown || !texture) return;
  texture->SetPicture(std::move(*shown));
  texture->Upload();
}

}  // namespace engine
