/*
 * Signs the last person in again by handing his stored token to ZevLogin. WhenStarted() goes on to
 * SignIn() unless ZevLogin is already trying a token; SignIn() restores the credentials and gives
 * up if they name no driver or the shared flag is set. GetFilePath() and ReadFileContents() take
 * no part in that.
 */
#include "session/ZevAutoLogin.h"

#include <algorithm>
#include <array>

#include "engine/core/Console.h"
#include "engine/platform/Files.h"
#include "engine/platform/Folders.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Texts.h"
#include "session/Constants.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::session {

using engine::LogInfo;

namespace {

constexpr std::array<std::string_view, 5> kTokenDrivers = {
    Constants::DRIVER_PASSWORD, Constants::DRIVER_GOOGLE, Constants::DRIVER_OTON,
    Constants::DRIVER_STANDALONE, Constants::DRIVER_APPLE};

}  // namespace

std::string ZevAutoLogin::GetFilePath() const {
  const std::string folder = engine::Folders::Persistent();
  LogInfo("[ZevAutoLogin] GetUsernameFromPath path " + folder, this);
  const auto parts = engine::Split(folder, "/");
  // "C:/Users/ann/AppData" has "ann" as its third part. A folder with fewer than three parts
  // leaves the name empty.
  const std::string user = parts.size() > 2 ? parts[2] : "";
  LogInfo("[ZevAutoLogin] GetUsernameFromPath user name " + user, this);
  const std::string path =
      R"(C:\Users\)" + user + R"(\AppData\Local\Packages\Zevrin\LocalState\userToken.txt)";
  LogInfo("[ZevAutoLogin] GetFilePath final file path " + path, this);
  return path;
}

std::string ZevAutoLogin::ReadFileContents(const std::string& path) const {
  try {
    // The check can throw as well as the reading, so both are inside the try and end in "".
    if (std::filesystem::exists(path)) return engine::ReadFile(path);
    engine::LogError("[ZevAutoLogin] User token file does not exist.", this);
  } catch (const std::exception& failure) {
    engine::LogError(std::string("[ZevAutoLogin] Error reading user token file: ") + failure.what(),
                     this);
  }
  return "";
}

void ZevAutoLogin::WhenCreated() {
  if (!instance) instance = this;
  Owner().KeepAcrossScenes();
}

/// A token that came with the start, as by a link, is tried first.
void ZevAutoLogin::WhenStarted() {
  if (!ZevLogin::instance->IsTryingToken()) SignIn();
}

void ZevAutoLogin::SignIn() {
  auto& login = *ZevLogin::instance;
  login.RestoreLoginCredentials();
  if (login.Driver().empty()) {
    return LogInfo("[ZevAutoLogin] Stop auto-login! Empty driver", this);
  }
  // A profile that is already there counts as a sign-in, and the flag then stops later calls too.
  if (ZevConfig::IsLoggedIn()) autoLoggedInThisSession->Set(true);
  if (autoLoggedInThisSession->Get()) {
    return LogInfo("[ZevAutoLogin] Stop auto-login! Already logged in this session!", this);
  }

  if (login.Driver() == Constants::DRIVER_WALLET_CONNECT) {
    LogInfo("[ZevAutoLogin] Try Auto Login! driver:wallet-connect", this);
    LogInfo("[ZevAutoLogin] There is no listener for auto login for driver:wallet-connect", this);
  } else {
    // This matters for the log line alone: the token is handed over whether or not the driver is
    // in the list.
    const bool isKnown = std::ranges::find(kTokenDrivers, login.Driver()) != kTokenDrivers.end();
    LogInfo("[ZevAutoLogin] Try Auto Login! driver:" + (isKnown ? login.Driver() : " auto"), this);
    login.OnRightToken(login.Token());
  }
  // Raised for wallet-connect too, although no token was handed over.
  OnAutoLoginStarted.Raise();
}

}  // namespace zevrin::session
