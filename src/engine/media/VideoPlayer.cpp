/*
 * Plays a film by reading it in batches on other threads and showing on each frame what is due.
 * Open() gets the film; then EachFrame() starts readings, moves the time on, shows or streams
 * pieces, and handles the end. ahead_ holds what was read but not yet used, and complete_ says
 * that nothing more follows. SetTime() clears both and leaves a leap in seek_ for the next
 * reading. reading_ lets only one batch run at a time, so that no two threads read the film at
 * once.
 */
#include "engine/media/VideoPlayer.h"

#include <algorithm>
#include <chrono>
#include <cmath>

#include "engine/core/Console.h"
#include "engine/loop/Background.h"
#include "engine/loop/Clock.h"
#include "engine/media/AudioListener.h"
#include "engine/media/AudioOutput.h"
#include "engine/media/Downloads.h"
#include "engine/web/Address.h"

namespace engine {
namespace {

constexpr int kPicturesAhead = 8;
constexpr double kMostSoundRead = 60;  // seconds; a picture may last for hours
constexpr double kSoundAhead = 0.1;    // seconds that the mixer holds
constexpr double kMostSound = 0.3;     // with more it would lag behind the pictures
constexpr std::chrono::milliseconds kLongestReading(100);

bool IsPicture(const Film::Piece& piece) {
  return !piece.picture.pixels.empty();
}

/// At least the next one; of large pictures no more than a quarter of a gigabyte.
int PicturesAhead(const Film& film) {
  constexpr std::int64_t kMostPixels = 64 << 20;
  const std::int64_t pixels = std::int64_t{film.Width()} * film.Height();
  // 64 Mi pixels at four octets are the quarter gigabyte. 1920 by 1080 would allow 32 and is held
  // to 8; 7680 by 4320 allows 2. The film's sides must not be zero, as they divide.
  return static_cast<int>(std::clamp<std::int64_t>(kMostPixels / pixels, 1, kPicturesAhead));
}

double SecondsOfSound(const Film::Piece& piece) {
  // Two channels lie in one row, so a second has twice kSoundRate values.
  return static_cast<double>(piece.sound.size()) / (2.0 * Film::kSoundRate);
}

Task<std::shared_ptr<Film>> OpenFilm(const std::string& url, const CancelToken& token) {
  if (url.starts_with("http://") || url.starts_with("https://")) return DownloadFilm(url, token);
  const auto file = Assets::FindFile(url, "");
  if (file.empty()) throw std::runtime_error("The film " + url + " can't be read");
  return InBackground([file] { return std::make_shared<Film>(file); }, IfLeft::IsGivenUp);
}

/// What an open film takes of the memory that a space may have: its pictures ahead, unless it is
/// stopped, and those that a decoder keeps. Also the smallest has a file and a decoder.
std::size_t MemoryOf(const Film* film, bool isStopped = false) {
  constexpr std::size_t kLeast = 10 << 20, kInDecoder = 12;  // octets a pixel
  // Without a film, while it is still being opened, the least is counted. At 1920 by 1080, eight
  // pictures ahead and the decoder's share come to about 87 MiB.
  if (!film) return kLeast;
  const std::size_t pixels = std::size_t(film->Width()) * film->Height();
  const std::size_t ahead = isStopped ? 0 : PicturesAhead(*film) * pixels * sizeof(Color32);
  const std::size_t unpacked = std::max<std::size_t>(pixels, film->MostPixels());
  return std::max(kLeast, ahead + unpacked * kInDecoder);
}

}  // namespace

/// Stands among the assets for the film of a player, so that it counts as they do.
struct VideoPlayer::Room : Asset {
  std::size_t octets = 0;
  Ref<VideoPlayer> player;
  std::size_t Octets() const override { return octets; }
  void MakeRoom() override {
    if (player) player->MakeRoom();
  }
};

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
  Close();
  // Only the texture made here; one that was set from outside belongs to others.
  if (ownTexture_) Assets::Release(ownTexture_.Get());
}

void VideoPlayer::SetUrl(const std::string& url) {
  // Before Close(), so that an opening under way can't bring in the film of the former address.
  Stop();
  Close();
  url_ = url;
  if (playOnEnable && !url.empty() && IsActiveAndEnabled()) Play();
}

