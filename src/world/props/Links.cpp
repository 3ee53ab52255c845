/*
 * Connects buttons and events to what lies outside the scene: the embedding page, the name of the
 * scene to return to, and the log.
 */
#include "world/props/Links.h"

#include "engine/core/Console.h"
#include "session/ZevWebGLBrige.h"

namespace zevrin::world::props {

using namespace engine;

void Kestrahub::OpenGameWindow(const std::string& name) {
  session::ZevWebGLBrige::DispatchEngineCustomEvent("openKestrahub", name);
}

void MoveToWardrobeSetSceneName::WhenCreated() {
  if (!_btn) _btn = Owner().Get<Button>();
  if (!_zevConfig) _zevConfig = Owner().Get<session::ZevConfig>();
  sceneName_ = Scenes::Active().Name();
}

void MoveToWardrobeSetSceneName::WhenEnabled() {
  // Paired with WhenDisabled, so that switching off and on doesn't leave it added twice.
  _btn->OnClick.Add(this, &MoveToWardrobeSetSceneName::Remember);
}

void MoveToWardrobeSetSceneName::WhenDisabled() {
  // The button may have gone first.
  if (_btn) _btn->OnClick.Remove(this, &MoveToWardrobeSetSceneName::Remember);
}

// The name was read at creation. It goes into the settings that were given or found beside the
// button, else into the shared Instance.
void MoveToWardrobeSetSceneName::Remember() {
  (_zevConfig ? _zevConfig : session::ZevConfig::Instance)->SetNextSceneName(sceneName_);
}

void DeselectInHierarchy::DeselectItems() {
  const auto children = GetTransform().Children();
  for (std::size_t i = 0; i < children.size(); i += 2) children[i]->Owner().SetActive(false);
}

void DeselectInHierarchy::SetActiveAllItems() {
  const auto children = GetTransform().Children();
  for (const Transform* child : children) child->Owner().SetActive(true);
}

void AtomActionLog::Do(const Value& argument) const {
  const auto* object = argument.Exactly<Ref<Object>>();
  // A Ref to nothing counts as no argument, so the line ends after logMessage.
  const bool isMissing = argument.IsNone() || (object && !*object);
  LogInfo("[AtomActionLog] " + logMessage + (isMissing ? "" : " " + argument.ToText()));
}

}  // namespace zevrin::world::props
