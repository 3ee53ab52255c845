#include "app/Headset.h"

#include <algorithm>
#include <cmath>

#include "app/PlayerAvatar.h"
#include "app/Screens.h"
#include "avatar/HandAnim.h"
#include "engine/loop/Clock.h"
#include "engine/media/AudioListener.h"
#include "engine/physics/Physics.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RayPointer.h"
#include "engine/view/View.h"
#include "engine/xr/XRLocomotion.h"
#include "engine/xr/XRManager.h"
#include "map/ZevMapCamera.h"
#include "player/PawnInput.h"
#include "player/SittingBehaviour.h"
#include "player/interaction/InteractionManager.h"
#include "player/interaction/OnFoot.h"
#include "player/xr/StartUp.h"
#include "rooms/QuellinView.h"
#include "world/Layers.h"

namespace zevrin::app {

using engine::Pose, engine::Quaternion, engine::Ref, engine::Transform, engine::Vector3;
using engine::XRDevices, engine::XRHand, engine::XRNode;

namespace {

constexpr float kHeadsetEyeHeight = 1.6f;  // metres

Vector3 Level(const Vector3& way) {
  return {way.x, 0, way.z};
}

float HeadingOf(const Transform& transform) {
  return transform.Angles().y;
}

/// How much too far a head is from its body, when it may be anywhere in a circle.
Vector3 Beyond(const Vector3& head, const Vector3& middle, float radius) {
  const Vector3 way = head - middle;
  return way * (1 - radius / std::max(Length(way), radius));
}

/// How far a bone is from one above it, along those between them: however they turn.
float AlongBones(const Transform* bone, const Transform* above) {
  float length = 0;
  for (; bone != above && bone->Parent(); bone = bone->Parent()) {
    length += Distance(bone->Position(), bone->Parent()->Position());
  }
  return length;
}

/// How many times as tall as the built-in bodies a model is, however it stands or sits. 1 if it
/// lacks the bones to tell.
float SizeOf(engine::Animator& model) {
  constexpr float kBuiltIn = 1.35063f;  // metres from the ankles to the head
  const Transform *head = model.Bone("Head"), *hips = model.Bone("Hips"),
                  *leg = model.Bone("LeftUpperLeg"), *foot = model.Bone("LeftFoot");
  if (!head || !hips || !leg || !foot) return 1;
  return (AlongBones(head, hips) + AlongBones(foot, leg)) / kBuiltIn;
}

/// From the axes of a headset's joints to those of an avatar's hands, whose fingers lie along x,
/// and whose thumb lies aside.
Quaternion IntoAvatar(int side, bool isThumb = false) {
  const float degrees = isThumb ? 38 : 90;
  return Quaternion::Euler(0, side == HandPlaces::kLeft ? degrees : -degrees, 0);
}

/// To the avatar, and to whatever else in the scene asks for that hand.
void TellFingers(const XRHand& hand, int side, const HandPlaces& own) {
  avatar::TrackedHand told;
  for (std::size_t i = 0; i < hand.joints.size(); ++i) {
    const std::size_t place = i == XRHand::kPalm ? 1 : i == XRHand::kWrist ? 0 : i;
    const bool isThumb = i > XRHand::kWrist && i <= XRHand::kThumbTip;
    told.poses.at(place) = {hand.joints[i].position,
                            hand.joints[i].rotation * IntoAvatar(side, isThumb)};
  }
  const auto which =
      side == HandPlaces::kLeft ? avatar::Handedness::Left : avatar::Handedness::Right;
  for (auto* events : std::vector(avatar::HandTrackingEvents::All())) {
    if (events != own.Fingers(side) && events->handedness != which) continue;
    hand.isTracked ? events->Report(told) : events->ReportLost();
  }
}

/// Whether the stick that turns him moves an open screen's list instead. It goes on doing so until
/// it is let go, also where the hand slips off that.
bool IsScrolling(bool wasScrolling) {
  constexpr float kAtRest = 0.3f;  // as for turning: a worn stick rests a little aside
  return std::ranges::any_of(engine::RayPointer::All(), [&](const engine::RayPointer* hand) {
    if (!hand->scroll) return false;
    const bool isOnScreen =
        OpenScreen::IsAnyOpen() && engine::EventSystem::IsPointerOver(hand->Pointer());
    const float pushed = engine::Length(hand->scroll->Read<engine::Vector2>());
    return isOnScreen || (wasScrolling && pushed >= kAtRest);
  });
}

}  // namespace

void HeadsetWatcher::WhenStarted() {
  if (engine::XRManager::Instance()) Owner().Need<player::xr::ManualXRControl>().StartXR();
}

void HeadsetWatcher::EachFrame() {
  const bool isWorn = ForHeadset::IsWorn();
  if (std::exchange(wasWorn_, isWorn) == isWorn) return;
  Owner().Need<player::xr::VROnlyEvent>().Recheck();
}

void ForHeadset::EachFrame() {
  const bool isWorn = IsWorn();
  if (std::exchange(wasWorn_, isWorn) != isWorn) (isWorn ? OnPutOn : OnTakenOff).Raise();
}

void HeadsetRig::WhenEnabled() {
  stoodAt_ = nullptr;
  TakeOverCameras();
  engine::View::OnBeginCamera().Add(this, &HeadsetRig::HideHead);
  engine::View::OnEndFrame().Add(this, &HeadsetRig::ShowHead);
}

void HeadsetRig::WhenDisabled() {
  Become(nullptr);
  engine::View::OnBeginCamera().Remove(this, &HeadsetRig::HideHead);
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
  const bool isStickFree = !(isScrolling_ = IsScrolling(isScrolling_));
  teleport->SetActive(isStickFree && !player::interaction::OnFoot::MustAnyWalk());
  Owner().Need<engine::TurnProvider>().SetEnabled(isStickFree && !OpenScreen::IsPlayerHeld());
  auto* avatar = PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
  Pawn* body = avatar ? avatar->Owner().Get<Pawn>() : nullptr;
  const auto before = std::exchange(broughtBy_, PlayerAvatar::Current);
  const bool isBroughtAnew = before != PlayerAvatar::Current;  // and looks elsewhere now
  if (body_.Get() != body || isBroughtAnew) Become(body);
  if (body_) PlaceHands();
}

void HeadsetRig::Become(Pawn* body) {
  if (body_) {
    const auto& old = body_->Owner();
    if (auto* input = old.GetDownwards<player::PawnInput>(engine::Seen::All)) {
      input->rotationReference = nullptr;
    }
    if (auto* hands = old.GetDownwards<HandPlaces>(engine::Seen::All)) {
      for (const int side : {HandPlaces::kLeft, HandPlaces::kRight}) TellFingers({}, side, *hands);
      hands->SetEnabled(false);
    }
    auto* manager = old.Get<player::interaction::InteractionManager>();
    const auto* camera = others_.empty() ? nullptr : others_.back().Get();
    if (manager && camera) manager->viewTransform = &camera->GetTransform();
  }
  body_ = body;
  ShowHead();
  neck_ = nullptr;
  eyeHeight_ = {};
  seatWas_.reset();
  if (board) board->body = body ? &body->GetTransform() : nullptr;
  if (!body) return;
  SetSize(1);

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

  // He looks where his avatar does, from above its feet.
  Face(HeadingOf(body->GetTransform()));
  Transform& floor = GetTransform();
  bodyWas_ = body->GetTransform().Position();
  floor.SetPosition(bodyWas_ - Level(Eyes().Position() - floor.Position()));
}

void HeadsetRig::Face(float heading) {
  origin->Turn(heading - HeadingOf(Eyes()));
}

std::optional<player::SittingMode> HeadsetRig::Sits() const {
  const auto* sitting = body_->Owner().Get<player::SittingBehaviour>();
  return sitting && sitting->IsSitting() ? std::optional(sitting->sittingMode) : std::nullopt;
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
    TellFingers(bare, side, *hands);
  }
}

