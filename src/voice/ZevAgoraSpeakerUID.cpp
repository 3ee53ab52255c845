/*
 * Waits until the room's channel is joined, looking once a second, then stores the local uid and
 * raises it.
 */
#include "voice/ZevAgoraSpeakerUID.h"

#include "engine/core/Console.h"
#include "voice/ZevAgoraManager.h"

namespace zevrin::voice {

engine::Routine ZevAgoraSpeakerUID::WaitForRoom() {
  auto* owner = AgoraMainBehaviour::instance.Get();
  const engine::Ref manager = owner ? owner->Owner().Get<ZevAgoraManager>() : nullptr;
  if (!manager) {
    engine::LogError("ZevAgoraManager not found on AgoraMainBehaviour", this);
    SetEnabled(false);
    co_return;
  }
  // Before that the uid isn't taken, so UID keeps its former value and onUIDSet stays quiet.
  while (!manager->roomInstanceChannel->InChannel()) {
    engine::LogInfo("AgoraSpatialSpeaker waiting for agora connection");
    co_await engine::Delay(1);
  }
  UID = manager->roomInstanceChannel->Connection().localUid;
  onUIDSet.Raise(UID);
}

}  // namespace zevrin::voice
