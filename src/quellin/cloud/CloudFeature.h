#pragma once
#include "quellin/cloud/LoginResult.h"

namespace quellin::cloud {

/// A service that a module above this one adds to a login, such as lobbies. It is made from the
/// login's `std::shared_ptr<AuthClient>` when somebody first asks CloudService::Get() for it.
class CloudFeature {
 public:
  CloudFeature(const CloudFeature&) = delete;
  CloudFeature& operator=(const CloudFeature&) = delete;
  virtual ~CloudFeature() = default;

  /// Whether something would be lost if the login ended now.
  virtual bool IsBusy() const { return false; }

 protected:
  friend class CloudService;
  CloudFeature() = default;

  /// Also for a login that came before this was made, and when the session was renewed.
  virtual void WhenLoggedIn(const LoginResponse&) {}
  virtual void WhenLoggedOut() {}
  /// The CloudService ends; the player is still logged in. Nothing is told after this.
  virtual void WhenDisposed() {}
};

}  // namespace quellin::cloud
