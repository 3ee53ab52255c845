/*
 * Gives the player his avatar and hands it on when another PlayerAvatar comes with a new scene.
 * The first to start becomes Current and arrives; one that starts later goes along with the avatar
 * that exists, and takes over once Current is empty. Late in each frame this object follows the
 * avatar and turns the eye that the camera follows. Two places matter throughout: last_, where he
 * last stood on the ground, and arrival_, which tells whether he has moved since he came.
 */
#include "app/PlayerAvatar.h"

#include <algorithm>
#include <utility>

#include "app/FallGuard.h"
#include "app/HandPlaces.h"
#include "app/Presence.h"
#include "avatar/AvatarAnnouncer.h"
#include "content/objects/Spawners.h"
#include "engine/models/ModelImporter.h"
#include "engine/scene/Foreign.h"
#include "engine/scene/MainScene.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/Camera.h"
#include "engine/ui/VirtualCamera.h"
#include "engine/xr/XRManager.h"
#include "player/GlidelCapsulePawn.h"
#include "player/PawnInput.h"
#include "player/PlaceBeside.h"
#include "player/SittingBehaviour.h"
#include "player/interaction/InteractionManager.h"
#include "voice/AgoraMainBehaviour.h"
#include "voice/AgoraSpatialSpeaker.h"

