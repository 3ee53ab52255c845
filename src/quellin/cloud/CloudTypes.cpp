/*
 * Enters one type into the engine's registry, with two of its fields under names that begin with a
 * capital.
 */
#include "quellin/cloud/CloudTypes.h"

#include "engine/scene/Types.h"
#include "quellin/cloud/QuellinCloudLogin.h"

namespace quellin::cloud {

void RegisterCloudTypes() {
  engine::Types::Add<QuellinCloudLogin>()
      .Field<&QuellinCloudLogin::onLoggedIn>("OnLoggedIn")
      .Field<&QuellinCloudLogin::onLoginFailed>("OnLoginFailed");
}

}  // namespace quellin::cloud
