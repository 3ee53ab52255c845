#pragma once
#include "session/ProfileRequests.h"
#include "session/account/BaseEditProfileUI.h"

namespace zevrin::session::account {

/// The name that others see. The scene sends the first request for the profile, and leads back to
/// the view when a name has been saved.
class PublicNameProfileUI : public BaseEditProfileUI {
 public:
  engine::Event<std::string> OnGetProfile;  // the name
  engine::Ref<GetProfileApiRequest> getProfileApiRequest;
  engine::Ref<PatchProfileApiRequest> patchProfileApiRequest;

 protected:
  void SaveButtonListener() override { patchProfileApiRequest->Send(); }
  void OnInputFieldChanged(const std::string& text) override;
  bool TakesBlanks() const override { return true; }
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  template <class Change>
  void ChangeListeners(Change change);
  void OnPatchSuccess(const ProfileResponse& response);
  void OnProfileGetSuccess(const ProfileResponse& response);
  void OnErrorListener(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(PublicNameProfileUI, (BaseEditProfileUI),
                      (OnGetProfile, getProfileApiRequest, patchProfileApiRequest))

}  // namespace zevrin::session::account
