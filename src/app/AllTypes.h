#pragma once

namespace zevrin::app {

/// Makes every component and asset of the program known to scenes.
void RegisterAllTypes();

}  // namespace zevrin::app
