#pragma once
#include <string>
#include <vector>

#include "engine/math/Random.h"
#include "engine/scene/Types.h"

namespace zevrin::avatar {

/// Hands out one of some models of the avatar service, to people who have none of their own.
class GetRPMLinkFromPool : public engine::Component {
 public:
  std::vector<std::string> linksPool;
  engine::Event<std::string> OnLinkReady;  // without a link when there is none

  void PrepareLink() {
    const int index = engine::Random::Range(0, static_cast<int>(linksPool.size()));
    OnLinkReady.Raise(linksPool.empty() ? "" : linksPool[static_cast<std::size_t>(index)]);
  }
};
BOOST_DESCRIBE_STRUCT(GetRPMLinkFromPool, (), (linksPool, OnLinkReady, PrepareLink))

}  // namespace zevrin::avatar
