#pragma once
#include <memory>
#include <utility>
#include <vector>

#include "quellin/foundation/EntityMessages.h"
#include "quellin/foundation/IDefinition.h"
#include "quellin/wire/InBitStream.h"
#include "quellin/wire/SequenceNumbers.h"

namespace quellin::wire {

/// Reads commands and inputs out of packets, each list to the end of the one given. Throws when the
/// packet makes no sense.
class MessageDeserializer {
 public:
  using Commands = std::vector<std::shared_ptr<IEntityCommand>>;
  using Inputs = std::vector<std::shared_ptr<IEntityInput>>;
  using OrderedCommands = std::vector<std::pair<MessageID, std::shared_ptr<IEntityCommand>>>;

  MessageDeserializer(const ISchemaSpecificComponentDeserialize& schema, const Logger& logger)
      : schema_(schema), logger_(logger.With<MessageDeserializer>()) {}

  /// What follows the message types Command and Input.
  void ReadCommands(Commands& commands, InBitStream& stream) const;
  void ReadInputs(Inputs& inputs, InBitStream& stream) const;

  /// The whole body of an ordered channel.
  void ReadOrderedCommands(OrderedCommands& commands, InBitStream& stream) const;

 private:
  std::shared_ptr<IEntityCommand> ReadCommand(InBitStream& stream) const;
  std::shared_ptr<IEntityInput> ReadInput(InBitStream& stream) const;

  const ISchemaSpecificComponentDeserialize& schema_;
  Logger logger_;
};

}  // namespace quellin::wire
