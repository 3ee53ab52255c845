#include "quellin/cloud/CloudTypes.h"

#include "engine/scene/Types.h"
#include "quellin/cloud/QuellinCloudLogin.h"

namespace quellin::cloud {

void RegisterCloudTypes() {
  engine::Types::Add<QuellinCloudLogin>();
}

}  // namespace quellin::cloud
