#pragma once

namespace engine {

class Transform;

/// Whoever walks up or down a tree of objects needs time and stack for each of its levels, so a
/// space gets no more than are good for anything. Tells whether what it puts below a place, a new
/// object or a branch, still fits there.
bool HasRoomBelow(const Transform& place, const Transform* branch = nullptr);

}  // namespace engine
