/*
 * Loads the account's look, puts it on and afterwards sends each lasting change back. Begin starts
 * this anew whenever the profile is set, and clears the choices if nobody is signed in. Keep is
 * the one long routine; Ask hands it the backend's answers through kept_, which stays as it was
 * when a request fails.
 */
#include "app/LookKeeper.h"

#include "engine/core/Console.h"
#include "engine/scene/SceneObject.h"
#include "session/BaseZevApiRequest.h"
#include "session/ReadAnswer.h"
#include "session/ZevConfig.h"

namespace zevrin::app {

using namespace engine;
using avatar::Look;
using session::ZevConfig;

namespace {

struct KeptLook {
  Look look;
};
BOOST_DESCRIBE_STRUCT(KeptLook, (), (look))

std::string Address() {
  return session::ApiUrl("/api/v1/avatar/look");
}

}  // namespace

void LookKeeper::WhenEnabled() {
  ZevConfig::onProfileSet.Add(this, &LookKeeper::Begin);
  Begin();
}

void LookKeeper::WhenDisabled() {
  ZevConfig::onProfileSet.Remove(this, &LookKeeper::Begin);
  StopRoutines();
}

void LookKeeper::Begin() {
  // An old answer would end Keep's first loop before this account's look has come.
  kept_.reset();
  keeping_.Stop();
  if (ZevConfig::IsLoggedIn()) {
    keeping_ = StartRoutine(Keep());
  } else {
    Wear({});
  }
}

Routine LookKeeper::Keep() {
  constexpr double kPause = 0.3, kAgain = 5;  // seconds: one choice follows another
  const Look before = Worn();
  for (;; co_await Delay(kAgain)) {
    co_await Ask(WebRequest("GET", Address()));
    if (kept_) break;
  }
  // If he has chosen something while the answer was on its way, his choice stays, and the loop
  // below sends it.
  if (Worn() == before) Wear(*kept_);
  for (;; co_await NextFrame()) {
    if (Worn() == *kept_) continue;
    co_await Delay(kPause);
    const Look worn = Worn();
    WebForm form;
    form.Add("look", WriteJson(ToJson(worn)));
    co_await Ask(WebRequest("POST", Address(), form));
    // The backend hasn't confirmed what was sent, so the next try waits longer.
    if (*kept_ != worn) co_await Delay(kAgain);
  }
}

Routine LookKeeper::Ask(WebRequest request) {
  session::AddBearer(request);
  request.Send();
  co_await request.Completion();
  if (request.Result() != WebResult::Success) {
    LogWarning("The look can't be kept: " + request.Error(), this);
    co_return;
  }
  const auto answer = session::ReadAnswer<session::ZevResponse<KeptLook>>(request);
  if (answer) kept_ = answer->data.look;
}

Look LookKeeper::Worn() const {
  Look look;
  for (const auto& part : parts) {
    // Zero is left out, and Wear sets 0 for what is missing, so both ways agree.
    if (const int chosen = part.choice->Get()) look[part.name] = chosen;
  }
  return look;
}

void LookKeeper::Wear(const Look& look) {
  for (const auto& part : parts) {
    const auto chosen = look.find(part.name);
    part.choice->Set(chosen == look.end() ? 0 : chosen->second);
  }
}

}  // namespace zevrin::app
