#pragma once

namespace zevrin::commerce::collectables {

/// Makes this module's components known to scenes.
void RegisterCollectablesTypes();

}  // namespace zevrin::commerce::collectables
