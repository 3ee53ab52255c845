/*
 * Plays the moves of a chess puzzle as timed tweens and ends it by clearing the board. Move starts
 * its tweens and returns at once; what follows a move hangs on the callback of the jump.
 * ChessCollapse waits 4 seconds, lets the pieces fly for 5 and then raises the platform.
 */
#include "world/props/Chess.h"

#include "engine/math/Random.h"
#include "player/interaction/InteractiveObject.h"
#include "world/props/Tweens.h"

namespace zevrin::world::props {

using namespace engine;
using player::interaction::InteractiveObject;

void ChessController::Move() {
  constexpr double kSeconds = 4;
  if (stepToTrigger) Ref(stepToTrigger->Get<InteractiveObject>())->SetEnabled(false);
  const auto land = [self = Ref(this)] {
    if (self) self->onEnd.Raise();
    // self is tested again because a listener of onEnd may have destroyed it.
    if (self && self->nextTrigger) self->nextTrigger->SetActive(true);
  };
  Tween::Jump(*figure, endPoint->Position(), 3, kSeconds, {.whenDone = land});
  if (!Xfigure) return;
  Tween::LocalScale(*Xfigure, Vector3::one * 0.1f, kSeconds,
                    {.whenDone = [taken = Xfigure] { Destroy(&taken->Owner()); }});
}

void ChessController::ScaleFigureBigger() {
  Tween::LocalScale(*figure, Vector3::one * 1.5f, 1);
}

void ChessController::ScaleFigureReturn() {
  Tween::LocalScale(*figure, Vector3::one, 1);
}

void ChessController::DisableCollider() {
  Ref(Owner().Get<InteractiveObject>())->SetEnabled(false);
}

Routine ChessCollapse::Fly() {
  constexpr double kSeconds = 5;
  co_await Delay(4);
  // Without pieces nothing happens, so a second Collapse after they are gone leaves the platform
  // alone.
  if (GetTransform().Children().empty()) co_return;
  quadBoard->SetActive(false);
  letters->SetActive(false);
  for (Transform* piece : GetTransform().Children()) {
    const Vector3 angles = Vector3{Random::Value(), Random::Value(), Random::Value()} * 360;
    Tween::LocalAngles(*piece, angles, kSeconds);
    Tween::Jump(*piece, center->Position(), 3, kSeconds);
  }
  // The wait is as long as the jumps, so the platform follows the landing.
  Tween::Wait(*this, kSeconds, [this] { RaisePlatform(); });
}

void ChessCollapse::RaisePlatform() {
  for (const Transform* piece : GetTransform().Children()) Destroy(&piece->Owner(), 1);
  RaiseLocallyTo(*platform, 0.08f, 4);
  platformPawn->Owner().SetActive(true);
  RaiseLocallyTo(*platformPawn, 0, 4);
}

}  // namespace zevrin::world::props
