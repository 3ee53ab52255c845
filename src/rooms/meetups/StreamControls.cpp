/*
 * Gives the stream screen to whoever gets the right to stream, and lets it be moved and put back.
 * The panel listens to a shared flag; when that turns true it asks for authority over the
 * networked object and enables the placing of it. The helper reaches the panel through its static
 * Instance, so it needs no reference of its own.
 */
#include "rooms/meetups/StreamControls.h"

#include "engine/core/Console.h"
#include "quellin/sync/QuellinSync.h"

namespace zevrin::rooms::meetups {

void AgoraVideoStreamPanel::WhenCreated() {
  Instance = this;
  // Position and rotation are the world's but the scale is local, and ReturnToInitials has to
  // write them back in the same way.
  initialPosition_ = GetTransform().Position();
  initialQuaternion_ = GetTransform().Rotation();
  initialScale_ = GetTransform().LocalScale();
  _hasStreamingRights->OnChanged.Add(this, &AgoraVideoStreamPanel::WhenRightsChanged);
}

// It may come later than the right.
void AgoraVideoStreamPanel::WhenStarted() {
  // mayStream_ is still false if the flag was set before the subscription. If the change was
  // heard, the test keeps the event from being raised twice.
  if (_hasStreamingRights->Get() && !mayStream_) WhenRightsChanged(true);
}

/// The right to stream mostly comes before the room.
engine::Routine AgoraVideoStreamPanel::TakeOver() {
  // Authority can't be asked for until the object has its entity state; an object without a
  // QuellinSync has nothing to take over.
  const engine::Ref sync = Owner().Get<quellin::sync::QuellinSync>();
  while (sync && !sync->EntityState()) co_await engine::NextFrame();
  if (sync) sync->RequestAuthority(quellin::AuthorityType::Full);
}

void AgoraVideoStreamPanel::WhenRightsChanged(bool mayStream) {
  mayStream_ = mayStream;
  // A right that is lost during the wait must not end in a request for authority.
  takingOver_.Stop();
  if (mayStream) {
    takingOver_ = StartRoutine(TakeOver());
    onReceivedStreamingRights.Raise();
  }
  // It leaves its object where the person may not build.
  if (_placeableObject) _placeableObject->SetEnabled(mayStream);
}

void AgoraVideoStreamPanel::ReturnToInitials() {
  GetTransform().SetPositionAndRotation(initialPosition_, initialQuaternion_);
  GetTransform().SetLocalScale(initialScale_);
}

void AgoraVideoStreamHelper::ReturnToInitials() {
  if (AgoraVideoStreamPanel::Instance) AgoraVideoStreamPanel::Instance->ReturnToInitials();
}

void AgoraVideoStreamHelper::MoveScreen() {
  if (!AgoraVideoStreamPanel::Instance) {
    return engine::LogError("TODO: PhotonNetwork.InstantiateRoomObject is not implemented!", this);
  }
  _avatarObjectPlacer->GrabObject(AgoraVideoStreamPanel::Instance->PlaceableObject());
}

void AgoraVideoStreamHelper::OnPlayerSpawned(engine::Ref<engine::SceneObject>) {
  engine::LogError("TODO: PhotonView is not implemented!", this);
}

void StreamButtons::MakeStartStreamButtonActive() {
  _startStreamButton->SetActive(true);
  for (const auto& other : {_stopStreamButton, _cancelButton, _screenButton, _cameraButton}) {
    other->SetActive(false);
  }
}

}  // namespace zevrin::rooms::meetups
