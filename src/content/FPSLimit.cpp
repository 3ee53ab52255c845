/*
 * Sets the frame rate of the whole application when the component is enabled, and doesn't set it
 * back when it is disabled.
 */
#include "content/FPSLimit.h"

#include "engine/platform/Application.h"

namespace zevrin::content {

void FPSLimit::WhenEnabled() {
  engine::Application::SetFrameRate(targetFrameRate);
}

}  // namespace zevrin::content
