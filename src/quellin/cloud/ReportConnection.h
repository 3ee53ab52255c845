#pragma once
#include "quellin/cloud/Identifiers.h"
#include "quellin/cloud/RequestFactory.h"

namespace quellin::cloud {

/// Tells the cloud which installation, without a name, has connected with which versions. Whether
/// that succeeds matters to nobody.
void ReportConnection(RequestFactory& requestFactory, const RuntimeSettings& settings,
                      const CloudUniqueId& uniqueId);

}  // namespace quellin::cloud
