#include "content/GetSpaceAlias.h"

namespace zevrin::content {

void GetSpaceAlias::OnSuccessCallback(const SpaceAliaseResponse& response) {
  cachedResponse = response;
  engine::LogInfo("[GetSpaceAlias] Response cached", this);
  OnGetSpaceAliasSuccess.Raise(response);
  BaseZevApiRequest::OnSuccessCallback(response);
}

}  // namespace zevrin::content
