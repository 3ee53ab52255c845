/*
 * Connects input with the player's avatar: each frame components here read touches, mouse or
 * headset hands and pass them on as interaction, zooming and building. The avatar is looked up
 * anew through PlayerAvatar::Current, as a space may replace it, so no component keeps it.
 * Building goes down a chain: BuildMode copies a template of tools, and the BuildersHand in that
 * copy aims its own object, from which the placer on it works. Whether the player is building is
 * judged by whether that copy exists. RegisterPlayerControls() makes the components known to
 * Types.
 */
#include "app/PlayerControls.h"

#include <algorithm>

#include "app/PlayerAvatar.h"
#include "app/Screens.h"
#include "engine/input/Input.h"
#include "engine/input/Touchscreen.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Application.h"
#include "engine/platform/Device.h"
#include "engine/platform/Screen.h"
#include "engine/scene/ForSpaces.h"
#include "engine/scene/SceneFile.h"
#include "engine/ui/EventSystem.h"
#include "engine/view/LineRenderer.h"
#include "player/SittingBehaviour.h"
#include "player/ZevPawnInput.h"
#include "player/building/PlaceableObjectsManager.h"
#include "player/input/CameraZoom.h"
#include "player/interaction/InteractiveObject.h"
#include "quellin/sync/QuellinSync.h"

