#pragma once
#include "session/BaseZevApiRequest.h"
#include "session/Constants.h"

namespace zevrin::session {

struct Token {
  std::string token;
  bool require_2fa = false;  // the token is then good for the second factor only
};
BOOST_DESCRIBE_STRUCT(Token, (), (token, require_2fa))

struct LoginResponse : ZevResponse<Token> {
  static constexpr bool isSecret = true;
  bool IsComplete() const { return !data.token.empty(); }
};
BOOST_DESCRIBE_STRUCT(LoginResponse, (ZevResponse<Token>), ())

// Whoever lets people sign in tells them himself why they can't.

/// Signs in by e-mail address and password.
class LoginApiRequest : public BaseZevApiPostRequest<LoginResponse> {
 public:
  std::string Email;
  std::string Password;
  std::string Driver = Constants::DRIVER_PASSWORD;

  /// Gives up what is under way, and forgets whom it was about.
  void Forget();

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/auth/login"); }
  engine::WebForm CreateForm() override;
  bool TellsFailure() const override { return false; }
};
BOOST_DESCRIBE_STRUCT(LoginApiRequest, (BaseZevApiPostRequest<LoginResponse>),
                      (Email, Password, Driver))

/// What somebody shows to prove who he is.
enum class ZevLoginServiceType { token, access_token, code, codeNtoken, address, apple };
BOOST_DESCRIBE_ENUM(ZevLoginServiceType, token, access_token, code, codeNtoken, address, apple)

/// Signs in by what another service says, or gives the second factor. All fields keep their values;
/// the type tells which of them are sent.
class LoginServiceApiRequest : public BaseZevApiPostRequest<LoginResponse> {
 public:
  ZevLoginServiceType type = ZevLoginServiceType::token;
  std::string Driver;
  std::string Code;
  std::string AccessToken;
  std::string Token;
  std::string Signature;
  std::string Address;
  std::string Name;
  std::string Email;
  std::string Id;

  void SetType(ZevLoginServiceType to) { type = to; }
  void SetTypeToken() { type = ZevLoginServiceType::token; }
  void SetTypeAccessToken() { type = ZevLoginServiceType::access_token; }
  void SetTypeCode() { type = ZevLoginServiceType::code; }
  void SetTypeCodeNToken() { type = ZevLoginServiceType::codeNtoken; }
  void SetTypeAddress() { type = ZevLoginServiceType::address; }
  void SetTypeApple() { type = ZevLoginServiceType::apple; }
  void SetCode(const std::string& code) { Code = code; }
  void SetToken(const std::string& token) { Token = token; }
  void SetAddress(const std::string& address) { Address = address; }
  void SetSignature(const std::string& signature) { Signature = signature; }
  void SetDriver(const std::string& driver) { Driver = driver; }
  void SendRequest() { Send(); }
  void Forget();

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/auth/login"); }
  engine::WebForm CreateForm() override;
  bool TellsFailure() const override { return false; }
};
BOOST_DESCRIBE_STRUCT(LoginServiceApiRequest, (BaseZevApiPostRequest<LoginResponse>),
                      (type, Driver, Code, AccessToken, Token, Signature, Address, Name, Email, Id,
                       SetType, SetTypeToken, SetTypeAccessToken, SetTypeCode, SetTypeCodeNToken,
                       SetTypeAddress, SetTypeApple, SetCode, SetToken, SetAddress, SetSignature,
                       SetDriver, SendRequest))

/// Makes an account and signs in.
class RegisterApiRequest : public BaseZevApiPostRequest<LoginResponse> {
 public:
  std::string Email;
  std::string Password;
  std::string Partner;
  std::string Ref;  // the code of whoever brought the person here

  void Forget();

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/auth/register"); }
  engine::WebForm CreateForm() override;
  bool TellsFailure() const override { return false; }
};
BOOST_DESCRIBE_STRUCT(RegisterApiRequest, (BaseZevApiPostRequest<LoginResponse>),
                      (Email, Password, Partner, Ref))

struct Result {
  bool result = false;
};
BOOST_DESCRIBE_STRUCT(Result, (), (result))
using ForgotPasswordResponse = ZevResponse<Result>;

/// Asks for a mail that leads to a new password. The result tells whether one was sent.
class ForgotPasswordApiRequest : public BaseZevApiPostRequest<ForgotPasswordResponse> {
 public:
  std::string Email;

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/auth/forgot-password"); }
  engine::WebForm CreateForm() override { return {{"email", Email}}; }
  bool TellsFailure() const override { return false; }
};
BOOST_DESCRIBE_STRUCT(ForgotPasswordApiRequest, (BaseZevApiPostRequest<ForgotPasswordResponse>),
                      (Email))

struct AuthExistsResponse : ZevResponse<std::optional<bool>> {
  bool IsComplete() const { return data.has_value(); }
};
BOOST_DESCRIBE_STRUCT(AuthExistsResponse, (ZevResponse<std::optional<bool>>), ())

/// Asks whether there is an account for an e-mail address.
class AuthExistsApiRequest : public BaseZevApiPostRequest<AuthExistsResponse> {
 public:
  std::string Email;
  std::string Driver = Constants::DRIVER_PASSWORD;

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/auth/exists"); }
  engine::WebForm CreateForm() override { return {{"email", Email}, {"driver", Driver}}; }
  bool JustAsks() const override { return true; }
};
BOOST_DESCRIBE_STRUCT(AuthExistsApiRequest, (BaseZevApiPostRequest<AuthExistsResponse>),
                      (Email, Driver))

using AuthSignResponse = ZevResponse<std::string>;

/// Asks for the text that a wallet must sign to prove whose it is.
class AuthSignRequest : public BaseZevApiPostRequest<AuthSignResponse> {
 public:
  std::string Address;
  void SetAddress(const std::string& address) { Address = address; }

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/auth/sign"); }
  engine::WebForm CreateForm() override { return {{"address", Address}}; }
  bool JustAsks() const override { return true; }
};
BOOST_DESCRIBE_STRUCT(AuthSignRequest, (BaseZevApiPostRequest<AuthSignResponse>),
                      (Address, SetAddress))

/// Somebody's account, as the referral programme sees it.
struct ZevUser {
  int id = 0;
  std::string email;
  std::string driver;
  bool is_group = false;
  std::string subscribe_email;
  std::string from_demoroom;
  int market_user_id = 0;
  int sponsor_id = 0;
};
BOOST_DESCRIBE_STRUCT(ZevUser, (),
                      (id, email, driver, is_group, subscribe_email, from_demoroom, market_user_id,
                       sponsor_id))
using ReferralResponse = ZevResponse<ZevUser>;

/// Tells who brought the person here.
class ReferralRegisterApiRequest : public BaseZevApiBearerPostRequest<ReferralResponse> {
 public:
  std::string ReferralId;

 protected:
  std::string CreateUrl() override { return ApiUrl("/api/v1/referral/register"); }
  engine::WebForm CreateForm() override;
  bool TellsFailure() const override { return false; }
};
BOOST_DESCRIBE_STRUCT(ReferralRegisterApiRequest, (BaseZevApiBearerPostRequest<ReferralResponse>),
                      (ReferralId))

}  // namespace zevrin::session