void HeadsetRig::EachFrameLate() {
  if (!body_) return StandWhereCameraIs();
  if (Sits()) {
    TurnWithSeat();
  } else {
    seatWas_.reset();
    TakeBodyAlong();
  }
  GoWithBody();
}

void HeadsetRig::StandWhereCameraIs() {
  auto* camera = others_.empty() ? nullptr : others_.back().Get();
  if (!camera) return;
  const bool isNew = std::exchange(stoodAt_, camera) != camera;
  if (isNew) {
    constexpr float kAhead = 1, kBelowEyes = 0.6f;  // metres
    Face(HeadingOf(camera->GetTransform()));
    const Vector3 ahead = Quaternion::Euler(0, Eyes().LocalAngles().y, 0) * Vector3::forward;
    table_ = Eyes().LocalPosition() + ahead * kAhead - Vector3::up * kBelowEyes;
  }
  if (camera->orthographic) return StandBeforeTable(*camera);
  SetSize(1);
  GetTransform().SetPosition(camera->GetTransform().Position() - Vector3::up * kHeadsetEyeHeight);
}

/// He is as large as lets that camera's picture be a table. Where he turns, he walks round it.
void HeadsetRig::StandBeforeTable(const engine::Camera& above) {
  constexpr float kDepth = 1.1f;  // of the table, in metres
  SetSize(2 * above.orthographicSize / kDepth);
  const engine::Ray view{above.GetTransform().Position(), above.GetTransform().Forward()};
  const auto distance = engine::Plane{Vector3::up, 0}.Hit(view);
  if (!distance) return;
  Transform& floor = GetTransform();
  floor.SetPosition(view.At(*distance) - floor.ToWorldVector(table_));
}

