/*
 * Steers the spark towards a goal that is either a place noted once or a point beside a person,
 * worked out afresh in each frame. GoTo and Follow each clear what the other has set, so the last
 * order wins.
 */
#include "app/AssistantBody.h"

#include "app/PlayerAvatar.h"
#include "app/Presence.h"
#include "assistant/world/Hands.h"
#include "engine/loop/Clock.h"
#include "rooms/QuellinRoomControl.h"

namespace zevrin::app {

using engine::Ref, engine::SceneObject, engine::Vector3;

namespace {

constexpr Vector3 kBeside{-0.9f, 0, 0.9f};  // somebody whom it follows

rooms::QuellinPawn* Player() {
  return PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
}

// The offset turns with the person: who stands at (2, 0, 3) without rotation has the spark at
// (1.1, 0, 3.9).
Vector3 Beside(const engine::Transform& person) {
  return person.Position() + person.Rotation() * kBeside;
}

}  // namespace

void AssistantBody::WhenEnabled() {
  if (!Player()) return;
  ComeBack();
  // Without this it would float over from wherever it was when enabled.
  GetTransform().SetPosition(Beside(Player()->GetTransform()));
  // What it uses, it uses for him: on a seat it is he who sits down.
  Owner().Need<assistant::world::InteractorBehaviour>().interactionManager =
      Player()->Owner().Get<player::interaction::InteractionManager>();
}

void AssistantBody::GoTo(Ref<SceneObject> destination) {
  followed_ = nullptr;
  // Noted once: if the destination moves later, the spark doesn't go after it.
  goal_ = destination->GetTransform().Position();
}

void AssistantBody::Follow(Ref<SceneObject> person) {
  followed_ = person;
  goal_.reset();
}

void AssistantBody::ComeBack() {
  Follow(&Ref(Player())->Owner());
}

void AssistantBody::CallPeople(const std::string& mark) {
  const auto call = [&](rooms::QuellinPawn* pawn) {
    // Built from playerName and not from the present name, so marking twice still gives "@Ann" and
    // an empty mark takes it off.
    if (pawn) pawn->Owner().name = mark + rooms::QuellinPawn::SanitizeName(pawn->playerName);
  };
  const auto* people = Presence::Instance->Owner().Get<rooms::QuellinRoomControl>();
  for (const auto& person : people->RoomClientInfos()) call(person.pawn.Get());
  call(Player());
}

void AssistantBody::EachFrame() {
  auto& place = GetTransform();
  if (followed_) {
    goal_ = Beside(followed_->GetTransform());
    place.SetRotation(followed_->GetTransform().Rotation());
  }
  if (!goal_) return;
  // At 4 m/s a frame of 0.02 s allows 0.08 m.
  const float step = speed * static_cast<float>(engine::Clock::Delta());
  place.SetPosition(engine::MoveTowards(place.Position(), *goal_, step));
}

}  // namespace zevrin::app
