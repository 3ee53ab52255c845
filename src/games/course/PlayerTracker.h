#pragma once
#include <boost/describe/class.hpp>
#include <deque>
#include <string>
#include <vector>

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace zevrin::games::course {

struct PlayerPositionStamp {
  engine::Vector3 position;
  float timestamp = 0;  // seconds of game time
};
BOOST_DESCRIBE_STRUCT(PlayerPositionStamp, (), (position, timestamp))

/// What a track file holds.
struct PlayerTrackInfo {
  std::vector<PlayerPositionStamp> data;
};
BOOST_DESCRIBE_STRUCT(PlayerTrackInfo, (), (data))

/// Writes down the way that its object takes, for whoever lays out a course.
class PlayerTracker : public engine::Component {
 public:
  float minDeltaMagnitude = 0.5f;  // metres between two stamps
  unsigned maxBufferLength = 1000;
  std::deque<PlayerPositionStamp> playerPositionStamps;  // the oldest first

  std::string GetPlayerTrackJSON() const;
  void LogPlayerTrackJSON() const;
  /// As "PlayerTracks/Ann_2026-12-18_09-30-00.json" in the working directory.
  void SavePlayerTrackJSON() const;
  void LoadTrackData(const std::vector<PlayerPositionStamp>& stamps);

 protected:
  void WhenStarted() override;
  void EachFrame() override;

 private:
  engine::Vector3 lastPosition_;
};
BOOST_DESCRIBE_STRUCT(PlayerTracker, (),
                      (minDeltaMagnitude, maxBufferLength, GetPlayerTrackJSON, LogPlayerTrackJSON,
                       SavePlayerTrackJSON))

/// Gives a track file to the tracker of its object.
class PlayerTrackerDisplay : public engine::Component {
 public:
  std::string jsonTextPath;

  void LoadTrack();
};
BOOST_DESCRIBE_STRUCT(PlayerTrackerDisplay, (), (jsonTextPath, LoadTrack))

}  // namespace zevrin::games::course
