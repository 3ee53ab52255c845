/*
 * Starts sounds and events at given moments. LoadMusic turns a link record into volume settings
 * and a download whose clip goes to the audio source. The other two components work frame by
 * frame: one compares a film's time with a sorted list, the other counts down and writes the rest
 * on a label.
 */
#include "world/media/Cues.h"

#include "engine/core/Console.h"
#include "engine/loop/Clock.h"
#include "engine/text/Format.h"
#include "ui/utility/OutputSettings.h"
#include "world/media/Fetching.h"

namespace zevrin::world::media {

using namespace engine;

void LoadMusic::GetLink(const std::string& data) {
  constexpr std::string_view kRule = "---------------";
  LogInfo(data);
  const auto record = FromJson<session::UrlLinkResponse>(ParseJson(data));
  LogInfo(kRule);
  LogInfo(record.link);
  LogInfo(record.mod);
  LogInfo(kRule);
  const auto factor = ParseNumber<float>(record.mod);
  if (!factor) throw std::invalid_argument("\"" + record.mod + "\" is no volume");

  const Ref volume = Owner().Get<ui::utility::VolumeMod>();
  volume->SetVolume(*factor);
  volume->modificator = *factor;
  StartRoutine(DownloadAudio(record.link));
}

Routine LoadMusic::DownloadAudio(std::string url) {
  const WebRequest request = Fetch(url);
  const auto reading = ui::media::ReadOwnedClip(request);
  co_await reading;
  if (request.Result() == WebResult::ConnectionError) {
    LogInfo(request.Error());
  } else {
    LogInfo("[LoadMusic] Into Else EngineWebRequestResult = " + ToText(request.Result()));
  }
  if (AudioClip* clip = reading.Result()->Get()) {
    const Ref source = Owner().Get<AudioSource>();
    source->clip = clip;
    // Replaces the owner only after the source has the new clip, so the source isn't left with a
    // released one. A failed download skips all this and keeps the old clip.
    clip_ = reading.Result();
    if (PlayOnStart) source->Play();
  }
  LogInfo("[LoadMusic] Out Else EngineWebRequestResult = " + ToText(request.Result()));
}

void VideoTimecodeEvents::EachFrame() {
  if (index < 0 || index >= std::ssize(TimeVideoEvents)) return;
  // The index moves on before the event is raised, so a listener may set it anew. If the film
  // skips three times at once, their events take three frames.
  if (videoPlayer->Time() > TimeVideoEvents[index].seconds) TimeVideoEvents[index++].Event.Raise();
}

void VideoTimecodeEvents::TestingOpenAll() {
  // Leaves the index alone, so the events still come at their times.
  for (auto& cue : TimeVideoEvents) cue.Event.Raise();
}

void SmUnTimer::EachFrame() {
  if (TimerLeft >= 0) {
    TimerLeft -= static_cast<float>(Clock::Delta());
    UpdateTimer(TimerLeft);
  }
  // Asked again after the subtraction, so the end is told in the very frame that goes below zero.
  if (TimerLeft >= 0) return;
  text->text = "00:00";
  LogInfo("timer end");
  TimerEnd.Raise();
}

void SmUnTimer::UpdateTimer(float currTime) {
  // Shows the second that is running: 59.5 becomes 60 and reads 01:00, 0.2 reads 00:01, and
  // anything just below zero reads 00:00.
  const int seconds = FloorToInt(currTime + 1);
  text->text = Format("{0:00}:{1:00}", seconds / 60, seconds % 60);
}

}  // namespace zevrin::world::media
