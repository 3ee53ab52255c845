/*
 * Runs one shared pop-up through its panels: the first one created claims Instance, wires its
 * buttons and, if told to, shows or hides itself at once. The address from SetEmail and the
 * accepted Password wait here until OnSuccessfullySignedIn copies both to ZevLogin. AuthPopUpCall
 * reaches the pop-up through Instance, and waits for it when showing but not when hiding.
 */
#include "session/AuthPopUp.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"
#include "engine/text/Texts.h"
#include "session/ZevLogin.h"
#include "ui/Extensions.h"

namespace zevrin::session {

using engine::LogInfo;

namespace {

constexpr auto kMissing = "AuthPopUp.Instance is null";
constexpr auto kBetweenLinks = "  ·  ";

}  // namespace

void AuthPopUp::WhenCreated() {
  // A second pop-up leaves before it wires anything, so the first keeps Instance.
  if (Instance) return engine::Destroy(this);
  Instance = this;
  for (const auto& panel : panels) panel->RevealElements(false);
  GenericPanelHandlerUI::WhenCreated();
  for (const auto& button : returnToEmailButton) {
    ui::SetSingleListener(*button, this, &AuthPopUp::ReturnToEmail);
  }
  if (forgotPasswordButton) {
    ui::SetSingleListener(*forgotPasswordButton, this, &AuthPopUp::ForgotPasswordListener);
  }
  ShowTerms(tosAndPolicyString);
  if (isShowOrHideOnAwake) SetPanel(isAwakeActive);
}

void AuthPopUp::SetEmail(const std::string& email) {
  email_ = email;
  for (const auto& label : emailTexts) label->text = email;
}

void AuthPopUp::SetPanel(bool isActive) {
  Owner().SetActive(isActive);
  if (isActive) EnablePanel(kEmail);
}

void AuthPopUp::SetPanel(int index, bool isActive) {
  const auto& panel = panels.at(static_cast<std::size_t>(index));
  // Hiding a panel hides these as well, whether that panel uses them or not.
  if (bottomElements) bottomElements->SetActive(isActive && panel->isUseBottomElements);
  GenericPanelHandlerUI::SetPanel(index, isActive);
}

void AuthPopUp::ShowTerms(const std::string& format) {
  tosAndPolicyString = format;
  if (!tosAndPolicyText) return;
  const auto& links = Environment::Instance().Current();
  auto parts = engine::Split(format, kBetweenLinks);
  for (auto& part : parts) {
    part = engine::Format(part, links.termsOfSaleLink, links.privacyPolicyLink);
  }
  // The links are filled in by now. If termsOfSaleLink is empty and there are two parts, the one
  // with {0} goes and the separator with it; a single part stays even with an empty link.
  if (parts.size() > 1) {
    std::erase_if(parts, [](const auto& part) { return part.find("<link=>") != part.npos; });
  }
  tosAndPolicyText->text = engine::Join(parts, kBetweenLinks);
}

void AuthPopUp::ReturnToEmail() {
  if (ZevLogin::instance) ZevLogin::instance->GiveUp();
  EnablePanel(kEmail);
}

void AuthPopUp::ForgotPasswordListener() {
  EnablePanel(kRecover);
  LogInfo("ForgotPasswordListener", this);
}

void AuthPopUp::OnSuccessfullySignedIn(const std::string& driver, const std::string& token) {
  // Needs a living ZevLogin, and the address and Password set beforehand.
  auto& login = *ZevLogin::instance;
  login.SetDriver(driver);
  login.SetLogin(email_);
  login.SetPassword(Password);
  login.SetToken(token);
  login.SaveLoginCredentials();
  LogInfo("[Zev] AuthPopUp OnSuccessfullySignedIn", this);
}

void AuthPopUpCall::AuthPopUpDisableCall() {
  if (!AuthPopUp::Instance) return engine::LogError(kMissing, this);
  AuthPopUp::Instance->SetPanel(false);
}

engine::Routine AuthPopUpCall::ShowPopUp() {
  constexpr double kPause = 0.5, kPatience = 10;  // seconds
  for (double waited = 0; !AuthPopUp::Instance; waited += kPause) {
    // After the 20th pause waited is 10, which is not above kPatience, so it gives up after the
    // 21st, at 10.5 seconds.
    if (waited > kPatience) co_return engine::LogError(kMissing, this);
    LogInfo("[AuthPopUpCall] AuthPopUpEnableCall() - AuthPopUp.Instance == null", this);
    co_await engine::Delay(kPause);
  }
  AuthPopUp::Instance->SetPanel(true);
}

}  // namespace zevrin::session
