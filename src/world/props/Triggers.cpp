/*
 * Answers colliders that come into or leave trigger volumes with events, animations, sound,
 * visible objects, the cursor, the music volume and a count. Raw trigger calls are handled
 * directly, while the player calls arrive after the base class has filtered who counts. What a
 * visit changes is remembered in members until leaving or disabling puts it back. The harp alone
 * needs no trigger and casts a ray in each frame instead.
 */
#include "world/props/Triggers.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/core/Console.h"
#include "engine/physics/Physics.h"
#include "world/Layers.h"
#include "world/props/Surfaces.h"

namespace zevrin::world::props {

using namespace engine;

void EnterTrigger::WhenTriggerEntered(Collider& other) {
  // A spectator skips the base class, so interactionManager stays as it was.
  if (other.Owner().tag != "SpectatorCamera") return PlayerTrigger::WhenTriggerEntered(other);
  EnterTriggerEvent.Raise();
  LogInfo("enter SpectatorCamera");
}

void EnterTrigger::WhenPlayerEntered(Collider& player) {
  // Set before the events, so that their listeners already find who came.
  interactionManager = EnabledManagerOnOrBelow(player.Owner());
  EnterTriggerEvent.Raise();
  EnterTriggerEventInter.Raise(interactionManager.Get());
}

void AnimTrigger::WhenTriggerEntered(Collider& other) {
  const std::string& tag = other.Owner().tag;
  // Obj needs an entry for the tag that comes, since at() throws past the end: "3" needs three.
  if (tag == "1") {
    if (auto* animator = Obj.at(0)->Get<Animator>()) animator->Play(NameAnimation);
  } else if (tag == "2" || tag == "3") {
    if (auto* clip = Obj.at(tag == "2" ? 1 : 2)->Get<ClipPlayer>()) clip->Play();
  }
}

void ScreenToggleController::Show(bool isShown) {
  if (screenObject) screenObject->SetActive(isShown);
}

void PanelVisibilityController::WhenStarted() {
  if (panel) panel->SetActive(false);
}

void PanelVisibilityController::WhenDisabled() {
  if (!cursorBefore_) return;
  if (panel) panel->SetActive(false);
  Cursor::SetLock(cursorBefore_->lock);
  Cursor::SetVisible(cursorBefore_->isVisible);
  cursorBefore_.reset();
}

void PanelVisibilityController::Show(bool isShown) {
  if (!panel) return;
  // Saved only once until disabling; a second visit would otherwise save the lock that the first
  // one left behind.
  if (!cursorBefore_) cursorBefore_ = Cursor::Wanted();
  panel->SetActive(isShown);
  Cursor::SetLock(isShown ? CursorLock::None : CursorLock::Locked);
  Cursor::SetVisible(isShown);
}

void MuteSoundTrigger::WhenPlayerEntered(Collider&) {
  // Only the first of overlapping entries saves the volume; the second would save the 0 set below.
  if (entries_++ == 0) oldValueMusicVolume = VolumeMusic->Get();
  VolumeMusic->Set(0);
}

void MuteSoundTrigger::WhenPlayerLeft() {
  entries_ = std::max(entries_ - 1, 0);
  if (entries_ == 0) VolumeMusic->Set(oldValueMusicVolume);
}

/// He may leave with the whole space.
void MuteSoundTrigger::WhenDisabled() {
  if (std::exchange(entries_, 0) > 0) VolumeMusic->Set(oldValueMusicVolume);
}

void WeaponController::WhenPlayerEntered(Collider&) {
  if (weaponAnimator && !triggerAnimationName.empty()) {
    weaponAnimator->SetTrigger(triggerAnimationName);
  }
}

void CounterDressRoom::WhenTriggerEntered(Collider& other) {
  if (auto* sound = Owner().Get<AudioSource>()) sound->Play();
  const auto known = std::ranges::find(inside_, &other, &Guest::collider);
  if (known != inside_.end()) {
    // Meeting a second trigger of the room raises this number, not the count shown.
    ++known->triggers;
  } else {
    inside_.push_back({&other});
    Show(Counter + 1);
  }
}

void CounterDressRoom::WhenTriggerLeft(Collider& other) {
  const auto known = std::ranges::find(inside_, &other, &Guest::collider);
  // In two triggers, the first leave brings 2 to 1 and he stays; the second brings 0 and removes
  // him. Unknown colliders change nothing.
  if (known == inside_.end() || --known->triggers > 0) return;
  inside_.erase(known);
  Show(Counter - 1);
}

void CounterDressRoom::EachFrame() {
  const auto gone =
      static_cast<int>(std::erase_if(inside_, [](const Guest& guest) { return !guest.collider; }));
  if (gone > 0) Show(Counter - gone);
}

void CounterDressRoom::WhenDisabled() {
  // With the list empty, a leave that comes later finds nobody and can't push the count below 0.
  inside_.clear();
  Show(0);
}

void CounterDressRoom::Show(int count) {
  Counter = count;
  if (counterText) counterText->text = count == 0 ? "" : std::to_string(count);
}

void LaserPad::WhenTriggerEntered(Collider& other) {
  if (other.Owner().layer == NumberOf(Layer::IgnoreRaycast)) return;
  const auto rule = [] {
    for (int i = 0; i < 5; ++i) LogInfo("==================");
  };
  rule();
  LogInfo(other.Owner().name);
  rule();

  // IsOn changes only after the event, so its listeners still read the old state.
  const bool wasOn = IsOn;
  SetMaterial(*Rend, wasOn ? mat1 : mat2);
  wasOn ? audioSource->Stop() : audioSource->Play();
  (wasOn ? OnLaserOff : OnLaserOn).Raise();
  IsOn = !wasOn;
}

void LaserHarp::WhenCreated() {
  if (!lineRenderer) lineRenderer = Owner().Get<LineRenderer>();
}

void LaserHarp::EachFrame() {
  const Vector3 start = GetTransform().Position(), up = GetTransform().Up();
  const auto hit = Physics::Raycast(start, up, MaxLaserDistance, ~MaskOf(Layer::IgnoreRaycast));
  lineRenderer->points = {start, hit ? hit->point : start + up * MaxLaserDistance};
  SetMaterial(*lineRenderer, hit ? mat1 : mat2);
  if (!hit) {
    // The sound starts in the first blocked frame only, and a free frame cuts it off.
    audioSource->Stop();
  } else if (!isIntersected) {
    audioSource->PlayOneShot(audioSource->clip);
  }
  isIntersected = hit.has_value();
}

}  // namespace zevrin::world::props
