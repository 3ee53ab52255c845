/*
 * Keeps settings for the whole program in variables of this file. Level, interval and refresh
 * count are brought into range when they are set, so their getters return them as they stand; the
 * sleep timeout is stored unchanged. Setting a value does nothing else: it takes effect when
 * somebody next asks for it.
 */
#include "engine/view/ViewSettings.h"

#include <algorithm>
#include <set>

#include "engine/core/Acting.h"

namespace engine {
namespace {

int qualityLevel = ViewSettings::kSmoothEdges;
int renderInterval = 1;
int vSyncCount = 1;
int sleepTimeout = ViewSettings::kNeverSleep;

// Made at the first call and never destroyed, so it outlives other statics. The transparent
// std::less<> lets HasKeyword look up a string_view without making a string.
std::set<std::string, std::less<>>& Keywords() {
  static auto* keywords = new std::set<std::string, std::less<>>;
  return *keywords;
}

}  // namespace

int ViewSettings::QualityLevel() {
  return qualityLevel;
}
void ViewSettings::SetQualityLevel(int level) {
  qualityLevel = std::clamp<int>(level, kPlain, kSmoothEdges);
}

int ViewSettings::RenderInterval() {
  return renderInterval;
}
void ViewSettings::SetRenderInterval(int frames) {
  constexpr int kMostForOthers = 4;  // the program's own screens stand still meanwhile
  renderInterval = std::max(frames, 1);
  // Who acts during the call decides: 10 stays 10 for the program and becomes 4 for others.
  if (Acting::Now() != Actor::Program) renderInterval = std::min(renderInterval, kMostForOthers);
}

int ViewSettings::VSyncCount() {
  return vSyncCount;
}
void ViewSettings::SetVSyncCount(int count) {
  vSyncCount = std::max(count, 0);
}

int ViewSettings::SleepTimeout() {
  return sleepTimeout;
}
void ViewSettings::SetSleepTimeout(int seconds) {
  sleepTimeout = seconds;
}

void ViewSettings::ClearKeywords() {
  Keywords().clear();
}

bool ViewSettings::HasKeyword(std::string_view keyword) {
  return Keywords().contains(keyword);
}
void ViewSettings::SetKeyword(const std::string& keyword, bool on) {
  if (on) {
    Keywords().insert(keyword);
  } else {
    Keywords().erase(keyword);
  }
}

}  // namespace engine
