#pragma once
#include "engine/scene/Types.h"

// Components by which a scene depends on what somebody may do there.

namespace zevrin::session::account {

/// Asks the backend for his rights in a space, and raises an event for each that he has.
class NewPrivileges : public engine::Component {
 public:
  engine::Event<bool> OnStreamingRights;  // also when he has none
  engine::Event<> OnObjectPlacingRights;
  engine::Event<> OnMuteRights;
  engine::Event<> OnKickRights;
  std::string defaultSceneName;  // none: the active scene, from the first check on

  void SetDefaultSceneName(const std::string& name) { defaultSceneName = name; }
  void Check();
  void CheckPrivileges(const std::string& sceneName) { StartRoutine(Ask(sceneName)); }

 private:
  engine::Routine Ask(std::string space);
  void Read(const std::string& body);
  void Tell(const std::string& right, bool isGranted);
};
BOOST_DESCRIBE_STRUCT(NewPrivileges, (),
                      (OnStreamingRights, OnObjectPlacingRights, OnMuteRights, OnKickRights,
                       defaultSceneName, SetDefaultSceneName, Check, CheckPrivileges))

/// Says whether he has come to a plot, and to which.
class ParcelChecker : public engine::Component {
 public:
  engine::Event<std::string> OnHadParcel;
  engine::Event<> OnHadNotParcel;

  void CheckParcel();
};
BOOST_DESCRIBE_STRUCT(ParcelChecker, (), (OnHadParcel, OnHadNotParcel, CheckParcel))

}  // namespace zevrin::session::account
