#pragma once
#include "links/DeepLinkHandler.h"

namespace zevrin::session {
class AuthPopUpCall;
}

namespace zevrin::links {

/// Leads into a space, by the scene loader on its object:
///   Rooftop                    the space
///   Rooftop_123                a plot there
///   Rooftop_0123456789abcdef   a private meetup there: an id of 16 characters or more
///   Merla&Kid, Merla&Adult     the wardrobe that comes before Merla
class PortalHandler : public BaseWaitForZevMapDeepLinkHandler {
 public:
  engine::Ref<session::AuthPopUpCall> authPopUpCall;
  /// Whether a stranger is asked to sign in, with each link and each visit to the map. Otherwise
  /// the pop-up is closed then.
  bool isShowAuthPopUp = false;
  /// Who hasn't signed in stays where he is; the space becomes the session's default one.
  bool isSignInNeeded = false;
  engine::Event<> onPortalLinkHandled;

  void HandleDeepLink(const std::string& parameters) override;

 protected:
  void OnZevMapSceneCallback() override { StartRoutine(LoadScene()); }

 private:
  engine::Routine LoadScene();
  void SettlePopUp();
  void ForgetScene();
  /// These tell the session where he wants to go, and return the scene to load, or "".
  std::string Follow(const std::string& link);
  std::string FollowId(const std::string& link);

  std::string deepLink_;
  std::string usualScene_;  // while a link has named another for who signs in next
};
BOOST_DESCRIBE_STRUCT(PortalHandler, (BaseWaitForZevMapDeepLinkHandler),
                      (authPopUpCall, isShowAuthPopUp, isSignInNeeded, onPortalLinkHandled))

}  // namespace zevrin::links
