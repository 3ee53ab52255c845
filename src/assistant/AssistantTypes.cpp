#include "assistant/AssistantTypes.h"

#include "assistant/AssistantLink.h"
#include "assistant/ZevAIBehaviour.h"

namespace zevrin::assistant {

void RegisterAssistantTypes() {
  engine::Types::Add<AssistantLink>().Requires<ZevAIBehaviour>();
  engine::Types::Add<ZevAIBehaviour>();
}

}  // namespace zevrin::assistant
