#include "app/Journal.h"

#include <cstdio>

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Format.h"
#include "session/ZevConfig.h"

namespace zevrin::app {

using engine::Clock, engine::Format;

namespace {

struct Record {
  std::set<std::string> spaces;
  double longestFrame = 0;
};
Record& Kept() {
  static auto* record = new Record;
  return *record;
}

std::string Count(std::size_t count, const char* one, const char* more) {
  return Format("{0} {1}", count, count == 1 ? one : more);
}

}  // namespace

void Journal::Say(const std::string& line) {
  std::puts(line.c_str());
  std::fflush(stdout);
}

std::string Journal::Summary() {
  const auto& [spaces, longestFrame] = Kept();
  return Format("{0}; {1}, the longest took {2:F0} ms", Count(spaces.size(), "space", "spaces"),
                Count(static_cast<std::size_t>(Clock::Frame()), "frame", "frames"),
                longestFrame * 1000);
}

void Journal::WhenCreated() {
  Owner().KeepAcrossScenes();
  session::ZevConfig::onProfileSet.Add(this, &Journal::TellName);
  engine::Scenes::OnLoaded().Add(this, &Journal::TellSpace);
}

void Journal::EachFrame() {
  double& longest = Kept().longestFrame;
  longest = std::max(longest, Clock::UnscaledDelta());
}

void Journal::TellName(session::UserProfile profile) {
  Say("You are " + profile.name);
}

void Journal::TellSpace(engine::Scene scene, engine::LoadMode) {
  if (scene.Name() == "Visit") return;
  if (Kept().spaces.insert(scene.Name()).second) Say("You are in " + scene.Name());
}

}  // namespace zevrin::app