void HeadsetRig::SetSize(float size) {
  constexpr float kNearest = 0.05f, kFarthest = 1000;
  GetTransform().SetLocalScale(Vector3::one * size);
  origin->camera->nearDistance = kNearest * size;
  origin->camera->farDistance = kFarthest * size;
}

/// The avatar goes where the person has stepped to, as far as it can.
void HeadsetRig::TakeBodyAlong() {
  // Metres that a head moves over feet that stand. It stays ahead of them, or he sees his own back.
  constexpr float kAhead = 0.1f, kLeaning = 0.06f;
  Transform& feet = body_->GetTransform();
  const Vector3 before = feet.Position();
  const Vector3 aside = Level(Eyes().Position() - bodyWas_);
  const Vector3 step = Beyond(aside, feet.Forward() * kAhead, kLeaning);
  if (step == Vector3::zero) return;
  body_->mover->Move(step);
  bodyWas_ += feet.Position() - before;  // that step was the person's own
}

void HeadsetRig::Land() {
  if (!body_) return;
  if (auto* sitting = body_->Owner().Get<player::SittingBehaviour>()) sitting->SetSitting(false);
  bodyWas_ = {Eyes().Position().x, GetTransform().Position().y, Eyes().Position().z};
  body_->GetTransform().SetPosition(bodyWas_);
}

/// Who sits down looks where his seat does, from above it, and turns with it.
void HeadsetRig::TurnWithSeat() {
  const Transform& seated = body_->GetTransform();
  const float heading = HeadingOf(seated);
  const auto before = std::exchange(seatWas_, heading);
  before ? origin->Turn(heading - *before) : Face(heading);
  // His head goes round with it, too, however far he leans out of it.
  const Vector3 head = before ? Eyes().Position() - bodyWas_ : Vector3::zero;
  const Vector3 turned = Quaternion::Euler(0, heading - before.value_or(heading), 0) * head;
  if (!before) bodyWas_ = seated.Position();
  GetTransform().Move(Level(bodyWas_ + turned - Eyes().Position()));
}

