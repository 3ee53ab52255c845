#include "app/Headset.h"

#include <algorithm>
#include <cmath>

#include "app/PlayerAvatar.h"
#include "avatar/HandAnim.h"
#include "engine/loop/Clock.h"
#include "engine/media/AudioListener.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "engine/view/View.h"
#include "engine/xr/XRManager.h"
#include "player/PawnInput.h"
#include "player/SittingBehaviour.h"
#include "player/interaction/InteractionManager.h"
#include "player/xr/StartUp.h"
#include "rooms/QuellinView.h"

namespace zevrin::app {

using engine::Pose, engine::Quaternion, engine::Ref, engine::Transform, engine::Vector3;
using engine::XRDevices, engine::XRHand, engine::XRNode;

namespace {

constexpr float kHeadsetEyeHeight = 1.6f;  // metres

Vector3 Level(const Vector3& way) {
  return {way.x, 0, way.z};
}

/// From the axes of a headset's joints to those of an avatar's hands, whose fingers lie along x.
Quaternion IntoAvatar(int side) {
  return Quaternion::Euler(0, side == HandPlaces::kLeft ? 90.0f : -90.0f, 0);
}

void TellFingers(const XRHand& hand, int side, avatar::HandTrackingEvents& events) {
  if (!hand.isTracked) return events.ReportLost();
  avatar::TrackedHand told;
  for (std::size_t i = 0; i < hand.joints.size(); ++i) {
    const std::size_t place = i == XRHand::kPalm ? 1 : i == XRHand::kWrist ? 0 : i;
    told.poses.at(place) = {hand.joints[i].position, hand.joints[i].rotation * IntoAvatar(side)};
  }
  events.Report(told);
}

}  // namespace

void HeadsetWatcher::WhenStarted() {
  if (engine::XRManager::Instance()) Owner().Need<player::xr::ManualXRControl>().StartXR();
}

void HeadsetWatcher::EachFrame() {
  const bool isWorn = XRDevices::At(XRNode::Head);
  if (std::exchange(wasWorn_, isWorn) == isWorn) return;
  Owner().Need<player::xr::VROnlyEvent>().Recheck();
}

void HeadsetRig::WhenEnabled() {
  stoodAt_ = nullptr;
  TakeOverCameras();
  engine::View::OnBeginFrame().Add(this, &HeadsetRig::HideHead);
  engine::View::OnEndFrame().Add(this, &HeadsetRig::ShowHead);
}

void HeadsetRig::WhenDisabled() {
  Become(nullptr);
  engine::View::OnBeginFrame().Remove(this, &HeadsetRig::HideHead);
  engine::View::OnEndFrame().Remove(this, &HeadsetRig::ShowHead);
  for (const auto& camera : std::exchange(others_, {})) {
    if (!camera) continue;
    camera->SetEnabled(true);
    if (auto* ears = camera->Owner().Get<engine::AudioListener>()) ears->SetEnabled(true);
  }
}

void HeadsetRig::TakeOverCameras() {
  for (engine::Camera* camera : engine::Camera::All()) {
    if (camera->target || camera == origin->camera) continue;
    std::erase(others_, nullptr);
    others_.push_back(camera);
    camera->SetEnabled(false);
    if (auto* ears = camera->Owner().Get<engine::AudioListener>()) ears->SetEnabled(false);
  }
}

void HeadsetRig::EachFrame() {
  TakeOverCameras();
  auto* avatar = PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
  Pawn* body = avatar ? avatar->Owner().Get<Pawn>() : nullptr;
  if (body_.Get() != body) Become(body);
  if (body_) PlaceHands();
}

void HeadsetRig::Become(Pawn* body) {
  if (body_) {
    const auto& old = body_->Owner();
    if (auto* input = old.GetDownwards<player::PawnInput>(engine::Seen::All)) {
      input->rotationReference = nullptr;
    }
    if (auto* hands = old.GetDownwards<HandPlaces>(engine::Seen::All)) hands->SetEnabled(false);
    auto* manager = old.Get<player::interaction::InteractionManager>();
    const auto* camera = others_.empty() ? nullptr : others_.back().Get();
    if (manager && camera) manager->viewTransform = &camera->GetTransform();
  }
  body_ = body;
  head_ = nullptr;
  sunk_ = 0;
  if (!body) return;

  auto& own = body->Owner();
  if (auto* input = own.GetDownwards<player::PawnInput>(engine::Seen::All)) {
    input->rotationReference = &Eyes();
  }
  if (auto* hands = own.GetDownwards<HandPlaces>(engine::Seen::All)) hands->SetEnabled(true);
  if (auto* manager = own.Get<player::interaction::InteractionManager>()) {
    manager->viewTransform = &Eyes();
  }
  for (auto* hand : own.GetAllDownwards<avatar::HandAnim>(engine::Seen::All)) {
    for (const auto& action :
         {hand->gripAction, hand->triggerAction, hand->indexAction, hand->thumbAction}) {
      if (action) action->Enable();
    }
  }
  if (auto* model = own.GetDownwards<engine::Animator>()) head_ = model->Bone("Head");

  // He looks where his avatar does, from above its feet.
  Transform& floor = GetTransform();
  const float turn =
      EulerAngles(body->GetTransform().Rotation()).y - EulerAngles(Eyes().Rotation()).y;
  floor.SetRotation(Quaternion::AngleAxis(turn, Vector3::up) * floor.Rotation());
  bodyWas_ = body->GetTransform().Position();
  floor.SetPosition(bodyWas_ - Level(Eyes().Position() - floor.Position()));
  originWas_ = floor.Position();
}

void HeadsetRig::PlaceHands() {
  auto* hands = body_->Owner().GetDownwards<HandPlaces>();
  if (!hands) return;
  for (const int side : {HandPlaces::kLeft, HandPlaces::kRight}) {
    const XRNode node = side == HandPlaces::kLeft ? XRNode::LeftHand : XRNode::RightHand;
    const XRHand& bare = XRDevices::Hand(node);
    const auto* device = XRDevices::At(node);
    const Transform& wrist = side == HandPlaces::kLeft ? *leftWrist : *rightWrist;
    std::optional<Pose> place;
    if (bare.isTracked) {
      const Pose& joint = bare.joints[XRHand::kWrist];
      place = {GetTransform().ToWorldPoint(joint.position),
               GetTransform().Rotation() * joint.rotation * IntoAvatar(side)};
    } else if (device && device->Get("isTracked").IsPressed()) {
      place = {wrist.Position(), wrist.Rotation()};
    }
    hands->Place(side, place);
    if (auto* fingers = hands->Fingers(side)) TellFingers(bare, side, *fingers);
  }
}

void HeadsetRig::EachFrameLate() {
  if (!body_) return StandWhereCameraIs();
  TakeBodyAlong();
  GoWithBody();
}

void HeadsetRig::StandWhereCameraIs() {
  auto* camera = others_.empty() ? nullptr : others_.back().Get();
  if (!camera) return;
  const Transform& place = camera->GetTransform();
  Transform& floor = GetTransform();
  if (std::exchange(stoodAt_, camera) != camera) {
    floor.SetRotation(Quaternion::Euler(0, EulerAngles(place.Rotation()).y, 0));
  }
  floor.SetPosition(place.Position() - Vector3::up * kHeadsetEyeHeight);
}

/// The avatar goes where the person has stepped or teleported to, as far as it can.
void HeadsetRig::TakeBodyAlong() {
  const auto* sitting = body_->Owner().Get<player::SittingBehaviour>();
  if (sitting && sitting->IsSitting()) return;
  constexpr float kLeaning = 0.15f;  // metres that a head moves over feet that stand
  Transform& feet = body_->GetTransform();
  const Vector3 floor = GetTransform().Position();
  const Vector3 walked = feet.Position() - bodyWas_;
  const Vector3 aside = Level(Eyes().Position() + walked - feet.Position());
  const bool hasTeleported = Distance(floor, originWas_) > kLeaning && Length(aside) > kLeaning;
  if (hasTeleported) {
    feet.SetPosition({Eyes().Position().x, floor.y + sunk_, Eyes().Position().z});
    bodyWas_ = feet.Position();
  } else if (Length(aside) > kLeaning) {
    const Vector3 before = feet.Position();
    body_->mover->Move(aside * (1 - kLeaning / Length(aside)));
    bodyWas_ += feet.Position() - before;  // that step was the person's own
  }
}

void HeadsetRig::GoWithBody() {
  constexpr float kFarthest = 0.3f;  // metres between head and feet
  Transform& floor = GetTransform();
  const Vector3 feet = body_->GetTransform().Position();
  Vector3 place = floor.Position() + Level(feet - std::exchange(bodyWas_, feet));
  const Vector3 aside = Level(Eyes().Position() - floor.Position() + place - feet);
  if (Length(aside) > kFarthest) place -= aside * (1 - kFarthest / Length(aside));
  place.y = feet.y - SinkIntoSeat();
  floor.SetPosition(place);
  originWas_ = place;
}

/// Who sits in the world may stand in his room: his eyes come to where his avatar's are.
float HeadsetRig::SinkIntoSeat() {
  constexpr float kRate = 3;  // of the way, a second
  const auto* sitting = body_->Owner().Get<player::SittingBehaviour>();
  const bool sits = sitting && sitting->IsSitting() && head_;
  const float eyes = Eyes().Position().y - GetTransform().Position().y;
  const float wanted = sits ? eyes - (head_->Position().y - body_->GetTransform().Position().y) : 0;
  const float share = 1 - std::exp(-kRate * static_cast<float>(engine::Clock::Delta()));
  return sunk_ += (wanted - sunk_) * share;
}

// Nobody sees his own head from within.
void HeadsetRig::HideHead() {
  if (!head_) return;
  headScale_ = head_->LocalScale();
  head_->SetLocalScale(Vector3::one * 1e-3f);
}
void HeadsetRig::ShowHead() {
  if (head_) head_->SetLocalScale(headScale_);
}

void BeforeEyes::EachFrameLate() {
  constexpr float kAside = 35;    // degrees
  constexpr float kStep = 0.35f;  // metres
  constexpr float kRate = 8;      // of the way, a second
  const Vector3 seen = Level(eyes->LocalRotation() * Vector3::forward);
  const bool looksAhead = Length(seen) > 0.3f;  // neither at his feet nor at the sky
  const bool isNew = !ahead_;
  const bool hasGone = !isNew && Distance(eyes->LocalPosition(), from_) > kStep;
  if (isNew || hasGone || (looksAhead && Angle(*ahead_, seen) > kAside)) {
    ahead_ = looksAhead ? Normalized(seen) : ahead_.value_or(Vector3::forward);
    from_ = eyes->LocalPosition();
  }
  const float free = FreeDistance();
  const float share =
      isNew ? 1 : 1 - std::exp(-kRate * static_cast<float>(engine::Clock::UnscaledDelta()));
  Transform& board = GetTransform();
  board.SetLocalPosition(Lerp(board.LocalPosition(), from_ + *ahead_ * free, share));
  board.SetLocalRotation(Lerp(board.LocalRotation(), Quaternion::LookRotation(*ahead_), share));
  board.SetLocalScale(Vector3::one * (free / distance));
}

float BeforeEyes::FreeDistance() const {
  constexpr float kNearest = 0.6f, kGap = 0.1f;
  const Quaternion room = eyes->Rotation() * Inverse(eyes->LocalRotation());
  for (const engine::CastHit& hit :
       engine::Physics::RaycastAll(eyes->Position(), room * *ahead_, distance + kGap,
                                   {engine::LayerMask::all, engine::Triggers::Ignored})) {
    const bool isPerson = hit.collider->Owner().tag == "Player";
    if (!isPerson) return std::clamp(hit.distance - kGap, kNearest, distance);
  }
  return distance;
}

void CodeSignIn::SignIn() {
  const std::string code = field->Text();
  if (code.empty()) return field->Activate();
  field->SetText("");
  login->SetLoginCode(code);
  login->AttemptLogin();
}

void RegisterHeadset() {
  using engine::Types;
  Types::Add<CodeSignIn>();
  Types::Add<HeadsetWatcher>();
  // After the avatar has walked.
  Types::Add<HeadsetRig>().Order(50);
  Types::Add<BeforeEyes>().Order(60);
  Types::Add<HandPlaces>().Requires<rooms::QuellinView>().Order(rooms::QuellinBehaviour::kOrder);
}

}  // namespace zevrin::app
