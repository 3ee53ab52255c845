#pragma once

namespace zevrin::commerce::collectables {

/// Makes this room's components known to scenes.
void RegisterCollectablesTypes();

}  // namespace zevrin::commerce::collectables
