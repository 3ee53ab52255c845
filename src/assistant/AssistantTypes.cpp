#include "assistant/AssistantTypes.h"

#include "assistant/MathTool.h"
#include "assistant/MicAudioStreamer.h"
#include "assistant/OpenAIRealtimeAPI.h"
#include "assistant/ZevAIController.h"
#include "engine/scene/OnlyForProgram.h"

namespace zevrin::assistant {

void RegisterAssistantTypes() {
  using engine::Types;
  Types::Add<MathTool>()
      .Method<&MathTool::DecimalToBinary>("DecimalToBinary", {"input"})
      .Method<&MathTool::Evaluate>("Evaluate", {"expression"});
  Types::Add<OpenAIRealtimeAPI>();
  Types::Add<ZevAIBehaviour>();
  Types::Add<ZevAIController>();

  const engine::OnlyForProgram rest;
  Types::Add<MicAudioStreamer>();
}

}  // namespace zevrin::assistant
