#pragma once

namespace zevrin::content {

/// Makes this module's components and settings known to scenes.
void RegisterContentTypes();

}  // namespace zevrin::content