void VideoPlayer::Close() {
  // A reading under way holds the film too, which then lives until that is done.
  film_.reset();
  if (room_) Assets::Release(room_.Get());
}

/// Throws when the space has too little left for it.
void VideoPlayer::TakeRoom() {
  if (!room_) room_ = &Assets::Make<Room>("Film");
  const std::size_t octets = MemoryOf(film_.get());
  room_->player = this;
  // The former claim must not count beside the new one while room is checked. If the check throws,
  // the claim stays at zero.
  room_->octets = 0;
  Assets::CheckRoom(octets);
  room_->octets = octets;
}

/// A film that is stopped, or has come to its end, can be opened again.
void VideoPlayer::MakeRoom() {
  // Must come first: Stop() clears prepared_, which lets the next line close the film. One that is
  // paused midway is kept.
  if (prepared_ && !playing_ && HasEnded()) Stop();
  if (!prepared_ && !preparing_) Close();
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
      // Claimed twice: the least before the film is opened, then what its real size needs. Either
      // may throw and ends in Fail().
      TakeRoom();
      const auto opening = OpenFilm(url_, opening_.Token());
      film_ = co_await opening;
      TakeRoom();
    } else {
      TakeRoom();
      // A film that is still open is prepared no sooner than the next frame.
      co_await NextFrame();
    }
    if (!texture) {
      texture = ownTexture_ = &Texture::Make("Film", film_->Width(), film_->Height());
    }
  } catch (const std::exception& failure) {
    error = failure.what();
  }
  // Cleared before any event is raised, so that a listener can call Play() or Prepare() again.
  preparing_ = false;
  if (!error.empty()) {
    Fail(error);
    co_return;
  }
  prepared_ = true;
  OnSize.Raise(film_->Width(), film_->Height());
  OnPrepared.Raise();
}

void VideoPlayer::Fail(const std::string& error) {
  prepared_ = playing_ = false;
  // Closed before OnError, so a listener that tries again begins with a new film.
  Close();
  if (!OnError.HasListeners()) LogError(std::string(WithoutQuery(url_)) + ": " + error, this);
  OnError.Raise(error);
}

void VideoPlayer::Play() {
  if (!IsActiveAndEnabled()) return;
  if (HasEnded()) SetTime(0);
  // Set before the film is open: EachFrame() does nothing until prepared_ is set, and then playing
  // begins by itself.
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
  // Cancels the present opening and leaves a fresh source, so that the next one doesn't begin
  // cancelled.
  std::exchange(opening_, {}).Cancel();
  preparing_ = prepared_ = playing_ = false;
  // Gives back the room that was claimed for an opening now broken off. An open film is kept for
  // the next Play(), with a smaller claim, as SetTime() drops the pictures ahead.
  if (!film_) Close();
  if (room_) room_->octets = MemoryOf(film_.get(), true);
  SetTime(0);
}

void VideoPlayer::SetTime(double seconds) {
  // Negative, infinite and NaN times become 0. While seek_ is set, a batch that arrives is thrown
  // away, since it was read for the former place.
  time_ = seek_.emplace(std::isfinite(seconds) ? std::max(seconds, 0.0) : 0);
  behind_ = 0;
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
  // Checked here because the length isn't known before the film is open. In a film of 10 s, a leap
  // to 23 goes to 3 when it loops, otherwise to 10.
  if (seek_ && length > 0 && time_ > length) SetTime(loop ? std::fmod(time_, length) : length);
  ReadAhead();
  if (playing_) Advance(Clock::UnscaledDelta());
  ShowDue();
  // Asked after ShowDue(), since the end isn't reached until ahead_ is empty.
  if (!playing_ || !HasEnded()) return;
  playing_ = loop;
  // Carries over what went beyond the end: at 10.02 of 10 s it goes on at 0.02, so that loops keep
  // time.
  if (loop) SetTime(length > 0 ? std::fmod(time_ - length + behind_, length) : 0);
  OnLoopPoint.Raise();
}

// The time doesn't run past the last piece that was read; what is missing waits in behind_. At 5
// s, with pieces up to 5.2 and 0.5 s to go, it moves to 5.2 and keeps 0.3. Once the film is read
// to its end, nothing holds it back.
void VideoPlayer::Advance(double seconds) {
  behind_ += seconds;
  double read = time_;
  for (const auto& piece : ahead_) read = std::max(read, piece.time);
  const double step = complete_ ? behind_ : std::min(read - time_, behind_);
  time_ += step;
  behind_ -= step;
}

