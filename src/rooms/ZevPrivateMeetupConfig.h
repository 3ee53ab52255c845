#pragma once
#include <string>

#include "engine/scene/Component.h"
#include "rooms/PrivateMeetupData.h"

namespace zevrin::rooms {

/// The private meetup that the user is on his way to, for the whole run. The component lets a scene
/// hear of it.
class ZevPrivateMeetupConfig : public engine::Component {
 public:
  /// Empty: there is none. Links may set a whole name ("Hall_ab12"), which has then to be looked
  /// up.
  inline static std::string meetupID;
  static bool IsPrivateMeetupAvailable() { return !meetupID.empty(); }
  /// Whether it takes place in that scene.
  static bool LeadsTo(const std::string& scene);

  /// The last one, also when it is none any more.
  static const PrivateMeetupData& GetPrivateMeetupData() { return data_; }
  inline static engine::Event<> OnPrivateMeetupDataChanged;

  static void EnablePrivateRoom(const PrivateMeetupData& meetupData);
  static void DisablePrivateRoom();
  static void SetAvailability(bool) {}  // has no effect any more

  engine::Event<> OnMeetupPrivateRoomSet;

 protected:
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void Tell() { OnMeetupPrivateRoomSet.Raise(); }

  inline static PrivateMeetupData data_;
};
BOOST_DESCRIBE_STRUCT(ZevPrivateMeetupConfig, (), (OnMeetupPrivateRoomSet))

/// What an embedding page says about meetups.
class ZevPrivateMeetupAPI : public engine::Component {
 public:
  /// {"SceneName": "Hall", "RoomId": "ab12", "StartDate": "2026-12-18T09:30:00Z", "EndDate": ...}
  void SetPrivateMeetup(const std::string& json);
  void SetAvailable(const std::string& value);  // has no effect any more
};
BOOST_DESCRIBE_STRUCT(ZevPrivateMeetupAPI, (), (SetPrivateMeetup, SetAvailable))

}  // namespace zevrin::rooms
