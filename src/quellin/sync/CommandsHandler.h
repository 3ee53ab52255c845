#pragma once
#include <cstdint>
#include <memory>
#include <vector>

#include "quellin/bindings/CommandBinding.h"
#include "quellin/foundation/EntityMessages.h"

namespace quellin::sync {

class QuellinSync;

/// The methods of a networked object that others may call, and that may be called at others.
class CommandsHandler {
 public:
  explicit CommandsHandler(QuellinSync& sync) : sync_(sync) {}

  /// One command may be bound to several components.
  void AddBakedCommand(std::unique_ptr<bindings::CommandBinding> binding,
                       std::uint32_t commandType);

  /// Calls what a command that has arrived asks for. The target is the one that it came with.
  void HandleCommand(IEntityCommand& command, MessageTarget target);

 private:
  struct BakedCommand {
    std::unique_ptr<bindings::CommandBinding> binding;
    std::uint32_t commandType;
  };

  QuellinSync& sync_;
  std::vector<BakedCommand> commands_;
};

}  // namespace quellin::sync
