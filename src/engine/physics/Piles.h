#pragma once
#include <BulletCollision/BroadphaseCollision/btOverlappingPairCache.h>

#include <vector>

class btDbvtBroadphase;

namespace engine {

class Rigidbody;

/// Says which things in the library's world can touch: all that may, but for one case. Where
/// hundreds of moving bodies lie at one place, as when somebody has made them there, each pushes
/// some of the others away, and passes through the rest until these have gone. Else one step would
/// take minutes.
class Piles : public btOverlapFilterCallback {
 public:
  explicit Piles(btDbvtBroadphase& things) : things_(things) {}

  /// Before each step. Who lies in no pile any longer touches all others again.
  void Count(const std::vector<Rigidbody*>& bodies);

  bool needBroadphaseCollision(btBroadphaseProxy* a, btBroadphaseProxy* b) const override;

 private:
  bool AreMany() const;

  btDbvtBroadphase& things_;
};

}  // namespace engine
