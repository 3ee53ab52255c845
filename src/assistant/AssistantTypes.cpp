#include "assistant/AssistantTypes.h"

#include "assistant/MathTool.h"
#include "assistant/MicAudioStreamer.h"
#include "assistant/OpenAIRealtimeAPI.h"
#include "assistant/ZevAIController.h"

namespace zevrin::assistant {

void RegisterAssistantTypes() {
  using engine::Types;
  Types::Add<MathTool>()
      .Method<&MathTool::DecimalToBinary>("DecimalToBinary", {"input"})
      .Method<&MathTool::Evaluate>("Evaluate", {"expression"});
  Types::Add<MicAudioStreamer>();
  Types::Add<OpenAIRealtimeAPI>();
  Types::Add<ZevAIBehaviour>();
  Types::Add<ZevAIController>();
}

}  // namespace zevrin::assistant
