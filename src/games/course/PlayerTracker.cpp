/*
 * Records where an object has been as a bounded queue of stamps, and turns that queue into JSON
 * for the log or a file. EachFrame adds a stamp once the object is far enough from the last one.
 * The way back goes from a file through LoadTrack to LoadTrackData, which replaces the stamps held
 * so far.
 */
#include "games/course/PlayerTracker.h"

#include <algorithm>

#include "engine/core/Console.h"
#include "engine/json/JsonForm.h"
#include "engine/json/MathForms.h"
#include "engine/loop/Clock.h"
#include "engine/platform/Files.h"
#include "engine/platform/ScenePaths.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/DateFormat.h"

namespace zevrin::games::course {

using engine::Clock;

std::string PlayerTracker::GetPlayerTrackJSON() const {
  const PlayerTrackInfo track{{playerPositionStamps.begin(), playerPositionStamps.end()}};
  return engine::WriteJson(engine::ToJson(track));
}

void PlayerTracker::LogPlayerTrackJSON() const {
  engine::LogInfo(GetPlayerTrackJSON());
}

void PlayerTracker::SavePlayerTrackJSON() const {
  if (engine::Foreign::Acts()) return LogPlayerTrackJSON();  // any number of files would stay
  std::string name = Owner().name;  // an avatar's may be of a player's choosing
  // A slash would be read as a folder: "Ann/B" becomes "Ann_B".
  std::ranges::replace(name, '/', '_');
  const auto now = FormatDate(engine::DateTime(Clock::Utc()).ToLocal(), "yyyy-MM-dd_HH-mm-ss");
  engine::WriteFile(engine::PathToWrite("PlayerTracks/" + name + "_" + now + ".json"),
                    GetPlayerTrackJSON());
}

void PlayerTracker::LoadTrackData(const std::vector<PlayerPositionStamp>& stamps) {
  playerPositionStamps.assign(stamps.begin(), stamps.end());
}

void PlayerTracker::WhenStarted() {
  lastPosition_ = GetTransform().Position();
}

void PlayerTracker::EachFrame() {
  const engine::Vector3 position = GetTransform().Position();
  // The distance counts from the last stamp, not the last frame, so slow motion adds up. Squares
  // spare the root: at 0.2 m a frame, the third frame has 0.36 > 0.25 and is stamped.
  if (SquaredLength(position - lastPosition_) > minDeltaMagnitude * minDeltaMagnitude) {
    playerPositionStamps.push_back({position, static_cast<float>(Clock::Now())});
    lastPosition_ = position;
  }
  // A frame adds at most one stamp, so taking one off keeps a full queue at its limit.
  if (playerPositionStamps.size() > maxBufferLength) playerPositionStamps.pop_front();
}

void PlayerTrackerDisplay::LoadTrack() {
  const auto file = engine::ParseJson(engine::ReadFile(engine::PathToRead(jsonTextPath)));
  // The tracker has to be on the same object; it is used without a check.
  const engine::Ref tracker = Owner().Get<PlayerTracker>();
  tracker->LoadTrackData(engine::FromJson<PlayerTrackInfo>(file).data);
}

}  // namespace zevrin::games::course
