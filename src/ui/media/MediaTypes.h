#pragma once

namespace zevrin::ui::media {

/// Makes this module's components known to scenes.
void RegisterMediaTypes();

}  // namespace zevrin::ui::media
