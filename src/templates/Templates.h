#pragma once
#include <vector>

#include "quellin/sync/QuellinSyncBaked.h"

namespace zevrin::templates {

/// Which members of which scripts replicate, and which methods others may call, for each networked
/// template. To replicate another member, add its row here; templates refer to it by its GUID.
std::vector<quellin::sync::QuellinSyncBaked> NetworkedTemplates();

/// Lets networked objects replicate. To be called before the first scene opens.
void RegisterTemplates();

}  // namespace zevrin::templates
