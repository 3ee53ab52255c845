/*
 * Stays across scenes and, when a space is joined, starts what the command line names.
 */
#include "app/Performer.h"

#include "app/Presence.h"
#include "engine/platform/CommandLine.h"
#include "engine/scene/SceneObject.h"

namespace zevrin::app {

using engine::CommandLine;

void Performer::WhenCreated() {
  Owner().KeepAcrossScenes();
  Presence::OnJoined.Add(this, &Performer::Perform);
}

void Performer::Perform() {
  const auto& voice = voice::AgoraMainBehaviour::instance;
  const engine::Ref manager = voice->Owner().Get<voice::ZevAgoraManager>();
  // Joining again with the same manager ends here, since a second toggle would undo the first.
  if (std::exchange(known_, manager) == manager) return;
  if (CommandLine::Value("--microphone")) voice->EnableAudioStream(true);
  if (CommandLine::Value("--camera")) manager->ToggleVideoStreaming();
}

}  // namespace zevrin::app