namespace zevrin::app {
namespace {

constexpr float kTooClose = 0.3f;  // metres

// What only the player's own avatar has.

void LetUseThings(engine::SceneObject& avatar) {
  auto& manager = avatar.Add<player::interaction::InteractionManager>();
  manager.maximumInteractionDistance = 15;  // the camera may be far behind him
}

void LetCameraFollow(engine::SceneObject& avatar) {
  const engine::Ref rig = engine::Template("templates/FollowCamera");
  // Under the same node that SetSteered switches on and off together with the input.
  engine::Copy(*rig, avatar.GetTransform().Find("Controls/Local Input"));
}

/// A moderator has muted him, and not the avatar that he had then.
void KeepMuted(rooms::QuellinPawn& avatar) {
  const auto& voice = voice::AgoraMainBehaviour::instance;
  if (!voice || !voice->IsAudioRestricted()) return;
  avatar.isMuted = true;
  avatar.Owner().Need<voice::AgoraSpatialSpeaker>().Block(true);
}

}  // namespace

void PlayerAvatar::WhenStarted() {
  Current ? GoAlong() : Arrive();
}

void PlayerAvatar::GoAlong() {
  goesAlong_ = true;
  // EachFrameLate moves this object along with the avatar, so TakeOver needs its own place from
  // here.
  place_ = GetTransform().Position();
  const auto* wayIn = GetTransform().Parent();
  if (!wayIn) return;
  // A scene that the space has added doesn't call him away from where he is.
  const auto* spawner = content::objects::PlayerSpawner::Of(wayIn->Owner());
  const bool isCalled = spawner && spawner->Owner().GetScene() == engine::MainScene();
  // Only somebody who has walked off is called: 2 m from arrival_ he goes home, at 0.2 m he stays.
  if (isCalled && own_ && Distance(own_->GetTransform().Position(), arrival_) > kTooClose) GoHome();
  // There would be a second camera, and a second hand for each key.
  for (auto* each : std::vector(wayIn->Children())) {
    // What is inactive already isn't noted in idle_, so TakeOver won't wake it.
    if (each == &GetTransform() || !each->Owner().IsActive()) continue;
    each->Owner().SetActive(false);
    idle_.emplace_back(&each->Owner());
  }
}

// Brings him to the home that FallGuard knows, so Arrive sets that first. He has to be free of a
// vehicle and a seat before he is moved, and arrival_ is read only after the move.
void PlayerAvatar::GoHome() {
  auto& body = own_->Owner();
  body.GetTransform().SetParent(nullptr);  // a ride may take him along
  body.Need<player::SittingBehaviour>().SetSitting(false);
  body.Need<FallGuard>().BringHome();
  body.Need<player::GlidelCapsulePawn>().StandStill();
  body.GetDownwards<player::PawnInput>(engine::Seen::All)->LookAhead();
  arrival_ = own_->GetTransform().Position();
  if (Presence::Instance) Presence::Instance->LookForPlace();
}

void PlayerAvatar::TakeOver() {
  goesAlong_ = false;
  // Arrive starts from this object's place if the scene has no spawn point.
  GetTransform().SetPosition(place_);  // what keeps its place beside it starts after this
  for (const auto& each : std::exchange(idle_, {})) {
    if (each) each->SetActive(true);
  }
  Arrive();
}

/// Another that is there already, or has just come, takes him over. Without one nothing is left of
/// him but what triggers know him by, until they have told that he has left.
void PlayerAvatar::WhenDestroyed() {
  constexpr double kPhysicsSteps = 0.05;  // seconds
  // Nothing is done if there is no avatar, if another PlayerAvatar is there to take him, or if his
  // scene isn't loaded any more.
  if (!own_ || !All().empty() || !own_->Owner().GetScene().IsLoaded()) return;
  // Emptied at once, so that a PlayerAvatar arriving before he is gone makes a new avatar instead
  // of taking this one.
  auto& body = std::exchange(own_, nullptr)->Owner();
  for (auto* part : body.GetAllDownwards<engine::Component>()) {
    const bool isSign = dynamic_cast<player::interaction::InteractionManager*>(part);
    if (!isSign) part->SetEnabled(false);
  }
  engine::Destroy(&body, kPhysicsSteps);
}

// Settles where he starts, then makes an avatar or brings the existing one home. The entrance is a
// spawn point or else this object's own place, and it becomes his home even when he comes back to
// another spot.
void PlayerAvatar::Arrive() {
  const std::string scene = Owner().GetScene().Name();
  const auto* point = content::objects::AnySpawnPoint();
  const auto& start = point ? *point : GetTransform();
  const Place entrance{scene, start.Position(), start.Rotation()};
  // The place where he last stood holds only for one return, and only in the same scene; otherwise
  // he starts at the entrance. MakeAvatar puts him at last_, so this comes first.
  if (!std::exchange(comesBack_, false) || last_.scene != scene) last_ = entrance;
  const bool isThere = own_.Get();
  if (!isThere) own_ = &MakeAvatar();
  auto& body = own_->Owner();
  body.Need<FallGuard>().SetHome(entrance.position, entrance.rotation);
  arrival_ = last_.position;
  if (const auto* camera = engine::Camera::Main()) {
    body.Need<player::interaction::InteractionManager>().viewTransform = &camera->GetTransform();
  }
  if (eye) body.GetDownwards<engine::VirtualCamera>(engine::Seen::All)->follow = eye;
  SetSteered(true);
  Current = this;
  if (isThere) GoHome();
}

rooms::QuellinPawn& PlayerAvatar::MakeAvatar() const {
  // Hands need both a running headset and a template that has them.
  const auto& kind = engine::XRManager::Instance() && avatarWithHands ? avatarWithHands : avatar;
  auto& made = engine::Copy(*kind, last_.position, last_.rotation);
  engine::Foreign::Show(made);
  made.GetTransform().Find("Zev Character Model/Look")->Owner().SetActive(true);
  made.GetDownwards<engine::ModelLoader>(engine::Seen::All)->isOthers = false;
  if (auto* hands = made.GetDownwards<HandPlaces>()) hands->SetEnabled(false);
  // Arrive looks up the InteractionManager and the FallGuard on him, so both are added before he
  // is returned.
  LetUseThings(made);
  auto& pawn = made.Need<rooms::QuellinPawn>();
  KeepMuted(pawn);
  made.Add<FallGuard>();
  if (eye) LetCameraFollow(made);
  return pawn;
}

// Moves him only if he is still within 0.3 m of where he arrived and one of the people is that
// close to him. A free spawn point is preferred, then a place beside him; if there is neither, he
// stays.
void PlayerAvatar::StepAsideFor(const std::vector<engine::Vector3>& people) {
  if (!own_) return;
  auto& place = own_->GetTransform();
  const auto isAt = [&](const auto& other) {
    return engine::Distance(other, place.Position()) < kTooClose;
  };
  if (!isAt(arrival_) || std::ranges::none_of(people, isAt)) return;
  if (const auto* free = content::objects::AnySpawnPoint(people)) {
    place.SetPositionAndRotation(free->Position(), free->Rotation());
  } else if (const auto beside = player::PlaceBeside(place, people)) {
    place.SetPosition(*beside);
  }
  // Counts as his arrival now, so he can be moved again if somebody stands here too.
  arrival_ = place.Position();
}

void PlayerAvatar::MakeGesture(Gesture gesture) {
  own_->Owner().Need<avatar::AvatarAnnouncer>().MakeGesture(static_cast<int>(gesture));
}

// Needs an avatar, so Arrive calls it only after own_ is set.
void PlayerAvatar::SetSteered(bool isSteered) {
  own_->GetTransform().Find("Controls/Local Input")->Owner().SetActive(isSteered);
}

void PlayerAvatar::EachFrameLate() {
  if (goesAlong_ && !Current) return TakeOver();
  if (!own_) return;
  const auto look = own_->Owner().Need<player::AbstractPawn>().LookRotation();
  const float yaw = EulerAngles(look).y;
  const auto& place = own_->GetTransform().Position();
  // A jump or fall leaves last_ alone, so he never comes back in mid-air. Only the heading is
  // kept, so that he stands upright.
  if (own_->Owner().Need<player::GlidelCapsulePawn>().IsGrounded()) {
    last_.position = place;
    last_.rotation = engine::Quaternion::Euler(0, yaw, 0);
  }
  GetTransform().SetPosition(place);
  // Faced, the eye looks back at him and level: a heading of 30 degrees gives 210. Otherwise it
  // looks where he looks, up and down too.
  if (eye) eye->SetRotation(isFaced_ ? engine::Quaternion::Euler(0, yaw + 180, 0) : look);
}

}  // namespace zevrin::app
