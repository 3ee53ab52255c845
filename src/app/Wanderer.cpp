/*
 * Plays a visitor who gets about by himself. Once he and somebody else have a body, his routine
 * dresses him, takes the steering from the person and then goes round without end: stroll, greet,
 * wave, pause. Chat messages are answered beside that routine, at any time. Both ways of speaking
 * share the count of lines and the time of the last one, so an answer also puts off his next
 * unasked line.
 */
#include "app/Wanderer.h"

#include <array>

#include "app/PlayerAvatar.h"
#include "app/Presence.h"
#include "engine/loop/Clock.h"
#include "engine/math/Random.h"
#include "engine/scene/SharedVariable.h"
#include "player/GlidelCapsulePawn.h"
#include "rooms/QuellinRoomControl.h"
#include "rooms/ZevChatGui.h"

namespace zevrin::app {

using engine::Quaternion, engine::Vector3;
using player::GlidelCapsulePawn;
using rooms::ZevChatGui;

namespace {

constexpr std::array kLines = {"Hello! Nice to see you.", "I like it here.",
                               "Have you seen the other spaces yet?", "Shall we go for a walk?"};

/// The usual clothes are everybody's.
void Dress() {
  constexpr std::pair<std::string_view, int> kClothes[] = {{"HairVariant", 1},
                                                           {"HairColorVariant", 3},
                                                           {"TopColorVariant", 2},
                                                           {"BottomColorVariant", 1}};
  for (const auto& [part, variant] : kClothes) {
    engine::Assets::Load<engine::SharedInt>("variables/" + std::string(part))->Set(variant);
  }
}

GlidelCapsulePawn* Body() {
  const auto* avatar = PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
  return avatar ? avatar->Owner().Get<GlidelCapsulePawn>() : nullptr;
}

/// None if nobody else is here.
const engine::Transform* SomebodyElse() {
  const auto* people = Presence::Instance->Owner().Get<rooms::QuellinRoomControl>();
  for (const auto& person : people->RoomClientInfos()) {
    if (person.pawn) return &person.pawn->GetTransform();
  }
  return nullptr;
}

void LookAt(GlidelCapsulePawn& body, const Vector3& place) {
  // Without the difference in height he looks level, also at somebody who stands higher.
  const Vector3 way = engine::ProjectOnPlane(place - body.GetTransform().Position(), Vector3::up);
  body.SetLookRotation(Quaternion::LookRotation(way));
}

}  // namespace

void Wanderer::WhenStarted() {
  spokeAt_ = engine::Clock::Now();
  ZevChatGui::OnMessageReceived.Add(this, &Wanderer::Answer);
  StartRoutine(Live());
}

engine::Routine Wanderer::Live() {
  while (!Body() || !SomebodyElse()) co_await engine::NextFrame();
  Dress();
  PlayerAvatar::Current->SetSteered(false);
  const Vector3 home = Body()->GetTransform().Position();
  for (;;) {
    const float angle = engine::Random::Range(0.0f, 360.0f);
    // Counted from home, not from where he stands, so that the strolls don't add up and lead him
    // away. Each goal is range away from home, in a random direction.
    co_await StrollTo(home + Quaternion::Euler(0, angle, 0) * Vector3{0, 0, range});
    Greet();
    PlayerAvatar::Current->MakeGesture(Gesture::Wave);
    co_await engine::Delay(pauseSeconds);
  }
}

engine::Routine Wanderer::StrollTo(Vector3 place) {
  const double end = engine::Clock::Now() + strollSeconds;
  // The time limit ends a stroll whose goal he can't reach. The body is looked up again after each
  // frame, as it may be gone by then.
  while (Body() && engine::Clock::Now() < end &&
         engine::Distance(Body()->GetTransform().Position(), place) > 0.5f) {
    LookAt(*Body(), place);
    Body()->SetMoveDirection(Vector3::forward * 0.4f);
    co_await engine::NextFrame();
  }
  if (Body()) Body()->SetMoveDirection({});
}

/// The first answer is a greeting by name.
void Wanderer::Answer(const std::string& author, const std::string&) {
  const auto* self = PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
  // Else he would answer his own lines if the chat brings them back. Somebody of the same name
  // gets no answer either.
  if (!self || author == self->playerName) return;
  // The exchange comes first, so that the first message uses up the greeting by name even if he
  // has said too much for it.
  const bool isFirst = !std::exchange(hasAnswered_, true) && said <= 1;
  isFirst ? Say("Hello, " + author + "!") : SayNext();
}

void Wanderer::Greet() {
  auto* body = Body();
  const auto* other = SomebodyElse();
  if (!body || !other) return;
  LookAt(*body, other->Position());
  // The first line waits for nothing, later ones for a silence that his answers start anew.
  if (said == 0 || engine::Clock::Now() > spokeAt_ + silence) SayNext();
}

void Wanderer::SayNext() {
  // The greeting by name counts, too, and takes a line's place: after the first line said is 1,
  // the greeting makes it 2, and kLines[1] is left out. After four he says no more of these.
  if (said < kLines.size()) Say(kLines[said]);
}

void Wanderer::Say(const std::string& line) {
  ++said;
  spokeAt_ = engine::Clock::Now();
  ZevChatGui::OnUserMessageSent.Raise(line);
}

}  // namespace zevrin::app
