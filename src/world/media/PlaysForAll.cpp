/*
 * Holds looping sound and video in step with session::CommonClock. Frames compare each player's
 * position with the clock's time modulo the length, and seek when they are a tenth of a second or
 * more apart.
 */
#include "world/media/PlaysForAll.h"

#include <cmath>

#include "engine/loop/Clock.h"
#include "engine/media/AudioSource.h"
#include "engine/media/VideoPlayer.h"
#include "session/CommonClock.h"

namespace zevrin::world::media {

namespace {

/// Whether it was elsewhere.
template <class Player>
bool PutInPlace(Player& player, double length) {
  constexpr double kSlack = 0.1;  // seconds
  if (!player.IsPlaying() || length <= 0) return false;
  const std::chrono::duration<double> now = session::CommonClock::Now() - engine::DateTime();
  const double place = std::fmod(now.count(), length);
  // This is the shorter way round the loop: with a length of 7, place 0.05 and time 6.98 are 0.07
  // apart, not 6.93, so nothing jumps at the seam.
  const double off = std::remainder(place - player.Time(), length);
  if (std::abs(off) < kSlack) return false;
  player.SetTime(place);
  return true;
}

}  // namespace

void PlaysForAll::WhenStarted() {
  session::CommonClock::Sharpen().Forget();
}

/// Where that takes long it is behind for a while, and catches up by itself.
void PlaysForAll::EachFrame() {
  constexpr double kPause = 5;  // seconds
  const double now = engine::Clock::UnscaledNow();
  if (keptAt_ >= 0 && now < keptAt_ + kPause) return;
  auto* music = Owner().Get<engine::AudioSource>();
  auto* film = Owner().Get<engine::VideoPlayer>();
  // A single | evaluates both sides, so the film is corrected even in a frame that moved the
  // music.
  const bool hasMoved = (music && music->clip && PutInPlace(*music, music->clip->Length())) |
                        (film && PutInPlace(*film, film->Length()));
  if (hasMoved) keptAt_ = now;
}

}  // namespace zevrin::world::media
