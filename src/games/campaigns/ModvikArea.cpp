/*
 * Runs an event area: texts for its arcs, a countdown, a gate, a ticket and a platform. The pieces
 * don't call each other; the scene connects them through their methods and events. The arcs' texts
 * come from the backend once the scene starts, while the ticket is kept in the device's
 * preferences.
 */
#include "games/campaigns/ModvikArea.h"

#include "engine/loop/Clock.h"
#include "engine/platform/Preferences.h"
#include "engine/text/Format.h"
#include "session/AbstractZevAPIRequest.h"
#include "session/BaseZevResponse.h"
#include "session/Environment.h"
#include "session/PlainRequests.h"
#include "session/ReadAnswer.h"

namespace zevrin::games::campaigns {

using namespace engine;

namespace {

constexpr std::string_view kTicketKey = "ticket1";

using TextResponse = std::map<std::string, std::string>;  // by the arc's name
using ModvikResponse = session::ZevResponse<TextResponse>;

}  // namespace

void ModvikArc::Numbers() {
  Owner().name = ArcName(NumberArc);
  TextOnUp->text = ToText(NumberArc);
}

void ModvikGetText::WhenStarted() {
  StopRoutines();
  SendRequest();
}

void ModvikGetText::SendRequest() {
  if (key.empty()) return LogError("[ZevConfigsLoader] config key is not set", this);
  StartRoutine(Load());
}

Routine ModvikGetText::Load() {
  const WebRequest request = session::BearerGet(session::ApiUrl(path + key));
  co_await session::AbstractZevAPIRequest::WebRequest_StandardRoutine(request);
  if (request.Result() != WebResult::Success) {
    LogInfo(request.Error());
    co_return;
  }
  LogInfo(request.Body());
  const auto answer = session::ReadAnswer<ModvikResponse>(request);
  if (!answer) co_return;
  for (std::size_t number = 0; number < kArcs; ++number) {
    const auto text = answer->data.find(ArcName(number));
    // Skips an arc that the scene hasn't assigned as well as one without a text in the answer.
    if (arcs_[number] && text != answer->data.end()) arcs_[number]->SetTextToArc(text->second);
  }
}

void ModvikTimerGate::EachFrame() {
  seconds -= static_cast<float>(Clock::Delta());
  // Rounds down, so 61.5 seconds make 61 whole ones, 1 minute, and the text 1:01.
  const int whole = static_cast<int>(std::floor(seconds));
  const int minutes = static_cast<int>(std::floor(whole / 60.0));
  timerText->text = Format("{0:0}:{1:00}", minutes, whole - 60 * minutes);
  if (seconds <= 0) EndTimer.Raise();
}

void GatesModvik::OpenGate() {
  for (const auto& leaf : {Lgate, Rgate}) {
    Tween::LocalRotation(leaf->GetTransform(), Quaternion::identity, 3);
  }
  // The way is free at once, while the leaves still turn for 3 seconds.
  Blocker->SetActive(false);
}

void ticketsModvik::GetTicket1() {
  Preferences::Set(kTicketKey, 1);
  Show();
}

void ticketsModvik::Show() {
  const bool isOwned = Preferences::Int(kTicketKey) == 1;
  ticket1->SetActive(!isOwned);
  ticket1UI->SetActive(isOwned);
}

void ModvikTravelPlatform::MovePlatform() {
  Collider->SetActive(true);
  // Ends an earlier trip first, so that two tweens don't move the platform at the same time.
  travel_.Stop();
  const auto getBack = [self = Ref(this)] {
    if (self) self->GetBackPlatform();
  };
  travel_ = Tween::Position(GetTransform(), Point->Position(), Speed, {.whenDone = getBack});
}

void ModvikTravelPlatform::GetBackPlatform() {
  travel_.Stop();
  Collider->SetActive(false);
  SceneObject& floor = GetTransform().Children().at(0)->Owner();
  // The floor is inactive while the platform jumps, so that those standing on it stay at the
  // destination. It needs at least one child, or at() throws.
  floor.SetActive(false);
  GetTransform().SetPosition(startingPoint_);
  floor.SetActive(true);
}

}  // namespace zevrin::games::campaigns
