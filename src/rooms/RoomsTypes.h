#pragma once

namespace zevrin::rooms {

/// Enters this module's types into the registry.
void RegisterRoomsTypes();

}  // namespace zevrin::rooms
