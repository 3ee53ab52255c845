/*
 * Keeps the pairs of colliders that pass through each other in one map for the whole program,
 * keyed by their numbers.
 */
#include "engine/physics/IgnoredCollisions.h"

#include <map>

#include "engine/physics/Rigidbody.h"

namespace engine {
namespace {

using Numbers = std::pair<std::int64_t, std::int64_t>;  // the lower one first
using Pairs = std::map<Numbers, std::pair<Ref<Collider>, Ref<Collider>>>;

Pairs& Ignored() {
  static auto* pairs = new Pairs;
  return *pairs;
}

// The order of the arguments doesn't matter: 7 and 3 give (3, 7) either way.
Numbers NumbersOf(const Collider& a, const Collider& b) {
  return std::minmax({a.Number(), b.Number()});
}

// Runs before a pair is added, so that pairs with a destroyed collider don't pile up.
void ForgetDestroyed() {
  std::erase_if(Ignored(), [](const auto& entry) {
    const auto& [a, b] = entry.second;
    return !a || !b;
  });
}

}  // namespace

void IgnoreCollision(Collider& a, Collider& b, bool ignore) {
  if (IsCollisionIgnored(a, b) == ignore) return;
  if (ignore) {
    ForgetDestroyed();
    Ignored()[NumbersOf(a, b)] = {&a, &b};
  } else {
    Ignored().erase(NumbersOf(a, b));
  }
  // A sleeping body would otherwise not notice that what it rests on lets it through now.
  for (Rigidbody* body : {a.Body(), b.Body()}) {
    if (body) body->Wake();
  }
}

bool IsCollisionIgnored(const Collider& a, const Collider& b) {
  return !Ignored().empty() && Ignored().contains(NumbersOf(a, b));
}

}  // namespace engine
