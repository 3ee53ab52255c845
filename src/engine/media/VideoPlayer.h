#pragma once
#include <boost/describe/class.hpp>
#include <deque>
#include <memory>
#include <string>

#include "engine/media/Film.h"
#include "engine/media/MixerStrip.h"
#include "engine/media/Texture.h"
#include "engine/scene/Component.h"

namespace engine {

/// How a film's pictures fill a screen of another shape.
enum class VideoAspect { None, FitVertically, FitHorizontally, FitInside, FitOutside, Stretch };
BOOST_DESCRIBE_ENUM(VideoAspect, None, FitVertically, FitHorizontally, FitInside, FitOutside,
                    Stretch)

/// Shows a film on a texture and lets its sound be heard, at an even pace in real time: where
/// reading it takes too long it waits, and then leaves out what it has missed. Switched off, it
/// stops.
class VideoPlayer : public Component {
 public:
  VideoPlayer();
  ~VideoPlayer() override;

  Event<> OnPrepared;
  Event<> OnLoopPoint;  // it has come to its end, whether or not it starts over
  Event<std::string> OnError;
  Event<int, int> OnSize;  // width and height of its pictures, before OnPrepared

  bool playOnEnable = true;  // also when it is given a film
  bool loop = false;
  float volume = 1;
  VideoAspect aspect = VideoAspect::FitHorizontally;  // for who shows it
  /// Where its pictures go. It makes one of its own when there is none.
  Ref<Texture> texture;

  /// Where to fetch the film, or an asset's key with its ending: "films/intro.mp4".
  const std::string& Url() const { return url_; }
  void SetUrl(const std::string& url);

  /// Makes ready to play without delay. Play() does it, too, where it is needed.
  void Prepare();
  void Play();
  void Pause();
  /// Back to the start; to be prepared anew.
  void Stop();

  bool IsPrepared() const { return prepared_; }
  bool IsPlaying() const { return playing_ && prepared_; }

  double Time() const { return time_; }  // seconds
  /// Beyond the end, a film that loops is at the place that it would have reached by then.
  void SetTime(double seconds);
  double Length() const;  // 0 until it is prepared

 protected:
  void WhenEnabled() override;
  void EachFrame() override;
  void WhenDisabled() override;
  void WhenDestroyed() override;

 private:
  struct Batch;
  struct Room;

  Routine Open();
  void Close();
  void TakeRoom();
  void MakeRoom();
  void Fail(const std::string& error);
  void Advance(double seconds);
  void ReadAhead();
  static std::shared_ptr<Batch> ReadBatch(Film& film, double due);
  void Take(Batch& batch);
  void ShowDue();
  bool HasEnded() const;

  std::string url_;
  bool preparing_ = false;
  bool prepared_ = false;
  bool playing_ = false;  // or to play once it is prepared
  double time_ = 0;
  double behind_ = 0;  // seconds that it has waited for itself and has yet to make up for

  CancelSource opening_;
  std::shared_ptr<Film> film_;
  Ref<Room> room_;
  bool reading_ = false;  // another thread has the film
  std::optional<double> seek_;
  std::deque<Film::Piece> ahead_;
  bool complete_ = false;  // nothing follows what is ahead
  std::shared_ptr<MixerStrip> sound_;
  Ref<Texture> ownTexture_;
};
BOOST_DESCRIBE_STRUCT(VideoPlayer, (),
                      (OnPrepared, OnLoopPoint, OnError, OnSize, playOnEnable, loop, volume, aspect,
                       texture, Prepare, Play, Pause, Stop))

}  // namespace engine
