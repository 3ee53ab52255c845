#pragma once
#include "engine/scene/SceneObject.h"
#include "engine/scene/SharedVariable.h"
#include "engine/scene/Types.h"
#include "engine/ui/Button.h"
#include "session/ProfileGates.h"

// Small things around coming to the city map.

namespace zevrin::content {
class AddressableSceneLoader;
namespace scripting {
class LinkOpener;
}
}  // namespace zevrin::content

namespace zevrin::links {

/// Whether nobody is signed in, nor about to be by what an earlier run has kept.
bool IsStranger();

/// Opens the map from anywhere. The first one stays for the run; a later one goes with its object.
class ZevMapSceneOpener : public engine::Component {
 public:
  inline static engine::Ref<ZevMapSceneOpener> Instance;

  std::string sceneName = "ZevMap";
  engine::Ref<content::AddressableSceneLoader> addressableSceneLoader;

  void OpenZevMapScene();

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(ZevMapSceneOpener, (), (sceneName, addressableSceneLoader, OpenZevMapScene))

/// Counts the visits of a run. It comes after the RegisterRewardOpener of the scene.
class MapOpenCounter : public engine::Component {
 public:
  engine::Ref<engine::SharedInt> mapOpenCount;

 protected:
  void WhenCreated() override;
};
BOOST_DESCRIBE_STRUCT(MapOpenCounter, (), (mapOpenCount))

/// On his first visit, invites a stranger to make an account.
class RegisterRewardOpener : public engine::Component {
 public:
  engine::Ref<engine::SceneObject> registerRewardPopUp;
  engine::Ref<engine::SharedInt> mapOpenedCount;
  engine::Ref<engine::SharedFlag> forceHideStarterPopUps;  // set: the pop-up stays as it is

  bool isFirstMapSceneOpen() const { return mapOpenedCount->Get() < 1; }
  void ForceCheck();

 protected:
  void WhenEnabled() override { ForceCheck(); }
};
BOOST_DESCRIBE_STRUCT(RegisterRewardOpener, (),
                      (registerRewardPopUp, mapOpenedCount, forceHideStarterPopUps, ForceCheck))

/// Points a link at the page of the web's map where people make an account.
class LoginUIPopUp : public engine::Component {
 public:
  engine::Ref<content::scripting::LinkOpener> signInLinkOpener;
  std::string signInMapUrl = "/?signup=true";

 protected:
  void WhenStarted() override;
};
BOOST_DESCRIBE_STRUCT(LoginUIPopUp, (), (signInLinkOpener, signInMapUrl))

/// Knows the map's buttons, for others.
class MapButtonsUI : public engine::Component {
 public:
  engine::Ref<session::ZevHasProfileBehaviour> hasProfileChecker;
  engine::Ref<engine::Button> cartButton;
};
BOOST_DESCRIBE_STRUCT(MapButtonsUI, (), (hasProfileChecker, cartButton))

}  // namespace zevrin::links
