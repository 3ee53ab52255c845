#pragma once
#include "session/BaseZevApiRequest.h"
#include "session/UserProfile.h"

namespace zevrin::session {

/// Asks who is signed in.
class GetProfileApiRequest : public BaseZevApiBearerGetRequest<ProfileResponse> {
 public:
  static constexpr auto kPath = "/api/v1/profile";

 protected:
  engine::WebRequest CreateRequest() override;
  std::string CreateUrl() override { return ApiUrl(kPath); }
  bool IsAwaited() const override { return isAwaited; }  // whoever sends it asks again
};
BOOST_DESCRIBE_STRUCT(GetProfileApiRequest, (BaseZevApiBearerGetRequest<ProfileResponse>), ())

/// Changes the name that others see. The session then asks for it anew.
class PatchProfileApiRequest : public BaseZevApiBearerPatchRequest<ProfileResponse> {
 public:
  std::string ProfileName;
  void SetProfileName(const std::string& name) { ProfileName = name; }

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/profile"); }
  engine::WebForm CreateForm() override {
    engine::LogInfo("Patch Profile Api Request", this);
    return {{"name", ProfileName}};
  }
  void Finish(const engine::WebRequest& request) override;
};
BOOST_DESCRIBE_STRUCT(PatchProfileApiRequest, (BaseZevApiBearerPatchRequest<ProfileResponse>),
                      (ProfileName, SetProfileName))

using LanguageResponse = ZevResponse<std::string>;  // the code of a language

/// Asks which language the backend writes to the person in.
class LanguageGetApiRequest : public BaseZevApiBearerGetRequest<LanguageResponse> {
 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/profile/language"); }
};
BOOST_DESCRIBE_STRUCT(LanguageGetApiRequest, (BaseZevApiBearerGetRequest<LanguageResponse>), ())

class LanguagePostApiRequest : public BaseZevApiBearerPostRequest<LanguageResponse> {
 public:
  std::string Language;

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/profile/language"); }
  engine::WebForm CreateForm() override { return {{"language", Language}}; }
  bool IsQueued() const override { return true; }  // the last choice counts
};
BOOST_DESCRIBE_STRUCT(LanguagePostApiRequest, (BaseZevApiBearerPostRequest<LanguageResponse>),
                      (Language))

using PrivilegeCheckResponse = ZevResponse<bool>;

/// Asks whether the person with an e-mail address has a privilege.
class PrivilegesCheckApiRequest : public BaseZevApiBearerPostRequest<PrivilegeCheckResponse> {
 public:
  std::string Email;
  std::string Privilege;

  void Send() override {
    if (!Email.empty()) return RequestSender::Send();
    engine::LogWarning("[PrivilegesCheckApiRequest] Email is empty", this);
  }

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/privileges/check"); }
  engine::WebForm CreateForm() override { return {{"email", Email}, {"privilege", Privilege}}; }
  bool JustAsks() const override { return true; }
};
BOOST_DESCRIBE_STRUCT(PrivilegesCheckApiRequest,
                      (BaseZevApiBearerPostRequest<PrivilegeCheckResponse>), (Email, Privilege))

}  // namespace zevrin::session
