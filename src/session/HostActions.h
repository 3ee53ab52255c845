#pragma once
#include "engine/scene/Types.h"

// What buttons of a scene do to the session, and to the page or program around this one.

namespace zevrin::session {

class ZevConfigHelper : public engine::Component {
 public:
  void LogOut();
  void RefreshProfile();  // after a screen has changed it
};
BOOST_DESCRIBE_STRUCT(ZevConfigHelper, (), (LogOut, RefreshProfile))

class ZevWebGLHelper : public engine::Component {
 public:
  void HistoryBack();
  void ExitGameEvent();
  /// To where the session begins, or out of the program if no scene loader listens.
  void ReturnToInitialScene();
  void ReturnToMap();
  void ShowFooter() {}  // of the page; phones and headsets have none
  void HideFooter() {}
};
BOOST_DESCRIBE_STRUCT(ZevWebGLHelper, (),
                      (HistoryBack, ExitGameEvent, ReturnToInitialScene, ReturnToMap, ShowFooter,
                       HideFooter))

/// Opens scenes that come with the program, in place of all others.
class ZevSceneManager : public engine::Component {
 public:
  void LoadSceneSingleByID(int index);  // see SceneList
  void LoadSceneByName(const std::string& name);
};
BOOST_DESCRIBE_STRUCT(ZevSceneManager, (), (LoadSceneSingleByID, LoadSceneByName))

/// Tells whether the person who is signed in is on a list: {"data": ["ann@home.test"]}.
class EmailRightsChecker : public engine::Component {
 public:
  engine::Event<bool> UserCheck;

  void CheckUsers(const std::string& json);
};
BOOST_DESCRIBE_STRUCT(EmailRightsChecker, (), (UserCheck, CheckUsers))

}  // namespace zevrin::session
