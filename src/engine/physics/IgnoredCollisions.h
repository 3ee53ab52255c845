#pragma once
#include "engine/physics/Collider.h"

namespace engine {

/// Lets two colliders pass through each other, whatever their layers, or takes that back. A body of
/// several colliders passes through something only when all of them do.
void IgnoreCollision(Collider& a, Collider& b, bool ignore = true);
bool IsCollisionIgnored(const Collider& a, const Collider& b);

}  // namespace engine
