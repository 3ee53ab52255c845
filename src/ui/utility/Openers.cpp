/*
 * Passes addresses to the browser, and passes the path of a picture picked in a dialog to the
 * scene.
 */
#include "ui/utility/Openers.h"

#include "engine/core/Console.h"
#include "engine/platform/Pages.h"
#include "engine/platform/PicturePicker.h"
#include "engine/scene/PersonsAct.h"

namespace zevrin::ui::utility {

void OpenURL::OpenURLclick() {
  engine::OpenPage(address);
}

void OpenLinkBehaviour::OpenURL(const std::string& url) {
  engine::OpenPage(url);
}

void EditorFileInteractor::OpenExplorer() {
  // Refuses only foreign code acting outside a person's handled act; the program's own calls go
  // through.
  if (engine::Foreign::Acts() && !engine::PersonsAct::IsHandled()) {
    return engine::LogWarning("A space opens this dialog at a click only", this);
  }
  if (!engine::CanPickPicture()) OnNoDialog.Raise();
  const auto picking = engine::PickPicture();
  // The answer may come after this component has ended, so the callback holds its memory and asks
  // IsAlive first.
  picking.WhenDone([this, memory = engine::Hold(this), picking] {
    if (!IsAlive()) return;
    path_ = picking.Result();
    // Choosing nothing clears the earlier path but raises no event.
    if (!path_.empty()) OnPathSet.Raise(path_);
  });
}

}  // namespace zevrin::ui::utility
