#pragma once

namespace zevrin::games::campaigns {

/// Makes this module's components known to scenes.
void RegisterCampaignsTypes();

}  // namespace zevrin::games::campaigns
