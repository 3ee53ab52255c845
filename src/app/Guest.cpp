#include "app/Guest.h"

#include "engine/loop/Clock.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Encoding.h"
#include "engine/text/Hash.h"
#include "session/Constants.h"
#include "session/ZevConfig.h"
#include "session/ZevLogin.h"

namespace zevrin::app {

using session::ZevConfig, session::ZevLogin;

void Guest::WhenStarted() {
  StartRoutine(SignIn());
}

engine::Routine Guest::SignIn() {
  constexpr double kAgain = 5;  // seconds
  co_await engine::NextFrame();
  while (!ZevConfig::IsLoggedIn()) {
    auto& login = *ZevLogin::instance;
    if (!login.IsWaitingForGetProfileResponse()) {
      const std::string name =
          Name.empty() ? "Guest" + std::to_string(100 + engine::SecureRandom(900)) : Name;
      const std::string home = engine::ToHex(engine::RandomOctets(6)) + ".guests.zevrin.example";
      login.SetDriver(session::Constants::DRIVER_PASSWORD);
      login.registerRequest->Email = name + "@" + home;
      login.registerRequest->Password = engine::ToHex(engine::RandomOctets(16));
      login.registerRequest->Send();
    }
    for (double waited = 0; waited < kAgain && !ZevConfig::IsLoggedIn();) {
      co_await engine::NextFrame();
      waited += engine::Clock::UnscaledDelta();
    }
  }
}

}  // namespace zevrin::app
