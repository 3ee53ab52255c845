#pragma once

namespace zevrin::assistant {

/// Makes the assistant's components known to scenes.
void RegisterAssistantTypes();

}  // namespace zevrin::assistant
