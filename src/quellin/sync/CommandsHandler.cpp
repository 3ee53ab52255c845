#include "quellin/sync/CommandsHandler.h"

#include "quellin/bindings/ISchema.h"
#include "quellin/sync/QuellinSync.h"

namespace quellin::sync {

void CommandsHandler::AddBakedCommand(std::unique_ptr<bindings::CommandBinding> binding,
                                      std::uint32_t commandType) {
  commands_.push_back({std::move(binding), commandType});
}

void CommandsHandler::HandleCommand(IEntityCommand& command, MessageTarget) {
  for (const auto& [binding, commandType] : commands_) {
    if (commandType != command.GetComponentType()) continue;
    binding->Invoke(dynamic_cast<bindings::ICommandArguments&>(command).Arguments());
    return;
  }
  sync_.logger().Warning(
      log::Warning::ToolkitBakedSyncReceiveCommandUnhandled,
      TextOf(sync_.bakedScriptType, " Unhandled command: ", command.GetComponentType(), "."));
}

}  // namespace quellin::sync
