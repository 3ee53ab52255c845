#include "app/Company.h"

#include <unistd.h>

#include "app/Journal.h"
#include "app/Presence.h"
#include "app/WorldAddress.h"
#include "engine/loop/Clock.h"
#include "engine/platform/CommandLine.h"
#include "engine/platform/Folders.h"
#include "engine/platform/ProcessFolder.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::app {

using engine::CommandLine;

void Company::WhenStarted() {
  if (!WorldAddress::Used().isOwn || CommandLine::Has("--alone")) return SetEnabled(false);
  Presence::OnJoined.Add(this, &Company::Come);
  rooms::ZevChatGui::OnMessageReceived.Add(this, &Company::Remember);
}

void Company::Remember(const std::string& author, const std::string&) {
  if (author == name) ++said_;
}

void Company::Come(const std::string& space) {
  if (visitor_ && space == space_ && !visitor_->ExitCode()) return;
  Leave();
  space_ = space;
  cameAt_ = engine::Clock::UnscaledNow();
  visitor_.emplace(engine::ChildProcess::Start{
      .program = engine::Folders::Program() + "/zevrin",
      .arguments = {"--visitor", name, "--space", space, "--server", WorldAddress::Used().Server(),
                    "--microphone", engine::Folders::Assets() + "/sounds/Ann.ogg", "--headless",
                    "--for", std::to_string(getpid()), "--said", std::to_string(said_)}});
}

void Company::EachFrame() {
  constexpr double kAgain = 5;  // seconds after he came
  if (!visitor_ || engine::Clock::UnscaledNow() < cameAt_ + kAgain || !visitor_->ExitCode()) return;
  Journal::Say(name + " was cut off and comes again");
  Come(space_);
}

void Company::Leave() {
  if (!visitor_) return;
  visitor_->Stop();
  if (!visitor_->ExitCode(2)) visitor_->Kill();
  visitor_->ExitCode(1);
  visitor_.reset();
  engine::ProcessFolder::ClearUp();  // his files
}

}  // namespace zevrin::app