namespace zevrin::app {

using engine::Ref;
using player::SittingBehaviour;
using player::building::AvatarObjectsPlacer, player::building::PlaceableObjectsManager;
using player::interaction::InteractionManager;

namespace {

/// A component of the player's avatar; none while he has none.
template <class T>
Ref<T> OfThePlayer() {
  // Either may be missing, the object between two scenes or the avatar that it stands for, so
  // callers have to check what they get.
  const auto* avatar = PlayerAvatar::Current ? PlayerAvatar::Current->Avatar() : nullptr;
  return avatar ? avatar->Owner().GetDownwards<T>() : nullptr;
}

}  // namespace

void InteractionPrompt::Use() {
  // While he sits, EachFrameLate() has put his SittingBehaviour here, so using means standing up,
  // whatever else is near.
  if (auto* seated = dynamic_cast<SittingBehaviour*>(offered_.Get())) {
    seated->SetSitting(false);
  } else if (const auto manager = OfThePlayer<InteractionManager>()) {
    // The manager picks the object at this moment; offered_ only serves the prompt.
    manager->InteractWithClosestObject();
  }
}

void InteractionPrompt::UseByKey() {
  // With a headset it is the right hand's trigger, which presses and builds, too.
  const auto& hands = engine::RayPointer::All();
  // Without a headset the list is empty and this is its end, so the key is then free to use
  // things.
  const auto right = std::ranges::max_element(hands, {}, &engine::RayPointer::number);
  const bool isMeantOtherwise = right != hands.end() && ((*right)->Target() || BuildMode::IsOn());
  if (!isMeantOtherwise) Use();
}

void InteractionPrompt::EachFrameLate() {
  const auto manager = OfThePlayer<InteractionManager>();
  engine::Component* selected = manager ? manager->ClosestObject() : nullptr;
  const auto sitting = OfThePlayer<SittingBehaviour>();
  // Whatever else is in reach, such as the place beside him.
  const bool isSeated = sitting && sitting->IsSitting();
  if (isSeated) selected = sitting.Get();
  prompt->SetActive(selected && !OpenScreen::IsPlayerHeld());
  // Exchanged before the return below, so that losing the object clears it, and the same one
  // counts as new when he comes back to it.
  const bool isNew = std::exchange(offered_, selected) != selected;
  if (!selected) return;
  const auto* own = selected->Owner().Get<InteractionHint>();
  const auto& text = isSeated ? seatedHint : own ? own->text : usualHint;
  // Set only for another object or other arguments, such as a price that goes from 5 to 7, not in
  // every frame.
  if (isNew || hint->text.arguments != text.arguments) hint->SetText(text);
}

void PlayerGestures::MakeGesture(int gesture) {
  if (PlayerAvatar::Current) PlayerAvatar::Current->MakeGesture(static_cast<Gesture>(gesture));
}

void Quitter::Quit() {
  engine::Application::Quit();
}

void ForFingers::EachFrame() {
  const auto* screen = engine::Input::Current<engine::Touchscreen>();
  const bool isTouched = screen && !screen->Touches().empty();
  // Off a phone this waits until the first touch has ended: while the finger is down only
  // wasTouched_ is set, and the first frame without it sets areUsed_. Both are static, so that the
  // next space starts with them set.
  areUsed_ |= engine::Device::IsPhone() || (wasTouched_ && !isTouched);
  wasTouched_ |= isTouched;
  if (!areUsed_ || (isForPhones && !engine::Device::IsPhone())) return;
  // Without a template there is nothing to make anew when the screen turns. This frame still runs
  // to its end and raises OnFingers.
  if (controls.empty()) SetEnabled(false);
  const engine::Vector2 size{static_cast<float>(engine::Screen::Width()),
                             static_cast<float>(engine::Screen::Height())};
  const auto before = std::exchange(screen_, size);
  // The first time there is no earlier size, so this can't hold. Later a turn from 800 x 400 to
  // 400 x 800 passes and replaces the controls.
  if (before == size) return;
  if (made_) engine::DestroyNow(made_.Get());
  if (!controls.empty()) {
    made_ = &engine::Copy(*Ref(engine::Template(controls)), &GetTransform());
  }
  // Once for each component, and after the controls are there; a turned screen doesn't raise it
  // again.
  if (!before) OnFingers.Raise();
}

void PinchToZoom::EachFrame() {
  std::vector<engine::Vector2> fingers;
  const auto* screen = engine::Input::Current<engine::Touchscreen>();
  for (const auto& touch : screen ? screen->Touches() : std::vector<engine::Touch>()) {
    const auto* pointer = engine::EventSystem::Find(touch.id);
    // Counts by where the press began, so a finger that holds a stick elsewhere isn't half of a
    // pinch.
    if (pointer && pointer->pressed == &Owner()) fingers.push_back(touch.position);
  }
  // Forgotten as soon as there aren't two, or the next pinch would start with a jump from the old
  // distance.
  if (fingers.size() != 2) return distance_.reset();
  const float now = Distance(fingers[0], fingers[1]);
  const float before = std::exchange(distance_, now).value_or(now);
  const auto side = static_cast<float>(std::min(engine::Screen::Width(), engine::Screen::Height()));
  // With a range of 12 and a shorter side of 1000 pixels, fingers that go from 300 to 400 apart
  // add (300 - 400) / 1000 * 12 = -1.2.
  if (now != before) player::input::CameraZoomProxy::AddZoom((before - now) / side * range);
}

void BuildMode::WhenEnabled() {
  PlaceableObjectsManager::IsUserFromConfig = true;
}

void BuildMode::WhenDisabled() {
  PlaceableObjectsManager::IsUserFromConfig = !All().empty();
}

/// The tools are a screen, which others close by deactivating it.
void BuildMode::EachFrame() {
  // Begin(), Switch() and IsOn() go by open_ alone, so tools that were merely inactive would still
  // count as building.
  if (open_ && !open_->IsActive()) engine::DestroyNow(open_.Get());
}

bool BuildMode::IsOn() {
  return std::ranges::any_of(All(), [](const BuildMode* mode) { return bool(mode->open_); });
}

void BuildMode::Begin() {
  if (!open_) open_ = &engine::Copy(*Ref(engine::Template(tools)), &GetTransform());
}

void BuildMode::Switch() {
  if (!open_) {
    if (!OpenScreen::IsAnyOpen()) Begin();
  } else if (!open_->GetDownwards<AvatarObjectsPlacer>(engine::Seen::All)->HasPlaceableObject()) {
    engine::Destroy(open_.Get());
  }
}

void BuildOffer::Begin() {
  if (!BuildMode::All().empty()) BuildMode::All().back()->Begin();
}

void BuildersHand::WhenStarted() {
  Owner().Need<AvatarObjectsPlacer>().EnableObjectsSelect();
}

/// Somebody else may take the thing out of his hand, or may have done so while his line was away.
void BuildersHand::LeaveToOthers() {
  auto& placer = Owner().Need<AvatarObjectsPlacer>();
  const auto* shared = target_ ? target_->Get<quellin::sync::QuellinSync>() : nullptr;
  if (onlyYours) onlyYours->SetActive(!shared);
  // A shared thing counts as his while authority over it is still awaited, or he would drop it
  // right after taking it up.
  const bool isOwn = !shared || shared->HasStateAuthority() || shared->authority.IsAwaited();
  const bool wasOwn = std::exchange(holdsOwn_, placer.HasPlaceableObject() && isOwn);
  // Only in the frame in which it stops being his; holdsOwn_ is false from then on.
  if (wasOwn && !isOwn) placer.PutDown();
}

void BuildersHand::EachFrame() {
  // Before the returns below, so that a thing is given up even while there is no pawn or camera.
  LeaveToOthers();
  constexpr float kAside = 0.9f;
  const auto pawn = OfThePlayer<player::AbstractPawn>();
  const auto* camera = engine::Camera::Main();
  if (!pawn || !camera) return;
  // Each time, as the space may bring him anew.
  if (const auto input = OfThePlayer<player::ZevPawnInput>()) {
    input->buildingBehaviour = Owner().Get<AvatarObjectsPlacer>();
  }
  // BuildByHand() draws the line anew where one is due; in other frames there is none.
  Owner().Need<engine::LineRenderer>().points.clear();
  if (const auto& hands = engine::RayPointer::All(); !hands.empty()) {
    return BuildByHand(*std::ranges::max(hands, {}, &engine::RayPointer::number));
  }
  if (const auto* live = engine::VirtualCamera::Live(); live && !view_) {
    view_ = live->Owner().Get<engine::ThirdPersonFollow>();
    // Taken once, while view_ is empty, or the shifted offset would be saved as the one to
    // restore.
    if (view_) aside_ = std::exchange(view_->shoulderOffset.x, kAside);
  }
  TakeClicked();
  const auto& eye = camera->GetTransform();
  const engine::Vector3 head = pawn->GetTransform().Position() + engine::Vector3::up * 1.5f;
  // Starts the ray level with the head: with the camera 4 metres behind it, the ray begins 4
  // metres ahead of the camera, so what is between them isn't aimed at. A head behind the camera
  // gives 0.
  const float toHead = std::max(Dot(head - eye.Position(), eye.Forward()), 0.0f);
  Aim(eye.Position() + eye.Forward() * toHead, eye.Forward());
}

/// The mouse is free then. A press that moves turns the view.
void BuildersHand::TakeClicked() {
  constexpr float kClickPixels = 4;
  auto& placer = Owner().Need<AvatarObjectsPlacer>();
  const auto* mouse = engine::Input::Current<engine::Mouse>();
  const auto* click = engine::EventSystem::Find(engine::PointerEvent::kMouse);
  if (!placer.IsBuildObjectSelecting() || !mouse || !click) return;
  const bool isClick = mouse->Button(engine::MouseButton::Left).WasReleased() &&
                       Distance(click->position, click->pressPosition) < kClickPixels;
  if (!isClick || !click->target || click->isOnCanvas) return;
  auto* thing = click->target->Get<player::building::PlaceableObject>();
  // Aim() comes later in the frame, so this object is still where it was put last, beside his
  // head: the reach counts from him, not from the camera.
  const float distance = Distance(click->place, GetTransform().Position());
  if (!thing || !thing->IsEnabled() || distance > placer.maxRaycastDistance) return;
  placer.DisableObjectsSelect();
  placer.GrabObject(thing);
}

void BuildersHand::BuildByHand(const engine::RayPointer& hand) {
  const auto& placer = *Owner().Get<AvatarObjectsPlacer>();
  const auto meet = [&](const engine::Ray& ray) {
    return engine::Physics::Raycast(ray.origin, ray.direction, placer.maxObjAwayDistance,
                                    {engine::LayerMask::all, engine::Triggers::Ignored});
  };
  const bool isAtButton = hand.Target().has_value(), holds = placer.HasPlaceableObject();
  // Without a new Aim() this object keeps its direction, so what he holds doesn't follow the hand
  // to the button.
  if (isAtButton && holds) return;  // the thing waits

  engine::Ray ray = hand.GetRay();
  const auto met = meet(ray);
  const bool isAtThing = met && met->collider->Owner().Get<player::building::PlaceableObject>();
  const bool builds = hand.WasPressed() && !isAtButton;
  // A press into the empty lets go of the target, or the next lines would keep bending the ray to
  // it.
  if (!holds && !isAtThing && builds) ForgetTarget();
  if (!holds && !isAtThing && target_) {
    ray.direction = Normalized(target_->GetTransform().Position() - ray.origin);
  }
  Aim(ray.origin, ray.direction);
  if (const auto end = meet(ray); end && (holds || target_)) {
    Owner().Need<engine::LineRenderer>().points = {ray.origin, end->point};
  }
  const auto input = OfThePlayer<player::ZevPawnInput>();
  if (builds && input && (holds || isAtThing)) input->OnObjectPlace();
}

void BuildersHand::WhenDisabled() {
  // Clearing view_ as well lets the next EachFrame() after enabling save the offset afresh.
  if (view_) view_->shoulderOffset.x = aside_;
  view_ = nullptr;
}

void BuildersHand::Aim(const engine::Vector3& from, const engine::Vector3& forward) {
  using engine::Physics, engine::Vector3;
  constexpr float kReach = 5, kDeepest = 6;
  const engine::Sought solid(engine::LayerMask::all, engine::Triggers::Ignored);
  Vector3 direction = forward;
  if (!Physics::Raycast(from, forward, Owner().Get<AvatarObjectsPlacer>()->maxObjAwayDistance,
                        solid)) {
    // Nothing is ahead, so it looks down from a point 5 metres on. From 1.5 metres above level
    // ground, looking straight ahead, the direction becomes 5 forward and 1.5 down. Without ground
    // within 6 metres it stays as it was.
    const auto ground = Physics::Raycast(from + forward * kReach, -Vector3::up, kDeepest, solid);
    if (ground) direction = ground->point - from;
  }
  GetTransform().SetPositionAndRotation(from, engine::Quaternion::LookRotation(direction));
}

void BuildersHand::Remove() {
  // A copy, so that the checks below still mean this thing if cancelling changes target_.
  const Ref target = target_;
  Owner().Need<AvatarObjectsPlacer>().CancelPlacement();             // a new thing has gone then
  if (!target || target->Get<quellin::sync::QuellinSync>()) return;  // that is everybody's
  target->Need<player::building::PlaceableObject>().Remove();
}

void BuildersHand::Choose() {
  auto& placer = Owner().Need<AvatarObjectsPlacer>();
  placer.CancelPlacement();
  placer.SwitchObjectsSelect();
}

void RegisterPlayerControls() {
  using engine::Types;
  Types::Add<PlayerGestures>();
  Types::Add<Quitter>();
  Types::Add<BuildOffer>();

  const engine::ForSpaces rest;
  Types::Add<InteractionHint>();
  Types::Add<InteractionPrompt>();
  Types::Add<ForFingers>();
  Types::Add<PinchToZoom>();
  Types::Add<BuildMode>().OnlyLent();
  // BuildersHand uses both from its own object without checking for them.
  Types::Add<BuildersHand>().Requires<AvatarObjectsPlacer>().Requires<engine::LineRenderer>();
}

}  // namespace zevrin::app
