#pragma once
#include <boost/describe/class.hpp>

#include "quellin/sync/DefaultInstantiator.h"

namespace quellin::sync {

/// Leaves the scene object in place when the network has done with it.
class QuellinSyncInstantiator : public DefaultInstantiator {
 public:
  bool onDestroyBehaviour = false;  // the component stays too, switched off

  void Destroy(QuellinSync& sync) override;
};
BOOST_DESCRIBE_STRUCT(QuellinSyncInstantiator, (), (onDestroyBehaviour))

}  // namespace quellin::sync
