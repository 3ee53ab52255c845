#pragma once

namespace zevrin::session::account {

/// Makes the room's components known to scenes.
void RegisterAccountTypes();

}  // namespace zevrin::session::account
