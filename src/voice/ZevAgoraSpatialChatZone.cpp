/*
 * Keeps each speaker's chatZone in step with who stands in the trigger. Physics steps fill
 * speakers_, and Watch compares that list with the one before it at every interval, so joining and
 * leaving are noticed without an event for either.
 */
#include "voice/ZevAgoraSpatialChatZone.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/physics/Collider.h"
#include "engine/text/Format.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::voice {

using engine::Format, engine::LogInfo;

void ZevAgoraSpatialChatZone::EachStepInTrigger(engine::Collider& other) {
  auto* speaker = other.Owner().Get<AgoraSpatialSpeaker>();
  if (speaker && !std::ranges::count(speakers_, speaker)) speakers_.push_back(speaker);
}

void ZevAgoraSpatialChatZone::WhenEnabled() {
  watching_.Stop();
  watching_ = StartRoutine(Watch());
}

engine::Routine ZevAgoraSpatialChatZone::Watch() {
  // A shorter one could pass without a physics step, and everybody would seem to have left.
  constexpr double kInterval = 0.1;  // seconds; longer than a physics step
  while (IsEnabled()) {
    co_await engine::Delay(kInterval);
    Compare();
  }
}

void ZevAgoraSpatialChatZone::Compare() {
  for (const auto& speaker : speakers_) {
    if (!speaker || std::ranges::count(oldSpeakers_, speaker)) continue;
    LogInfo(Format("[AgoraSpatialChatZone] Speaker {0} joined zone {1}", speaker->Describe(),
                   Owner().name));
    speaker->chatZone = this;
  }
  for (const auto& speaker : oldSpeakers_) {
    if (!speaker || std::ranges::count(speakers_, speaker)) continue;
    LogInfo(Format("[AgoraSpatialChatZone] Speaker {0} left zone {1}", speaker->Describe(),
                   Owner().name));
    // Another zone may have claimed him in the meantime, and its claim must stay.
    if (speaker->chatZone == this) speaker->chatZone = nullptr;
  }
  // The list starts empty again; whoever is still inside is added by the next physics step.
  oldSpeakers_ = std::exchange(speakers_, {});
}

}  // namespace zevrin::voice
