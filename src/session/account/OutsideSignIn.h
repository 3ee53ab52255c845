#pragma once
#include "engine/ui/Button.h"
#include "session/SignInRequests.h"
#include "session/WebViewHandler.h"
#include "ui/PlayerPrefsStringSaver.h"

// Ways to sign in by what a wallet or the partner Oton says. ZevLogin finishes each of them.

namespace zevrin::session::account {

/// Hands the scene the text that a wallet must sign, and notes that this is how he signs in.
class ZevWalletConnect : public engine::Component {
 public:
  inline static engine::Ref<ZevWalletConnect> Instance;  // the newest

  engine::Ref<AuthSignRequest> authSignRequest;
  engine::Event<std::string> OnSignValueComes;

 protected:
  void WhenCreated() override { Instance = this; }
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  void OnSignSuccess(const AuthSignResponse& response);
  void OnSignError(engine::WebResult result, const std::string& error);
};
BOOST_DESCRIBE_STRUCT(ZevWalletConnect, (), (authSignRequest, OnSignValueComes))

/// Somebody's account at Oton.
struct OtonData {
  int id = 0;
  std::string email;
  std::string ref;
  std::string packet;
  int _2fa = 0;
  std::string auth;  // the backend takes it for a proof
};
BOOST_DESCRIBE_STRUCT(OtonData, (), (id, email, ref, packet, _2fa, auth))

struct OtonResponse : ZevResponse<OtonData> {
  static constexpr bool isSecret = true;
  int code = 0;
  std::string signature;
};
BOOST_DESCRIBE_STRUCT(OtonResponse, (ZevResponse<OtonData>), (code, signature))

/// Asks Oton whose a token is that its page has sent.
class OtonApiRequest : public BaseZevApiPostRequest<OtonResponse> {
 public:
  std::string app;
  std::string token;

 protected:
  std::string CreateUrl() override { return Environment::Instance().Current().otonApiLink; }
  engine::WebForm CreateForm() override;
};
BOOST_DESCRIBE_STRUCT(OtonApiRequest, (BaseZevApiPostRequest<OtonResponse>), (app, token))

/// Signs in who comes back from Oton's page with a token.
class ZevOton : public engine::Component {
 public:
  inline static engine::Ref<ZevOton> instance;  // the first

  engine::Ref<OtonApiRequest> otonApiRequest;
  engine::Ref<LoginServiceApiRequest> loginServiceApiRequest;  // that of ZevLogin
  engine::Ref<ui::PlayerPrefsStringSaver> tokenSaver;

  void SendOtonRequest(const std::string& app, const std::string& token);

 protected:
  void WhenCreated() override;
  void WhenEnabled() override;
  void WhenDisabled() override;

 private:
  template <class Change>
  void ChangeListeners(Change change);
  void OnOtonSuccess(const OtonResponse& response);
  void OnLoginSuccess(const LoginResponse& response);
  void OnError(engine::WebResult result, const std::string& error);
  void GoOnWithoutIt();
  void GiveUp() { otonApiRequest->ForceStop(); }
  /// Others use the same request to sign in.
  bool IsOtonRequest() const;
};
BOOST_DESCRIBE_STRUCT(ZevOton, (),
                      (otonApiRequest, loginServiceApiRequest, tokenSaver, SendOtonRequest))

/// A button that opens Oton's page. Where there is none, its object isn't seen.
class OtonAuth : public engine::Component {
 public:
  engine::Ref<engine::Button> button;  // none: the one on its object
  engine::Ref<WebViewHandler> webViewHandler;

 protected:
  void WhenCreated() override;

 private:
  void OpenPage() { webViewHandler->OpenWebView(Environment::Instance().Current().otonLink); }
};
BOOST_DESCRIBE_STRUCT(OtonAuth, (), (button, webViewHandler))

}  // namespace zevrin::session::account
