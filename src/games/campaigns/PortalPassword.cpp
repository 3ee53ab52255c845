/*
 * Lets people into a closed space by a password that the backend checks. CheckPass() sends what is
 * typed, and the answer either loads the scene or shows that it was wrong and has it typed again.
 * Apart from that, a fetched list of settings can bring up the enter button.
 */
#include "games/campaigns/PortalPassword.h"

#include "content/AddressableSceneLoader.h"
#include "session/BaseZevResponse.h"
#include "session/Environment.h"
#include "session/ReadAnswer.h"
#include "session/Toast.h"
#include "ui/AppConstants.h"
#include "world/media/Fetching.h"

namespace zevrin::games::campaigns {

using namespace engine;

namespace {

struct PostPasswordCheck {
  std::string key;
  std::string password;
};
BOOST_DESCRIBE_STRUCT(PostPasswordCheck, (), (key, password))
using PasswordAnswer = session::ZevResponse<bool>;

/// Its value may be a secret, and isn't read.
struct Config {
  std::string name;
};
BOOST_DESCRIBE_STRUCT(Config, (), (name))
using ConfigArray = session::ZevResponse<std::vector<Config>>;

}  // namespace

void PortalPassword::WhenCreated() {
  CloseCanvas();
  OpenBtnEnter();
  PassIncorrect->SetActive(false);
}

void PortalPassword::OpenCanvas() {
  if (!PasswordCanvas) return LogWarning("PasswordCanvas is not assigned!", this);
  PasswordCanvas->SetActive(true);
}

void PortalPassword::CloseCanvas() {
  if (PasswordCanvas) PasswordCanvas->SetActive(false);
}

void PortalPassword::CheckPass() {
  if (!MayStart()) return;
  // Comes after MayStart(), so a press that starts no request leaves the message as it is.
  PassIncorrect->SetActive(false);
  Start(session::BearerPostJson(session::ApiUrl("/api/v1/passkey/verify"),
                                ToJson(PostPasswordCheck{PassKey, PasswordInput->Text()}),
                                session::SpacesMay::Send));
}

void PortalPassword::Succeed(const WebRequest& request) {
  session::LogAnswer(request);
  const auto answer = session::ReadAnswer<PasswordAnswer>(request);
  // An answer that can't be read neither opens the space nor calls the password wrong.
  if (!answer) return;
  if (answer->data) return MoveToScene();
  PassIncorrect->SetActive(true);
  PasswordInput->TypeAgain();
}

// A request that failed says nothing about the password, so `PassIncorrect` stays hidden and a
// general failure is shown instead.
void PortalPassword::Fail(const WebRequest& request) {
  session::LogFailure(request);
  session::ShowFailure(session::Outcome::Of(request), ui::AppConstants::Error);
}

void PortalPassword::MoveToScene() {
  Ref(Owner().Get<content::AddressableSceneLoader>())->LoadSceneAsync(RoomName);
}

Routine PortalPassword::LoadConfig() {
  const WebRequest request = world::media::Fetch(url);
  const auto end = request.Completion();
  co_await end;
  const auto list = world::media::ReadList(request);
  // After a connection error `OnLoaded` isn't raised. Other answers without a usable list go on
  // with a blank Json in its place.
  if (request.Result() == WebResult::ConnectionError) co_return;
  const auto entries = FromJson<ConfigArray>(list.value_or(Json())).data;
  if (std::ranges::count(entries, "portalSJ", &Config::name) > 0) OpenBtnEnter();
  OnLoaded.Raise();
}

}  // namespace zevrin::games::campaigns