bool VideoPlayer::HasEnded() const {
  // complete_ is asked first: it is false while no film is open, so film_ isn't touched then.
  return complete_ && ahead_.empty() && time_ >= film_->Seconds();
}

void VideoPlayer::ReadAhead() {
  if (reading_ || complete_) return;
  int pictures = 0;
  double sound = 0;  // seconds
  for (const Film::Piece& piece : ahead_) {
    pictures += IsPicture(piece);
    sound += SecondsOfSound(piece);
  }
  if (pictures >= PicturesAhead(*film_) || sound > kMostSoundRead) return;
  reading_ = true;
  const auto batch = InBackground(
      [film = film_, seek = std::exchange(seek_, std::nullopt), due = time_ + behind_] {
        if (seek) film->Seek(*seek);
        return ReadBatch(*film, due);
      },
      IfLeft::IsGivenUp);
  batch.WhenDone([self = Ref<VideoPlayer>(this), film = film_, batch] {
    if (!self) return;
    // Before all the other returns: if it stayed set, nothing would be read any more.
    self->reading_ = false;
    if (batch.Status() == TaskStatus::Cancelled) return;
    // What was read before a leap, or of an earlier film, is of no use.
    if (self->film_ != film) return;
    try {
      Batch& read = *batch.Result();
      if (!self->seek_) self->Take(read);
    } catch (const std::exception& failure) {
      self->Fail(failure.what());
    }
  });
}

/// Of the pictures that are late already, the last is enough.
std::shared_ptr<VideoPlayer::Batch> VideoPlayer::ReadBatch(Film& film, double due) {
  const auto end = std::chrono::steady_clock::now() + kLongestReading;
  auto batch = std::make_shared<Batch>();
  int pictures = 0;
  double sound = 0;  // seconds
  do {
    auto piece = film.Next();
    if (!piece) {
      batch->complete = true;
      break;
    }
    const bool isPicture = IsPicture(*piece), isLate = piece->time < due;
    // In this kind of loop, continue still goes through the condition, so empty pieces can't
    // outlast the time limit.
    if (!isPicture && piece->sound.empty()) continue;
    // Drops earlier pictures but leaves the sound. Late ones don't count below, so reading goes on
    // towards those still to come.
    if (isPicture && isLate) std::erase_if(batch->pieces, IsPicture);
    pictures += isPicture && !isLate;
    sound += SecondsOfSound(*piece);
    // A batch aims at half of the pictures ahead, rounded up: 4 of 8, or 1 of 1.
    batch->pieces.push_back(std::move(*piece));
  } while (pictures < (PicturesAhead(film) + 1) / 2 && sound < kMostSoundRead &&
           std::chrono::steady_clock::now() < end);
  return batch;
}

void VideoPlayer::Take(Batch& batch) {
  // May throw; the caller's catch then passes it to Fail(), and nothing of the batch has been
  // taken.
  if (MemoryOf(film_.get()) > room_->octets) TakeRoom();  // its pictures have grown
  std::ranges::move(batch.pieces, std::back_inserter(ahead_));
  complete_ = batch.complete;
}

void VideoPlayer::ShowDue() {
  std::optional<Picture> shown;
  if (sound_->StreamedSeconds() > kMostSound) sound_->ClearStream();
  // Each picture due replaces the one before, so only the last is uploaded, also while paused,
  // which makes a leap visible. When playing at 2.0 s, sound from 1.9 or earlier is dropped, up to
  // 2.1 it goes to the mixer, and later sound stays.
  std::erase_if(ahead_, [&](Film::Piece& piece) {
    if (IsPicture(piece)) {
      if (piece.time > time_) return false;
      shown = std::move(piece.picture);
      return true;
    }
    if (piece.time <= time_ - kSoundAhead) return true;  // too late, also while it is paused
    if (!playing_ || piece.time > time_ + kSoundAhead) return false;
    sound_->Stream(piece.sound, Film::kSoundRate, 2);
    return true;
  });
  if (!shown || !texture) return;
  texture->SetPicture(std::move(*shown));
  texture->Upload();
}

}  // namespace engine
