#pragma once
#include "engine/scene/SharedVariable.h"
#include "links/DeepLinkHandler.h"

// Links that bring a credential or change a setting. A downloaded space has no say in these: its
// handlers do nothing, but for the one that only tells the scene.

namespace zevrin::session {
class AuthPopUpCall;
}

namespace zevrin::links {

/// Notes who has brought the person here: "partner/code" or "code". A stranger is asked to make an
/// account when he next looks at the map.
class ReferralHandler : public BaseWaitForZevMapDeepLinkHandler {
 public:
  engine::Ref<session::AuthPopUpCall> authPopUpCall;
  engine::Ref<engine::SharedFlag> forceHideStarterPopUps;
  bool isShowAuthPopUp = false;  // a stranger gets it instead of the map's own pop-ups

  void HandleDeepLink(const std::string& parameters) override;

 protected:
  void OnZevMapSceneCallback() override;

 private:
  bool isNew_ = false;
};
BOOST_DESCRIBE_STRUCT(ReferralHandler, (BaseWaitForZevMapDeepLinkHandler),
                      (authPopUpCall, forceHideStarterPopUps, isShowAuthPopUp))

/// Takes the token with which Oton's page sends somebody back: the value of the last NAME=VALUE.
/// Whoever is signed in already stays who he is until he next looks at the map.
class OtonHandler : public BaseWaitForZevMapDeepLinkHandler {
 public:
  std::string app = "zevrin";  // what Oton calls this program

  void HandleDeepLink(const std::string& parameters) override;

 protected:
  void OnZevMapSceneCallback() override { SignIn(); }

 private:
  void SignIn();
  void Forget() { token_.clear(); }

  std::string token_;  // until it is used or the person signs out
};
BOOST_DESCRIBE_STRUCT(OtonHandler, (BaseWaitForZevMapDeepLinkHandler), (app))

/// Signs in with a token of the backend.
class TokenHandler : public AbstractDeepLinkHandler {
 public:
  void HandleDeepLink(const std::string& parameters) override;
};
BOOST_DESCRIBE_STRUCT(TokenHandler, (AbstractDeepLinkHandler), ())

/// "TRUE" switches the developer's settings on, anything else off.
class DevSettingsHandler : public AbstractDeepLinkHandler {
 public:
  engine::Event<> onDeveloperSettingsEnabled;
  engine::Event<> onDeveloperSettingsDisabled;

  void HandleDeepLink(const std::string& parameters) override;
};
BOOST_DESCRIBE_STRUCT(DevSettingsHandler, (AbstractDeepLinkHandler),
                      (onDeveloperSettingsEnabled, onDeveloperSettingsDisabled))

/// Names another content host, or none for the usual one, and ends the program: it counts from the
/// next start on.
class AddressablesConfigHandler : public AbstractDeepLinkHandler {
 public:
  void HandleDeepLink(const std::string& parameters) override;
};
BOOST_DESCRIBE_STRUCT(AddressablesConfigHandler, (AbstractDeepLinkHandler), ())

}  // namespace zevrin::links
