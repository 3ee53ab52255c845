#pragma once
#include <string>

#include "engine/scene/Component.h"
#include "rooms/PrivateMeetupData.h"

namespace zevrin::rooms {

/// The private meetup that the user is on his way to, for the whole run: nobody else keeps it. Once
/// he is in its space, PrivateMeetupStatusCheck knows the one that he has come for. The component
/// lets a scene hear of it.
class ZevPrivateMeetupConfig : public engine::Component {
 public:
  /// By its whole name ("Hall_ab12"), as links have it. It has then to be looked up.
  static void Want(const std::string& name);
  /// That name until it is looked up, then its RoomId. Empty: there is none.
  static const std::string& Wanted() { return meetupID_; }
  static bool IsPrivateMeetupAvailable() { return !meetupID_.empty(); }
  static bool IsLookedUp() { return meetupID_ == data_.RoomId; }
  /// Whether it takes place in that scene.
  static bool LeadsTo(const std::string& scene);
  /// Somebody sets out for a space. After his wish that is the way to the meetup, also if it is
  /// tried again; whoever is on that way, or there, and sets out once more gives the meetup up.
  static void SetOut();
  static void SetOnWay(bool isOnWay) { isOnWay_ = isOnWay; }
  /// He goes elsewhere.
  static void GiveUp();
  /// He turns back to where he has just come from: to the meetup, if that was one.
  static void TurnBack() { Want(givenUp_); }
  /// He is in another space, from where nothing leads back.
  static void Arrive() { givenUp_.clear(); }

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

  inline static std::string meetupID_;
  inline static std::string givenUp_;   // on his last way; empty: none
  inline static bool isOnWay_ = false;  // or there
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
