/*
 * Ties a described command to the component that has its method, and calls it with arguments from
 * the network once their number and types match.
 */
#include "quellin/bindings/CommandBinding.h"

#include <algorithm>
#include <stdexcept>

namespace quellin::bindings {

CommandBinding::CommandBinding(const CommandDescriptor& command, const BindingSettings& settings,
                               INetworkedObject& object)
    : command(command),
      guid(settings.guid),
      engineComponent(&BoundComponent(settings, command.find, command.name)),
      object_(object) {}

void CommandBinding::Invoke(CommandDescriptor::Arguments arguments) const {
  // The descriptor's call indexes the arguments without checking their count, so a short list has
  // to stop here.
  if (!std::ranges::equal(arguments, command.parameters, {}, GetSchemaType)) {
    throw std::invalid_argument("Wrong arguments for " + Signature());
  }
  // Stays alive until the method has returned.
  const engine::Acting as(engineComponent->ActsFor());
  command.call(*engineComponent, object_, arguments);
}

std::string CommandBinding::Signature() const {
  return TextOf(command.name, "(", JoinText(command.parameters, ", "), ")");
}

}  // namespace quellin::bindings
