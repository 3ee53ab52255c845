/*
 * Declares the one call that registers the types of these dialogs.
 */
#pragma once

namespace zevrin::rooms::dialogs {

void RegisterDialogTypes();

}  // namespace zevrin::rooms::dialogs