/// How far from his feet he is when he leans there: a wall stops his head.
Vector3 HeadsetRig::LeanTo(const Vector3& aside) const {
  constexpr float kFarthest = 0.3f;     // metres
  constexpr float kAheadOfSeat = 0.4f;  // whoever sits leans forward, and back again
  constexpr float kHead = 0.15f;        // around his eyes, which see nothing that is nearer
  const Transform& body = body_->GetTransform();
  const Vector3 middle = Sits() ? body.Forward() * kAheadOfSeat : Vector3::zero;
  const Vector3 place = aside - Beyond(aside, middle, kFarthest);
  const Vector3 feet = body.Position();
  const auto met = engine::Physics::SphereCast(
      {feet.x, Eyes().Position().y, feet.z}, kHead, place, Length(place),
      {~MaskOf(world::Layer::Player), engine::Triggers::Ignored});
  return met ? Normalized(place) * met->distance : place;
}

void HeadsetRig::GoWithBody() {
  Transform& floor = GetTransform();
  const Vector3 feet = body_->GetTransform().Position();
  const Vector3 aside = Level(Eyes().Position() - bodyWas_);
  Vector3 place =
      floor.Position() + Level(feet - std::exchange(bodyWas_, feet)) + LeanTo(aside) - aside;
  const auto seconds = static_cast<float>(engine::Clock::UnscaledDelta());
  auto* model = body_->Owner().GetDownwards<engine::Animator>(engine::Seen::All);  // also if hidden
  const float size = model ? SizeOf(*model) : 1;
  place.y = feet.y + eyeHeight_.Lift(Eyes().LocalPosition().y, Sits(), size, seconds);
  floor.SetPosition(place);
}

// Nobody sees his own head from within, nor his neck: something dark closes the collar. Other
// cameras see both.
void HeadsetRig::HideHead(Ref<engine::Camera> eyes) {
  if (!body_ || eyes != origin->camera || neckWas_) return;
  auto* model = body_->Owner().GetDownwards<engine::Animator>();
  if (!model) return;
  neck_ = model->Bone("Neck");  // of the model that he wears now
  if (!neck_) neck_ = model->Bone("Head");
  if (!neck_) return;
  constexpr float kInside = 0.015f;  // metres
  if (collar) {
    collar->SetPositionAndRotation(neck_->Position() - neck_->Up() * kInside, neck_->Rotation());
  }
  neckWas_ = neck_->LocalScale();
  neck_->SetLocalScale(Vector3::one * 1e-3f);
}
void HeadsetRig::ShowHead() {
  const auto before = std::exchange(neckWas_, std::nullopt);
  if (before && neck_) neck_->SetLocalScale(*before);
}

void MapStick::EachFrame() {
  const auto stick = move->Read<engine::Vector2>();
  const auto* eyes = engine::Camera::Main();
  if (stick == engine::Vector2::zero || !eyes) return;
  auto& map = Owner().Need<map::ZevMapCamera>();
  const Vector3 way = Quaternion::Euler(0, HeadingOf(eyes->GetTransform()), 0) *
                      Vector3{stick.x, 0, stick.y} * map.Eye()->orthographicSize;  // in a second
  map.MoveCamera(map.GetTransform().ToLocalDirection(way / map.moveSpeed));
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
  const float size = eyes->Scale().x;
  for (const engine::CastHit& hit :
       engine::Physics::RaycastAll(eyes->Position(), room * *ahead_, (distance + kGap) * size,
                                   {engine::LayerMask::all, engine::Triggers::Ignored})) {
    const bool isPerson = hit.collider->Owner().tag == "Player";
    if (!isPerson) return std::clamp(hit.distance / size - kGap, kNearest, distance);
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
  Types::Add<MapStick>().Requires<map::ZevMapCamera>();
  // After the avatar has walked.
  Types::Add<HeadsetRig>().Order(50);
  Types::Add<BeforeEyes>().Order(60);

  const engine::ForSpaces rest;
  Types::Add<ForHeadset>();
  Types::Add<HandPlaces>().Requires<rooms::QuellinView>().Order(rooms::QuellinBehaviour::kOrder);
  Types::Add<SittingNews>().Requires<rooms::QuellinView>().Order(rooms::QuellinBehaviour::kOrder);
}

}  // namespace zevrin::app
