/*
 * Keeps a list of the players inside a trigger and puts a highlight on each. The trigger calls
 * change the list; EachFrame then matches highlights to players by index, so a highlight belongs
 * to a position in the list and not to a certain player.
 */
#include "ui/motion/OnTriggerPlayerTracker.h"

#include "engine/core/Console.h"
#include "engine/physics/Collider.h"
#include "engine/view/MeshRenderer.h"

namespace zevrin::ui::motion {

using engine::Collider, engine::Ref, engine::Transform;

void OnTriggerPlayerTracker::WhenTriggerEntered(Collider& other) {
  Transform* root = &other.GetTransform().Root();
  if (root->Owner().tag != "Player") return;
  // A player may have several colliders under one root, and is listed once.
  if (std::ranges::count(playersInTrigger, root, &Ref<Transform>::Get) > 0) return;
  Log(other, "entered");
  playersInTrigger.emplace_back(root);
}

void OnTriggerPlayerTracker::WhenTriggerLeft(Collider& other) {
  const auto found =
      std::ranges::find(playersInTrigger, &other.GetTransform().Root(), &Ref<Transform>::Get);
  if (found == playersInTrigger.end()) return;
  Log(other, "exited");
  playersInTrigger.erase(found);
}

void OnTriggerPlayerTracker::EachFrame() {
  // Objects destroyed meanwhile leave empty references, which must go before Highlight follows
  // them.
  std::erase_if(playersInTrigger, [](const auto& player) { return !player; });
  std::erase_if(highlights_, [](const auto& highlight) { return !highlight; });
  for (std::size_t i = 0; i < playersInTrigger.size(); ++i) Highlight(i);
  // Surplus highlights are hidden and kept for the next player: with one player and three
  // highlights, the last two go dark.
  for (std::size_t i = playersInTrigger.size(); i < highlights_.size(); ++i)
    highlights_[i]->SetActive(false);
}

/// Nobody tells it meanwhile who leaves, but then anew who is there.
void OnTriggerPlayerTracker::WhenDisabled() {
  playersInTrigger.clear();
  // With the list empty, this hides all highlights.
  EachFrame();
}

void OnTriggerPlayerTracker::Log(const Collider& other, const char* what) const {
  Transform& transform = other.GetTransform();
  engine::LogInfo("[OnTriggerPlayerTracker] Player " + transform.Describe() + " with root " +
                      transform.Root().Describe() + " " + what + " trigger bounds of " +
                      Owner().name,
                  &Owner());
}

void OnTriggerPlayerTracker::Highlight(std::size_t index) {
  const engine::Vector3 place = playersInTrigger[index]->Position();
  // The index rises from 0 in EachFrame, so at most one is missing here and the copy lands at this
  // very index. It gets its colour from the next frame on.
  if (index >= highlights_.size()) {
    if (highlightPrefab)
      highlights_.emplace_back(
          &Copy(*highlightPrefab, place, highlightPrefab->GetTransform().Rotation()));
    return;
  }
  const Ref<engine::SceneObject> highlight = highlights_[index];
  highlight->SetActive(true);
  highlight->GetTransform().SetPosition(place);
  if (auto* renderer = highlight->Get<engine::MeshRenderer>())
    renderer->OwnMaterial().colors["_Color"] = highlightColor;
}

}  // namespace zevrin::ui::motion
