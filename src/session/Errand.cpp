#include "session/Errand.h"

#include <utility>

#include "engine/scene/SceneObject.h"
#include "session/Toast.h"

namespace zevrin::session {

void Errand::TellOfSuccess() {
  const char* key = SuccessKey();
  if (key && !std::exchange(isSuccessTold_, true)) ShowToast(ui::NotificationType::Success, key);
}

void Errand::Settle(const engine::Component& sender, const engine::WebRequest& request) {
  outcome_ = Judge(request);
  isSuccessTold_ = false;
  if (!outcome_.IsDone()) {
    if (TellsFailure()) ShowFailure(outcome_, RefusalKey());
    return;
  }
  if (!sender.IsAlive() || !sender.Owner().IsActiveInHierarchy()) TellOfSuccess();
  if (!sender.IsAlive()) TakeOrphanedAnswer(request);
}

}  // namespace zevrin::session
