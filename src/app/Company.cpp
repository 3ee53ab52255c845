/*
 * Keeps one child process as the visitor in the player's present space. Come stops the old one and
 * notes the wish; EachFrame starts the next when the old has exited, and also replaces one that
 * ended unasked.
 */
#include "app/Company.h"

#include <unistd.h>

#include "app/Journal.h"
#include "app/Presence.h"
#include "app/WorldAddress.h"
#include "content/SceneNames.h"
#include "engine/loop/Clock.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Folders.h"
#include "engine/platform/ProcessFolder.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::app {

using engine::CommandLine;

void Company::WhenStarted() {
  // Neither event is listened to then, so no visitor is brought.
  if (!WorldAddress::Used().isOwn || CommandLine::Has("--alone")) return SetEnabled(false);
  Presence::OnJoined.Add(this, &Company::Come);
  rooms::ZevChatGui::OnMessageReceived.Add(this, &Company::Remember);
}

void Company::Remember(const std::string& author, const std::string&) {
  // Counted here because each visitor is a new process: the next is told the sum by "--said".
  if (author == name) ++said_;
}

void Company::Come(const std::string& scene) {
  // A bundle's scene has that of its space.
  const std::string place = content::SceneNames::FromElsewhere(scene);
  const bool isThere = scene == scene_ && place == place_;
  // Joining the same place again leaves a running visitor alone.
  if (visitor_ && isThere && !visitor_->ExitCode()) return;
  if (visitor_) visitor_->Stop();
  scene_ = scene;
  place_ = place;
  cameAt_ = engine::Clock::UnscaledNow();
  isAwaited_ = true;
}

void Company::EachFrame() {
  constexpr double kToGo = 2, kAgain = 5;  // seconds after he came
  const double since = engine::Clock::UnscaledNow() - cameAt_;
  const bool isGone = !visitor_ || visitor_->ExitCode();
  if (isAwaited_) {
    // isGone was read before this, so the next one is brought in a later frame, after the exit has
    // been seen.
    if (!isGone && since > kToGo) visitor_->Kill();
    if (isGone) Bring();
  } else if (visitor_ && isGone && since > kAgain) {
    Journal::Say(name + " was cut off and comes again");
    // Counts the pause anew: one who came at 10 s and ended at 11 s is replaced after 15 s, and if
    // that one fails too, not before another five seconds.
    cameAt_ = engine::Clock::UnscaledNow();
    isAwaited_ = true;
  }
}

void Company::Bring() {
  Leave();
  isAwaited_ = false;
  visitor_.emplace(engine::ChildProcess::Start{
      .program = engine::Folders::Program() + "/zevrin",
      .arguments = {"--visitor", name, "--space", place_, "--server", WorldAddress::Used().Server(),
                    "--microphone", engine::Folders::Assets() + "/sounds/Ann.ogg", "--headless",
                    "--for", std::to_string(getpid()), "--said", std::to_string(said_)}});
}

// Bring calls this once the process has ended, but at destruction it may still run: hence Stop
// first, and Kill only if no exit code comes.
void Company::Leave() {
  if (!visitor_) return;
  visitor_->Stop();
  if (!visitor_->ExitCode(2)) visitor_->Kill();
  visitor_->ExitCode(1);
  visitor_.reset();
  engine::ProcessFolder::ClearUp();  // his files
}

}  // namespace zevrin::app
