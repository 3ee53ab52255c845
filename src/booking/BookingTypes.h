#pragma once

namespace zevrin::booking {

/// Makes this module's components known to scenes.
void RegisterBookingTypes();

}  // namespace zevrin::booking
