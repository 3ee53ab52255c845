#pragma once

namespace zevrin::session::account {

/// Makes the module's components known to scenes.
void RegisterAccountTypes();

}  // namespace zevrin::session::account
