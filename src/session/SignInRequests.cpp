#include "session/SignInRequests.h"

namespace zevrin::session {

using engine::LogError;
using engine::WebForm;

namespace {

void AddIfAny(WebForm& form, const char* name, const std::string& value) {
  if (!value.empty()) form.Add(name, value);
}

}  // namespace

WebForm LoginApiRequest::CreateForm() {
  if (Email.empty() || Password.empty()) {
    LogError(engine::FullNameOf(typeid(*this)) + " require to set Email and Password first!", this);
  }
  return {{"email", Email}, {"password", Password}, {"driver", Driver}};
}

void LoginApiRequest::Forget() {
  ForceStop();
  Email = Password = "";
}

WebForm LoginServiceApiRequest::CreateForm() {
  if (Driver.empty()) {
    LogError(engine::FullNameOf(typeid(*this)) + " require to set 'Driver' first!", this);
  }
  WebForm form{{"driver", Driver}};
  switch (type) {
    case ZevLoginServiceType::token:
      form.Add("token", Token);
      break;
    case ZevLoginServiceType::access_token:
      form.Add("access_token", AccessToken);
      break;
    case ZevLoginServiceType::code:
      engine::LogInfo("[LoginServiceApiRequest] Adding code type", this);
      form.Add("code", Code);
      break;
    case ZevLoginServiceType::codeNtoken:
      form.Add("token", Token);
      form.Add("code", Code);
      break;
    case ZevLoginServiceType::address:
      form.Add("signature", Signature);
      form.Add("address", Address);
      break;
    case ZevLoginServiceType::apple:
      AddIfAny(form, "name", Name);
      AddIfAny(form, "email", Email);
      AddIfAny(form, "code", Code);
      AddIfAny(form, "id", Id);
      break;
    default:
      LogError("[LoginServiceApiRequest] Error! Set type first", this);
  }
  return form;
}

void LoginServiceApiRequest::Forget() {
  ForceStop();
  Code = AccessToken = Token = Signature = Address = Name = Email = Id = "";
}

WebForm RegisterApiRequest::CreateForm() {
  WebForm form{{"email", Email}, {"password", Password}};
  AddIfAny(form, "partner", Partner);
  AddIfAny(form, "ref", Ref);
  return form;
}

void RegisterApiRequest::Forget() {
  ForceStop();
  Email = Password = Partner = Ref = "";
}

WebForm ReferralRegisterApiRequest::CreateForm() {
  WebForm form{{"ref", ReferralId}};
  engine::LogInfo("referral form data:" + form.Encode().body, this);
  return form;
}

}  // namespace zevrin::session
