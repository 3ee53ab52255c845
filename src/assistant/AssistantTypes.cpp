/*
 * Registers the assistant's components with the engine's type registry, including the methods of
 * MathTool that can be called by name.
 */
#include "assistant/AssistantTypes.h"

#include "assistant/MathTool.h"
#include "assistant/MicAudioStreamer.h"
#include "assistant/OpenAIRealtimeAPI.h"
#include "assistant/ZevAIController.h"
#include "engine/scene/ForSpaces.h"

namespace zevrin::assistant {

void RegisterAssistantTypes() {
  using engine::Types;
  Types::Add<OpenAIRealtimeAPI>();
  Types::Add<ZevAIController>();

  Types::Add<MicAudioStreamer>();

  // Lives until the function ends, so it covers only the registrations below it; moving a line
  // across it changes that.
  const engine::ForSpaces rest;
  Types::Add<MathTool>()
      .Method<&MathTool::DecimalToBinary>("DecimalToBinary", {"input"})
      .Method<&MathTool::Evaluate>("Evaluate", {"expression"});
  Types::Add<ZevAIBehaviour>();
}

}  // namespace zevrin::assistant
