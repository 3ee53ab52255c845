#pragma once

namespace zevrin::rooms {

/// Enters this room's types into the registry.
void RegisterRoomsTypes();

}  // namespace zevrin::rooms
