/*
 * Shows a panel's outlying elements along with it, but only under isDisableOrEnableGameObject, and
 * hides them whenever it is disabled; empty references in the list are skipped.
 */
#include "session/BaseAuthLabel.h"

#include "engine/core/Console.h"
#include "engine/text/Format.h"

namespace zevrin::session {

void BaseAuthLabel::RevealElements(bool isReveal) {
  for (const auto& element : revealElements) {
    if (element) element->SetActive(isReveal);
  }
  engine::LogInfo(engine::Format("{0} reveal elements {1}", Owner().name, isReveal), this);
}

void BaseAuthLabel::WhenEnabled() {
  if (isDisableOrEnableGameObject) RevealElements(true);
}

void BaseAuthLabel::WhenDisabled() {
  RevealElements(false);
}

}  // namespace zevrin::session
