#pragma once

namespace zevrin::ui {

/// Enters this module's components and settings into the registry.
void RegisterUiTypes();

}  // namespace zevrin::ui
