#pragma once

namespace zevrin::games::campaigns {

/// Makes this room's components known to scenes.
void RegisterCampaignsTypes();

}  // namespace zevrin::games::campaigns
